/*
 * Defines one file-local engine::Known object for SettingApp, constructed during static
 * initialisation.
 */
#include "core/earlier/SettingApp.h"

static const engine::Known<SettingApp> known;
