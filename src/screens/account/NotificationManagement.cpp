#include "screens/account/NotificationManagement.h"

#include "engine/net/Providers.h"

static const engine::Known<NotificationManagement> known;

void NotificationManagement::OnCreate() {
    engine::pushMessaging.tokenReceived.Add(this, [this](std::string token) { user_token = std::move(token); });
}
