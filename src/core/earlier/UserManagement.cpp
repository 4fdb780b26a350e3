/*
 * Decides whether analytics posts are wanted and takes the user out of a room. Both go through the
 * shared instances of the settings, the hub and the data, which must exist first.
 */
#include "core/earlier/UserManagement.h"
#include "core/earlier/DataManagement.h"
#include "core/earlier/ScreenController.h"
#include "core/earlier/SettingApp.h"
#include "engine/pictures/Highlight.h"
#include "screens/earlier/selection/HousePanelInfo.h"

static const engine::Known<UserManagement> known;

bool UserManagement::ArePostsWanted() const { return !isGuestUser && SettingApp::instance->appInfo->isPostEvent; }

void UserManagement::ExitRoom() {
    if (!exitRoom) return;
    ScreenController& hub = *ScreenController::instance;
    hub.HideRoom();
    if (!backHome && hub.housePanelInfo) hub.housePanelInfo->OpenPanel();
    hub.CloseRoomPanel();
    // A house_mode_key of "l" gives "Go Back L"; with backHome set it is "Go Back Home".
    hub.CallEvent("Go Back " +
                  (backHome ? "Home" : engine::Upper(DataManagement::instance->appDataKey.house_mode_key)));
}
