/*
 * Fits a finished room shell with what editing needs: touchable surfaces, sheets to drag over,
 * solids to bump into, ceiling slots, and the controllers that look all of these up by key. The
 * work runs once, in a fixed order, because surfaces enter the dictionaries as they are made and
 * some keys count the entries so far. Layers tie the parts together: a collider's layer decides
 * which of the masks set on the touch and furniture controllers can hit it. Later calls ask the
 * filled dictionaries for a wall's touchable objects or give a camera its view, so they need a
 * shell that has been rigged before.
 */
#include "content/tool/rooms/EditingRig.h"

#include "content/tool/rooms/ProductRig.h"
#include "engine/physics/Collider.h"
#include "engine/pictures/LineRenderer.h"
#include "engine/pictures/Material.h"
#include "engine/pictures/Mesh.h"
#include "engine/pictures/MeshRenderer.h"
#include "engine/ui/Button.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/Image.h"
#include "room/editing/furniture/FurnitureController.h"
#include "room/editing/surfaces/CeilingGameObject.h"
#include "room/editing/surfaces/CurtainGameObject.h"
#include "room/editing/surfaces/MeshInfo.h"
#include "room/editing/surfaces/MeshOutlineManager.h"
#include "room/editing/surfaces/MeshsController.h"
#include "room/editing/surfaces/WallGameEvent.h"
#include "room/editing/surfaces/WallGameObject.h"
#include "room/editing/surfaces/WallsController.h"
#include "room/editing/touch/GameSettingSO.h"
#include "room/editing/touch/TouchController.h"
#include "room/scene/CameraInfo.h"

namespace content {

using engine::Bounds, engine::Element, engine::Image, engine::MeshData;

namespace {

constexpr Vector3 up{0, 1, 0};
constexpr float beyond = 20;  ///< metres that the world goes on around the room, for dragging
constexpr Color navy = Color::Hex(0x003768);

// The plan view, touches in 3D and the furniture controller's prediction all take this one mask,
// so a layer added or dropped here changes all three.
LayerMask Products() {
    return LayerMask::Of({"Floor", "WallFurniture", "Ceiling", "Wall1", "Wall2", "Wall3", "Wall4", "CurrentFur",
                          "CurrentFur_floor", "CurrentFur_wall", "CurrentFur_ceil"});
}

Ref<GameObject> AddOnLayer(GameObject& parent, const std::string& name, std::string_view layer) {
    const auto object = parent.AddChild(name);
    object->layer = engine::LayerNamed(layer);
    return object;
}

/// Between two opposite corners.
void AddBox(GameObject& object, const Vector3& one, const Vector3& other) {
    // The box starts as a single point and grows to the other corner, so the corners may come in
    // any order. Callers rely on this, as many of them go outwards from a wall with a negative
    // depth.
    Bounds box{one, one};
    box.Include(other);
    const auto collider = object.Add<engine::BoxCollider>();
    collider->center = box.Center();
    collider->size = box.Size();
}

Shared<engine::Mesh> MeshOf(const std::string& name, MeshData data) {
    const auto mesh = MakeShared<engine::Mesh>(std::move(data));
    mesh->name = name;
    return mesh;
}

Shared<Material> Plain(const std::string& name, const char* shader) {
    const auto material = MakeShared<Material>();
    material->name = name;
    material->shader = shader;
    return material;
}

// An alpha below 1 is only of use with the transparent render mode, so the two are set together.
Shared<Material> Glassy(const std::string& name, Color color) {
    const auto material = Plain(name, engine::shaders::standard);
    material->renderMode = engine::RenderMode::Transparent;
    material->color = color;
    return material;
}

// In a wall's view the name doubles as a layer, so it must be one: "Wall2" sees what hangs on that
// layer, but nothing on "Wall1" or "Wall3". The plan sees products on all their layers.
Shared<WallGameEvent> View(const std::string& name, bool isPlan) {
    const auto view = MakeShared<WallGameEvent>();
    view->name = name;
    view->isFloor = isPlan;
    view->rayCastLayer = isPlan ? Products() : LayerMask::Of({name, "WallFurniture", "CurrentFur"});
    return view;
}

// Hidden objects are searched too, so the controller is found while its object is switched off.
// The result is used without a check: the shell must have been rigged.
WallsController& WallsOf(const RoomShell& shell) {
    return *shell.root->FindInChildren<WallsController>(engine::Hidden::Include);
}

// Sides count from 0 and keys from 1, so side 0 is "wall1-1". Entering and looking up both go
// through here and cannot drift apart.
std::string WallKeyOf(Side side) { return fmt::format("wall{}-1", int(side) + 1); }

// Lives only while it builds. What it makes belongs to the shell's objects, and the references it
// holds are shortcuts into them.
class Rig {
public:
    // Members are initialised in the order of their declaration, so `controllers` must stay
    // declared before `walls` and `meshes`, which are added to it.
    explicit Rig(RoomShell& shell)
        : shell(shell),
          plan(shell.plan),
          controllers(*shell.root->AddChild("Editing")),
          parts(*shell.room->AddChild("Touchables")),
          walls(*controllers.Add<WallsController>()),
          meshes(*controllers.Add<MeshsController>()) {}

