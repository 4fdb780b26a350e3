/*
 * Turns local values into a place in the world and back. Setters write local values and raise a
 * counter shared by all transforms; a pose is worked out again only when it is asked for and that
 * counter has moved on. Update then compares move numbers with its parent, so a change far away
 * costs a check but no matrices.
 */
#include "engine/objects/Transform.h"

namespace engine {

// The same turn seen in the mirror; applying it twice gives the first one back. With mirror (-1,
// 1, 1) a turn about x stays, while turns about y and z change direction.
static Quaternion Reflect(const Quaternion& q, const glm::dvec3& mirror) {
    return {q.w, q.x * mirror.y * mirror.z, q.y * mirror.x * mirror.z, q.z * mirror.x * mirror.y};
}

static bool HasInverse(const glm::dmat3& axes) { return std::abs(glm::determinant(axes)) >= 1e-30; }

glm::dvec3 Transform::Pose::FromWorld(const glm::dvec3& point) const {
    // The children of something scaled to nothing go to its middle.
    return HasInverse(axes) ? glm::inverse(axes) * (point - origin) : glm::dvec3(0);
}

template <class T> void Transform::Set(T& field, const T& to) {
    // Settling first makes the comparison below use the present place, not an outdated one.
    Settle();
    if (field == to) return;
    field = to;
    Changed();
    OnMove();
}

void Transform::SetPosition(const Vector3& to) { Set(position, Above().FromWorld(to)); }

void Transform::SetRotation(const Quaternion& to) {
    SetLocalRotation(Reflect(glm::conjugate(Above().rotation) * to, Above().mirror));
}

Vector3 Transform::LocalPosition() const {
    Settle();
    return Vector3(position);
}

void Transform::SetLocalPosition(const Vector3& to) { Set(position, glm::dvec3(to)); }
void Transform::SetLocalRotation(const Quaternion& to) { Set(rotation, glm::normalize(to)); }
void Transform::SetLocalScale(const Vector3& to) { Set(scale, glm::dvec3(to)); }

Vector3 Transform::ToWorld(const Vector3& point) const {
    return Vector3(World().origin + World().axes * glm::dvec3(point));
}
Vector3 Transform::FromWorld(const Vector3& point) const { return Vector3(World().FromWorld(point)); }

void Transform::CopyLocal(const Transform& from) {
    position = from.position, scale = from.scale, rotation = from.rotation;
    Changed();
}

void Transform::HangBelow(const Transform* to, bool keepPlace) {
    // The old place must be read before the parent changes.
    const Pose before = keepPlace ? World() : Pose();
    above = to;
    Changed();
    if (!keepPlace) return;
    const Pose& from = Above();
    position = from.FromWorld(before.origin);
    rotation = glm::normalize(Reflect(glm::conjugate(from.rotation) * before.rotation, from.mirror));
    if (!HasInverse(from.axes)) return;
    // Only the diagonal is kept, so a shear is lost. Below an unturned parent of scale 2, an
    // object of world scale 1 gets 0.5.
    const glm::dmat3 rest = glm::inverse(from.axes * glm::mat3_cast(rotation)) * before.axes;
    scale = {rest[0][0], rest[1][1], rest[2][2]};
}

const Transform::Pose& Transform::Above() const {
    static const Pose world;
    return above ? above->World() : world;
}

void Transform::Update() const {
    // Marked as seen before settling, so that a Settle which reads this pose gets the last one
    // instead of entering Update again.
    seen = changes;
    Settle();
    const std::uint64_t lastAbove = above ? above->LastMove() : 0;
    if (!std::exchange(changed, false) && lastAbove == aboveMoved) return;
    aboveMoved = lastAbove;
    // A new number here is what makes the children work out their own poses.
    moved = changes;
    const Pose& from = Above();
    const glm::dmat3 turn = glm::mat3_cast(rotation);
    const glm::dvec3 signs(std::copysign(1, scale.x), std::copysign(1, scale.y), std::copysign(1, scale.z));
    pose.origin = from.origin + from.axes * position;
    pose.axes = from.axes * glm::dmat3(turn[0] * scale.x, turn[1] * scale.y, turn[2] * scale.z);
    pose.rotation = from.rotation * Reflect(rotation, from.mirror);
    pose.mirror = from.mirror * signs;
}

}  // namespace engine
