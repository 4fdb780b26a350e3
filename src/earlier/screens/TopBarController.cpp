#include "earlier/screens/TopBarController.h"
#include "earlier/core/DataManagement.h"
#include "earlier/core/UserManagement.h"
#include "earlier/delivery/AssetManagement.h"
#include "earlier/designs/PriceController.h"
#include "earlier/room/PaintController.h"
#include "earlier/tours/RoomMainTutorialPanel.h"
#include "earlier/ui/ProgressBarController.h"
#include "engine/ui/Text.h"

static const engine::Known<TopBarController> known;

void TopBarController::OnStart() {
    if (progressBar && AssetManagement::instance->network)
        AssetManagement::instance->network->SetProgressBar(progressBar);
}

void TopBarController::OpenRoomPanel() {
    pnlHome->SetActive(false);
    pnlRoom->SetActive(true);
}

void TopBarController::OnRoomReady() {
    ShowTools(true);
    if (const auto tour = RoomMainTutorialPanel::instance) tour->isReady = true;
    if (PaintController::instance) PaintController::instance->ResetCurrent();
    PriceController::instance->LastVisitedValue();
}

void TopBarController::CloseRoomPanel() {
    pnlHome->SetActive(true);
    pnlRoom->SetActive(false);
    ShowTools(false);
    if (const auto tour = RoomMainTutorialPanel::instance) tour->isReady = false;
    UserManagement::instance->exitRoom = false;
}

Task<> TopBarController::ShowMessage(engine::Phrase message) {
    constexpr double readingTime = 2;  // seconds
    const int turn = ++messages;
    box_text->SetPhrase(message);
    box->SetActive(true);
    co_await Seconds(readingTime);
    if (turn == messages) box->SetActive(false);
}

void TopBarController::ShowTools(bool areShown) {
    for (const Ref<GameObject> tool : {pnlTool, pnlTool2, favorite}) tool->SetActive(areShown);
}
