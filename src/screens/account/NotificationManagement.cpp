#include "screens/account/NotificationManagement.h"

#include "core/helpers/HelpTool.h"
#include "core/state/SettingApp.h"
#include "core/state/UserManagement.h"
#include "engine/desktop/DesktopServices.h"
#include "engine/desktop/Providers.h"
#include "engine/net/Services.h"
#include "engine/ui/Phrase.h"

using engine::pushMessaging;

static const engine::Known<NotificationManagement> known;

/// The station words its message in English: it does not know the reader's language.
static void Translate(engine::PushMessage& message) {
    const engine::Phrase completed = engine::PhraseOf("renders.notice");
    if (engine::CurrentLanguage() == engine::Language::English || message.data["title"] != completed.en) return;
    message.data = {{"title", completed.InLanguage()}, {"body", engine::Say("renders.notice-detail")}};
}

void NotificationManagement::Setup() {
    InitScheduleNotification();
    CancelScheduleNotification();
    if (std::exchange(isSetUp, true)) return;
    pushMessaging.tokenReceived.Add(this, [this](std::string token) { OnTokenReceived(std::move(token)); });
    pushMessaging.messageReceived.Add(this, [this](const engine::PushMessage& each) { OnMessageReceived(each); });
    pushMessaging.isWanted = [](engine::PushMessage& message) {
        Translate(message);
        return !Zimbrel_Zaduv::SettingApp::instance || Zimbrel_Zaduv::SettingApp::instance->renderNoti_isOn;
    };
    Zimbrel_Zaduv::UserManagement::userChanged.Add(this, [this] {
        receiving = {};
        user_token.clear();
    });
}

void NotificationManagement::SetUser(const std::string& user_key) {
    // A station may share its data folder with the application, whose messages it must not take.
    const auto settings = Zimbrel_Zaduv::SettingApp::instance;
    const bool isStation = settings && settings->appInfo->renderMode;
    if (!isStation && !engine::Services().database.empty()) receiving = pushMessaging.Receive(user_key);
}

void NotificationManagement::OnTokenReceived(std::string token) {
    user_token = std::move(token);
    Log("Received Registration Token");
}

void NotificationManagement::OnMessageReceived(const engine::PushMessage& message) {
    Log("Received a new message from: {}", message.sender);
}

// ---- Sending ----

void NotificationManagement::SendNotificationInfo(std::string message_title, std::string message_body,
                                                  std::string usertoken) {
    title_noti = std::move(message_title);
    body_noti = std::move(message_body);
    token_noti = std::move(usertoken);
    SendNotification();
}

static Task<> Report(Task<std::string> call) {
    try {
        co_await std::move(call);
        Log("Success Send Notification");
    } catch (const std::exception& error) {
        Log("Not Success Send Notification");
        Log("Error : {}", error.what());
    }
}

void NotificationManagement::SendNotification() {
    if (!token_noti.empty()) Start(Report(SendNotificationTask()));
}

Task<std::string> NotificationManagement::SendNotificationTask() {
    Log(title_noti);
    Log(body_noti);
    return engine::CallFunction("sendNotification",
                                {{"title", title_noti}, {"body", body_noti}, {"messagetoken", token_noti}});
}

// ---- The reminder ----

void NotificationManagement::ScheduleNotification() {
    constexpr double twoHours = 2 * 60 * 60;
    if (isScheduled || !isInit) return;
    androidScheduledNotificationID =
        engine::ScheduleNotification(engine::Say("menu.reminder"), engine::Say("menu.reminder-detail"), twoHours);
    isScheduled = true;
}

void NotificationManagement::CancelScheduleNotification() {
    if (std::exchange(isScheduled, false)) engine::CancelNotification(androidScheduledNotificationID);
}

void NotificationManagement::OnPause(bool paused) {
    isPaused = paused;
    Log("Application {} at {} seconds", paused ? "paused" : "resume", HelpTool::NowAsStored());
    if (paused) ScheduleNotification();
    else CancelScheduleNotification();
}

void NotificationManagement::OnQuit() {
    Log("Application quit at {} seconds", HelpTool::NowAsStored());
    ScheduleNotification();
}
