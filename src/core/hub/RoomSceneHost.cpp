#include "core/hub/RoomSceneHost.h"

static Ref<RoomSceneHost> activeHost;

Ref<RoomSceneHost> RoomSceneHost::Active() { return activeHost; }

void RoomSceneHost::BecomeActive() { activeHost = this; }

void RoomSceneHost::OnCreate() {
    if (!activeHost) BecomeActive();
}
