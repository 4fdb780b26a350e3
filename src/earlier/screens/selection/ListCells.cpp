#include "earlier/screens/selection/ListCells.h"

#include "core/AllKnown.h"
#include "core/hub/PopupManagement.h"
#include "earlier/core/DataManagement.h"
#include "earlier/core/ScreenController.h"
#include "earlier/delivery/AssetManagement.h"
#include "earlier/screens/Packs.h"
#include "earlier/screens/selection/HousePlanInfo.h"
#include "earlier/screens/selection/ListPanels.h"
#include "engine/ui/Image.h"
#include "engine/ui/Phrase.h"
#include "engine/ui/Text.h"
#include "screens/selection/Selection.h"

using engine::Lower, selection::PackKey;

static const AllKnown<BrandProjectInfo, ProjectInfo, HouseInfo> known;

// ---- A brand project ----

void BrandProjectInfo::OnStart() { earlier::LoadPicture(icon, PackKey("brandproject", json.brandProjectSku, "icon")); }

void BrandProjectInfo::OnDestroy() {
    if (projectPanel) projectPanel->Destroy();
}

void BrandProjectInfo::SelectBrandProject() {
    Log("Select BrandProject : {}", json.brandProjectSku);
    DataManagement& data = *DataManagement::instance;
    data.appDataKey.brandproject_key = Lower(json.brandProjectSku);
    data.appDataName.brandproject_name = json.brandProjectNameEN;
    data.appDataSprite.brandproject_sprite = icon->GetSprite();
    if (!projectPanel) CreateProject();
    TakePlace(data.appPanelController.project_controller, projectPanel->Find<ProjectController>());
    projectPanel->SetActive(true);
    ScreenController::instance->CallEvent("SelectBrandProject");
}

void BrandProjectInfo::CreateProject() {
    Log("Create Project");
    projectPanel = ScreenController::instance->projectPanel->Copy(*ScreenController::instance->projectParent);
    projectPanel->Find<ProjectController>()->Fill(json);
}

// ---- A project ----

void ProjectInfo::OnStart() { earlier::LoadPicture(icon, PackKey("project", json.projectSku, "icon")); }

void ProjectInfo::OnDestroy() {
    if (housePanel) housePanel->Destroy();
}

void ProjectInfo::SelectProject() {
    Log("Select Project : {}", json.projectSku);
    DataManagement& data = *DataManagement::instance;
    data.appDataKey.project_key = Lower(json.projectSku);
    data.appDataName.project_name = json.projectNameEN;
    data.appDataSprite.project_sprite = icon->GetSprite();
    if (!housePanel) CreateHouse();
    TakePlace(data.appPanelController.house_controller, housePanel->Find<HouseController>());
    housePanel->SetActive(true);
    ScreenController::instance->CallEvent("SelectProject");
}

void ProjectInfo::CreateHouse() {
    Log("Create House");
    housePanel = ScreenController::instance->housePanel->Copy(*ScreenController::instance->houseParent);
    housePanel->Find<HouseController>()->Fill(brandProjectSku, json);
}

// ---- A house ----

void HouseInfo::OnStart() {
    earlier::LoadPicture(icon, PackKey("house", json.houseSku, "image"));
    Start(LoadPlan());
}

Task<> HouseInfo::LoadPlan() {
    if (isLoadingPlan || planPanel->FindInChildren<HousePlanInfo>(engine::Hidden::Include)) co_return;
    isLoadingPlan = true;
    const Finally end{[this] { isLoadingPlan = false; }};
    try {
        const Ref<AssetStore> store = AssetManagement::instance;
        co_await store->LoadHousePlanAsset(planPanel, Lower(json.houseSku),
                                           store->PathOf(PackKey("house", json.houseSku, "plan")));
    } catch (const std::exception& error) {
        if (!planPanel) co_return;  // a newer catalogue has made the list anew
        LogError("The plan of {} could not be loaded: {}", json.houseSku, error.what());
        if (planPanel->IsActiveInTree())
            PopupManagement::instance->Tell(engine::Say("selection.no-plan"), engine::TroubleOf(error));
        planPanel->SetActive(false);
    }
}

void HouseInfo::OpenPlanPanel() {
    Log("Select House : {}", Lower(json.houseSku));
    houseController->CloseOtherPlanPanel();
    houseController->planPanel = planPanel;
    planPanel->SetActive(true);
    Start(LoadPlan());  // where it has failed before
}

void HouseInfo::SelectProject() { ScreenController::instance->CallEvent("SelectHouse"); }
