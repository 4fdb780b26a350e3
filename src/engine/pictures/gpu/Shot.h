#pragma once
#include "engine/Engine.h"

#include <glm/glm.hpp>

namespace engine {

class Camera;

/// A rectangle of pixels, counted from the bottom left.
struct Area {
    int left = 0, bottom = 0, width = 0, height = 0;

    /// The pixels that lie between two corners, as far as they are in a picture of this size.
    static Area Between(const glm::vec2& low, const glm::vec2& high, const glm::vec2& size);
    bool IsEmpty() const { return width <= 0 || height <= 0; }
    bool Has(const glm::vec2& at) const {
        return at.x >= float(left) && at.y >= float(bottom) && at.x < float(left + width) &&
               at.y < float(bottom + height);
    }
    Area Joined(const Area& other) const;
};

/// What part of the world is seen, and from where.
struct Lens {
    glm::vec3 eye{0};
    glm::mat3 axes{1};  ///< right, up, forward
    bool isOrthographic = false;
    glm::vec2 low{-1}, high{1};  ///< the corners of the view: in metres, or in perspective at one metre's distance
    float near = 0.1f, far = 100;

    static Lens Of(const Camera& camera, float aspect);
    /// The lens for one area of a picture.
    Lens Part(const Area& area, int width, int height) const;
    /// The part of a picture that some points are in, with a margin of pixels. All of it, where one is behind the lens.
    Area AreaOf(std::span<const glm::vec3> points, float margin, const glm::vec2& size) const;
    /// A point in the lens's own axes.
    glm::vec3 Own(const glm::vec3& point) const { return (point - eye) * axes; }
    /// Where such a point is in the picture: 0, 0 at the bottom left, 1, 1 at the top right.
    glm::vec2 PlaceOf(const glm::vec3& own) const {
        return (glm::vec2(own) / (isOrthographic ? 1 : own.z) - low) / (high - low);
    }
    /// The point at this place of the picture and this distance in front.
    glm::vec3 PointAt(const glm::vec2& place, float distance) const {
        return eye + axes * glm::vec3(glm::mix(low, high, place) * (isOrthographic ? 1 : distance), distance);
    }
};

/// All that a camera brings to a picture.
struct Shot {
    enum class Ground { Sky, Color, PictureBefore };

    Lens lens;
    LayerMask layers = LayerMask::All();
    Ground ground = Ground::Sky;
    Color color{0, 0, 0, 0};
    bool isGraded = true, isDithered = false, hasBloom = false, hasVignette = false;
    float coarseness = 1;  ///< a draft leaves out what is smaller than this many pixels

    static Shot Of(const Camera& camera, float aspect);
    bool Sees(int layer) const { return layers.Has(layer); }
    std::uint64_t Print() const;  ///< equal for shots that give the same picture
};

}  // namespace engine
