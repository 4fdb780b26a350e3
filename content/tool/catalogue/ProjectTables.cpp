#include "content/tool/catalogue/ProjectTables.h"

#include "content/tool/Entry.h"
#include "content/tool/catalogue/ProductTables.h"
#include "content/tool/scenes/ValueReader.h"

#include <algorithm>
#include <map>
#include <set>

namespace content {

namespace {

constexpr const char* unfurnished = "RS-0";

template <class Table> int NextNumber(const Table& table) { return int(table.Count()) + 1; }

/// The record that `key` names; fails at that place of the file where there is none.
template <class Table> const auto& Named(const Table& table, const Entry& key, std::string_view what) {
    if (!table.ContainsKey(key.Text())) key.Fail(fmt::format("there is no {} {}", what, key.Text()));
    return table[key.Text()];
}

/// Customers' designs are stored below it.
void CheckKey(const std::string& name, const Entry& where) {
    if (name.find_first_of(".$#[]/") != std::string::npos)
        where.Fail(fmt::format("\"{}\" is a key, too, which has none of . $ # [ ] /", name));
}

void CheckSku(const std::string& sku, int dashes, const Entry& where) {
    CheckKey(sku, where);
    if (sku != engine::Upper(sku) || std::ranges::count(sku, '-') != dashes)
        where.Fail(fmt::format("the SKU {} has to be in capitals, with {} \"-\"", sku, dashes == 0 ? "no" : "one"));
}

void CheckPlace(const Entry& at) {
    if (std::abs(at.Numbers(2)[0]) > 90) at.Fail("the latitude comes first, and is at most 90");
}

class ProjectReader {
public:
    explicit ProjectReader(Entry source) : source(std::move(source)) {}

    JsonControlProject Read() {
        for (const auto& [sku, zone] : source["zones"].Pairs()) AddZone(sku, zone);
        for (const auto& [sku, style] : source["styles"].Pairs()) AddStyle(sku, style);
        Named(tables.dicJsonRoomStyle, source["styles"].WithText(unfurnished), "style");
        for (const auto& [name, setting] : source["settings"].Pairs()) CheckKey(name, setting);
        for (const auto& [sku, brand] : source["brands"].Pairs()) AddBrand(sku, brand);
        for (const auto& [sku, inspiration] : source.Pairs("inspirations")) AddInspiration(sku, inspiration);
        return std::move(tables);
    }

private:
    void AddZone(const std::string& sku, const Entry& entry) {
        CheckPlace(entry["at"]);
        const std::vector<float> at = entry["at"].Numbers(2), zoom = entry["zoom"].Numbers(2);
        JsonZone zone;
        zone.zoneId = NextNumber(tables.dicJsonZone);
        zone.zoneSku = sku, zone.zoneName = entry["en"].Text(), zone.zoneNameTH = entry["th"].Text();
        zone.zoneZoom_phone = zoom[0], zone.zoneZoom_tablet = zoom[1];
        zone.location_phone = zone.location_tablet = {at[0], at[1]};
        tables.dicJsonZone.Add(sku, zone);
    }

    void AddStyle(const std::string& sku, const Entry& entry) {
        JsonRoomStyle style;
        style.roomStyleId = int(tables.dicJsonRoomStyle.Count());
        style.roomStyleSku = sku;
        style.roomStyleNameEN = entry["en"].Text(), style.roomStyleNameTH = entry["th"].Text();
        style.roomStyleLink = entry["link"].Text();
        const Words detail = entry["detail"].InWords();
        style.roomDetail = detail.en, style.roomDetailTH = detail.th;
        tables.dicJsonRoomStyle.Add(sku, style);
    }

    void AddBrand(const std::string& sku, const Entry& entry) {
        CheckSku(sku, 1, entry);
        if (entry.Has("icon")) CheckIcon(entry["icon"]);
        JsonBrandProject brand;
        brand.brandProjectId = NextNumber(tables.dicJsonBrandProject);
        brand.brandProjectSku = sku;
        brand.brandProjectNameEN = entry["en"].Text(), brand.brandProjectNameTH = entry["th"].Text();
        const Words motto = entry["concept"].InWords();
        brand.brandProjectConcept = motto.en, brand.brandProjectConceptTH = motto.th;
        tables.dicJsonBrandProject.Add(sku, brand);
        for (const auto& [projectSku, project] : entry["projects"].Pairs()) AddProject(projectSku, project, brand);
    }

