/*
 * Keeps one usual size and a tree of the differences from it, so that sums, changes and searches
 * take a number of steps that grows with the logarithm of the rows.
 */
#include "engine/ui/widgets/RowSizes.h"

#include <algorithm>
#include <bit>

namespace engine {

void RowSizes::Reset(int rows, double usualSize) {
    usual = usualSize;
    sums.assign(rows + 1, 0);
}

double RowSizes::Start(int row) const {
    row = std::clamp(row, 0, Rows());
    double start = row * usual;
    // Clears the lowest bit each time: row 6 adds sums[6] for rows 4 and 5, then sums[4] for rows
    // 0 to 3.
    for (int i = row; i > 0; i &= i - 1) start += sums[i];
    return start;
}

void RowSizes::Set(int row, double size) {
    const double more = size - Size(row);
    for (int i = row + 1; i <= Rows(); i += i & -i) sums[i] += more;
}

int RowSizes::At(double place) const {
    int row = 0;
    for (int step = int(std::bit_floor(sums.size())); step > 0; step /= 2) {
        const int next = row + step;
        // With five rows of 10, place 25 skips step 4, takes step 2 and skips step 1: row 2. A
        // place on a border belongs to the row after it.
        if (next > Rows() || sums[next] + step * usual > place) continue;
        place -= sums[next] + step * usual;
        row = next;
    }
    return std::min(row, std::max(0, Rows() - 1));
}

}  // namespace engine
