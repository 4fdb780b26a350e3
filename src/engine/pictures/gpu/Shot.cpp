#include "engine/pictures/gpu/Shot.h"

#include "engine/pictures/Camera.h"
#include "engine/pictures/PostProcessing.h"
#include "engine/pictures/gpu/Fingerprint.h"

namespace engine {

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
                       ground, color, isGraded, isDithered, hasBloom, hasVignette);
}

}  // namespace engine
