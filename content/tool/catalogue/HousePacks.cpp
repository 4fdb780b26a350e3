#include "content/tool/catalogue/Exterior.h"
#include "content/tool/catalogue/Packs.h"
#include "content/tool/catalogue/Sketch.h"
#include "core/helpers/Baht.h"
#include "core/helpers/HelpTool.h"
#include "core/records/PageAssets.h"
#include "core/records/System.h"
#include "engine/assets/PackWriter.h"

namespace content {

using engine::Color;
using engine::Lower;

namespace {

constexpr int logosVersion = 1;

std::string KeyOf(std::string_view kind, const std::string& sku, std::string_view folder) {
    return fmt::format("{0}/{1}/{2}/{1}", kind, Lower(sku), folder);
}

/// The brand's sign above its name, and below that the rest of a project's name.
void AddLogo(Build& build, const std::string& key, const Entry& brand, const std::string& name, const glm::vec3& ink) {
    const std::string icon = brand["icon"].Text(), brandName = brand["en"].Text();
    const std::string below = engine::Trim(engine::Replace(name, brandName, ""));
    const Recipe recipe =
        Recipe("logo", logosVersion).With(icon).With(brandName).With(below).With(ink.r).With(ink.g).With(ink.b);
    const auto draw = [=] {
        constexpr float width = 640, sign = 168;
        const Color colour{ink.r, ink.g, ink.b, 1};
        const float top = below.empty() ? 56 : 28;
        Sketch sketch(int(width), 400);
        sketch.Icon(icon, (width - sign) / 2, top, sign, colour);
        sketch.Write(engine::Upper(brandName), 0, top + 188, width,
                     {.size = 62, .weight = 600, .colour = colour, .spacing = 9});
        sketch.Write(below, 0, top + 276, width, {.size = 46, .colour = colour, .spacing = 4});
        return sketch.Pixels().ToPng();
    };
    AddPicturePack(build, key, recipe, [&build, recipe, draw] { return build.Cached(recipe, draw); });
}

void AddProjectPage(Build& build, const std::string& sku, const Entry& project, const JsonControlProject& tables) {
    std::vector<std::string> houses, houses_th, prices, prices_th;
    for (const auto& [houseSku, entry] : project["houses"].Pairs()) {
        const JsonHouse& house = tables.dicJsonHouse[houseSku];
        const Words detail = entry["detail"].InWords();
        const auto count = [](int rooms, const char* what) {
            return fmt::format("{} {}{}", rooms, what, rooms == 1 ? "" : "s");
        };
        houses.push_back(fmt::format(
            "{}: {}, {:g} m², {}, {}\n{}", house.houseNameEN, HelpTool::PrintNameHouseType(house.houseType),
            house.houseSpace, count(house.houseRoom, "bedroom"), count(house.houseBathroom, "bathroom"), detail.en));
        houses_th.push_back(fmt::format("{}: {:g} ตร.ม. {} ห้องนอน {} ห้องน้ำ\n{}", house.houseNameTH, house.houseSpace,
                                        house.houseRoom, house.houseBathroom, detail.th));
        const Words price = house.housePrice > 0 ? Words{"from " + Baht(house.housePrice).en,
                                                         fmt::format("เริ่มต้น {:g} ล้านบาท", house.housePrice / 1e6)}
                                                 : Words{"price on request", "สอบถามราคา"};
        prices.push_back(fmt::format("{}: {}", house.houseNameEN, price.en));
        prices_th.push_back(fmt::format("{}: {}", house.houseNameTH, price.th));
    }
    const Words information = project["information"].InWords(), highlights = project["highlights"].InWords();
    const auto page = std::make_shared<ProjectDetailSO>();
    page->jsonProjectDetail = {TextAssetOf(information.en),
                               TextAssetOf(engine::Join(houses, "\n\n")),
                               TextAssetOf(engine::Join(prices, "\n")),
                               TextAssetOf(highlights.en),
                               TextAssetOf(information.th),
                               TextAssetOf(engine::Join(houses_th, "\n\n")),
                               TextAssetOf(engine::Join(prices_th, "\n")),
                               TextAssetOf(highlights.th)};
    build.AddPack(KeyOf("project", sku, "detail"), engine::WritePack({page}));
}

JsonPlaceDetails PlaceOf(const Entry& entry, const JsonProject& project) {
    const std::vector<Entry> at = entry["at"].Items();
    JsonPlaceDetails place;
    place.status = "OK";
    place.result.name = project.projectNameEN;
    place.result.place_id = project.projectPlaceID;
    place.result.formatted_address = entry["address"].Text();
    place.result.geometry.location = {at[0].Number(), at[1].Number()};
    return place;
}

JsonRecommend CardOf(const Entry& entry, const JsonControlProject& tables) {
    const std::string house = entry["house"].Text(), roomKey = entry["room"].Text();
    const JsonRoom* room = tables.dicJsonRoom.Find(JsonControlProject::RoomKey(house, roomKey));
    if (!room) entry.Fail(fmt::format("there is no room {} in a house {}", roomKey, house));
    JsonRecommend card;
    AppDataKey& keys = card.cardInfo.data_key;
    keys.brandproject_key = Lower(room->masterBrandProject.brandProjectSku);
    keys.project_key = Lower(room->masterProject.projectSku);
    keys.house_key = Lower(house);
    keys.houseLink_key = Lower(room->houseLink.front());
    keys.houseSetting_key = Lower(room->masterHouse.houseSettings.front().name);
    keys.house_mode_key = "L";
    keys.house_floor_key = room->roomFloor;
    keys.room_key = roomKey;
    keys.roomLink_key = room->roomStyles.front().roomStyleLink;
    return card;
}

void AddSystemNodes(Build& build, const Entry& houses, const JsonControlProject& tables) {
    JsonSystemApp app;
    app.status = "Open";
    app.isPostEvent = true;
    build.AddNode("system/controller/app", engine::Write(app));

    JsonAllRecommend recommended;
    for (const Entry& entry : houses["recommended"].Items()) recommended.data.push_back(CardOf(entry, tables));
    recommended.total = int(recommended.data.size());
    build.AddNode("system/recommend", engine::Write(recommended));

    JsonAllTrendFirebase trend;
    for (const auto& [house, visits] : houses["trending"].Pairs()) {
        if (!tables.dicJsonHouse.ContainsKey(house)) visits.Fail("there is no house " + house);
        trend.dicTrending.Add(Lower(house), visits.Text());
    }
    build.AddNode("system/trend", engine::Write(trend));
}

}  // namespace

KeptPicture PictureOfHouse(const Build& build, const Shared<Workshop>& workshop, const std::string& sku,
                           float distance) {
    const Exterior exterior(Entry::Load(build.Source("catalogue/exteriors.yaml")), sku);
    return {fmt::format("houses/{}{}.jpg", Lower(sku), distance > 1 ? "-street" : ""),
            exterior.RecipeOf(*workshop).With(distance),
            [=] { return exterior.Photograph(*workshop, distance).ToJpeg(84); }};
}

void AddHousePictures(Build& build, const Shared<Workshop>& workshop, const JsonControlProject& tables) {
    constexpr float fromDownTheStreet = 1.35f;
    std::set<std::string> projects, types;  // each is shown by its first house
    for (const auto& [sku, house] : tables.dicJsonHouse) {
        const KeptPicture picture = PictureOfHouse(build, workshop, sku);
        AddPicturePack(build, KeyOf("house", sku, "image"), picture);
        if (types.empty()) AddSlidePack(build, "choose", picture);
        if (const std::string type = Lower(house.houseType); types.insert(type).second)
            AddPicturePack(build, "housetype/icon/" + type, picture);
        if (const std::string& project = house.masterProject.projectSku; projects.insert(project).second)
            AddPicturePack(build, KeyOf("project", project, "view"),
                           PictureOfHouse(build, workshop, sku, fromDownTheStreet));
    }
}

void AddHousePacks(Build& build, const Entry& houses, const JsonControlProject& tables, const std::string& date) {
    const auto map = std::make_shared<MapSO>();
    map->updateDate = date;
    std::set<std::string> places;  // two projects may be phases on one site
    for (const auto& [brandSku, brand] : houses["brands"].Pairs()) {
        const glm::vec3 ink = brand["colour"].Colour(), white(1);
        AddLogo(build, KeyOf("brandproject", brandSku, "icon"), brand, brand["en"].Text(), ink);
        for (const auto& [sku, project] : brand["projects"].Pairs()) {
            AddLogo(build, KeyOf("project", sku, "icon"), brand, project["en"].Text(), ink);
            AddLogo(build, KeyOf("project", sku, "watermark"), brand, project["en"].Text(), white);
            AddProjectPage(build, sku, project, tables);
            const JsonPlaceDetails place = PlaceOf(project, tables.dicJsonProject[sku]);
            map->dicJsonPlaceDetails.Add(sku, place);
            const std::string answer = engine::Write(place);  // of the local services, when they are asked for it
            if (!place.result.place_id.empty() && places.insert(place.result.place_id).second)
                build.AddFile("seed/zimbrel/Places/" + place.result.place_id, {answer.begin(), answer.end()});
        }
    }
    build.AddPack("map/mapso", engine::WritePack({map}));
    AddSystemNodes(build, houses, tables);
}

}  // namespace content
