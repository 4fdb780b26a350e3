#include "content/tool/rooms/SampleHouses.h"

#include "core/hub/RoomPackKeys.h"

namespace content {

using namespace engine;

SampleHouses::SampleHouses(Path folder)
    : source(Entry::Load(folder / "catalogue/houses.yaml")),
      tables(MakeProjectTables(source)),
      content(std::move(folder)) {}

Entry SampleHouses::EntryOf(const std::string& house) const {
    const JsonHouse* record = tables.dicJsonHouse.Find(house);
    if (!record) throw std::invalid_argument("there is no house " + house);
    const Entry brand = source["brands"][record->masterBrandProject.brandProjectSku];
    return brand["projects"][record->masterProject.projectSku]["houses"][house];
}

const RoomPlan& SampleHouses::PlanOf(const std::string& file) const {
    if (!plans.contains(file)) plans.emplace(file, RoomPlan::Read(content, file));
    return plans.at(file);
}

StyledRoom SampleHouses::RoomOf(const std::string& house, const std::string& room, const std::string& style) const {
    const Entry entry = EntryOf(house), styled = source["styles"][style];
    const std::vector<RoomOfHouse> rooms = RoomsOf(entry);
    const auto planned = std::ranges::find(rooms, room, &RoomOfHouse::key);
    if (planned == rooms.end()) throw std::invalid_argument(fmt::format("{} has no room {}", house, room));

    StyledRoom result;
    result.file = planned->file + Replace(room_packs::Link({.roomLink_key = styled["link"].Text()}), "/", "-");
    RoomPlan& plan = result.plan = PlanOf(result.file);
    result.design = styled.Has("room") ? styled["en"].Text() : (*plan.designs.begin()).key;
    if (!plan.designs.ContainsKey(result.design))
        throw std::invalid_argument(fmt::format("{} has no design {}", result.file, result.design));

    result.hasPreset = entry.Has("presets") && entry["presets"].Has(room);
    if (result.hasPreset) {
        const Entry preset = entry["presets"][room];
        preset.Allow({"floor", "walls"});
        plan.floor = preset.Text("floor", plan.floor);
        plan.walls = preset.Text("walls", plan.walls);
    }
    const std::string name = (result.hasPreset ? house + "-" : "") + result.file + "-" + result.design;
    result.name = Replace(Replace(Lower(name), " ", "-"), "/", "-");
    return result;
}

}  // namespace content
