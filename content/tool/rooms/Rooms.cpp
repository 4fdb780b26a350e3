#include "content/tool/Build.h"
#include "content/tool/Steps.h"
#include "content/tool/catalogue/Packs.h"
#include "content/tool/catalogue/Workshop.h"
#include "content/tool/rooms/EditingRig.h"
#include "content/tool/rooms/FloorPlan.h"
#include "content/tool/rooms/Furnishing.h"
#include "content/tool/rooms/Garden.h"
#include "content/tool/rooms/SampleHouses.h"
#include "content/tool/rooms/SceneRig.h"
#include "core/helpers/FloorNumber.h"
#include "core/hub/RoomPackKeys.h"
#include "core/records/RoomAssets.h"
#include "earlier/screens/selection/HousePlanInfo.h"
#include "engine/assets/PackWriter.h"
#include "engine/pictures/MeshRenderer.h"
#include "engine/scenes/Prefab.h"
#include "engine/ui/Element.h"

#include <set>

namespace content {

using namespace engine;

namespace {

RoomShell Rigged(RoomShell shell) {
    // The room's classes tell the log of each step; only what went wrong is of interest here.
    List<std::string> errors;
    const LogDiversion quiet([&](LogLevel level, std::string_view line) {
        if (level == LogLevel::Error) errors.emplace_back(line);
    });
    RigEditing(shell);
    RigScene(shell);
    if (!errors.empty()) throw std::runtime_error(Join(errors, "; "));
    return shell;
}

/// Publishes a room's scene, and gives the pack of its camera poses.
Bytes AddScene(Build& build, const std::string& key, const RoomPlan& plan, const Shared<Workshop>& workshop) {
    // The plain room is quick to make, and holds all that the rigs do: whatever changes there changes the recipe.
    const RoomShell plain = Rigged(RoomShell(plan));
    const Garden garden(build.Source(""));
    const Recipe recipe = RecipeOf(plan, *workshop)
                              .With(garden.RecipeOf())
                              .With(RoomShell::furnishedBrightness)
                              .With(AsText(WritePack({SceneAsset::Of(*plain.scene)})));
    build.AddPack(key, recipe, [plan, workshop, garden, &build] {
        RoomShell shell(plan, [&](const std::string& name) { return workshop->MaterialOf(name); });
        shell.StoreLight();
        garden.Glaze(shell, build);
        return WritePack({SceneAsset::Of(*Rigged(std::move(shell)).scene)});
    });
    return WritePack({PosesOf(plain)});
}

/// The materials of the room's floors and walls as one house hands it over.
void AddPreset(Build& build, const std::string& key, const RoomPlan& plan, const Shared<Workshop>& workshop) {
    build.AddPack(key, RecipeOf(plan, *workshop).With(RecipeOfModelPacks()), [plan, workshop] {
        const RoomShell shell(plan, [&](const std::string& name) { return workshop->MaterialOf(name); });
        const auto preset = MakeShared<RoomMaterialInfoSO>();
        const auto take = [&](const RoomShell::Mesh& surface) {
            preset->jsonRoomMaterial.dicJsonRoomMaterialComponent.Add(surface->Owner().name,
                                                                      {surface->sharedMaterials});
        };
        for (const RoomShell::Wall& wall : shell.walls) take(wall.surface);
        for (const RoomShell::Floor& floor : shell.floors) take(floor.surface);
        return WritePack({preset});
    });
}

/// For the earlier screens and the staff's table, which know no settings: "Default", or the first where there is none.
int UsualSetting(const JsonHouse& house) {
    const auto& settings = house.houseSettings;
    const auto usual = std::ranges::find(settings, "default", [](const auto& setting) { return Lower(setting.name); });
    return usual == settings.end() ? 0 : int(usual - settings.begin());
}

/// The design that a room has in one of its house's settings, for the left-hand and the right-hand house.
void AddDefaults(Build& build, const JsonHouse& house, int setting, const StyledRoom& room, const Range& range,
                 JsonDefaultRoom& table) {
    const std::string name = Lower(house.houseSettings[setting].name);
    const bool isUsual = setting == UsualSetting(house);
    JsonDefaultRoomSide sides;
    for (const std::string mode : {"L", "R"}) {
        JsonDefaultValue design = Stored(room.plan, room.plan.designs[room.design], range, mode == "R");
        design.data_key = {.brandproject_key = house.masterBrandProject.brandProjectSku,
                           .project_key = house.masterProject.projectSku,
                           .house_key = house.houseSku,
                           .houseSetting_key = name,
                           .houseSetting_index = setting,
                           .house_mode_key = mode,
                           .room_key = room.plan.key};
        const auto addBelow = [&](const std::string& level) {
            build.AddNode(
                fmt::format("default/house_sku/{}/{}{}/{}/data", Lower(house.houseSku), level, room.plan.key, mode),
                Write(design));
        };
        if (isUsual) addBelow("");
        if (name != "default") addBelow(name + "/");
        sides.dicJsonDefaultRoomData.Add(mode, {design});
    }
    if (isUsual) table.dicJsonRoomSide.Set(room.plan.key, sides);
}

/// `poses` has an entry for each scene that is published already, by its key.
void AddRoom(Build& build, const SampleHouses& houses, const JsonHouse& house, const RoomOfHouse& planned,
             const Shared<Workshop>& workshop, std::map<std::string, Bytes>& poses, JsonDefaultRoom& defaults) {
    const std::string& key = planned.key;
    const JsonRoom& record = houses.tables.dicJsonRoom[JsonControlProject::RoomKey(house.houseSku, key)];
    const std::string sku = Lower(house.houseSku);
    std::set<std::string> presets;
    std::set<Bytes> cameras;
    const auto addScene = [&](const AppDataKey& chosen, const std::string& file) {
        const std::string scene = room_packs::Scene(chosen);
        if (!poses.contains(scene)) poses.emplace(scene, AddScene(build, scene, houses.PlanOf(file), workshop));
        cameras.insert(poses.at(scene));
    };
    for (int setting = 0; setting < house.houseSettings.Count(); ++setting) {
        const StyledRoom room = houses.RoomOf(house.houseSku, key, record.roomStyles[setting].roomStyleSku);
        const AppDataKey chosen{.houseLink_key = Lower(record.houseLink[setting]),
                                .room_key = key,
                                .roomLink_key = record.roomStyles[setting].roomStyleLink};
        const std::string preset = room_packs::Presets(sku, room_packs::Link(chosen), key);
        addScene(chosen, room.file);
        if (room.hasPreset && presets.insert(preset).second) AddPreset(build, preset, room.plan, workshop);
        AddDefaults(build, house, setting, room, workshop->range, defaults);
    }
    // The earlier screens know no variants either.
    addScene({.houseLink_key = Lower(record.houseLink.front()), .room_key = key}, planned.file);
    // They take the place of a scene's own in all settings, so where those differ each keeps its own.
    if (cameras.size() == 1) build.AddPack(fmt::format("house/{}/camera/{}", sku, key), *cameras.begin());
}

void AddGardens(Build& build, const std::set<int>& floors) {
    const Garden garden(build.Source(""));
    for (const int floor : floors) {
        const int storey = std::max(floor, 1) - 1;
        const Recipe view = Recipe("backdrop", 3).With(garden.RecipeOf()).With(storey);
        build.AddPack(fmt::format("bg/environment/floor{}", floor), view.With(RecipeOfModelPacks()),
                      [=, &build] { return WritePack({Prefab::Of(*garden.Backdrop(build, storey))}); });
    }
}

void AddFloorPlans(Build& build, const Shared<SampleHouses>& houses, const JsonHouse& house,
                   const Shared<Workshop>& workshop) {
    const std::string sku = house.houseSku;
    build.AddPack(fmt::format("house/{0}/ui/{0}", Lower(sku)), RecipeOfFloorPlans(*houses, sku, workshop->range),
                  [=] { return WritePack({DrawFloorPlans(*houses, sku, workshop->range)}); });

    // The earlier screens offer the two sides by the ground floor.
    build.AddPack(fmt::format("house/{0}/plan/{0}", Lower(sku)),
                  RecipeOfFloorPlans(*houses, sku, workshop->range).With("sides"), [=] {
                      const auto floors = DrawFloorPlans(*houses, sku, workshop->range);
                      const JsonPanelFloor& ground = floors->dicPanelFloor["floor1"];
                      engine::Element plan("Plan");
                      plan.SetPlace(engine::Placement::Filling());
                      const auto info = plan.Add<HousePlanInfo>();
                      info->image_bg = ground.image, info->image_mirrored = ground.image_mirrored;
                      info->image_th = ground.image_th, info->image_mirrored_th = ground.image_mirrored_th;
                      return WritePack({Prefab::Of(plan)});
                  });
}

}  // namespace

void AddRooms(Build& build) {
    const auto workshop = MakeShared<Workshop>(build.Source("catalogue"));
    const auto houses = MakeShared<SampleHouses>(build.Source(""));
    std::map<std::string, Bytes> poses;
    const auto defaults = MakeShared<JsonDefaultSO>();
    std::set<int> floors{1, 2};  // also for rooms that an older catalogue has there
    for (const auto& [sku, house] : houses->tables.dicJsonHouse) {
        JsonDefaultRoom ofHouse;
        for (const RoomOfHouse& room : RoomsOf(houses->EntryOf(sku))) {
            floors.insert(FindFloorNumber(room.floor).value_or(1));
            try {
                AddRoom(build, *houses, house, room, workshop, poses, ofHouse);
            } catch (const Mistake& mistake) {
                build.Report(mistake.what());
            } catch (const std::exception& error) {
                build.Report(fmt::format("rooms/{}.yaml: {}", room.file, error.what()));
            }
        }
        defaults->jsonDefaultHouse.dicJsonDefaultRoom.Add(Lower(sku), std::move(ofHouse));
        AddFloorPlans(build, houses, house, workshop);
    }
    build.AddPack("default/rooms", WritePack({defaults}));
    AddGardens(build, floors);
}

}  // namespace content
