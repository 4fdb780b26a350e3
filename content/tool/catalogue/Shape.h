#pragma once

#include <cstdint>
#include <glm/glm.hpp>
#include <string_view>
#include <vector>

namespace content {

/// The smallest upright box around some points.
struct Extent {
    glm::vec3 low{1e9f}, high{-1e9f};

    void Take(const glm::vec3& point) { low = glm::min(low, point), high = glm::max(high, point); }
    glm::vec3 Size() const { return high - low; }
    glm::vec3 Middle() const { return (low + high) / 2.f; }
};

/// Triangles of one material, in metres. Triangle a, b, c faces along cross(b - a, c - a).
struct Shape {
    struct Vertex {
        glm::vec3 position{};
        glm::vec3 normal{};
        glm::vec2 uv{};
    };
    std::vector<Vertex> vertices;
    std::vector<std::uint32_t> indices;

    std::size_t Triangles() const { return indices.size() / 3; }
    Extent Bounds() const;
    void Append(const Shape& other);
    /// Joins the vertices that only their UVs kept apart.
    void DropUvs();
    /// Normals and the sides of the triangles follow, also through a stretch or a mirror.
    void Transform(const glm::mat4& by);
};

/// A simple form that stands on the origin: "box", "frame", "round" and "tube" (upright), "disc" (facing forward),
/// "drape", "books" (a row of them), "roof" (hipped) or "gable" (its ridge runs from front to back). `extra` is the
/// width of a frame's bars, or that of a round or a tube at its top; 0 gives the usual. Throws for any other name.
Shape FormNamed(std::string_view name, const glm::vec3& size, float extra = 0);

/// Drops the triangles whose loss moves the surface by less than `error` metres.
/// Sharp edges stay as they are, so a model that is all facets hardly changes.
void Simplify(Shape& shape, float error);
/// Simplifies across sharp edges too. The normals are worked out anew.
void SimplifyFacets(Shape& shape, float error);
/// Shades it anew, so that narrow faces between broad ones look like rounded edges.
void RoundEdges(Shape& shape);
/// Makes what is let into cloth larger by about `by` metres at each side, where its maker left a gap: buttons as a
/// whole, and flat panels at their edge.
void GrowInlays(Shape& shape, float by);
/// Moves its surface outwards by so many metres. In sharp folds the lower side of a thin quilt came through its upper
/// one.
void Thicken(Shape& shape, float by);
/// Gives each narrow leaf a point, where its maker cut it off straight.
void PointLeaves(Shape& shape);

}  // namespace content
