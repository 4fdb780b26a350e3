/*
 * Holds the `Known` object of PanelInfo, a component that merely carries a reference.
 */
#include "ui/widgets/PanelInfo.h"
#include "ui/widgets/PagePanel.h"

static const engine::Known<PanelInfo> known;
