/// A room as content/rooms describes it. Metres and degrees; the origin is the middle of the floor, and the house is
/// the left-hand one.
#pragma once
#include "engine/Engine.h"

namespace engine {
class Camera;
}

namespace content {

/// Clockwise seen from above. Stored designs know them as wall 1 to 4.
enum class Side {
    Back,   ///< at +z: the main wall, at the top of the plan
    Right,  ///< at +x
    Front,  ///< at -z
    Left,   ///< at -x
};
constexpr std::string_view WordsFor(Side) { return "back, right, front, left"; }
inline constexpr Side allSides[]{Side::Back, Side::Right, Side::Front, Side::Left};
/// Throws for another word.
Side SideNamed(const std::string& word);

/// A hole in a wall.
struct Opening {
    enum class Kind { Window, Door };  ///< a window that reaches the floor is a glass door
    friend constexpr std::string_view WordsFor(Kind) { return "window, door"; }

    Kind kind = Kind::Window;
    Side side = Side::Back;
    float from = 0, to = 0;      ///< from the wall's left end, seen from inside
    float sill = 0, top = 2.1f;  ///< a door with a sill leads off the gallery
    int panes = 2, rows = 1;
    std::string curtain;  ///< the finish that it is handed over with; none where it has no curtain
    float light = 1;      ///< above 1 it fills in like a photographer's lamp
    FIELDS(kind, side, from, to, sill, top, panes, rows, curtain, light)
};

/// A second floor level along the whole back wall, with stairs up the right wall.
struct Gallery {
    static constexpr float stairWidth = 0.95f, stairRise = 0.19f, stairRun = 0.24f;

    float height = 0, depth = 0;
    FIELDS(height, depth)

    int Rises() const { return engine::RoundToInt(height / stairRise); }
    float Flight() const { return stairRun * float(Rises() - 1); }  ///< how far the stairs reach from its edge
};

/// Where a camera or a visitor stands.
struct Viewpoint {
    engine::Vector3 at, to;  ///< the eye, and what it looks at
    float fieldOfView = 50;  ///< upright

    /// The camera stays level and its lens is shifted, so that upright lines stay upright.
    void Aim(engine::Camera& camera) const;
    FIELDS(at, to, fieldOfView)
};

/// A product of a design. One on the floor stands at `at` (x, z); one on a wall hangs `along` it, with its lower edge
/// `high` above the floor; one on the ceiling hangs in a `slot`.
struct Placing {
    std::string sku;
    engine::Vector2 at;
    float turn = 0;  ///< clockwise seen from above; at 0 its front faces the back wall
    int level = 0;
    Side wall = Side::Back;
    float along = 0, high = 0;
    std::string slot;
    FIELDS(sku, at, turn, level, wall, along, high, slot)
};

struct Design {
    engine::Dictionary<std::string, std::string> walls;  ///< finishes, by side
    std::string curtains;                                ///< the finish of all of them
    engine::List<Placing> products;
    FIELDS(walls, curtains, products)
};

struct RoomPlan {
    std::string key;           ///< "livingroom": the name of its file, without the folder
    std::string basedOn;       ///< of a scene's variant: the file that says what this one leaves out, but for designs
    engine::Vector3 size;      ///< inside
    int storey = 0;            ///< from which the garden is seen
    bool isPlanOnly = false;   ///< has the plan and the wall views, and no 3D view
    std::string floor, walls;  ///< the finishes that it is handed over with
    engine::List<Opening> openings;
    std::optional<Gallery> gallery;
    int beams = 0;                                           ///< under the ceiling, from the front wall to the back
    engine::Dictionary<std::string, engine::Vector2> slots;  ///< for lamps: "Pendant_1", "Chandelier_1" at x, z
    engine::Vector3 toSun{-0.80f, 0.55f, 0.23f};
    Viewpoint visitor;                                ///< where a walk begins; the floor there is free in every design
    engine::List<Viewpoint> cameras;                  ///< the four of the studio pictures, the best first
    engine::Dictionary<std::string, Design> designs;  ///< by name; the first is the room's default
    FIELDS(key, basedOn, size, storey, isPlanOnly, floor, walls, openings, gallery, beams, slots, toSun, visitor,
           cameras, designs)

    /// `content` is the content folder, `name` a file in its rooms: "town/bedroom1". Throws for a mistake, with file
    /// and line.
    static RoomPlan Read(const engine::Path& content, const std::string& name);

    engine::Vector3 Inward(Side side) const;  ///< at right angles to the wall, into the room
    engine::Vector3 Along(Side side) const;   ///< from its left end to its right end, seen from inside
    float LengthOf(Side side) const;
    /// A point `out` metres in front of a wall.
    engine::Vector3 OnWall(Side side, float along, float high, float out = 0) const;
};

}  // namespace content
