#pragma once
#include "core/Common.h"

namespace engine {
class Text;
}

/// A dark and a white overlay that take all taps, each with a label. Each is a switch, not a counter: the last call
/// decides.
class Freezer : public Component {
public:
    Ref<GameObject> overlay, overlay_white;
    Ref<engine::Text> text, text_white;

    void FreezeScreen(bool freeze);
    void FreezeScreenWithText(bool freeze, const std::string& status);
    void FreezeScreenWhite(bool freeze);
    void FreezeScreenWhiteWithText(bool freeze, const std::string& status);

    MORE_FIELDS(Component, overlay, overlay_white, text, text_white)
    OPERATIONS(Component, FreezeScreen, FreezeScreenWhite)
};

/// Covers the sign-in while it works.
class ProcessPanelInfo : public Freezer {};
