#include "ui/widgets/Adapter.h"
#include "core/helpers/HelpTool.h"

void AdapterView::Refill() {
    Empty();
    isSetup = true;
    RetrieveDataAndUpdate();
    HelpTool::RefreshOSA(&Owner());
}

void AdapterView::RetrieveDataAndUpdate(int /*count*/) {
    StartOn(*this, FetchMoreItemsFromDataSourceAndUpdate(++fetches));
}

Routine AdapterView::FetchMoreItemsFromDataSourceAndUpdate(int fetch) {
    co_await Seconds(0.5);
    if (fetch == fetches) AppendFetched();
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
