#pragma once
#include "core/Common.h"

/// As people count: 1 for "floor1", and for the earlier screens' "0". Throws for a key of another form.
inline int FloorNumber(const std::string& floor_key) {
    const std::optional<int> number = engine::ParseInt(engine::Replace(floor_key, "floor", ""));
    if (!number) throw std::invalid_argument("'" + floor_key + "' names no floor");
    return floor_key.starts_with("floor") ? *number : *number + 1;
}
