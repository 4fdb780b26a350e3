/*
 * Defines one file-local engine::Known object for PanelInfo, constructed during static
 * initialisation.
 */
#include "core/PanelInfo.h"

static const engine::Known<PanelInfo> known;
