#pragma once
#include "engine/records/Values.h"

#include <glm/glm.hpp>

#include <array>
#include <cstdint>
#include <limits>
#include <vector>

namespace engine {

class Mesh;

inline glm::vec3 ToGlm(const Vector3& from) { return {from.x, from.y, from.z}; }

/// A mesh made ready for light. Light is kept at vertices, so long edges are divided; where vertices crowd, or stand
/// twice at a seam, they share one sample. It never changes once it is made, so threads may share it.
struct Shape {
    static constexpr float undivided = std::numeric_limits<float>::infinity();

    /// `detail`: metres between samples, when the mesh is scaled by `scale`.
    Shape(const Mesh& mesh, const glm::vec3& scale, float detail);

    struct Range {
        std::uint32_t first = 0, count = 0;
    };
    /// The triangles of one submesh, in `indices`.
    struct Slot {
        Range whole;  ///< as the mesh has them: enough for shadows and outlines
        Range divided;
    };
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

private:
    void Divide(const glm::vec3& scale, float longestEdge);
    void ChooseSamples(const glm::vec3& scale, float cell);
    void LinkSamples();
};

}  // namespace engine
