#pragma once
#include <random>

namespace test {

/// These bytes or this text after a random mishap: cut off, or with a few bytes changed, dropped or doubled.
template <class Data> Data Damaged(Data data, std::mt19937& random) {
    const auto anywhere = [&] { return data.begin() + random() % data.size(); };
    for (int mishaps = 1 + random() % 3; mishaps > 0 && !data.empty(); --mishaps) {
        const auto at = anywhere();
        const auto other = *anywhere();
        switch (random() % 8) {
            case 0: data.erase(at, data.end()); break;
            case 1: data.erase(at); break;
            case 2: data.insert(at, other); break;
            case 3: *at = other; break;
            case 4: *at = '0' + random() % 10; break;
            default: *at ^= 1 << random() % 8;
        }
    }
    return data;
}

}  // namespace test
