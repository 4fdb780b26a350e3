// HelpTool: the keys and paths that several parts of the application must spell alike.
#include "core/helpers/HelpTool.h"
#include "core/records/Collections.h"
#include "core/records/Selection.h"
#include "engine/net/Node.h"

using engine::Contains, engine::Lower, engine::Replace;

/// Below a user, in the database and in object storage alike.
static std::string RoomPath(const AppDataKey& key) {
    // The order of these six segments is a contract: DicManifestKeyToCardKey picks them out again
    // by position. Only the setting is put in lower case; the other five go in as they are.
    return fmt::format("{}/{}/{}/{}/{}/{}", Lower(key.houseSetting_key), key.brandproject_key, key.project_key,
                       key.house_key, key.room_key, key.house_mode_key);
}

std::string HelpTool::NewKey() {
    // One generator serves the whole program: it is made at the first call and then kept, so that
    // successive keys come from the same state.
    static engine::PushKeys keys;
    return keys.Next();
}

// Holds the same six values as RoomPath in another order: the setting comes fourth, and the mode
// stands before the room. DicManifestKeyToCardKey must build exactly this order, or its result no
// longer matches.
std::string HelpTool::GetCardKey(const AppDataKey& key) {
    return fmt::format("{}-{}-{}-{}-{}-{}", key.brandproject_key, key.project_key, key.house_key,
                       Lower(key.houseSetting_key), key.house_mode_key, key.room_key);
}

std::string HelpTool::GetSaveRefKey(const AppDataKey& key) {
    // The blanks go out of the finished key, so the setting "Show Unit 2" ends up as "showunit2".
    // The other keys built on RoomPath keep their blanks.
    return Replace(fmt::format("user/{}/save/{}", key.user_key, RoomPath(key)), " ", "");
}

std::string HelpTool::GetRecontinueKey(const AppDataKey& key, std::string_view applicationType) {
    return fmt::format("{}/user/{}/data/{}/recontinue", applicationType, key.user_key, RoomPath(key));
}

std::string HelpTool::GetSavedKey(const AppDataKey& key, std::string_view applicationType) {
    return fmt::format("{}/user/{}/data/{}/data", applicationType, key.user_key, RoomPath(key));
}

std::string HelpTool::GetDefaultKey(const AppDataKey& key, std::string_view applicationType) {
    // The default setting has no segment of its own. House H, room R and mode M give "H/R/M" under
    // it, but "H/show unit/R/M" for the setting "Show Unit".
    const std::string setting = Lower(key.houseSetting_key);
    return fmt::format("{}/default/house_sku/{}/{}{}/{}/data", applicationType, key.house_key,
                       setting == "default" ? "" : setting + "/", key.room_key, key.house_mode_key);
}

std::string HelpTool::GetSaveAsKey(const AppDataKey& key, std::string_view applicationType) {
    // The card key goes in as a single last segment, joined by dashes, where the other keys of a
    // user spread the same values over a path.
    return fmt::format("{}/user/{}/save/saveas/{}", applicationType, key.user_key, GetCardKey(key));
}

std::string HelpTool::DicManifestKeyToCardKey(std::string_view fileKey) {
    const auto parts = engine::Split(fileKey, "/");
    // Nine parts are what GetSaveRefKey yields: "user", the user's key, "save" and the six of
    // RoomPath at 3 to 8. Parts after the ninth are ignored.
    if (parts.size() < 9) throw std::invalid_argument(fmt::format("{} is no file of a saved design", fileKey));

    // The file's key has lost its blanks; these two settings get theirs back.
    std::string setting = parts[3];
    if (setting == "showunit") setting = "show unit";
    if (setting == "showunit2") setting = "show unit 2";
    // Puts the parts into the order of GetCardKey, with mode before room:
    // "user/u/save/showunit/b/p/h/r/m" becomes "b-p-h-show unit-m-r".
    return fmt::format("{}-{}-{}-{}-{}-{}", parts[4], parts[5], parts[6], setting, parts[8], parts[7]);
}

// The quality mark is matched together with its extension, so that the letters LQ elsewhere in a
// key stay as they are.
std::string HelpTool::ConvertLQToAssetKeyHQ(std::string_view fileKey) { return Replace(fileKey, "LQ.jpg", "HQ.jpg"); }
std::string HelpTool::ConvertHQToAssetKeyLQ(std::string_view fileKey) { return Replace(fileKey, "HQ.jpg", "LQ.jpg"); }
std::string HelpTool::ConvertHQToAssetKeySQ(std::string_view fileKey) { return Replace(fileKey, "HQ.jpg", "SQ.jpg"); }

std::string HelpTool::CheckTypeMesh(std::string_view object_key) {
    const std::string key = Lower(object_key);
    // The first match wins, so a key that names both a wall and a floor counts as a wall. The long
    // name for ceilings is the one that CheckTypeKey looks for; "other" gets an empty string
    // there.
    if (Contains(key, "wall")) return "wall";
    if (Contains(key, "floor")) return "floor";
    return Contains(key, "ceil") ? "ceilanddeadarea" : "other";
}

std::string HelpTool::CheckTypeKey(std::string_view object_type) {
    const std::string type = Lower(object_type);
    if (Contains(type, "wall")) return "w";
    if (Contains(type, "floor")) return "f";
    if (Contains(type, "ceilanddeadarea")) return "w";  // they take the walls' materials
    return Contains(type, "curtain") ? "c" : "";
}

Shared<JsonTaskCollection> HelpTool::GetCollectionByViewKey(const JsonTaskCollection& collection,
                                                            std::string_view view_key) {
    // Starts from a copy, so that whatever else the collection carries is kept, and then replaces
    // only its entries. The loop has to read the original, because the copy's entries have just
    // been emptied.
    auto reduced = MakeShared<JsonTaskCollection>(collection);
    auto& entries = reduced->jsonCollection.dicJsonCollectionData;
    entries = {};
    for (const auto [key, entry] : collection.jsonCollection.dicJsonCollectionData)
        if (entry.view_key == view_key) entries.Add(key, entry);
    return reduced;
}
