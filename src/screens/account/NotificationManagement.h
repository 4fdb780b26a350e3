#pragma once
#include "core/Common.h"

namespace engine {
struct PushMessage;
}

/// Knows the address under which the signed-in user gets push messages on this device, sends them for the render
/// station, and reminds a user who has left the application in the background.
class NotificationManagement : public Component {
public:
    static inline Ref<NotificationManagement> instance;

    std::string user_token;                         ///< empty until the messaging service has given one to the user
    std::string title_noti, body_noti, token_noti;  ///< the message that is sent, and the device that gets it

    int androidScheduledNotificationID = 0;  ///< of the reminder
    bool isInit = false;                     ///< reminders can be scheduled
    bool isScheduled = false;
    bool isPaused = false;

    void Setup();
    /// Receives for this user until they go.
    void SetUser(const std::string& user_key);
    void OnTokenReceived(std::string token);
    void OnMessageReceived(const engine::PushMessage& message);

    /// Returns at once; how it ended is only logged. An empty token sends nothing.
    void SendNotificationInfo(std::string message_title, std::string message_body, std::string usertoken);
    void SendNotification();
    Task<std::string> SendNotificationTask();

    void InitScheduleNotification() { isInit = true; }
    void ScheduleNotification();
    void CancelScheduleNotification();

    void OnStart() override { Setup(); }
    void OnPause(bool paused) override;
    void OnQuit() override;

    OPERATIONS(Component, SendNotification, InitScheduleNotification, ScheduleNotification, CancelScheduleNotification)

private:
    engine::Subscription receiving;
    bool isSetUp = false;
};
