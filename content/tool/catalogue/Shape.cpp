#include "content/tool/catalogue/Shape.h"

#include <meshoptimizer.h>
#include <algorithm>
#include <array>
#include <glm/gtc/constants.hpp>
#include <glm/gtc/matrix_transform.hpp>
#include <map>
#include <numeric>
#include <stdexcept>
#include <string>

namespace content {

using glm::vec3;

namespace {

constexpr float fullTurn = glm::two_pi<float>();

/// Of length 1 whatever comes: models have triangles without area, and normals that are no numbers.
vec3 DirectionOf(const glm::dvec3& vector) {
    const double length = glm::length(vector);
    return length > 0 && std::isfinite(length) ? vec3(vector / length) : vec3(0, 1, 0);
}

/// A flat face with three or four corners, given in the order that makes it face outwards.
void AddFace(Shape& shape, std::initializer_list<vec3> corners) {
    const vec3* corner = corners.begin();
    const vec3 across = glm::cross(corner[1] - corner[0], corner[corners.size() - 1] - corner[0]);
    if (glm::length(across) == 0) return;
    const auto first = std::uint32_t(shape.vertices.size());
    for (const vec3& position : corners) shape.vertices.push_back({position, glm::normalize(across)});
    for (std::uint32_t i = 2; i < corners.size(); ++i)
        shape.indices.insert(shape.indices.end(), {first, first + i - 1, first + i});
}

void AddBox(Shape& shape, const vec3& foot, const vec3& size) {
    const vec3 low = foot - vec3(size.x / 2, 0, size.z / 2), x(size.x, 0, 0), y(0, size.y, 0), z(0, 0, size.z);
    const auto side = [&](vec3 from, vec3 u, vec3 v) { AddFace(shape, {from, from + u, from + u + v, from + v}); };
    side(low, y, x), side(low + z, x, y);
    side(low, z, y), side(low + x, y, z);
    side(low, x, z), side(low + y, z, x);
}

Shape Frame(const vec3& size, float bar) {
    Shape shape;
    for (const float y : {0.f, size.y - bar}) AddBox(shape, {0, y, 0}, {size.x, bar, size.z});
    for (const float side : {-1.f, 1.f})
        AddBox(shape, {side * (size.x - bar) / 2, bar, 0}, {bar, size.y - 2 * bar, size.z});
    return shape;
}

/// Volumes of a series side by side, each a little thicker, taller or deeper than the next.
Shape Books(const vec3& size) {
    constexpr float gap = 0.0015f;
    static constexpr std::array<vec3, 7> volumes{{{0.031f, 0.94f, 0.96f},
                                                  {0.024f, 0.94f, 1},
                                                  {0.038f, 1, 0.97f},
                                                  {0.027f, 0.88f, 0.92f},
                                                  {0.033f, 0.88f, 0.99f},
                                                  {0.021f, 0.97f, 0.95f},
                                                  {0.029f, 0.91f, 1}}};
    Shape shape;
    float from = -size.x / 2;
    for (std::size_t i = 0; from + volumes[i].x <= size.x / 2; i = (i + 1) % volumes.size()) {
        const vec3 volume = volumes[i] * vec3(1, size.y, size.z);
        AddBox(shape, {from + volume.x / 2, 0, 0}, volume - vec3(gap, 0, 0));
        from += volume.x;
    }
    return shape;
}

/// Joins a grid of vertices that were added column by column.
void JoinGrid(Shape& shape, std::uint32_t columns, std::uint32_t rows) {
    for (std::uint32_t column = 0; column < columns; ++column)
        for (std::uint32_t row = 0; row < rows; ++row) {
            const std::uint32_t here = column * (rows + 1) + row, next = here + rows + 1;
            shape.indices.insert(shape.indices.end(), {here, next, next + 1, here, next + 1, here + 1});
        }
}

/// Upright, 1 across and 1 high; `top` is how wide it is above.
Shape Cylinder(float top, bool isClosed, std::uint32_t sides) {
    const auto outwards = [&](std::uint32_t side) {
        const float angle = fullTurn * float(side % sides) / float(sides);
        return vec3(std::cos(angle), 0, -std::sin(angle));
    };
    const vec3 up(0, 1, 0);
    Shape shape;
    for (std::uint32_t side = 0; side <= sides; ++side) {
        const vec3 normal = glm::normalize(outwards(side) + up * (1 - top) / 2.f);
        shape.vertices.push_back({outwards(side) / 2.f, normal});
        shape.vertices.push_back({outwards(side) * top / 2.f + up, normal});
    }
    JoinGrid(shape, sides, 1);
    for (std::uint32_t side = 0; isClosed && side < sides; ++side) {
        AddFace(shape, {vec3(0), outwards(side + 1) / 2.f, outwards(side) / 2.f});
        AddFace(shape, {up, outwards(side) * top / 2.f + up, outwards(side + 1) * top / 2.f + up});
    }
    return shape;
}

Shape Drape(const vec3& size) {
    constexpr float foldWidth = 0.11f;
    constexpr std::uint32_t rows = 16, columnsOfAFold = 12;
    const float folds = size.x / foldWidth;
    const auto columns = std::uint32_t(std::ceil(folds)) * columnsOfAFold;
    Shape shape;
    for (std::uint32_t column = 0; column <= columns; ++column)
        for (std::uint32_t row = 0; row <= rows; ++row) {
            const float across = float(column) / float(columns), up = float(row) / rows;
            const float phase = across * folds * fullTurn + 0.5f * std::sin(across * 17);
            const float depth = size.z / 2 * (0.62f + 0.38f * (1 - up) * (0.6f + 0.4f * std::sin(across * 9 + 1)));
            const float slope = depth * std::cos(phase) * fullTurn / foldWidth;
            shape.vertices.push_back(
                {{(across - 0.5f) * size.x, up * size.y, depth * std::sin(phase)}, glm::normalize(vec3(-slope, 0, 1))});
        }
    JoinGrid(shape, columns, rows);
    return shape;
}

/// Four slopes from a rectangle up to a ridge, which reaches from the middle as far as `ridge` to both sides.
Shape Roof(const vec3& size, const vec3& ridge) {
    const auto eave = [&](float x, float z) { return vec3(x * size.x / 2, 0, z * size.z / 2); };
    const auto top = [&](float x, float z) { return vec3(x * ridge.x, size.y, z * ridge.z); };
    const std::array<glm::vec2, 4> corners{{{-1, 1}, {1, 1}, {1, -1}, {-1, -1}}};
    Shape shape;
    for (std::size_t i = 0; i < corners.size(); ++i) {
        const glm::vec2 from = corners[i], to = corners[(i + 1) % corners.size()];
        AddFace(shape, {eave(from.x, from.y), eave(to.x, to.y), top(to.x, to.y)});
        AddFace(shape, {eave(from.x, from.y), top(to.x, to.y), top(from.x, from.y)});
    }
    AddFace(shape, {eave(-1, -1), eave(1, -1), eave(1, 1), eave(-1, 1)});
    return shape;
}

void JoinEqualVertices(Shape& shape) {
    auto& [vertices, indices] = shape;
    constexpr std::size_t size = sizeof(Shape::Vertex);
    std::vector<std::uint32_t> joined(vertices.size());
    const std::size_t count = meshopt_generateVertexRemap(joined.data(), indices.data(), indices.size(),
                                                          vertices.data(), vertices.size(), size);
    meshopt_remapIndexBuffer(indices.data(), indices.data(), indices.size(), joined.data());
    meshopt_remapVertexBuffer(vertices.data(), vertices.data(), vertices.size(), size, joined.data());
    vertices.resize(count);
}

/// Each corner is shaded with the triangles around it that bend away only gently, the larger ones counting more. So
/// many degrees are gentle between broad triangles and between small ones.
void WorkOutNormals(Shape& shape, float betweenBroad, float betweenSmall) {
    constexpr float small = 0.003f;  // square metres
    const float broadly = std::cos(glm::radians(betweenBroad)), closely = std::cos(glm::radians(betweenSmall));
    std::vector<vec3> facing;
    std::vector<std::vector<vec3>> around(shape.vertices.size());
    for (std::size_t i = 0; i < shape.indices.size(); i += 3) {
        const auto corner = [&](std::size_t k) { return shape.vertices[shape.indices[i + k]].position; };
        facing.push_back(glm::cross(corner(1) - corner(0), corner(2) - corner(0)));
        for (std::size_t k = 0; k < 3; ++k) around[shape.indices[i + k]].push_back(facing.back());
    }
    Shape shaded;
    for (std::size_t i = 0; i < shape.indices.size(); ++i) {
        const vec3 own = facing[i / 3];
        vec3 sum(0);
        for (const vec3& other : around[shape.indices[i]]) {
            const float length = glm::length(own), otherLength = glm::length(other);
            const float gentle = std::max(length, otherLength) / 2 < small ? closely : broadly;
            if (glm::dot(own, other) >= gentle * length * otherLength) sum += other;
        }
        shaded.indices.push_back(std::uint32_t(i));
        shaded.vertices.emplace_back(shape.vertices[shape.indices[i]]).normal = DirectionOf(sum);
    }
    JoinEqualVertices(shape = std::move(shaded));
}

/// The vertices of each piece that touches no other.
std::vector<std::vector<std::uint32_t>> PiecesOf(const Shape& shape) {
    std::vector<std::uint32_t> welded(shape.indices.size()), leaders(shape.vertices.size());
    meshopt_generateShadowIndexBuffer(welded.data(), shape.indices.data(), welded.size(), shape.vertices.data(),
                                      shape.vertices.size(), sizeof(vec3), sizeof(Shape::Vertex));
    std::iota(leaders.begin(), leaders.end(), 0);
    const auto leaderOf = [&](std::uint32_t vertex) {
        while (leaders[vertex] != vertex) vertex = leaders[vertex] = leaders[leaders[vertex]];
        return vertex;
    };
    for (std::size_t i = 0; i < welded.size(); ++i) {
        leaders[leaderOf(welded[i])] = leaderOf(welded[i - i % 3]);
        leaders[leaderOf(shape.indices[i])] = leaderOf(welded[i]);
    }
    std::map<std::uint32_t, std::vector<std::uint32_t>> pieces;
    for (std::uint32_t vertex = 0; vertex < leaders.size(); ++vertex) pieces[leaderOf(vertex)].push_back(vertex);
    std::vector<std::vector<std::uint32_t>> listed;
    for (auto& [leader, piece] : pieces) listed.push_back(std::move(piece));
    return listed;
}

void DropUnusedVertices(Shape& shape) {
    std::vector<Shape::Vertex> used(shape.vertices.size());
    used.resize(meshopt_optimizeVertexFetch(used.data(), shape.indices.data(), shape.indices.size(),
                                            shape.vertices.data(), shape.vertices.size(), sizeof(Shape::Vertex)));
    shape.vertices = std::move(used);
}

}  // namespace

Extent Shape::Bounds() const {
    Extent extent;
    for (const Vertex& vertex : vertices) extent.Take(vertex.position);
    return extent;
}

void Shape::Append(const Shape& other) {
    const auto first = std::uint32_t(vertices.size());
    vertices.insert(vertices.end(), other.vertices.begin(), other.vertices.end());
    for (const std::uint32_t index : other.indices) indices.push_back(first + index);
}

void Shape::DropUvs() {
    for (Vertex& vertex : vertices) vertex.uv = {};
    JoinEqualVertices(*this);
}

void Shape::Transform(const glm::mat4& by) {
    const glm::mat3 forNormals = glm::transpose(glm::inverse(glm::mat3(by)));
    for (Vertex& vertex : vertices) {
        vertex.position = by * glm::vec4(vertex.position, 1);
        vertex.normal = DirectionOf(forNormals * vertex.normal);
    }
    if (glm::determinant(glm::mat3(by)) < 0)
        for (std::size_t i = 0; i < indices.size(); i += 3) std::swap(indices[i + 1], indices[i + 2]);
}

Shape FormNamed(std::string_view name, const vec3& size, float extra) {
    constexpr float usualBar = 0.02f, slender = 0.1f;
    const glm::mat4 stretch = glm::scale(glm::mat4(1), size);
    const std::uint32_t sides = size.x < slender ? 16 : 64;
    Shape shape;
    if (name == "box") {
        AddBox(shape, vec3(0), size);
    } else if (name == "frame") {
        shape = Frame(size, extra > 0 ? extra : usualBar);
    } else if (name == "round" || name == "tube") {
        shape = Cylinder(extra > 0 ? extra / size.x : 1, name == "round", sides);
        shape.Transform(stretch);
    } else if (name == "disc") {
        shape = Cylinder(1, true, sides);
        shape.Transform(glm::rotate(glm::translate(stretch, {0, 0.5f, -0.5f}), fullTurn / 4, {1, 0, 0}));
    } else if (name == "books") {
        shape = Books(size);
    } else if (name == "drape") {
        shape = Drape(size);
    } else if (name == "roof") {
        shape = Roof(size, glm::max(vec3(size.x - size.z, 0, size.z - size.x) / 2.f, 0.f));
    } else if (name == "gable") {
        shape = Roof(size, {0, 0, size.z / 2});
    } else {
        throw std::runtime_error("there is no form \"" + std::string(name) + "\"");
    }
    return shape;
}

void Simplify(Shape& shape, float error) {
    if (shape.indices.empty()) return;
    const float* positions = &shape.vertices[0].position.x;
    const std::size_t count = shape.vertices.size(), stride = sizeof(Shape::Vertex);
    std::vector<std::uint32_t> kept(shape.indices.size());
    kept.resize(meshopt_simplify(kept.data(), shape.indices.data(), shape.indices.size(), positions, count, stride, 0,
                                 error / meshopt_simplifyScale(positions, count, stride)));
    if (kept.empty()) return;  // smaller than the error, but somebody put it there to be seen
    shape.indices = std::move(kept);
    DropUnusedVertices(shape);
}

void SimplifyFacets(Shape& shape, float error) {
    for (Shape::Vertex& vertex : shape.vertices) vertex.normal = {};
    JoinEqualVertices(shape);
    Simplify(shape, error);
    WorkOutNormals(shape, 50, 50);
}

void RoundEdges(Shape& shape) {
    for (Shape::Vertex& vertex : shape.vertices) vertex.normal = {};
    JoinEqualVertices(shape);
    WorkOutNormals(shape, 62, 105);
}

void Thicken(Shape& shape, float by) {
    std::map<std::array<float, 3>, vec3> outwards;
    const auto at = [&](const Shape::Vertex& vertex) -> vec3& {
        return outwards[{vertex.position.x, vertex.position.y, vertex.position.z}];
    };
    for (const Shape::Vertex& vertex : shape.vertices) at(vertex) += vertex.normal;
    for (Shape::Vertex& vertex : shape.vertices) vertex.position += DirectionOf(at(vertex)) * by;
}

void GrowInlays(Shape& shape, float by) {
    constexpr float largestButton = 0.06f, thickestPanel = 0.1f;  // metres; a part of its width
    for (const std::vector<std::uint32_t>& piece : PiecesOf(shape)) {
        Extent extent;
        for (const std::uint32_t vertex : piece) extent.Take(shape.vertices[vertex].position);
        const vec3 size = extent.Size(), middle = extent.Middle();
        const auto [thickness, width] = std::minmax({size.x, size.y, size.z});
        const bool isButton = width < largestButton;
        if (!isButton && thickness > thickestPanel * width) continue;
        for (const std::uint32_t vertex : piece)
            for (int axis = 0; axis < 3; ++axis) {
                if (size[axis] <= thickness) continue;
                float& at = shape.vertices[vertex].position[axis];
                const float fromMiddle = (at - middle[axis]) * 2 / size[axis];  // -1 to 1
                at += by * std::pow(fromMiddle, isButton ? 1.f : 15.f);
            }
    }
}

void PointLeaves(Shape& shape) {
    constexpr float widestLeaf = 0.35f, cutOff = 0.15f;  // of its length
    constexpr float longestCut = 0.011f;                 // metres: a stem stays as long as it is
    for (const std::vector<std::uint32_t>& leaf : PiecesOf(shape)) {
        const auto at = [&](std::uint32_t vertex) -> vec3& { return shape.vertices[vertex].position; };
        const auto farthestFrom = [&](const vec3& point) {
            return at(
                std::ranges::max(leaf, {}, [&](std::uint32_t vertex) { return glm::distance(at(vertex), point); }));
        };
        const vec3 tip = farthestFrom(at(leaf[0])), foot = farthestFrom(tip);
        const float length = glm::distance(tip, foot);
        for (const vec3& end : {tip, foot}) {
            const vec3 inwards = (tip + foot - 2.0f * end) / length;
            vec3 sum(0);
            std::vector<std::uint32_t> cut;
            for (const std::uint32_t vertex : leaf)
                if (glm::dot(at(vertex) - end, inwards) < std::min(cutOff * length, longestCut))
                    cut.push_back(vertex), sum += at(vertex);
            const vec3 point = sum / float(cut.size());
            const bool isNarrow = std::ranges::all_of(
                cut, [&](std::uint32_t vertex) { return glm::distance(at(vertex), point) < widestLeaf / 2 * length; });
            for (const std::uint32_t vertex : cut)
                if (isNarrow) at(vertex) = point;
        }
    }
}

}  // namespace content
