#include "services/map/MapService.h"

#include "services/map/SampleMap.h"
#include "services/storage/StorageService.h"

namespace services {

Intake MapService::Admit(const Request& request) {
    if (request.method != "GET") throw Refusal(405, "only GET");
    return {};
}

Response MapService::Answer(const Request& request) {
    constexpr std::string_view tiles = "/maps/tiles/";
    if (request.path.starts_with(tiles)) return Tile(request.path.substr(tiles.size()));
    if (request.path == "/maps/api/place/details/json") return Place(request.Option("place_id"));
    throw Refusal(404, "there is no such request");
}

Response MapService::Place(const std::string& id) {
    const auto place = objects.Open(std::string(StorageService::buckets[0]), "Places/" + id);
    if (!place) return Response::Json(R"({"html_attributions":[],"status":"NOT_FOUND"})", 404);
    return Response::Json(place->file->Read());
}

Response MapService::Tile(const std::string& name) {
    constexpr int finestLevel = 20;
    constexpr std::size_t mostKept = 1000;
    const engine::List<std::string> parts = engine::Split(engine::Replace(name, ".png", ""), "/");
    const auto number = [&](std::size_t place, int limit) {
        const int value = parts.size() == 4 ? engine::ParseInt(parts[place]).value_or(-1) : -1;
        if (value < 0 || value >= limit) throw Refusal(404, "there is no such tile");
        return value;
    };
    const int level = number(1, finestLevel + 1), x = number(2, 1 << level), y = number(3, 1 << level);

    std::unique_lock held(lock);
    if (!painted.contains(name)) {
        held.unlock();
        std::string png = PaintSampleTile(parts[0], level, x, y);
        held.lock();
        if (painted.size() >= mostKept) painted.clear();
        painted[name] = std::move(png);
    }
    return {200, "image/png", painted[name]};
}

}  // namespace services
