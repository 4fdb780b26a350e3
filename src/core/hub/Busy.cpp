/*
 * Counts the overlay's holders: each new one shows it, but only the last to go hides it and renews
 * the tap.
 */
#include "core/hub/Busy.h"
#include "core/hub/RoomSceneHost.h"
#include "engine/ui/PointerRouter.h"

static void Show(bool isBusy) {
    engine::Guarded([=] {
        if (const auto hub = RoomSceneHost::Active()) hub->ShowBusy(isBusy);
    });
}

Busy::Busy() {
    ++holders;
    Show(true);
}

Busy::~Busy() {
    if (--holders > 0) return;
    Show(false);
    engine::pointerRouter.RenewTap();
}
