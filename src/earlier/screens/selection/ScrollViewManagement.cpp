#include "earlier/screens/selection/ScrollViewManagement.h"
#include "engine/ui/ScrollView.h"

ScrollViewManagement::ScrollViewManagement(Ref<engine::ScrollView> scrollRect, int panelItems, int screenPanel,
                                           float panelH)
    : scrollRect(scrollRect),
      panelItems(panelItems),
      screenPanel(screenPanel),
      panelH(panelH),
      scrolling(scrollRect->valueChanged.Subscribe([this](Vector2) { ScrollRectCallBack(); })) {
    LogError("Panel items : {}, screen panels : {}, panel H : {}", panelItems, screenPanel, panelH);
}

int ScrollViewManagement::RowsIn(float height, float rowHeight) { return int(std::nearbyint(height / rowHeight)); }

void ScrollViewManagement::SetListItem(List<Ref<GameObject>> list) {
    Log("Set list item");
    CleanContent();
    listItems = std::move(list);
    ScrollRectCallBack();
}

void ScrollViewManagement::ScrollRectCallBack() {
    currentIndex = RowsIn(float(scrollRect->Offset(engine::Y)), panelH);
    SetWindow((currentIndex - 1) * panelItems, (currentIndex + screenPanel + 1) * panelItems);
}

void ScrollViewManagement::Fit(float height) {
    if (const int rows = RowsIn(height, panelH); std::exchange(screenPanel, rows) != rows) ScrollRectCallBack();
}

void ScrollViewManagement::SetWindow(int top, int bottom) {
    const auto isInside = [=](int index) { return index >= top && index < bottom; };
    for (int index = std::max(topIndex, 0); index < std::min(bottomIndex, listItems.Count()); ++index)
        if (!isInside(index) && listItems[index]) listItems[index]->SetActive(false);
    for (int index = std::max(top, 0); index < std::min(bottom, listItems.Count()); ++index)
        listItems[index]->SetActive(true);
    topIndex = top;
    bottomIndex = bottom;
}
