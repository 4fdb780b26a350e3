/*
 * Gives a tool bar button its resting or its chosen look, by switching two effect objects and
 * recolouring icon and title.
 */
#include "room/interface/FeatureButton.h"

#include "engine/ui/Text.h"

namespace Zimbrel_Zaduv {

static const engine::Known<FeatureButton> known;

void FeatureButton::ActiveButton() { ShowChosen(true); }
void FeatureButton::InactiveButton() { ShowChosen(false); }
void FeatureButton::Reset() { InactiveButton(); }
void FeatureButton::ActiveSelfFeature() { Owner().SetActive(true); }

// Recolours the icon alone; title and effects keep their state.
void FeatureButton::ActiveIcon() {
    if (icon_image) icon_image->SetColor(colorImage_after);
}

void FeatureButton::InactiveIcon() {
    if (icon_image) icon_image->SetColor(colorImage_before);
}

// Each piece is tested by itself, since a button may lack some of them. The two effects get
// opposite states, so only one shows at a time.
void FeatureButton::ShowChosen(bool isChosen) {
    if (beforeFeature_effect) beforeFeature_effect->SetActive(!isChosen);
    if (afterFeature_effect) afterFeature_effect->SetActive(isChosen);
    if (icon_image) icon_image->SetColor(isChosen ? colorImage_after : colorImage_before);
    if (title_text) title_text->SetColor(isChosen ? colorText_after : colorText_before);
}

}  // namespace Zimbrel_Zaduv