    void AddProject(const std::string& sku, const Entry& entry, const JsonBrandProject& brand) {
        CheckSku(sku, 0, entry);
        CheckPlace(entry["at"]);
        if (tables.dicJsonProject.ContainsKey(sku)) entry.Fail(fmt::format("there is a project {} already", sku));
        JsonProject project;
        project.projectId = NextNumber(tables.dicJsonProject);
        project.projectSku = sku;
        project.projectNameEN = entry["en"].Text(), project.projectNameTH = entry["th"].Text();
        const Words motto = entry["concept"].InWords();
        project.projectConcept = motto.en, project.projectConceptTH = motto.th;
        project.projectPlaceID = entry.Text("place id", "sample-" + engine::Lower(sku));
        project.projectLineUrl = entry.Text("chat", "");
        if (!project.projectLineUrl.empty() && !project.projectLineUrl.starts_with("https://"))
            entry["chat"].Fail("a chat's address begins with https://");
        project.masterBrandProject = brand;
        project.dicBrandProject.Add(brand.brandProjectSku, brand.brandProjectNameEN);
        tables.dicJsonProject.Add(sku, project);
        File(tables.jsonBrandProjectStructure.dicProjectStructure, brand.brandProjectSku, sku);
        File(tables.jsonZoneStructure.dicProjectStructure, Named(tables.dicJsonZone, entry["zone"], "zone").zoneSku,
             sku);
        for (const auto& [houseSku, house] : entry["houses"].Pairs()) AddHouse(houseSku, house, project);
        if (entry["houses"].Pairs().empty()) entry["houses"].Fail(fmt::format("{} has no house", sku));
        entry.Allow({"en", "th", "concept", "zone", "at", "place id", "chat", "address", "information", "highlights",
                     "houses"});
    }

    List<JsonHouseSetting> SettingsOf(const Entry& house) const {
        List<JsonHouseSetting> settings;
        const std::vector<RoomOfHouse> rooms = RoomsOf(house);
        for (const Entry& name : house["settings"].Items()) {
            if (!source["settings"].Has(name.Text())) name.Fail("there is no setting " + name.Text());
            if (std::ranges::count(settings, name.Text(), &JsonHouseSetting::name) > 0)
                name.Fail(fmt::format("the setting {} stands here twice", name.Text()));
            JsonHouseSetting& setting = settings.emplace_back();
            setting.name = name.Text();
            const Entry entry = source["settings"][setting.name];
            setting.nameTH = entry["th"].Text();
            for (const auto& [room, style] : entry["styles"].Pairs()) {
                if (std::ranges::count(rooms, room, &RoomOfHouse::key) == 0)
                    name.Fail(fmt::format("{} furnishes a room {}, which this house lacks", setting.name, room));
                setting.dicRoomStyle.Add(room, Named(tables.dicJsonRoomStyle, style, "style"));
            }
            setting.amount_image = int(setting.dicRoomStyle.Count());
        }
        if (settings.empty()) house["settings"].Fail("a house needs a setting in which it is offered");
        return settings;
    }

    /// Here, where the slip stands: later it would be reported for the room's file, or not at all.
    static void CheckPresets(const Entry& house) {
        const std::vector<RoomOfHouse> rooms = RoomsOf(house);
        for (const auto& [room, preset] : house.Pairs("presets")) {
            if (std::ranges::count(rooms, room, &RoomOfHouse::key) == 0)
                preset.Fail(fmt::format("a preset for a room {}, which this house lacks", room));
            for (const auto& [surface, finish] : preset.Pairs())
                if (finish.Text().empty())
                    finish.Fail(fmt::format("the preset of {} leaves its {} unset", room, surface));
        }
    }

    static void CheckSidesAndFloors(const Entry& house) {
        for (const char* key : {"plan", "scene"})
            if (const std::string side = house.Text(key, "L"); side != "L" && side != "R")
                house[key].Fail(fmt::format("say L or R, not {}", side));
        int number = 0;  // the screens count them
        for (const auto& [floor, plan] : house["floors"].Pairs())
            if (floor != fmt::format("floor{}", ++number))
                plan.Fail(fmt::format("floors are floor1, floor2 and so on from the ground up, not {}", floor));
    }

