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

PixelBox WholeWindow() { return {0, 0, float(display.PixelWidth()), float(display.PixelHeight())}; }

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
    if (!Update()) return;
    gpu.Present(*view, Ground());
    ++framesDrawn;
}

Picture Compositor::Read() {
    Update();
    if (!list.ground) gpu.ComeToRest();
    do Update();
    while (!isUploaded);
    return gpu.PresentAndRead(*view, Ground());
}

Color Compositor::Ground() const { return list.ground.value_or(emptyGround); }

bool Compositor::Update() {
    // A second time where the atlas ran full on the way.
    for (int tries = 0; tries < 2; ++tries) {
        const std::tuple now{Element::Looks(), atlas.glyphs.Generation(), display.PixelWidth(), display.PixelHeight()};
        if (std::exchange(paintedFor, now) != now) Repaint();
    }
    const RenderTexture* room = list.ground ? nullptr : gpu.Screen();
    std::vector<std::uint64_t> now = RefreshTextures(room);
    if (isUploaded && now == versions) return false;
    versions = std::move(now);

    const PixelBox window = WholeWindow();
    camera->setProjection(filament::Camera::Projection::ORTHO, 0, window.right, window.bottom, 0, 0, 1);
    view->setViewport({0, 0, uint32_t(window.right), uint32_t(window.bottom)});
    isUploaded = room ? mesh.Show(Over(room)) : mesh.Show(list);
    return true;
}

void Compositor::Repaint() {
    FollowSceneCanvases();
    DrawList fresh;
    Painter painter(fresh, atlas.glyphs, WholeWindow(), display.PixelsPerUnit());
    for (const Canvas* canvas : Canvas::Layers())
        if (!canvas->IsInWorld()) painter.PaintLayer(canvas->On());
    if (fresh.LooksLike(list)) return;
    list = std::move(fresh);
    isUploaded = false;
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
    std::vector<std::uint64_t> now{display.Exposures(), std::uintptr_t(room), room ? room->Version() : 0,
                                   std::uint64_t(display.PixelWidth()), std::uint64_t(display.PixelHeight())};
    for (const DrawList::Run& run : list.runs) {
        if (!run.texture) continue;
        gpu.Refresh(*run.texture);
        now.push_back(run.texture->Version());
    }
    return now;
}

DrawList Compositor::Over(const RenderTexture* room) {
    // The renderer owns the room's picture; the list only points to it.
    const Shared<Texture> picture(std::shared_ptr<Texture>(std::shared_ptr<void>(), const_cast<RenderTexture*>(room)));
    DrawList both;
    Painter(both, atlas.glyphs, WholeWindow(), display.PixelsPerUnit())
        .Picture({{}, display.Size()}, picture, {0, 0, 1, 1}, {1, 1, 1, 1}, {});
    both.runs.insert(both.runs.end(), list.runs.begin(), list.runs.end());
    return both;
}

}  // namespace engine
