#include "ui/widgets/RotateOverlay.h"
#include "engine/input/Screen.h"

namespace Zimbrel_Zaduv {

static const engine::Known<RotateOverlay> known;

void RotateOverlay::OnStart() { resolution = engine::screen.Size(); }

void RotateOverlay::OnUpdate() {
    const bool hasChanged = std::exchange(resolution, engine::screen.Size()) != engine::screen.Size();
    if (hasChanged && !engine::screen.IsHeld()) Start(ShowPanel());
}

Task<> RotateOverlay::ShowPanel() {
    panel->SetActive(true);
    co_await Seconds(2);
    if (panel) panel->SetActive(false);
}

}  // namespace Zimbrel_Zaduv
