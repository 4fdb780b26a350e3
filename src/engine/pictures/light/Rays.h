/// What all who send rays share.
#pragma once
#if __has_include(<embree4/rtcore.h>)  // Debian 13 has this one, and 12 the other
#include <embree4/rtcore.h>
#else
#include <embree3/rtcore.h>
#endif
#include <glm/glm.hpp>

#include <numbers>
#include <stdexcept>

namespace engine {

inline constexpr float pi = std::numbers::pi_v<float>;
inline constexpr float farAway = 100;  ///< metres

inline RTCDevice RayDevice() {
    static RTCDevice device = rtcNewDevice("threads=4");
    if (!device) throw std::runtime_error("This processor cannot work out the light of a room.");
    return device;
}

inline void Attach(RTCScene scene, RTCGeometry geometry, std::size_t id) {
    rtcCommitGeometry(geometry);
    rtcAttachGeometryByID(scene, geometry, unsigned(id));
    rtcReleaseGeometry(geometry);
}

inline RTCRay RayOf(const glm::vec3& origin, const glm::vec3& direction, float length) {
    return {origin.x, origin.y, origin.z, 0, direction.x, direction.y, direction.z, 0, length, ~0u, 0, 0};
}

/// What a ray takes along to the filters on its way.
#if RTC_VERSION_MAJOR > 3
struct RayContext : RTCRayQueryContext {
    RayContext() { rtcInitRayQueryContext(this); }
};

inline void Intersect(RTCScene scene, RayContext& context, RTCRayHit& query) {
    RTCIntersectArguments arguments;
    rtcInitIntersectArguments(&arguments);
    arguments.context = &context;
    rtcIntersect1(scene, &query, &arguments);
}

inline void Occlude(RTCScene scene, RayContext& context, RTCRay& ray) {
    RTCOccludedArguments arguments;
    rtcInitOccludedArguments(&arguments);
    arguments.context = &context;
    rtcOccluded1(scene, &ray, &arguments);
}
#else
struct RayContext : RTCIntersectContext {
    RayContext() { rtcInitIntersectContext(this); }
};

inline void Intersect(RTCScene scene, RayContext& context, RTCRayHit& query) { rtcIntersect1(scene, &context, &query); }
inline void Occlude(RTCScene scene, RayContext& context, RTCRay& ray) { rtcOccluded1(scene, &context, &ray); }
#endif

inline bool IsBlocked(RTCScene scene, const glm::vec3& origin, const glm::vec3& direction, float length) {
    RTCRay ray = RayOf(origin, direction, length);
    RayContext context;
    Occlude(scene, context, ray);
    return ray.tfar < 0;
}

/// Point `index` of `count` that cover a square evenly. Each sample shifts them in its own way: what would be blotches
/// becomes fine noise, which its neighbours smooth away.
inline glm::vec2 Spread(int index, int count, const glm::vec2& shift) {
    const float turn = float(index) * 0.618034f + shift.y;
    return {(float(index) + shift.x) / float(count), turn - std::floor(turn)};
}

/// Directions over a face, denser where light counts more.
class Dome {
public:
    explicit Dome(const glm::vec3& normal)
        : normal(normal),
          x(glm::normalize(glm::cross(std::abs(normal.y) < 0.9f ? glm::vec3(0, 1, 0) : glm::vec3(1, 0, 0), normal))),
          y(glm::cross(normal, x)) {}

    glm::vec3 At(const glm::vec2& point) const {
        const float radius = std::sqrt(point.x), angle = point.y * 2 * pi;
        return x * (radius * std::cos(angle)) + y * (radius * std::sin(angle)) +
               normal * std::sqrt(std::max(1 - point.x, 0.0f));
    }

private:
    glm::vec3 normal, x, y;
};

}  // namespace engine
