#pragma once
#include "core/records/Designs.h"
#include "delivery/OpenDesign.h"
#include "delivery/UserSync.h"

namespace Zimbrel_Zaduv {

/// Finds the card with a room's named designs, and knows which of their pictures the device has to fetch.
class FirebaseSaveAsManagement : public FileSync {
public:
    static inline Ref<FirebaseSaveAsManagement> instance;
    Ref<OpenDesign> productController;

    /// By database path; none where the room has no card.
    Dictionary<std::string, std::optional<JsonCardInfo>> dicFirebaseSaveAsJsonValue;
    Dictionary<std::string, std::string> dicAssetManifestKey;  ///< by picture key: the save key of its design

    /// Save key and picture key: whoever holds a set of designs of its own clears that picture's `isUpdated` in it.
    engine::Event<std::string, std::string> pictureFetched;

    void SetUser();
    /// An empty card where the room has no named designs. Throws where the database cannot tell.
    Task<JsonCardInfo> GetFirebaseSaveAsJsonValue(AppDataKey appDataKey);

    /// Lists for download the pictures that are missing or marked as updated, and drops their pooled sprites.
    void UpdateFirebaseManifest(const JsonDicTaskSaveAs& json);
    void UpdateFirebaseManifest(const DictionaryOfStringAndJsonCardInfo& dicJson);
    bool SaveFileExist(const std::string& asset_key, const JsonAssetManifest& manifest) const;
    void UpdateAssetManifest(const std::string& key) override;
    /// Clears the picture's `isUpdated`, in memory only.
    void UpdateJsonDicTaskSaveAs(const std::string& dic_key, const std::string& dicManifest_key);

    void SetProductController(Ref<OpenDesign> controller) { productController = controller; }
    MORE_FIELDS(Component, productController)

private:
    void Clear() override;
    void CheckPicture(const std::string& saveKey, const std::string& key, const JsonAssetManifest& manifest);
    void RefreshPicture(const std::string& key, const JsonAssetManifest& manifest, std::string_view message);
    void Watch(const std::string& cards);
    void HandleChildChanged(const std::string& cards, const engine::Snapshot& child);
    void HandleChildRemoved(const std::string& cards, const engine::Snapshot& child);

    Dictionary<std::string, bool> watched;  ///< the nodes of cards that have a listener
};

}  // namespace Zimbrel_Zaduv
