#include "screens/account/SystemApp.h"

#include "core/hub/ScreenController.h"
#include "core/state/SettingApp.h"
#include "engine/ui/InputField.h"
#include "engine/ui/Phrase.h"
#include "screens/account/LoginController.h"
#include "screens/account/ZimbrelLogin.h"

using engine::Snapshot;

static const engine::Known<SystemApp> known;

/// One switch that cannot be read does not close the others.
static JsonSystemApp SwitchesIn(const Snapshot& app) { return app.ReadableAs<JsonSystemApp>().As<JsonSystemApp>(); }

engine::DatabaseReference SystemApp::System() const {
    return engine::DatabaseRoot().Child(appInfo->applicationType).Child("system");
}

void SystemApp::SetSystem() {
    appInfo = Zimbrel_Zaduv::SettingApp::instance->appInfo;
    jsonAllRecommend = {};
    added = System().OnChildAdded([this](const Snapshot& child) { HandleChildAdded(child); });
    const engine::DatabaseReference controller = System().Child("controller");
    changed = controller.Listen({.added = [this](const Snapshot& child) { CatchUpWith(child); },
                                 .changed = [this](const Snapshot& child) { HandleChildChanged(child); }});
}

/// The two listeners reach the database one after the other. A switch in between is no change to the second: it comes
/// as what is there first.
void SystemApp::CatchUpWith(const Snapshot& child) {
    if (child.Key() != "app" || !isGetSystem) return;
    if (engine::Write(SwitchesIn(child)) != engine::Write(jsonSystemApp)) HandleChildChanged(child);
}

Task<> SystemApp::GetSystem() {
    isGetSystem = false;
    const Snapshot app = co_await System().Child("controller/app").Get();
    if (!app.Exists()) co_return;
    Log(app.Json());
    jsonSystemApp = SwitchesIn(app);
    co_await SetSystemData();
}

Task<> SystemApp::SetSystemData() {
    isGetSystem = !jsonSystemApp.status.empty();
    if (!isGetSystem) co_return;
    appInfo->isPostEvent = jsonSystemApp.isPostEvent;
    ShowStatus();
    while (!zimbrelLogin->isAfterAuth) co_await NextFrame();
    ShowProviders();
}

void SystemApp::SetLogin() {
    if (jsonSystemApp.status == "Close") ShowStatus();
}

void SystemApp::HandleChildAdded(const Snapshot& child) {
    Log("HandleAdd");
    Log("{} is Add", child.Key());
    if (child.Key() == "recommend") {
        Log(child.Json());
        jsonAllRecommend = child.As<JsonAllRecommend>();
        recommendRead();
    } else if (child.Key() == "controller") {
        Log(child.Child("app").Json());
        jsonSystemApp = SwitchesIn(child.Child("app"));
        Start(SetSystemData());
    }
}

void SystemApp::HandleChildChanged(const Snapshot& child) {
    Log("HandleChanged");
    Log("{} is Update", child.Key());
    if (child.Key() != "app") return;
    jsonSystemApp = SwitchesIn(child);
    appInfo->isPostEvent = jsonSystemApp.isPostEvent;
    ShowStatus();
    if (zimbrelLogin->isAfterAuth) ShowProviders();
}

void SystemApp::ShowStatus() const {
    const bool isClosed = jsonSystemApp.status == "Close";
    if (const auto field = engine::InputField::Focused(); field && isClosed)
        field->Leave();  // the notice stops no keys
    std::optional<std::string> notice;
    if (isClosed) notice = jsonSystemApp.message.empty() ? engine::Say("start.closed") : jsonSystemApp.message;
    Zimbrel_Zaduv::ScreenController::instance->SetClosedNotice(std::move(notice));
}

void SystemApp::ShowProviders() const {
    zimbrelLogin->loginController->ShowProviders(jsonSystemApp.loginGoogle, jsonSystemApp.loginFacebook,
                                                 jsonSystemApp.loginApple && zimbrelLogin->isSupportApple);
}
