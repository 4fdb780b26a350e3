#include "core/state/AppState.h"
#include "core/helpers/FloorNumber.h"
#include "core/helpers/HelpTool.h"
#include "core/state/Title.h"

using engine::Upper;

void AppState::ConvertKeyToName() {
    const JsonControlProject& catalogue = patch->jsonZimbrel.jsonControlProject;
    appDataName.brandproject_name =
        catalogue.dicJsonBrandProject[Upper(appDataKey.brandproject_key)].brandProjectNameTH;
    appDataName.project_name = catalogue.dicJsonProject[Upper(appDataKey.project_key)].projectNameTH;
    appDataName.house_name = catalogue.dicJsonHouse[Upper(appDataKey.house_key)].houseNameEN;
    appDataName.room_name = HelpTool::PrintNameRoom(appDataKey.room_key);
}

void AppState::SetTitlePanel(const std::string& title, Shared<engine::Sprite> sprite, const std::string& detail) {
    Title::changed(Title{title, std::move(sprite), detail});
}

void AppState::HideTitlePanel() { Title::changed(std::nullopt); }

void AppState::SetState(int index) {
    if (index < int(STATE_APP::first) || index > int(STATE_APP::room_reset)) return;
    state_app = STATE_APP(index);

    const AppDataName& names = appDataName;
    switch (state_app) {
        case STATE_APP::home:
        case STATE_APP::brandproject: return HideTitlePanel();
        case STATE_APP::project:
            return SetTitlePanel(Upper(names.brandproject_name), appDataSprite.brandproject_sprite,
                                 names.brandproject_name);
        case STATE_APP::house:
            return SetTitlePanel(Upper(names.brandproject_name), appDataSprite.project_sprite, names.project_name);
        case STATE_APP::house_panel:
            return SetTitlePanel(Upper(names.house_name), appDataSprite.project_sprite, names.house_name);
        case STATE_APP::room_main:
            return SetTitlePanel(Upper(names.room_name), appDataSprite.project_sprite,
                                 fmt::format("{}, {} Floor, {}", names.house_name,
                                             FloorNumber(appDataKey.house_floor_key), names.room_name));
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

void AppState::SaveAssetManifest(const std::string& pathSave) const {
    const engine::Path folder = engine::Path(pathSave).parent_path();
    Log("Path : {} is {}", folder.string(), engine::files::FolderExists(folder) ? "Exist" : "not Exist");
    engine::files::Write(pathSave, WriteManifestText(jsonControlAsset->dicAssetManifest));
}
