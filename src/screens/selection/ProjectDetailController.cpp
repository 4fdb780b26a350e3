/*
 * Fills the drawer for one project and shows either its texts, the wait panel or the failure
 * panel. OpenDetail starts the loads that are needed, the places and the project's page, and opens
 * the drawer without waiting for them. Each load of a page takes a number from the shared counter,
 * and one that is no longer the latest leaves the panels alone when it returns.
 */
#include "screens/selection/ProjectDetailController.h"

#include "core/helpers/HelpTool.h"
#include "core/state/UserManagement.h"
#include "engine/ui/Button.h"
#include "engine/ui/Drawer.h"
#include "engine/ui/Image.h"
#include "engine/ui/ScrollView.h"
#include "engine/ui/Text.h"
#include "screens/selection/Selection.h"
#include "screens/selection/map/PlaceMap.h"

using selection::PackKey;
using Zimbrel_Zaduv::Projects;

static const engine::Known<ProjectDetailController> known;

/// With a new sign-in may come a new catalogue.
void ProjectDetailController::OnCreate() {
    Zimbrel_Zaduv::UserManagement::userChanged.Add(this, [this] {
        uiDrawer->CloseAtOnce();
        // With the key empty, the next OpenDetail loads the page even for the project that was
        // shown last.
        currentProject_key.clear();
        mapSO = nullptr;
    });
}

void ProjectDetailController::OpenDetail(const std::string& brandProject_key, const std::string& project_key) {
    // mapSO stays null during the first load, so isLoadingMap keeps a second opening from starting
    // another.
    if (!mapSO && !isLoadingMap) Start(Setup());
    // TryAgain comes with the unchanged key and gets through because the failure panel is active.
    if (project_key != currentProject_key || failure_panel->IsActive())
        Start(OpenProjectDetail(brandProject_key, project_key));
    ShowWay();
    uiDrawer->Open();
}

void ProjectDetailController::CloseDetail() { uiDrawer->Close(); }

// The keys are taken by value, since the coroutine goes on after its caller has returned and its
// references may be gone.
Task<> ProjectDetailController::OpenProjectDetail(std::string brandProject_key, std::string project_key) {
    // If project A loads as number 1 and B is then opened as number 2, A finds 1 != 2 on its
    // return and its texts are dropped.
    const int load = ++loads;
    currentBrandProject_key = brandProject_key;
    currentProject_key = project_key;
    ShowOnly(wait_panel);
    main_scroll->ScrollToStart();
    try {
        const JsonBrandProject& brand = Projects().dicJsonBrandProject[brandProject_key];
        const JsonProject& project = Projects().dicJsonProject[project_key];
        brandProjectTitle_text->SetPhrase(HelpTool::AddFontWeight(NameOf(brand), "600"));
        projectTitle_text->SetPhrase(HelpTool::AddFontWeight(NameOf(project), "400"));
        selection::LoadPicture(projectView_image, PackKey("project", project.projectSku, "view"));

        const auto page = co_await selection::LoadRecord<ProjectDetailSO>(PackKey("project", project_key, "detail"));
        if (load == loads) ShowTexts(page->jsonProjectDetail);
    } catch (const std::exception& error) {
        LogError("Try Catch : {}", error.what());
        // An old load that fails must not cover the page of a later one.
        if (load == loads) ShowOnly(failure_panel);
    }
}

void ProjectDetailController::ShowTexts(const JsonProjectDetail& detail) {
    const auto show = [](Ref<engine::Text> text, const Shared<engine::TextAsset>& english,
                         const Shared<engine::TextAsset>& thai) {
        // Without a Thai asset .th stays empty, and TextAssetToString is not called for it.
        const engine::Phrase words{.en = HelpTool::TextAssetToString(english, false),
                                   .th = thai ? HelpTool::TextAssetToString(thai, false) : ""};
        text->SetPhrase(HelpTool::AddFontWeight(words, "400"));
    };
    show(informationContent_text, detail.information_asset, detail.information_asset_th);
    show(residentialContent_text, detail.residentail_asset, detail.residentail_asset_th);
    show(priceContent_text, detail.price_asset, detail.price_asset_th);
    show(highlightContent_text, detail.highlight_asset, detail.highlight_asset_th);
    ShowOnly(content_panel);
}

void ProjectDetailController::ShowOnly(Ref<GameObject> panel) {
    // One of the three stays active, which lets OpenDetail read the outcome of the last load from
    // failure_panel.
    for (const Ref<GameObject> each : {content_panel, wait_panel, failure_panel}) each->SetActive(each == panel);
}

// ---- The way there ----

Task<> ProjectDetailController::Setup() {
    isLoadingMap = true;
    mapSO = co_await selection::LoadPlaces();
    // Must be cleared before ShowWay, which hides noPlace_panel during the load. The other way
    // round, a project without a place would not get its notice here.
    isLoadingMap = false;
    ShowWay();
}

// Null while there is no map as well as when the map has no entry for the project. The pointer
// leads into mapSO, so do not keep it beyond a new sign-in, which drops the map.
const JsonPlaceDetails* ProjectDetailController::Place() const {
    return mapSO ? mapSO->dicJsonPlaceDetails.Find(currentProject_key) : nullptr;
}

void ProjectDetailController::ShowWay() {
    navigate_button->SetInteractable(Place());
    noPlace_panel->SetActive(!Place() && !isLoadingMap);
}

void ProjectDetailController::OpenSearchByPlaceId() {
    if (const JsonPlaceDetails* place = Place()) selection::OpenPlace(*place);
}
