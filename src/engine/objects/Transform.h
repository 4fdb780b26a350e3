/// The place of an object in the world.
///
///     lamp->SetForward(hit.normal);                 // in the world, also in a mirrored room
///     Vector3 angles = sofa->LocalEulerAngles();    // below its parent
#pragma once
#include "engine/records/Values.h"

namespace engine {

/// Kept are position, rotation and scale below its parent; where that is in the world is worked out when somebody asks
/// and something has moved. GameObject is one.
class Transform {
public:
    // In the world. Below a mirrored parent these are the reflected position and rotation, read and written alike.
    Vector3 Position() const { return Vector3(World().origin); }
    Quaternion Rotation() const { return World().rotation; }
    Vector3 EulerAngles() const { return ToEuler(World().rotation); }
    Vector3 Right() const { return Rotate(World().rotation, {1, 0, 0}); }
    Vector3 Up() const { return Rotate(World().rotation, {0, 1, 0}); }
    Vector3 Forward() const { return Rotate(World().rotation, {0, 0, 1}); }
    void SetPosition(const Vector3& to);
    void SetRotation(const Quaternion& to);
    void SetEulerAngles(const Vector3& to) { SetRotation(FromEuler(to)); }
    void SetForward(const Vector3& to) { SetRotation(LookRotation(to)); }
    void LookAt(const Vector3& point) { SetForward(point - Position()); }

    // Below the parent.
    Vector3 LocalPosition() const;
    Quaternion LocalRotation() const { return rotation; }
    Vector3 LocalEulerAngles() const { return ToEuler(rotation); }
    Vector3 LocalScale() const { return Vector3(scale); }
    void SetLocalPosition(const Vector3& to);
    void SetLocalRotation(const Quaternion& to);
    void SetLocalEulerAngles(const Vector3& to) { SetLocalRotation(FromEuler(to)); }
    void SetLocalScale(const Vector3& to);

    /// Points of this object, with its scale and mirror.
    Vector3 ToWorld(const Vector3& point) const;
    Vector3 FromWorld(const Vector3& point) const;

    struct Pose {
        glm::dvec3 origin{0};
        glm::dmat3 axes{1};  ///< rotation, scale and mirror of all together
        Quaternion rotation{1, 0, 0, 0};
        glm::dvec3 mirror{1};  ///< -1 along each own axis that is turned round

        glm::dvec3 FromWorld(const glm::dvec3& point) const;
    };
    const Pose& World() const {
        if (seen != changes) Update();
        return pose;
    }
    /// Another number whenever its place in the world has changed.
    std::uint64_t LastMove() const {
        if (seen != changes) Update();
        return moved;
    }

protected:
    ~Transform() = default;

    // Elements of the user interface lie where their layout puts them.
    virtual void Settle() const {}  ///< before its place is read: Stand where that is now
    virtual void OnMove() {}        ///< somebody moved, turned or scaled it
    void Stand(const glm::dvec3& at) const {
        if (position != at) position = at, changed = true;
    }
    void Changed() { changed = true, ++changes; }

    void CopyLocal(const Transform& from);
    /// Keeps the local values, or the place in the world.
    void HangBelow(const Transform* to, bool keepPlace);

    mutable glm::dvec3 position{0};
    glm::dvec3 scale{1};
    Quaternion rotation{1, 0, 0, 0};

private:
    const Pose& Above() const;
    template <class T> void Set(T& field, const T& to);
    void Update() const;

    static inline std::uint64_t changes = 1;  ///< of all transforms
    const Transform* above = nullptr;
    mutable Pose pose;
    mutable std::uint64_t seen = 0, moved = 0, aboveMoved = 0;
    mutable bool changed = true;
};

}  // namespace engine
