#include "ui/widgets/DynamicSnapController.h"

#include "core/ScreenController.h"
#include "engine/ui/Pager.h"

static const engine::Known<DynamicSnapController> known;

engine::Pager& DynamicSnapController::View() const { return *Owner().Find<engine::Pager>(); }

bool DynamicSnapController::HasView() const { return bool(Owner().Find<engine::Pager>()); }

void DynamicSnapController::Add(Ref<GameObject> panel, const std::string&, int index) {
    if (!HasView()) return;
    engine::Pager& view = View();
    if (view.pagination && !view.dot)
        view.dot = (dot_object ? dot_object : Zimbrel_Zaduv::ScreenController::instance->inspiration_dot)
                       .As<engine::Element>();
    view.Insert(*panel, index);
}

void DynamicSnapController::Remove(int index) {
    if (!HasView()) return;
    Log("Remove index {} , Number of panel : {}", index, View().PageCount());
    View().Remove(index);
}

void DynamicSnapController::ClearSimpleSnap() {
    if (!HasView()) return LogError("Simple Snap is null");
    Log("Clear Simple Sanp : {}", View().PageCount());
    View().Clear();
}

void DynamicSnapController::GoToPanel(int index) {
    if (HasView()) View().GoTo(index);
}

void DynamicSnapController::ApplyPanel() {
    if (!HasView() || View().PageCount() == 0) return;
    View().GoToAtOnce(View().TargetPage());
    Log("Apply DynamicSnapController Done");
}
