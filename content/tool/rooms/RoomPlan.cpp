/*
 * Reads a room's plan from its file, checks it, and answers where its walls are. Read fills the
 * plan, with the room that it is based on first, and lets Check refuse what does not fit together.
 * Inward, Along and LengthOf describe a wall by its Side, and OnWall joins them into a point in
 * the room.
 */
#include "content/tool/rooms/RoomPlan.h"

#include "content/tool/rooms/Garden.h"
#include "content/tool/scenes/ValueReader.h"
#include "engine/pictures/Camera.h"

namespace content {

using namespace engine;

// The place of the word in WordsFor is the enum's value, so both must keep one order: "right" is
// 1, Side::Right.
Side SideNamed(const std::string& word) {
    const int side = Split(WordsFor(Side{}), ", ").IndexOf(word);
    if (side < 0) throw std::invalid_argument(fmt::format("'{}' is no wall: say {}", word, WordsFor(Side{})));
    return Side(side);
}

static void Check(const RoomPlan& plan, const Entry& file) {
    // Points at the key's own entry, or at the whole file where the key is absent, as when the
    // value comes from the base.
    const auto fail = [&](std::string_view key, std::string_view what) { file.Find(key).value_or(file).Fail(what); };
    if (plan.size.x < 1 || plan.size.y < 2 || plan.size.z < 1) fail("size", "a room needs its width, height and depth");
    if (std::hypot(plan.size.x, plan.size.z) > 2 * Garden::radius)
        fail("size", fmt::format("the garden begins {} m from its middle: it is at most {} m from corner to corner",
                                 Garden::radius, 2 * Garden::radius));
    if (plan.cameras.size() != 4) fail("cameras", "a room needs four camera poses");
    if (plan.designs.IsEmpty()) fail("designs", "a room needs a default design");
    for (const Opening& opening : plan.openings)
        if (opening.from < 0 || opening.to <= opening.from || opening.to > plan.LengthOf(opening.side) ||
            opening.top <= opening.sill || opening.top > plan.size.y)
            fail("openings",
                 fmt::format("the opening from {} to {} does not lie in its wall", opening.from, opening.to));
    for (const auto& [name, design] : plan.designs)
        for (const Placing& product : design.products)
            if (std::abs(product.at.x) > plan.size.x / 2 || std::abs(product.at.y) > plan.size.z / 2)
                fail("designs", fmt::format("{}: {} stands outside the room", name, product.sku));
}

RoomPlan RoomPlan::Read(const Path& content, const std::string& name) {
    const Entry file = Entry::Load(content, "rooms/" + name + ".yaml");
    RoomPlan plan;
    plan.key = Split(name, "/").back();
    // The base passes Check itself, so it must be a complete room. Its designs are dropped: a
    // variant must bring its own, or Check refuses it.
    if (file.Has("basedOn")) {
        plan = Read(content, file["basedOn"].Text());
        plan.designs.Clear();
    }
    ValueReader(content).ReadInto(&plan, typeOf<RoomPlan>, file);
    Check(plan, file);
    return plan;
}

void Viewpoint::Aim(Camera& camera) const {
    const Vector3 ahead = to - at, level{ahead.x, 0, ahead.z};
    camera.Owner().SetPosition(at);
    camera.Owner().SetForward(level);
    camera.fieldOfView = fieldOfView;
    // The slope as a share of the picture's height: looking 0.5 m down over 5 m at 50 degrees
    // gives -0.1 / 0.93, about -0.11. `at` and `to` must differ in x or z.
    camera.lensShift.y = ahead.y / Length(level) / (2 * std::tan(glm::radians(fieldOfView) / 2));
}

Vector3 RoomPlan::Inward(Side side) const {
    constexpr Vector3 inward[]{{0, 0, -1}, {-1, 0, 0}, {0, 0, 1}, {1, 0, 0}};
    return inward[int(side)];
}

Vector3 RoomPlan::Along(Side side) const { return Cross(Inward(side), {0, 1, 0}); }
float RoomPlan::LengthOf(Side side) const { return side == Side::Back || side == Side::Front ? size.x : size.z; }

// In a room of 5 by 2.6 by 4 m, the back wall at along 1, high 1.5 and out 0.1 gives (-1.5, 1.5,
// 1.9).
Vector3 RoomPlan::OnWall(Side side, float along, float high, float out) const {
    const float fromMiddle = std::abs(Dot(Inward(side), size)) / 2;
    return Inward(side) * (out - fromMiddle) + Along(side) * (along - LengthOf(side) / 2) + Vector3(0, high, 0);
}

}  // namespace content
