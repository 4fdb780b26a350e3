/// What can be hit and what is in the way: rays, overlaps, and a visitor who walks among the colliders.
///
///     if (const auto hit = Raycast(pointer, 100, layerMask)) lamp->SetPosition(hit->point);
///     isHit = IsTouched(*sofa);  // in its present place
///
/// Nothing falls or bounces. An answer is that of this very moment: what was moved, switched or made counts at once.
#pragma once
#include "engine/physics/Ray.h"

namespace engine {

class BoxCollider;

/// The nearest collider on these layers that the ray enters. A box that it starts in and the back of a mesh let it
/// pass.
std::optional<RayHit> Raycast(const Ray& ray, float length, LayerMask layers);
/// The nearest on any layer.
std::optional<RayHit> Raycast(const Ray& ray, float length);
/// Every collider on these layers that the ray enters, nearest first, one hit each.
List<RayHit> RaycastAll(const Ray& ray, float length, LayerMask layers);

// Less than a millimetre is no overlap: what stands on a floor or hangs on a wall is not in it.

/// The colliders on these layers that overlap a box which stands anyhow.
List<Ref<Collider>> OverlapBox(const Vector3& center, const Vector3& halfSize, const Quaternion& rotation,
                               LayerMask layers);
/// The colliders of other objects on these layers that overlap this box, be it switched on or not.
List<Ref<Collider>> OverlapBox(const BoxCollider& box, LayerMask layers);
/// Whether any box on this object overlaps a collider of another object, on a layer that its own layer can touch.
bool IsTouched(const GameObject& object);

/// Lets each of some layers and each of the others touch, by one line in a source file. No other pair does.
struct KnownContacts {
    KnownContacts(LayerMask some, LayerMask others);
};

/// Where a visitor gets whose feet are at `from` and who goes `by`: along whatever is in the way on these layers.
/// He is 40 cm wide and 1.7 m tall, steps over what is lower than 30 cm, and keeps his height.
Vector3 Walk(const Vector3& from, const Vector3& by, LayerMask layers);

}  // namespace engine