    void AddHouse(const std::string& sku, const Entry& entry, const JsonProject& project) {
        CheckSku(sku, 0, entry);
        entry.Allow({"en", "th", "type", "bedrooms", "bathrooms", "parking", "area", "price", "detail", "plan", "scene",
                     "floors", "settings", "presets"});
        if (RoomsOf(entry).empty()) entry["floors"].Fail(fmt::format("{} has no room that can be entered", sku));
        if (tables.dicJsonHouse.ContainsKey(sku))
            entry.Fail(fmt::format("there is a house {} already: it needs an SKU of its own in each project", sku));
        CheckSidesAndFloors(entry);
        CheckPresets(entry);
        const std::string brandSku = project.masterBrandProject.brandProjectSku;
        const std::string projectKey = brandSku + "-" + project.projectSku;
        JsonHouse house;
        house.houseId = NextNumber(tables.dicJsonHouse);
        house.houseSku = sku;
        house.houseNameEN = entry["en"].Text(), house.houseNameTH = entry["th"].Text();
        house.houseDetail = entry["detail"].InWords().en;
        house.houseRoom = entry["bedrooms"].Whole();
        house.houseBathroom = entry["bathrooms"].Whole();
        house.houseParking = entry["parking"].Whole();
        house.houseSpace = float(entry["area"].Number());
        house.housePrice = float(entry["price"].Whole());
        house.houseType = entry["type"].Text();
        house.housePoint = "house";
        house.housePlan = entry.Text("plan", "L"), house.houseScene = entry.Text("scene", "L");
        house.houseSettings = SettingsOf(entry);
        house.masterBrandProject = project.masterBrandProject;
        house.masterProject = project;
        house.dicProject.Add(projectKey, project.projectNameEN);
        tables.dicJsonHouse.Add(sku, house);

        JsonTypeStructure& byType = tables.jsonTypeStructure;
        File(tables.jsonProjectStructure.dicHouseStructure, projectKey, sku);
        File(byType.jsonHouseTypeStructure.dicBrandProjectStructure, house.houseType, brandSku);
        File(byType.jsonBrandProjectStructure.dicProjectStructure, house.houseType + "-" + brandSku,
             project.projectSku);
        File(byType.jsonProjectStructure.dicHouseStructure, house.houseType + "-" + projectKey, sku);
        for (const RoomOfHouse& room : RoomsOf(entry)) {
            if (tables.dicJsonRoom.ContainsKey(JsonControlProject::RoomKey(sku, room.key)))
                entry["floors"][room.floor]["rooms"][room.file].Fail(
                    fmt::format("{} has a {} already: the second needs a file of another name", sku, room.key));
            AddRoom(room, house);
            File(tables.jsonHouseStructure.dicRoomStructure, projectKey + "-" + sku, room.key);
        }
    }

    void AddRoom(const RoomOfHouse& planned, const JsonHouse& house) {
        const std::string& key = planned.key;
        const Entry entry = source["rooms"][key];
        const std::string& link = firstHouseWith.try_emplace(planned.file, house.houseSku).first->second;
        JsonRoom room;
        room.roomId = NextNumber(tables.dicJsonRoom);
        room.roomNameEN = entry["en"].Text(), room.roomNameTH = entry["th"].Text();
        room.roomFloor = planned.floor;
        for (const JsonHouseSetting& setting : house.houseSettings) {
            room.houseLink.push_back(link);
            room.roomStyles.push_back(setting.dicRoomStyle.ContainsKey(key) ? setting.dicRoomStyle[key]
                                                                            : tables.dicJsonRoomStyle[unfurnished]);
        }
        room.masterBrandProject = house.masterBrandProject;
        room.masterProject = house.masterProject;
        room.masterHouse = house;
        tables.dicJsonRoom.Add(JsonControlProject::RoomKey(house.houseSku, key), room);
    }

