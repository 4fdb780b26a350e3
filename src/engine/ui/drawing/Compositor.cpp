#include "engine/ui/drawing/Compositor.h"

#include <filament/Camera.h>
#include <filament/Engine.h>
#include <filament/Scene.h>
#include <filament/View.h>
#include <filament/Viewport.h>
#include <utils/EntityManager.h>

#include "engine/pictures/Display.h"
#include "engine/ui/drawing/Painter.h"

namespace engine {
namespace {

constexpr Color emptyGround = Color::Hex(0xF5F7FA);

PixelBox WholeScreen() { return {0, 0, float(display.PixelWidth()), float(display.PixelHeight())}; }

}  // namespace

Compositor::Compositor(Gpu& gpu)
    : gpu(gpu),
      atlas(gpu),
      mesh(gpu, atlas, "ui"),
      scene(gpu.Engine().createScene()),
      view(gpu.Engine().createView()),
      cameraEntity(utils::EntityManager::get().create()),
      camera(gpu.Engine().createCamera(cameraEntity)) {
    scene->addEntity(mesh.Entity());
    view->setScene(scene);
    view->setCamera(camera);
    view->setPostProcessingEnabled(false);
    view->setShadowingEnabled(false);
    view->setBlendMode(filament::View::BlendMode::OPAQUE);
}

Compositor::~Compositor() {
    gpu.Engine().destroy(view);
    gpu.Engine().destroy(scene);
    gpu.Engine().destroyCameraComponent(cameraEntity);
    utils::EntityManager::get().destroy(cameraEntity);
}

void Compositor::DrawFrame() {
    // A second time where the atlas ran full on the way.
    for (int tries = 0; tries < 2; ++tries) {
        const std::tuple now{Element::Looks(), atlas.glyphs.Generation(), display.PixelWidth(), display.PixelHeight()};
        if (std::exchange(paintedFor, now) != now) Repaint();
    }
    const RenderTexture* room = list.ground ? nullptr : gpu.Screen();
    if (std::vector now = RefreshTextures(room); now != versions) {
        versions = std::move(now);
        outdated = WholeScreen();
    }
    if (room) FollowRoom(*room);
    if (outdated.IsEmpty()) return;

    // Where the window keeps its picture, a caret or a spinner costs no more than its own pixels.
    const PixelBox box = keepsPicture ? outdated : WholeScreen();
    isPartial = box != WholeScreen();
    camera->setProjection(filament::Camera::Projection::ORTHO, box.left, box.right, box.bottom, box.top, 0, 1);
    view->setViewport({display.PixelsLeft() + int(box.left),
                       display.PixelsBelow() + display.PixelHeight() - int(box.bottom), uint32_t(box.Width()),
                       uint32_t(box.Height())});
    if (mesh.Show(ListFor(box, room))) outdated = {};
    gpu.Present(*view, Clearing());
    ++framesDrawn;
}

Picture Compositor::Read() {
    DrawFrame();
    if (!list.ground) gpu.ComeToRest();
    do DrawFrame();
    while (!outdated.IsEmpty());
    return gpu.PresentAndRead(*view, Clearing());
}

Color Compositor::Ground() const { return list.ground.value_or(emptyGround); }

std::optional<Color> Compositor::Clearing() const {
    if (isPartial) return std::nullopt;
    return display.IsCrosswise() ? list.margin : Ground();
}

void Compositor::Repaint() {
    FollowSceneCanvases();
    DrawList fresh;
    Painter painter(fresh, atlas.glyphs, WholeScreen(), display.PixelsPerUnit());
    for (const Canvas* canvas : Canvas::Layers())
        if (!canvas->IsInWorld()) painter.PaintLayer(canvas->On());
    Outdate(fresh.ground == list.ground ? fresh.Difference(list) : WholeScreen());
    list = std::move(fresh);
}

void Compositor::FollowRoom(const RenderTexture& room) {
    const std::uint64_t shown = std::exchange(roomVersion, room.Version());
    if (shown == roomVersion) return;
    const auto area = gpu.ScreenChangeSince(shown);
    if (!area) return Outdate(WholeScreen());
    const int bottom = display.PixelHeight() - area->bottom;
    Outdate({float(area->left), float(bottom - area->height), float(area->left + area->width), float(bottom)});
}

void Compositor::Outdate(const PixelBox& changed) {
    if (changed.IsEmpty()) return;
    const PixelBox whole{std::floor(changed.left), std::floor(changed.top), std::ceil(changed.right),
                         std::ceil(changed.bottom)};
    outdated = (outdated.IsEmpty() ? whole : outdated.Joined(whole)).Cut(WholeScreen());
}

void Compositor::FollowSceneCanvases() {
    sceneCanvases.remove_if([](const SceneCanvas& each) { return !each.canvas || !each.canvas->IsInWorld(); });
    for (Canvas* canvas : Canvas::Layers()) {
        const auto draws = [&](const SceneCanvas& each) { return each.canvas.Get() == canvas; };
        if (canvas->IsInWorld() && std::ranges::none_of(sceneCanvases, draws))
            sceneCanvases.emplace_back(gpu, atlas, *canvas);
    }
}

std::vector<std::uint64_t> Compositor::RefreshTextures(const RenderTexture* room) {
    std::vector<std::uint64_t> now{display.Exposures(), std::uintptr_t(room), std::uint64_t(display.PixelWidth()),
                                   std::uint64_t(display.PixelHeight()), std::uint64_t(atlas.glyphs.Generation())};
    for (const DrawList::Run& run : list.runs) {
        if (!run.texture) continue;
        gpu.Refresh(*run.texture);
        now.push_back(run.texture->Version());
    }
    return now;
}

DrawList Compositor::ListFor(const PixelBox& box, const RenderTexture* room) {
    DrawList all;
    // In pixels, and a little wider than the window: a fill of all that a painter has would become no quad.
    Painter painter(all, atlas.glyphs, WholeScreen().Widened(1), 1);
    const Rectangle window{{1, 1}, {WholeScreen().Width(), WholeScreen().Height()}};
    if (!room && (isPartial || display.IsCrosswise())) painter.Fill(window, Ground(), {});
    if (room) {
        // The renderer owns the room's picture; the list only points to it.
        const std::shared_ptr<Texture> picture(std::shared_ptr<void>(), const_cast<RenderTexture*>(room));
        painter.Picture(window, picture, {0, 0, 1, 1}, {1, 1, 1, 1}, {});
    }
    all.runs.insert(all.runs.end(), list.runs.begin(), list.runs.end());
    return isPartial ? all.Within(box) : all;
}

}  // namespace engine
