/// The geometry behind the colliders: plain values that know nothing of objects.
#pragma once
#include "engine/Engine.h"

#include <array>
#include <span>

namespace engine::physics {

/// Triangles count as this much larger, so that no ray slips through the cracks that rounding leaves between them.
inline constexpr double seam = 1e-5;

/// A box along the axes. It is empty until a point is added.
struct Extent {
    glm::dvec3 low{1e30}, high{-1e30};

    void Add(const glm::dvec3& point);
    bool Meets(const Extent& other) const;
    bool IsEmpty() const { return low.x > high.x; }
    bool operator==(const Extent&) const = default;
};

/// A ray in the form that boxes like.
struct Beam {
    glm::dvec3 from, along;

    Beam(const glm::dvec3& from, const glm::dvec3& along);
    /// How far along it a box begins and ends, for each axis.
    std::pair<glm::dvec3, glm::dvec3> Cross(const Extent& box) const;
    bool Meets(const Extent& box, double length) const;

private:
    glm::dvec3 inverse;
};

/// A box or a triangle that stands anyhow.
class Solid {
public:
    Solid(const Extent& box, const glm::dvec3& origin, const glm::dmat3& axes);
    Solid(const glm::dvec3& a, const glm::dvec3& b, const glm::dvec3& c);

    std::span<const glm::dvec3> Corners() const { return {corners.data(), cornerCount}; }
    Extent Around() const;
    /// The shortest way that takes it out of the other; none where they overlap by less than a millimetre.
    /// A level way leads neither up nor down.
    std::optional<glm::dvec3> WayOutOf(const Solid& other, bool isLevel = false) const;

private:
    /// Where its shadow on a direction begins and ends.
    std::pair<double, double> Reach(const glm::dvec3& along) const;

    std::array<glm::dvec3, 8> corners{};
    std::array<glm::dvec3, 3> edges{}, faces{};  ///< directions of length 1
    std::size_t cornerCount, faceCount;
};

/// The triangles of a mesh, sorted into nested boxes so that few need a look.
class TriangleTree {
public:
    using Triangle = std::array<glm::vec3, 3>;  ///< clockwise, seen from the front

    explicit TriangleTree(std::vector<Triangle> all = {});
    const Extent& Around() const { return nodes.front().extent; }

    /// Whether `look` says yes to one of the triangles in those boxes that `isNear` lets pass.
    bool Any(const auto& isNear, const auto& look) const {
        for (std::size_t i = 0; i < nodes.size();) {
            const Node& node = nodes[i];
            const bool opens = isNear(node.extent);
            for (std::size_t t = node.first; opens && t < node.end; ++t)
                if (look(triangles[t])) return true;
            i = opens ? i + 1 : node.next;
        }
        return false;
    }

private:
    struct Node {
        Extent extent;
        std::size_t next = 0;            ///< the first node that does not lie inside this one
        std::size_t first = 0, end = 0;  ///< its triangles, where no smaller node lies inside
    };
    void Sort(std::size_t first, std::size_t end);

    std::vector<Triangle> triangles;
    std::vector<Node> nodes;  ///< each before those inside it
};

}  // namespace engine::physics
