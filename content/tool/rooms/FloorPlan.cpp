#include "content/tool/rooms/FloorPlan.h"

#include "content/tool/catalogue/Range.h"
#include "content/tool/catalogue/Sketch.h"
#include "content/tool/rooms/PlanPen.h"
#include "content/tool/rooms/RoomShell.h"
#include "content/tool/rooms/SampleHouses.h"
#include "core/records/RoomAssets.h"
#include "engine/pictures/Texture.h"

namespace content {

using namespace engine;
using glm::vec2;

namespace {

constexpr int version = 5;
constexpr float margin = 0.35f, wall = RoomShell::wallThickness, pixelsAMetre = PlanPen::pixelsAMetre;
constexpr Color ink = Color::Hex(0x1D2733), white = Color::Hex(0xFFFFFF), slate = Color::Hex(0x6D7FA6),
                pale = Color::Hex(0xAAB3CC), quietFloor = Color::Hex(0xE6E9F0), paving = Color::Hex(0xEDF0EC),
                lettering = Color::Hex(0x566070), clear{0, 0, 0, 0};

/// A rectangle of a floor: a room, a part of a passage, a terrace.
struct Space {
    enum class Kind { Open, Gallery, Quiet, Outside, Stairs };  ///< an open one can be entered
    struct Piece {
        const Article* product;  ///< none for a car
        vec2 at;
        float turn;
    };

    Kind kind = Kind::Quiet;
    Words name;
    vec2 corner{};   ///< on the sheet, at the top left
    float turn = 0;  ///< of `plan` on the sheet
    RoomPlan plan;   ///< its size and openings
    std::vector<Piece> pieces = {};

