/*
 * Gives the menu's entries their actions. Switches keep no state of their own: ToggleProp changes
 * the setting, mode or favourite elsewhere, and Refresh then reads it back through IsOn. Other
 * entries act from OpenPanel, while those that ask first inherit the opening of a drawer and reach
 * Act through ClickYesButton.
 */
#include "room/interface/RoomMenuEntries.h"

#include "core/AllKnown.h"
#include "core/helpers/CatalogueNames.h"
#include "core/hub/PopupManagement.h"
#include "core/hub/ScreenController.h"
#include "core/state/DataManagement.h"
#include "core/state/SettingApp.h"
#include "core/state/UserManagement.h"
#include "designs/ProductController.h"
#include "designs/SaveAsController.h"
#include "engine/device/Headset.h"
#include "engine/ui/Drawer.h"
#include "engine/ui/Toggle.h"
#include "room/editing/furniture/FurnitureGameObject.h"
#include "room/scene/ModeController.h"
#include "room/scene/RoomController.h"
#include "room/scene/VRComponentInfo.h"

namespace {

namespace app = Zimbrel_Zaduv;

const AllKnown<RoomDesignPanel, RoomAccessories, Room3DView, RoomFavorite, RoomViewVR, RoomSaveDesign, RoomLoadDesign,
               RoomResetDesign, RoomEmptyDesign, RoomTutorial, RoomSaveDefaultDesign>
    known;

// A room whose house_mode_key is not "L" is refused with a message before anything is stored.
// Success is announced only for Stored::Yes; other results show no popup from here.
Task<> SaveDefault() {
    const auto popups = PopupManagement::instance;
    if (app::ProductController::Room().house_mode_key != "L")
        co_return popups->ShowResultPopup(engine::Say("designs.not-saved"), engine::Say("room.default-left-only"));
    if (co_await app::ProductController::instance->SaveDefaultValue() == Stored::Yes)
        popups->ShowResponsePopup(engine::Say("designs.saved"));
}

}  // namespace

// ---- Switches ----

void RoomSwitch::Refresh() { toggle_image->SetOnSilently(IsOn()); }

bool RoomAccessories::IsOn() const { return app::SettingApp::instance->isOnProp; }

// The setting is changed before Refresh, which reads it back. Setting it also covers furniture
// made later, while the loop brings the present pieces into line.
void RoomAccessories::SetToggle(bool value) {
    app::SettingApp::instance->SetOnProp(value);
    Refresh();
    // Hidden ones too: an undo may bring them back.
    for (const auto& furniture : engine::world.FindAll<FurnitureGameObject>(engine::Hidden::Include)) {
        if (value) furniture->ShowProp();
        else furniture->HideProp();
    }
}

bool Room3DView::IsOn() const { return app::ScreenController::instance->catalog_mode == "3D"; }

void Room3DView::ToggleProp() {
    // Without a ModeController the tap changes nothing, and Refresh keeps the switch on the true
    // mode.
    if (ModeController::instance) ModeController::instance->Active3DMode(!IsOn());
    Refresh();
}

bool RoomFavorite::IsOn() const { return app::ProductController::IsFavorite(app::ProductController::Room()); }

/// To the other of what the user sees. The room may have got there since, by another device or a list that came late.
void RoomFavorite::ToggleProp() {
    // If the switch shows off but the room has become a favourite meanwhile, the two differ and
    // nothing is toggled; Refresh then shows on, which is what the tap asked for. Toggling there
    // would have taken the heart away.
    if (toggle_image->IsOn() == IsOn()) app::ProductController::instance->FavoriteUserValue();
    Refresh();
}

// ---- Entries that act at once ----

void RoomViewVR::OpenPanel() { VRComponentInfo::instance->OpenVRMode(); }
// The instance is tested first, so without a VRComponentInfo the entry hides and the headset is
// not asked.
void RoomViewVR::Refresh() { Owner().SetActive(VRComponentInfo::instance && engine::Headset::Current().IsAvailable()); }

void RoomSaveDesign::OpenPanel() { SaveAsController::instance->OpenSaveAs("Save"); }
void RoomSaveDesign::OpenRemindPanel() { SaveAsController::instance->OpenRemindPanel(); }
void RoomLoadDesign::OpenPanel() { SaveAsController::instance->OpenSaveAs("Load_In"); }

// ---- Entries that ask first ----

void RoomDesignPanel::ClickYesButton() {
    // The question is closed before the action starts, so it does not stay over the result.
    ClosePanel();
    Act();
}

void RoomResetDesign::Act() { RoomController::instance->ResetUserRoomData(); }
void RoomEmptyDesign::Act() { RoomController::instance->ClearUserRoomData(); }
void RoomTutorial::Act() { app::UserManagement::instance->ResetTutorial(); }

void RoomSaveDefaultDesign::Refresh() {
    if (IsStaff()) Log("Access Dev Mode : Open Save Default");
    // Hides the lines in the menu and not the owner, because this component stands on its
    // question.
    entry->SetActive(IsStaff());
}

void RoomSaveDefaultDesign::Act() {
    // Staff rights are checked again here, since Refresh only governs what the menu shows. Start
    // lets the saving run on without holding up the tap.
    if (IsStaff()) Start(SaveDefault());
}
