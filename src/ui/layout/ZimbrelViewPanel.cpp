#include "ui/layout/ZimbrelViewPanel.h"

static const engine::Known<ZimbrelViewPanel> known;

JsonViewVariable ZimbrelViewPanel::GetJsonViewVariable(Ref<GameObject> root, bool /*isPrefabRule*/) const {
    JsonViewVariable registry;
    registry.root_gob = root;
    return registry;
}
