#pragma once
#include <vector>

namespace engine {

/// The sizes of many rows, most of them alike. Finding a row by its place, or its place by the row, takes no walk over
/// all.
class RowSizes {
public:
    void Reset(int rows, double usualSize);
    int Rows() const { return int(sums.size()) - 1; }
    double Usual() const { return usual; }
    void Set(int row, double size);
    double Start(int row) const;  ///< of the row after the last one: the length of all
    double Size(int row) const { return Start(row + 1) - Start(row); }
    int At(double place) const;  ///< the nearest row; 0 where there is none

private:
    double usual = 0;
    std::vector<double> sums{0};  ///< a Fenwick tree of what rows are larger than the usual size
};

}  // namespace engine
