#include "ui/widgets/earlier/MenuController.h"
#include "core/earlier/DataManagement.h"
#include "core/earlier/ScreenController.h"
#include "engine/ui/Toggle.h"
#include "screens/earlier/ToggleInfo.h"

static const engine::Known<MenuController> known;

void MenuController::OnStart() { DataManagement::instance->appPanelController.rmenu_controller = this; }

void MenuController::GoToggleEvent(const std::string& toggle_event) {
    ScreenController::instance->CallEvent(toggle_event);
}

void MenuController::ResetToggleGroup() {
    LogError("ResetToggleGroup - Menu");
    for (const Ref<ToggleInfo> entry : listToggle) entry->SetToggle(false);
}

void MenuController::CloseSideMenu() {
    ResetToggleGroup();
    ScreenController::instance->CallEvent("CloseSideMenu");
}
