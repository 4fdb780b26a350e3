#pragma once
#include "engine/pictures/light/Daylight.h"
#include "engine/pictures/light/Rays.h"

namespace engine {

using RayScene = std::shared_ptr<RTCSceneTy>;

inline constexpr float lift = 0.002f;  ///< rays begin this far above their face, metres

/// What rays need of a body before any can be sent.
struct Solid {
    std::shared_ptr<const Shape> shape;  ///< the scene reads its vertices
    RayScene scene;
    std::vector<char> areTurned;  ///< the samples that lie on a back
};
/// Equal bodies share it, for as long as somebody holds it.
std::shared_ptr<const Solid> SolidOf(const Body& body);

}  // namespace engine
