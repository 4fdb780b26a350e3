#include "content/tool/rooms/FloorPlan.h"

#include "content/tool/rooms/RoomShell.h"
#include "core/records/RoomAssets.h"
#include "engine/pictures/Texture.h"

#include <ranges>

namespace content {

using namespace engine;

namespace {

constexpr float pixelsAMetre = 100, margin = 0.4f, wall = RoomShell::wallThickness;
constexpr Color wallColour = Color::Hex(0x1D2733), floorColour = Color::Hex(0xFFFFFF),
                lineColour = Color::Hex(0xAAB3CC), spotColour = Color::Hex(0x003768);

/// One floor seen from above. Places are those of the room that is being drawn.
class Sheet {
public:
    Sheet(Vector2 metres, bool isMirrored)
        : size(metres),
          isMirrored(isMirrored),
          picture(RoundToInt(metres.x * pixelsAMetre), RoundToInt(metres.y * pixelsAMetre)) {}

    /// Draws a room with the middle of its floor there, counted from the sheet's lower left corner.
    void Draw(const RoomPlan& plan, Vector2 at) {
        middle = at;
        const Vector3 half = plan.size / 2, outer = half + Vector3(wall, 0, wall);
        Fill(-outer, outer, wallColour);
        Fill(-half, half, floorColour);
        for (const Bounds& step : RoomShell(plan).obstacles)
            for (const float z : {step.min.z, step.max.z - 0.02f})
                Fill({step.min.x, 0, z}, {step.max.x, 0, z + 0.02f}, lineColour);
        for (const Opening& opening : plan.openings) Draw(plan, opening);
    }

    /// The room that was drawn last, as parts of the sheet.
    JsonRectTransform Spot(const RoomPlan& plan) const {
        const auto [low, high] = Span(-plan.size / 2, plan.size / 2);
        return {.anchorMin = {low.x / size.x, low.y / size.y},
                .anchorMax = {high.x / size.x, high.y / size.y},
                .pivot = {0.5f, 0.5f}};
    }

    Shared<Sprite> Finish() const { return Sprite::FromPixels(picture); }

private:
    void Draw(const RoomPlan& plan, const Opening& opening) {
        const auto at = [&](float along, float out) { return plan.OnWall(opening.side, along, 0, out); };
        Fill(at(opening.from, -wall), at(opening.to, 0), floorColour);
        if (opening.kind == Opening::Kind::Window) {
            for (const float out : {-wall, -wall / 2 - 0.01f, -0.02f})
                Fill(at(opening.from, out), at(opening.to, out + 0.02f), lineColour);
            return;
        }
        const float leaf = opening.to - opening.from;
        for (float angle = 0; angle < glm::radians(90.f); angle += 0.005f) {
            const Vector3 tip = at(opening.to - leaf * std::cos(angle), leaf * std::sin(angle)), pen{0.01f, 0, 0.01f};
            Fill(tip - pen, tip + pen, lineColour);
        }
        Fill(at(opening.to - 0.04f, 0), at(opening.to, leaf), wallColour);
    }

    std::pair<Vector2, Vector2> Span(const Vector3& a, const Vector3& b) const {
        const auto across = [&](float x) { return isMirrored ? size.x - middle.x - x : middle.x + x; };
        return {{std::min(across(a.x), across(b.x)), middle.y + std::min(a.z, b.z)},
                {std::max(across(a.x), across(b.x)), middle.y + std::max(a.z, b.z)}};
    }

    void Fill(const Vector3& a, const Vector3& b, const Color& colour) {
        const auto [low, high] = Span(a, b);
        const auto pixels = [](float metres) { return RoundToInt(metres * pixelsAMetre); };
        picture.Paste(Picture(pixels(high.x) - pixels(low.x), pixels(high.y) - pixels(low.y), colour), pixels(low.x),
                      picture.Height() - pixels(high.y));
    }

    Vector2 size, middle;
    bool isMirrored;
    Picture picture;
};

/// A room's spot: a veil over its floor, and a line round it.
JsonPanelRoom SpotOf(const PlannedRoom& room, const JsonRectTransform& frame) {
    constexpr int line = 4;
    const int width = RoundToInt(room.plan.size.x * pixelsAMetre), height = RoundToInt(room.plan.size.z * pixelsAMetre);
    Picture outline(width, height);
    for (const int left : {0, width - line}) outline.Paste(Picture(line, height, spotColour), left, 0);
    for (const int top : {0, height - line}) outline.Paste(Picture(width, line, spotColour), 0, top);
    return {.name = room.name,
            .image_bg = Sprite::FromPixels(Picture(width, height, spotColour.WithAlpha(0.08f))),
            .image = Sprite::FromPixels(outline),
            .rectPanel = frame,
            .rectText = {.anchorMin = {0, 0.4f}, .anchorMax = {1, 0.6f}, .pivot = {0.5f, 0.5f}}};
}

/// A room on its floor, with the inner corner of its back and left walls; `back` is counted towards the street.
struct Standing {
    const PlannedRoom* room;
    float left = margin + wall, back = margin + wall;
};

/// Beside its neighbour, and so far forward that its windows on that side look out past it.
Standing Beside(const Standing& neighbour, const PlannedRoom& room) {
    const Vector3 taken = neighbour.room->plan.size;
    Standing next{&room, neighbour.left + taken.x + wall, neighbour.back};
    for (const Opening& opening : room.plan.openings)
        if (opening.side == Side::Left && opening.kind == Opening::Kind::Window)
            next.back = std::max(next.back, neighbour.back + taken.z + 2 * wall - (room.plan.size.z - opening.to));
    return next;
}

}  // namespace

Shared<HouseUISO> DrawFloorPlans(const std::vector<PlannedRoom>& rooms, bool isMirrored) {
    std::map<std::string, std::vector<Standing>> floors;
    Vector2 size;  // one scale for all floors
    for (const PlannedRoom& room : rooms) {
        auto& row = floors[room.floor];
        const Standing& added = row.emplace_back(row.empty() ? Standing{&room} : Beside(row.back(), room));
        size = {std::max(size.x, added.left + room.plan.size.x + wall + margin),
                std::max(size.y, added.back + room.plan.size.z + wall + margin)};
    }

    const auto record = MakeShared<HouseUISO>();
    for (const auto& [key, row] : floors) {
        Sheet sheet(size, isMirrored);
        JsonPanelFloor floor{.rectPanel = {.anchorMax = {1, 1}, .pivot = {0.5f, 0.5f}}};
        // From the last to the first, so that a door opens the wall that its room shares with the next.
        for (const auto& [room, left, back] : row | std::views::reverse) {
            const RoomPlan& plan = room->plan;
            sheet.Draw(plan, {left + plan.size.x / 2, size.y - back - plan.size.z / 2});
            floor.room_names.list.Insert(0, plan.key);
            record->dicPanelRoom.Add(plan.key, SpotOf(*room, sheet.Spot(plan)));
        }
        floor.image = sheet.Finish();
        record->dicPanelFloor.Add(key, floor);
    }
    return record;
}

}  // namespace content
