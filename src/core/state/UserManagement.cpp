#include "core/state/UserManagement.h"
#include "core/helpers/HelpTool.h"
#include "core/state/LoadTest.h"
#include "core/state/SettingApp.h"
#include "delivery/FirebaseUserDataManagement.h"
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

Task<> UserManagement::PostEventTest(std::string page_key, std::string event_key, std::string type_key,
                                     AppDataKey app_keys, std::string product_key, std::string texture_key,
                                     std::optional<JsonRender> jsonRender, int index) {
    if (!ArePostsWanted()) co_return;
    const bool isPosted =
        co_await Post({page_key, event_key, type_key, app_keys, product_key, texture_key, std::move(jsonRender)});
    if (isPosted) Log("<color=green>Success Event :{} At {}</color>", index, HelpTool::NowAsStored());
    load_test::Count(load_test::Trial::Event, isPosted);
}

void UserManagement::ForgetUser() {
    SignedInUser::ForgetUser();
    EndSignIn();
    checkPlan = false;
}

void UserManagement::ExitRoom() {
    if (!exitRoom) return;
    leavingRoom();
    exitRoom = false;
}

void UserManagement::ResetTutorial() {
    Start(FirebaseUserDataManagement::PostUserInformation([](JsonUserInformation& own) { own.jsonUserTutorial = {}; }));
    lessonsBeginAnew();
}

}  // namespace Zimbrel_Zaduv
