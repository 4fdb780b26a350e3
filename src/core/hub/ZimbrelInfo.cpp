#include "core/hub/ZimbrelInfo.h"
#include "engine/scenes/Scenes.h"

static const engine::Known<ZimbrelInfo> known;

void ZimbrelInfo::OnCreate() { engine::scenes::KeepAcrossScenes(Owner()); }

void ZimbrelInfo::SetZaduvManagement() { zaduv_Info->SetManagement(); }

Ref<Zimbrel_Zaduv::ManagementInfo> ZimbrelInfo::GetZaduvManagement() {
    SetZaduvManagement();
    return zaduv_Info;
}
