/*
 * Puts a screen's current record on its elements, between two hooks for what the screen's class
 * sets itself. Each frame leads through UpdateApply and ApplyPanel to ApplyOn, once the screen is
 * ready. The static helpers serve those hooks.
 */
#include "ui/layout/ScreenView.h"
#include "engine/ui/Group.h"
#include "ui/widgets/Adapter.h"
#include "ui/widgets/DynamicSnapController.h"

void ScreenView::OnUpdate() {
    if (IsReady()) UpdateApply();
}

void ScreenView::ApplyOn(JsonPhoneVariable& records, bool isApplyPrefab) {
    BeforeRecord();
    // With templates the record is applied directly, not through ApplyUIView, which leaves
    // templates out; only then are the drawers refreshed.
    if (isApplyPrefab) {
        JsonUI::ApplyJsonUI(jsonViewVariable, RecordOf(records), true);
        UpdateUIDrawer();
    } else ApplyUIView(RecordOf(records));
    AfterRecord();
}

void ScreenView::UpdateUIDrawer() {
    for (const Ref<engine::Drawer>& drawer : listUIDrawer) drawer->UpdateContainer();
}

JsonOSAParams ScreenView::GetJsonOSAParams(Ref<GameObject> list) {
    return list->Find<AdapterView>()->GetJsonOSAParams();
}

void ScreenView::SetJsonOSAParams(Ref<GameObject> list, const JsonOSAParams& json) {
    list->Find<AdapterView>()->SetJsonOSAParams(json);
}

void ScreenView::SetGroup(Ref<GameObject> content, Padding padding, float spacing) {
    if (!content) return;
    // A content object that exists must carry a Group, since the result of the search is
    // dereferenced.
    engine::Group& group = *content->Find<engine::Group>();
    group.SetPadding(padding);
    group.SetSpacing(spacing);
}

void ScreenView::SetList(Ref<AdapterView> list, Padding padding, float spacing, int columns) {
    if (!list) return;
    list->padding = padding;
    list->rowSpacing = list->cellSpacing = spacing;
    // Zero, the default, keeps the present number of columns.
    if (columns > 0) list->columns = columns;
    engine::Element::LooksChanged();
}

void GalleryView::ApplyPanel() {
    // The record comes first, so that the pages are laid out on the sizes it has just set.
    ScreenView::ApplyPanel();
    dynamicSnapController->ApplyPanel();
}
