/// Seen from above, the mesh is laid over a grid, and each cell notes the box around what lies in it. The grid is then
/// cut in two, and the parts again, wherever the room that this sets free is worth another box. A table is
/// cut into two storeys first, its top and its legs, and each is fitted alone.
#include "content/tool/rooms/BoxFit.h"

#include <map>

namespace content {

using engine::Bounds, engine::Vector3;

namespace {

constexpr int cells = 12;            ///< along each side
constexpr float moreHeight = 0.15f;  ///< of the whole: a thin top is in the way of more than its volume says
constexpr float boxPrice = 0.035f;   ///< the part of the whole that a further box must set free

using Polygon = std::vector<Vector3>;
using Axis = float Vector3::*;

void Include(std::optional<Bounds>& box, const Vector3& point) {
    if (box) box->Include(point);
    else box = {point, point};
}

float Volume(const Bounds& box) { return box.Size().x * box.Size().y * box.Size().z; }

/// The part that lies beyond a limit along an axis (side 1), or before it (side -1).
Polygon Cut(const Polygon& polygon, Axis axis, float limit, float side) {
    Polygon kept;
    for (std::size_t i = 0; i < polygon.size(); ++i) {
        const Vector3 &from = polygon[i], &to = polygon[(i + 1) % polygon.size()];
        const float fromBeyond = (from.*axis - limit) * side, toBeyond = (to.*axis - limit) * side;
        if (fromBeyond >= 0) kept.push_back(from);
        if (fromBeyond * toBeyond < 0) kept.push_back(from + (to - from) * (fromBeyond / (fromBeyond - toBeyond)));
    }
    return kept;
}

struct Fit {
    std::vector<Bounds> boxes;
    float cost = 0;

    Fit operator+(const Fit& other) const {
        Fit both{boxes, cost + other.cost};
        both.boxes.insert(both.boxes.end(), other.boxes.begin(), other.boxes.end());
        return both;
    }
};

class Fitting {
public:
    /// Of what lies between two heights.
    Fitting(std::span<const Vector3> corners, const Bounds& whole, float low, float high) : whole(whole) {
        for (std::size_t i = 0; i + 2 < corners.size(); i += 3) {
            const Polygon above = Cut({corners[i], corners[i + 1], corners[i + 2]}, &Vector3::y, low, 1);
            if (const Polygon part = Cut(above, &Vector3::y, high, -1); !part.empty()) Enter(part);
        }
        // What stands below a top reaches up to it, or a chest would be taken for a table with a shelf.
        for (auto& row : grid)
            for (std::optional<Bounds>& cell : row)
                if (cell && high < whole.max.y) cell->max.y = high;
    }

    Fit Result() { return Best({0, cells, 0, cells}); }

private:
    using Area = std::array<int, 4>;  ///< of cells: from and to along x, from and to along z

    /// Hands over the pieces of a polygon that lie in the rows of cells along an axis.
    void Slice(const Polygon& polygon, Axis axis, const auto& take) const {
        const float begin = whole.min.*axis, width = std::max(whole.Size().*axis / cells, 1e-6f);
        const auto rowOf = [&](const Vector3& point) {
            return std::clamp(int((point.*axis - begin) / width), 0, cells - 1);
        };
        const auto [lowest, highest] = std::ranges::minmax(polygon, {}, axis);
        const int first = rowOf(lowest), last = rowOf(highest);
        for (int row = first; row <= last; ++row) {
            Polygon piece = row > first ? Cut(polygon, axis, begin + width * float(row), 1) : polygon;
            if (row < last) piece = Cut(piece, axis, begin + width * float(row + 1), -1);
            if (!piece.empty()) take(row, piece);
        }
    }

    void Enter(const Polygon& face) {
        Slice(face, &Vector3::x, [this](int x, const Polygon& strip) {
            Slice(strip, &Vector3::z, [this, x](int z, const Polygon& piece) {
                for (const Vector3& point : piece) Include(grid[x][z], point);
            });
        });
    }

    std::optional<Bounds> Around(const Area& area) const {
        std::optional<Bounds> around;
        for (int x = area[0]; x < area[1]; ++x) {
            for (int z = area[2]; z < area[3]; ++z) {
                if (!grid[x][z]) continue;
                Include(around, grid[x][z]->min);
                Include(around, grid[x][z]->max);
            }
        }
        return around;
    }

    const Fit& Best(const Area& area) {
        const auto [known, isNew] = fits.try_emplace(area);
        Fit& best = known->second;
        const auto around = isNew ? Around(area) : std::nullopt;
        if (!around) return best;

        const Vector3 size = around->Size();
        const float taken = size.x * size.z * (size.y + moreHeight * whole.Size().y);
        best = {{*around}, taken + boxPrice * Volume(whole)};
        for (const int from : {0, 2}) {
            for (int cut = area[from] + 1; cut < area[from + 1]; ++cut) {
                Area before = area, beyond = area;
                before[from + 1] = beyond[from] = cut;
                const Fit &one = Best(before), &other = Best(beyond);
                if (one.cost + other.cost < best.cost) best = one + other;
            }
        }
        return best;
    }

    Bounds whole;
    std::array<std::array<std::optional<Bounds>, cells>, cells> grid;
    std::map<Area, Fit> fits;
};

}  // namespace

std::vector<Bounds> FitBoxes(std::span<const Vector3> corners) {
    constexpr float tallestTable = 1.1f;
    Bounds whole{corners.front(), corners.front()};
    for (const Vector3& corner : corners) whole.Include(corner);
    const auto between = [&](float low, float high) { return Fitting(corners, whole, low, high).Result(); };

    Fit best = between(whole.min.y, whole.max.y);
    if (whole.Size().y > tallestTable) return best.boxes;
    for (const float top : {0.06f, 0.11f, 0.17f}) {  // metres, with the frame below it
        const float cut = whole.max.y - top;
        if (cut <= whole.min.y) break;
        if (Fit fit = between(cut, whole.max.y) + between(whole.min.y, cut); fit.cost < best.cost) best = fit;
    }
    return best.boxes;
}

}  // namespace content
