#include "core/state/UserManagement.h"
#include "core/helpers/HelpTool.h"
#include "core/hub/ScreenController.h"
#include "core/state/DataManagement.h"
#include "core/state/SettingApp.h"
#include "core/state/TutorialManagement.h"
#include "devtools/TestManagement.h"
#include "engine/pictures/Highlight.h"
#include "engine/pictures/Texture.h"
#include "engine/ui/Drawer.h"
#include "room/editing/TouchController.h"

namespace Zimbrel_Zaduv {

static const engine::Known<UserManagement> known;

bool UserManagement::ArePostsWanted() const {
    const AppInformation& settings = *SettingApp::instance->appInfo;
    return settings.isPostEvent && !settings.renderMode;
}

Task<bool> UserManagement::Post(Happening happening) {
    try {
        co_return co_await SignedInUser::Post(std::move(happening));
    } catch (const std::exception& error) {
        Log("TryCatch Exception : {}", error.what());
        co_return false;
    }
}

Task<> UserManagement::PostEventTest(std::string page_key, std::string event_key, std::string type_key,
                                     AppDataKey app_keys, std::string product_key, std::string texture_key,
                                     std::optional<JsonRender> jsonRender, int index) {
    if (!ArePostsWanted()) co_return;
    const bool isPosted =
        co_await Post({page_key, event_key, type_key, app_keys, product_key, texture_key, std::move(jsonRender)});
    if (isPosted) Log("<color=green>Success Event :{} At {}</color>", index, HelpTool::NowAsStored());

    TestManagement& test = *TestManagement::instance;
    ++(isPosted ? test.index_success_event : test.index_fail_event);
    test.IsFinishedLoopEvent();
}

void UserManagement::ForgetUser() {
    SignedInUser::ForgetUser();
    roomChanged = checkPlan = isSetProfile = isUpdateLastVisited = isUpdateSaveAs = false;
}

void UserManagement::ExitRoom() {
    if (!exitRoom) return;
    TouchController::instance->ResetCurrentITouchable(false);
    ScreenController::instance->LeaveRoom();
    exitRoom = false;
}

void UserManagement::ResetTutorial() {
    DataManagement::instance->jsonUserInformation.jsonUserTutorial = {};
    TutorialManagement::instance->ResetTutorial();
}

}  // namespace Zimbrel_Zaduv
