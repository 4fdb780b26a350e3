#include "core/earlier/UserManagement.h"
#include "core/earlier/DataManagement.h"
#include "core/earlier/ScreenController.h"
#include "core/earlier/SettingApp.h"
#include "engine/pictures/Highlight.h"
#include "room/editing/TouchController.h"

static const engine::Known<UserManagement> known;

Task<> UserManagement::PostEvent(std::string page_key, std::string event_key, std::string type_key, AppDataKey app_keys,
                                 std::string product_key, std::string texture_key,
                                 std::optional<JsonRender> jsonRender) {
    if (!SettingApp::instance->appInfo->isPostEvent) co_return;
    if (co_await Post({page_key, event_key, type_key, app_keys, product_key, texture_key, std::move(jsonRender)}))
        Log("Success PostEvent!!");
}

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
