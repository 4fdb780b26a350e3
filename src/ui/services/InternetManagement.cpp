#include "ui/services/InternetManagement.h"

#include "engine/device/Device.h"
#include "engine/net/Ping.h"
#include "engine/net/Services.h"

static const engine::Known<InternetManagement> known;
static const engine::Known<TouchManagement> knownTouch;

void InternetManagement::OnStart() {
    if (!engine::device::IsOnline()) return InternetIsNotAvailable();
    if (pingAddress.empty()) pingAddress = engine::Services().ping;
    if (pingAddress.empty()) return InternetAvailable();
    ping = std::make_shared<engine::Ping>(pingAddress);
    pingStartTime = engine::GameTime();
}

void InternetManagement::OnUpdate() {
    if (!ping) return;
    internetConnectBool = ping->IsDone();
    if (internetConnectBool || engine::GameTime() - pingStartTime >= waitingTime) ping = nullptr;
}
