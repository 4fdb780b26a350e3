#include "core/state/AppState.h"
#include "core/helpers/CatalogueNames.h"
#include "core/helpers/FloorNumber.h"
#include "core/helpers/HelpTool.h"
#include "core/state/Title.h"
#include "engine/tasks/Background.h"

using engine::Phrase, engine::Upper;

void AppState::ConvertKeyToName() {
    const JsonControlProject& catalogue = Projects();
    appDataName.brandproject_name =
        catalogue.dicJsonBrandProject[Upper(appDataKey.brandproject_key)].brandProjectNameTH;
    appDataName.project_name = catalogue.dicJsonProject[Upper(appDataKey.project_key)].projectNameTH;
    appDataName.house_name = catalogue.dicJsonHouse[Upper(appDataKey.house_key)].houseNameEN;
    appDataName.room_name = HelpTool::PrintNameRoom(appDataKey.room_key);
}

void AppState::SetTitlePanel(const Phrase& title, Shared<engine::Sprite> sprite, const Phrase& detail) {
    Title::changed(Title{title, std::move(sprite), detail});
}

void AppState::HideTitlePanel() { Title::changed(std::nullopt); }

void AppState::SetState(int index) {
    if (index < int(STATE_APP::first) || index > int(STATE_APP::room_reset)) return;
    state_app = STATE_APP(index);

    if (!patch) return;  // no phase before the catalogue has a title

    // The selection has each name in one language only.
    const JsonControlProject& catalogue = Projects();
    const auto named = [](const std::string& name, const auto& table, const std::string& key) {
        return Phrase{.en = name, .th = NameIn(table, key, "").th};
    };
    const auto inCapitals = [](const Phrase& name) { return Phrase{.en = Upper(name.en), .th = name.th}; };
    const AppDataName& names = appDataName;
    const AppDataKey& keys = appDataKey;
    const Phrase brand = named(names.brandproject_name, catalogue.dicJsonBrandProject, keys.brandproject_key),
                 project = named(names.project_name, catalogue.dicJsonProject, keys.project_key),
                 house = named(names.house_name, catalogue.dicJsonHouse, keys.house_key),
                 room{.en = names.room_name, .th = RoomName(catalogue, keys.house_key, keys.room_key).th};
    switch (state_app) {
        case STATE_APP::home:
        case STATE_APP::brandproject: return HideTitlePanel();
        case STATE_APP::project: return SetTitlePanel(inCapitals(brand), appDataSprite.brandproject_sprite, brand);
        case STATE_APP::house: return SetTitlePanel(inCapitals(brand), appDataSprite.project_sprite, project);
        case STATE_APP::house_panel: return SetTitlePanel(inCapitals(house), appDataSprite.project_sprite, house);
        case STATE_APP::room_main:
            return SetTitlePanel(
                inCapitals(room), appDataSprite.project_sprite,
                engine::PhraseOf("earlier.place").With(house, FloorNumber(keys.house_floor_key), room));
        default: return;
    }
}

void AppState::Logout() {
    const AppPanelController& panels = appPanelController;
    // Each phase's panel, and the phase that lies under it.
    const struct {
        STATE_APP phase;
        Ref<IPanelController> panel;
        STATE_APP under;
    } steps[] = {
        {STATE_APP::room_catalog, panels.rCatalog_controller, STATE_APP::room_main},
        {STATE_APP::room_menu, panels.rmenu_controller, STATE_APP::room_main},
        {STATE_APP::room_wall, panels.rwallMenu_controller, STATE_APP::room_main},
        {STATE_APP::room_preview, panels.rPreview_controller, STATE_APP::room_main},
        {STATE_APP::room_reset, panels.rReset_controller, STATE_APP::room_main},
        {STATE_APP::room_main, panels.rmain_controller, STATE_APP::house_panel},
        {STATE_APP::house_panel, panels.housePanel_controller, STATE_APP::house},
        {STATE_APP::house, panels.house_controller, STATE_APP::project},
        {STATE_APP::project, panels.project_controller, STATE_APP::home},
    };
    STATE_APP phase = state_app;
    for (const auto& step : steps) {
        if (step.phase != phase) continue;
        if (step.panel) step.panel->Logout();
        phase = step.under;
    }
}

void AppState::UpdateAssetManifest(const std::string& key, const JsonAssetManifest& json) {
    // Both arguments may be parts of the download list, so that is changed last.
    JsonAssetManifest entry;
    entry.assetName = json.assetName;
    entry.assetHash = json.assetHash;
    entry.assetByteLength = json.assetByteLength;
    jsonControlAsset->dicAssetManifest.Set(key, std::move(entry));
    jsonControlAsset->dicAssetDownload.Remove(key);
}

Task<> AppState::SaveAssetManifest(std::string pathSave) const {
    co_await engine::OnDisk([pathSave, text = WriteManifestText(jsonControlAsset->dicAssetManifest)] {
        const engine::Path folder = engine::Path(pathSave).parent_path();
        Log("Path : {} is {}", folder.string(), engine::files::FolderExists(folder) ? "Exist" : "not Exist");
        engine::files::Write(pathSave, text);
    });
}
