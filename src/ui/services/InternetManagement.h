#pragma once
#include "core/Common.h"

namespace engine {
class Ping;
}

/// Finds out once, at its start, whether the internet can be reached.
class InternetManagement : public Component {
public:
    static inline Ref<InternetManagement> instance;
    static constexpr double waitingTime = 5;  ///< seconds

    /// Left empty, it is that of the services' settings. Without any, nothing is sent and a network is enough.
    std::string pingAddress;
    bool internetConnectBool = false;

    void InternetAvailable() { internetConnectBool = true; }
    void InternetIsNotAvailable() { internetConnectBool = false; }

    void OnStart() override;
    void OnUpdate() override;
    MORE_FIELDS(Component, pingAddress)

private:
    std::shared_ptr<engine::Ping> ping;  ///< while it is under way
    double pingStartTime = 0;
};

/// Has no work yet: scenes may name it.
class TouchManagement : public Component {
public:
    static inline Ref<TouchManagement> instance;
};
