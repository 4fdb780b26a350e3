#pragma once
#include "core/Common.h"

namespace engine {
class Text;
}

namespace Zimbrel_Zaduv {

/// One of a row of tabs, of which one is chosen: a setting of the house, or a floor of its plan.
class HouseTab : public Component {
public:
    Ref<engine::Text> name_text;
    Ref<GameObject> beforeClick_effect, afterClick_effect;
    Color beforeClick_color, afterClick_color;  ///< of the name; its page gives them

    void ActiveButton() { Show(true); }
    void InactiveButton() { Show(false); }

    MORE_FIELDS(Component, name_text, beforeClick_effect, afterClick_effect)

private:
    void Show(bool isChosen);
};

}  // namespace Zimbrel_Zaduv
