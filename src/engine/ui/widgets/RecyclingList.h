#pragma once
#include "engine/ui/ScrollView.h"
#include "engine/ui/Slider.h"
#include "engine/ui/widgets/RowSizes.h"

namespace engine {

/// One cell of a recycling list, and the item that it shows now. Derive from it to keep what is looked up in the cell.
class CellHolder {
public:
    virtual ~CellHolder() = default;
    virtual void CollectViews() {}  ///< once, when `root` is there

    Ref<Element> root;
    int itemIndex = -1;  ///< follows when items before it come or go; -1 while the cell is spare
};

/// A list or grid of any length that makes only the cells in sight, and uses them again for other items.
///
/// Derive from it and fill the cells in Bind, or listen to `bound`. Cells are bound and placed in the layout step of
/// the frame. They lie in `content`, which here stands still and clips; without one they lie in the list's own element.
/// A "row" runs across the way it scrolls: it stands upright where the list is `horizontal`.
class RecyclingList : public ScrollView {
public:
    // Scenes and code may change these at any time.
    /// The hidden template. Its size along the list is that of a cell: a number, `ratio`, or `fit` for rows that
    /// differ.
    Ref<Element> cell;
    int columns = 1;          ///< cells a row, which share its width
    float narrowestCell = 0;  ///< above 0 it decides in their place: as many as fit
    Padding padding;
    float rowSpacing = 0;
    Padding rowPadding;
    float cellSpacing = 0;  ///< within a row
    void SetHorizontal(bool value) { horizontal = value, vertical = !value; }

    Event<Element&, int> bound;  ///< after Bind: a cell and its item

    // ---- Items. The list knows only their number; ItemStore keeps them. It runs on at its speed through all of these.
    // ----

    int Count() const { return count; }
    void SetCount(int value);  ///< all are bound anew, and requested sizes are forgotten
    void Insert(int index, int many = 1);
    void Remove(int index, int many = 1);  ///< both throw for items that are not there
    /// Gives an item's row a size along the list; its start stays where it is. An equal size costs nothing.
    void RequestSize(int index, float size);

    /// Brings the point `itemPivot` of the item to the point `inWindow` of the window, both from 0 at the start to 1.
    /// Does not disturb a glide that runs.
    void ScrollToItem(int index, double seconds = 1, float inWindow = .5f, float itemPivot = .5f);

    CellHolder* HolderOf(int index) const;  ///< none while it is out of sight
    /// The item of the cell in which an object lies; -1 where it lies in none.
    int IndexOf(const GameObject& inCell) const;
    int CellsMade() const { return int(holders.size()); }

    Element& Viewport() const override { return content ? *content : On(); }
    double Offset(Axis axis) const override { return axis == Along() ? position : 0; }
    void OnLayout() override;
    void OnSet() override { SetHorizontal(horizontal); }
    MORE_FIELDS(ScrollView, cell, columns, narrowestCell, padding, rowSpacing, rowPadding, cellSpacing)

protected:
    // An error in one of these is logged, and ends only that call.
    virtual std::unique_ptr<CellHolder> CreateHolder() { return std::make_unique<CellHolder>(); }
    virtual void Bind(CellHolder&) {}     ///< the cell still shows what it showed before
    virtual void Recycle(CellHolder&) {}  ///< before it goes to another item, or is hidden
    virtual void OnResize() {}            ///< its window has another size, and it is about to measure itself

    /// How many cells share a row, and the size of one. Where cells fit their content its length is only a guess.
    std::pair<int, Vector2> UsualCells() const;

    double Length(Axis axis) const override;
    void MoveTo(Axis axis, double offset) override;
    double Start(Axis) const override { return 0; }

private:
    /// All that the sizes of the rows rest on.
    struct Measures {
        Axis along = Y;
        int columns = 0;
        float cellAcross = 0;
        float usualCell = 0;   ///< along the list; only a guess where cells fit their content
        float aroundCell = 0;  ///< what a row takes beside its cells, its spacing too
        bool operator==(const Measures&) const = default;
    };

    Axis Along() const { return horizontal ? X : Y; }
    bool CellsFit() const;
    Measures Wanted() const;
    void Measure();
    void Fill();
    bool FillRows();  ///< true where that has changed their sizes
    bool FillRow(int row);
    void FreeOutside(int first, int end);
    void Free(CellHolder& holder);
    CellHolder& Occupy(int index);
    void Put(Element& element, int index, float length) const;
    void Tidy();
    void Shift(int from, int by);

    std::vector<std::unique_ptr<CellHolder>> holders;
    std::map<int, float> requested;  ///< sizes by item
    RowSizes rows;
    Measures measures;
    Vector2 windowSize;
    double position = 0;
    int count = 0;
    uint32_t filledAt = 0;  ///< Element::Looks
    bool hasNewCount = false, isGuess = false, hasBound = false;
};

/// The items behind a recycling list: every change is told to it.
template <class Item> class ItemStore {
public:
    explicit ItemStore(RecyclingList& view) : view(&view) { Recount(); }

    int Count() const { return int(items.size()); }
    Item& operator[](int index) { return items[index]; }
    const Item& operator[](int index) const { return items[index]; }
    List<Item>& Items() { return items; }  ///< after changing them here, Recount

    void Recount() { view->SetCount(Count()); }
    void Reset(List<Item> fresh = {}) {
        view->SetCount(int(fresh.size()));  // first: cells are recycled while their items are still there
        items = std::move(fresh);
    }
    void Insert(int index, const List<Item>& more) {
        view->Insert(index, int(more.size()));
        items.insert(items.begin() + index, more.begin(), more.end());
    }
    void Append(const List<Item>& more) { Insert(Count(), more); }
    void Remove(int index, int many = 1) {
        view->Remove(index, many);
        items.erase(items.begin() + index, items.begin() + index + many);
    }

private:
    Ref<RecyclingList> view;
    List<Item> items;
};

}  // namespace engine
