#include "engine/physics/Shapes.h"

#include <algorithm>

namespace engine::physics {

void Extent::Add(const glm::dvec3& point) {
    low = glm::min(low, point);
    high = glm::max(high, point);
}

bool Extent::Meets(const Extent& other) const {
    return low.x <= other.high.x && other.low.x <= high.x && low.z <= other.high.z && other.low.z <= high.z &&
           low.y <= other.high.y && other.low.y <= high.y;
}

Beam::Beam(const glm::dvec3& from, const glm::dvec3& along) : from(from), along(along) {
    // A ray straight down on the border of two boxes must meet one of them, and 0 / 0 would meet neither.
    constexpr double nearlyZero = 1e-30;
    for (int i = 0; i < 3; ++i) inverse[i] = 1 / (std::abs(along[i]) < nearlyZero ? nearlyZero : along[i]);
}

std::pair<glm::dvec3, glm::dvec3> Beam::Cross(const Extent& box) const {
    const glm::dvec3 a = (box.low - from) * inverse, b = (box.high - from) * inverse;
    return {glm::min(a, b), glm::max(a, b)};
}

bool Beam::Meets(const Extent& box, double length) const {
    if (box.IsEmpty()) return false;
    const auto [begins, ends] = Cross(box);
    return std::max({begins.x, begins.y, begins.z, 0.0}) <= std::min({ends.x, ends.y, ends.z, length});
}

Solid::Solid(const Extent& box, const glm::dvec3& origin, const glm::dmat3& axes) : cornerCount(8), faceCount(3) {
    for (int i = 0; i < 8; ++i) {
        const glm::dvec3 corner(i & 1 ? box.high.x : box.low.x, i & 2 ? box.high.y : box.low.y,
                                i & 4 ? box.high.z : box.low.z);
        corners[i] = origin + axes * corner;
    }
    for (int i = 0; i < 3; ++i) edges[i] = glm::normalize(axes[i]);
    for (int i = 0; i < 3; ++i) faces[i] = glm::normalize(glm::cross(edges[i], edges[(i + 1) % 3]));
}

Solid::Solid(const glm::dvec3& a, const glm::dvec3& b, const glm::dvec3& c)
    : corners{a, b, c},
      edges{glm::normalize(b - a), glm::normalize(c - b), glm::normalize(a - c)},
      faces{glm::normalize(glm::cross(edges[0], edges[1]))},
      cornerCount(3),
      faceCount(1) {}

Extent Solid::Around() const {
    Extent around;
    for (const glm::dvec3& corner : Corners()) around.Add(corner);
    return around;
}

std::pair<double, double> Solid::Reach(const glm::dvec3& along) const {
    double low = 1e30, high = -1e30;
    for (const glm::dvec3& corner : Corners()) {
        const double at = glm::dot(corner, along);
        low = std::min(low, at);
        high = std::max(high, at);
    }
    return {low, high};
}

std::optional<glm::dvec3> Solid::WayOutOf(const Solid& other, bool isLevel) const {
    constexpr double hair = 0.001;
    double shortest = 1e30;
    glm::dvec3 way{0};
    const auto isGapAlong = [&](const glm::dvec3& direction) {
        const auto [low, high] = Reach(direction);
        const auto [otherLow, otherHigh] = other.Reach(direction);
        const double back = high - otherLow, forth = otherHigh - low, depth = std::min(back, forth);
        if (depth < hair) return true;
        if (depth < shortest && !(isLevel && std::abs(direction.y) > 0.5)) {
            shortest = depth;
            way = direction * (forth < back ? depth : -depth);
        }
        return false;
    };
    // Two convex bodies are apart where there is a gap along a face of either, or across an edge of each.
    for (std::size_t i = 0; i < other.faceCount; ++i)
        if (isGapAlong(other.faces[i])) return {};
    for (std::size_t i = 0; i < faceCount; ++i)
        if (isGapAlong(faces[i])) return {};
    for (const glm::dvec3& edge : edges) {
        for (const glm::dvec3& otherEdge : other.edges) {
            const glm::dvec3 across = glm::cross(edge, otherEdge);
            const double length = glm::length(across);
            if (length > 1e-6 && isGapAlong(across / length)) return {};
        }
    }
    if (isLevel) way.y = 0;
    return way;
}

TriangleTree::TriangleTree(std::vector<Triangle> all) : triangles(std::move(all)) {
    // A triangle without area has no face to hit or to be apart along.
    std::erase_if(triangles,
                  [](const Triangle& t) { return !(glm::length(glm::cross(t[1] - t[0], t[2] - t[0])) > 0); });
    Sort(0, triangles.size());
}

void TriangleTree::Sort(std::size_t first, std::size_t end) {
    constexpr std::size_t fewTriangles = 4;
    const std::size_t index = nodes.size();
    Extent extent;
    for (std::size_t t = first; t < end; ++t)
        for (const glm::vec3& corner : triangles[t]) extent.Add(corner);
    extent = {extent.low - seam, extent.high + seam};
    if (end - first <= fewTriangles) {
        nodes.push_back({extent, index + 1, first, end});
        return;
    }
    nodes.push_back({extent});
    const glm::dvec3 size = extent.high - extent.low;
    const int widest = size.x > size.y ? (size.x > size.z ? 0 : 2) : (size.y > size.z ? 1 : 2);
    const auto place = [widest](const Triangle& t) { return t[0][widest] + t[1][widest] + t[2][widest]; };
    const auto at = [this](std::size_t t) { return triangles.begin() + std::ptrdiff_t(t); };
    const std::size_t middle = (first + end) / 2;
    std::ranges::nth_element(at(first), at(middle), at(end), {}, place);
    Sort(first, middle);
    Sort(middle, end);
    nodes[index].next = nodes.size();
}

}  // namespace engine::physics
