#include "content/tool/catalogue/Exterior.h"

#include "content/tool/rooms/Planting.h"
#include "engine/pictures/Material.h"
#include "engine/pictures/Texture.h"
#include "engine/pictures/light/Daylight.h"

#include <glm/gtc/matrix_transform.hpp>

namespace content {

using glm::vec2, glm::vec3;

namespace {

constexpr int version = 3;
constexpr int width = 1200, height = 800, samples = 64;
constexpr vec3 toSun(0.68f, 0.62f, 0.53f);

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

Plant::Stuff StuffOf(const engine::Material& material) {
    using Pattern = Plant::Stuff::Pattern;
    const bool isPane = material.metallic > 0.5f && material.smoothness > 0.9f;
    Plant::Stuff stuff{.colour = engine::ToLinear({material.color.r, material.color.g, material.color.b}),
                       .pattern = material.name.starts_with("lawn")      ? Pattern::Turf
                                  : material.name.starts_with("terrace") ? Pattern::Paving
                                                                         : Pattern::Plain};
    if (isPane) stuff.colour *= 0.2f, stuff.mirror = 0.3f;
    if (material.mainTexture) {
        stuff.picture = std::make_shared<engine::Swatch>(material.mainTexture->Pixels());
        stuff.picturesAMetre = material.mainTextureScale.x;
    }
    return stuff;
}

/// As the open air takes it.
Plant Solid(const Model& model) {
    Plant solid;
    for (const auto& [material, shape] : model.parts) {
        Plant::Part& part = solid.parts.emplace_back(Plant::Part{StuffOf(*material)});
        const vec2 scale(material->mainTextureScale.x, material->mainTextureScale.y);
        for (const Shape::Vertex& vertex : shape.vertices)
            part.vertices.push_back({vertex.position, vertex.normal, vertex.uv * scale});
        for (std::size_t i = 0; i < shape.indices.size(); i += 3)
            part.triangles.push_back({shape.indices[i], shape.indices[i + 1], shape.indices[i + 2]});
    }
    return solid;
}

vec2 OnPlan(float right, float front) { return {-right, front}; }

/// The plants, hedges and groves of a house or of the street.
class Gardener {
public:
    Gardener(OpenAir& street, Dice& dice) : planter(street, dice, 0), dice(dice) {}

    void LayOut(const Entry& place, float right, bool isMirrored) {
        const auto at = [&](float ownRight, float front) {
            return OnPlan(right + (isMirrored ? -ownRight : ownRight), front);
        };
        for (const Entry& plant : place.Items("plants")) {
            const std::vector<Entry> words = plant.Items();
            if (words.size() != 4) plant.Fail("a plant has a kind, a place and a height");
            Put(words[0], at(float(words[1].Number()), float(words[2].Number())), float(words[3].Number()));
        }
        for (const Entry& hedge : place.Items("hedges")) {
            const std::vector<float> numbers = hedge.Numbers(5);
            planter.PutHedge(at(numbers[0], numbers[1]), at(numbers[2], numbers[3]), numbers[4]);
        }
        for (const Entry& grove : place.Items("groves")) {
            grove.Allow({"of", "count", "from", "to", "height"});
            const std::vector<Entry> kinds = grove["of"].Items();
            const std::vector<float> from = grove["from"].Numbers(2), to = grove["to"].Numbers(2),
                                     tall = grove["height"].Numbers(2);
            const int count = int(grove["count"].Number());
            for (int i = 0; i < count; ++i) {
                const float across = (float(i) + dice.Roll()) / float(count);
                Put(kinds[std::size_t(dice.Roll() * float(kinds.size()))],
                    at(std::lerp(from[0], to[0], across), dice.Between(from[1], to[1])),
                    dice.Between(tall[0], tall[1]));
            }
        }
    }

    /// Wherever nothing stands on the lawn.
    void Sow(const Model& solid) {
        constexpr float size = Planter::turfSize, reach = 26;
        for (float x = -reach; x < reach; x += size)
            for (float z = -14; z < 8; z += size) {
                const auto isLawn = [&](float right, float front) {
                    return std::abs(TopAt(solid, {x + right * size / 2, z + front * size / 2}).value_or(1)) < 0.004f;
                };
                if (isLawn(-1, -1) && isLawn(1, -1) && isLawn(-1, 1) && isLawn(1, 1))
                    planter.Put("turf", {x, z}, 0, 90 * std::floor(dice.Between(0, 4)));
            }
    }

private:
    void Put(const Entry& kind, const vec2& at, float tall) {
        try {
            planter.Put(kind.Text(), at, tall, dice.Between(0, 360));
        } catch (const std::invalid_argument& mistake) {
            kind.Fail(mistake.what());
        }
    }

    Planter planter;
    Dice& dice;
};

}  // namespace

Exterior::Exterior(const Entry& file, const std::string& sku) : street(file["street"]), house(file["houses"][sku]) {
    house.Allow({"camera", "row", "mirrored", "shapes", "windows", "plants", "hedges"});
    street.Allow({"shapes", "plants", "hedges", "groves"});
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
    OpenAir air(toSun, {.zenith = {0.10f, 0.25f, 0.62f}, .haze = {0.55f, 0.72f, 0.92f}, .clouds = 0.5f});
    Dice dice(1);
    Gardener gardener(air, dice);
    Model solid = InRow(House(workshop), house);
    solid.Add(workshop.ModelOfShapes(street["shapes"], 1));
    air.Place(air.Add(Solid(solid)), glm::mat4(1), 1);
    gardener.Sow(solid);
    gardener.LayOut(street, 0, false);
    const std::vector<float> mirrored = NumbersOf(house, "mirrored");
    for (const float right : house.Has("row") ? NumbersOf(house, "row") : std::vector<float>{0})
        gardener.LayOut(house, right, std::ranges::count(mirrored, right) > 0);

    const std::vector<float> at = house["camera"]["at"].Numbers(3);
    return air.Photograph({.eye = FromTheFront(at[0] * distance, at[1], at[2] * distance),
                           .to = {0, 0, 0},
                           .fieldOfView = float(house["camera"]["lens"].Number()),
                           .shift = 0.2f,
                           .width = width,
                           .height = height,
                           .samples = samples});
}

Recipe Exterior::RecipeOf(const Workshop& workshop) const {
    Recipe recipe = Recipe("exterior", version).With(house.Content()).With(street.Content());
    for (const char* stuff : {"pane", "aluminium", "ceramic"}) recipe = recipe.With(workshop.RecipeOfMaterial(stuff));
    return recipe.With(workshop.RecipeOfShapes(house["shapes"])).With(workshop.RecipeOfShapes(street["shapes"]));
}

}  // namespace content
