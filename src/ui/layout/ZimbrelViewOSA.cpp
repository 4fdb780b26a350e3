/*
 * Hands the getting and setting of a list's parameters to its panel, with its own object as the
 * list.
 */
#include "ui/layout/ZimbrelViewOSA.h"
#include "ui/layout/ZimbrelViewPanel.h"

static const engine::Known<ZimbrelViewOSA> known;

JsonOSAParams ZimbrelViewOSA::GetJsonOSAParams() const { return zimbrelViewPanel->GetJsonOSAParams(&Owner()); }

void ZimbrelViewOSA::SetJsonOSAParams(const JsonOSAParams& json) const {
    zimbrelViewPanel->SetJsonOSAParams(&Owner(), json);
}
