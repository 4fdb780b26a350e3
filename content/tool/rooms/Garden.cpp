#include "content/tool/rooms/Garden.h"

#include "content/tool/Build.h"
#include "content/tool/catalogue/Exterior.h"
#include "content/tool/catalogue/Workshop.h"
#include "content/tool/rooms/RoomShell.h"
#include "engine/pictures/Camera.h"
#include "engine/pictures/Display.h"
#include "engine/pictures/Material.h"
#include "engine/pictures/Mesh.h"
#include "engine/pictures/MeshRenderer.h"
#include "engine/pictures/RoomLight.h"
#include "engine/pictures/Texture.h"

namespace content {

using namespace engine;

namespace {

constexpr int version = 5;
constexpr float storeyHeight = 3.1f, eyeHeight = 1.3f;
constexpr float radius = 11;                 ///< of the backdrop, metres
constexpr float lowest = -25, highest = 40;  ///< of its picture: degrees above the horizon
constexpr int panoramaWidth = 12288;         ///< for ordered pictures; on the screen it is drawn smaller
constexpr float groundGlow = 7;              ///< makes the ground inside the ring as bright as it is in the picture
constexpr float haze = 1.9f;                 ///< more light from the sky: it gets into the crowns
constexpr float brightness = 3.1f;           ///< seen from indoors, a garden dazzles a little

/// The inside of a ring that shows each part of the panorama in the direction in which it was taken.
Shape Ring() {
    constexpr int columns = 48, rows = 6;
    Shape ring;
    for (int column = 0; column <= columns; ++column) {
        for (int row = 0; row <= rows; ++row) {
            const glm::vec2 uv(float(column) / columns, float(row) / rows);
            const float yaw = glm::radians(360 * uv.x - 180), pitch = glm::radians(std::lerp(lowest, highest, uv.y));
            const glm::vec3 outward(std::sin(yaw), 0, std::cos(yaw));
            ring.vertices.push_back(
                {outward * radius + glm::vec3(0, eyeHeight + radius * std::tan(pitch), 0), -outward, uv});
            if (column == 0 || row == 0) continue;
            const auto here = std::uint32_t(ring.vertices.size() - 1), before = here - rows - 1;
            ring.indices.insert(ring.indices.end(), {before - 1, before, here, before - 1, here, here - 1});
        }
    }
    return ring;
}

/// What somebody a few steps from the window sees in it, paled by the glass.
Picture ViewFrom(const Opening& window, const Picture& panorama) {
    constexpr float distance = 4, headings[]{0, 90, 140, -90};  // by Side; the panorama's seam is kept out of view
    const float pixelsADegree = float(panorama.Width()) / 360;
    const auto pixels = [&](float metres) { return RoundToInt(glm::degrees(metres / distance) * pixelsADegree); };
    const int width = pixels(window.to - window.from),
              height = std::min(pixels(window.top - window.sill), panorama.Height());
    const int left = RoundToInt((headings[int(window.side)] + 180) * pixelsADegree) - width / 2;
    const int top = RoundToInt(highest * pixelsADegree) - pixels(window.top - eyeHeight + 0.4f);
    Picture view = panorama
                       .Cut(std::clamp(left, 0, panorama.Width() - width),
                            std::clamp(top, 0, panorama.Height() - height), width, height)
                       .Fitted(512);
    view.Paste(Picture(view.Width(), view.Height(), Color::Hex(0xF4FAFF, 0.3f)), 0, 0);
    return view;
}

Model Below(const Model& garden, int storey) { return garden.Placed({0, -storeyHeight * float(storey), 0}); }

}  // namespace

Garden::Garden(const Path& content)
    : file(Entry::Load(content / "rooms/garden.yaml")),
      plants(Entry::Load(content / "catalogue/exteriors.yaml")["plants"]) {}

Bytes Garden::Panorama(Workshop& workshop, int storey) const {
    display.OpenOffScreen(panoramaWidth / 4, panoramaWidth / 4);
    const auto scene = world.Root().AddChild("garden");
    const Finally tidy{[&] { scene->DestroyNow(); }};
    for (const Model& model : {workshop.ModelOfShapes(file["ground"], 1), PlantsOf(workshop, plants, file["plants"])})
        scene->Adopt(Below(model, storey).ToObject("garden"))->Find<MeshRenderer>()->lightDetail = 0.4f;
    const auto light = scene->Add<RoomLight>();
    light->sky = light->sky * haze;
    light->garden = light->garden * haze;
    light->brightness = brightness;
    const auto camera = scene->AddChild("camera")->Add<Camera>();
    camera->Owner().SetPosition({0, eyeHeight, 0});
    const Picture all = camera->Panorama(panoramaWidth, Effort::Good);
    const auto row = [&](float degrees) { return RoundToInt((90 - degrees) / 180 * float(all.Height())); };
    return all.Cut(0, row(highest), all.Width(), row(lowest) - row(highest)).ToJpeg(80);
}

Bytes Garden::KeptPanorama(const Build& build, Workshop& workshop, int storey) const {
    return build.Kept(fmt::format("garden/floor{}.jpg", storey + 1), RecipeOf(workshop).With(storey),
                      [&] { return Panorama(workshop, storey); });
}

void Garden::Glaze(RoomShell& shell, const Build& build, Workshop& workshop) const {
    const RoomPlan& plan = shell.plan;
    const Picture panorama = Picture::Decode(KeptPanorama(build, workshop, plan.storey)).value();
    for (const Opening& window : plan.openings) {
        if (window.kind != Opening::Kind::Window) continue;
        MeshData pane;
        pane.AddQuad(plan.OnWall(window.side, window.from, window.sill, -0.13f),
                     plan.Along(window.side) * (window.to - window.from), {0, window.top - window.sill, 0});
        const auto view = MakeShared<Material>();
        view->name = "daylight";
        view->shader = shaders::unlit;
        view->mainTexture = MakeShared<Texture>();
        view->mainTexture->SetFile(ViewFrom(window, panorama).ToJpeg(85));

        const auto renderer = shell.room->AddChild("daylight")->Add<MeshRenderer>();
        renderer->Owner().layer = LayerNamed("Section");
        renderer->mesh = MakeShared<Mesh>(std::move(pane));
        renderer->sharedMaterials = {view};
        renderer->lightRole = LightRole::Outdoors;
        renderer->castsShadows = false;
        shell.walls[int(window.side)].fittings.push_back(renderer);
    }
}

std::unique_ptr<GameObject> Garden::Backdrop(const Build& build, Workshop& workshop, int storey) const {
    Bytes panorama = KeptPanorama(build, workshop, storey);
    const auto view = MakeShared<Material>();
    view->name = "garden";
    view->shader = shaders::backdrop;
    view->emission = 2;
    view->mainTexture = MakeShared<Texture>();
    if (!view->mainTexture->SetFile(std::move(panorama))) throw std::runtime_error("the garden's picture is damaged");
    Model model;
    model.Add(view, Ring());  // the first material is the one whose glow the room sets
    Model ground = Below(workshop.ModelOfShapes(file["ground"], 1), storey);
    for (Model::Part& part : ground.parts) {
        part.material = part.material->Copy();
        part.material->emission = groundGlow;
    }
    model.Add(ground);
    auto object = model.ToObject("environment");
    object->layer = LayerNamed("Outdoors");
    object->Find<MeshRenderer>()->lightRole = LightRole::Outdoors;
    object->Find<MeshRenderer>()->castsShadows = false;
    return object;
}

Recipe Garden::RecipeOf(const Workshop& workshop) const {
    return Recipe("garden", version)
        .With(file.Content())
        .With(workshop.RecipeOfShapes(file["ground"]))
        .With(RecipeOfPlants(workshop, plants));
}

}  // namespace content
