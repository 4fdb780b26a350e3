#include "ui/widgets/PanelInfo.h"

static const engine::Known<PanelInfo> known;
