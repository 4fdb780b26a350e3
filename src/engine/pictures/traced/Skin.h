#pragma once
#include "engine/pictures/light/Daylight.h"

namespace engine {

/// A body's triangles in the world's space, with the light of its vertices.
struct Skin {
    struct Vertex {
        glm::vec3 position, normal;
        glm::vec2 uv;
        glm::vec3 arriving;  ///< the sun's left out
        glm::vec3 received;  ///< the sun's included
    };
    using Triangle = std::array<std::uint32_t, 3>;

    std::vector<Vertex> vertices;
    std::vector<std::vector<Triangle>> slots;
    enum class Form {
        Board,  ///< flat faces, whose edges alone may be round
        Leaf,   ///< curved all over
        Cloth,  ///< curved all over, and rounded more
    };
    std::vector<Form> forms;  ///< by slot. Those beyond its end are boards

    /// Without light.
    static Skin Of(const Body& body);
    /// Bends the short edges whose normals say that they stand for a curve, and divides the triangles beside them: a
    /// vase loses the corners of its outline.
    void Round();
};

}  // namespace engine
