#pragma once
#include "engine/pictures/traced/Swatch.h"

#include <array>
#include <cstdint>
#include <glm/glm.hpp>
#include <memory>
#include <string_view>
#include <vector>

namespace content {

/// A plant with every leaf in its true shape, for pictures by rays. In metres; it stands on its origin.
struct Plant {
    struct Stuff {
        enum class Pattern { Plain, Leaf, Turf, Bark, Soil, Paving };
        glm::vec3 colour{0.5f};   ///< the share of light that it throws back, linear
        glm::vec3 young{colour};  ///< `colour` at the tips
        glm::vec3 through{0};     ///< the share that shines through
        float gloss = 0;          ///< 1 is as a wet leaf
        Pattern pattern = Pattern::Plain;
        float mirror = 0;  ///< the share of light that a window pane throws back as it came
        std::shared_ptr<const engine::Swatch> picture = nullptr;  ///< multiplies the colour
        float picturesAMetre = 1;
    };
    struct Vertex {
        glm::vec3 position, normal;
        glm::vec2 uv;   ///< across a leaf from -1 to 1, and along it from 0 to 1; round a stem and along it, in metres
        float age = 0;  ///< 1 is young
    };
    using Triangle = std::array<std::uint32_t, 3>;
    struct Part {
        Stuff stuff;
        std::vector<Vertex> vertices = {};
        std::vector<Triangle> triangles = {};
    };

    std::vector<Part> parts;
    float height = 1;

    /// "tree", "hedge" and so on: Plant.cpp has the list. Plants with different seeds differ as two of a kind do.
    /// Throws for a name that it does not know.
    static Plant Named(std::string_view kind, std::uint32_t seed);
};

/// Numbers that are the same on every machine.
class Dice {
public:
    explicit Dice(std::uint32_t seed) : state(seed * 747796405u + 2891336453u) {}

    float Roll() {
        state = state * 747796405u + 2891336453u;
        const std::uint32_t word = ((state >> ((state >> 28) + 4)) ^ state) * 277803737u;
        return float(((word >> 22) ^ word) >> 8) / float(1 << 24);
    }
    float Between(float low, float high) { return low + (high - low) * Roll(); }
    glm::vec3 Around() { return {Between(-1, 1), Between(-1, 1), Between(-1, 1)}; }

private:
    std::uint32_t state;
};

}  // namespace content