    bool HasWalls() const { return kind != Kind::Outside && kind != Kind::Stairs; }
    vec2 Half() const { return vec2(plan.size.x, plan.size.z) / 2.f; }
    vec2 SizeOnSheet() const { return RoundToInt(turn) % 180 == 0 ? Half() * 2.f : vec2(plan.size.z, plan.size.x); }
    vec2 Middle() const { return corner + SizeOnSheet() / 2.f; }
};

vec2 FromAbove(const Vector3& point) { return {point.x, -point.z}; }
/// Clockwise from the back wall.
float DegreesOf(Side side) { return 90 * float(side); }

Space RoomAt(const RoomPlan& plan, const Entry& place, Space::Kind kind) {
    const std::vector<Entry> numbers = place.Items();
    if (numbers.size() < 2) place.Fail("a room's place is its corner, and perhaps a turn");
    Space space{.kind = kind, .corner = {numbers[0].Number(), numbers[1].Number()}, .plan = plan};
    if (numbers.size() > 2) space.turn = float(numbers[2].Number());
    if (std::fmod(space.turn, 90) != 0) place.Fail("a room is turned by 90, 180 or 270 degrees");
    const bool isAbove = kind == Space::Kind::Gallery;
    std::erase_if(space.plan.openings, [&](const Opening& opening) {
        return opening.kind == Opening::Kind::Door && (opening.sill > 0) != isAbove;
    });
    return space;
}

/// Rugs come first, and tables after the chairs that stand under them.
void Furnish(Space& room, const Range& range) {
    for (const Placing& placing : (*room.plan.designs.begin()).value.products)
        if (const Article& product = range.Find(placing.sku);
            !product.IsOnWall() && !product.IsOnCeiling() && placing.level == (room.kind == Space::Kind::Gallery))
            room.pieces.push_back({&product, {placing.at.x, -placing.at.y}, placing.turn});
    std::ranges::stable_sort(room.pieces, {}, [](const Space::Piece& piece) {
        const std::string& category = piece.product->kind.category.name.en;
        return category == "Rug" ? 0 : category == "Table" ? 2 : 1;
    });
}

Space OtherOf(const Entry& entry, const Range& range) {
    entry.Allow({"name", "is", "at", "doors", "windows", "has"});
    const std::vector<float> at = entry["at"].Numbers(4);
    const std::string kind = entry.Text("is", "");
    if (!kind.empty() && kind != "outside" && kind != "stairs") entry["is"].Fail("say outside or stairs");
    Space space{.kind = kind.empty()       ? Space::Kind::Quiet
                        : kind == "stairs" ? Space::Kind::Stairs
                                           : Space::Kind::Outside,
                .name = {.en = entry.Text("name", "")},
                .corner = {at[0], at[1]},
                .plan = {.size = {at[2], 0, at[3]}}};
    // The file counts from the top or the left, a room from the left as seen from inside.
    const auto along = [&](Side side, const Entry& counted) {
        const auto metres = float(counted.Number());
        return side == Side::Back || side == Side::Right ? metres : space.plan.LengthOf(side) - metres;
    };
    const auto threeWords = [](const Entry& line) {
        if (line.Items().size() != 3) line.Fail("three values are expected");
        return line.Items();
    };
    for (const auto& [key, kindOfHole] : {std::pair("doors", Opening::Kind::Door), {"windows", Opening::Kind::Window}})
        for (const Entry& line : entry.Items(key)) {
            const std::vector<Entry> words = threeWords(line);
            const Side side = SideNamed(words[0].Text());
            const float one = along(side, words[1]), other = along(side, words[2]);
            space.plan.openings.push_back({kindOfHole, side, std::min(one, other), std::max(one, other)});
        }
    for (const Entry& line : entry.Items("has")) {
        constexpr float offWall = 0.04f, parkingGap = 0.2f;
        const std::vector<Entry> words = threeWords(line);
        const Article* product = words[0].Text() == "car" ? nullptr : &range.Find(words[0].Text());
        const Side side = SideNamed(words[1].Text());
        const float out = product ? product->size.z / 2 + offWall : carSize.y / 2 + parkingGap;
        space.pieces.push_back({product, FromAbove(space.plan.OnWall(side, along(side, words[2]), 0, out)),
                                DegreesOf(side) + (product ? 180.f : 0.f)});
    }
    return space;
}

std::vector<Space> SpacesOf(const Entry& floor, const SampleHouses& houses, const Range& range) {
    floor.Allow({"rooms", "over", "others"});
    std::vector<Space> spaces;
    for (const auto& [file, place] : floor["rooms"].Pairs()) {
        Space& room = spaces.emplace_back(RoomAt(houses.PlanOf(file), place, Space::Kind::Open));
        const Entry names = houses.source["rooms"][room.plan.key];
        room.name = {names["en"].Text(), names["th"].Text()};
    }
    for (const auto& [file, place] : floor.Pairs("over")) {
        if (!houses.PlanOf(file).gallery) place.Fail(file + " has no gallery");
        spaces.emplace_back(RoomAt(houses.PlanOf(file), place, Space::Kind::Gallery)).name.en = "Open to below";
    }
    for (Space& room : spaces) Furnish(room, range);
    for (const Entry& entry : floor.Items("others")) spaces.push_back(OtherOf(entry, range));
    for (Space& space : spaces)
        if (!space.name.en.empty() && space.name.th.empty())
            space.name.th = houses.source["other rooms"][space.name.en].Text();
    return spaces;
}

/// One floor seen from above, lettered in one language.
class Sheet {
public:
    Sheet(const std::vector<Space>& spaces, vec2 low, vec2 high, bool isMirrored, std::string Words::* language)
        : size((high - low) * pixelsAMetre), language(language), sketch(RoundToInt(size.x), RoundToInt(size.y)) {
        const float across = isMirrored ? -pixelsAMetre : pixelsAMetre;
        pen.toPixels = {
            across, 0, 0, 0, pixelsAMetre, 0, -(isMirrored ? high.x : low.x) * across, -low.y * pixelsAMetre, 1};
        // Each over all before it: floors open the walls between spaces that overlap, and doors those of neighbours.
        for (const auto draw :
             {&Sheet::Ground, &Sheet::Walls, &Sheet::Floor, &Sheet::Contents, &Sheet::Holes, &Sheet::Name})
            for (const Space& space : spaces) (this->*draw)(space, pen.At(space.Middle(), space.turn));
    }
    Sheet(const Sheet&) = delete;

    Picture Pixels() const { return sketch.Pixels(); }

    /// As parts of the sheet, from its bottom left.
    JsonRectTransform FrameOf(const Space& room) const {
        const vec2 one = pen.PixelOf(room.corner) / size, other = pen.PixelOf(room.corner + room.SizeOnSheet()) / size;
        return {.anchorMin = {std::min(one.x, other.x), 1 - other.y},
                .anchorMax = {std::max(one.x, other.x), 1 - one.y},
                .pivot = {0.5f, 0.5f}};
    }

private:
    void Ground(const Space& space, const PlanPen& here) {
        if (space.kind == Space::Kind::Outside) here.With(paving, pale).Box(-space.Half(), space.Half());
    }

    void Walls(const Space& space, const PlanPen& here) {
        if (space.HasWalls()) here.With(ink).Box(-space.Half() - wall, space.Half() + wall);
    }

    void Floor(const Space& space, const PlanPen& here) {
        if (space.HasWalls())
            here.With(space.kind == Space::Kind::Open ? white : quietFloor).Box(-space.Half(), space.Half());
    }

