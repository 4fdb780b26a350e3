#include "earlier/screens/selection/HousePlanInfo.h"

#include "core/AllKnown.h"
#include "core/helpers/HelpTool.h"
#include "earlier/core/DataManagement.h"
#include "earlier/core/ScreenController.h"
#include "earlier/screens/Packs.h"
#include "earlier/screens/selection/HousePanelInfo.h"
#include "earlier/screens/selection/ListPanels.h"
#include "engine/pictures/Texture.h"
#include "engine/ui/Group.h"
#include "engine/ui/Image.h"
#include "engine/ui/Text.h"

static const AllKnown<HousePlanInfo, HousePlanPanelInfo> known;

static const JsonHouse& HouseOf(const std::string& sku) { return earlier::Projects().dicJsonHouse[engine::Upper(sku)]; }

void HousePlanInfo::OnStart() {
    const std::string& point = HouseOf(houseSku).housePoint;
    const std::string left = engine::PhraseOf("selection.left").th, right = engine::PhraseOf("selection.right").th;
    panelL = SetPanel(*ScreenController::instance->housePlanLPanel, "L", {.en = "Left " + point, .th = left});
    panelR = SetPanel(*ScreenController::instance->housePlanRPanel, "R", {.en = "Righ " + point, .th = right});
}

Ref<GameObject> HousePlanInfo::SetPanel(const GameObject& box, const std::string& side, const engine::Phrase& title) {
    const Ref<GameObject> made = box.Copy(Owner());
    HousePlanPanelInfo& info = *made->Find<HousePlanPanelInfo>();
    const bool isMirrored = HousePanelInfo::IsMirrored(houseSku, side);
    info.houseSku = houseSku;
    info.text->SetPhrase(title);
    const JsonPanelFloor ground{.image = image_bg,
                                .image_mirrored = image_mirrored,
                                .image_th = image_th,
                                .image_mirrored_th = image_mirrored_th};
    info.image_bg->SetSprite(ground.ImageOf(isMirrored));
    info.image->SetSprite(image);
    info.panel->SetLocalScale({isMirrored ? -1.f : 1.f, 1, 1});
    HelpTool::UpdateAspectRatio(info.image_bg, info.panel->Find<engine::AspectFitter>());
    made->SetActive(true);
    return made;
}

void HousePlanPanelInfo::OnDestroy() {
    for (const auto& made : {housePanelL, housePanelR})
        if (made) made->Destroy();
}

void HousePlanPanelInfo::OpenHouseLPanel() {
    Choose("L", housePanelL, *ScreenController::instance->housePanel_ParentL);
}
void HousePlanPanelInfo::OpenHouseRPanel() {
    Choose("R", housePanelR, *ScreenController::instance->housePanel_ParentR);
}

void HousePlanPanelInfo::Choose(const std::string& mode, Ref<GameObject>& housePanel, GameObject& parent) {
    Log("Select House Mode : {}", mode);
    DataManagement& data = *DataManagement::instance;
    data.appDataName.house_name = HouseOf(houseSku).houseNameEN;
    data.appDataKey.house_key = engine::Lower(houseSku);
    data.appDataKey.house_mode_key = mode;
    data.appDataKey.houseSetting_index = 0;  // a card may have left another, which this house need not have

    ScreenController& hub = *ScreenController::instance;
    if (!housePanel) housePanel = hub.housePanel_Panel->Copy(parent);
    housePanel->SetActive(true);
    hub.housePanelInfo = housePanel->Find<HousePanelInfo>();
    hub.housePanelInfo->mode = mode;
    hub.housePanelInfo->houseSku = houseSku;
    TakePlace(data.appPanelController.housePanel_controller, hub.housePanelInfo);
    hub.CallEvent("SelectHouse" + mode);
    hub.housePanelInfo->OpenPanel();
}
