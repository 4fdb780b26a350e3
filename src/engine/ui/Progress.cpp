/*
 * Clamps a wanted share to 0 to 1 and, only where that is a change, redraws the parts there are
 * and then tells valueChanged; NaN is ignored.
 */
#include "engine/ui/Progress.h"

#include "engine/ui/Image.h"
#include "engine/ui/Text.h"

namespace engine {

static const Known<Progress> known;

void Progress::SetValue(float wanted) {
    if (std::isnan(wanted) || !Differs(value, std::clamp(wanted, 0.f, 1.f))) return;
    Show();
    valueChanged(value);
}

void Progress::Show() const {
    if (bar) bar->SetAnchorMax({value, bar->AnchorMax().y});
    if (filled) filled->SetFillAmount(value);
    if (percent) percent->SetText(fmt::format("{:.0f}%", value * 100));
}

}  // namespace engine
