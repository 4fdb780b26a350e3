#include "core/state/UserManagement.h"
#include "core/helpers/HelpTool.h"
#include "core/state/DataManagement.h"
#include "core/state/SettingApp.h"
#include "engine/pictures/Highlight.h"
#include "engine/pictures/Texture.h"
#include "engine/ui/Drawer.h"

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

void UserManagement::ForgetUser() {
    SignedInUser::ForgetUser();
    checkPlan = false;
}

void UserManagement::ExitRoom() {
    if (!exitRoom) return;
    leavingRoom();
    exitRoom = false;
}

void UserManagement::ResetTutorial() {
    DataManagement::instance->jsonUserInformation.jsonUserTutorial = {};
    lessonsBeginAnew();
}

}  // namespace Zimbrel_Zaduv
