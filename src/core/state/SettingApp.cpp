#include "core/state/SettingApp.h"
#include "engine/input/Input.h"

namespace Zimbrel_Zaduv {

static const engine::Known<SettingApp> known;

void SettingApp::OnCreate() {
    appInfo->applicationType = appInfo->isBeta ? "Beta" : "Production";
    RunSettings::OnCreate();
}

void SettingApp::SetMultiTouch(bool active) {
    multiTouchEnabled = active;
    engine::input.SetMultiTouch(active);
}

}  // namespace Zimbrel_Zaduv
