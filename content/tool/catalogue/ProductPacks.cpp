#include "content/tool/catalogue/Packs.h"
#include "content/tool/catalogue/Sketch.h"
#include "content/tool/catalogue/Workshop.h"
#include "content/tool/rooms/ProductRig.h"
#include "engine/assets/PackWriter.h"
#include "engine/pictures/Material.h"
#include "engine/pictures/Studio.h"
#include "engine/scenes/Prefab.h"

namespace content {

using engine::Bytes;
using engine::Lower;
using engine::Replace;

namespace {

constexpr int picturesVersion = 1, iconsVersion = 1;

Bytes PackOf(const GameObject& product) { return engine::WritePack({engine::Prefab::Of(product)}); }

/// Samples stand for all that a product's pack holds beside its model, so a new field of a component renews the packs.
Recipe RecipeOfRigging() {
    Model sample;
    sample.Add(std::make_shared<engine::Material>(), FormNamed("box", {1, 2, 3}));
    Recipe recipe = RecipeOfModelPacks().With(riggingVersion);
    for (const Mounting mounting : {Mounting::Floor, Mounting::Wall, Mounting::Ceiling})
        recipe = recipe.With(engine::AsText(PackOf(*Rigged("sample", mounting, sample, {{sample}}))));
    return recipe;
}

Bytes Photograph(Workshop& workshop, const Article& product) {
    constexpr float flat = 0.06f;  // metres
    engine::StudioShot shot;
    if (product.IsOnWall()) shot = {.yaw = 20, .pitch = 6, .backing = engine::Backing::Wall};
    else if (product.IsOnCeiling()) shot = {.pitch = -4, .backing = engine::Backing::None};
    else if (product.size.y < flat) shot = {.yaw = 35, .pitch = 40};
    shot.pitch = product.entry.Number("pitch", shot.pitch);
    shot.yaw = product.entry.Number("yaw", shot.yaw);
    if (product.entry.IsSet("backed")) shot.backing = engine::Backing::Wall;
    engine::Picture picture(shot.width, shot.height, engine::Color::Hex(0xF0F2F5));
    picture.Paste(DrawInStudio(*workshop.PortraitOf(product).ToObject(product.sku), shot), 0, 0);
    return picture.ToJpeg(85);
}

void AddProduct(Build& build, const Shared<Workshop>& workshop, const Article& product, const Recipe& rigging) {
    const std::string sku = Lower(product.sku);
    const Recipe model = workshop->RecipeOfObject(product).With(sku).With(rigging);
    build.AddPack("product/qp/model/" + sku, model, [&build, &product, workshop, model] {
        return build.Cached(
            model, [&] { return product.entry.Telling([&] { return PackOf(*workshop->ObjectOf(product)); }); });
    });
    Recipe picture = Recipe("product picture", picturesVersion).With(workshop->RecipeOfPortrait(product));
    for (const char* key : {"pitch", "yaw", "backed"})
        if (product.entry.Has(key)) picture = picture.With(product.entry[key].Text());
    AddPicturePack(build, "product/qp/image/" + sku,
                   {"products/" + sku + ".jpg", picture, [&product, workshop] {
                        return product.entry.Telling([&] { return Photograph(*workshop, product); });
                    }});
}

/// White, for the screens to tint. They spell the name of a category in two ways.
void AddIcons(Build& build, const std::string& name, const std::string& icon) {
    const auto draw = [icon] {
        constexpr int size = 144;
        Sketch sketch(size, size);
        sketch.Icon(icon, 0, 0, size, {1, 1, 1, 1});
        return sketch.Pixels().ToPng();
    };
    const Recipe recipe = Recipe("icon", iconsVersion).With(icon);
    AddPicturePack(build, "catalog/icon/" + Replace(Lower(name), " ", "-"), recipe, draw);
    AddPicturePack(build, "catalog/icon/outline/" + Replace(Replace(Lower(name), " ", ""), "/", "-"), recipe, draw);
}

}  // namespace

void AddProductPacks(Build& build, const Shared<Workshop>& workshop) {
    const Recipe rigging = RecipeOfRigging();
    for (const Article& article : workshop->range.articles) {
        if (article.IsFinish() || article.IsAccessory()) continue;
        try {
            AddProduct(build, workshop, article, rigging);
        } catch (const std::exception& mistake) {
            build.Report(mistake.what());
        }
    }

    std::map<std::string, std::string> icons{{"All", "apps"}};
    for (const Kind& kind : workshop->range.kinds)
        for (const Label& label : {kind.category, kind.label})
            if (!label.icon.empty()) icons.emplace(label.name.en, label.icon);
    for (const auto& [name, icon] : icons) AddIcons(build, name, icon);
}

}  // namespace content
