#include "delivery/FirebaseSaveAsManagement.h"

#include "core/helpers/HelpTool.h"
#include "core/records/AppInformation.h"
#include "core/state/DataManagement.h"
#include "delivery/SaveFolder.h"

using engine::Snapshot;

namespace Zimbrel_Zaduv {

static const engine::Known<FirebaseSaveAsManagement> known;

namespace {

void ClearUpdated(JsonCardInfo& card, const std::string& saveKey, const std::string& pictureKey) {
    JsonTaskSaveAs* design = card.jsonDicTaskSaveAs.dicJsonTaskSaveAs.Find(saveKey);
    JsonAssetManifest* picture = design ? design->jsonSaveAs.dicAssetManifest.Find(pictureKey) : nullptr;
    if (picture) picture->isUpdated = false;
}

}  // namespace

void FirebaseSaveAsManagement::Clear() {
    dicFirebaseSaveAsJsonValue = {};
    dicAssetManifestKey = {};
    dicFirebaseAssetManifest = {};
    dicFirebaseDownload = {};
    watched = {};
}

void FirebaseSaveAsManagement::SetUser() {
    BeginSignIn();
    if (productController) productController->Setup();
}

Task<JsonCardInfo> FirebaseSaveAsManagement::GetFirebaseSaveAsJsonValue(AppDataKey appDataKey) {
    const std::string path = HelpTool::GetSaveAsKey(appDataKey, appInfo->applicationType);
    if (!dicFirebaseSaveAsJsonValue.ContainsKey(path)) {
        Watch(path.substr(0, path.rfind('/')));
        const int signIn = SignIn();
        const Snapshot node = co_await reference.Child(path).Get();
        if (signIn != SignIn())
            throw std::runtime_error("the saved designs were looked up for a user who has signed out");
        // What the listener has reported meanwhile is newer.
        if (!dicFirebaseSaveAsJsonValue.ContainsKey(path))
            dicFirebaseSaveAsJsonValue.Add(path, node.Exists() ? std::optional(node.As<JsonCardInfo>()) : std::nullopt);
    }
    co_return dicFirebaseSaveAsJsonValue[path].value_or(JsonCardInfo());
}

/// A card is written whole: one that is not followed loses the designs added since, or brings deleted ones back.
void FirebaseSaveAsManagement::Watch(const std::string& cards) {
    if (watched.ContainsKey(cards)) return;
    const auto take = [this, cards](const Snapshot& child) { HandleChildChanged(cards, child); };
    const auto drop = [this, cards](const Snapshot& child) { HandleChildRemoved(cards, child); };
    Listen(reference.Child(cards), {.added = take, .changed = take, .removed = drop});
    watched.Add(cards);
}

void FirebaseSaveAsManagement::HandleChildChanged(const std::string& cards, const Snapshot& child) {
    Log("{} has Changed!!", child.Key());
    const std::string path = cards + "/" + child.Key();
    dicFirebaseSaveAsJsonValue.Remove(path);  // should the new one be unreadable, the old one must not stand in
    JsonCardInfo card = JsonCardInfo::CreateFromJSON(child.Json());
    Log("{}", card.updated_date);
    dicFirebaseSaveAsJsonValue.Add(path, std::move(card));
}

void FirebaseSaveAsManagement::HandleChildRemoved(const std::string& cards, const Snapshot& child) {
    dicFirebaseSaveAsJsonValue.Set(cards + "/" + child.Key(), std::nullopt);
}

void FirebaseSaveAsManagement::UpdateFirebaseManifest(const DictionaryOfStringAndJsonCardInfo& dicJson) {
    for (const auto [key, card] : dicJson) UpdateFirebaseManifest(card.jsonDicTaskSaveAs);
}

void FirebaseSaveAsManagement::UpdateFirebaseManifest(const JsonDicTaskSaveAs& json) {
    Log("UpdateFirebaseNabifest Save As : {}", json.dicJsonTaskSaveAs.Count());
    for (const auto [saveKey, design] : json.dicJsonTaskSaveAs) {
        Log("{} is checking asset manifest...", saveKey);
        for (const auto [key, manifest] : design.jsonSaveAs.dicAssetManifest)
            if (SaveFolder::Accepts(key)) CheckPicture(saveKey, key, manifest);
    }
}

void FirebaseSaveAsManagement::CheckPicture(const std::string& saveKey, const std::string& key,
                                            const JsonAssetManifest& manifest) {
    Log("{} is checking...", key);
    if (dicAssetManifestKey.ContainsKey(key)) Log("AssetManifest Key Already Add!!");
    else dicAssetManifestKey.Add(key, saveKey);
    if (dicFirebaseAssetManifest.ContainsKey(key)) Log("Firebase Key Already Add!!");
    else dicFirebaseAssetManifest.Add(key, manifest);

    if (manifest.isUpdated) {
        Log("Manifest is updated.");
        return RefreshPicture(key, manifest, "Remove key from dicSaveSprite.");
    }
    Log("Manifest is not updated.");
    if (!SaveFileExist(key, manifest)) RefreshPicture(key, manifest, "File not exist, Remove key from dicSaveSprite.");
}

/// The next load of that picture fetches it.
void FirebaseSaveAsManagement::RefreshPicture(const std::string& key, const JsonAssetManifest& manifest,
                                              std::string_view message) {
    if (DataManagement::instance->appDataSprite.dicSaveSprite.Remove(key)) Log("{}", message);
    Log("Firebase Key Already Add!!, Update Value");
    dicFirebaseAssetManifest.Set(key, manifest);
    if (dicFirebaseDownload.ContainsKey(key)) Log("Firebase Download Key Already Add!!");
    dicFirebaseDownload.Set(key, manifest);
}

bool FirebaseSaveAsManagement::SaveFileExist(const std::string& asset_key, const JsonAssetManifest& manifest) const {
    return SaveFolder::Saves(*appInfo).Holds(asset_key, manifest);
}

void FirebaseSaveAsManagement::UpdateAssetManifest(const std::string& key) {
    Log("{}", key);
    FileSync::UpdateAssetManifest(key);
    if (const std::string* saveKey = dicAssetManifestKey.Find(key)) UpdateJsonDicTaskSaveAs(std::string(*saveKey), key);
}

/// Save keys are unique, so every card is asked: where a name has blanks, a picture's key does not tell the card's.
void FirebaseSaveAsManagement::UpdateJsonDicTaskSaveAs(const std::string& dic_key, const std::string& dicManifest_key) {
    for (const auto [key, card] : DataManagement::instance->jsonUserValue.dicJsonCard_saveas)
        ClearUpdated(card, dic_key, dicManifest_key);
    for (const auto [path, card] : dicFirebaseSaveAsJsonValue)
        if (card) ClearUpdated(*card, dic_key, dicManifest_key);
    pictureFetched(dic_key, dicManifest_key);
}

}  // namespace Zimbrel_Zaduv
