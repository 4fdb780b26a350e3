#include "engine/pictures/light/Shape.h"

#include "engine/pictures/Mesh.h"

#include <meshoptimizer.h>

#include <unordered_map>

namespace engine {
namespace {

using Triangle = std::array<std::uint32_t, 3>;

constexpr float edgePerDetail =
    1.7f;  // halving the longest edge until it is this short leaves vertices one detail apart
constexpr float cellPerDetail = 0.25f;    // vertices closer than this may share a sample
constexpr float mostNewVertices = 60000;  // a huge mesh gets coarser light
constexpr float inset = 0.004f;           // metres

std::uint64_t EdgeKey(std::uint32_t a, std::uint32_t b) { return std::uint64_t(std::min(a, b)) << 32 | std::max(a, b); }

/// Equal for points in one cell that face roughly the same way.
std::uint64_t SampleKey(const glm::vec3& cell, const glm::vec3& normal, std::uint32_t slot) {
    std::uint64_t key = slot;
    for (int axis = 0; axis < 3; ++axis) {
        const auto place = std::int64_t(std::floor(std::clamp(cell[axis], -1e9f, 1e9f)));
        key = (key * 0x9e3779b97f4a7c15 + std::uint64_t(place)) * 11 + std::uint64_t(normal[axis] * 3 + 3.5f);
        key ^= key >> 29;
    }
    return key;
}

}  // namespace

Shape::Shape(const Mesh& mesh, const glm::vec3& scale, float detail)
    : low(ToGlm(mesh.LocalBounds().min)), high(ToGlm(mesh.LocalBounds().max)) {
    for (const Vector3& position : mesh.Positions()) positions.push_back(ToGlm(position));
    for (const Vector3& normal : mesh.Normals()) normals.push_back(ToGlm(normal));
    for (const Vector2& uv : mesh.Uvs()) uvs.emplace_back(uv.x, uv.y);
    uvs.resize(positions.size(), glm::vec2(0));

    float area = 0, length = 0;
    for (int submesh = 0; submesh < mesh.SubmeshCount(); ++submesh) {
        const auto corners = mesh.Indices(submesh);
        const Range whole{std::uint32_t(indices.size()), std::uint32_t(corners.size())};
        slots.push_back({whole, whole});
        for (std::size_t i = 0; i < corners.size(); i += 3) {
            std::uint32_t a = corners[i], b = corners[i + 1], c = corners[i + 2];
            const glm::vec3 ab = positions[b] - positions[a], ac = positions[c] - positions[a];
            if (glm::dot(glm::cross(ab, ac), normals[a] + normals[b] + normals[c]) < 0) std::swap(b, c);
            indices.insert(indices.end(), {a, b, c});
            area += glm::length(glm::cross(ab * scale, ac * scale)) / 2;
            length += std::max(glm::length(ab * scale), glm::length(ac * scale));
        }
    }
    if (detail != undivided) {
        detail = std::max({detail, 0.001f, std::sqrt(area / mostNewVertices), length / mostNewVertices});
        Divide(scale, detail * edgePerDetail);
    }
    ChooseSamples(scale, detail == undivided ? 0.02f : detail * cellPerDetail);
    LinkSamples();
    positions.reserve(positions.size() + 1);  // the ray library reads four numbers at a time
}

/// Neighbours halve the edge that they share at the same points, so no cracks open.
void Shape::Divide(const glm::vec3& scale, float longestEdge) {
    std::unordered_map<std::uint64_t, std::uint32_t> middles;
    const auto middleOf = [&](std::uint32_t a, std::uint32_t b) {
        const auto [entry, isNew] = middles.try_emplace(EdgeKey(a, b), std::uint32_t(positions.size()));
        if (isNew) {
            const glm::vec3 normal = normals[a] + normals[b];
            positions.push_back((positions[a] + positions[b]) * 0.5f);
            normals.push_back(glm::dot(normal, normal) > 1e-6f ? glm::normalize(normal) : glm::vec3(normals[a]));
            uvs.push_back((uvs[a] + uvs[b]) * 0.5f);
        }
        return entry->second;
    };
    const auto squaredLength = [&](std::uint32_t a, std::uint32_t b) {
        const glm::vec3 edge = (positions[a] - positions[b]) * scale;
        return glm::dot(edge, edge);
    };

    std::vector<Triangle> waiting;
    for (Slot& slot : slots) {
        slot.divided.first = std::uint32_t(indices.size());
        for (std::uint32_t i = slot.whole.first; i < slot.whole.first + slot.whole.count; i += 3)
            waiting.push_back({indices[i], indices[i + 1], indices[i + 2]});
        while (!waiting.empty()) {
            Triangle triangle = waiting.back();
            waiting.pop_back();
            auto& [a, b, c] = triangle;
            const std::array lengths{squaredLength(a, b), squaredLength(b, c), squaredLength(c, a)};
            const auto longest = std::ranges::max_element(lengths);
            if (!(*longest > longestEdge * longestEdge)) {
                indices.insert(indices.end(), triangle.begin(), triangle.end());
                continue;
            }
            std::ranges::rotate(triangle, triangle.begin() + (longest - lengths.begin()));
            const std::uint32_t middle = middleOf(a, b);
            waiting.insert(waiting.end(), {{a, middle, c}, {middle, b, c}});
        }
        slot.divided.count = std::uint32_t(indices.size()) - slot.divided.first;
        std::uint32_t* divided = indices.data() + slot.divided.first;
        meshopt_optimizeVertexCacheFifo(divided, divided, slot.divided.count, positions.size(), 32);
    }
}

/// A sample lies a little inside one of its triangles: a vertex in a corner of the room lies in the next wall as well.
void Shape::ChooseSamples(const glm::vec3& scale, float cell) {
    constexpr std::uint32_t none = ~0u;
    sampleOf.assign(positions.size(), none);
    std::unordered_map<std::uint64_t, std::uint32_t> known(positions.size());
    for (std::uint32_t slot = 0; slot < slots.size(); ++slot) {
        const Range range = slots[slot].divided;
        for (std::uint32_t i = 0; i < range.count; ++i) {
            const std::uint32_t vertex = indices[range.first + i];
            if (sampleOf[vertex] != none) continue;
            const std::uint64_t key = SampleKey(positions[vertex] * scale / cell, normals[vertex], slot);
            const auto [entry, isNew] = known.try_emplace(key, std::uint32_t(samples.size()));
            sampleOf[vertex] = entry->second;
            if (!isNew) continue;
            const std::uint32_t* corner = &indices[range.first + i - i % 3];
            const glm::vec3 inwards =
                (positions[corner[0]] + positions[corner[1]] + positions[corner[2]]) / 3.0f - positions[vertex];
            const float share = inset / std::max(glm::length(inwards * scale), 2 * inset);
            samples.push_back({positions[vertex] + inwards * share, normals[vertex], slot});
        }
    }
    std::ranges::replace(sampleOf, none, 0u);  // vertices of no triangle
}

void Shape::LinkSamples() {
    std::vector<std::uint64_t> edges;
    for (const Slot& slot : slots)
        for (std::uint32_t i = 0; i < slot.divided.count; ++i) {
            const std::uint32_t* corner = &indices[slot.divided.first + i];
            const std::uint32_t a = sampleOf[corner[0]], b = sampleOf[corner[i % 3 == 2 ? -2 : 1]];
            if (a != b) edges.push_back(EdgeKey(a, b));
        }
    std::ranges::sort(edges);
    edges.erase(std::unique(edges.begin(), edges.end()), edges.end());
    for (const std::uint64_t edge : edges) links.push_back({std::uint32_t(edge >> 32), std::uint32_t(edge)});
}

}  // namespace engine
