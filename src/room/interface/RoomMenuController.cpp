/*
 * Runs the room's menu through a dictionary of entries by key. A tap goes from the entry to the
 * controller, which finds the entry again by its key, calls its virtual OpenPanel and closes the
 * menu. ResetMenuButton has to come first, since it gives the entries their controller and fills
 * the dictionary.
 */
#include "room/interface/RoomMenuController.h"

#include "core/state/UserManagement.h"
#include "engine/ui/Drawer.h"
#include "room/editing/touch/TouchController.h"
#include "room/scene/RoomController.h"

static const engine::Known<RoomMenuButton> knownEntry;
static const engine::Known<RoomMenuController> known;

void RoomMenuButton::SelectMenuButton() { roomMenuController->SelectMenuButton(menuButton_key); }

void RoomMenuButton::OpenPanel() {
    if (content_panel) content_panel->Open();
}

void RoomMenuButton::ClosePanel() {
    if (content_panel) content_panel->Close();
}

void RoomMenuController::OnCreate() {
    ResetMenuButton();
    // Hides the "3dview" entry at the start of every entering, until Active3DView(true) brings it
    // back.
    RoomController::entering.Add(this, [this] { Active3DView(false); });
    Zimbrel_Zaduv::UserManagement::userChanged.Add(this, [this] {  // or it would lie over the next user's room
        CloseMenu();
        for (const Ref<RoomMenuButton>& entry : roomMenu_buttons)
            if (entry->content_panel) entry->content_panel->CloseAtOnce();
    });
}

void RoomMenuController::ResetMenuButton() {
    // Emptied first, so that a second call does not meet its own keys as duplicates.
    dicRoomMenu = {};
    for (const Ref<RoomMenuButton>& entry : roomMenu_buttons) {
        entry->roomMenuController = this;
        dicRoomMenu.Add(entry->menuButton_key, entry);
    }
}

void RoomMenuController::OpenMenu() {
    TouchController::instance->ResetCurrentITouchable(false);
    // Entries are refreshed before the panel shows, so the menu does not open on an old state.
    for (const Ref<RoomMenuButton>& entry : roomMenu_buttons) entry->Refresh();
    panel->SetActive(true);
}

void RoomMenuController::CloseMenu() { panel->SetActive(false); }

void RoomMenuController::SelectMenuButton(const std::string& menuButton_key) {
    // The key must be that of a listed entry; the lookup here makes no allowance for a missing
    // one, unlike Active3DView.
    dicRoomMenu[menuButton_key]->OpenPanel();
    CloseMenu();
}

void RoomMenuController::Active3DView(bool isActive) {
    if (const auto* entry = dicRoomMenu.Find("3dview")) (*entry)->Owner().SetActive(isActive);
}