    void Build() {
        // Walls come first, as the mesh keys of floors and ceiling go on counting from the walls'
        // entries. Another order would give the same surfaces other keys.
        for (const Side side : allSides) AddWall(side);
        AddFloors();
        AddCeiling();
        AddDragSurfaces();
        AddSolids();
        AddSlots();
        AddTouch();
        AddFurnitureController();
    }

private:
    // ---- What is painted ----

    WallGameObject& AddSurface(const std::string& name, const std::string& key, const std::string& meshKey,
                               RoomShell::Mesh mesh) {
        // The touchable object is separate from the visible mesh: it gets the collider and the
        // layer, while the mesh stays where the shell has it and is only referred to.
        const auto object = AddOnLayer(parts, name, "Wall");
        const auto surface = object->Add<WallGameObject>();
        surface->meshRenderer = mesh;
        mesh->Owner().Add<MeshInfo>();
        walls.dicWalls.Add(key, object);
        walls.dicMeshs.Add(meshKey, &mesh->Owner());
        // The key is the name of the mesh's object, so painted meshes need names that differ
        // within the room.
        walls.dicRoomMaterialInfo.Add(mesh->Owner().name, &mesh->Owner());
        return *surface;
    }

    // The number counts meshes of all groups, not those of its own. With four walls entered, the
    // first floor is "floor-5-floor" and a ceiling right after it "ceil-6-ceil". The key must be
    // made before its mesh is entered.
    std::string NextMeshKey(std::string_view group, std::string_view kind) const {
        return fmt::format("{}-{}-{}", group, walls.dicMeshs.Count() + 1, kind);
    }

    /// Its object and its view are named like the layer that products get which are hung in that view.
    void AddWall(Side side) {
        const RoomShell::Wall& wall = shell.walls[int(side)];
        GameObject& object = AddSurface(LayerOf(side), WallKeyOf(side), MeshKeyOf(side), wall.surface).Owner();
        object.Add<WallEventListener>()->gameEvent = View(LayerOf(side), false);
        // From the wall's inner face outwards through its thickness, so the collider does not
        // reach into the room.
        AddBox(object, plan.OnWall(side, 0, 0),
               plan.OnWall(side, plan.LengthOf(side), plan.size.y, -RoomShell::wallThickness));

        // The count runs on over all walls: if the first has two curtains, the next wall's begin
        // with "curtain-3". The key therefore does not tell the side.
        for (const RoomShell::Curtain& curtain : wall.curtains) {
            const std::size_t number = walls.dicCurtains.Count() + 1;
            const auto holder = AddOnLayer(parts, fmt::format("Curtain{}", number), "Curtain");
            // This list is also how TouchablesOf recognises the curtain later, so it must stay
            // equal to the shell's.
            holder->Add<CurtainGameObject>()->meshRenderers = curtain.meshes;
            for (const Bounds& box : curtain.boxes) AddBox(*holder, box.min, box.max);
            walls.dicCurtains.Add(fmt::format("curtain-{}", number), holder);
        }
    }

    void AddFloors() {
        const auto view = View("Floor", true);
        for (int level = 0; const RoomShell::Floor& floor : shell.floors) {
            WallGameObject& surface = AddSurface(fmt::format("Floor{}", level + 1), fmt::format("floor-{}", level + 1),
                                                 NextMeshKey("floor", "floor"), floor.surface);
            surface.isFloor = true;
            // Names count from 1 and indices from 0: "Floor1" has index 0. After the loop
            // `floorLayerIndex` holds the last floor's index, so 1 for two floors.
            walls.floorLayerIndex = surface.floorIndex = level++;
            surface.Owner().Add<WallEventListener>()->gameEvent = view;
            surface.Owner().layer = engine::LayerNamed("CurrentWall");  // the plan is the first of the 2D views
            AddBox(surface.Owner(), floor.area.min - up * 0.1f, floor.area.max);
        }
    }

