#include "earlier/core/UserManagement.h"
#include "earlier/core/DataManagement.h"
#include "earlier/core/ScreenController.h"
#include "earlier/core/SettingApp.h"
#include "earlier/screens/selection/HousePanelInfo.h"
#include "engine/pictures/Highlight.h"

static const engine::Known<UserManagement> known;

bool UserManagement::ArePostsWanted() const { return !isGuestUser && SettingApp::instance->appInfo->isPostEvent; }

void UserManagement::ExitRoom() {
    if (!exitRoom) return;
    ScreenController& hub = *ScreenController::instance;
    // Whoever had something to save has been asked, so what differs goes. Where nobody asks, as at a sign-out, it
    // stays.
    if (hub.IsInRoom() && roomChanged()) RoomScene::Of(hub).scene_key.clear();
    hub.HideRoom();
    if (!backHome && hub.housePanelInfo) hub.housePanelInfo->OpenPanel();
    hub.CloseRoomPanel();
    hub.CallEvent("Go Back " +
                  (backHome ? "Home" : engine::Upper(DataManagement::instance->appDataKey.house_mode_key)));
}
