/*
 * Carries out the answers to the question of saving when a room is left. The drawer's answer waits
 * for the save and leaves unless the design was refused; the panel's starts the save and leaves
 * without waiting for it.
 */
#include "earlier/room/SaveController.h"

#include "core/hub/Busy.h"
#include "core/state/UserManagement.h"
#include "delivery/FirebaseProgressManagement.h"
#include "earlier/core/ScreenController.h"
#include "earlier/core/UserManagement.h"
#include "earlier/designs/PriceController.h"
#include "engine/ui/Drawer.h"
#include "room/editing/Editing.h"

static const engine::Known<SaveController> known;

Task<> SaveController::SaveUserValue() {
    // A local of the coroutine, so it lasts through the whole wait and ends on an exception too.
    const Busy busy;
    if (co_await PriceController::instance->SaveUserValue() != Stored::No) CloseSaveDrawer();
}

void SaveController::CloseSaveDrawer() {
    drawer->Close();
    ::ScreenController::ForgetRefusedDesign();
    ::UserManagement::instance->ExitRoom();
}

void SaveController::OpenPanel() {
    if (!editing::IsRoomOpen()) return setback("tools.no-room");
    panel->SetActive(true);
}
void SaveController::ClosePanel() { panel->SetActive(false); }

void SaveController::ClickSave() {
    // It tells the user by itself where the design does not arrive.
    Start(Zimbrel_Zaduv::FirebaseProgressManagement::instance->SaveUserValue());
    ClickCancel();
}

void SaveController::ClickCancel() {
    ClosePanel();
    // Set before the call, so that ExitRoom already finds it true.
    Zimbrel_Zaduv::UserManagement::instance->exitRoom = true;
    Zimbrel_Zaduv::UserManagement::instance->ExitRoom();
}
