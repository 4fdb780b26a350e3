#pragma once
#include "engine/pictures/Bounds.h"

#include <span>

namespace content {

/// A few upright boxes that hold a mesh and leave its large hollows free: a chair goes under its table, and a table
/// into the corner of a sofa. `corners` are those of its triangles, three by three.
std::vector<engine::Bounds> FitBoxes(std::span<const engine::Vector3> corners);

}  // namespace content
