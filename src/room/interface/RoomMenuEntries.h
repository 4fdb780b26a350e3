/// The entries of the room's menu, but for Get inspired.
#pragma once
#include "room/interface/RoomMenuController.h"

namespace engine {
class Toggle;
}

// ---- Switches ----

/// An entry that is on or off. The menu stays open when it is tapped.
class RoomSwitch : public RoomMenuButton {
public:
    Ref<engine::Toggle> toggle_image;  ///< only shows the state: the whole line takes the tap

    virtual bool IsOn() const = 0;
    virtual void ToggleProp() = 0;
    void Refresh() override;
    void OnEnable() override { Refresh(); }

    MORE_FIELDS(RoomMenuButton, toggle_image)
    OPERATIONS(RoomMenuButton, ToggleProp)
};

/// Whether furniture is shown with its cushions, books and vases.
class RoomAccessories : public RoomSwitch {
public:
    bool IsOn() const override;
    void ToggleProp() override { SetToggle(!IsOn()); }
    /// For the furniture that is there, and for all that is made from now on.
    void SetToggle(bool value);
};

class Room3DView : public RoomSwitch {
public:
    bool IsOn() const override;
    void ToggleProp() override;
};

/// Whether the user's card of this room, on Home, has a heart.
class RoomFavorite : public RoomSwitch {
public:
    bool IsOn() const override;
    void ToggleProp() override;
};

// ---- Entries that act at once ----

/// The view for a headset, on a device that can show it.
class RoomViewVR : public RoomMenuButton {
public:
    void OpenPanel() override;
    void Refresh() override;
};

class RoomSaveDesign : public RoomMenuButton {
public:
    void OpenPanel() override;
    void OpenRemindPanel();
};

class RoomLoadDesign : public RoomMenuButton {
public:
    void OpenPanel() override;
};

// ---- Entries that ask first. Each stands on its question. ----

class RoomDesignPanel : public RoomMenuButton {
public:
    void ClickYesButton();
    void ClickNoButton() { ClosePanel(); }

    OPERATIONS(RoomMenuButton, ClickYesButton, ClickNoButton)

private:
    virtual void Act() {}
};

/// Back to the design that the house comes with.
class RoomResetDesign : public RoomDesignPanel {
    void Act() override;
};

class RoomEmptyDesign : public RoomDesignPanel {
    void Act() override;
};

/// Shows the lessons again.
class RoomTutorial : public RoomDesignPanel {
    void Act() override;
};

/// For the staff: the room as it stands becomes the design that the house comes with, for everybody.
class RoomSaveDefaultDesign : public RoomDesignPanel {
public:
    Ref<GameObject> entry;  ///< the staff's lines in the menu

    void Refresh() override;

    MORE_FIELDS(RoomDesignPanel, entry)

private:
    void Act() override;
};
