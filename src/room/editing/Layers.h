/// The layers that editing moves objects between, by name. core/Layers.cpp says what lies on each.
#pragma once

namespace layers {

// Surfaces.
inline constexpr const char* wall = "Wall";
inline constexpr const char* currentWall = "CurrentWall";
inline constexpr const char* curtain = "Curtain";

// Products at rest.
inline constexpr const char* floorProduct = "Floor";
inline constexpr const char* wallProduct = "WallFurniture";
inline constexpr const char* ceilingProduct = "Ceiling";

// The selected product: in the plan and wall views, and by its kind in 3D.
inline constexpr const char* selected = "CurrentFur";
inline constexpr const char* selectedOnFloor = "CurrentFur_floor";
inline constexpr const char* selectedOnWall = "CurrentFur_wall";
inline constexpr const char* selectedOnCeiling = "CurrentFur_ceil";

}  // namespace layers
