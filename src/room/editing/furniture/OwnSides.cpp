/*
 * Negates the local x scale unless the world's mirror factors multiply to a positive number; two
 * mirrored axes cancel out.
 */
#include "room/editing/furniture/OwnSides.h"

static const engine::Known<OwnSides> known;

void OwnSides::Settle() {
    const glm::dvec3& mirror = Owner().World().mirror;
    if (mirror.x * mirror.y * mirror.z > 0) return;
    const Vector3 scale = Owner().LocalScale();
    Owner().SetLocalScale({-scale.x, scale.y, scale.z});
}
