#include "earlier/tours/RoomCatalogTutorialPanel.h"

#include "earlier/core/ScreenController.h"
#include "earlier/delivery/AssetManagement.h"
#include "earlier/screens/TopBarController.h"
#include "earlier/screens/catalogue/CatalogController.h"
#include "earlier/screens/catalogue/CatalogPanel.h"
#include "engine/ui/Image.h"

static const engine::Known<RoomCatalogTutorialPanel> known;

static engine::Phrase Words(const std::string& step_key) { return TourText("room_catalog", step_key); }

void RoomCatalogTutorialPanel::Advance() {
    switch (state_tutorial) {
        case STATE_TUTORIAL::start: return Start(CategoryButton());
        case STATE_TUTORIAL::category_button: return FilterButton();
        case STATE_TUTORIAL::filter_button:
            if (Catalogue()->catalogs.empty()) return FilterButton();  // nothing passes the filter
            return Start(FurnitureButton());
        default: return Reset();
    }
}

Ref<CatalogController> RoomCatalogTutorialPanel::Catalogue() const {
    return catalog_panel->panelFloor->Find<CatalogController>();
}

/// Until the pictures of a category have come.
Task<> RoomCatalogTutorialPanel::LetItSettle() {
    co_await Pause(0.5);
    co_await WaitUntil([] { return !AssetManagement::instance->network->networkActive; });
}

Task<> RoomCatalogTutorialPanel::CategoryButton() {
    Begin(STATE_TUTORIAL::start, "Show tutorial category button");  // until there is something to point at
    co_await WaitUntil([this] { return Catalogue()->catalogCreated; });
    co_await LetItSettle();
    const auto strip = Catalogue()->category_panel->Find<CategoryPanel>();
    const auto first = strip->listCategory_info.at(0)->Find<CategoryInfo>();
    Start(strip->SelectCategory(first));
    co_await WaitUntil([first] { return first->check->IsActive(); });
    co_await LetItSettle();

    const Ref<GameObject> chip = strip->listCategory_info.at(1);
    PointAt(chip, Words("category_button"));
    state_tutorial = STATE_TUTORIAL::category_button;
    co_await WaitUntil([chip] { return chip->Find<CategoryInfo>()->check->IsActive(); });
    StopPointing();
    co_await LetItSettle();
    Play();
}

void RoomCatalogTutorialPanel::FilterButton() {
    Begin(STATE_TUTORIAL::filter_button, "Show tutorial filter button");
    PointAt(Catalogue()->filter_button, Words("filter_button"));
}

Task<> RoomCatalogTutorialPanel::FurnitureButton() {
    Begin(STATE_TUTORIAL::furniture_button, "Show tutorial furniture button");
    PointAt(&Catalogue()->catalogs.at(0)->Find<CatalogInfo>()->image->Owner(), Words("create_button"));
    const auto placing = ScreenController::instance->viewTopBar->Find<TopBarController>()->overlay;
    co_await WaitUntil([placing] { return placing->IsActive(); });
    Play();
}
