/*
 * Paints a canvas that stands in the world into a mesh and places that mesh at the canvas's pose.
 * Version does the work: it picks the scale, repaints when looks, atlas generation or scale differ
 * from last time, and uploads what is pending. Prepare runs it first, so that mesh and transform
 * belong to the same state.
 */
#include "engine/ui/drawing/SceneCanvas.h"

#include <filament/Engine.h>
#include <filament/TransformManager.h>
#include <math/mat4.h>

#include "engine/pictures/Camera.h"
#include "engine/pictures/Display.h"
#include "engine/ui/drawing/Painter.h"

namespace engine {

SceneCanvas::SceneCanvas(Gpu& gpu, AtlasTexture& atlas, Canvas& canvas)
    : canvas(&canvas), gpu(gpu), atlas(atlas), mesh(gpu, atlas, "uiInScene") {
    Gpu::Add(*this);
}

SceneCanvas::~SceneCanvas() { Gpu::Remove(*this); }

/// As large as the screen shows it, so that its letters are sharp; in steps, so that zooming does not fill the atlas.
float SceneCanvas::WantedScale() const {
    const Camera* camera = canvas->SeenThrough();
    if (!camera) return scale;
    const Element& element = canvas->On();
    const Vector3 origin = element.Position();
    const float unit = float(glm::length(element.World().axes[1]));
    const Vector3 from = camera->WorldToScreenPoint(origin),
                  to = camera->WorldToScreenPoint(origin + camera->Owner().Up() * unit);
    const float pixels = std::abs(to.y - from.y) * display.PixelsPerUnit();
    // Written this way round, the test also catches a NaN. Behind the camera the last scale stays.
    if (!(pixels > 0) || from.z <= 0) return scale;
    // Rounds up to half powers of two: 100 pixels a unit give 6.64, then 7, so 128. The limits are
    // 1/16 and 1024.
    return std::exp2(std::clamp(std::ceil(std::log2(pixels) * 2) / 2, -4.f, 10.f));
}

void SceneCanvas::Repaint() {
    constexpr float far = 1e6f;
    DrawList fresh;
    if (IsShown()) Painter(fresh, atlas.glyphs, {-far, -far, far, far}, scale).PaintAboutPivot(canvas->On());
    if (fresh.LooksLike(list)) return;  // what has changed is something else: the room need not be drawn for that
    list = std::move(fresh);
    isUploaded = false;
}

std::uint64_t SceneCanvas::Version() {
    if (IsShown()) scale = WantedScale();
    const std::tuple now{Element::Looks(), atlas.glyphs.Generation(), scale};
    if (std::exchange(paintedFor, now) != now) Repaint();
    const std::uint64_t move = IsShown() ? canvas->On().LastMove() : 0;
    // Repaint must have run by now, as it clears isUploaded. While pictures are left out, each
    // call raises the version again.
    if (std::exchange(lastMove, move) != move || (!isUploaded && IsShown())) ++version;
    if (!isUploaded && IsShown()) isUploaded = mesh.Show(list);
    return version;
}

utils::Entity SceneCanvas::Prepare() {
    Version();
    if (!IsShown() || list.runs.empty()) return {};
    const auto& pose = canvas->On().World();
    const auto column = [](const glm::dvec3& v, float w) { return filament::math::float4(v.x, v.y, v.z, w); };
    // Undoes the painted scale: at 128, 128 pixels span one unit. The y axis is negated because
    // the list's y runs down.
    const double toUnits = 1 / scale;
    const filament::math::mat4f place(column(pose.axes[0] * toUnits, 0), column(pose.axes[1] * -toUnits, 0),
                                      column(pose.axes[2], 0), column(pose.origin, 1));
    auto& transforms = gpu.Engine().getTransformManager();
    if (!transforms.hasComponent(mesh.Entity())) transforms.create(mesh.Entity());
    transforms.setTransform(transforms.getInstance(mesh.Entity()), place);
    return mesh.Entity();
}

}  // namespace engine
