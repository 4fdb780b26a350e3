#include "earlier/core/SettingApp.h"

static const engine::Known<SettingApp> known;
