/*
 * Compares the window's proportions from one update to the next and starts the timed panel when
 * they change between wide and tall.
 */
#include "ui/widgets/RotateOverlay.h"
#include "engine/input/Screen.h"
#include "engine/pictures/Display.h"

namespace Zimbrel_Zaduv {

static const engine::Known<RotateOverlay> known;

/// The window stands for the device, whichever way the screens lie in it.
static Vector2 DeviceSize() { return Vector2(engine::display.WindowWidth(), engine::display.WindowHeight()); }

// Without a first size, a tall device could seem to have turned in its first update, since 0 by 0
// counts as sideways.
void RotateOverlay::OnStart() { resolution = DeviceSize(); }

void RotateOverlay::OnUpdate() {
    const auto isSideways = [](Vector2 size) { return size.x >= size.y; };
    // The size is noted even while the screen is held, so a turn made then brings up no panel
    // later.
    const bool wasSideways = isSideways(std::exchange(resolution, DeviceSize()));
    if (wasSideways != isSideways(resolution) && !engine::screen.IsHeld()) Start(ShowPanel());
}

Task<> RotateOverlay::ShowPanel() {
    panel->SetActive(true);
    co_await Seconds(2);
    // The panel may have gone during the two seconds.
    if (panel) panel->SetActive(false);
}

}  // namespace Zimbrel_Zaduv
