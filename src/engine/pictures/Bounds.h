#pragma once
#include "engine/Engine.h"

#include <algorithm>

namespace engine {

/// A box along the axes.
struct Bounds {
    Vector3 min, max;

    Vector3 Center() const { return (min + max) * 0.5f; }
    Vector3 Size() const { return max - min; }
    /// Grows until the point is inside.
    void Include(const Vector3& point) {
        min = {std::min(min.x, point.x), std::min(min.y, point.y), std::min(min.z, point.z)};
        max = {std::max(max.x, point.x), std::max(max.y, point.y), std::max(max.z, point.z)};
    }
};

}  // namespace engine
