#include "content/tool/catalogue/Workshop.h"

#include "content/tool/catalogue/Patterns.h"
#include "content/tool/rooms/ProductRig.h"
#include "engine/pictures/Material.h"
#include "engine/pictures/Mesh.h"
#include "engine/pictures/MeshRenderer.h"
#include "engine/pictures/Texture.h"
#include "room/editing/furniture/OwnSides.h"

#include <algorithm>
#include <glm/gtc/matrix_transform.hpp>
#include <glm/gtx/component_wise.hpp>
#include <sstream>

namespace content {

using engine::Bytes;
using engine::Material;
using engine::Picture;
using engine::RenderMode;
using engine::Shared;
using engine::Texture;
using glm::vec3;

namespace {

constexpr int materialsVersion = 1, modelsVersion = 2, accessoriesVersion = 1;
constexpr float millimetre = 0.001f;
constexpr int pictureQuality = 88, grainQuality = 92;

engine::Color ToColor(const vec3& colour, float alpha = 1) { return {colour.r, colour.g, colour.b, alpha}; }
glm::mat4 Moved(const vec3& by) { return glm::translate(glm::mat4(1), by); }
glm::mat4 Turned(float yaw) { return glm::rotate(glm::mat4(1), glm::radians(yaw), {0, 1, 0}); }
bool IsFinish(const std::string& name) { return engine::Upper(name).starts_with("MAT-"); }

Shared<Texture> TextureOf(Bytes file) {
    auto texture = std::make_shared<Texture>();
    if (!texture->SetFile(std::move(file))) throw std::runtime_error("a texture cannot be stored");
    return texture;
}

// ---- A model's own materials ----

bool HasHoles(const Picture& picture) {
    const auto rgba = picture.Rgba();
    std::size_t holes = 0;
    for (std::size_t alpha = 3; alpha < rgba.size(); alpha += 4) holes += rgba[alpha] < 100;
    return holes > rgba.size() / 4 / 50;
}

void PaintOut(Picture& picture, const glm::vec4& part) {
    const glm::ivec4 area = part * glm::vec4(picture.Width(), picture.Height(), picture.Width(), picture.Height());
    picture.Paste(Picture(area.z, area.w, picture.At(area.x, area.y)), area.x, area.y);
}

Shared<Material> OwnMaterial(const ImportedPart& part, const glm::vec4& blank) {
    constexpr int longestSide = 512;
    if (!part.lostPictures.empty()) throw std::runtime_error(part.lostPictures);
    auto material = std::make_shared<Material>();
    material->name = part.material;
    material->color = ToColor(part.colour, part.alpha);
    material->smoothness = part.shininess > 60 ? 0.7f : part.shininess > 15 ? 0.55f : 0.3f;
    if (part.alpha < 0.99f) material->renderMode = RenderMode::Transparent;
    if (!part.pictureName.empty()) {
        std::optional<Picture> picture = Picture::Decode(part.picture);
        if (!picture)
            throw std::runtime_error(fmt::format("the model's material \"{}\" has a picture {}, which {}",
                                                 part.material, part.pictureName,
                                                 part.picture.empty() ? "is not there" : "cannot be read"));
        if (blank.z > 0) PaintOut(*picture, blank);
        if (part.isOpaque)
            for (std::size_t alpha = 3; alpha < picture->Rgba().size(); alpha += 4) picture->Rgba()[alpha] = 255;
        const Picture small = picture->Fitted(longestSide);
        const bool hasHoles = HasHoles(small);
        material->mainTexture = TextureOf(hasHoles ? small.ToPng() : small.ToJpeg(pictureQuality));
        if (!part.isTinted) material->color = ToColor(vec3(1), part.alpha);
        material->isThin = hasHoles;
        if (hasHoles && material->renderMode == RenderMode::Opaque) material->renderMode = RenderMode::Cutout;
    }
    return material;
}

// ---- Fitting ----

/// Stretches it to `size` and stands it on the origin.
void Fit(Model& model, const vec3& size) {
    const Extent own = model.Bounds();
    const vec3 foot(own.Middle().x, own.low.y, own.Middle().z);
    model.Transform(glm::scale(glm::mat4(1), size / glm::max(own.Size(), 1e-6f)) * Moved(-foot));
}

/// Allows itself a greater error step by step, until the model is light enough or the error would be seen.
void Lighten(Model& model, std::size_t triangles) {
    const float greatest = std::max(glm::length(model.Bounds().Size()) / 500, 1.2f * millimetre);
    const Model whole = model;
    for (const auto simplify : {Simplify, SimplifyFacets}) {
        for (float error = 0.05f * millimetre; model.Triangles() > triangles && error < greatest; error *= 1.4f) {
            model = whole;
            for (Model::Part& part : model.parts) simplify(part.shape, error);
        }
        if (model.Triangles() < triangles * 5 / 4) return;  // near enough to keep its maker's normals
    }
}

/// Lays a picture over the top of what lies flat, or else over the front.
void StretchPictureOver(Shape& shape) {
    const Extent extent = shape.Bounds();
    const bool lies = extent.Size().y < extent.Size().z;
    for (Shape::Vertex& vertex : shape.vertices) {
        const vec3 part = (vertex.position - extent.low) / glm::max(extent.Size(), 1e-6f);
        vertex.uv = {1 - part.x, lies ? 1 - part.z : part.y};
    }
}

/// Counts the UVs in metres along each face, as finishes expect.
void MeasureOver(Shape& shape) {
    for (Shape::Vertex& vertex : shape.vertices) {
        const vec3 at = vertex.position, faces = glm::abs(vertex.normal);
        vertex.uv = faces.y > 0.9f ? glm::vec2(at.x, at.z) : glm::vec2(faces.x > faces.z ? at.z : at.x, at.y);
    }
}

/// On tall things wood is used upright.
void StandGrainUp(Model& model) {
    const vec3 size = model.Bounds().Size();
    const bool isTall = size.y > std::max(1.1f, size.x * 0.8f) || size.y > std::max(0.5f, size.x * 1.2f);
    for (Model::Part& part : model.parts)
        if (isTall && part.material->grain) (part.material = part.material->Copy())->isGrainUpright = true;
}

ModelOrder OrderOf(const Article& product) {
    constexpr std::size_t forPlants = 16000, forSmallThings = 3500;
    const Entry& entry = product.entry;
    ModelOrder order{.model = entry["model"].Text(), .size = product.size, .yaw = -entry.Number("turn", 0)};
    for (const auto& [material, stuff] : entry.Pairs("parts")) order.parts[material] = stuff.Text();
    order.isThin = entry.IsSet("thin");
    order.inlays = entry.Number("inlays", 0) * millimetre;
    if (product.IsAccessory()) order.triangles = forSmallThings;
    else if (product.kind.category.name.en == "Plant") order.triangles = forPlants;
    order.triangles = std::size_t(entry.Number("triangles", float(order.triangles)));
    if (entry.Has("blank")) {
        const std::vector<float> percent = entry["blank"].Numbers(4);
        order.blank = glm::vec4(percent[0], percent[1], percent[2], percent[3]) / 100.f;
    }
    return order;
}

struct ShapeLine {
    std::string stuff, form;
    vec3 at{}, size{};
    float extra = 0;

