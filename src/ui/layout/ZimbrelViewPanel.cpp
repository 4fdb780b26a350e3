/*
 * Decides when a panel's layout is applied and which record is used. UpdateApply leads through
 * ApplyPanel and ApplyViewVariable to Apply, which chooses by device class; RecordOf then chooses
 * by orientation. Subclasses can step in at each virtual method on that path.
 */
#include "ui/layout/ZimbrelViewPanel.h"
#include "core/helpers/HelpTool.h"
#include "engine/ui/Drawer.h"
#include "engine/ui/Text.h"
#include "ui/layout/DeviceTypeChecker.h"

static const engine::Known<ZimbrelViewPanel> knownPanel;
static const engine::Known<ZimbrelViewPrefab> knownTemplates;

bool ZimbrelViewPanel::IsPhone() { return DeviceTypeChecker::GetDeviceType() == ENUM_Device_Type::Phone; }

JsonUI& ZimbrelViewPanel::RecordOf(JsonPhoneVariable& records) {
    const Vector2 screen = HelpTool::GetMainGameViewSize();
    // 1080 by 1920 gives the vertical record, 1920 by 1080 the horizontal one.
    return screen.x < screen.y ? records.jsonVerticalUI.jsonUI : records.jsonHorizontalUI.jsonUI;
}

void ZimbrelViewPanel::OnStart() { resolution = HelpTool::GetMainGameViewSize(); }

void ZimbrelViewPanel::UpdateApply() {
    // The first call applies without a look at the size and does not note it. If the screen has
    // changed since OnStart, the next call therefore applies once more.
    if (!isApply) {
        ApplyPanel();
        isApply = true;
    } else if (resolution != HelpTool::GetMainGameViewSize()) {
        ApplyPanel();
        resolution = HelpTool::GetMainGameViewSize();
    }
}

void ZimbrelViewPanel::Apply(bool isApplyPrefab, bool isApplyBackUp) {
    if (IsPhone()) ApplyViewVariablePhone(isApplyPrefab, isApplyBackUp);
    else ApplyViewVariableTablet(isApplyPrefab, isApplyBackUp);
}

void ZimbrelViewPanel::ApplyViewVariablePhone(bool isApplyPrefab, bool isApplyBackUp) {
    const JsonUI& record = RecordOf(isApplyBackUp ? jsonPhoneVariable_backup : jsonPhoneVariable);
    JsonUI::ApplyJsonUI(jsonViewVariable, record, isApplyPrefab);
}

void ZimbrelViewPanel::ApplyViewVariableTablet(bool isApplyPrefab, bool isApplyBackUp) {
    const JsonUI& record = RecordOf(isApplyBackUp ? jsonTabletVariable_backup : jsonTabletVariable);
    JsonUI::ApplyJsonUI(jsonViewVariable, record, isApplyPrefab);
}

JsonViewVariable ZimbrelViewPanel::GetJsonViewVariable(Ref<GameObject> root, bool isPrefabRule) const {
    JsonViewVariable registry;
    registry.root_gob = root;
    // The root itself is collected too, and it must exist.
    FindAllVariableInTransform(*root, registry, isPrefabRule);
    return registry;
}
