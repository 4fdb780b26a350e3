#pragma once
#include "content/tool/rooms/RoomPlan.h"
#include "engine/pictures/Bounds.h"

namespace engine {
class Material;
class MeshRenderer;
}  // namespace engine

namespace content {

/// What is built into a room: meshes and light, outside the world and without behaviour. The rigs add that.
///
/// Every mesh is in the room's own measures, on an object of its own that stands at the origin below `room`, on layer
/// 0. Each surface that can be covered has one material, and UVs that count metres.
struct RoomShell {
    using Mesh = engine::Ref<engine::MeshRenderer>;
    using MaterialOf = std::function<engine::Shared<engine::Material>(const std::string& name)>;
    static constexpr int version = 8;  ///< raise it when shells are built or lit otherwise
    static constexpr float wallThickness = 0.15f;
    /// The stored light is that of the empty, white room. Furniture and coloured walls swallow some of it.
    static constexpr float furnishedBrightness = 1.2f;

    struct Curtain {
        engine::List<Mesh> meshes;           ///< its two halves
        engine::List<engine::Bounds> boxes;  ///< around each
    };
    struct Wall {
        Mesh surface;                    ///< the inner face, with its holes
        engine::List<Mesh> fittings;     ///< all else that steps aside with it: skirting, frames, doors, the cut top
        engine::List<Curtain> curtains;  ///< in the order of the plan's openings
    };
    struct Floor {
        Mesh surface;
        engine::Bounds area;          ///< flat, at its height
        engine::List<Mesh> fittings;  ///< a gallery's edge and railing
    };

    /// `materialOf` knows the names of Workshop::MaterialOf. Without one all is plain grey, which is quick.
    explicit RoomShell(RoomPlan plan, const MaterialOf& materialOf = {});
    /// Works out the light of the empty room, so that the application need not. Takes about a second.
    void StoreLight();

    RoomPlan plan;
    std::unique_ptr<engine::GameObject> scene;  ///< stands for the scene: capture this
    engine::Ref<engine::GameObject> root;       ///< the scene's one object, which is mirrored for the right-hand house
    engine::Ref<engine::GameObject> room;       ///< below `root`; has the RoomLight

    std::array<Wall, 4> walls;   ///< by Side
    engine::List<Floor> floors;  ///< by level
    Mesh ceiling;
    Mesh deadArea;  ///< the cornice: it steps aside with the ceiling, and cannot be covered
    /// What stands on the ground floor and is in the way of products and visitors: the stairs, step by step.
    engine::List<engine::Bounds> obstacles;
};

/// The layer that a design names for a product on that wall.
std::string LayerOf(Side side);
/// The key under which designs store that wall's finish.
std::string MeshKeyOf(Side side);

}  // namespace content
