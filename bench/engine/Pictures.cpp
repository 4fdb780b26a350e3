// A furnished room: what the engine adds to drawing it, how soon its light is mended, and what the largest picture
// needs.
#include "bench/Ratio.h"
#include "engine/pictures/Display.h"
#include "engine/pictures/gpu/Gpu.h"
#include "engine/pictures/gpu/Workshop.h"
#include "tests/engine/pictures/TrialRoom.h"

#include <filament/Camera.h>
#include <filament/Renderer.h>
#include <filament/Scene.h>
#include <filament/View.h>
#include <filament/Viewport.h>
#include <sys/resource.h>

using namespace engine;

namespace {

constexpr int width = 1280, height = 800;

/// A quilted pouffe of as many triangles as a product has.
MeshData Pouffe() {
    // 64 by 64 points enclose 63 * 63 squares, which makes 7938 triangles.
    constexpr std::uint32_t rings = 64;
    MeshData data{.submeshes = {{}}};
    for (std::uint32_t i = 0; i < rings * rings; ++i) {
        // Dividing by 63 instead of 64 lays the last column of points onto the first, which closes
        // the surface without triangles that reach round the seam.
        const float around = float(i % rings) / (rings - 1) * 6.2832f, down = float(i / rings) / (rings - 1) * 3.1416f;
        const float radius = 0.35f + 0.02f * std::sin(around * 9) * std::sin(down * 7);
        // Adding 1 to the height lifts the lowest point to 0, so the pouffe stands on the floor of
        // its own space. It is 0.7 high, since the quilting vanishes at both poles.
        data.positions.push_back(
            Vector3(std::sin(down) * std::cos(around), std::cos(down) + 1, std::sin(down) * std::sin(around)) * radius);
        // Each point outside the first column and row closes the square to its left and towards
        // the row before. Point 65 adds 65, 64, 1 and 64, 0, 1.
        if (i % rings > 0 && i >= rings)
            data.submeshes[0].insert(data.submeshes[0].end(), {i, i - 1, i - rings, i - 1, i - rings - 1, i - rings});
    }
    return data;
}

/// The same meshes, materials and samples, handed straight to the library.
double AgainstBareRenderer(const test::TrialRoom& room) {
    Workshop& workshop = *Workshop::Get();
    Device& device = workshop.device;
    // The stage and the target are declared before the scene and the view that borrow from them,
    // and so are destroyed after them.
    Stage stage(device, workshop.textures);
    stage.Update({.renderers = ShownRenderersBelow(*room.root), .day = Daylight::Of(*room.light)});
    stage.WaitForLight(LightWorker::Progress::Settled);
    Target target;
    device.Fit(target, width * 2, height * 2, Target::ColorAndDepth);
    stage.Draw(Shot::Of(*room.camera, float(width) / height), true, Effort::Good, target, target.Whole());

    const auto scene = device.Hold(device.Engine().createScene());
    // Each active renderer needs a prop on this stage, which was filled from room.root alone.
    for (const MeshRenderer* renderer : MeshRenderer::Active())
        scene->addEntity(stage.PropOf(*renderer)->Drawn(Effort::Good));
    const HeldEntity eye(device.Engine());
    filament::Camera& camera = *device.Engine().createCamera(eye.Get());
    camera.setProjection(room.camera->fieldOfView, double(width) / height, 0.1, 200);
    const GameObject& place = room.camera->Owner();
    // lookAt wants a point to look at, not a direction, hence the position plus the forward
    // vector.
    camera.lookAt(ToGpu(ToGlm(place.Position())), ToGpu(ToGlm(place.Position() + place.Forward())));
    const auto view = device.Hold(device.Engine().createView());
    view->setScene(scene.get());
    view->setCamera(&camera);
    view->setRenderTarget(target.frame.get());
    view->setViewport({0, 0, width * 2, height * 2});
    // Without post-processing and shadows the bare side pays for little more than the meshes and
    // their materials.
    view->setPostProcessingEnabled(false);
    view->setShadowingEnabled(false);
    const auto renderer = device.Hold(device.Engine().createRenderer());
    renderer->setClearOptions({.clear = true});

    room.camera->targetTexture = std::make_shared<RenderTexture>(width, height);
    // The room outlives this function and its camera is used again, so the texture is taken off it
    // on each way out.
    const Finally toScreen{[&] { room.camera->targetTexture = nullptr; }};
    return bench::Ratio(
        15, [&] { room.camera->Render(); },
        [&] {
            renderer->renderStandaloneView(view.get());
            // The library works on threads of its own: without this wait the time would cover
            // little more than handing over the commands.
            device.Finish();
        });
}

}  // namespace

int main() {
    display.OpenOffScreen(540, 1080);
    const test::TrialRoom room(0.05f);
    room.camera->Owner().SetPosition({1.8f, 1.4f, -1.8f});
    room.camera->Owner().SetEulerAngles({15, -45, 0});
    Ref<MeshRenderer> piece;
    for (int i = 0; i < 15; ++i) {
        piece = test::AddMesh(*room.root, Pouffe(), test::Paint({0.7f, 0.5f, 0.3f}));
        // Rows of four, 0.9 apart, leave room between pouffes that are at most 0.74 wide. The
        // last, i = 14, lands at x 0.4 and z -1.3, and is the one that is moved later.
        piece->Owner().SetPosition({float(i % 4) * 0.9f - 1.4f, 0, 1.4f - float(i / 4) * 0.9f});
    }
    Gpu& gpu = *Gpu::Get();
    // Work still under way from furnishing the room would otherwise fall into the first
    // measurements.
    gpu.ComeToRest();
    bench::Report("a furnished room, against the bare renderer", AgainstBareRenderer(room), 1.15);

    const double idle = bench::LeastSeconds(200, [&] { gpu.Screen(); });
    bench::Report("a room at rest, as a share of a 60th of a second", idle * 60, 0.02);

    float way = 0.2f;
    const double mending = bench::LeastSeconds(5, [&] {
        // The sign turns with each run, so the piece goes 0.2 to and fro: it has moved each time
        // and yet does not wander off.
        piece->Owner().SetPosition(piece->Owner().Position() + Vector3(way = -way, 0, 0));
        // So small a picture costs little to draw, which leaves mostly the light to be timed.
        room.camera->Photograph(8, 8, Effort::Good);
    });
    bench::Report("seconds until a moved piece has its own light again", mending, 1);

    const Bytes largest = room.camera->Photograph(7680, 4320).ToJpeg();
    // Linux gives ru_maxrss in KiB, so dividing by 2^20 yields GiB. It is the peak of the whole
    // process so far, hence the largest picture comes last.
    rusage usage{};
    getrusage(RUSAGE_SELF, &usage);
    bench::Report("GiB of memory at most, with a 7680x4320 JPEG", double(usage.ru_maxrss) / (1 << 20), 1.5);
    // An empty JPEG turns into exit status 1.
    return largest.empty();
}
