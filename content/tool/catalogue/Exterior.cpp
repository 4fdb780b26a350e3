#include "content/tool/catalogue/Exterior.h"

#include "engine/pictures/Camera.h"
#include "engine/pictures/Display.h"
#include "engine/pictures/Material.h"
#include "engine/pictures/MeshRenderer.h"
#include "engine/pictures/RoomLight.h"
#include "engine/pictures/Texture.h"

#include <glm/gtc/matrix_transform.hpp>

namespace content {

using glm::vec3;

namespace {

constexpr int version = 1;
constexpr int width = 1200, height = 800;

ModelOrder OrderOf(const Entry& plant) {
    ModelOrder order{.model = plant["model"].Text(), .triangles = 40000};
    for (const auto& [material, stuff] : plant.Pairs("parts")) order.parts[material] = stuff.Text();
    return order;
}

/// It stands on the origin, against a wall at z = 0. Light strips at its sides pass for curtains.
Model Window(Workshop& workshop, float wide, float high, int panes) {
    constexpr float bar = 0.06f;
    Model window;
    const auto add = [&](const char* stuff, const char* form, float x, const vec3& size) {
        Shape shape = FormNamed(form, size, bar);
        shape.Transform(glm::translate(glm::mat4(1), {x, 0, size.z / 2}));
        window.Add(workshop.MaterialOf(stuff), shape);
    };
    add("pane", "box", 0, {wide - bar, high - bar / 2, 0.02f});
    add("aluminium", "frame", 0, {wide, high, 0.1f});
    for (int pane = 1; pane < panes; ++pane)
        add("aluminium", "box", wide * (float(pane) / float(panes) - 0.5f), {bar * 0.8f, high - bar / 2, 0.07f});
    if (panes > 1)
        for (const float side : {-1.f, 1.f})
            add("ceramic B9BDBC", "drape", side * wide * 0.4f, {wide * 0.16f, high - bar, 0.05f});
    return window;
}

/// A cloth far behind the houses that turns from haze to blue.
Model Sky() {
    constexpr int steps = 256;
    constexpr vec3 size(500, 90, 1), place(0, -1, -100);
    engine::Picture shades(1, steps);
    for (int y = 0; y < steps; ++y)
        shades.Set(0, y, Lerp(engine::Color::Hex(0x5A97D8), engine::Color::Hex(0xE4EEF5), float(y) / steps));
    const auto material = std::make_shared<engine::Material>();
    material->shader = engine::shaders::unlit;
    material->mainTexture = engine::Sprite::FromPixels(shades);
    Shape cloth = FormNamed("box", size);
    for (Shape::Vertex& vertex : cloth.vertices) vertex.uv = {0.5f, glm::mix(0.01f, 0.99f, vertex.position.y / size.y)};
    Model sky;
    sky.Add(material, cloth);
    return sky.Placed(place);
}

std::vector<float> NumbersOf(const Entry& house, const std::string& key) {
    std::vector<float> numbers;
    for (const Entry& item : house.Items(key)) numbers.push_back(float(item.Number()));
    return numbers;
}

/// One of each for every house of the row.
Model InRow(const Model& one, const Entry& house) {
    if (!house.Has("row")) return one;
    const std::vector<float> mirrored = NumbersOf(house, "mirrored");
    Model row;
    for (const float right : NumbersOf(house, "row")) {
        Model next = one;
        if (std::ranges::count(mirrored, right) > 0) next.Transform(glm::scale(glm::mat4(1), {-1, 1, 1}));
        row.Add(next.Placed(FromTheFront(right, 0, 0)));
    }
    return row;
}

/// Each of `list` is a name of `kinds` with its place, height and turn.
Model PlantsOf(Workshop& workshop, const Entry& kinds, const Entry& list) {
    std::map<std::string, Model> models;
    Model all;
    for (const Entry& entry : list.Items()) {
        const std::vector<Entry> words = entry.Items();
        if (words.size() < 4) entry.Fail("a plant is a name, a place and a height");
        const auto number = [&](std::size_t index) { return index < words.size() ? float(words[index].Number()) : 0; };
        const std::string name = words[0].Text();
        if (!models.contains(name)) models[name] = workshop.ModelOf(OrderOf(kinds[name]));
        Model plant = models[name];
        plant.Transform(glm::scale(glm::mat4(1), vec3(number(3) / plant.Bounds().Size().y)));
        all.Add(plant.Placed(FromTheFront(number(1), 0, number(2)), number(4)));
    }
    return all;
}

Recipe RecipeOfPlants(const Workshop& workshop, const Entry& kinds) {
    Recipe recipe("plants", 1);
    for (const auto& [name, plant] : kinds.Pairs()) recipe = recipe.With(name).With(workshop.RecipeOf(OrderOf(plant)));
    return recipe;
}

}  // namespace

Exterior::Exterior(const Entry& file, const std::string& sku)
    : plants(file["plants"]), street(file["street"]), house(file["houses"][sku]) {
    house.Allow({"camera", "row", "mirrored", "shapes", "windows", "plants"});
}

Model Exterior::House(Workshop& workshop) const {
    Model model = workshop.ModelOfShapes(house["shapes"], 1);
    for (const Entry& entry : house.Items("windows")) {
        const std::vector<Entry> words = entry.Items();
        if (words.size() < 6) entry.Fail("a window is a place, a size and a number of panes");
        const auto number = [&](std::size_t index) { return float(words[index].Number()); };
        const float yaw = words.size() == 6 ? 0 : number(0) > 0 ? -90 : 90;
        model.Add(Window(workshop, number(3), number(4), int(number(5)))
                      .Placed(FromTheFront(number(0), number(1), number(2)), yaw));
    }
    return model;
}

engine::Picture Exterior::Photograph(Workshop& workshop, float distance) const {
    engine::display.OpenOffScreen(width, height);
    const engine::Ref<engine::GameObject> scene = engine::world.Root().AddChild("street");
    const engine::Finally tidy([&] { scene->DestroyNow(); });
    const auto show = [&](const Model& model, engine::LightRole role) {
        const auto renderer = scene->Adopt(model.ToObject("model"))->Find<engine::MeshRenderer>();
        renderer->lightRole = role;
        renderer->lightDetail = 0.2f;
        return renderer;
    };
    show(InRow(House(workshop), house), engine::LightRole::Room);
    show(InRow(PlantsOf(workshop, plants, house["plants"]), house), engine::LightRole::Furniture);
    show(workshop.ModelOfShapes(street["shapes"], 1), engine::LightRole::Outdoors);
    show(PlantsOf(workshop, plants, street["plants"]), engine::LightRole::Outdoors);
    show(Sky(), engine::LightRole::Outdoors)->castsShadows = false;
    const auto light = scene->Add<engine::RoomLight>();
    light->toSun = {0.68f, 0.5f, 0.53f};
    light->brightness = 0.88f;

    const std::vector<float> at = house["camera"]["at"].Numbers(3);
    const vec3 eye = FromTheFront(at[0] * distance, at[1], at[2] * distance);
    const engine::Ref<engine::GameObject> tripod = scene->AddChild("camera");
    tripod->SetPosition({eye.x, eye.y, eye.z});
    tripod->LookAt({0, eye.y, 0});
    const auto camera = tripod->Add<engine::Camera>();
    camera->fieldOfView = float(house["camera"]["lens"].Number());
    camera->lensShift = {0, 0.17f};
    camera->nearClipPlane = 1;
    camera->farClipPlane = 400;
    return camera->Photograph(width, height);
}

Recipe Exterior::RecipeOf(const Workshop& workshop) const {
    Recipe recipe = Recipe("exterior", version).With(house.Content()).With(street.Content());
    recipe = recipe.With(RecipeOfPlants(workshop, plants));
    for (const char* stuff : {"pane", "aluminium", "ceramic"}) recipe = recipe.With(workshop.RecipeOfMaterial(stuff));
    return recipe.With(workshop.RecipeOfShapes(house["shapes"])).With(workshop.RecipeOfShapes(street["shapes"]));
}

}  // namespace content
