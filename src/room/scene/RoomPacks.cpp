#include "room/scene/RoomPacks.h"

#include "core/hub/RoomPackKeys.h"
#include "core/hub/RoomSceneHost.h"
#include "core/state/AppState.h"
#include "delivery/AssetStore.h"
#include "engine/net/Database.h"

bool IsPackListed(const std::string& key) {
    return RoomSceneHost::Active()->State().jsonControlAsset->Lists(engine::Lower(key));
}

/// Each of the house's settings may have scenes of its own.
AppDataKey WithPresentScenes(AppDataKey room) {
    const auto& rooms = RoomSceneHost::Active()->State().Projects().dicJsonRoom;
    const JsonRoom* record = rooms.Find(JsonControlProject::RoomKey(room.house_key, room.room_key));
    if (!record || record->houseLink.Contains(engine::Upper(room.houseLink_key))) return room;
    const auto isHers = [key = engine::Lower(room.houseSetting_key)](const JsonHouseSetting& setting) {
        return engine::Lower(setting.name) == key;
    };
    const auto& settings = record->masterHouse.houseSettings;
    const auto place = std::ranges::find_if(settings, isHers) - settings.begin();
    if (place < record->houseLink.Count()) room.houseLink_key = engine::Lower(record->houseLink[place]);
    else if (!record->houseLink.empty() && !IsPackListed(room_packs::Scene(room)))
        room.houseLink_key = engine::Lower(record->houseLink.front());
    return room;
}

Task<Shared<engine::Pack>> OpenListedPack(std::string key) {
    if (!IsPackListed(key)) throw engine::Failure(engine::Trouble::Missing, "No Asset Key : " + key);
    const Ref<AssetStore> store = &RoomSceneHost::Active()->Store();
    const Shared<engine::Pack> pack = co_await store->GetAssetLocal(store->PathOf(engine::Lower(key)));
    if (!pack) throw std::runtime_error("The pack " + key + " cannot be read");
    co_return pack;
}

static Task<> Fetch(std::string key) try { co_await OpenListedPack(key); } catch (const std::exception& error) {
    const engine::Trouble trouble = engine::TroubleOf(error);
    // A filter may dislike one pack and let all else through.
    const bool isBarred = trouble == engine::Trouble::Impostor && engine::IsDatabaseReachable();
    if ((IsSilence(trouble) && !isBarred) || trouble == engine::Trouble::DiskFull) throw;
    LogError("The room has to do without {}: {}", key, error.what());
}

Task<> FetchLacking(std::set<std::string> keys) {
    const auto& listed = RoomSceneHost::Active()->State().jsonControlAsset->dicAssetDownload;
    std::vector<Task<>> packs;
    for (const std::string& key : keys)
        if (listed.ContainsKey(engine::Lower(key))) packs.push_back(Fetch(key));
    co_await engine::All(std::move(packs));
}
