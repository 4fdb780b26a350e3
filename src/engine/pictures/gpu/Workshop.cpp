#include "engine/pictures/gpu/Workshop.h"

#include "engine/pictures/Display.h"
#include "engine/pictures/RoomLight.h"
#include "engine/pictures/gpu/Fingerprint.h"
#include "engine/pictures/gpu/Gpu.h"
#include "engine/pictures/gpu/Panorama.h"

#include <filament/Scene.h>

namespace engine {
namespace {

/// Of the active cameras without a target, from the last one on that hides all before it.
std::vector<Shot> ScreenShots() {
    std::vector<const Camera*> cameras;
    for (const Camera* camera : Camera::Active())
        if (!camera->targetTexture) cameras.push_back(camera);
    std::ranges::stable_sort(cameras, {}, &Camera::depth);
    std::vector<Shot> shots;
    for (const Camera* camera : cameras) {
        const Shot shot = Shot::Of(*camera, camera->Aspect());
        if (shot.ground != Shot::Ground::PictureBefore) shots.clear();
        shots.push_back(shot);
    }
    return shots;
}

}  // namespace

Workshop* Workshop::Get() { return Gpu::Get() ? &Gpu::Get()->Inside() : nullptr; }

std::vector<SceneDrawing*>& Workshop::Drawings() {
    static auto& drawings =
        *new std::vector<SceneDrawing*>;  // never destroyed: their owners may outlive any static object
    return drawings;
}

Stage::Cast Workshop::WorldCast() {
    Stage::Cast cast{.renderers = {MeshRenderer::Active().begin(), MeshRenderer::Active().end()},
                     .drawings = Drawings()};
    if (RoomLight::Active().empty()) return cast;
    const RoomLight& light = *RoomLight::Active().back();
    cast.day = Daylight::Of(light);
    if (!cast.day.stored) cast.day.stored = LightInPlaceOfStored(light);
    cast.exposure = cast.day.Exposure() * light.brightness;
    if (!ReflectionProbe::Active().empty()) {
        const ReflectionProbe& probe = *ReflectionProbe::Active().back();
        cast.reflectionPoint = ToGlm(probe.Owner().Position() + probe.center);
        cast.hasBrightReflections = probe.hdr;
    }
    return cast;
}

Stage::Cast Workshop::CastFor(std::span<const Shot> shots) {
    Stage::Cast cast = WorldCast();
    cast.wanted = {};
    for (const Shot& shot : shots) cast.wanted = cast.wanted | shot.layers;
    return cast;
}

std::shared_ptr<const StoredLight> Workshop::LightInPlaceOfStored(const RoomLight& light) {
    std::uint64_t print = Fingerprint(&light, light.toSun, light.sun, light.sky, light.garden, light.openings.size());
    for (const MeshRenderer* renderer : MeshRenderer::Active())
        if (renderer->lightRole == LightRole::Room && renderer->mesh && renderer->castsShadows)
            print += Prop::ShapePrint(*renderer);
    if (std::exchange(madeLightPrint, print) != print) madeLight = light.WorkOut(world.Root());
    return madeLight;
}

void Workshop::Prepare(Effort effort, const Shot& shot) {
    stage.Update(WorldCast());
    if (effort == Effort::Good) stage.WaitForLight(LightWorker::Progress::Mended);
    if (effort == Effort::Best && !stage.IsTraced(shot, effort)) stage.WaitForLight(LightWorker::Progress::Finished);
}

Surface& Workshop::ScreenSurface() {
    screen.width = display.PixelWidth();
    screen.height = display.PixelHeight();
    return SurfaceOf(screen);
}

const RenderTexture* Workshop::LastScreen() {
    if (!screenPicture.IsDraft()) return screen.Version() == 0 ? nullptr : &screen;
    draftScreen.width = draftSurface->target.width;
    draftScreen.height = draftSurface->target.height;
    draftScreen.surface = draftSurface;
    return &draftScreen;
}

const RenderTexture* Workshop::Screen() {
    const std::vector<Shot> shots = ScreenShots();
    if (shots.empty()) {
        if (MeshRenderer::Active().empty()) stage.Update({});  // a room that has gone gives its memory back
        screenPicture.Forget();
        screen.Release();
        return nullptr;
    }
    stage.Update(CastFor(shots));
    Surface& surface = ScreenSurface();
    if (screenPicture.Update(stage, shots, surface.target)) {
        if (screenPicture.IsDraft()) draftBefore = std::exchange(draftSurface->version, ++versions);
        else surface.version = ++versions;
    }
    return LastScreen();
}

std::optional<Area> Workshop::ScreenChangeSince(std::uint64_t version) const {
    if (!screenPicture.IsDraft() || version != draftBefore) return {};
    const Area& area = screenPicture.Redrawn();
    const glm::vec2 window(display.PixelWidth(), display.PixelHeight()), scale = window / draftSurface->target.Size();
    // Enlarged, a pixel reaches into its neighbours.
    const glm::vec2 low(area.left - 1, area.bottom - 1), size(area.width + 2, area.height + 2);
    return Area::Between(low * scale, (low + size) * scale, window);
}

void Workshop::ClearStage() {
    stage.Update({});
    textures.Sweep();
}

bool Workshop::IsAtRest() { return ScreenShots().empty() || (stage.IsLightIdle() && screenPicture.IsAtRest()); }

void Workshop::ComeToRest() {
    const std::vector<Shot> shots = ScreenShots();
    if (shots.empty()) return;
    Prepare(Effort::Draft);
    stage.WaitForLight(LightWorker::Progress::Settled);
    Surface& surface = ScreenSurface();
    screenPicture.Finish(stage, shots, surface.target, Effort::Good);
    surface.version = ++versions;
}

bool Workshop::PrepareUnseen() {
    const std::vector<Shot> shots = ScreenShots();
    if (shots.empty()) return true;
    const bool isLit = stage.HasLight(LightWorker::Progress::Mended);
    const std::uint64_t moves = stage.Moves();
    stage.Update(CastFor(shots));
    const bool isNew = stage.Moves() != moves;
    if (!isNew && !isLit) return false;

    // Once while the rays are under way, because the driver is slow the first time; and once in their light.
    Surface& surface = ScreenSurface();
    screenPicture.Finish(stage, shots, surface.target, Effort::Draft);
    surface.version = ++versions;
    device.Finish();
    return !isNew && stage.HasLight(LightWorker::Progress::Mended);
}

Surface& Workshop::SurfaceOf(const RenderTexture& texture) {
    const int width = std::clamp(texture.width, 1, RenderTexture::longestSide),
              height = std::clamp(texture.height, 1, RenderTexture::longestSide);
    std::shared_ptr<Surface> surface = texture.surface.lock();
    if (surface && surface->target.width == width && surface->target.height == height) return *surface;
    if (surface) Release(surface);
    texture.surface = surface = *surfaces.insert(std::make_shared<Surface>()).first;
    device.Fit(surface->target, width, height, Target::OnlyColor);
    device.Draw(*device.Hold(device.Engine().createScene()), {}, surface->target, surface->target.Whole(),
                Color{0, 0, 0, 1});
    surface->version = ++versions;
    return *surface;
}

void Workshop::Release(const std::shared_ptr<Surface>& surface) {
    textures.Retire(surface);
    surfaces.erase(surface);
}

void Workshop::DrawIntoTarget(const Camera& camera, Effort effort) {
    const Shot shot = Shot::Of(camera, camera.Aspect());
    Prepare(effort, shot);
    Surface& surface = SurfaceOf(*camera.targetTexture);
    painter.Paint(stage, {&shot, 1}, effort, surface.target);
    surface.print = Fingerprint(shot.Print(), stage.Changes());
    surface.version = ++versions;
}

void Workshop::DrawIfChanged(const Camera& camera) {
    Prepare(Effort::Draft);
    const std::uint64_t print = Fingerprint(Shot::Of(camera, camera.Aspect()).Print(), stage.Changes());
    if (SurfaceOf(*camera.targetTexture).print != print) DrawIntoTarget(camera, Effort::Good);
}

void Workshop::Refresh(const RenderTexture& texture) {
    const auto camera =
        std::ranges::find(Camera::Active(), &texture, [](const Camera* each) { return each->targetTexture.get(); });
    if (camera != Camera::Active().end()) DrawIfChanged(**camera);
}

std::optional<Picture> Workshop::Read(const RenderTexture& texture) {
    Refresh(texture);
    if (texture.surface.expired()) return {};
    return device.Read(SurfaceOf(texture).target);
}

Picture Workshop::Photograph(const Shot& shot, int width, int height, Effort effort) {
    Prepare(effort, shot);
    return painter.Photograph(stage, {&shot, 1}, effort, width, height);
}

Picture Workshop::Panorama(Shot shot, int width, Effort effort) {
    Prepare(effort, shot);                     // once: light that arrived between two faces would show as a seam
    shot.hasBloom = shot.hasVignette = false;  // and so would these
    return PanoramaAround(Lens(shot.lens), width, [&](const Lens& face, int size) {
        shot.lens = face;
        return painter.Photograph(stage, {&shot, 1}, effort, size, size);
    });
}

}  // namespace engine
