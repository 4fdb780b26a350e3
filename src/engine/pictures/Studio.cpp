#include "engine/pictures/Studio.h"

#include "engine/pictures/Display.h"
#include "engine/pictures/Material.h"
#include "engine/pictures/Mesh.h"
#include "engine/pictures/gpu/Workshop.h"
#include "engine/pictures/light/Parallel.h"

namespace engine {
namespace {

constexpr float exposure = 1.12f;
constexpr float samplesAcross = 70;  // of the light, along the thing's longest side

/// A view from far off, which the thing just fills.
Lens Framing(const std::vector<glm::vec3>& points, const Extent& box, const StudioShot& shot) {
    const float size = glm::distance(box.low, box.high), aspect = float(shot.width) / float(shot.height);
    Lens lens{.axes = glm::mat3_cast(FromEuler({shot.pitch, 180 - shot.yaw, 0})), .near = size, .far = size * 10};
    lens.eye = (box.low + box.high) / 2.0f - lens.axes[2] * size * 3.5f;
    Extent seen;
    for (const glm::vec3& point : points) seen.Include(lens.Own(point) / lens.Own(point).z);
    const glm::vec2 middle = (seen.low + seen.high) / 2.0f, half = (seen.high - seen.low) / 2.0f;
    const float halfHeight = std::max(half.x / aspect, half.y) / std::max(1 - 2 * shot.margin, 0.1f);
    lens.low = middle - glm::vec2(halfHeight * aspect, halfHeight);
    lens.high = middle + glm::vec2(halfHeight * aspect, halfHeight);
    return lens;
}

/// Black, and as opaque as the share of light that the thing keeps from its backing.
Picture ShadowOf(std::vector<Body> bodies, const Extent& box, const Lens& lens, const StudioShot& shot) {
    constexpr RayCount rays{8, 32};
    constexpr float darkest = 0.62f;
    if (shot.backing == Backing::None) return Picture(shot.width, shot.height);
    for (Body& body : bodies)
        for (Coat& coat : body.coats) coat.color = coat.glow = glm::vec3(0);
    Tracer with, without;
    with.Set(std::move(bodies), Daylight::Studio());
    without.Set({}, Daylight::Studio());
    const glm::vec3 normal = shot.backing == Backing::Floor ? glm::vec3(0, 1, 0) : glm::vec3(0, 0, 1);
    const float level = glm::dot(box.low, normal) - 0.004f;
    const float full = Brightness(*without.Arriving(box.low, normal, rays, 0));

    // Many places with few rays each, then averaged: the edge where a thing stands on its shadow gets no steps.
    Picture shadow((shot.width * 2 + 2) / 3, (shot.height * 2 + 2) / 3);
    InParallel(std::size_t(shadow.Height()), [&](std::size_t y) {
        for (int x = 0; x < shadow.Width(); ++x) {
            const glm::vec2 place((float(x) + 0.5f) / float(shadow.Width()),
                                  1 - (float(y) + 0.5f) / float(shadow.Height()));
            const glm::vec3 direction = lens.PointAt(place, 1) - lens.eye;
            const float distance = (level - glm::dot(lens.eye, normal)) / glm::dot(direction, normal);
            if (!(distance > 0 && distance < lens.far)) continue;
            const float left = Brightness(*with.Arriving(lens.eye + direction * distance, normal, rays,
                                                         std::uint32_t(int(y) * 977 + x))) /
                               full;
            const glm::vec2 fromEdge =
                glm::smoothstep(0.0f, 0.1f, glm::min(place, 1.0f - place));  // no shadow ends at the picture's edge
            shadow.Set(x, int(y),
                       {0.05f, 0.045f, 0.04f, std::max(0.98f - left, 0.0f) * darkest * fromEdge.x * fromEdge.y});
        }
    });
    return shadow.Scaled(shadow.Width() / 3 + 1, shadow.Height() / 3 + 1).Scaled(shot.width, shot.height);
}

}  // namespace

Picture DrawInStudio(const GameObject& thing, const StudioShot& shot) {
    if (!display.IsOpen()) display.OpenOffScreen(display.PixelWidth(), display.PixelHeight());
    Workshop& workshop = *Workshop::Get();

    Stage::Cast cast{.renderers = ShownRenderersBelow(thing), .exposure = exposure};
    std::erase_if(cast.renderers, [](const MeshRenderer* renderer) { return !HasSomethingToDraw(*renderer); });
    if (cast.renderers.empty()) return Picture(shot.width, shot.height);
    std::vector<glm::vec3> points;
    Extent box;
    for (const MeshRenderer* renderer : cast.renderers) {
        const glm::mat4 toWorld = ToWorld(*renderer);
        for (const Vector3& position : renderer->mesh->Positions())
            box.Include(points.emplace_back(toWorld * glm::vec4(ToGlm(position), 1)));
    }
    const glm::vec3 size = box.high - box.low;
    if (glm::length(size) < 1e-4f) return Picture(shot.width, shot.height);
    cast.detail = std::max({size.x, size.y, size.z}) / samplesAcross;

    Stage stage(workshop.device, workshop.textures);
    stage.Update(cast);
    stage.WaitForLight(LightWorker::Progress::Settled);
    const Shot view{.lens = Framing(points, box, shot), .ground = Shot::Ground::Color, .isGraded = false};
    const Picture drawn = workshop.painter.Photograph(stage, {&view, 1}, Effort::Best, shot.width, shot.height);
    workshop.textures.Sweep();

    std::vector<Body> bodies;
    for (const MeshRenderer* renderer : cast.renderers) bodies.push_back(stage.PropOf(*renderer)->AsBody());
    Picture picture = ShadowOf(std::move(bodies), box, view.lens, shot);
    picture.Paste(drawn, 0, 0);
    return picture;
}

}  // namespace engine
