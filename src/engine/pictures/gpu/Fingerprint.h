#pragma once
#include <cstdint>
#include <functional>
#include <string_view>
#include <type_traits>

namespace engine {

/// One number for many values, to tell from frame to frame whether any has changed. The values must have no padding.
template <class... Values> std::uint64_t Fingerprint(const Values&... values) {
    static_assert((std::is_trivially_copyable_v<Values> && ...));
    std::uint64_t sum = 0;
    const auto add = [&](const auto& value) {
        const std::string_view bytes(reinterpret_cast<const char*>(&value), sizeof value);
        sum = (sum ^ sum >> 31) * 0x9e3779b97f4a7c15 + std::hash<std::string_view>()(bytes);
    };
    (add(values), ...);
    return sum;
}

}  // namespace engine
