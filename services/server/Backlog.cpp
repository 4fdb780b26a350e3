#include "services/server/Backlog.h"

namespace services {

bool Backlog::Part::Set(std::size_t bytes) {
    if (bytes < least) bytes = 0;
    if (bytes == size) return true;
    const auto taken = all.taken.try_emplace(person, 0).first;
    const bool isTooMuch = taken->second - size + bytes > mostOfOne;
    if (bytes > size && (isTooMuch || all.total - size + bytes > most)) {
        all.CutOff(bytes, isTooMuch ? &person : nullptr);
        return false;
    }
    if (!size) all.waiting.push_back(this);
    if (!bytes) all.waiting.remove(this);
    all.total += bytes - size;
    taken->second += bytes - size;
    if (!taken->second) all.taken.erase(taken);
    size = bytes;
    return true;
}

void Backlog::Part::BelongTo(std::string whom) {
    std::ignore = Set(0);
    person = std::move(whom);
}

/// What a client that is cut off has held is free a little later, so there is room at the next try only.
void Backlog::CutOff(std::size_t bytes, const std::string* person) {
    std::size_t freed = 0;
    for (auto each = waiting.begin(); each != waiting.end() && freed < bytes;) {
        Part& longest = **each;
        if (person && longest.person != *person) {
            ++each;
            continue;
        }
        each = waiting.erase(each);
        freed += longest.size;
        longest.cutOff();
    }
}

}  // namespace services
