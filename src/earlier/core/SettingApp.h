#pragma once
#include "core/state/RunSettings.h"

/// The run settings of the earlier screens. Their start-up update names the environment.
class SettingApp : public RunSettings {
public:
    static inline Ref<SettingApp> instance;
};
