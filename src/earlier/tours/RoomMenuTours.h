/// The room's menu holds the guided tour together. At each return it points at its next entry, whose page has a tour of
/// its own, and that one ends by leading back to the menu.
#pragma once
#include "earlier/tours/TourPanel.h"

namespace engine {
class Drawer;
}
class ResetController;
class TutorialPanel;

enum class RoomMenuTourStep { start, wall_button, guide_button, vr_button, reset_button, preview_button, end };

/// Walls, reset, preview, and then the tour is passed. GuideButton begins a side way, by the prices and the walk.
class RoomMenuTutorialPanel : public Tour<RoomMenuTourStep> {
public:
    static inline Ref<RoomMenuTutorialPanel> instance;

    Ref<TutorialPanel> tutorial_panel;
    Ref<GameObject> wall_button, preview_button, guide_button, vr_button, reset_button;  ///< each has a ToggleInfo

    Task<> WallButton();
    Task<> GuideButton();
    Task<> VrButton();
    Task<> ResetButton();
    Task<> PreviewButton();
    void Reset() override;
    /// Ends the whole tour, which is then not offered again.
    void ResetTutorial();

    MORE_FIELDS(Component, tutorial_panel, wall_button, preview_button, guide_button, vr_button, reset_button)

private:
    void Advance() override;
    Task<> LeadTo(Ref<GameObject> entry, std::string step_key);
};

enum class RoomWallTourStep { start, select_wall, curtain_wall, end };

/// Turn to another wall, and give its curtain another cloth.
class RoomWallTutorialPanel : public Tour<RoomWallTourStep> {
public:
    static inline Ref<RoomWallTutorialPanel> instance;

    Ref<GameObject> wall2_button;    ///< has the toggle of a wall; in the sample house a curtain hangs there
    Ref<GameObject> curtain_button;  ///< opens and closes the material drawer
    Ref<GameObject> menu_button;

    Task<> SelectWall();
    Task<> CurtainWall();
    void Reset() override;

    MORE_FIELDS(Component, wall2_button, curtain_button, menu_button)

private:
    void Advance() override;
    Task<> LeadToMenu();
};

enum class RoomPreviewTourStep { start, send_button, end };

/// Through the order form.
class RoomPreviewTutorialPanel : public Tour<RoomPreviewTourStep> {
public:
    static inline Ref<RoomPreviewTutorialPanel> instance;

    Ref<GameObject> send_button;  ///< opens the form
    Ref<engine::Drawer> email_drawer;
    Ref<GameObject> send_email_button, menu_button;

    Task<> SendButton();
    void Reset() override;

    MORE_FIELDS(Component, send_button, email_drawer, send_email_button, menu_button)

private:
    void Advance() override;
};

enum class RoomResetTourStep { start, reset_default, reset_empty, button_menu, end };

/// Put the room back as it was. ResetEmpty begins a side way.
class RoomResetTutorialPanel : public Tour<RoomResetTourStep> {
public:
    static inline Ref<RoomResetTutorialPanel> instance;

    Ref<ResetController> resetController;
    Ref<GameObject> reset_default, reset_empty;  ///< each opens its question
    Ref<GameObject> reset_default_button;        ///< answers the first one
    Ref<GameObject> button_menu;

    Task<> ResetDefault();
    void ResetEmpty();
    Task<> ButtonMenu();
    void Reset() override;

    MORE_FIELDS(Component, resetController, reset_default, reset_empty, reset_default_button, button_menu)

private:
    void Advance() override;
};

enum class RoomVrTourStep { start, button_360, button_vr, button_menu, end };

/// The two ways into the walk. Each return from it goes on.
class RoomVrTutorialPanel : public Tour<RoomVrTourStep> {
public:
    static inline Ref<RoomVrTutorialPanel> instance;

    Ref<GameObject> button_360, button_vr, button_menu;

    void Button360();
    void ButtonVr();
    Task<> ButtonMenu();
    void Reset() override;

    MORE_FIELDS(Component, button_360, button_vr, button_menu)

private:
    void Advance() override;
};
