#pragma once
#include "engine/Engine.h"

namespace engine {

class Collider;

/// Half a line in the world.
struct Ray {
    Vector3 origin;
    Vector3 direction;  ///< of any length but zero
};

/// Where a ray came into a collider.
struct RayHit {
    Vector3 point;
    Vector3 normal;      ///< of the face that was hit, pointing out of it
    float distance = 0;  ///< from the ray's origin, metres
    Ref<Collider> collider;
    Ref<GameObject> object;  ///< the collider's
};

}  // namespace engine
