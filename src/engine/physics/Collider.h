/// The shapes that rays hit and products touch. Physics.h asks the questions.
#pragma once
#include "engine/physics/Shapes.h"

namespace engine {

class Mesh;

/// A shape on an object. It counts while it is enabled and its object is shown, on its object's layer.
class Collider : public Component {
public:
    /// Where a ray comes in from outside: how far along it, and the direction of the face.
    struct Entry {
        double distance;
        glm::dvec3 face;
    };
    using Look = std::function<bool(const physics::Solid&)>;

    ~Collider() override;
    void OnEnable() final;
    void OnDisable() final;

    /// Those that count now, in the order in which they came.
    static const std::vector<Collider*>& All();
    /// What it takes up in the world.
    const physics::Extent& Around() const;
    /// Beam and answer are in the collider's own space.
    virtual std::optional<Entry> Enter(const physics::Beam& beam, double length) const = 0;
    /// Whether `look` says yes to one of its convex parts near `place`, all in the world.
    virtual bool AnyPart(const physics::Solid& place, const Look& look) const = 0;

protected:
    /// What it takes up in its own space.
    virtual physics::Extent Own() const = 0;

private:
    mutable physics::Extent around, own;  ///< as they were at `lastMove`
    mutable std::uint64_t lastMove = 0;
    bool isListed = false;
};

/// A filled box along its object's axes.
class BoxCollider : public Collider {
public:
    Vector3 center;         ///< in its object's own space
    Vector3 size{1, 1, 1};  ///< in its object's own space; no side is zero

    /// Where it stands in the world.
    physics::Solid Place() const;

    std::optional<Entry> Enter(const physics::Beam& beam, double length) const override;
    bool AnyPart(const physics::Solid& place, const Look& look) const override;

    MORE_FIELDS(Collider, center, size)

protected:
    physics::Extent Own() const override;
};

/// The triangles of a mesh: a hollow skin, which lets rays pass that come from behind.
class MeshCollider : public Collider {
public:
    Shared<Mesh> mesh;

    std::optional<Entry> Enter(const physics::Beam& beam, double length) const override;
    bool AnyPart(const physics::Solid& place, const Look& look) const override;

    MORE_FIELDS(Collider, mesh)

protected:
    physics::Extent Own() const override;

private:
    const physics::TriangleTree& Triangles() const;

    mutable physics::TriangleTree triangles;
    mutable std::uint64_t version = 0;  ///< of the mesh that `triangles` were taken from
};

}  // namespace engine
