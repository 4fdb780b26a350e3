#include "engine/pictures/light/Shape.h"

#include "engine/pictures/Mesh.h"

#include <meshoptimizer.h>

#include <numeric>

namespace engine {
namespace {

using Triangle = std::array<std::uint32_t, 3>;

constexpr std::uint32_t none = ~0u;
constexpr float edgePerDetail = 1.7f;  // halving the longest edge down to this leaves vertices one detail apart
constexpr std::array draftPerDetail{2.0f, 3.0f, 4.0f};
constexpr std::array broadDraftPerDetail{2.0f, 3.0f, 3.0f};  // on floors and walls the shade of furniture would smear
constexpr float broadTriangle = 0.5f;                        // square metres
constexpr float cellPerDetail = 0.25f;                       // vertices closer than this may share a sample
constexpr float mostNewVertices = 60000;                     // a huge mesh gets coarser light
constexpr float inset = 0.004f;                              // metres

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

template <class T>
void Reorder(std::vector<T>& values, const std::vector<std::uint32_t>& newPlaces, std::size_t count) {
    std::vector<T> sorted(count + 1);  // the ray library reads a little beyond the last position
    meshopt_remapVertexBuffer(sorted.data(), values.data(), values.size(), sizeof(T), newPlaces.data());
    sorted.pop_back();
    values = std::move(sorted);
}

}  // namespace

Shape::Shape(const Mesh& mesh, const glm::vec3& scale, float detail)
    : low(ToGlm(mesh.LocalBounds().min)), high(ToGlm(mesh.LocalBounds().max)), scale(scale) {
    for (const Vector3& position : mesh.Positions()) positions.push_back(ToGlm(position));
    for (const Vector3& normal : mesh.Normals()) normals.push_back(ToGlm(normal));
    for (const Vector2& uv : mesh.Uvs()) uvs.emplace_back(uv.x, uv.y);
    uvs.resize(positions.size(), glm::vec2(0));

    std::vector<Corners> submeshes;
    std::vector<Levels> outlines;
    for (int submesh = 0; submesh < mesh.SubmeshCount(); ++submesh) submeshes.push_back(Facing(mesh.Indices(submesh)));
    for (const Corners& corners : submeshes) outlines.push_back(OutlinesOf(corners));
    detail = std::max(detail, FinestDetail(submeshes));
    Table middles;
    for (std::size_t slot = 0; slot < submeshes.size(); ++slot) {
        Slot& made = slots.emplace_back();
        made.fine = Append(Divided(submeshes[slot], detail * edgePerDetail, middles));
        const auto& perDetail = AreaOf(submeshes[slot]) > broadTriangle * float(submeshes[slot].size() / 3)
                                    ? broadDraftPerDetail
                                    : draftPerDetail;
        for (std::size_t level = 0; level < made.drafts.size(); ++level) {
            const float longestEdge = detail * edgePerDetail * perDetail[level];
            const Range closed = Append(Divided(outlines[slot][level].closed, longestEdge, middles)),
                        open = Append(Divided(outlines[slot][level].open, longestEdge, middles));
            made.drafts[level] = {closed.first, closed.count + open.count};
            made.closed[level] = closed.count;
        }
        made.outline = Append(outlines[slot].front().All());
        made.roughOutline = Append(outlines[slot].back().All());
    }
    SortVertices();

    sampleOf.assign(positions.size(), none);
    Table known(positions.size());
    std::vector<Kind> kinds{&Slot::fine};
    for (std::size_t level = 0; level < draftTolerances.size(); ++level)
        kinds.emplace_back([level](const Slot& slot) { return slot.drafts[level]; });
    for (const Kind& kind : kinds) {
        const auto firstNew = std::uint32_t(samples.size());
        ChooseSamples(kind, std::min(detail * cellPerDetail, 0.05f), known);
        if (detail != undivided) LinkSamples(kind, firstNew);
    }
}

bool Shape::FitsOnce(std::size_t slot, const glm::vec2& tiling) const {
    return std::ranges::all_of(CornersOf(slots[slot].outline), [&](std::uint32_t vertex) {
        const glm::vec2 fromMiddle = glm::abs(uvs[vertex] * tiling - 0.5f);
        return std::max(fromMiddle.x, fromMiddle.y) < 0.501f;
    });
}

Shape::Corners Shape::Facing(std::span<const std::uint32_t> corners) const {
    Corners facing(corners.begin(), corners.end());
    for (std::size_t i = 0; i < facing.size(); i += 3) {
        std::uint32_t &a = facing[i], &b = facing[i + 1], &c = facing[i + 2];
        const glm::vec3 face = glm::cross(positions[b] - positions[a], positions[c] - positions[a]);
        if (glm::dot(face, normals[a] + normals[b] + normals[c]) < 0) std::swap(b, c);
    }
    return facing;
}

float Shape::FinestDetail(const std::vector<Corners>& submeshes) const {
    float area = 0, length = 0;
    for (const Corners& corners : submeshes)
        for (std::size_t i = 0; i < corners.size(); i += 3) {
            const glm::vec3& first = positions[corners[i]];
            const glm::vec3 u = (positions[corners[i + 1]] - first) * scale,
                            v = (positions[corners[i + 2]] - first) * scale;
            area += glm::length(glm::cross(u, v)) / 2;
            length += std::max(glm::length(u), glm::length(v));
        }
    return std::max({0.001f, std::sqrt(area / mostNewVertices), length / mostNewVertices});
}

Shape::Corners Shape::Simplified(const Corners& corners, float tolerance) const {
    constexpr std::size_t worthIt = 200 * 3;
    if (corners.size() < worthIt) return corners;
    const glm::vec3 size = high - low;
    const float share = tolerance / std::max({size.x, size.y, size.z, 1e-6f}) / std::max({scale.x, scale.y, scale.z});
    Corners fewer(corners.size());
    fewer.resize(meshopt_simplify(fewer.data(), corners.data(), corners.size(), &positions[0].x, positions.size(),
                                  sizeof(glm::vec3), corners.size() / 30 * 3, share, 0, nullptr));
    return fewer.empty() ? corners : fewer;
}

/// None may lose much of its area, or plants would stand bare.
Shape::Levels Shape::OutlinesOf(const Corners& corners) const {
    constexpr std::size_t worthIt = 300 * 3, worthSimplifying = 600 * 3, leastLeaves = 200;
    constexpr float mostLostShare = 0.5f, unseenPixels = 60;
    const Corners finest = Simplified(corners, draftTolerances[0]);
    const std::vector<Part> parts = PartsOf(finest);
    std::vector<bool> isInClosed(positions.size());
    Levels levels;
    for (const Part& part : parts) {
        for (const std::uint32_t vertex : part.corners) isInClosed[vertex] = part.isClosed;
        std::ranges::copy(part.corners, std::back_inserter(part.isClosed ? levels[0].closed : levels[0].open));
    }
    levels.fill(levels[0]);
    if (finest.size() < worthIt) return levels;
    const bool isFoliage = parts.size() >= leastLeaves;
    const float area = AreaOf(finest);
    Corners before = finest;
    for (std::size_t level = 1; level < levels.size(); ++level) {
        const float tolerance = draftTolerances[level];
        Outline& outline = levels[level] = {};
        if (isFoliage) {
            for (const Part& part : parts) {
                const Corners leaf = Facing(AsLeaf(part.corners, tolerance));
                const bool isClosed = part.isClosed && leaf.size() == part.corners.size();
                std::ranges::copy(leaf, std::back_inserter(isClosed ? outline.closed : outline.open));
            }
            continue;
        }
        // Half of the tolerance, or the inside of a lampshade shows through its outside.
        Corners fewer =
            Clustered(finest.size() < worthSimplifying ? before : Simplified(before, tolerance / 2), tolerance);
        const float mayLose = std::max(area * mostLostShare, unseenPixels * tolerance * tolerance);
        if (!fewer.empty() && area - AreaOf(fewer) <= mayLose) before = std::move(fewer);
        // Where a thin body has become a sheet, half of its triangles are turned round, and seen from both sides.
        const Corners facing = Facing(before);
        for (std::size_t i = 0; i < facing.size(); i += 3) {
            const auto triangle = std::span(facing).subspan(i, 3);
            const bool isClosed =
                facing[i + 1] == before[i + 1] &&
                std::ranges::all_of(triangle, [&](std::uint32_t vertex) { return isInClosed[vertex]; });
            std::ranges::copy(triangle, std::back_inserter(isClosed ? outline.closed : outline.open));
        }
    }
    return levels;
}

Shape::Corners Shape::Outline::All() const {
    Corners all = closed;
    all.insert(all.end(), open.begin(), open.end());
    return all;
}

/// The pieces that do not touch each other. A closed one passes each of its edges as often one way as the other, and is
/// not inside out.
std::vector<Shape::Part> Shape::PartsOf(const Corners& corners) const {
    Corners welded(corners.size()), leaders(positions.size());
    meshopt_generateShadowIndexBuffer(welded.data(), corners.data(), corners.size(), positions.data(), positions.size(),
                                      sizeof(glm::vec3), sizeof(glm::vec3));
    std::iota(leaders.begin(), leaders.end(), 0);
    const auto leaderOf = [&](std::uint32_t vertex) {
        while (leaders[vertex] != vertex) vertex = leaders[vertex] = leaders[leaders[vertex]];
        return vertex;
    };
    for (std::size_t i = 0; i < welded.size(); ++i) leaders[leaderOf(welded[i])] = leaderOf(welded[i - i % 3]);
    std::vector<Part> parts;
    Table places;
    for (std::size_t i = 0; i < welded.size(); ++i) {
        const auto [entry, isNew] = places.try_emplace(leaderOf(welded[i]), std::uint32_t(parts.size()));
        if (isNew) parts.emplace_back();
        parts[entry->second].corners.push_back(corners[i]);
    }
    std::unordered_map<std::uint64_t, int> passes(welded.size());
    for (std::size_t i = 0; i < welded.size(); ++i) {
        const std::uint32_t from = welded[i], to = welded[i % 3 == 2 ? i - 2 : i + 1];
        if (from != to) passes[EdgeKey(from, to)] += from < to ? 1 : -1;
    }
    for (const auto& [edge, balance] : passes)
        if (balance != 0) parts[places.at(leaderOf(std::uint32_t(edge)))].isClosed = false;
    for (Part& part : parts) part.isClosed = part.isClosed && VolumeOf(part.corners) > 0;
    return parts;
}

/// Two triangles from tip to tip and from side to side, where the part is narrow and flat enough for that.
Shape::Corners Shape::AsLeaf(const Corners& part, float tolerance) const {
    const auto at = [&](std::uint32_t vertex) { return positions[vertex] * scale; };
    const auto most = [&](const auto& measure) {
        return std::ranges::max(part, {}, [&](std::uint32_t vertex) { return measure(at(vertex)); });
    };
    const std::uint32_t tip = most([&](const glm::vec3& point) { return glm::distance(point, at(part[0])); });
    const std::uint32_t foot = most([&](const glm::vec3& point) { return glm::distance(point, at(tip)); });
    const glm::vec3 along = glm::normalize(at(tip) - at(foot));
    const auto aside = [&](const glm::vec3& point) { return glm::cross(point - at(foot), along); };
    const std::uint32_t left = most([&](const glm::vec3& point) { return glm::length(aside(point)); });
    const std::uint32_t right =
        most([&](const glm::vec3& point) { return glm::length(aside(point) - aside(at(left))); });
    if (part.size() <= 2 * 3 || !(glm::length(aside(at(left))) < 3 * tolerance)) return part;
    return {foot, left, right, tip, right, left};
}

/// Faces that seams cut apart are all border, so they cannot be simplified. Where their triangles are still tiny, the
/// vertices of each cell become one.
Shape::Corners Shape::Clustered(const Corners& corners, float tolerance) const {
    const float cell = tolerance * 1.25f;
    if (AreaOf(corners) > cell * cell * float(corners.size() / 3)) return corners;
    // The library would also choose among the vertices of other slots.
    Table places;
    Corners vertices, own, kept;
    std::vector<glm::vec3> points;
    for (std::size_t i = 0; i < corners.size(); ++i) {
        const std::uint32_t corner = corners[i];
        const auto isFar = [&](std::uint32_t other) {
            return glm::length((positions[other] - positions[corners[i - i % 3]]) * scale) > 6 * cell;
        };
        if (std::ranges::any_of(std::span(corners).subspan(i - i % 3, 3), isFar)) {
            kept.push_back(corner);  // a lamp's cord is thinner than a cell
            continue;
        }
        const auto [entry, isNew] = places.try_emplace(corner, std::uint32_t(points.size()));
        if (isNew) vertices.push_back(corner), points.push_back(positions[corner] * scale);
        own.push_back(entry->second);
    }
    if (own.empty()) return corners;
    const float size = meshopt_simplifyScale(&points[0].x, points.size(), sizeof(glm::vec3));
    Corners fewer(own.size());
    fewer.resize(meshopt_simplifySloppy(fewer.data(), own.data(), own.size(), &points[0].x, points.size(),
                                        sizeof(glm::vec3), 0, std::min(cell / size, 0.25f), nullptr));
    for (const std::uint32_t corner : fewer) kept.push_back(vertices[corner]);
    return kept;
}

float Shape::VolumeOf(const Corners& closed) const {
    float volume = 0;
    for (std::size_t i = 0; i < closed.size(); i += 3) {
        const auto at = [&](std::size_t corner) { return positions[closed[corner]] - positions[closed[0]]; };
        volume += glm::dot(at(i), glm::cross(at(i + 1), at(i + 2))) / 6;
    }
    return volume;
}

float Shape::AreaOf(const Corners& corners) const {
    float area = 0;
    for (std::size_t i = 0; i < corners.size(); i += 3) {
        const glm::vec3& first = positions[corners[i]];
        area += glm::length(glm::cross((positions[corners[i + 1]] - first) * scale,
                                       (positions[corners[i + 2]] - first) * scale)) /
                2;
    }
    return area;
}

/// Neighbours halve the edge that they share at the same points, so no cracks open.
Shape::Corners Shape::Divided(const Corners& corners, float longestEdge, Table& middles) {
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

    Corners divided;
    std::vector<Triangle> waiting;
    for (std::size_t i = 0; i < corners.size(); i += 3) {
        waiting.push_back({corners[i], corners[i + 1], corners[i + 2]});
        while (!waiting.empty()) {
            Triangle triangle = waiting.back();
            waiting.pop_back();
            auto& [a, b, c] = triangle;
            const std::array lengths{squaredLength(a, b), squaredLength(b, c), squaredLength(c, a)};
            const auto longest = std::ranges::max_element(lengths);
            if (!(*longest > longestEdge * longestEdge)) {
                divided.insert(divided.end(), triangle.begin(), triangle.end());
                continue;
            }
            std::ranges::rotate(triangle, triangle.begin() + (longest - lengths.begin()));
            const std::uint32_t middle = middleOf(a, b);
            waiting.insert(waiting.end(), {{a, middle, c}, {middle, b, c}});
        }
    }
    return divided;
}

Shape::Range Shape::Append(Corners corners) {
    meshopt_optimizeVertexCacheFifo(corners.data(), corners.data(), corners.size(), positions.size(), 32);
    indices.insert(indices.end(), corners.begin(), corners.end());
    return {std::uint32_t(indices.size() - corners.size()), std::uint32_t(corners.size())};
}

/// In the order in which triangles need them, and without those that none does.
void Shape::SortVertices() {
    std::vector<std::uint32_t> newPlaces(positions.size());
    const std::size_t count =
        meshopt_optimizeVertexFetchRemap(newPlaces.data(), indices.data(), indices.size(), positions.size());
    meshopt_remapIndexBuffer(indices.data(), indices.data(), indices.size(), newPlaces.data());
    Reorder(positions, newPlaces, count);
    Reorder(normals, newPlaces, count);
    Reorder(uvs, newPlaces, count);
}

/// A sample lies a little inside one of its triangles: a vertex in a corner of the room lies in the next wall as well.
void Shape::ChooseSamples(const Kind& kind, float cell, Table& known) {
    for (std::uint32_t slot = 0; slot < slots.size(); ++slot) {
        const auto corners = CornersOf(kind(slots[slot]));
        for (std::size_t i = 0; i < corners.size(); ++i) {
            const std::uint32_t vertex = corners[i];
            if (sampleOf[vertex] != none) continue;
            const std::uint64_t key = SampleKey(positions[vertex] * scale / cell, normals[vertex], slot);
            const auto [entry, isNew] = known.try_emplace(key, std::uint32_t(samples.size()));
            sampleOf[vertex] = entry->second;
            if (!isNew) continue;
            const auto triangle = corners.subspan(i - i % 3, 3);
            const glm::vec3 middle = (positions[triangle[0]] + positions[triangle[1]] + positions[triangle[2]]) / 3.0f;
            const float share = inset / std::max(glm::length((middle - positions[vertex]) * scale), 2 * inset);
            samples.push_back({glm::mix(positions[vertex], middle, share), normals[vertex], slot});
        }
    }
}

/// Edges between older samples are left out: those have nearer neighbours.
void Shape::LinkSamples(const Kind& kind, std::uint32_t firstNew) {
    std::vector<std::uint64_t> edges;
    for (const Slot& slot : slots) {
        const auto corners = CornersOf(kind(slot));
        for (std::size_t i = 0; i < corners.size(); ++i) {
            const std::uint32_t a = sampleOf[corners[i]], b = sampleOf[corners[i % 3 == 2 ? i - 2 : i + 1]];
            if (a != b && std::max(a, b) >= firstNew) edges.push_back(EdgeKey(a, b));
        }
    }
    std::ranges::sort(edges);
    edges.erase(std::unique(edges.begin(), edges.end()), edges.end());
    for (const std::uint64_t edge : edges) links.push_back({std::uint32_t(edge >> 32), std::uint32_t(edge)});
}

}  // namespace engine
