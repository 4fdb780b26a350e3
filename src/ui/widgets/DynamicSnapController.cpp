#include "ui/widgets/DynamicSnapController.h"

#include "core/hub/ScreenController.h"
#include "engine/ui/Pager.h"

static const engine::Known<DynamicSnapController> known;

engine::Pager& DynamicSnapController::View() const { return *Owner().Find<engine::Pager>(); }

bool DynamicSnapController::HasView() const { return bool(Owner().Find<engine::Pager>()); }

void DynamicSnapController::HandDotsToView() {
    engine::Pager& view = View();
    if (dot_panel) view.pagination = dot_panel.As<engine::Element>();
    if (dot_object) view.dot = dot_object.As<engine::Element>();
    if (view.pagination && !view.dot)
        view.dot = Zimbrel_Zaduv::ScreenController::instance->inspiration_dot.As<engine::Element>();
}

void DynamicSnapController::Add(Ref<GameObject> panel, const std::string& /*image_key*/, int index) {
    if (!HasView()) return;
    HandDotsToView();
    View().Insert(*panel, index);
}

void DynamicSnapController::Remove(int index) {
    if (!HasView()) return;
    Log("Remove index {} , Number of panel : {}", index, View().PageCount());
    View().Remove(index);
}

void DynamicSnapController::ClearSimpleSnap() {
    if (!HasView()) return LogError("Simple Snap is null");
    Log("Clear Simple Sanp : {}", View().PageCount());
    for (int left = View().PageCount(); left > 0; --left) Remove(0);
}

void DynamicSnapController::GoToPanel(int index) {
    if (HasView()) View().GoTo(index);
}

void DynamicSnapController::ApplyPanel() {
    if (!HasView() || View().PageCount() == 0) return;
    View().GoToAtOnce(View().TargetPage());
    Log("Apply DynamicSnapController Done");
}
