/*
 * Scales an element by the ratio of its parent's size to its own, and does so again when the
 * screen's size differs from the one last noted. A change of the parent alone does not trigger it.
 */
#include "ui/layout/ResizeController.h"
#include "core/helpers/HelpTool.h"

static const engine::Known<ResizeController> known;

/// To two decimals, halves away from zero.
static float Ratio(float room, float size) { return float(std::round(double(room / size) * 100) / 100); }

void ResizeController::CalculateAndApplyScaling() {
    const Vector2 room = On().In()->Size(), size = On().Size();
    // An element without extent keeps its scale, as the ratios would divide by zero.
    if (size.x <= 0 || size.y <= 0) return;
    const float across = Ratio(room.x, size.x), down = Ratio(room.y, size.y);
    // With a parent of 1000 by 600 and an element of 800 by 600 the ratios are 1.25 and 1:
    // Smallest takes 1 and stays inside, Largest takes 1.25 and covers the parent.
    const float scale = m_FitMode == FitMode::Smallest ? std::min(across, down) : std::max(across, down);
    On().SetLocalScale({scale, scale, 1});
}

void ResizeController::OnStart() {
    resolution = HelpTool::GetMainGameViewSize();
    CalculateAndApplyScaling();
}

void ResizeController::OnUpdate() {
    if (autoResize && resolution != HelpTool::GetMainGameViewSize()) OnStart();
}
