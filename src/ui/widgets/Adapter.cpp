#include "ui/widgets/Adapter.h"
#include "core/helpers/HelpTool.h"
#include "engine/ui/Group.h"

void AdapterView::Refill() {
    Empty();
    isSetup = true;
    RetrieveDataAndUpdate();
    HelpTool::RefreshOSA(&Owner());
}

void AdapterView::RetrieveDataAndUpdate(int /*count*/) {
    isFilling = true;
    engine::Start(FetchMoreItemsFromDataSourceAndUpdate(++fetches));
}

Task<> AdapterView::FetchMoreItemsFromDataSourceAndUpdate(int fetch) {
    co_await Seconds(0.5);
    if (fetch != fetches) co_return;
    isFilling = false;
    AppendFetched();
}

void AdapterView::OnLayout() {
    RecyclingList::OnLayout();
    const Ref<GameObject> waiting = Owner().FindChild("Waiting");
    if (!waiting || !cell) return;
    waiting->SetActive((isFilling || isAwaited) && Count() == 0);
    if (waiting->IsActive()) ShowPlaceholders(engine::ElementOf(*waiting));
}

/// Copies of its first child, where the cells will lie.
void AdapterView::ShowPlaceholders(engine::Element& waiting) const {
    constexpr int most = 24;
    const auto [inRow, size] = UsualCells();
    const engine::Axis along = horizontal ? engine::X : engine::Y;
    const int rows = int(waiting.Size()[along] / std::max(1.f, size[along] + rowSpacing)) + 1;
    const int count = std::min(most, rows * inRow);
    while (waiting.ChildCount() < count) waiting.Children()[0]->Copy(waiting);
    for (int index = 0; index < waiting.ChildCount(); ++index) waiting.Children()[index]->SetActive(index < count);

    engine::Group& grid = *waiting.Find<engine::Group>();
    grid.SetFixedColumns(horizontal ? rows : inRow);
    grid.SetCellSize(size);
    grid.SetSpacing(horizontal ? Vector2(rowSpacing, cellSpacing) : Vector2(cellSpacing, rowSpacing));
    grid.SetPadding({padding.left + rowPadding.left, padding.right + rowPadding.right, padding.top + rowPadding.top,
                     padding.bottom + rowPadding.bottom});
}

void AdapterView::ResizeViewsHolderIfVisible(int itemIndex, float newSize) {
    if (HolderOf(itemIndex)) RequestSize(itemIndex, newSize);
}

JsonOSAParams AdapterView::GetJsonOSAParams() const {
    const auto orientation = horizontal ? ListOrientation::Horizontal : ListOrientation::Vertical;
    const auto around = JsonRectOffset::SetJsonRectOffset(padding);
    JsonOSAParams json{.isSetup = true, .isGridAdapter = IsGrid(), .isListAdapter = !IsGrid()};
    if (IsGrid())
        json.jsonGridAdapter = {orientation, around, rowSpacing, JsonRectOffset::SetJsonRectOffset(rowPadding),
                                cellSpacing, columns};
    else json.jsonListAdapter = {orientation, around, rowSpacing};
    return json;
}

void AdapterView::SetJsonOSAParams(const JsonOSAParams& json) {
    const auto setList = [this](const auto& list) {
        SetHorizontal(list.orientation == ListOrientation::Horizontal);
        HelpTool::SetJsonRectOffset(padding, list.contentPadding);
        rowSpacing = list.contentSpacing;
    };
    if (json.isListAdapter) setList(json.jsonListAdapter);
    if (!json.isGridAdapter) return;
    setList(json.jsonGridAdapter);
    HelpTool::SetJsonRectOffset(rowPadding, json.jsonGridAdapter.groupPadding);
    cellSpacing = json.jsonGridAdapter.groupSpacing;
    columns = json.jsonGridAdapter.maxCellsPerGroup;
}