    explicit ShapeLine(const Entry& entry) {
        std::istringstream words(entry.Text());
        words >> stuff >> form;
        if (form.size() == 6 && std::ranges::all_of(form, ::isxdigit)) stuff += " " + form, words >> form;
        if (!(words >> at.x >> at.y >> at.z >> size.x >> size.z >> size.y) ||
            glm::any(glm::lessThanEqual(size, vec3(0))))
            entry.Fail("a shape is a stuff, a form, a place and a size");
        words >> extra;
    }
};

}  // namespace

// ---- Model ----

std::optional<float> TopAt(const Model& model, glm::vec2 point) {
    const auto cross = [](glm::vec2 a, glm::vec2 b) { return a.x * b.y - a.y * b.x; };
    std::optional<float> top;
    for (const auto& [material, shape] : model.parts)
        for (std::size_t i = 0; i < shape.indices.size(); i += 3) {
            const auto corner = [&](std::size_t k) { return shape.vertices[shape.indices[i + k]].position; };
            const auto way = [&](std::size_t k) { return glm::vec2(corner(k).x, corner(k).z) - point; };
            vec3 weights(cross(way(1), way(2)), cross(way(2), way(0)), cross(way(0), way(1)));
            weights /= weights.x + weights.y + weights.z;
            if (!glm::all(glm::greaterThanEqual(weights, vec3(-1e-4f)))) continue;
            const float height = glm::dot(weights, {corner(0).y, corner(1).y, corner(2).y});
            if (std::isfinite(height)) top = std::max(top.value_or(height), height);
        }
    return top;
}

void Model::Add(const Shared<Material>& material, const Shape& shape) {
    const auto same = std::ranges::find(parts, material.get(), [](const Part& part) { return part.material.get(); });
    if (same != parts.end()) same->shape.Append(shape);
    else if (shape.Triangles() > 0) parts.push_back({material, shape});
}

void Model::Add(const Model& other) {
    for (const Part& part : other.parts) Add(part.material, part.shape);
}

void Model::Transform(const glm::mat4& by) {
    for (Part& part : parts) part.shape.Transform(by);
}

Model Model::Placed(const vec3& at, float yaw) const {
    Model placed = *this;
    placed.Transform(Moved(at) * Turned(yaw));
    return placed;
}

Extent Model::Bounds() const {
    Extent extent;
    for (const Part& part : parts)
        for (const Shape::Vertex& vertex : part.shape.vertices) extent.Take(vertex.position);
    return extent;
}

std::size_t Model::Triangles() const {
    std::size_t count = 0;
    for (const Part& part : parts) count += part.shape.Triangles();
    return count;
}

std::unique_ptr<engine::GameObject> Model::ToObject(const std::string& name) const {
    auto object = std::make_unique<engine::GameObject>(name);
    const auto renderer = object->Add<engine::MeshRenderer>();
    const bool needsUvs = std::ranges::any_of(parts, [](const Part& part) { return bool(part.material->mainTexture); });
    engine::MeshData data;
    for (const auto& [material, shape] : parts) {
        auto& triangles = data.submeshes.emplace_back();
        for (const std::uint32_t index : shape.indices)
            triangles.push_back(index + std::uint32_t(data.positions.size()));
        for (const auto& [at, normal, uv] : shape.vertices) {
            data.positions.emplace_back(at.x, at.y, at.z);
            data.normals.emplace_back(normal.x, normal.y, normal.z);
            if (needsUvs) data.uvs.push_back({uv.x, uv.y});
        }
        renderer->sharedMaterials.push_back(material);
    }
    renderer->mesh = std::make_shared<engine::Mesh>(std::move(data));
    renderer->mesh->name = name;
    return object;
}

std::unique_ptr<engine::GameObject> Rigged(const std::string& name, Mounting mounting, const Model& body,
                                           const std::vector<Accessory>& accessories) {
    auto product = std::make_unique<engine::GameObject>(name);
    engine::GameObject& mesh = *product->Adopt(body.ToObject("mesh"));
    Model joined;
    for (const Accessory& each : accessories)
        if (!each.hasOwnSides) joined.Add(each.model.Placed(each.at, each.yaw));
    engine::GameObject* props = accessories.empty() ? nullptr : &*product->Adopt(joined.ToObject("props"));
    for (const Accessory& each : accessories) {
        if (!each.hasOwnSides) continue;
        const auto object = props->Adopt(each.model.ToObject("prop"));
        object->SetLocalPosition({each.at.x, each.at.y, each.at.z});
        object->SetLocalEulerAngles({0, each.yaw, 0});
        object->Add<OwnSides>();
    }
    RigProduct(*product, mounting, mesh, props);
    return product;
}

// ---- Materials ----

Workshop::Workshop(const std::filesystem::path& folder)
    : range(Range::Read(folder)), models(folder), stuffs(Entry::Load(folder / "stuffs.yaml")) {}

Entry Workshop::StuffNamed(const std::string& name) const {
    const std::string key = name.substr(0, name.find(' '));
    if (!stuffs.Has(key)) throw std::runtime_error(fmt::format("stuffs.yaml has no \"{}\"", key));
    return stuffs[key];
}

Shared<Texture> Workshop::Drawn(const std::string& name, const std::function<Bytes()>& draw) {
    if (!textures.contains(name)) textures.emplace(name, TextureOf(draw())).first->second->name = name;
    return textures.at(name);
}

Shared<Material> Workshop::MakeStuff(const std::string& name) {
    const Entry stuff = StuffNamed(name);
    stuff.Allow({"colour", "alpha", "rough", "metal", "reflect", "grain", "repeat", "bump", "shade", "picture", "glow",
                 "thin", "edges", "upright"});
    const std::size_t blank = name.find(' ');
    const vec3 colour = blank != std::string::npos ? ColourOf(name.substr(blank + 1))
                        : stuff.Has("colour")      ? stuff["colour"].Colour()
                                                   : vec3(1);
    auto material = std::make_shared<Material>();
    material->name = name;
    material->color = ToColor(colour, stuff.Number("alpha", 1));
    material->renderMode = material->color.a < 1 ? RenderMode::Transparent : RenderMode::Opaque;
    material->smoothness = 1 - stuff.Number("rough", 0.6f);
    material->metallic = stuff.Number("metal", 0);
    material->reflectance = stuff.Number("reflect", 0.5f);
    material->isThin = stuff.IsSet("thin");
    material->isGrainUpright = stuff.IsSet("upright");
    if (stuff.Has("glow")) {
        material->emission = stuff.Number("glow", 0);
        material->emissionColor = ToColor(ColourOf("FFEDCD"));
    }
    if (const std::string print = stuff.Text("picture", ""); !print.empty())
        material->mainTexture = Drawn(print, [&] { return DrawPrint(print).ToJpeg(pictureQuality); });
    if (const std::string grain = stuff.Text("grain", ""); !grain.empty()) {
        const std::vector<float> repeat = stuff["repeat"].Numbers(2);
        material->grain = Drawn(grain + " grain", [&] { return DrawGrain(grain).ToJpeg(grainQuality); });
        material->grainScale = {repeat[0], repeat[1]};
        material->grainRelief = stuff.Number("bump", 0);
        material->grainShade = stuff.Number("shade", 0);
    }
    return material;
}

Shared<Material> Workshop::MakeFinish(const Article& finish) {
    const Entry& entry = finish.entry;
    const Shared<Material> material = MakeStuff(entry["stuff"].Text());
    material->name = engine::Lower(finish.sku);
    material->smoothness = 1 - entry.Number("rough", 1 - material->smoothness);
    material->isThin = finish.kind.view.name.en == "Material-Curtain";
    if (entry.Has("pattern")) {
        const std::vector<float> tile = entry["tile"].Numbers(2);
        std::vector<vec3> inks;
        for (const Entry& ink : entry["inks"].Items()) inks.push_back(ink.Colour());
        material->color = ToColor(vec3(1));
        material->mainTextureScale = {1 / tile[0], 1 / tile[1]};
        material->mainTexture = Drawn(material->name, [&] {
            return entry.Telling([&] { return DrawPattern(entry["pattern"].Text(), inks, {tile[0], tile[1]}); })
                .ToJpeg(pictureQuality);
        });
    }
    return material;
}

Shared<Material> Workshop::MaterialOf(const std::string& name) {
    if (!materials.contains(name))
        materials.emplace(name, IsFinish(name) ? MakeFinish(range.Find(name)) : MakeStuff(name));
    return materials.at(name);
}

Recipe Workshop::RecipeOfMaterial(const std::string& name) const {
    if (!IsFinish(name))
        return Recipe("stuff", materialsVersion)
            .With(grainsAndPrintsVersion)
            .With(name)
            .With(StuffNamed(name).Content());
    const Article& finish = range.Find(name);
    const Entry stuff = finish.entry["stuff"];
    Recipe recipe =
        stuff.Telling([&] { return RecipeOfMaterial(stuff.Text()); }).With(finish.sku).With(patternsVersion);
    for (const char* key : {"rough", "pattern", "inks", "tile"})
        recipe = recipe.With(finish.entry.Has(key) ? finish.entry[key].Content() : "");
    return recipe;
}

// ---- Models ----

Model Workshop::ModelOf(const ModelOrder& order) {
    std::map<std::string, std::string> unused = order.parts;
    unused.erase("*");
    Model model;
    std::map<const Material*, std::string> edges;
    for (ImportedPart& part : models.Import(order.model)) {
        unused.erase(part.material);
        const auto named = order.parts.find(order.parts.contains(part.material) ? part.material : "*");
        if (named != order.parts.end() && named->second == "-") continue;
        const Shared<Material> material =
            named != order.parts.end() ? MaterialOf(named->second) : OwnMaterial(part, order.blank);
        if (named != order.parts.end() && !IsFinish(named->second))
            edges[material.get()] = StuffNamed(named->second).Text("edges", "");
        if (!material->mainTexture) part.shape.DropUvs();
        model.Add(material, part.shape);
    }
    if (!unused.empty())
        throw std::runtime_error(fmt::format("{} has no material \"{}\"", order.model, unused.begin()->first));
    if (constexpr std::size_t most = 100; model.parts.size() > most)
        throw std::runtime_error(
            fmt::format("{} has {} materials, and {} can be drawn: give it fewer, as with parts: {{\"*\": oak}}",
                        order.model, model.parts.size(), most));

    const bool hasSize = order.size != vec3(0);
    if (!hasSize) Fit(model, models.Find(order.model).size);
    model.Transform(Turned(order.yaw));
    if (hasSize) Fit(model, order.size);
    Lighten(model, order.triangles);
    for (auto& [material, shape] : model.parts) {
        if (edges[material.get()] == "round") {
            if (order.inlays > 0) GrowInlays(shape, order.inlays);
            RoundEdges(shape);
        }
        if (const std::string& words = edges[material.get()]; words.starts_with("thick")) {
            RoundEdges(shape);
            Thicken(shape, std::stof(words.substr(5)) * millimetre);
        }
        if (edges[material.get()] == "pointed") PointLeaves(shape);
    }
    for (Model::Part& part : model.parts)
        if (order.isThin) (part.material = part.material->Copy())->isThin = true;
    return model;
}

Recipe Workshop::RecipeOf(const ModelOrder& order) const {
    Recipe recipe = Recipe("model", modelsVersion).With(models.Find(order.model).recipe);
    for (const auto& [material, stuff] : order.parts)
        recipe = recipe.With(material).With(stuff == "-" ? stuff : RecipeOfMaterial(stuff).Hash());
    for (const float number : {order.size.x, order.size.y, order.size.z, order.yaw, float(order.triangles),
                               float(order.isThin), order.blank.x, order.blank.y, order.blank.z, order.blank.w})
        recipe = recipe.With(number);
    return order.inlays > 0 ? recipe.With("inlays").With(order.inlays) : recipe;
}

Model Workshop::ModelOfShapes(const Entry& shapes, float unit) {
    Model model;
    for (const Entry& entry : shapes.Items()) {
        const ShapeLine line(entry);
        Shape shape = FormNamed(line.form, line.size * unit, line.extra * unit);
        shape.Transform(Moved(FromTheFront(line.at.x, line.at.y, line.at.z) * unit));
        IsFinish(line.stuff) ? MeasureOver(shape) : StretchPictureOver(shape);
        model.Add(MaterialOf(line.stuff), shape);
    }
    return model;
}

Recipe Workshop::RecipeOfShapes(const Entry& shapes) const {
    Recipe recipe = Recipe("shapes", modelsVersion).With(shapes.Content());
    for (const Entry& entry : shapes.Items()) recipe = recipe.With(RecipeOfMaterial(ShapeLine(entry).stuff));
    return recipe;
}

// ---- Products ----

Model Workshop::ModelOf(const Article& product) {
    const Entry& entry = product.entry;
    Model model = entry.Has("model") ? ModelOf(OrderOf(product)) : ModelOfShapes(entry["shapes"], millimetre);
    StandGrainUp(model);
    const Extent extent = model.Bounds();
    vec3 origin = extent.Middle();
    if (product.IsOnWall()) origin.z = extent.low.z;
    else origin.y = product.IsOnCeiling() ? extent.high.y : extent.low.y;
    return model.Placed(-origin);
}

std::vector<Accessory> Workshop::AccessoriesOf(const Article& product) {
    std::vector<Accessory> all;
    if (!product.entry.Has("with")) return all;
    const Model bearer = ModelOf(product);
    for (const Entry& entry : product.entry.Items("with")) {
        const std::vector<Entry> words = entry.Items();
        if (words.size() < 3) entry.Fail("an accessory is an SKU and a place");
        const std::string sku = words[0].Text();
        const Article& accessory = range.Find(sku);
        if (!accessories.contains(sku))
            accessories.emplace(sku, accessory.entry.Telling([&] { return ModelOf(accessory); }));
        vec3 at =
            bearer.Bounds().Middle() + FromTheFront(float(words[1].Number()), 0, float(words[2].Number())) * millimetre;
        constexpr float aside = 0.02f;  // its middle may be over the gap between two planks
        const auto top = std::max(TopAt(bearer, {at.x, at.z}), TopAt(bearer, {at.x + aside, at.z + aside}));
        if (!top) entry.Fail(sku + " has nothing to stand on");
        at.y = *top + 0.0005f;  // a ray through a glass must still meet what it stands on
        all.push_back(
            {accessories.at(sku), at, words.size() > 3 ? -float(words[3].Number()) : 0, accessory.HasOwnSides()});
    }
    return all;
}

Model Workshop::WholeModelOf(const Article& product) {
    return product.entry.Telling([&] {
        Model whole = ModelOf(product);
        for (const Accessory& each : AccessoriesOf(product)) whole.Add(each.model.Placed(each.at, each.yaw));
        return whole;
    });
}

std::unique_ptr<engine::GameObject> Workshop::ObjectOf(const Article& product) {
    const Mounting mounting = product.IsOnWall()      ? Mounting::Wall
                              : product.IsOnCeiling() ? Mounting::Ceiling
                                                      : Mounting::Floor;
    auto object = Rigged(engine::Lower(product.sku), mounting, ModelOf(product), AccessoriesOf(product));
    if (product.HasOwnSides()) object->Add<OwnSides>();
    return object;
}

Model Workshop::PortraitOf(const Article& product) {
    Model model = WholeModelOf(product);
    for (Model::Part& part : model.parts) {
        if (part.material->name != "mirror") continue;
        part.material = MaterialOf("gleam");
        StretchPictureOver(part.shape);
    }
    return model;
}

Recipe Workshop::RecipeOfPortrait(const Article& product) const {
    const bool hasMirror = engine::Contains(product.entry.Content(), "mirror");
    return hasMirror ? RecipeOfWholeModel(product).With(RecipeOfMaterial("gleam")) : RecipeOfWholeModel(product);
}

/// Sizes are written in millimetres. One in centimetres is easily missed, and a sofa would be as wide as a hand.
/// A toy or an ornament may well be a small copy of what its model shows.
void Workshop::CheckSize(const Article& product) const {
    constexpr float least = 5, most = 20;
    const std::string& kind = product.kind.label.name.en;
    const bool hasModel = product.entry.Has("model"), isCopy = hasModel && (kind == "Toy" || kind == "Ornament");
    Extent own;
    if (hasModel) own = {vec3(0), models.Find(product.entry["model"].Text()).size};
    for (const Entry& entry : product.entry.Items("shapes")) {
        const ShapeLine shape(entry);
        for (const float side : {-0.5f, 0.5f}) own.Take((shape.at + shape.size * side) * millimetre);
    }
    const float longest = glm::compMax(own.Size());
    if (longest <= 0) return;  // nobody knows the unit of the builder's own models
    const float ratio = glm::compMax(product.size) / longest, off = std::max(ratio, 1 / ratio);
    if (off > least && off < most && !(ratio < 1 && isCopy))
        product.entry["size"].Fail(fmt::format("it is some {:.0f} times {} than the model's own: write millimetres",
                                               off, ratio > 1 ? "more" : "less"));
}

Recipe Workshop::RecipeOf(const Article& product) const {
    const Entry& entry = product.entry;
    CheckSize(product);  // each build does this, and makes anew only what has changed
    return (entry.Has("model") ? RecipeOf(OrderOf(product)) : RecipeOfShapes(entry["shapes"])).With(entry["at"].Text());
}

Recipe Workshop::RecipeOfObject(const Article& product) const {
    Recipe recipe = RecipeOfWholeModel(product);
    if (product.HasOwnSides()) recipe = recipe.With("own sides");
    for (const Entry& entry : product.entry.Items("with"))
        if (const std::string sku = entry.Items().at(0).Text(); range.Find(sku).HasOwnSides())
            recipe = recipe.With(sku);
    return recipe;
}

Recipe Workshop::RecipeOfWholeModel(const Article& product) const {
    return product.entry.Telling([&] {
        Recipe recipe = RecipeOf(product);
        for (const Entry& entry : product.entry.Items("with"))
            recipe = recipe.With(accessoriesVersion)
                         .With(entry.Content())
                         .With(RecipeOf(range.Find(entry.Items().at(0).Text())));
        return recipe;
    });
}

}  // namespace content
