#pragma once
#include "room/scene/Declarations.h"
#include "ui/widgets/Abilities.h"

namespace Zimbrel_Zaduv {

/// One button of the room's tool bar. Each of its four visible pieces may be missing; the bar hands it its colours.
class FeatureButton : public Component, public IButton {
public:
    Ref<engine::Graphic> icon_image;
    Ref<engine::Text> title_text;
    Color colorImage_before, colorImage_after, colorText_before, colorText_after;  ///< at rest, and chosen
    Ref<GameObject> beforeFeature_effect, afterFeature_effect;                     ///< shown at rest, and when chosen

    void ActiveButton() override;
    void InactiveButton() override;
    virtual void Reset();
    /// Shows or hides itself for the present view, in the bar's usual state.
    virtual void ActiveSelfFeature();
    /// Shows or hides itself for the bar's state after a catalogue was put away.
    virtual void ActiveMode() {}
    void ActiveIcon();
    void InactiveIcon();

    MORE_FIELDS(Component, icon_image, title_text, beforeFeature_effect, afterFeature_effect)

private:
    void ShowChosen(bool isChosen);
};

}  // namespace Zimbrel_Zaduv
