#include "devtools/DeverloperController.h"

#include "engine/device/Preferences.h"

void DeverloperController::OffDeverloperMode() {
    Log("Access Deverloper Mode : Off");
    engine::preferences::SetInt("access_dev", 0);
}
