/*
 * Keeps cells only for the rows in the window and passes them from item to item as the list
 * scrolls. Changes to items, sizes or position are mostly just recorded; OnLayout then measures
 * the rows and fills the window, from Fill through FillRows and FillRow to Occupy, which binds a
 * cell. `rows` holds the row sizes known or guessed so far, and `position` the scrolled distance.
 * Two marks ask for work: `hasNewCount` makes Measure build the rows again, and a `filledAt` of 0
 * makes the next layout fill again.
 */
#include "engine/ui/widgets/RecyclingList.h"

namespace engine {
namespace {

const Known<RecyclingList> known;

constexpr float leastRow = 8;  ///< units: rows without a size must not bring all items into sight
// Bounds the work in one layout when cells give another size at each measuring.
constexpr int mostPasses = 8;

float Before(const Padding& padding, Axis axis) { return float(axis == X ? padding.left : padding.top); }
float Around(const Padding& padding, Axis axis) {
    return float(axis == X ? padding.left + padding.right : padding.top + padding.bottom);
}

}  // namespace

// ---- Items ----

void RecyclingList::SetCount(int value) {
    // An empty range frees all cells. This comes before the count changes, so Recycle still sees
    // each cell's old item.
    FreeOutside(0, 0);
    count = std::max(0, value);
    requested.clear();
    hasNewCount = true;
    if (count == 0) position = 0;
    Tidy();
}

void RecyclingList::Insert(int index, int many) {
    if (index < 0 || index > count || many < 0) throw std::out_of_range("no items can be put there in this list");
    Shift(index, many);
}

void RecyclingList::Remove(int index, int many) {
    // Compared by subtraction, as index + many could overflow.
    if (index < 0 || many < 0 || many > count - index) throw std::out_of_range("this list has no such items");
    for (const auto& holder : holders)
        if (holder->itemIndex >= index && holder->itemIndex < index + many) Free(*holder);
    requested.erase(requested.lower_bound(index), requested.lower_bound(index + many));
    Shift(index + many, -many);
    Tidy();
}

// Cells in sight keep their contents and only change their number, so they are not bound anew.
// After Remove(2, 3) the cell of item 5 belongs to item 2. Spare cells stay at -1, as `from` is
// never negative.
void RecyclingList::Shift(int from, int by) {
    for (const auto& holder : holders)
        if (holder->itemIndex >= from) holder->itemIndex += by;
    for (const auto& [index, size] : std::exchange(requested, {})) requested[index >= from ? index + by : index] = size;
    count += by;
    hasNewCount = true;
}

void RecyclingList::RequestSize(int index, float size) {
    if (index < 0 || index >= count || !std::isfinite(size)) return;
    const auto [entry, isNew] = requested.try_emplace(index, size);
    // Only a new or different size asks for another fill. FillRow applies it when the row is in
    // sight, and Measure whenever it builds the rows again.
    if (isNew || std::exchange(entry->second, size) != size) filledAt = 0;
}

void RecyclingList::ScrollToItem(int index, double seconds, float inWindow, float itemPivot) {
    // Passed on as a function, because row starts move while sizes are still being learned. With
    // padding 20, a row that starts at 500 and takes 100 including a spacing of 10, and both
    // pivots at .5, a window of 400 gives 20 + 500 + 45 - 200 = 365.
    const auto offset = [=, this] {
        const int row = index / std::max(1, measures.columns);
        const double point = Before(padding, Along()) + rows.Start(row) + (rows.Size(row) - rowSpacing) * itemPivot;
        return point - Viewport().Size()[Along()] * inWindow;
    };
    // Counts in items set just before this call, which layout has not seen yet.
    if (cell) Measure();
    GlideTo(Along(), offset, seconds);
}

CellHolder* RecyclingList::HolderOf(int index) const {
    // A negative index must not match the spare cells, which carry -1.
    for (const auto& holder : holders)
        if (index >= 0 && holder->itemIndex == index && holder->root) return holder.get();
    return nullptr;
}

int RecyclingList::IndexOf(const GameObject& inCell) const {
    for (const auto& holder : holders)
        if (holder->root && inCell.IsIn(*holder->root)) return holder->itemIndex;
    return -1;
}

// ---- Measuring ----

double RecyclingList::Length(Axis axis) const {
    if (axis != Along() || rows.Rows() == 0) return 0;
    // Each row's size includes the spacing after it, and the last one has nothing to part.
    return Around(padding, axis) + rows.Start(rows.Rows()) - rowSpacing;
}

void RecyclingList::MoveTo(Axis axis, double offset) {
    if (axis == Along() && std::exchange(position, offset) != offset) filledAt = 0;
}

bool RecyclingList::CellsFit() const {
    return (Along() == X ? cell->Place().width : cell->Place().height) == Sizing::Content;
}

RecyclingList::Measures RecyclingList::Wanted() const {
    const Axis along = Along(), across = Across(along);
    // One spacing is added because n cells have only n - 1 gaps. With room for 320, spacing 10 and
    // a narrowest cell of 100, 330 / 110 gives 3 cells of 330 / 3 - 10 = 100.
    const float room = Viewport().Size()[across] - Around(padding, across) - Around(rowPadding, across) + cellSpacing;
    const int inRow = std::max(1, narrowestCell > 0 ? int(room / (narrowestCell + cellSpacing)) : columns);
    const float cellAcross = std::max(0.f, room / float(inRow) - cellSpacing);

    // The ratio is width to height, so it multiplies where the list runs sideways and divides
    // where it runs down: at ratio 2, a cell 100 wide is 50 high.
    const Placement& place = cell->Place();
    const bool hasRatio = (along == X ? place.width : place.height) == Sizing::Ratio;
    const float usual = !hasRatio    ? place.sizeDelta[along]
                        : along == X ? cellAcross * place.ratio
                                     : cellAcross / place.ratio;
    return {along, inRow, cellAcross, usual, Around(rowPadding, along) + rowSpacing};
}

std::pair<int, Vector2> RecyclingList::UsualCells() const {
    const Measures wanted = Wanted();
    Vector2 size;
    size[Across(Along())] = wanted.cellAcross;
    size[Along()] = wanted.usualCell;
    if (CellsFit()) {
        // The template gets its real size across first, since the length of its content may depend
        // on it.
        cell->SetSize(Across(Along()), wanted.cellAcross);
        size[Along()] = std::max(cell->ContentSize()[Along()], float(leastRow));
    }
    return {wanted.columns, size};
}

/// The item that stood at the start of the window stays there.
void RecyclingList::Measure() {
    // OnResize runs before Wanted, so what it changes, such as the columns, already counts in this
    // measuring.
    if (const Vector2 size = Viewport().Size(); std::exchange(windowSize, size) != size)
        Guarded([this] { OnResize(); });
    const Measures wanted = Wanted();
    const bool isAlike = wanted == measures;
    if (isAlike && !hasNewCount) return;

    // Remembers the place as an item and a share of its row, because row numbers change with the
    // columns: row 4 of three columns starts with item 12, which is in row 6 of two.
    const int firstRow = rows.At(position), firstItem = firstRow * measures.columns;
    const double into = rows.Rows() > 0 ? (position - rows.Start(firstRow)) / rows.Size(firstRow) : 0;  // of that row
    // With the same measures, a size learned from a real cell is a better guess than the
    // template's.
    const bool keepsGuess = isAlike && CellsFit() && !isGuess && rows.Rows() > 0;
    const double usual = keepsGuess ? rows.Usual() : std::max(leastRow, wanted.usualCell + wanted.aroundCell);
    measures = wanted;
    hasNewCount = false;
    isGuess = CellsFit() && !keepsGuess;
    // Rounds up, so that 10 items in 3 columns take 4 rows. The reset forgets measured sizes; only
    // requested ones are put back.
    rows.Reset((count + measures.columns - 1) / measures.columns, usual);
    for (const auto& [index, size] : requested)
        rows.Set(index / measures.columns, std::max(leastRow, size + measures.aroundCell));
    const int row = firstItem / measures.columns;
    position = rows.Start(row) + into * rows.Size(row);
    // While sizes are guessed the end is a guess too, and holding to it could lose the place.
    if (!isGuess) position = std::min(position, End(Along()));
    filledAt = 0;
}

// ---- Cells ----

void RecyclingList::OnLayout() {
    if (!cell) return;
    Measure();
    if (filledAt == Element::Looks()) return;
    Fill();
    // Read again after Fill, so that what filling itself changes does not ask for another.
    filledAt = Element::Looks();
}

/// Rows learn their sizes as they come into sight, which may bring others into sight. Those that were seen before do
/// not move for that: the list's position gives way.
void RecyclingList::Fill() {
    // The anchor is the first row in the window that already has a cell, or else the row at the
    // position; Fill keeps it still.
    int anchor = rows.At(position);
    for (int row = anchor; row < rows.Rows() && rows.Start(row) < position + windowSize[Along()]; ++row) {
        if (!HolderOf(row * measures.columns)) continue;
        anchor = row;
        break;
    }
    for (int pass = 0; pass < mostPasses && !hasNewCount; ++pass) {
        const double start = rows.Start(anchor), size = rows.Size(anchor);
        const bool wasGuess = isGuess;
        if (!FillRows()) break;
        // What is scrolled out of a row whose size was only guessed is a share of it.
        const double into = wasGuess ? (position - start) * (rows.Size(anchor) / size - 1) : 0;
        // If the anchor starts at 500 with the position at 480, and the row above it proves 30
        // larger, the position becomes 510 and the anchor still stands 20 into the window.
        position += rows.Start(anchor) - start + into;
    }
    Tidy();
}

bool RecyclingList::FillRows() {
    const double start = position - Before(padding, Along()), end = start + windowSize[Along()];
    const int first = rows.At(start);
    // Freed before the rows are filled, so that these cells can serve the rows coming into sight.
    FreeOutside(first * measures.columns, (rows.At(end) + 1) * measures.columns);
    bool hasChanged = false;
    for (int row = first; row < rows.Rows() && rows.Start(row) < end && !hasNewCount; ++row) {
        const bool wasGuess = isGuess;
        hasChanged |= FillRow(row);
        if (hasChanged && wasGuess) break;  // all rows have moved
    }
    return hasChanged;
}

bool RecyclingList::FillRow(int row) {
    const int first = row * measures.columns, end = std::min(count, first + measures.columns);
    const auto length = float(rows.Size(row) - measures.aroundCell);
    std::optional<float> needed;
    for (int index = first; index < end; ++index) {
        Element& element = *Occupy(index).root;
        // The row sizes no longer match the items, so the rest waits for the next layout to
        // measure.
        if (hasNewCount) return false;  // binding it has changed the items
        // Placed before its content is measured, as the size across may decide the length.
        Put(element, index, length);
        if (const auto size = requested.find(index); size != requested.end())
            needed = std::max(needed.value_or(0), size->second);
        else if (CellsFit()) needed = std::max(needed.value_or(0), element.ContentSize()[Along()]);
    }
    if (!needed) return false;
    const double size = std::max(leastRow, *needed + measures.aroundCell);
    // The first row that is measured tells what the others probably are.
    const bool wasGuess = std::exchange(isGuess, false) && requested.empty();
    // Rounding must not count as a change, or Fill would run further passes for nothing.
    if (std::abs(size - rows.Size(row)) < .01) return false;
    if (wasGuess) rows.Reset(rows.Rows(), size);
    else rows.Set(row, size);
    for (int index = first; index < end; ++index) Put(*Occupy(index).root, index, float(size - measures.aroundCell));
    return true;
}

CellHolder& RecyclingList::Occupy(int index) {
    if (CellHolder* holder = HolderOf(index)) return *holder;
    // Cells destroyed from outside must not be picked as spares.
    std::erase_if(holders, [](const auto& holder) { return !holder->root || holder->root->IsDestroyed(); });
    const auto spare = std::ranges::find(holders, -1, [](const auto& holder) { return holder->itemIndex; });
    const bool isNew = spare == holders.end();
    CellHolder& holder = isNew ? *holders.emplace_back(CreateHolder()) : **spare;
    holder.itemIndex = index;
    if (isNew) holder.root = cell->Copy(Viewport()).As<Element>();
    Put(*holder.root, index, float(rows.Size(index / measures.columns) - measures.aroundCell));
    holder.root->SetActive(true);
    if (isNew) Guarded([&] { holder.CollectViews(); });
    Guarded([&] { Bind(holder); });
    // Bind may itself have inserted, removed or reset items; then this cell no longer stands for
    // `index`.
    if (holder.itemIndex == index) bound(*holder.root, index);
    hasBound = true;
    return holder;
}

void RecyclingList::Free(CellHolder& holder) {
    // Recycle comes before the index is cleared, so it can still tell the item. The cell is not
    // hidden here: Occupy may use it again at once, and Tidy hides what is left.
    if (holder.root) Guarded([&] { Recycle(holder); });
    holder.itemIndex = -1;
}

void RecyclingList::FreeOutside(int first, int end) {
    for (const auto& holder : holders)
        if (holder->itemIndex >= 0 && (holder->itemIndex < first || holder->itemIndex >= end)) Free(*holder);
}

/// Places count from the window, not from the start: in a long list a float would be too coarse.
void RecyclingList::Put(Element& element, int index, float length) const {
    const Axis along = Along(), across = Across(along);
    Vector2 from, size;
    // Subtracted as doubles and only then narrowed: beyond 16777216 a float cannot hold every
    // whole unit.
    from[along] =
        float(rows.Start(index / measures.columns) - position) + Before(padding, along) + Before(rowPadding, along);
    from[across] = float(index % measures.columns) * (measures.cellAcross + cellSpacing) + Before(padding, across) +
                   Before(rowPadding, across);
    size[along] = length;
    size[across] = measures.cellAcross;
    // The whole placement is replaced, so `clips` is carried over. Heights count upwards from the
    // top left corner, hence the minus.
    element.SetPlace({.anchorMin = {0, 1},
                      .anchorMax = {0, 1},
                      .pivot = {0, 1},
                      .anchoredPosition = {from.x, -from.y},
                      .sizeDelta = size,
                      .clips = element.Place().clips});
}

/// Hides the spare cells, and keeps the others in the order of their items: so are they found and read.
void RecyclingList::Tidy() {
    for (const auto& holder : holders)
        if (holder->root && holder->itemIndex < 0) holder->root->SetActive(false);
    // The order can only be wrong after a cell was bound. Moving each one to the end in turn
    // leaves them sorted.
    if (!std::exchange(hasBound, false)) return;
    std::ranges::sort(holders, {}, [](const auto& holder) { return holder->itemIndex; });
    for (const auto& holder : holders)
        if (holder->root && holder->itemIndex >= 0) holder->root->SetSiblingIndex(Viewport().ChildCount());
}

}  // namespace engine
