/// What the light is worked out from: plain copies in the world's space, which another thread may read.
#pragma once
#include "engine/pictures/light/Shape.h"

#include <memory>
#include <optional>

namespace engine {

class Material;
class MeshRenderer;
class Picture;
class RoomLight;
class StoredLight;

/// A box along the world's axes; empty at first.
struct Extent {
    glm::vec3 low{1e30f}, high{-1e30f};

    bool IsEmpty() const { return low.x > high.x; }
    void Include(const glm::vec3& point) { low = glm::min(low, point), high = glm::max(high, point); }
    void Include(const Extent& other) { low = glm::min(low, other.low), high = glm::max(high, other.high); }
    glm::vec3 Corner(int index) const { return glm::mix(low, high, glm::bvec3(index & 1, index & 2, index & 4)); }
    std::array<glm::vec3, 8> Corners() const {
        return {Corner(0), Corner(1), Corner(2), Corner(3), Corner(4), Corner(5), Corner(6), Corner(7)};
    }
    float DistanceTo(const glm::vec3& point) const { return glm::distance(point, glm::clamp(point, low, high)); }
    /// Around this one after it was moved.
    Extent Moved(const glm::mat4& by) const;
    bool operator==(const Extent&) const = default;
};

/// The light at a point, the sun's own left out. Laid out as the shaders read it.
struct PointLight {
    glm::vec3 arriving{0};
    float openness = 1;  ///< 0 where other things are all close by
    glm::vec3 from{0};   ///< the mean direction; short where it comes from all over
    float unused = 0;
};

/// A material as light sees it.
struct Coat {
    glm::vec3 color{0.7f};  ///< the share of light that it throws back
    glm::vec3 glow{0};
    bool isSolid = true, isThin = false;

    /// `meanOfTexture` is linear. `before` stands in for a material that is not drawn.
    static Coat Of(const Material* material, const glm::vec3& meanOfTexture, bool castsShadows, const Coat& before);
    bool operator==(const Coat&) const = default;
};

/// A mesh at its place.
struct Body {
    std::uint64_t id = 0;  ///< stays while its shape does
    std::shared_ptr<const Shape> shape;
    glm::mat4 toWorld{1};
    bool isRoom = false;
    std::vector<Coat> coats;  ///< by slot

    Extent Bounds() const { return Extent{shape->low, shape->high}.Moved(toWorld); }
    bool operator==(const Body&) const = default;
};

struct Daylight {
    struct Opening {
        glm::vec3 corner, u, v;
        glm::vec3 inwards;  ///< of length 1
        float brightness;

        /// How far along the ray it lies, if the ray goes out through it.
        std::optional<float> Crossing(const glm::vec3& origin, const glm::vec3& direction) const;
        bool operator==(const Opening&) const = default;
    };

    std::vector<Opening> openings;
    bool isOpenAir = true;  ///< the sky is seen all around, and not only through the openings
    glm::vec3 toSun{0, 1, 0}, sun{0}, sky{1}, garden{0.4f};
    std::shared_ptr<const StoredLight> stored;
    glm::mat4 toStored{1};

    static Daylight Of(const RoomLight& light);
    /// No sun: a bright ceiling and two soft lamps, for things that face +z.
    static Daylight Studio();

    glm::vec3 Outside(const glm::vec3& direction) const {
        return glm::mix(garden, sky, glm::smoothstep(0.0f, 0.24f, direction.y));
    }
    /// What a ray that hits nothing sees: a window may be brighter than the day outside.
    glm::vec3 SeenOutside(const glm::vec3& origin, const glm::vec3& direction) const;
    struct Beam {
        glm::vec3 direction;
        float distance;
        glm::vec3 light;  ///< on the face, unless something is in the way
    };
    /// From a small face to a point of an opening (0 to 1 twice), as one of so many. None where either is turned away.
    std::optional<Beam> BeamOf(const Opening& opening, const glm::vec2& point, int count, const glm::vec3& origin,
                               const glm::vec3& normal) const;
    /// Without rays: the empty room's light, or the open sky's.
    PointLight Guess(const glm::vec3& position, const glm::vec3& normal) const;
    PointLight Outdoors(const glm::vec3& normal) const;
    /// The factor that makes a room of this light look bright and not washed out.
    float Exposure() const;
    /// Takes out most of the tint that a room's own floor and walls give its light, as the eye does.
    glm::vec3 WhiteBalance() const;
    bool operator==(const Daylight&) const = default;
};

inline float Brightness(const glm::vec3& light) { return (light.x + light.y + light.z) / 3; }
glm::vec3 ToLinear(const glm::vec3& srgb);
/// What a material gives off by itself, where its texture is white.
glm::vec3 GlowOf(const Material& material);
/// Of its colours, linear.
glm::vec3 MeanOf(const Picture& picture);

/// A mesh, at a place and in a size that can be computed with.
bool HasSomethingToDraw(const MeshRenderer& renderer);
/// With plain grey coats. `detail`: metres between the samples of its light.
Body BodyOf(const MeshRenderer& renderer, float detail);
/// Asks for a renderer's shape. Making that is the long part of a body, and any thread may do it.
struct ShapeOrder {
    Shared<Mesh> mesh;
    glm::vec3 scale;
    float detail;

    /// For a renderer that has something to draw.
    ShapeOrder(const MeshRenderer& renderer, float detail);
};
/// Equal orders get the same shape, for as long as somebody holds it.
std::shared_ptr<const Shape> ShapeOf(const ShapeOrder& order);
Body BodyOf(const MeshRenderer& renderer, std::shared_ptr<const Shape> shape);
const Material* MaterialAt(const MeshRenderer& renderer, std::size_t slot);  ///< none where that slot is empty
glm::mat4 ToWorld(const MeshRenderer& renderer);
/// How long each of its axes is.
inline glm::vec3 ScaleOf(const glm::mat4& matrix) {
    return {glm::length(glm::vec3(matrix[0])), glm::length(glm::vec3(matrix[1])), glm::length(glm::vec3(matrix[2]))};
}

}  // namespace engine
