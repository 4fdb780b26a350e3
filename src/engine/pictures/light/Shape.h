#pragma once
#include "engine/records/Values.h"

#include <glm/glm.hpp>

#include <array>
#include <cstdint>
#include <functional>
#include <limits>
#include <span>
#include <unordered_map>
#include <vector>

namespace engine {

class Mesh;

inline glm::vec3 ToGlm(const Vector3& from) { return {from.x, from.y, from.z}; }

/// A mesh made ready for light. Light is kept at vertices, so long edges are divided; where vertices crowd, or stand
/// twice at a seam, they share one sample. It never changes once it is made, so threads may share it.
class Shape {
public:
    static constexpr float undivided = std::numeric_limits<float>::infinity();

    /// `detail`: metres between samples, when the mesh is scaled by `scale`.
    Shape(const Mesh& mesh, const glm::vec3& scale, float detail);

    struct Range {
        std::uint32_t first = 0, count = 0;
    };
    /// How far each of the drafts may stray from the mesh, metres.
    static constexpr std::array draftTolerances{0.003f, 0.008f, 0.016f};
    /// The triangles of one submesh, in `indices`, several times over.
    struct Slot {
        Range outline;       ///< as few as keep its form within millimetres: for shadows and masks
        Range roughOutline;  ///< within the last of the tolerances: for the shadows of drafts
        std::array<Range, draftTolerances.size()> drafts;  ///< ever fewer, divided for coarse light
        /// How many of a draft's indices, from the first on, are of closed bodies: nobody sees the backs of those.
        std::array<std::uint32_t, draftTolerances.size()> closed{};
        Range fine;  ///< all of the mesh's, divided
    };
    using Kind = std::function<Range(const Slot&)>;
    /// A point that light is worked out for.
    struct Sample {
        glm::vec3 position, normal;
        std::uint32_t slot;
    };

    std::vector<glm::vec3> positions, normals;
    std::vector<glm::vec2> uvs;
    std::vector<std::uint32_t> indices;  ///< every triangle faces the way of its normals
    std::vector<Slot> slots;
    std::vector<Sample> samples;
    std::vector<std::uint32_t> sampleOf;              ///< by vertex
    std::vector<std::array<std::uint32_t, 2>> links;  ///< the samples that an edge joins
    glm::vec3 low{0}, high{0};

    /// Whether a texture with this tiling is laid on it once at most.
    bool FitsOnce(std::size_t slot, const glm::vec2& tiling) const;

private:
    using Corners = std::vector<std::uint32_t>;
    struct Part {
        Corners corners;
        bool isClosed = true;
    };
    struct Outline {
        Corners closed, open;  ///< what is in closed bodies, and the rest
        Corners All() const;
    };
    using Levels = std::array<Outline, draftTolerances.size()>;
    using Table = std::unordered_map<std::uint64_t, std::uint32_t>;

    std::span<const std::uint32_t> CornersOf(Range range) const { return {indices.data() + range.first, range.count}; }
    Corners Facing(std::span<const std::uint32_t> corners) const;
    float FinestDetail(const std::vector<Corners>& submeshes) const;
    Corners Simplified(const Corners& corners, float tolerance) const;
    Levels OutlinesOf(const Corners& corners) const;
    std::vector<Part> PartsOf(const Corners& corners) const;
    Corners AsLeaf(const Corners& part, float tolerance) const;
    Corners Clustered(const Corners& corners, float tolerance) const;
    float VolumeOf(const Corners& closed) const;  ///< below 0 if it is inside out
    float AreaOf(const Corners& corners) const;
    Corners Divided(const Corners& corners, float longestEdge, Table& middles);
    Range Append(Corners corners);
    void SortVertices();
    void ChooseSamples(const Kind& kind, float cell, Table& known);
    void LinkSamples(const Kind& kind, std::uint32_t firstNew);

    glm::vec3 scale;
};

}  // namespace engine
