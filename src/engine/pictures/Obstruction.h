#pragma once
#include "engine/Engine.h"

#include <span>

namespace engine {

/// How a thing stands in the way of an eye.
struct Obstruction {
    /// The part of the view that it takes; what is far away counts for little, and beyond reach for nothing.
    float share = 0;
    float distance = std::numeric_limits<float>::infinity();  ///< of its nearest visible place, metres
};

/// `looks` are directions. What counts are the triangles that are shown, and not boxes or colliders: an open shelf and
/// the corner before a sofa are free.
Obstruction ObstructionBy(const GameObject& thing, const Vector3& eye, std::span<const Vector3> looks, float reach);

}  // namespace engine
