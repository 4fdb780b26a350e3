#include "core/earlier/UserManagement.h"
#include "core/earlier/DataManagement.h"
#include "core/earlier/ScreenController.h"
#include "core/earlier/SettingApp.h"
#include "engine/pictures/Highlight.h"
#include "room/editing/TouchController.h"

static const engine::Known<UserManagement> known;

bool UserManagement::ArePostsWanted() const { return SettingApp::instance->appInfo->isPostEvent; }

void UserManagement::ExitRoom() {
    if (!exitRoom) return;
    ScreenController& hub = *ScreenController::instance;
    TouchController::instance->ResetCurrentITouchable(false);
    hub.HideActiveScene();
    hub.mainCam->SetActive(true);
    if (!backHome) hub.backToHousePanel();
    hub.CloseRoomPanel();
    hub.CallEvent("Go Back " +
                  (backHome ? "Home" : engine::Upper(DataManagement::instance->appDataKey.house_mode_key)));
}
