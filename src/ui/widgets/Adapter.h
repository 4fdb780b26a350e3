/// The base of every long list and grid. A screen's adapter says which items its source gives, and how one fills a
/// cell:
///
///     class HouseGridAdapter : public GridAdapter<JsonHouse, HouseInfo> {
///     public:
///         List<std::string> listHouse;
///         void CreateHouse() { Refill(); }
///
///     private:
///         List<JsonHouse> FetchItems() override { return LookUp(listHouse, Projects().dicJsonHouse); }
///         void BindCell(HouseInfo& cell, JsonHouse& house, int) override { cell.Show(house); }
///     };
///
/// In a screen it stands on a `list-frame` (content/look.yaml), and the cell template has the cell's component.
#pragma once
#include "core/hub/ManagementInfo.h"
#include "core/records/LayoutRecords.h"
#include "engine/ui/widgets/RecyclingList.h"

/// What of an adapter does not depend on its items.
class AdapterView : public engine::RecyclingList {
public:
    Ref<Zimbrel_Zaduv::ManagementInfo> zaduv_info;  ///< set by the owner
    bool isSetup = false;                           ///< it has been filled once
    bool isAwaited = false;  ///< its items are still on their way to the device: an empty list shows placeholders

    /// Half a second later, appends what the source holds by then, unless it has been asked again meanwhile. It need
    /// not be shown for that. Until then an empty list shows placeholders.
    void RetrieveDataAndUpdate(int count = 0);
    bool IsFilling() const { return isFilling; }
    /// Glides until that item is in the middle.
    void RequestSmoothScrollTo(int index) { ScrollToItem(index); }
    void ResizeViewsHolderIfVisible(int itemIndex, float newSize);

    /// Its paddings, spacings and cells a row, for the layout records of its view.
    JsonOSAParams GetJsonOSAParams() const;
    void SetJsonOSAParams(const JsonOSAParams& json);

    void OnLayout() override;
    OPERATIONS(engine::RecyclingList, RetrieveDataAndUpdate, RequestSmoothScrollTo)

protected:
    /// Empties it now, and fills it from its source half a second later.
    void Refill();

    /// The records of these keys, in their order. A key that the store lacks is logged and left out.
    template <class Record>
    static List<Record> LookUp(const List<std::string>& keys, const Dictionary<std::string, Record>& store) {
        List<Record> records;
        for (const std::string& key : keys) {
            if (const Record* record = store.Find(key)) records.push_back(*record);
            else LogError("Left out of a list : {}", key);
        }
        return records;
    }

private:
    virtual bool IsGrid() const { return false; }
    virtual void Empty() = 0;
    virtual void AppendFetched() = 0;
    Task<> FetchMoreItemsFromDataSourceAndUpdate(int fetch);
    void ShowPlaceholders(engine::Element& waiting) const;

    int fetches = 0;
    bool isFilling = false;
};

/// `Cell` is the component on the root of each cell.
template <class Item, class Cell> class ListAdapter : public AdapterView {
public:
    engine::ItemStore<Item> Data{*this};

    void SetItems(List<Item> items) { Data.Reset(std::move(items)); }
    void AddItemsAt(int index, const List<Item>& items) { Data.Insert(index, items); }
    void OnDataRetrieved(const List<Item>& items) { Data.Append(items); }
    void RemoveItemsFrom(int index, int count) { Data.Remove(index, count); }
    void RemoveItemsAtIndex(int index) { Data.Remove(index); }

private:
    /// One for each entry that the source has now.
    virtual List<Item> FetchItems() = 0;
    /// Each time a cell comes into view or goes to another item. It still shows what it showed before.
    virtual void BindCell(Cell& cell, Item& item, int index) = 0;

    void Empty() final { Data.Reset(); }
    void AppendFetched() final { OnDataRetrieved(FetchItems()); }
    void Bind(engine::CellHolder& holder) final {
        BindCell(*holder.root->Find<Cell>(), Data[holder.itemIndex], holder.itemIndex);
    }
};

template <class Item, class Cell> class GridAdapter : public ListAdapter<Item, Cell> {
public:
    /// Before the grid measures itself for another size.
    virtual void UpdateCustomContentSpacing() {}

private:
    bool IsGrid() const final { return true; }
    void OnResize() final {
        UpdateCustomContentSpacing();
        Log("Rebuild Layout !!");
    }
};
