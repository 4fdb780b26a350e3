/*
 * Tries out sign-in, push messages, local notifications and the headset from one panel. On start
 * it subscribes to tokens and messages, and takes over a token that is already known. The token is
 * shown and kept for copying, while a test message goes to whichever device is named in the input
 * field. The headset is switched separately, by starting or stopping its session.
 */
#include "core/Common.h"
#include "engine/desktop/DesktopServices.h"
#include "engine/desktop/Providers.h"
#include "engine/device/Headset.h"
#include "engine/input/Desktop.h"
#include "engine/ui/InputField.h"
#include "engine/ui/Text.h"
#include "screens/account/NotificationManagement.h"

using engine::Headset, engine::pushMessaging;

/// Lets staff try push messages, local notifications and the headset on a device.
class NotiTest : public Component {
public:
    Ref<engine::Text> loginTokenText, messageTokenText, messageText;
    Ref<engine::InputField> inputToken;  ///< the device that gets the test message
    // Starts as true, so the first switch stops the headset.
    bool isVRMode = true;
    int androidScheduledNotificationID = 0;  ///< only the latest can be cancelled

    Task<> AnonymousAuthen();
    void CopyToClipboard() const { engine::SetClipboard(messagetoken); }
    Task<> SendNotification();
    void ScheduleNotification();
    void CancelScheduleNotification() const { engine::CancelNotification(androidScheduledNotificationID); }
    void SwitchVRMode();

    void OnStart() override;

    MORE_FIELDS(Component, loginTokenText, messageTokenText, messageText, inputToken)
    OPERATIONS(Component, AnonymousAuthen, CopyToClipboard, SendNotification, ScheduleNotification,
               CancelScheduleNotification, SwitchVRMode)

private:
    void OnTokenReceived(std::string token);
    void OnMessageReceived(const engine::PushMessage& message);
    static Task<> StartXR();
    static void StopXR();

    std::string messagetoken;
};
static const engine::Known<NotiTest> known;

void NotiTest::OnStart() {
    pushMessaging.tokenReceived.Add(this, [this](std::string token) { OnTokenReceived(std::move(token)); });
    pushMessaging.messageReceived.Add(this, [this](const engine::PushMessage& each) { OnMessageReceived(each); });
    // The application was told the token when it started.
    const auto service = NotificationManagement::instance;
    // Goes through the same method as a new token, so the text and the copy for the clipboard
    // agree.
    if (service && !service->user_token.empty()) OnTokenReceived(service->user_token);
}

Task<> NotiTest::AnonymousAuthen() {
    try {
        const auto user = co_await engine::SignInProvider::Of(engine::Provider::Anonymous).SignIn();
        Log("User signed in successfully: {} ({})", user.givenName, user.id);
        loginTokenText->SetText(user.id);
    } catch (const std::exception& error) {
        // A failed sign-in ends here in the log, and loginTokenText keeps what it showed before.
        LogError("SignInAnonymouslyAsync encountered an error: {}", error.what());
    }
}

void NotiTest::OnTokenReceived(std::string token) {
    Log("Received Registration Token");
    // Shown before the move below, after which the parameter's content can no longer be relied on.
    messageTokenText->SetText(token);
    messagetoken = std::move(token);
    Log("get token");
}

void NotiTest::OnMessageReceived(const engine::PushMessage& message) {
    Log("Received a new message from: {}", message.sender);
    std::string lines;
    for (const auto& [key, value] : message.data) lines += fmt::format("{}   {}\n", key, value);
    // Replaces the message shown before. A message without data leaves the text empty.
    messageText->SetText(lines);
}

Task<> NotiTest::SendNotification() {
    Log("Send Notification..");
    std::map<std::string, std::string> payload{
        {"title", "title"}, {"body", "body"}, {"messagetoken", inputToken->Value()}};
    try {
        co_await engine::CallFunction("sendNotification", std::move(payload));
    } catch (const std::exception&) {
        // What is tried here is whether the message arrives.
    }
}

void NotiTest::ScheduleNotification() {
    constexpr double oneMinute = 60;
    // The new number takes the place of the last one, and CancelScheduleNotification reads it from
    // there.
    androidScheduledNotificationID = engine::ScheduleNotification("Zimbrel", "Your Text", oneMinute);
}

void NotiTest::SwitchVRMode() {
    isVRMode = !isVRMode;
    Log(isVRMode ? "VR Mode" : "Normal Mode");
    // Initializing has to be awaited, so StartXR runs as a task and this method returns before the
    // headset is ready. Stopping is done by the time StopXR returns.
    if (isVRMode) Start(StartXR());
    else StopXR();
}

Task<> NotiTest::StartXR() {
    Log("Initializing XR...");
    // The headset may be started only once it is initialized, so a failure ends the task here.
    if (!co_await Headset::Current().Initialize())
        co_return LogError("Initializing XR Failed. Check Editor or Player log for details.");
    Log("Starting XR...");
    Headset::Current().Start();
}

void NotiTest::StopXR() {
    Log("Stopping XR...");
    // The reverse of StartXR: the running session is stopped before what it was built on is taken
    // down.
    Headset::Current().Stop();
    Headset::Current().Deinitialize();
    Log("XR stopped completely.");
}
