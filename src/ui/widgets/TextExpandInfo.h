#pragma once
#include "core/Common.h"

namespace engine {
class Text;
}

namespace Zimbrel_Zaduv {

/// A title that unfolds a text below it: one entry of the help, privacy and terms pages.
class TextExpandInfo : public Component {
public:
    Ref<GameObject> content;  ///< the list that it stands in
    Ref<engine::Text> title_text, content_text;
    Ref<GameObject> content_panel, bottomContent_padding;  ///< shown while it is open
    Ref<GameObject> arrow_icon;
    Color activeColor_text, inactiveColor_text;  ///< of the text; the second until it has first been laid out
    bool isSetup = false;
    bool isExpand = false;

    void ToggleExpandText();
    void OpenExpandText() { Expand(true); }
    void CloseExpandText() { Expand(false); }
    Task<> RefreshContent();

    MORE_FIELDS(Component, content, title_text, content_text, content_panel, bottomContent_padding, arrow_icon,
                activeColor_text, inactiveColor_text)
    OPERATIONS(Component, ToggleExpandText, OpenExpandText, CloseExpandText)

private:
    void Expand(bool isOpen);
};

}  // namespace Zimbrel_Zaduv
