#pragma once
#include "engine/pictures/gpu/Shot.h"
#include "engine/pictures/traced/Scenery.h"

namespace engine {

/// A glaze keeps its full highlights; all else counts as varnished. So does any floor, however smooth: before a glass
/// door it would be one glare.
inline bool IsGlaze(const Scenery::Part& part) {
    constexpr float roughest = 0.26f;
    return part.role != LightRole::Room && 1 - part.material->smoothness <= roughest;
}

/// The light on all that a camera sees, found by rays for cells of a few pixels. Their noise is averaged away over a
/// width that follows from how near other things are: widely on a free wall, hardly at all at a table's foot.
class LightSheet {
public:
    LightSheet(const Scenery& scenery, const Shot& shot, glm::ivec2 cells);

    enum class Sun : std::uint8_t { Hidden, Free, Unsure };
    struct Light {
        glm::vec3 arriving{0};  ///< the sun's left out
        glm::vec3 from{0};      ///< the sum of its directions, each as long as it is bright
        glm::vec3 mirrored{0};  ///< what the surface mirrors towards the camera, blurred by its roughness
        float nearness = 0;     ///< one over the distance of the things around, in the mean

        void Add(const Light& other, float weight) {
            arriving += other.arriving * weight, from += other.from * weight, mirrored += other.mirrored * weight;
            nearness += other.nearness * weight;
        }
    };
    /// For a spot that is seen at this place of the picture, from 0 to 1. One that no cell has met, in a joint or on a
    /// stalk, gets rays of its own.
    Light LightAt(const Scenery::Spot& spot, glm::vec2 place) const;
    Sun SunAt(glm::vec2 place) const { return suns[CellAt(place)]; }
    /// Whether its surroundings are one face: then there is no groove or thread that single rays could miss.
    bool IsPlainAt(glm::vec2 place) const { return arePlain[CellAt(place)]; }

private:
    struct Cell {
        const Scenery::Part* part = nullptr;
        glm::vec3 position{0}, normal{0};
        float width = 0;             ///< metres
        float mirroredNearness = 0;  ///< the greater, the sharper what it mirrors
    };

    void Gather(glm::ivec2 at);
    void MarkShadowEdges();
    void MarkPlain();
    void Smooth(int step);
    std::size_t IndexOf(glm::ivec2 at) const { return std::size_t(at.y) * std::size_t(size.x) + std::size_t(at.x); }
    std::size_t CellAt(glm::vec2 place) const {
        return IndexOf(glm::clamp(glm::ivec2(place * glm::vec2(size)), glm::ivec2(0), size - 1));
    }
    static float Likeness(const Cell& cell, const Scenery::Part* part, const glm::vec3& position,
                          const glm::vec3& normal);

    const Scenery& scenery;
    const Shot& shot;
    glm::ivec2 size;
    std::vector<Cell> cells;  ///< this and the following: the bottom row first
    std::vector<Light> lights;
    std::vector<Sun> suns;
    std::vector<char> arePlain;
};

/// From 0 to 1 twice, and far from the values of the pixels around.
glm::vec2 NoiseAt(glm::ivec2 pixel);
/// How much of the sun's disc a spot sees. Up to `rays` are sent, and only four where those agree.
float SunshineAt(const Scenery& scenery, const Scenery::Spot& spot, int rays, float turn);

}  // namespace engine
