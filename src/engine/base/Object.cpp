#include "engine/base/Object.h"

namespace engine {
namespace {

// Never destroyed: references in other statics may be read until the program has ended.
[[clang::no_destroy]] constinit std::vector<std::uint32_t> table, freeSlots;
[[clang::no_destroy]] constinit std::vector<std::unique_ptr<Object>> released;

}  // namespace

Object::Object() {
    if (freeSlots.empty()) {
        freeSlots.push_back(std::uint32_t(table.size()));
        table.push_back(0);
        generations = table.data();
    }
    slot = freeSlots.back();
    freeSlots.pop_back();
    generation = table[slot];
}

void Object::LeaveRefs() {
    if (IsGone()) return;
    ++table[slot];
    freeSlots.push_back(slot);
}

void Release::operator()(Object* object) const {
    object->LeaveRefs();
    released.emplace_back(object);
}

void FreeReleased() {
    // Freeing one may release others that it owned.
    for (bool again = !released.empty(); again;) {
        again = false;
        for (auto& object : std::exchange(released, {})) {
            if (object->coroutines) released.push_back(std::move(object));
            else again = true;
        }
    }
}

}  // namespace engine
