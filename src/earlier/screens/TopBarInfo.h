#pragma once
#include "core/state/AppPanelController.h"

namespace engine {
class Drawer;
}

/// The way out of the room, in the top bar, and out of the program.
class TopBarInfo : public Component, public IPanelController {
public:
    Ref<GameObject> backButton, burgerMenuButton;
    Ref<engine::Drawer> save_drawer;  ///< asks whether to save first

    /// The room holds something that would be lost, and nobody has asked yet.
    static bool MustAsk();
    /// Leaves the room, or opens the reminder where it must.
    void BackToSelectHousePanel();
    /// Leaves the room, after the answer where it must ask. False where the user stays.
    Task<bool> Leave();
    /// The reminder was sent away: the next way out asks again.
    void StayInRoom();
    void Logout() override;

    void OnStart() override;

    MORE_FIELDS(Component, backButton, burgerMenuButton, save_drawer)
    OPERATIONS(Component, BackToSelectHousePanel, StayInRoom)

private:
    Task<> LeaveThenQuit();
    Task<bool> IsAllSent();

    bool isQuitting = false;  ///< as soon as all is sent; who closes the window again does not wait for that
};
