#pragma once
#include "core/Common.h"

namespace engine {
class InputField;
}

/// Developer mode, in which staff see SKUs and further tools. It is on while the preference "access_dev" is 1.
/// It grants no right: what an account may write is for the database to say.
class DeverloperController : public Component {
public:
    static inline Ref<DeverloperController> instance;
    /// The environment variable that holds the access code. Without it no code is right.
    static constexpr const char* codeSetting = "ZIMBREL_DEVELOPER_CODE";

    Ref<GameObject> panel;
    Ref<engine::InputField> password_input;

    void OpenDeveloperPanel();
    void CloseDeveloperPanel();
    void AccessDeverloperMode();
    static void OffDeverloperMode();

    MORE_FIELDS(Component, panel, password_input)
    OPERATIONS(Component, OpenDeveloperPanel, CloseDeveloperPanel, AccessDeverloperMode)
};
