#pragma once
#include "core/Common.h"

namespace engine {
class Image;
class Text;
class Toggle;
}  // namespace engine

/// Gives an entry of the earlier side menu the look that belongs to the state of its toggle.
class ToggleInfo : public Component {
public:
    Ref<engine::Toggle> toggle;
    Ref<engine::Text> text;
    Ref<engine::Image> bgCheck, iconCheck, bgUncheck, iconUncheck;
    Color textCheck, textUncheck;

    void SetTogglePanel(bool toggleIsOn);
    void SetToggle(bool toggleIsOn);
    void SetCheckPanel(bool check);
    void SetUncheckPanel(bool uncheck);

    void OnStart() override;

    MORE_FIELDS(Component, toggle, text, bgCheck, iconCheck, bgUncheck, iconUncheck, textCheck, textUncheck)
    OPERATIONS(Component, SetToggle)
};
