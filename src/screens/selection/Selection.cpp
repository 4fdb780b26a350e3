/*
 * Holds the small helpers that the selection pages share: building a pack's key, opening the pack
 * or loading its picture, posting a choice, and putting keys into words. The key from PackKey goes
 * into OpenPack or LoadPicture, which have the asset store turn it into a path. The helpers keep
 * no state of their own.
 */
#include "screens/selection/Selection.h"

#include "core/helpers/FloorNumber.h"
#include "core/helpers/HelpTool.h"
#include "core/state/UserManagement.h"
#include "delivery/AssetManagement.h"

using Zimbrel_Zaduv::AssetManagement, Zimbrel_Zaduv::DataManagement, Zimbrel_Zaduv::UserManagement;

namespace selection {

std::string PackKey(std::string_view kind, std::string_view sku, std::string_view folder) {
    // An empty key means that there is no picture, and SelectionCell::LoadAsset then loads
    // nothing.
    return sku.empty() ? "" : fmt::format("{0}/{1}/{2}/{1}", kind, engine::Lower(sku), folder);
}

// The key is taken by value, since the coroutine may outlive the caller's string.
Task<Shared<engine::Pack>> OpenPack(std::string key) {
    const Ref<AssetStore> store = AssetManagement::instance;
    co_return co_await store->GetAssetLocal(store->PathOf(key));
}

void LoadPicture(Ref<engine::Image> image, const std::string& key, bool hasSpinner) {
    AssetManagement& store = *AssetManagement::instance;
    store.LoadAssetImage(image, store.PathOf(key), key, hasSpinner);
}

void PostChoice(const std::string& event) {
    Start(UserManagement::instance->PostEvent("UI(Manual)", event, "uiEvent", DataManagement::instance->appDataKey));
}

engine::Phrase HouseTypeName(const std::string& key) {
    const std::string name = HelpTool::PrintNameHouseType(engine::Lower(key));
    // Finds the phrase whose English text equals the helper's name. Any other type is shown by its
    // key.
    for (const char* known : {"selection.single-home", "selection.duo-home", "selection.town-home"})
        if (const engine::Phrase phrase = engine::PhraseOf(known); phrase.en == name) return phrase;
    return {.en = key};
}

engine::Phrase FloorName(const std::string& floor_key) {
    const std::optional<int> number = FindFloorNumber(floor_key);
    return number ? engine::PhraseOf("selection.floor").With(*number) : engine::Phrase{.en = floor_key};
}

void ShowChosen(bool isChosen, Ref<GameObject> beforeClick_effect, Ref<GameObject> afterClick_effect) {
    beforeClick_effect->SetActive(!isChosen);
    afterClick_effect->SetActive(isChosen);
}

}  // namespace selection