    void AddCeiling() {
        WallGameObject& ceiling = AddSurface("Ceiling", "ceil-1", NextMeshKey("ceil", "ceil"), shell.ceiling);
        ceiling.isCeil = true;
        ceiling.Owner().Add<engine::MeshCollider>()->mesh = shell.ceiling->mesh;
        meshes.listCeil_wallpaper = {&ceiling.Owner()};
        AddSurface("Cornice", "deadarea-1", NextMeshKey("deadarea", "ceil"), shell.deadArea).canChangeMaterial = false;

        // A faint sheet 2 mm below the ceiling, as faces at the same height would flicker through
        // each other. It starts switched off, and the outline manager gets its object.
        const auto highlight = controllers.AddChild("CeilingHighlight")->Add<engine::MeshRenderer>();
        highlight->mesh = MeshOf("ceiling-highlight", Level(plan.size.y - 0.002f, 0, true));
        highlight->sharedMaterials = {Glassy("ceiling-highlight", Color(1, 1, 1, 0.12f))};
        highlight->lightRole = engine::LightRole::Outdoors;
        highlight->castsShadows = false;
        highlight->SetEnabled(false);
        controllers.Add<MeshOutlineManager>()->ceil_mesh = &highlight->Owner();
    }

    // ---- What products slide over in 3D ----

    /// A level sheet over the room and a margin round it. It faces up.
    MeshData Level(float height, float margin, bool alsoFacesDown) const {
        // The sheet is centred on the room's origin, and a negative margin shrinks it: a room of 5
        // by 4 m with -1 gives 3 by 2 m, from (-1.5, -1) to (1.5, 1). The order of a quad's two
        // edges decides which way it faces, so swapping them makes the underside.
        const Vector3 across{plan.size.x + 2 * margin, 0, 0}, deep{0, 0, plan.size.z + 2 * margin};
        const Vector3 corner = up * height - (across + deep) * 0.5f;
        MeshData sheet;
        sheet.AddQuad(corner, deep, across);
        if (alsoFacesDown) sheet.AddQuad(corner, across, deep);
        return sheet;
    }

    /// Where new products may land, on floor or ceiling. Close to a wall they would stand in it: they go to the
    /// visitor's spot instead.
    MeshData Landing(float height, bool alsoFacesDown) const {
        // The spot is a patch of 10 cm around the visitor, in the same mesh as the large sheet, so
        // a ray meets either through one collider.
        constexpr float fromWalls = 1, spot = 0.1f;
        MeshData sheets = Level(height, -fromWalls, alsoFacesDown);
        const Vector3 corner{plan.visitor.at.x - spot / 2, height, plan.visitor.at.z - spot / 2};
        sheets.AddQuad(corner, {0, 0, spot}, {spot, 0, 0});
        if (alsoFacesDown) sheets.AddQuad(corner, {spot, 0, 0}, {0, 0, spot});
        return sheets;
    }

    // The name is also the layer, which is how the masks of the touch and furniture controllers
    // pick out a single sheet. A new sheet needs a layer of its name.
    Ref<GameObject> AddSheet(const std::string& layer, MeshData data) {
        const auto object = AddOnLayer(parts, layer, layer);
        object->Add<engine::MeshCollider>()->mesh = MeshOf(layer, std::move(data));
        return object;
    }

    void AddDragSurfaces() {
        // The walls go on over their windows, so that a picture glides across one and is refused there.
        MeshData inside;
        for (const Side side : allSides)
            inside.AddQuad(plan.OnWall(side, 0, 0), up * plan.size.y, plan.Along(side) * plan.LengthOf(side));
        meshes.list_ray = {AddSheet("FloorRay", Landing(0, false)), AddSheet("FloorSurround", Level(0, beyond, false)),
                           AddSheet("WallRay", std::move(inside))};
        // The 3D view mostly looks down through the ceiling.
        meshes.listCeil_ray = {AddSheet("CeilingRay", Landing(plan.size.y, true)),
                               AddSheet("CeilingSurround", Level(plan.size.y, beyond, true))};
    }

    // ---- What products and visitors bump into, in every view ----

