#pragma once
#include "core/Common.h"
#include "core/records/Designs.h"

namespace engine {
class Drawer;
}

/// Keeps the open room in step with the customer's other devices. While nobody works here the room follows what they
/// store. Where both have changed it, the customer says which design she keeps.
class OtherDevices : public Component {
public:
    Ref<engine::Drawer> question;

    void KeepOurs();
    void TakeTheirs();

    void OnUpdate() override;

    MORE_FIELDS(Component, question)
    OPERATIONS(Component, KeepOurs, TakeTheirs)

private:
    void Answer(bool isOurs) const;

    Shared<JsonDefaultValue> latest;  ///< what was stored when they were last heard of
    double quietSince = 0;
};
