/*
 * Opens the developer panel after a long press and switches developer mode by a code. Pressing
 * starts a timed wait, and releasing or leaving the element asks it to stop. The panel's code
 * check then sets the preference, which lasts until it is switched off.
 */
#include "devtools/DeverloperController.h"

#include "core/AllKnown.h"
#include "core/state/SettingApp.h"
#include "engine/device/Preferences.h"
#include "engine/ui/InputField.h"

/// In a beta build, a long press on its element opens the developer panel.
class DeverloperTrigger : public engine::Widget, public engine::IPressHandler {
public:
    float holdTime = 1;  ///< seconds

    void OnPointerDown(const engine::PointerEvent&) override { Start(AwaitLongPress(press.get_token())); }
    // The exchange puts a fresh stop source in place before the old one is stopped. Without it the
    // next press would start with a token that is already stopped.
    void OnPointerUp(const engine::PointerEvent&) override { std::exchange(press, {}).request_stop(); }
    void OnPointerLeave(const engine::PointerEvent& event) override { OnPointerUp(event); }

    static void OnLongPress() {
        if (!Zimbrel_Zaduv::SettingApp::instance->appInfo->isBeta) return;
        Log("Open Developer Panel");
        DeverloperController::instance->OpenDeveloperPanel();
    }

    MORE_FIELDS(engine::Widget, holdTime)

private:
    Task<> AwaitLongPress(std::stop_token released) {
        co_await Seconds(holdTime, std::move(released));
        OnLongPress();
    }

    std::stop_source press;
};

static const AllKnown<DeverloperController, DeverloperTrigger> known;

void DeverloperController::OpenDeveloperPanel() {
    panel->SetActive(true);
    password_input->Focus();
}

void DeverloperController::CloseDeveloperPanel() {
    // Emptied before hiding, so that the code is not still there when the panel next opens.
    password_input->SetValue("");
    panel->SetActive(false);
}

void DeverloperController::AccessDeverloperMode() {
    const char* code = std::getenv(codeSetting);
    // A wrong code changes nothing and leaves the panel open for another try.
    if (!code || !*code || password_input->Value() != code) return;
    Log("Access Deverloper Mode : Success");
    engine::preferences::SetInt("access_dev", 1);
    CloseDeveloperPanel();
}

void DeverloperController::OffDeverloperMode() {
    Log("Access Deverloper Mode : Off");
    engine::preferences::SetInt("access_dev", 0);
}
