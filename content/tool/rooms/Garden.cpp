#include "content/tool/rooms/Garden.h"

#include "content/tool/catalogue/Exterior.h"
#include "content/tool/catalogue/Workshop.h"
#include "engine/pictures/Camera.h"
#include "engine/pictures/Display.h"
#include "engine/pictures/Material.h"
#include "engine/pictures/MeshRenderer.h"
#include "engine/pictures/RoomLight.h"
#include "engine/pictures/Texture.h"

namespace content {

using namespace engine;

namespace {

constexpr int version = 1;
constexpr float storeyHeight = 3.1f, eyeHeight = 1.3f;
constexpr float radius = 11;                 ///< of the backdrop, metres
constexpr float lowest = -25, highest = 40;  ///< of its picture: degrees above the horizon
constexpr int panoramaWidth = 6144;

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

Model Below(const Model& garden, int storey) { return garden.Placed({0, -storeyHeight * float(storey), 0}); }

std::unique_ptr<GameObject> Outdoors(const Model& model, const std::string& name) {
    auto object = model.ToObject(name);
    object->layer = LayerNamed("Outdoors");
    object->Find<MeshRenderer>()->lightRole = LightRole::Outdoors;
    return object;
}

}  // namespace

Garden::Garden(const Path& content)
    : file(Entry::Load(content / "rooms/garden.yaml")),
      plants(Entry::Load(content / "catalogue/exteriors.yaml")["plants"]) {}

void Garden::Plant(GameObject& parent, Workshop& workshop, int storey) const {
    parent.Adopt(Outdoors(Below(workshop.ModelOfShapes(file["ground"], 1), storey), "ground"));
    // Their shadows would darken the room, which has none of them in the application.
    const auto planted = parent.Adopt(Outdoors(Below(PlantsOf(workshop, plants, file["plants"]), storey), "plants"));
    planted->Find<MeshRenderer>()->castsShadows = false;
}

Bytes Garden::Panorama(Workshop& workshop, int storey) const {
    display.OpenOffScreen(panoramaWidth / 4, panoramaWidth / 4);
    const auto scene = world.Root().AddChild("garden");
    const Finally tidy{[&] { scene->DestroyNow(); }};
    Plant(*scene, workshop, storey);
    scene->Add<RoomLight>();
    const auto camera = scene->AddChild("camera")->Add<Camera>();
    camera->Owner().SetPosition({0, eyeHeight, 0});
    const Picture all = camera->Panorama(panoramaWidth, Effort::Good);
    const auto row = [&](float degrees) { return RoundToInt((90 - degrees) / 180 * float(all.Height())); };
    return all.Cut(0, row(highest), all.Width(), row(lowest) - row(highest)).ToJpeg(80);
}

std::unique_ptr<GameObject> Garden::Backdrop(Bytes panorama, Workshop& workshop, int storey) const {
    const auto view = MakeShared<Material>();
    view->name = "garden";
    view->shader = shaders::backdrop;
    view->emission = 1;
    view->mainTexture = MakeShared<Texture>();
    if (!view->mainTexture->SetFile(std::move(panorama))) throw std::runtime_error("the garden's picture is damaged");
    Model model;
    model.Add(view, Ring());  // the first material is the one whose glow the room sets
    model.Add(Below(workshop.ModelOfShapes(file["ground"], 1), storey));
    auto object = Outdoors(model, "environment");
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