    void Contents(const Space& space, const PlanPen& here) {
        const vec2 half = space.Half();
        const PlanPen thin =
            space.kind == Space::Kind::Open ? here.With(white, slate) : here.With(Color::Hex(0xF3F5F8), pale);
        if (space.kind == Space::Kind::Stairs) thin.Stairs(-half, half);
        if (const auto& gallery = space.plan.gallery) {
            const float edge = gallery->depth - half.y, side = half.x - Gallery::stairWidth;
            thin.Stairs({side, edge}, {half.x, edge + gallery->Flight()});
            if (space.kind == Space::Kind::Gallery) thin.Box({-half.x, edge - 0.06f}, {side, edge});
        }
        for (const auto& [product, at, turn] : space.pieces)
            product ? thin.At(at, turn).Product(*product) : thin.At(at, turn).Car();
    }

    void Holes(const Space& space, const PlanPen& here) {
        const bool isOpen = space.kind == Space::Kind::Open;
        for (const Opening& hole : space.plan.openings) {
            const float width = hole.to - hole.from;
            // Along the wall to the right, and into the room downwards.
            const PlanPen on = here.At(FromAbove(space.plan.OnWall(hole.side, hole.from, 0)), DegreesOf(hole.side));
            if (hole.kind == Opening::Kind::Window) {
                on.With(white, slate).Box({0, -0.01f}, {width, 0.01f - wall});
                on.With(clear, slate).Line({{0, -wall / 2}, {width, -wall / 2}});
                continue;
            }
            const vec2 middle = on.PixelOf({width / 2, -wall / 2});
            const auto isHere = [&](vec2 other) { return glm::distance(middle, other) < wall * pixelsAMetre; };
            if (std::ranges::any_of(doors, isHere)) continue;  // two rooms share it
            doors.push_back(middle);
            on.With(isOpen ? white : quietFloor).Box({0, 0.01f}, {width, -0.01f - wall});
            // It opens against the nearer corner.
            const bool hangsLeft = hole.from + hole.to < space.plan.LengthOf(hole.side);
            const PlanPen leaf = on.With(isOpen ? slate : pale, isOpen ? slate : pale);
            (hangsLeft ? leaf : leaf.At({width, 0}, 90)).Arc({}, width, 90);
            leaf.Box({hangsLeft ? 0 : width - 0.03f, 0}, {hangsLeft ? 0.03f : width, width});
        }
    }

    /// The screen writes the names of open rooms itself.
    void Name(const Space& space, const PlanPen& here) {
        const std::string& name = space.name.*language;
        if (space.kind == Space::Kind::Open || name.empty()) return;
        const float height = std::clamp(size.x / 42, 27.f, 36.f), room = 4 * pixelsAMetre;
        const vec2 half = vec2(0.28f * float(CodePoints(name).size()), 0.6f) * height / pixelsAMetre;
        const vec2 middle = here.PixelOf(FreeSpot(space, half));
        sketch.Write(name, middle.x - room / 2, middle.y - height * 0.72f, room,
                     {.size = height, .weight = 500, .colour = lettering});
    }

    /// Where something of this half size covers least of the furniture, as near the middle as can be.
    static vec2 FreeSpot(const Space& space, vec2 half) {
        constexpr int steps = 6;
        const vec2 play = glm::max(space.Half() - half - 0.08f, 0.f);
        vec2 best{};
        float least = 1e9f;
        for (int x = -steps; x <= steps; ++x)
            for (int y = -steps; y <= steps; ++y) {
                const vec2 spot = play * vec2(x, y) / float(steps);
                float cost = glm::length(spot) * 0.02f;
                for (const auto& [product, at, turn] : space.pieces) {
                    vec2 taken = (product ? vec2(product->size.x, product->size.z) : carSize) / 2.f;
                    if (RoundToInt(turn / 90) % 2 == 1) std::swap(taken.x, taken.y);
                    const vec2 shared = glm::clamp(taken + half + 0.08f - glm::abs(at - spot), vec2(0), half * 2.f);
                    cost += product ? shared.x * shared.y : 0;
                }
                if (cost < least) least = cost, best = spot;
            }
        return best;
    }

