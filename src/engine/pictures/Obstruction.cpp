/*
 * Measures how much of a view a thing takes by following each look from the eye to the nearest
 * triangle it meets. TrianglesNear first collects candidates in world space, dropping whole meshes
 * and then single triangles whose boxes are out of reach. ObstructionBy then tests every look
 * against all that are left, so this sorting out keeps the double loop short.
 */
#include "engine/pictures/Obstruction.h"

#include "engine/pictures/Mesh.h"
#include "engine/pictures/MeshRenderer.h"

namespace engine {
namespace {

// A corner and the two edges that leave it, the form in which DistanceAlong needs it.
struct Triangle {
    Vector3 corner, u, v;
};

// Zero inside the box. On an axis where the box spans 1 to 3, a point at 5 is max(1 - 5, 5 - 3, 0)
// = 2 beyond it.
float DistanceTo(const Bounds& box, const Vector3& point) {
    const auto beyond = [](float low, float high, float at) { return std::max({low - at, at - high, 0.f}); };
    return Length(Vector3{beyond(box.min.x, box.max.x, point.x), beyond(box.min.y, box.max.y, point.y),
                          beyond(box.min.z, box.max.z, point.z)});
}

/// Those that may be within reach of a point, in the world.
std::vector<Triangle> TrianglesNear(const GameObject& thing, const Vector3& point, float reach) {
    std::vector<Triangle> triangles;
    std::vector<Vector3> places;
    for (const MeshRenderer* renderer : ShownRenderersBelow(thing)) {
        if (!renderer->mesh || DistanceTo(renderer->WorldBounds(), point) > reach) continue;
        places.clear();
        // Each position is moved to the world once, however many triangles share it.
        for (const Vector3& position : renderer->mesh->Positions())
            places.push_back(renderer->Owner().ToWorld(position));
        const auto corners = renderer->mesh->Indices();
        for (std::size_t i = 0; i < corners.size(); i += 3) {
            const Vector3 &a = places[corners[i]], &b = places[corners[i + 1]], &c = places[corners[i + 2]];
            Bounds around{a, a};
            around.Include(b), around.Include(c);
            // A box can be nearer than its triangle, so some that are out of reach get through.
            // ObstructionBy drops those by their true distance.
            if (DistanceTo(around, point) <= reach) triangles.push_back({a, b - a, c - a});
        }
    }
    return triangles;
}

/// Infinite where the look passes it.
float DistanceAlong(const Vector3& look, const Vector3& eye, const Triangle& triangle) {
    constexpr float never = std::numeric_limits<float>::infinity();
    const Vector3 across = Cross(look, triangle.v), from = eye - triangle.corner;
    const float volume = Dot(triangle.u, across);
    // The look runs parallel to the triangle, or the triangle has no area. The sign of the volume
    // is not tested, so both faces stand in the way.
    if (volume == 0) return never;
    const float u = Dot(from, across) / volume;
    if (u < 0 || u > 1) return never;
    const Vector3 aside = Cross(from, triangle.u);
    const float v = Dot(look, aside) / volume, distance = Dot(triangle.v, aside) / volume;
    // `u` and `v` are shares of the two edges: 0.6 and 0.6 are each in range, but their sum of 1.2
    // lies past the third edge. The distance counts in lengths of the look, so looks need not be
    // of length one.
    return v < 0 || u + v > 1 || distance < 0 ? never : distance * Length(look);
}

}  // namespace

Obstruction ObstructionBy(const GameObject& thing, const Vector3& eye, std::span<const Vector3> looks, float reach) {
    Obstruction found;
    const std::vector<Triangle> triangles = TrianglesNear(thing, eye, reach);
    if (triangles.empty()) return found;
    for (const Vector3& look : looks) {
        float nearest = std::numeric_limits<float>::infinity();
        for (const Triangle& triangle : triangles) nearest = std::min(nearest, DistanceAlong(look, eye, triangle));
        if (nearest > reach) continue;
        // With four looks and a reach of 2, one hit at 0.5 adds (1 - 0.25) / 4 = 0.1875. A look
        // that hits nothing within reach adds nothing but still counts in the divisor.
        found.share += (1 - nearest / reach) / float(looks.size());
        found.distance = std::min(found.distance, nearest);
    }
    return found;
}

}  // namespace engine