    void AddSolids() {
        // Solid floors end this far below the visible ones, so whatever reaches `rugDepth` below
        // the surface still clears them by a millimetre.
        constexpr float belowRugs = rugDepth + 0.001f;
        constexpr float frame = 0.06f, frameDepth = 0.005f;  // in the way of a picture, but hardly of a cupboard
        GameObject& solid = *AddOnLayer(parts, "Solid", "Solid");

        for (const Side side : allSides) {
            // Each wall is 20 m thick and runs 20 m past both ends, so that of a 4 m wall goes
            // from -20 to 24. The blocks overlap at the corners, and a product dragged far out in
            // one step still ends up inside one.
            AddBox(solid, plan.OnWall(side, -beyond, -1),
                   plan.OnWall(side, plan.LengthOf(side) + beyond, plan.size.y + 1, -beyond));
            for (const RoomShell::Curtain& curtain : shell.walls[int(side)].curtains)
                for (const Bounds& box : curtain.boxes) AddBox(solid, box.min, box.max);
        }
        for (const Opening& hole : plan.openings) {
            // A hole from 1 to 2 m along the wall, with its sill at 0.9 and its top at 2.1, blocks
            // 0.94 to 2.06 and 0.84 to 2.16, and stands 5 mm into the room.
            AddBox(solid, plan.OnWall(hole.side, hole.from - frame, hole.sill - frame),
                   plan.OnWall(hole.side, hole.to + frame, hole.top + frame, frameDepth));
        }
        for (const RoomShell::Floor& floor : shell.floors) {
            constexpr float slab = 0.18f, railing = 1, railingWidth = 0.05f;
            const auto [low, high] = floor.area;
            AddBox(solid, low - up * slab, high - up * belowRugs);
            // Only a raised floor gets a railing. It runs along the whole edge at the lowest z,
            // from the slab's underside to 1 m above the floor.
            if (low.y > 0) AddBox(solid, low - up * slab, {high.x, low.y + railing, low.z + railingWidth});
        }
        const Bounds& ground = shell.floors.front().area;
        // A lid 1 m thick from the ceiling upwards, over the first floor's area. The shell must
        // have at least one floor.
        AddBox(solid, ground.min + up * plan.size.y, ground.max + up * (plan.size.y + 1));
        // Obstacles are drawn down as far as the solid floor was lowered, so no gap is left
        // beneath them.
        for (const Bounds& obstacle : shell.obstacles) AddBox(solid, obstacle.min - up * belowRugs, obstacle.max);
    }

    // ---- Ceiling slots ----

    void AddSlots() {
        constexpr float unit = 0.01f;  // of the markers' canvas, metres
        // The canvas counts centimetres and is scaled back to metres: a room of 5 by 4 m is 500 by
        // 400 units. Turned by 90 degrees it lies flat above the ceiling, and its y runs along the
        // room's z.
        Element& canvas = engine::ElementOf(*parts.Adopt(std::make_unique<Element>("SlotMarkers")));
        canvas.tag = "CeilingUI";
        canvas.Add<engine::Canvas>()->SetInWorld(true);
        canvas.SetSizeDelta(Vector2{plan.size.x, plan.size.z} / unit);
        canvas.SetLocalPosition(up * (plan.size.y + 0.3f));
        canvas.SetLocalEulerAngles({90, 0, 0});
        canvas.SetLocalScale({unit, unit, unit});
        walls.ceilingUI_panel = &canvas;

        const auto slots = parts.AddChild("Slots");
        slots->Add<CeilingController>();
        for (const auto& [name, at] : plan.slots) {
            const auto slot = slots->AddChild(name);
            // A slot's `at` is a point of the plan, so its y becomes the room's z. The marker gets
            // the same point in canvas units: 1.5 m is 150.
            slot->SetLocalPosition({at.x, plan.size.y, at.y});
            slot->Add<CeilingGameObject>()->ceilingUI = AddMarker(canvas, name + "_Marker", at / unit);
        }
        // Comes last, when each slot stands and has its marker.
        walls.LinkCeilingDictionary();
    }

    static Ref<CeilingUI> AddMarker(Element& canvas, const std::string& name, Vector2 at) {
        // In canvas units, so 0.85 m across in the room.
        constexpr float diameter = 85;  // a finger's width in the plan of a phone held sideways
        const auto disc = canvas.AddElement(name), ring = disc->AddElement("Ring");
        disc->SetAnchoredPosition(at);
        disc->SetSizeDelta({diameter, diameter});
        ring->SetPlace(engine::Placement::Filling());

        const auto marker = disc->Add<CeilingUI>();
        marker->bg = disc->Add<Image>();
        marker->outline = ring->Add<Image>();
        for (const auto& image : {marker->bg, marker->outline}) image->SetRounding(Image::Round);
        marker->outline->SetBorderWidth(6);
        marker->bg_unselected = Color(1, 1, 1, 0.55f);
        marker->outline_unselected = navy;
        marker->outline_selected = Color::Hex(0x5BE256);
        marker->bg_selected = marker->outline_selected.WithAlpha(0.15f);
        marker->ActiveUI(false);
        // The tap is bound by text, which the compiler does not check: if the method is renamed,
        // this must follow.
        disc->Add<engine::Button>()->tap = engine::Action("CeilingUI.ClickUI");
        return marker;
    }

