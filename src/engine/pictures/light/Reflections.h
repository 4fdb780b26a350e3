#pragma once
#include <glm/glm.hpp>

#include <cstdint>
#include <functional>
#include <vector>

namespace engine {

/// What is seen all around one point: the six faces of a cube, blurred level by level for rougher and rougher surfaces.
struct Reflections {
    static constexpr int size = 128, levelCount = 6;
    static constexpr float brightest = 6;

    /// Faces in the order +x, -x, +y, -y, +z, -z. Four bytes a pixel; a colour's byte is the root of its share of
    /// `brightest`.
    std::vector<std::vector<std::uint8_t>> levels;

    static Reflections Even(float brightness);
    /// `seen` is asked from several threads.
    static Reflections Of(const std::function<glm::vec3(const glm::vec3& direction)>& seen);
};

}  // namespace engine
