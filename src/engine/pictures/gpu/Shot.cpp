#include "engine/pictures/gpu/Shot.h"

#include "engine/pictures/Camera.h"
#include "engine/pictures/PostProcessing.h"
#include "engine/pictures/gpu/Fingerprint.h"

namespace engine {

Area Area::Between(const glm::vec2& low, const glm::vec2& high, const glm::vec2& size) {
    if (!(low.x < high.x && low.y < high.y)) return {};
    const glm::ivec2 from = glm::floor(glm::clamp(low, glm::vec2(0), size)),
                     to = glm::ceil(glm::clamp(high, glm::vec2(0), size));
    return {from.x, from.y, to.x - from.x, to.y - from.y};
}

Area Area::Joined(const Area& other) const {
    if (IsEmpty() || other.IsEmpty()) return IsEmpty() ? other : *this;
    const int x = std::min(left, other.left), y = std::min(bottom, other.bottom);
    return {x, y, std::max(left + width, other.left + other.width) - x,
            std::max(bottom + height, other.bottom + other.height) - y};
}

Lens Lens::Of(const Camera& camera, float aspect) {
    const auto& pose = camera.Owner().World();
    const float halfHeight = camera.orthographic
                                 ? std::max(camera.orthographicSize, 1e-4f)
                                 : std::tan(glm::radians(std::clamp(camera.fieldOfView, 0.1f, 179.0f)) / 2);
    const glm::vec2 half(halfHeight * aspect, halfHeight);
    const glm::vec2 shift = glm::vec2(camera.lensShift.x, camera.lensShift.y) * half * 2.0f;
    const float near = camera.orthographic ? camera.nearClipPlane : std::max(camera.nearClipPlane, 0.01f);
    return {.eye = pose.origin,
            .axes = glm::mat3_cast(pose.rotation),
            .isOrthographic = camera.orthographic,
            .low = shift - half,
            .high = shift + half,
            .near = near,
            .far = std::max(camera.farClipPlane, near + 0.01f)};
}

Lens Lens::Part(const Area& area, int width, int height) const {
    const glm::vec2 size(width, height);
    Lens part = *this;
    part.low = glm::mix(low, high, glm::vec2(area.left, area.bottom) / size);
    part.high = glm::mix(low, high, glm::vec2(area.left + area.width, area.bottom + area.height) / size);
    return part;
}

Area Lens::AreaOf(std::span<const glm::vec3> points, float margin, const glm::vec2& size) const {
    glm::vec2 least(1e30f), most(-1e30f);
    for (const glm::vec3& point : points) {
        const glm::vec3 own = Own(point);
        if (!isOrthographic && own.z < near) return Area::Between(glm::vec2(0), size, size);
        least = glm::min(least, PlaceOf(own) * size);
        most = glm::max(most, PlaceOf(own) * size);
    }
    return Area::Between(least - margin, most + margin, size);
}

Shot Shot::Of(const Camera& camera, float aspect) {
    Shot shot{.lens = Lens::Of(camera, aspect), .layers = camera.cullingMask, .color = camera.backgroundColor};
    shot.ground = camera.clearFlags == ClearFlags::Sky          ? Ground::Sky
                  : camera.clearFlags == ClearFlags::SolidColor ? Ground::Color
                                                                : Ground::PictureBefore;
    shot.color.a = 1;
    if (const auto effects = camera.Owner().Find<PostProcessing>();
        effects && effects->IsEnabled() && effects->profile) {
        shot.isGraded = effects->profile->colorGrading;
        shot.isDithered = effects->profile->dithering;
        shot.hasBloom = effects->profile->bloom;
        shot.hasVignette = effects->profile->vignette;
    }
    return shot;
}

std::uint64_t Shot::Print() const {
    return Fingerprint(lens.eye, lens.axes, lens.isOrthographic, lens.low, lens.high, lens.near, lens.far, layers,
                       ground, color, isGraded, isDithered, hasBloom, hasVignette, coarseness);
}

}  // namespace engine
