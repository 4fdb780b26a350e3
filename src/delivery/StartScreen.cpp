#include "delivery/StartScreen.h"

#include "engine/device/Device.h"

static const engine::Known<StartScreen> known;

void StartScreen::OnUpdate() {
    connectingFor = update->Stage() == UpdateStage::Connecting ? connectingFor + engine::DeltaTime() : 0;
    offlineFor = IsLineDead() ? offlineFor + engine::DeltaTime() : 0;
    const Ref<GameObject> message = Message();
    if (message == shown) return;
    if (shown) shown->SetActive(false);
    shown = message;
    shown->SetActive(true);
}

/// The database notices a broken line only after more than a minute.
bool StartScreen::IsLineDead() {
    const double before = std::exchange(received, update->Received());
    if (update->Stage() == UpdateStage::Downloading) return received == before;
    return !engine::IsDatabaseReachable() || !engine::device::IsOnline();
}

Ref<GameObject> StartScreen::Message() const {
    constexpr double shortWait = 4, longWait = 15;  // seconds: a first attempt that fails is no news yet
    if (offlineFor > shortWait && update->Stage() < UpdateStage::Done) {
        const engine::Trouble trouble = engine::DatabaseTrouble();
        return trouble == engine::Trouble::WrongClock   ? wrongClock
               : trouble == engine::Trouble::Impostor   ? impostor
               : trouble == engine::Trouble::ServerBusy ? waitingForService
                                                        : waitingForConnection;
    }
    switch (update->Stage()) {
        case UpdateStage::Connecting:
            if (connectingFor < longWait) return connecting;
            return engine::HasDatabaseAnswered() ? waitingForService : waitingForConnection;
        case UpdateStage::Checking: return checking;
        case UpdateStage::Downloading: return downloading;
        case UpdateStage::Done: return ready;
        case UpdateStage::Outdated: return outdated;
        case UpdateStage::NoConnection: return noConnection;
        case UpdateStage::BadContent: return badContent;
        case UpdateStage::CannotSave: return cannotSave;
        case UpdateStage::StationBehind: return stationBehind;
    }
    return connecting;
}
