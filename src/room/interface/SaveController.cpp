#include "room/interface/SaveController.h"

#include "core/earlier/UserManagement.h"
#include "core/state/UserManagement.h"
#include "delivery/FirebaseProgressManagement.h"
#include "engine/ui/Drawer.h"

static const engine::Known<SaveController> known;

void SaveController::SaveUserValue() {
    if (saveWanted.IsEmpty()) throw std::runtime_error("Nothing on this screen can store the design");
    saveWanted();
    ::UserManagement::instance->ExitRoom();
}

void SaveController::CloseSaveDrawer() {
    drawer->Close();
    ::UserManagement::instance->ExitRoom();
}

void SaveController::OpenPanel() { panel->SetActive(true); }
void SaveController::ClosePanel() { panel->SetActive(false); }

void SaveController::ClickSave() {
    const auto store = Zimbrel_Zaduv::FirebaseProgressManagement::instance;
    store->SaveUserValue();
    // The room opens with its continue copy, and emptying or resetting it has written none.
    store->SaveLatestUserValue();
    ClickCancel();
}

void SaveController::ClickCancel() {
    ClosePanel();
    Zimbrel_Zaduv::UserManagement::instance->ExitRoom();
}
