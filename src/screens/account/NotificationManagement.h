#pragma once
#include "core/Common.h"

/// Knows the address under which this device gets push messages.
class NotificationManagement : public Component {
public:
    static inline Ref<NotificationManagement> instance;

    std::string user_token;  ///< empty on a device without such messages

    void OnCreate() override;
};
