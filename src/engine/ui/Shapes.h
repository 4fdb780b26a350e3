/// Plain measures of the user interface: layout units, y up.
#pragma once
#include "engine/Engine.h"

namespace engine {

constexpr Axis Across(Axis axis) { return axis == X ? Y : X; }

enum class Edge { Left, Right, Top, Bottom, None };
constexpr std::string_view WordsFor(Edge) { return "left, right, top, bottom, none"; }

struct Rectangle {
    Vector2 corner;  ///< the lower left one
    Vector2 size;

    Vector2 Far() const { return corner + size; }  ///< the upper right corner
    Vector2 Middle() const { return {corner.x + size.x / 2, corner.y + size.y / 2}; }
    bool Contains(Vector2 point) const {
        return point.x >= corner.x && point.y >= corner.y && point.x < Far().x && point.y < Far().y;
    }
    bool Overlaps(const Rectangle& other) const {
        return corner.x < other.Far().x && other.corner.x < Far().x && corner.y < other.Far().y &&
               other.corner.y < Far().y;
    }
    Rectangle Widened(float by) const { return {corner - Vector2{by, by}, size + Vector2{2 * by, 2 * by}}; }
};

/// Room inside of the edges; negative reaches beyond them.
struct Padding {
    int left = 0, right = 0, top = 0, bottom = 0;
    bool operator==(const Padding&) const = default;
    FIELDS(left, right, top, bottom)
};

/// Radii, clockwise from the upper left.
struct Corners {
    float topLeft = 0, topRight = 0, bottomRight = 0, bottomLeft = 0;
    static Corners All(float radius) { return {radius, radius, radius, radius}; }
    bool operator==(const Corners&) const = default;
    FIELDS(topLeft, topRight, bottomRight, bottomLeft)
};

}  // namespace engine