    void AddInspiration(const std::string& sku, const Entry& entry) {
        const JsonRoomStyle& style = Named(tables.dicJsonRoomStyle, entry["style"], "style");
        const std::string roomKey = JsonControlProject::RoomKey(entry["house"].Text(), entry["room"].Text());
        if (!tables.dicJsonRoom.ContainsKey(roomKey)) entry.Fail("there is no room " + roomKey);
        JsonInspiration inspiration;
        inspiration.inspirationId = NextNumber(tables.dicJsonInspiration);
        inspiration.inspirationSku = sku;
        inspiration.amountImage = int(entry["cameras"].Items().size());
        JsonRoom& room = inspiration.masterRoom = tables.dicJsonRoom[roomKey];
        const bool isReady = std::ranges::count(room.roomStyles, style.roomStyleSku, &JsonRoomStyle::roomStyleSku) > 0;
        inspiration.isReadyDesign = isReady ? "Yes" : "No";
        room.roomStyles = {style};  // the screens show the first
        tables.dicJsonInspiration.Add(sku, inspiration);
        File(tables.dicReadyProjectStyleRoom_inspiration,
             fmt::format("{}-{}-{}-{}", isReady ? "yes" : "no", room.masterBrandProject.brandProjectSku,
                         style.roomStyleSku, engine::Lower(room.roomNameEN)),
             sku);
    }

    Entry source;
    JsonControlProject tables;
    std::map<std::string, std::string> firstHouseWith;  ///< by a room's file
};

}  // namespace

std::vector<RoomOfHouse> RoomsOf(const Entry& house) {
    std::vector<RoomOfHouse> rooms;
    for (const auto& [floor, entry] : house["floors"].Pairs())
        for (const auto& [file, place] : entry["rooms"].Pairs())
            rooms.push_back({engine::Split(file, "/").back(), file, floor});
    return rooms;
}

JsonControlProject MakeProjectTables(const Entry& houses) { return ProjectReader(houses).Read(); }

std::vector<std::string> CheckProjectTables(const JsonControlProject& tables) {
    std::vector<std::string> problems;
    const auto check = [&](std::string_view name, const DictionaryOfStringAndListString& index, const auto& leadsOn) {
        for (const auto& [key, items] : index)
            for (const std::string& item : items.list)
                if (!leadsOn(key, item))
                    problems.push_back(fmt::format("{}: \"{}\" under \"{}\" leads nowhere", name, item, key));
    };
    const auto in = [](const auto& table) {
        return [&table](const std::string&, const std::string& item) { return table.ContainsKey(item); };
    };
    // The screens go on from each entry by adding it to the key.
    const auto inAndBelow = [](const auto& table, const DictionaryOfStringAndListString& below) {
        return [&](const std::string& key, const std::string& item) {
            return table.ContainsKey(item) && below.ContainsKey(key + "-" + item);
        };
    };

    const JsonTypeStructure& byType = tables.jsonTypeStructure;
    const auto& houses = tables.jsonProjectStructure.dicHouseStructure;
    const auto& rooms = tables.jsonHouseStructure.dicRoomStructure;
    const auto& projectsOfType = byType.jsonBrandProjectStructure.dicProjectStructure;
    const auto& housesOfType = byType.jsonProjectStructure.dicHouseStructure;
    check("projects", tables.jsonBrandProjectStructure.dicProjectStructure, inAndBelow(tables.dicJsonProject, houses));
    check("houses", houses, inAndBelow(tables.dicJsonHouse, rooms));
    check("rooms", rooms, [&](const std::string& key, const std::string& room) {
        return tables.dicJsonRoom.ContainsKey(JsonControlProject::RoomKey(key.substr(key.rfind('-') + 1), room));
    });
    check("brand projects by type", byType.jsonHouseTypeStructure.dicBrandProjectStructure,
          inAndBelow(tables.dicJsonBrandProject, projectsOfType));
    check("projects by type", projectsOfType, inAndBelow(tables.dicJsonProject, housesOfType));
    check("houses by type", housesOfType, in(tables.dicJsonHouse));
    check("projects by zone", tables.jsonZoneStructure.dicProjectStructure, in(tables.dicJsonProject));
    check("inspirations", tables.dicReadyProjectStyleRoom_inspiration, in(tables.dicJsonInspiration));

    std::set<std::string> offered{unfurnished};
    for (const auto& [key, room] : tables.dicJsonRoom)
        for (const JsonRoomStyle& style : room.roomStyles) offered.insert(style.roomStyleSku);
    for (const auto& [sku, style] : tables.dicJsonRoomStyle)
        if (!offered.contains(sku)) problems.push_back(fmt::format("style {}: no house offers it", sku));
    for (const auto& [key, room] : tables.dicJsonRoom) {
        const std::size_t settings = room.masterHouse.houseSettings.size();
        if (room.houseLink.size() != settings || room.roomStyles.size() != settings)
            problems.push_back(fmt::format("room {}: it needs a link and a style for each setting of its house", key));
    }
    return problems;
}

}  // namespace content
