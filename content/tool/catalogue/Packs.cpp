/*
 * Turns the catalogue's sources into packs and names the packs that its records call for.
 * AddCatalogue drives it: it loads the articles and houses, makes the record tables, reports their
 * problems, dates and writes the patch, and then hands the workshop and the tables to the parts
 * that add the other packs. ExpectPacksOf derives pack keys from the finished tables, so both
 * overloads have to run after these are filled. The AddPicturePack functions and
 * RecipeOfModelPacks are shared helpers for packs of pictures and models.
 */
#include "content/tool/catalogue/Packs.h"

#include "content/tool/Steps.h"
#include "content/tool/catalogue/ProductTables.h"
#include "content/tool/catalogue/ProjectTables.h"
#include "content/tool/catalogue/Workshop.h"
#include "engine/assets/PackWriter.h"
#include "engine/pictures/Material.h"
#include "engine/pictures/Texture.h"
#include "engine/scenes/Prefab.h"

namespace content {

using engine::Lower;

namespace {

/// Every key that the application makes from a record of the catalogue.
void ExpectPacksOf(Build& build, const JsonControlProduct& tables) {
    // The English view name decides the folder. For the sku "Q-7", a view whose name contains
    // "Furniture" needs "product/qp/model/q-7", and one without it "material/q-7".
    for (const auto& [sku, product] : tables.dicProduct) {
        const std::string user = "product " + sku;
        const bool isFurniture = engine::Contains(product.view.viewNameEN, "Furniture");
        build.ExpectPack((isFurniture ? "product/qp/model/" : "material/") + Lower(sku), user);
        for (const std::string& key : product.ImageKeys()) build.ExpectPack(key, user);
    }
}

void ExpectPacksOf(Build& build, const JsonControlProject& tables) {
    const auto expect = [&](std::string_view kind, const std::string& sku, std::initializer_list<const char*> folders) {
        // The sku stands twice, as folder and as name: kind "house", sku "H-1" and folder "ui"
        // give "house/h-1/ui/h-1".
        for (const char* folder : folders)
            build.ExpectPack(fmt::format("{0}/{1}/{2}/{1}", kind, Lower(sku), folder), fmt::format("{} {}", kind, sku));
    };
    for (const auto& [sku, brand] : tables.dicJsonBrandProject) expect("brandproject", sku, {"icon"});
    for (const auto& [sku, project] : tables.dicJsonProject)
        expect("project", sku, {"icon", "view", "detail", "watermark"});
    for (const auto& [sku, house] : tables.dicJsonHouse) expect("house", sku, {"image", "ui"});
    for (const auto& [key, room] : tables.dicJsonRoom) {
        // Keeps what follows the first hyphen, so "H1-bath" gives "bath". A key without a hyphen
        // stays whole, because npos + 1 wraps round to 0.
        const std::string user = "room " + key, roomKey = key.substr(key.find('-') + 1);
        // Several settings may lead to the same scene; the set keeps one of each.
        std::set<std::string> scenes;
        // The two lists run in parallel, so roomStyles needs an entry for each entry of houseLink.
        for (std::size_t setting = 0; setting < room.houseLink.size(); ++setting) {
            const std::string link = Lower(engine::Replace(room.roomStyles[setting].roomStyleLink, " ", ""));
            // The style "empty" adds no folder: it gives "house/h1/room/bath", where "modern"
            // gives "house/h1/room/modern/bath".
            scenes.insert(fmt::format("house/{}/room{}/{}", Lower(room.houseLink[setting]),
                                      link == "empty" ? "" : "/" + link, roomKey));
        }
        for (const std::string& scene : scenes) build.ExpectPack(scene, user);
        for (const JsonHouseSetting& setting : room.masterHouse.houseSettings)
            build.ExpectPack(Lower(fmt::format("house/{}/roomstyle/{}/{}", room.masterHouse.houseSku,
                                               engine::Replace(setting.name, " ", ""), roomKey)),
                             user);
    }
    for (const auto& [sku, style] : tables.dicJsonRoomStyle)
        if (sku != "RS-0") build.ExpectPack("roomstyle/image/" + Lower(sku), "room style " + sku);
    for (const auto& [sku, inspiration] : tables.dicJsonInspiration)
        for (const std::string& key : inspiration.ImageKeys()) build.ExpectPack(key, "inspiration " + sku);
}

/// The line of that record, or else of the list that lacks it.
std::string PlaceOf(const std::string& sku, const Range& range, const Entry& houses) {
    // Articles are searched first, then each brand and the houses of its projects.
    for (const Article& article : range.articles)
        if (article.sku == sku) return article.entry.Where();
    for (const auto& [brandSku, brand] : houses["brands"].Pairs()) {
        if (brandSku == sku) return brand.Where();
        for (const auto& [projectSku, project] : brand["projects"].Pairs())
            if (const auto house = project["houses"].Find(sku)) return house->Where();
    }
    return houses["brands"].Where();
}

}  // namespace

std::string DateOf(const JsonZimbrel& catalogue, const engine::Path& file) {
    // The hash covers the whole record, updateDate included, so the caller must ask for the date
    // before it fills that field. Otherwise each new date would change the hash and call for yet
    // another date.
    const std::string hash = engine::ContentHash(engine::AsBytes(engine::Write(catalogue)));
    // A missing file reads as empty text. That holds no date, so the first run takes the present
    // time.
    const List<std::string> lines =
        engine::Split(engine::files::Exists(file) ? engine::files::ReadText(file) : "", "\n");
    const std::optional<engine::DateTime> last = engine::DateTime::Parse(lines[0], "yyyy-MM-dd HH:mm:ss");
    if (last && lines.size() > 1 && lines[1] == hash) return lines[0];
    // The extra second keeps dates rising even if the clock was set back: with 12:00:05 on file
    // and 12:00:03 on the clock, the new date is 12:00:06.
    const std::string date = (last ? std::max(engine::Now(), last->AddSeconds(1)) : engine::Now()).Format();
    engine::files::Write(file, date + "\n" + hash + "\n");
    return date;
}

void AddPicturePack(Build& build, const std::string& key, const Recipe& recipe, const Build::Maker& drawFile) {
    // The maker holds its own copies of the key and the drawing function, so it does not depend on
    // the caller's variables.
    build.AddPack(key, recipe, [key, drawFile] {
        const Shared<engine::Sprite> sprite = engine::Sprite::FromFile(drawFile());
        if (!sprite) throw std::runtime_error("its picture is damaged");
        // The sprite is named after the last part of the key: "house/h-1/ui/h-1" gives "h-1".
        sprite->name = key.substr(key.rfind('/') + 1);
        return engine::WritePack({sprite});
    });
}

void AddPicturePack(Build& build, const std::string& key, const KeptPicture& picture) {
    // The picture is copied into the maker but the build is only referred to, so the build must
    // outlive it.
    AddPicturePack(build, key, picture.recipe, [&build, picture] { return picture.File(build); });
}

Recipe RecipeOfModelPacks() {
    Model sample;
    sample.Add(std::make_shared<engine::Material>(), FormNamed("box", {1, 2, 3}));
    // The bytes of a small sample pack, a box with a default material, become part of the recipe.
    // A change to the stored form changes these bytes, and with them each recipe that includes
    // this one.
    return Recipe("model pack", 1).With(engine::AsText(engine::WritePack({engine::Prefab::Of(*sample.ToObject(""))})));
}

Shared<engine::TextAsset> TextAssetOf(std::string text) {
    auto asset = std::make_shared<engine::TextAsset>();
    asset->text = std::move(text);
    return asset;
}

void AddCatalogue(Build& build) {
    const auto workshop = std::make_shared<Workshop>(build.Source("catalogue"));
    const Entry houses = Entry::Load(build.Source("catalogue/houses.yaml"));
    const auto patch = std::make_shared<PatchSO>();
    // This is a reference into the patch, so filling the tables fills the asset that is written
    // below.
    JsonZimbrel& catalogue = patch->jsonZimbrel;
    catalogue.jsonControlProduct = MakeProductTables(workshop->range);
    catalogue.jsonControlProject = MakeProjectTables(houses);
    // Problems are reported one by one and do not stop the loop, so a single run shows them all.
    for (const auto& problems : {workshop->range.problems, CheckProductTables(catalogue.jsonControlProduct),
                                 CheckProjectTables(catalogue.jsonControlProject)})
        for (const std::string& problem : problems) build.Report(problem);
    for (const auto& [sku, what] : UnmetDemands(catalogue))
        build.Report(fmt::format("{}: {}: {}", PlaceOf(sku, workshop->range, houses), sku, what));
    catalogue.updateDate = DateOf(catalogue, build.Memory("date"));
    patch->name = "patch";
    // The patch is turned into bytes here, so later changes to the catalogue would not reach it.
    build.AddPack("patch", engine::WritePack({patch}));
    ExpectPacksOf(build, catalogue.jsonControlProduct);
    ExpectPacksOf(build, catalogue.jsonControlProject);

    AddProductPacks(build, workshop);
    AddFinishPacks(build, workshop);
    AddHousePacks(build, houses, catalogue.jsonControlProject, catalogue.updateDate);
    AddHousePictures(build, workshop, catalogue.jsonControlProject);
    AddPagePacks(build, *workshop);
}

}  // namespace content