    // ---- Input ----

    void AddTouch() {
        // Hangs on the root rather than among the touchables, so it is not hidden along with the
        // room.
        const auto object = shell.root->AddChild("Touch");
        TouchController& touch = *object->Add<TouchController>();
        touch.setting = MakeShared<GameSettingSO>();
        touch.setting->name = "GameSetting";
        touch.setting->furnitureSelectionSensitive = 16;
        touch.setting->orthoMoveSpeed = 0.006f;

        // Of the surfaces made here only the floors start on this layer, so at first a touch in 2D
        // finds no wall.
        touch.layerMask = touch.sideModeLayerMask = LayerMask::Of({"CurrentWall"});
        touch.perspectiveModeLayerMask = Products();
        // A product being moved in 3D follows the wide surrounding sheets, so the ray still hits
        // something when the finger leaves the room by up to 20 m. Wall products have only the
        // walls themselves.
        touch.perspectiveModeLayerMaskOnSelectFurniture = LayerMask::Of({"FloorSurround"});
        touch.perspectiveModeLayerMaskOnSelectWallFurniture = LayerMask::Of({"WallRay"});
        touch.perspectiveModeLayerMaskOnSelectCeilingFurniture = LayerMask::Of({"CeilingSurround"});

        // Both fields share one material, so a change through either shows in the other.
        touch.material = touch.base_standard = Plain("standard", engine::shaders::standard);
        touch.base_avp = Plain("avp", engine::shaders::avp);
        touch.material_shadowOnly = Plain("shadow-only", engine::shaders::shadowOnly);
        touch.material_tranparent = Glassy("see-through", Color::Hex(0xAAB3CC, 0.28f));

        for (const char* name : {"LineUp", "LineDown", "LineLeft", "LineRight"}) {
            touch.lines.push_back(object->AddChild(name)->Add<engine::LineRenderer>());
            touch.lines.back()->color = navy;
            touch.lines.back()->SetEnabled(false);
        }
    }

    void AddFurnitureController() {
        FurnitureController& furniture = *controllers.Add<FurnitureController>();
        furniture.layerMask = LayerMask::Of({"CurrentWall"});
        // Unlike the touch controller's masks, those for floor and ceiling name the landing
        // sheets, which keep away from the walls.
        furniture.perspectiveModeLayerMask_floor = LayerMask::Of({"FloorRay"});
        furniture.perspectiveModeLayerMask_wall = LayerMask::Of({"WallRay"});
        furniture.perspectiveModeLayerMask_ceiling = LayerMask::Of({"CeilingRay"});
        furniture.predictLayer = Products();
    }

    RoomShell& shell;
    const RoomPlan& plan;
    GameObject& controllers;
    GameObject& parts;  ///< shown and hidden with the room
    WallsController& walls;
    MeshsController& meshes;
};

}  // namespace

// Call it once for a shell: a second call would add a second set of controllers and touchables
// beside the first.
void RigEditing(RoomShell& shell) { Rig(shell).Build(); }

// The wall comes first, then its curtains. As their keys do not name a side, each curtain of the
// wall is found by comparing its renderers with those of all entered curtains.
List<Ref<GameObject>> TouchablesOf(const RoomShell& shell, Side side) {
    const WallsController& walls = WallsOf(shell);
    List<Ref<GameObject>> objects{walls.dicWalls[WallKeyOf(side)]};
    for (const RoomShell::Curtain& curtain : shell.walls[int(side)].curtains)
        for (const auto& [key, object] : walls.dicCurtains)
            if (object->Find<CurtainGameObject>()->meshRenderers == curtain.meshes) objects.push_back(object);
    return objects;
}

// The camera takes the view that the surface's own listener holds, so both refer to the same one.
// Without a wall it is the plan, and the edges stay unset. For a wall 4 m long and 2.5 m high,
// `left` and `right` are its lower corners, 4 m apart, and `up` is a direction with the height as
// its length, (0, 2.5, 0).
void RigView(const RoomShell& shell, GameObject& camera, std::optional<Side> wall) {
    CameraInfo& view = *camera.Add<CameraInfo>();
    const auto surface = WallsOf(shell).dicWalls[wall ? WallKeyOf(*wall) : "floor-1"];
    view.wallGameEvent = surface->Find<WallEventListener>()->gameEvent;
    if (!wall) return;
    view.left = shell.plan.OnWall(*wall, 0, 0);
    view.right = shell.plan.OnWall(*wall, shell.plan.LengthOf(*wall), 0);
    view.up = up * shell.plan.size.y;
}

}  // namespace content
