#include "earlier/screens/catalogue/CatalogPanel.h"

#include "earlier/core/DataManagement.h"
#include "earlier/core/ScreenController.h"
#include "earlier/core/UserManagement.h"
#include "earlier/delivery/AssetManagement.h"
#include "earlier/screens/catalogue/CatalogController.h"
#include "earlier/ui/ProgressBarController.h"
#include "engine/ui/Drawer.h"
#include "room/scene/RoomController.h"

static const engine::Known<CatalogPanel> known;
static const engine::Known<FilterPanel> knownFilter;

namespace {

::ScreenController& Hub() { return *::ScreenController::instance; }
CatalogPanel& Catalogues() { return *Hub().catalog->Find<CatalogPanel>(); }

/// There is a newer catalogue, or another user, from whom the filter would hide products.
bool IsOutOfDate(const CatalogController& built) {
    return built.catalogue &&
           (built.catalogue != ::DataManagement::instance->patch || built.user != ::UserManagement::instance->userKey);
}

Task<> OpenFilterOnceShown(Ref<CatalogController> catalogue) {
    co_await Until([catalogue] { return !catalogue || !catalogue->isOpening; });
    co_await NextFrame();
    if (catalogue && catalogue->IsActive()) catalogue->uiDrawer->Open();
}

}  // namespace

void CatalogPanel::OnStart() { ::DataManagement::instance->appPanelController.rCatalog_controller = this; }

void CatalogPanel::OpenCatalog() {
    CatalogController::TellTour(false);
    ::AssetManagement::instance->network->progressBar = Hub().progressTopBar;
    if (Hub().catalog_mode == "Floor") OpenPanelFloor();
    if (Hub().catalog_mode == "Wall") OpenPanelWall();
}

void CatalogPanel::Open(Ref<GameObject>& panel) {
    // The room may have been left with the other one open.
    if (Hub().active_catalog) Hub().active_catalog->SetActive(false);
    if (panel && IsOutOfDate(*panel->Find<CatalogController>())) std::exchange(panel, nullptr)->Destroy();
    if (!panel) {
        panel = Hub().catalogPanel->Copy(Owner());
        panel->SetSiblingIndex(0);  // under the tour
    }
    panel->SetActive(true);
    Hub().active_catalog = panel;
    Start(panel->Find<CatalogController>()->OpenCatalog());
}

void CatalogPanel::BackToLMain() {
    if (Close()) Hub().CallEvent("BackTo" + Hub().catalog_mode);
}

bool CatalogPanel::Close() {
    const Ref<GameObject> open = Hub().active_catalog;
    if (!open || (Hub().catalog_mode != "Floor" && Hub().catalog_mode != "Wall")) return false;
    open->Find<CatalogController>()->CloseFilter();
    Hub().roomController->SetActiveObject(true);
    open->SetActive(false);
    return true;
}

void FilterPanel::OpenFilter() {
    if (Hub().catalog_mode == "Floor") OpenPanelFloor();
    if (Hub().catalog_mode == "Wall") OpenPanelWall();
}

void FilterPanel::OpenPanelFloor() {
    Catalogues().OpenPanelFloor();
    panelFloor = Catalogues().panelFloor;
    Start(OpenFilterOnceShown(panelFloor->Find<CatalogController>()));
}

void FilterPanel::OpenPanelWall() {
    Catalogues().OpenPanelWall();
    panelWall = Catalogues().panelWall;
    Start(OpenFilterOnceShown(panelWall->Find<CatalogController>()));
}
