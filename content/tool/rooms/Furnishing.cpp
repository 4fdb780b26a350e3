#include "content/tool/rooms/Furnishing.h"

#include "content/tool/Build.h"
#include "content/tool/catalogue/Workshop.h"
#include "content/tool/rooms/Garden.h"
#include "content/tool/rooms/RoomShell.h"
#include "engine/pictures/Display.h"
#include "engine/pictures/Material.h"
#include "engine/pictures/MeshRenderer.h"
#include "engine/pictures/PostProcessing.h"
#include "room/editing/Layers.h"

namespace content {

using namespace engine;

namespace {

JsonMaterialValue Covering(std::string object, std::string type, const Article& finish) {
    // Finishes are numbered from 1 in their SKU, and from 0 in their set.
    return {std::move(object), std::move(type), finish.sku, ParseInt(Split(finish.sku, "-").back()).value() - 1};
}

JsonProductValue Placed(const RoomPlan& plan, const Placing& placing, const Article& product) {
    JsonProductValue value{
        .original_sku = product.sku, .zimbrel_sku = product.sku, .eulerAngles = {0, placing.turn, 0}};
    if (product.IsOnWall()) {
        value.position = plan.OnWall(placing.wall, placing.along, placing.high + product.size.y / 2);
        value.eulerAngles = ToEuler(LookRotation(plan.Inward(placing.wall)));
        value.defaultLayer = LayerOf(placing.wall);
    } else if (product.IsOnCeiling()) {
        const Vector2* slot = plan.slots.Find(placing.slot);
        if (!slot) throw std::invalid_argument(fmt::format("{}: there is no slot '{}'", product.sku, placing.slot));
        value.position = {slot->x, plan.size.y, slot->y};
        value.defaultLayer = layers::ceilingProduct;
        value.ceiling_key = Replace(Lower(placing.slot), "_", "-");
    } else {
        if (placing.level > 0 && !plan.gallery) throw std::invalid_argument(product.sku + ": the room has one level");
        value.position = {placing.at.x, placing.level > 0 ? plan.gallery.value().height : 0, placing.at.y};
        value.defaultLayer = layers::floorProduct;
        value.floorIndex = placing.level;
    }
    return value;
}

void Furnish(RoomShell& shell, const Design& design, Workshop& workshop) {
    for (const auto& [side, finish] : design.walls)
        shell.walls[int(SideNamed(side))].surface->sharedMaterials = {workshop.MaterialOf(finish)};
    for (const RoomShell::Wall& wall : shell.walls)
        for (const RoomShell::Curtain& curtain : wall.curtains)
            for (const RoomShell::Mesh& half : curtain.meshes)
                if (!design.curtains.empty()) half->sharedMaterials = {workshop.MaterialOf(design.curtains)};
    for (const JsonProductValue& product : Stored(shell.plan, design, workshop.range, false).products) {
        const Article& article = workshop.range.Find(product.original_sku);
        const auto object = shell.root->Adopt(workshop.WholeModelOf(article).ToObject(article.sku));
        object->SetPosition(product.position);
        object->SetEulerAngles(product.eulerAngles);
    }
}

/// The furnished room in the world, with its garden and a camera, for as long as this lives.
struct Set {
    Set(const RoomPlan& plan, const Design& design, Workshop& workshop, const Build& build, Vector2 size) {
        display.OpenOffScreen(int(size.x), int(size.y));
        RoomShell shell(plan, [&](const std::string& name) { return workshop.MaterialOf(name); });
        Furnish(shell, design, workshop);
        shell.root->Adopt(Garden(build.Source("")).Backdrop(build, plan.storey));
        scene = world.Root().Adopt(std::move(shell.scene));
        camera = scene->AddChild("camera")->Add<Camera>();
        const auto effects = camera->Owner().Add<PostProcessing>()->profile = MakeShared<PostProcessingProfile>();
        effects->bloom = effects->dithering = effects->vignette = true;
    }
    Set(const Set&) = delete;
    ~Set() { scene->DestroyNow(); }

    Ref<GameObject> scene;
    Ref<Camera> camera;
};

}  // namespace

JsonDefaultValue Stored(const RoomPlan& plan, const Design& design, const Range& range, bool isMirrored) {
    JsonDefaultValue stored;
    for (const auto& [side, finish] : design.walls)
        stored.materials.push_back(Covering(MeshKeyOf(SideNamed(side)), "wall", range.Find(finish)));
    int curtains = 0;
    for (const Opening& opening : plan.openings)
        if (!opening.curtain.empty() && !design.curtains.empty())
            stored.materials.push_back(
                Covering(fmt::format("curtain-{}", ++curtains), "curtain", range.Find(design.curtains)));
    for (const Placing& placing : design.products) {
        JsonProductValue& product = stored.products.emplace_back(Placed(plan, placing, range.Find(placing.sku)));
        if (!isMirrored) continue;
        product.position.x = 0 - product.position.x;
        product.eulerAngles.y = std::fmod(360 - product.eulerAngles.y, 360.f);
    }
    return stored;
}

List<Picture> Photograph(const RoomPlan& plan, const Design& design, const List<Viewpoint>& viewpoints,
                         Workshop& workshop, const Build& build, Vector2 size, Effort effort) {
    const Set set(plan, design, workshop, build, size);
    const auto camera = set.camera;
    List<Picture> pictures;
    for (const Viewpoint& viewpoint : viewpoints) {
        viewpoint.Aim(*camera);
        pictures.push_back(camera->Photograph(int(size.x), int(size.y), effort));
    }
    return pictures;
}

Picture PhotographAllRound(const RoomPlan& plan, const Design& design, Workshop& workshop, const Build& build,
                           int width) {
    const Set set(plan, design, workshop, build, Vector2{1, 1} * float(width / 4));
    set.camera->Owner().SetPosition(plan.visitor.at);
    set.camera->Owner().LookAt(plan.visitor.to);
    return set.camera->Panorama(width);
}

Recipe RecipeOf(const RoomPlan& plan, const Workshop& workshop) {
    RoomPlan empty = plan;
    empty.designs.Clear();
    Recipe recipe = Recipe("room shell", RoomShell::version).With(Write(empty));
    const RoomShell named(empty, [&](const std::string& name) {
        recipe = recipe.With(workshop.RecipeOfMaterial(name));
        return MakeShared<Material>();
    });
    return recipe;
}

Recipe RecipeOf(const RoomPlan& plan, const Design& design, const Workshop& workshop, const Path& content) {
    Recipe recipe = RecipeOf(plan, workshop).With(Write(design)).With(Garden(content).RecipeOf());
    const JsonDefaultValue stored = Stored(plan, design, workshop.range, false);
    for (const auto& material : stored.materials)
        recipe = recipe.With(workshop.RecipeOfMaterial(material.material_key));
    for (const auto& product : stored.products)
        recipe = recipe.With(workshop.RecipeOfWholeModel(workshop.range.Find(product.original_sku)));
    return recipe;
}

}  // namespace content
