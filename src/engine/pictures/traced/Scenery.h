#pragma once
#include "engine/pictures/Material.h"
#include "engine/pictures/MeshRenderer.h"
#include "engine/pictures/traced/Skin.h"
#include "engine/pictures/traced/Swatch.h"

#include <map>

struct RTCSceneTy;

namespace engine {

/// A room made ready for traced pictures: its triangles with their materials, rough light at their vertices, and its
/// lamps. It is a copy, and never changes: any number of threads may ask.
class Scenery {
public:
    struct Piece {
        Body body;
        const MeshRenderer* renderer;
    };
    /// Takes a few seconds.
    Scenery(const std::vector<Piece>& pieces, Daylight day);

    /// The triangles of one body that have one material.
    struct Part {
        const Skin::Vertex* vertices;
        const Skin::Triangle* triangles;
        Shared<Material> material;
        Coat coat;
        std::shared_ptr<const Swatch> map, grain;  ///< each may be none
        glm::vec3 tint, glow;                      ///< linear
        glm::mat3 turn;                            ///< from its mesh's axes to the world's
        glm::vec3 origin;
        LightRole role;
        std::size_t count;  ///< of its triangles
        int layer;
        bool isTiled, isDrawn;
        bool isExact;  ///< shows its colours as they are, whatever the light
    };
    /// Where a ray has met something. Both normals are turned towards the ray.
    struct Spot {
        const Part* part;
        float distance;
        glm::vec3 position, face, normal;
        glm::vec3 lifted;  ///< where further rays begin
        glm::vec2 uv;      ///< of the part's map, from the top left
        float uvPerMetre;
        glm::vec3 arriving;  ///< as its vertices have it

        /// `pixel`: how large one is here, in metres.
        glm::vec4 Texel(float pixel) const;
    };
    struct Lamp {
        glm::vec3 position;
        glm::vec3 light;  ///< on what faces it at one metre
    };
    struct Glimpse {
        glm::vec3 brightness;
        float distance;
    };

    static constexpr float pastVeil = 0.00002f;  ///< metres behind a see-through face, from where its ray goes on

    /// The first thing beyond `from` that a camera draws, see-through things included.
    std::optional<Spot> Look(const glm::vec3& origin, const glm::vec3& direction, float from, LayerMask layers) const;
    /// How bright the first thing is that stops light.
    std::optional<Glimpse> Glance(const glm::vec3& origin, const glm::vec3& direction) const;
    bool IsClear(const glm::vec3& origin, const glm::vec3& direction, float length) const;
    /// The share of a lamp's light that gets there, past its own glass and through its shade.
    float LampShare(const glm::vec3& origin, const glm::vec3& direction, float length) const;

    /// How bright floor, walls and ceiling are, the sun's patches left out.
    glm::vec3 MeanOfRoom() const;

    const Daylight day;
    std::vector<Lamp> lamps;

private:
    void AddPart(const Piece& piece, const Skin& skin, std::size_t slot);
    void AddLamps(const Part& part);
    std::shared_ptr<const Swatch> SwatchOf(const Shared<Texture>& texture);

    std::vector<Skin> skins;
    std::vector<Part> parts;  ///< in the order of the scene's geometries
    std::map<std::uint64_t, std::shared_ptr<const Swatch>> swatches;
    std::shared_ptr<RTCSceneTy> scene;
};

}  // namespace engine
