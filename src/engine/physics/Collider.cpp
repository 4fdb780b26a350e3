#include "engine/physics/Collider.h"

#include "engine/pictures/Mesh.h"

namespace engine {

using physics::Beam, physics::Extent, physics::Solid, physics::TriangleTree;

namespace {

const Known<BoxCollider> knownBox;
const Known<MeshCollider> knownMesh;

/// Never destroyed: colliders may outlive any static object.
std::vector<Collider*>& Listed() {
    static auto& list = *new std::vector<Collider*>;
    return list;
}

}  // namespace

const std::vector<Collider*>& Collider::All() { return Listed(); }

Collider::~Collider() { OnDisable(); }

void Collider::OnEnable() {
    if (!std::exchange(isListed, true)) Listed().push_back(this);
}

void Collider::OnDisable() {
    if (std::exchange(isListed, false)) std::erase(Listed(), this);
}

const Extent& Collider::Around() const {
    const GameObject& owner = Owner();
    const Extent shape = Own();
    if (owner.LastMove() == lastMove && shape == own) return around;
    lastMove = owner.LastMove();
    own = shape;
    return around = own.IsEmpty() ? own : Solid(own, owner.World().origin, owner.World().axes).Around();
}

// ---- Boxes ----

Extent BoxCollider::Own() const {
    const glm::dvec3 middle = center, half = glm::abs(glm::dvec3(size)) * 0.5;
    return {middle - half, middle + half};
}

Solid BoxCollider::Place() const { return {Own(), Owner().World().origin, Owner().World().axes}; }

std::optional<Collider::Entry> BoxCollider::Enter(const Beam& beam, double length) const {
    const auto [begins, ends] = beam.Cross(Own());
    const int side = begins.x > begins.y ? (begins.x > begins.z ? 0 : 2) : (begins.y > begins.z ? 1 : 2);
    const double begin = begins[side];
    if (!(begin >= 0 && begin <= std::min({ends.x, ends.y, ends.z, length}))) return {};
    glm::dvec3 face{0};
    face[side] = beam.along[side] > 0 ? -1 : 1;
    return Entry{begin, face};
}

bool BoxCollider::AnyPart(const Solid&, const Look& look) const { return look(Place()); }

// ---- Meshes ----

const TriangleTree& MeshCollider::Triangles() const {
    const std::uint64_t present = mesh ? mesh->Version() : 0;
    if (std::exchange(version, present) == present) return triangles;

    std::vector<TriangleTree::Triangle> all;
    if (mesh) {
        const auto indices = mesh->Indices();
        const auto corner = [&](std::size_t i) { return glm::vec3(glm::dvec3(mesh->Positions()[indices[i]])); };
        for (std::size_t i = 0; i < indices.size(); i += 3) all.push_back({corner(i), corner(i + 1), corner(i + 2)});
    }
    return triangles = TriangleTree(std::move(all));
}

Extent MeshCollider::Own() const { return Triangles().Around(); }

std::optional<Collider::Entry> MeshCollider::Enter(const Beam& beam, double length) const {
    std::optional<Entry> nearest;
    const auto isNear = [&](const Extent& box) { return beam.Meets(box, length); };
    Triangles().Any(isNear, [&](const TriangleTree::Triangle& triangle) {
        const glm::dvec3 a = triangle[0], ab = glm::dvec3(triangle[1]) - a, ac = glm::dvec3(triangle[2]) - a;
        const glm::dvec3 face = glm::cross(ab, ac);
        const double towards = -glm::dot(beam.along, face);
        if (towards <= 0) return false;  // from behind

        // How far along the beam it meets the plane, and how far along the two edges that is.
        const glm::dvec3 turned = glm::cross(beam.from - a, beam.along);
        const double distance = glm::dot(beam.from - a, face) / towards;
        const double b = glm::dot(ac, turned) / towards, c = -glm::dot(ab, turned) / towards;
        using physics::seam;
        if (distance >= 0 && distance <= length && b >= -seam && c >= -seam && b + c <= 1 + seam) {
            length = distance;
            nearest = {distance, face};
        }
        return false;
    });
    return nearest;
}

bool MeshCollider::AnyPart(const Solid& place, const Look& look) const {
    const auto& pose = Owner().World();
    Extent near;
    for (const glm::dvec3& corner : place.Corners()) near.Add(pose.FromWorld(corner));
    const auto isNear = [&](const Extent& box) { return box.Meets(near); };
    return Triangles().Any(isNear, [&](const TriangleTree::Triangle& triangle) {
        const auto corner = [&](int i) { return pose.origin + pose.axes * glm::dvec3(triangle[i]); };
        return look({corner(0), corner(1), corner(2)});
    });
}

}  // namespace engine
