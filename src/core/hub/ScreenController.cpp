#include "core/hub/ScreenController.h"
#include "core/helpers/Prices.h"
#include "core/state/DataManagement.h"
#include "core/state/UserManagement.h"
#include "delivery/AssetManagement.h"
#include "engine/input/Screen.h"
#include "engine/scenes/Action.h"
#include "engine/ui/Text.h"
#include "ui/widgets/ProgressBarController.h"

namespace Zimbrel_Zaduv {

static const engine::Known<ScreenController> known;

namespace {

using engine::Orientation, engine::screen;

void AllowSideways(bool isAllowed) {
    screen.AllowRotation(Orientation::LandscapeLeft, isAllowed);
    screen.AllowRotation(Orientation::LandscapeRight, isAllowed);
}

Task<> TurnUpright(Ref<ScreenController> hub) {
    Log("Set Screen UI");
    bool isInRoom = false;
    const Orientation held = screen.GetOrientation();
    if (held == Orientation::LandscapeLeft || held == Orientation::LandscapeRight) {
        Log("Device Landscape");
        screen.SetOrientation(Orientation::Portrait);
        co_await Seconds(2);
        isInRoom = hub && hub->IsInRoom();  // it was entered meanwhile
    }
    screen.SetOrientation(Orientation::AutoRotation);
    AllowSideways(isInRoom);
}

}  // namespace

AppState& ScreenController::State() const { return *DataManagement::instance; }
SignedInUser& ScreenController::User() const { return *UserManagement::instance; }
AssetStore& ScreenController::Store() const { return *AssetManagement::instance; }

void ScreenController::CallEvent(const std::string& eventStr) {
    Log("Call Event {}", eventStr);
    engine::SendEvent(eventStr);
}

void ScreenController::ShowBusy(bool isShown) {
    if (screenOverlay_panel) ScreenOverlayActive(isShown);
}

void ScreenController::ScreenOverlayActive(bool isActive) {
    isBusy = isActive;
    screenOverlay_panel->SetActive(isBusy || isClosed);
}

void ScreenController::SetClosedNotice(std::optional<std::string> message) {
    isClosed = message.has_value();
    screenOverlay_text->SetText(message.value_or(""));
    if (const auto card = screenOverlay_panel->FindChild("Notice")) card->SetActive(isClosed);
    ScreenOverlayActive(isBusy);
}

void ScreenController::SetScreenOrientationRoom() {
    Log("Set Screen Room");
    AllowSideways(true);
}

void ScreenController::SetScreenOrientationUI() {
    if (main_camera->IsActive()) Start(TurnUpright(this));
}

void ScreenController::SetMode(const std::string& mode_key) {
    if (std::exchange(catalog_mode, mode_key) != mode_key) viewChanged();
}

/// It lies above the hub, which therefore asks as a control does.
void ScreenController::AskVisit(const std::string& operation) {
    engine::Action{"Zimbrel_Zaduv::RoomVisit." + operation}.Start(Owner());
}

DictionaryOfStringAndJsonProductPrice ScreenController::GetDicJsonProductEstimatePrice(
    const List<JsonProductValue>& products) {
    return PriceLines(Products(), products, Pricing::Estimated);
}

}  // namespace Zimbrel_Zaduv
