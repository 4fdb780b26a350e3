#include "engine/pictures/light/Solid.h"

#include "engine/pictures/gpu/Fingerprint.h"
#include "engine/pictures/light/Parallel.h"

#include <mutex>
#include <unordered_map>

namespace engine {
namespace {

/// The solid slots of a body, in the axes of its mesh.
RayScene SceneOf(const Body& body) {
    const Shape& shape = *body.shape;
    RayScene scene(rtcNewScene(RayDevice()), rtcReleaseScene);
    for (std::size_t slot = 0; slot < shape.slots.size(); ++slot) {
        const Shape::Range range = shape.slots[slot].fine;
        if (!body.coats[slot].isSolid || range.count == 0) continue;
        RTCGeometry geometry = rtcNewGeometry(RayDevice(), RTC_GEOMETRY_TYPE_TRIANGLE);
        rtcSetSharedGeometryBuffer(geometry, RTC_BUFFER_TYPE_VERTEX, 0, RTC_FORMAT_FLOAT3, shape.positions.data(), 0,
                                   sizeof(glm::vec3), shape.positions.size());
        rtcSetSharedGeometryBuffer(geometry, RTC_BUFFER_TYPE_INDEX, 0, RTC_FORMAT_UINT3, &shape.indices[range.first], 0,
                                   3 * sizeof(std::uint32_t), range.count / 3);
        Attach(scene.get(), geometry, slot);
    }
    rtcCommitScene(scene.get());
    return scene;
}

/// Models come with faces that look inwards, and with cloth whose inner side shows through its outer one. Such a face
/// sees little but its own model, while its back sees out.
bool LooksInwards(RTCScene solid, const Shape::Sample& sample, float step) {
    constexpr int rays = 16, margin = 4;
    const auto escaping = [&](const glm::vec3& normal, int enough) {
        const Dome dome(normal);
        int count = 0;
        for (int i = 0; i < rays && count < enough; ++i)
            count += !IsBlocked(solid, sample.position + normal * step, dome.At(Spread(i, rays, {0.5f, 0})), 1e30f);
        return count;
    };
    const int front = escaping(sample.normal, rays / 2), needed = front + margin;
    return front < rays / 2 && escaping(-sample.normal, needed) == needed;
}

/// By sample.
std::vector<char> TurnedSamplesOf(const Body& body, RTCScene solid) {
    const auto& samples = body.shape->samples;
    std::vector<char> areTurned(samples.size());
    const float step = lift / ScaleOf(body.toWorld).x;
    constexpr std::size_t batch = 2048;
    InParallel(body.isRoom ? 0 : (samples.size() + batch - 1) / batch, [&](std::size_t turn) {
        for (std::size_t i = turn * batch; i < std::min(samples.size(), (turn + 1) * batch); ++i)
            areTurned[i] = LooksInwards(solid, samples[i], step);
    });
    return areTurned;
}

}  // namespace

std::shared_ptr<const Solid> SolidOf(const Body& body) {
    static std::mutex lock;
    [[clang::no_destroy]] static std::unordered_map<std::uint64_t, std::weak_ptr<const Solid>> known;
    std::uint64_t print = Fingerprint(body.shape.get(), body.isRoom);
    for (const Coat& coat : body.coats) print = Fingerprint(print, coat.isSolid);
    {
        const std::scoped_lock held(lock);
        if (auto solid = known[print].lock()) return solid;
    }
    auto solid = std::make_shared<Solid>(body.shape, SceneOf(body));
    solid->areTurned = TurnedSamplesOf(body, solid->scene.get());
    const std::scoped_lock held(lock);
    std::erase_if(known, [](const auto& entry) { return entry.second.expired(); });
    known[print] = solid;
    return solid;
}

}  // namespace engine
