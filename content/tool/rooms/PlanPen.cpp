/*
 * Draws the plan symbols for furniture, plants, cars and stairs as strokes on a Sketch. Every
 * shape is reduced to a list of points in metres and ends in Line, the one place that turns metres
 * into pixels and decides whether to fill. At and With return changed copies, so a frame or colour
 * set up for one detail does not carry over to the next. Symbols lie round the origin with y down
 * the sheet, so the back of a piece of furniture is at +half.y.
 */
#include "content/tool/rooms/PlanPen.h"

#include "content/tool/catalogue/Range.h"
#include "content/tool/catalogue/Sketch.h"

namespace content {

using glm::vec2;

namespace {

constexpr engine::Color clear{0, 0, 0, 0};

vec2 Towards(float degrees) { return {std::cos(glm::radians(degrees)), std::sin(glm::radians(degrees))}; }

// Adds a point every 10 degrees and one for the end: 90 degrees give 9 steps and 10 points. It
// needs at least 10 degrees, since with 0 steps the division has no result.
void AddArc(std::vector<vec2>& points, vec2 middle, float radius, float from, float degrees) {
    const int steps = int(degrees / 10);
    for (int step = 0; step <= steps; ++step)
        points.push_back(middle + Towards(from + degrees * float(step) / float(steps)) * radius);
}

void Seat(const PlanPen& pen, vec2 half) {
    constexpr float arm = 0.14f, back = 0.2f, cushion = 0.75f;
    pen.Box(-half, half, 0.08f);
    // A sofa 2 m wide has 1.72 m between its arms, which is 2.29 cushions and so 2 places of 0.86
    // m; a narrow seat still gets one.
    const float free = 2 * (half.x - arm);
    const int places = std::max(1, engine::RoundToInt(free / cushion));
    for (int place = 0; place < places; ++place) {
        const float left = arm - half.x + free * float(place) / float(places);
        pen.Box({left, -half.y}, {left + free / float(places), half.y - back}, 0.04f);
    }
}

void Bed(const PlanPen& pen, vec2 half) {
    constexpr float widestSingle = 1.3f, gap = 0.12f;
    pen.Box(-half, half, 0.04f);
    pen.Box(-half, {half.x, half.y - 0.65f}, 0.04f);
    pen.Line({{-half.x, half.y - 0.9f}, {half.x, half.y - 0.9f}});
    const int pillows = 2 * half.x > widestSingle ? 2 : 1;
    // Counts one gap to each pillow, after a first gap at the left: a 1.6 m bed gives 0.74 m each,
    // so two pillows of 0.62 m.
    const float each = (2 * half.x - gap) / float(pillows);
    for (int pillow = 0; pillow < pillows; ++pillow) {
        const float left = gap - half.x + each * float(pillow);
        pen.Box({left, half.y - 0.52f}, {left + each - gap, half.y - 0.14f}, 0.08f);
    }
}

void Plant(const PlanPen& pen, float radius) {
    constexpr int leaves = 7;
    for (int leaf = 0; leaf < leaves; ++leaf)
        pen.At({}, 360.f * float(leaf) / leaves).Box({-radius * 0.2f, -radius}, {radius * 0.2f, 0}, radius * 0.2f);
    pen.Arc({}, radius * 0.22f);
}

}  // namespace

PlanPen PlanPen::At(vec2 origin, float degrees) const {
    const vec2 x = Towards(degrees);
    PlanPen moved = *this;
    // The new frame is applied to a point first, so origin is measured in this pen's own metres
    // and frames can be nested.
    moved.toPixels = toPixels * glm::mat3(x.x, x.y, 0, -x.y, x.x, 0, origin.x, origin.y, 1);
    return moved;
}

PlanPen PlanPen::With(const engine::Color& toFill, const engine::Color& toLine) const {
    return {sketch, toPixels, toFill, toLine, width};
}

void PlanPen::Line(const std::vector<vec2>& points) const {
    std::vector<engine::Vector2> pixels;
    for (const vec2& point : points) pixels.push_back({PixelOf(point).x, PixelOf(point).y});
    // Only a stroke that ends on the very pixel where it began is filled. There must be at least
    // one point. The width depends on pixelsAMetre and not on toPixels: 0.02 m gives 2 pixels.
    sketch->Draw(pixels, pixels.front() == pixels.back() ? fill : clear, line, width * pixelsAMetre);
}

void PlanPen::Box(vec2 one, vec2 other, float rounding) const {
    const vec2 low = glm::min(one, other) + rounding, high = glm::max(one, other) - rounding;
    std::vector<vec2> points;
    // Angle 0 points right and 90 down the sheet, so the corners must come in this order for their
    // quarter circles to join into one outline.
    for (float from = 0; const vec2 corner : {high, vec2(low.x, high.y), low, vec2(high.x, low.y)})
        AddArc(points, corner, rounding, std::exchange(from, from + 90), 90);
    points.push_back(points.front());
    Line(points);
}

void PlanPen::Arc(vec2 middle, float radius, float degrees) const {
    std::vector<vec2> points;
    AddArc(points, middle, radius, 0, degrees);
    // In floats the sine of a full turn is not quite 0, and Line would leave the circle unfilled
    // if its ends differed.
    if (degrees == 360) points.back() = points.front();
    Line(points);
}

void PlanPen::Product(const Article& product) const {
    const vec2 half = vec2(product.size.x, product.size.z) / 2.f;
    const std::string name = engine::Lower(product.name.en), &category = product.kind.category.name.en;
    const auto says = [&](const char* word) { return engine::Contains(name, word); };

    if (category == "Sofa" || category == "Armchair") return Seat(*this, half);
    if (category == "Bed") return Bed(*this, half);
    if (category == "Plant") return Plant(*this, std::min(half.x, half.y));
    // Only the fill is passed on, so the outline becomes transparent and a rug is a faint patch
    // without an edge.
    const PlanPen pen = category == "Rug" ? With(line.WithAlpha(0.1f)) : *this;
    if (says("round") || category == "Lighting") return pen.Arc({}, std::min(half.x, half.y));
    if (says("toilet")) {
        Box(-half, half, half.x);
        return Box({-half.x, half.y * 0.45f}, half, 0.03f);
    }
    pen.Box(-half, half, category == "Chair" ? 0.1f : 0.02f);
    if (category == "Chair") Box({-half.x, half.y - 0.08f}, half, 0.04f);
    else if (says("shower") || category == "Wardrobe")
        Line({-half, half}), Line({{half.x, -half.y}, {-half.x, half.y}});
    else if (says("sink") || category == "Bathroom") Box(0.08f - half, half - 0.08f, std::min(half.x, half.y) * 0.5f);
    else if (product.kind.label.name.en == "Laundry") Arc({}, half.x * 0.6f);
    else if (says("hob"))
        for (int ring = 0; ring < 4; ++ring) Arc(Towards(45 + 90 * float(ring)) * 0.18f, 0.08f);
}

void PlanPen::Car() const {
    const vec2 half = carSize / 2.f;
    for (const float side : {-1.f, 1.f}) Box({side * 0.8f, -0.85f}, {side * 1.02f, -0.7f}, 0.05f);
    Box(-half, half, 0.5f);
    Box({-0.74f, -1.15f}, {0.74f, 1.8f}, 0.35f);
    Box({-0.62f, -0.45f}, {0.62f, 1.3f}, 0.15f);
}

void PlanPen::Stairs(vec2 low, vec2 high) const {
    constexpr float run = 0.24f, barb = 0.13f;
    Box(low, high);
    // A flight 2.88 m long gives 12 steps but 11 lines, as the box has already drawn both ends.
    const int steps = engine::RoundToInt((high.y - low.y) / run);
    for (int step = 1; step < steps; ++step) {
        const float y = std::lerp(low.y, high.y, float(step) / float(steps));
        Line({{low.x, y}, {high.x, y}});
    }
    const vec2 tip((low.x + high.x) / 2, low.y + run / 2);
    Line({{tip.x, high.y - run / 2}, tip});
    Line({tip + vec2(-barb, barb * 1.6f), tip, tip + vec2(barb, barb * 1.6f)});
}

}  // namespace content