    vec2 size;  ///< pixels
    std::string Words::* language;
    Sketch sketch;
    PlanPen pen{&sketch};
    std::vector<vec2> doors;  ///< the middles of those drawn, in pixels
};

/// A room's spot: a veil over its floor and a line round it, both white for the screen to tint.
JsonPanelRoom SpotOf(const Space& room, const JsonRectTransform& frame) {
    constexpr int line = 7;
    const glm::ivec2 size = room.SizeOnSheet() * pixelsAMetre;
    Picture outline(size.x, size.y, white.WithAlpha(0));
    for (const int left : {0, size.x - line}) outline.Paste(Picture(line, size.y, white), left, 0);
    for (const int top : {0, size.y - line}) outline.Paste(Picture(size.x, line, white), 0, top);
    return {.name = room.name.en,
            .image_bg = Sprite::FromPixels(Picture(size.x, size.y, white)),
            .image = Sprite::FromPixels(outline),
            .rectPanel = frame,
            .rectText = {.anchorMin = {0, 0.3f}, .anchorMax = {1, 0.7f}, .pivot = {0.5f, 0.5f}}};
}

Picture Flipped(Picture picture) {
    const auto rgba = picture.Rgba().begin();
    for (int y = 0, width = picture.Width(); y < picture.Height(); ++y)
        for (int x = 0; x < width / 2; ++x)
            std::swap_ranges(rgba + (y * width + x) * 4, rgba + (y * width + x + 1) * 4,
                             rgba + (y * width + width - 1 - x) * 4);
    return picture;
}

/// Scenes and plans are made of the same rooms, so a plan for the other side than the scenes is drawn mirrored.
bool IsMirrored(const JsonHouse& house) { return house.housePlan != house.houseScene; }

}  // namespace

Shared<HouseUISO> DrawFloorPlans(const SampleHouses& houses, const std::string& house, const Range& range) {
    const bool isMirrored = IsMirrored(houses.tables.dicJsonHouse[house]);
    Dictionary<std::string, std::vector<Space>> floors;
    vec2 low(1e9f), high(-1e9f);  // one sheet for all floors, so that they lie over each other
    for (const auto& [key, floor] : houses.EntryOf(house)["floors"].Pairs()) {
        floors.Add(key, SpacesOf(floor, houses, range));
        for (const Space& space : floors[key]) {
            low = glm::min(low, space.corner - margin);
            high = glm::max(high, space.corner + space.SizeOnSheet() + margin);
        }
    }

    const auto record = MakeShared<HouseUISO>();
    for (const auto& [key, spaces] : floors) {
        const Sheet sheet(spaces, low, high, isMirrored, &Words::en);
        const auto turnedRound = [&](std::string Words::* language) {
            return Sprite::FromPixels(Flipped(Sheet(spaces, low, high, !isMirrored, language).Pixels()));
        };
        JsonPanelFloor floor{.image = Sprite::FromPixels(sheet.Pixels()),
                             .rectPanel = {.anchorMax = {1, 1}, .pivot = {0.5f, 0.5f}},
                             .image_mirrored = turnedRound(&Words::en),
                             .image_th = Sprite::FromPixels(Sheet(spaces, low, high, isMirrored, &Words::th).Pixels()),
                             .image_mirrored_th = turnedRound(&Words::th)};
        for (const Space& room : spaces) {
            if (room.kind != Space::Kind::Open) continue;
            floor.room_names.list.push_back(room.plan.key);
            record->dicPanelRoom.Add(room.plan.key, SpotOf(room, sheet.FrameOf(room)));
        }
        record->dicPanelFloor.Add(key, floor);
    }
    return record;
}

Recipe RecipeOfFloorPlans(const SampleHouses& houses, const std::string& house, const Range& range) {
    Recipe recipe("floor plans", version);
    for (const auto& [key, floor] : houses.EntryOf(house)["floors"].Pairs()) {
        recipe = recipe.With(key).With(floor.Content());
        for (const Space& space : SpacesOf(floor, houses, range)) {
            recipe = recipe.With(space.name.en).With(space.name.th).With(Write(space.plan));
            for (const Space::Piece& piece : space.pieces)
                if (piece.product) recipe = recipe.With(piece.product->entry.Content());
        }
    }
    return recipe.With(IsMirrored(houses.tables.dicJsonHouse[house]));
}

Picture SheetOfFloorPlans(const Path& content) {
    constexpr int cell = 800;
    const SampleHouses houses(content);
    const Range range = Range::Read(content / "catalogue");
    std::size_t mostFloors = 0;
    for (const std::string& sku : houses.tables.dicJsonHouse.Keys())
        mostFloors = std::max(mostFloors, houses.EntryOf(sku)["floors"].Pairs().size());
    Picture sheet(cell * int(houses.tables.dicJsonHouse.Count()), cell * int(mostFloors), Color::Hex(0xF5F7FA));
    for (int column = 0; const auto& [sku, house] : houses.tables.dicJsonHouse) {
        const Shared<HouseUISO> plans = DrawFloorPlans(houses, sku, range);
        for (int row = 0; const auto& [key, floor] : plans->dicPanelFloor)
            sheet.Paste(floor.image->Pixels().Fitted(cell), cell * column, cell * row++);
        ++column;
    }
    return sheet;
}

}  // namespace content
