#pragma once
#include "core/Common.h"

/// As people count: 1 for "floor1", and for the earlier screens' "0". None for a key of another form.
inline std::optional<int> FindFloorNumber(const std::string& floor_key) {
    const std::optional<int> number = engine::ParseInt(engine::Replace(floor_key, "floor", ""));
    return !number || floor_key.starts_with("floor") ? number : *number + 1;
}

/// As people count. Throws for a key that names no floor.
inline int FloorNumber(const std::string& floor_key) {
    if (const std::optional<int> number = FindFloorNumber(floor_key)) return *number;
    throw std::invalid_argument("'" + floor_key + "' names no floor");
}
