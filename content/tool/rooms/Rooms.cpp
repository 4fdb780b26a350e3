#include "content/tool/Build.h"
#include "content/tool/Steps.h"
#include "content/tool/catalogue/Packs.h"
#include "content/tool/catalogue/ProjectTables.h"
#include "content/tool/catalogue/Workshop.h"
#include "content/tool/rooms/EditingRig.h"
#include "content/tool/rooms/FloorPlan.h"
#include "content/tool/rooms/Furnishing.h"
#include "content/tool/rooms/Garden.h"
#include "content/tool/rooms/SceneRig.h"
#include "core/records/RoomAssets.h"
#include "engine/assets/PackWriter.h"
#include "engine/scenes/Prefab.h"

namespace content {

using namespace engine;

namespace {

constexpr int storeys = 2;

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
Bytes AddScene(Build& build, const std::string& link, const RoomPlan& plan, const Shared<Workshop>& workshop) {
    // The plain room is quick to make, and holds all that the rigs do: whatever changes there changes the recipe.
    const RoomShell plain = Rigged(RoomShell(plan));
    const Recipe recipe = RecipeOf(plan, *workshop)
                              .With(RoomShell::furnishedBrightness)
                              .With(AsText(WritePack({SceneAsset::Of(*plain.scene)})));
    build.AddPack(fmt::format("house/{}/room/{}", link, plan.key), recipe, [plan, workshop] {
        RoomShell shell(plan, [&](const std::string& name) { return workshop->MaterialOf(name); });
        shell.StoreLight();
        return WritePack({SceneAsset::Of(*Rigged(std::move(shell)).scene)});
    });
    return WritePack({PosesOf(plain)});
}

/// The design that a room has in each of its house's settings, for the left-hand and the right-hand house.
void AddDefaults(Build& build, const JsonHouse& house, const RoomPlan& plan, const Range& range) {
    for (int index = 0; index < house.houseSettings.Count(); ++index) {
        const JsonHouseSetting& setting = house.houseSettings[index];
        const JsonRoomStyle* style = setting.dicRoomStyle.Find(plan.key);
        const Design* styled = style ? plan.designs.Find(style->roomStyleNameEN) : nullptr;
        if (style && !styled) throw std::invalid_argument("there is no design " + style->roomStyleNameEN);
        const std::string name = Lower(setting.name), level = name == "default" ? "" : name + "/";
        for (const std::string mode : {"L", "R"}) {
            JsonDefaultValue design =
                Stored(plan, styled ? *styled : (*plan.designs.begin()).value, range, mode == "R");
            design.data_key = {.brandproject_key = house.masterBrandProject.brandProjectSku,
                               .project_key = house.masterProject.projectSku,
                               .house_key = house.houseSku,
                               .houseSetting_key = name,
                               .houseSetting_index = index,
                               .house_mode_key = mode,
                               .room_key = plan.key};
            build.AddNode(
                fmt::format("default/house_sku/{}/{}{}/{}/data", Lower(house.houseSku), level, plan.key, mode),
                Write(design));
        }
    }
}

void AddGardens(Build& build, const Shared<Workshop>& workshop) {
    const Garden garden(build.Source(""));
    for (int storey = 0; storey < storeys; ++storey) {
        const Recipe view = garden.RecipeOf(*workshop).With(storey);
        build.AddPack(fmt::format("bg/environment/floor{}", storey + 1), view.With(RecipeOfModelPacks()),
                      [=, &build] { return WritePack({Prefab::Of(*garden.Backdrop(build, *workshop, storey))}); });
    }
}

void AddFloorPlans(Build& build, const JsonHouse& house, const std::vector<PlannedRoom>& rooms) {
    const bool isMirrored = house.housePlan == "R";
    Recipe recipe = Recipe("floor plans", 3).With(isMirrored);
    for (const PlannedRoom& room : rooms) recipe = recipe.With(room.name).With(room.floor).With(Write(room.plan));
    build.AddPack(fmt::format("house/{0}/ui/{0}", Lower(house.houseSku)), recipe,
                  [=] { return WritePack({DrawFloorPlans(rooms, isMirrored)}); });
}

}  // namespace

void AddRooms(Build& build) {
    const auto workshop = MakeShared<Workshop>(build.Source("catalogue"));
    const Entry houses = Entry::Load(build.Source("catalogue/houses.yaml"));
    const JsonControlProject tables = MakeProjectTables(houses);

    std::vector<PlannedRoom> rooms;
    for (const auto& [key, entry] : houses["rooms"].Pairs()) {
        const RoomPlan plan = RoomPlan::Read(build.Source(""), key);
        rooms.push_back({entry["en"].Text(), entry["floor"].Text(), plan});
        try {
            const Bytes poses = AddScene(build, Lower(houses["scenes"].Text()), plan, workshop);
            for (const auto& [sku, house] : tables.dicJsonHouse) {
                build.AddPack(fmt::format("house/{}/camera/{}", Lower(sku), key), poses);
                AddDefaults(build, house, plan, workshop->range);
            }
        } catch (const std::exception& error) {
            build.Report(fmt::format("rooms/{}.yaml: {}", key, error.what()));
        }
    }
    for (const auto& [sku, house] : tables.dicJsonHouse) AddFloorPlans(build, house, rooms);
    AddGardens(build, workshop);
}

}  // namespace content
