#include "content/tool/rooms/RoomShell.h"

#include "engine/pictures/Material.h"
#include "engine/pictures/Mesh.h"
#include "engine/pictures/MeshRenderer.h"
#include "engine/pictures/RoomLight.h"

#include <numbers>
#include <set>

namespace content {

using namespace engine;

namespace {

constexpr float thickness = RoomShell::wallThickness;
constexpr float skirtingHeight = 0.09f, skirtingDepth = 0.014f;
constexpr float frameWidth = 0.045f;   ///< of a window's bars
constexpr float casingWidth = 0.06f;   ///< round a door
constexpr float curtainOut = 0.1f;     ///< of the cloth's middle from the wall
constexpr float curtainReach = 0.38f;  ///< beyond the window, at each side
constexpr float corniceSize = 0.05f;
constexpr float slabThickness = 0.18f;  ///< of floors and the roof
constexpr float stairWidth = Gallery::stairWidth, stairRun = Gallery::stairRun, railHeight = 0.95f;
constexpr const char* cutColour = "paper 3C3F45";  ///< of walls where the plan cuts them
constexpr const char* slabColour = "paper 8C8F96";
constexpr Vector3 up{0, 1, 0};
constexpr Vector3 hazySun{3.6f, 2.95f, 2.0f};  ///< pale cloth keeps its weave in it

Bounds Between(const Vector3& a, const Vector3& b) {
    Bounds box{a, a};
    box.Include(b);
    return box;
}

/// The parts of one object, a submesh for each material.
struct Parts {
    MeshData data;
    List<std::string> materials;

    int Slot(const std::string& material) {
        if (!materials.Contains(material)) materials.push_back(material);
        return materials.IndexOf(material);
    }
    void Box(const std::string& material, const Vector3& a, const Vector3& b) {
        data.AddBox(Between(a, b), Slot(material));
    }
    /// A box that may be sheared; `w` lies on the side of Cross(u, v).
    void Block(const std::string& material, const Vector3& corner, const Vector3& u, const Vector3& v,
               const Vector3& w) {
        for (const auto& [a, b, beyond] : {std::array{u, v, w}, std::array{v, w, u}, std::array{w, u, v}}) {
            Quad(material, corner, b, a);
            Quad(material, corner + beyond, a, b);
        }
    }
    /// Faces to Cross(u, v).
    void Quad(const std::string& material, const Vector3& corner, const Vector3& u, const Vector3& v) {
        const Vector2 uv{Dot(corner, Normalized(u)), Dot(corner, Normalized(v))};
        data.AddQuad(corner, u, v, uv, uv + Vector2{Length(u), Length(v)}, Slot(material));
    }
    /// The same, turned over: its picture still runs along u and v.
    void QuadFromBehind(const std::string& material, const Vector3& corner, const Vector3& u, const Vector3& v) {
        Quad(material, corner, u, v);
        for (Vector3& normal : std::span(data.normals).last(4)) normal = -normal;
        std::ranges::reverse(std::span(data.submeshes[Slot(material)]).last(6));
    }
};

class Builder {
public:
    Builder(RoomShell& shell, const RoomShell::MaterialOf& materialOf)
        : shell(shell), plan(shell.plan), materialOf(materialOf) {}

    void Build() {
        const auto light = shell.room->Add<RoomLight>();
        light->toSun = plan.toSun;
        light->sun = hazySun;
        for (const Side side : allSides) AddWall(side, *light);
        AddFloor("floor1", 0, plan.size.z);
        if (plan.gallery) AddGallery(*plan.gallery);
        AddCeiling();
        AddFill(*light);
    }

private:
    RoomShell::Mesh Add(const std::string& name, const Parts& parts, LightRole role = LightRole::Room) {
        const auto renderer = shell.room->AddChild(name)->Add<MeshRenderer>();
        renderer->mesh = MakeShared<Mesh>(parts.data);
        renderer->mesh->name = name;
        renderer->lightRole = role;
        for (const std::string& material : parts.materials)
            renderer->sharedMaterials.push_back(materialOf ? materialOf(material) : MakeShared<Material>());
        return renderer;
    }

    /// An unseen soft lamp below the ceiling, over the side that is far from the main window.
    void AddFill(RoomLight& light) const {
        constexpr float offWalls = 0.45f, brightness = 0.36f;
        const Vector3 across{plan.size.x / 2, 0, 0}, deep{0, 0, plan.size.z * 0.7f};
        light.openings.push_back(
            {{-offWalls, plan.size.y - 0.01f, offWalls - plan.size.z / 2}, across, deep, brightness});
    }

    // ---- Walls ----

    List<Opening> OpeningsOf(Side side) const {
        List<Opening> openings;
        std::ranges::copy_if(plan.openings, std::back_inserter(openings),
                             [&](const Opening& each) { return each.side == side; });
        std::ranges::sort(openings, {}, &Opening::from);
        return openings;
    }

    /// Calls `piece` with the left, right, bottom and top of rectangles that make up the wall round its holes.
    void Tile(Side side, float beyond, const std::function<void(float, float, float, float)>& piece) const {
        List<Opening> holes = OpeningsOf(side);
        std::set<float> edges{-beyond, plan.LengthOf(side) + beyond};
        for (const Opening& hole : holes) edges.insert({hole.from, hole.to});
        std::ranges::sort(holes, {}, &Opening::sill);
        for (auto left = edges.begin(), right = std::next(left); right != edges.end(); ++left, ++right) {
            float bottom = 0;
            for (const Opening& hole : holes) {
                if (hole.from > *left || hole.to < *right) continue;
                if (hole.sill > bottom) piece(*left, *right, bottom, hole.sill);
                bottom = hole.top;
            }
            piece(*left, *right, bottom, plan.size.y);
        }
    }

    void AddWall(Side side, RoomLight& light) {
        const std::string name = fmt::format("side{}", int(side) + 1);
        const Vector3 along = plan.Along(side);
        RoomShell::Wall& wall = shell.walls[int(side)];
        Parts surface, fittings, body;
        Tile(side, 0, [&](float left, float right, float bottom, float top) {
            surface.QuadFromBehind(plan.walls, plan.OnWall(side, left, bottom), along * (right - left),
                                   up * (top - bottom));
        });
        AddSkirting(side, fittings);
        AddBody(side, body);
        for (const Opening& opening : OpeningsOf(side)) {
            AddReveal(opening, fittings);
            if (opening.kind == Opening::Kind::Door) {
                AddDoor(opening, fittings);
                continue;
            }
            AddWindow(opening, fittings);
            light.openings.push_back({plan.OnWall(side, opening.from, opening.sill, -0.02f),
                                      up * (opening.top - opening.sill), along * (opening.to - opening.from),
                                      opening.light});
            if (!opening.curtain.empty()) wall.curtains.push_back(AddCurtain(opening, fittings));
        }
        wall.surface = Add(name + "-surface", surface);
        wall.surface->lightDetail = 0.05f;
        wall.fittings = {Add(name + "-fittings", fittings), Add(name + "-body", body, LightRole::Outdoors)};
    }

    /// The wall from outside, from its ends and from above, where the plan cuts it.
    void AddBody(Side side, Parts& parts) const {
        const Vector3 along = plan.Along(side), through = plan.Inward(side) * thickness, height = up * plan.size.y;
        const float length = plan.LengthOf(side);
        Tile(side, thickness, [&](float left, float right, float bottom, float top) {
            parts.Quad("trim", plan.OnWall(side, left, bottom, -thickness), along * (right - left),
                       up * (top - bottom));
        });
        parts.Quad("trim", plan.OnWall(side, -thickness, 0, -thickness), height, through);
        parts.Quad("trim", plan.OnWall(side, length + thickness, 0, -thickness), through, height);
        parts.Quad("trim", plan.OnWall(side, -thickness, 0), height, along * thickness);
        parts.Quad("trim", plan.OnWall(side, length, 0), height, along * thickness);
        float left = -thickness;
        const auto cut = [&](const char* material, float right) {
            parts.Quad(material, plan.OnWall(side, left, plan.size.y, -thickness), along * (right - left), through);
            left = right;
        };
        for (const Opening& hole : OpeningsOf(side)) {
            if (hole.from < left) continue;  // it lies above another
            cut(cutColour, hole.from);
            cut(hole.kind == Opening::Kind::Door ? "paper C9B79C" : "paper B9CCD9", hole.to);
        }
        cut(cutColour, length + thickness);
    }

    void AddSkirting(Side side, Parts& parts) const {
        float left = 0;
        const auto run = [&](float right) {
            parts.Box("trim", plan.OnWall(side, left, 0), plan.OnWall(side, right, skirtingHeight, skirtingDepth));
        };
        for (const Opening& hole : OpeningsOf(side)) {
            if (hole.sill > 0) continue;
            run(hole.from);
            left = hole.to;
        }
        run(plan.LengthOf(side));
    }

    /// A box on an opening's wall: left and right, bottom and top, back and front.
    void Bar(Parts& parts, const Opening& on, const char* material, Vector2 across, Vector2 upright,
             Vector2 out) const {
        parts.Box(material, plan.OnWall(on.side, across.x, upright.x, out.x),
                  plan.OnWall(on.side, across.y, upright.y, out.y));
    }

    void AddReveal(const Opening& hole, Parts& parts) const {
        const Vector3 wide = plan.Along(hole.side) * (hole.to - hole.from), high = up * (hole.top - hole.sill);
        const Vector3 through = plan.Inward(hole.side) * thickness,
                      corner = plan.OnWall(hole.side, hole.from, hole.sill, -thickness);
        parts.Quad("trim", corner, through, high);
        parts.Quad("trim", corner + wide, high, through);
        parts.Quad("trim", corner, wide, through);
        parts.Quad("trim", corner + high, through, wide);
    }

    void AddWindow(const Opening& hole, Parts& parts) const {
        constexpr Vector2 out{-0.12f, -0.06f};
        const float step = (hole.to - hole.from - frameWidth) / float(hole.panes);
        for (int bar = 0; bar <= hole.panes; ++bar) {
            const float left = hole.from + step * float(bar);
            Bar(parts, hole, "aluminium", {left, left + frameWidth}, {hole.sill + frameWidth, hole.top - frameWidth},
                out);
        }
        Bar(parts, hole, "aluminium", {hole.from, hole.to}, {hole.sill, hole.sill + frameWidth}, out);
        Bar(parts, hole, "aluminium", {hole.from, hole.to}, {hole.top - frameWidth, hole.top}, out);
        for (int row = 1; row < hole.rows; ++row) {
            const float middle = std::lerp(hole.sill, hole.top, float(row) / float(hole.rows));
            Bar(parts, hole, "aluminium", {hole.from, hole.to}, {middle - frameWidth / 3, middle + frameWidth / 3},
                {out.x + 0.005f, out.y - 0.005f});
        }
        if (hole.sill > 0)
            Bar(parts, hole, "trim", {hole.from - 0.03f, hole.to + 0.03f}, {hole.sill - 0.03f, hole.sill + 0.002f},
                {-0.06f, 0.025f});
    }

    void AddDoor(const Opening& hole, Parts& parts) const {
        constexpr Vector2 casing{0, 0.018f};
        Bar(parts, hole, "leg", {hole.from, hole.to}, {hole.sill, hole.top}, {-0.07f, -0.03f});
        Bar(parts, hole, "trim", {hole.from - casingWidth, hole.from}, {hole.sill, hole.top}, casing);
        Bar(parts, hole, "trim", {hole.to, hole.to + casingWidth}, {hole.sill, hole.top}, casing);
        Bar(parts, hole, "trim", {hole.from - casingWidth, hole.to + casingWidth}, {hole.top, hole.top + casingWidth},
            casing);
        const float handle = hole.from + 0.07f;
        const Vector2 grip{hole.sill + 0.99f, hole.sill + 1.014f};
        Bar(parts, hole, "steel", {handle - 0.012f, handle + 0.012f}, grip, {-0.03f, 0.005f});
        Bar(parts, hole, "steel", {handle - 0.012f, handle + 0.13f}, grip, {0.005f, 0.018f});
    }

    // ---- Curtains ----

    RoomShell::Curtain AddCurtain(const Opening& window, Parts& fittings) {
        constexpr float apart = 0.01f;
        float left = std::max(0.04f, window.from - curtainReach);
        float right = std::min(plan.LengthOf(window.side) - 0.04f, window.to + curtainReach);
        for (const Opening& next : OpeningsOf(window.side)) {  // half of the wall between two is for each
            if (next.to <= window.from) left = std::max(left, (next.to + window.from) / 2 + apart);
            if (next.from >= window.to) right = std::min(right, (window.to + next.from) / 2 - apart);
        }
        const float top = std::min(plan.size.y - corniceSize - 0.04f, window.top + 0.3f);
        const float drawn = std::min(0.72f, (right - left) * 0.23f);  // the width of each half
        Bar(fittings, window, "trim", {left, right}, {top, top + 0.03f}, {0, curtainOut + 0.045f});
        RoomShell::Curtain curtain;
        for (const float from : {left, right - drawn}) {
            const auto half =
                Add(fmt::format("cloth{}", ++cloths), Cloth(window, from, drawn, top), LightRole::Furniture);
            curtain.meshes.push_back(half);
            curtain.boxes.push_back(half->mesh->LocalBounds());
        }
        return curtain;
    }

    /// Folds that are tight at the rail, and loosen unevenly towards the floor.
    Parts Cloth(const Opening& window, float from, float width, float top) const {
        constexpr int rows = 6, columnsAFold = 10;
        constexpr float foldWidth = 0.1f, hem = 0.001f, fullness = 2.2f;
        const int folds = RoundToInt(width / foldWidth), columns = folds * columnsAFold;
        Parts parts;
        parts.Slot(window.curtain);
        auto& [positions, normals, uvs, submeshes] = parts.data;
        auto& indices = submeshes.emplace_back();
        for (int column = 0; column <= columns; ++column) {
            const float across = float(column) / float(columns);
            const float phase =
                across * float(folds) * 2 * std::numbers::pi_v<float> + 0.9f * std::sin(across * 17 + from);
            for (int row = 0; row <= rows; ++row) {
                const float high = float(row) / rows, y = std::lerp(hem, top, high);
                const float fold = phase + 0.8f * (1 - high) * std::sin(across * 11 + from * 3);
                const float depth = (0.03f + 0.01f * std::sin(across * 23 + from)) * (1.5f - 0.5f * high);
                positions.push_back(plan.OnWall(window.side,
                                                from + width * across + 0.005f * std::sin(fold * 2 + high * 2), y,
                                                curtainOut + depth * std::sin(fold)));
                uvs.push_back({across * width * fullness, y});
                if (column == 0 || row == 0) continue;
                const auto here = std::uint32_t(positions.size() - 1), before = here - rows - 1;
                indices.insert(indices.end(), {before - 1, before, here, before - 1, here, here - 1});
            }
        }
        return parts;
    }

    // ---- Floors and ceiling ----

    /// From the back wall to `depth` in front of it.
    RoomShell::Floor& AddFloor(const std::string& name, float height, float depth) {
        const Vector3 corner{-plan.size.x / 2, height, plan.size.z / 2 - depth}, across{plan.size.x, 0, 0},
            deep{0, 0, depth};
        Parts surface;
        surface.QuadFromBehind(plan.floor, corner, across, deep);
        auto& floor = shell.floors.emplace_back(
            RoomShell::Floor{Add(name + "-surface", surface), Between(corner, corner + across + deep), {}});
        floor.surface->lightDetail = 0.04f;
        if (height > 0) return floor;
        Parts slab;
        const Vector3 reach{plan.size.x / 2 + thickness, 0, plan.size.z / 2 + thickness};
        slab.Box(slabColour, -reach - up * slabThickness, reach - up * 0.004f);
        Add("slab", slab, LightRole::Outdoors);
        return floor;
    }

    void AddGallery(const Gallery& gallery) {
        const float edge = plan.size.z / 2 - gallery.depth, right = plan.size.x / 2, stairs = right - stairWidth;
        RoomShell::Floor& floor = AddFloor("floor2", gallery.height, gallery.depth);
        Parts parts;
        // The slab has no top of its own: the plan looks through its floor at what stands below.
        const Vector3 underside{-right, gallery.height - slabThickness, edge}, across{plan.size.x, 0, 0};
        parts.Quad("trim", underside, across, {0, 0, gallery.depth});
        parts.Quad("trim", underside, up * slabThickness, across);
        parts.Box("oak", {-right, gallery.height + railHeight, edge},
                  {stairs, gallery.height + railHeight + 0.04f, edge + 0.05f});
        for (float x = stairs; x > -right; x -= 0.13f)
            parts.Box("steel", {x - 0.016f, gallery.height, edge + 0.017f},
                      {x, gallery.height + railHeight, edge + 0.033f});
        floor.fittings.push_back(Add("floor2-edge", parts));
        AddStairs(gallery);
    }

    /// Open treads on two steel stringers, with a railing on the side of the room.
    void AddStairs(const Gallery& gallery) {
        constexpr float tread = 0.06f, nose = 0.02f, stringer = 0.03f, stringerHeight = 0.22f, sunk = 0.14f,
                        baluster = 0.016f;
        const float edge = plan.size.z / 2 - gallery.depth, right = plan.size.x / 2, left = right - stairWidth;
        const int count = gallery.Rises();
        const float rise = gallery.height / float(count), foot = edge - gallery.Flight();
        const auto pitchLine = [&](float z) { return rise + (z - foot) * rise / stairRun; };
        Parts parts;
        for (int step = 1; step < count; ++step) {
            const float top = rise * float(step), front = foot + stairRun * float(step - 1);
            parts.Box("oak", {left - 0.01f, top - tread, front - nose}, {right, top, front + stairRun});
            // The strip against slipping is what tells one step from the next in the plan.
            parts.Box("walnut", {left, top, front - nose}, {right, top + 0.002f, front + 0.012f});
            for (const float z : {front + stairRun * 0.25f, front + stairRun * 0.75f})
                parts.Box("steel", {left + 0.007f, top, z},
                          {left + 0.007f + baluster, pitchLine(z) + railHeight + 0.02f, z + baluster});
            shell.obstacles.push_back({{left - 0.015f, 0, front - nose}, {right, top, front + stairRun}});
        }
        const Vector3 flight{0, gallery.height - rise, edge - foot};
        for (const float x : {left, right - stringer})
            parts.Block("steel", {x, rise - sunk - stringerHeight, foot}, {stringer, 0, 0}, up * stringerHeight,
                        flight);
        parts.Block("oak", {left - 0.01f, rise + railHeight, foot}, {0.05f, 0, 0}, up * 0.05f, flight);
        parts.Box("steel", {left, 0, foot - stringer}, {left + stringer, rise + railHeight + 0.05f, foot});
        Add("stairs", parts);
    }

    /// They have no top, so that the plan looks through them.
    void AddBeams(Parts& parts) const {
        constexpr float width = 0.12f, height = 0.16f;
        const Vector3 along{0, 0, plan.size.z}, across{width, 0, 0};
        for (int beam = 0; beam < plan.beams; ++beam) {
            const float x = plan.size.x * (float(beam + 1) / float(plan.beams + 1) - 0.5f) - width / 2;
            const Vector3 corner{x, plan.size.y - height, -plan.size.z / 2};
            parts.Quad("walnut", corner, across, along);
            parts.Quad("walnut", corner, along, up * height);
            parts.Quad("walnut", corner + across, up * height, along);
        }
    }

    void AddCeiling() {
        const Vector3 corner{-plan.size.x / 2, plan.size.y, -plan.size.z / 2};
        Parts surface, cornice;
        surface.Quad("ceiling", corner, {plan.size.x, 0, 0}, {0, 0, plan.size.z});
        shell.ceiling = Add("ceiling-surface", surface);
        shell.ceiling->lightDetail = 0.15f;
        for (const Side side : allSides)
            cornice.Quad("trim", plan.OnWall(side, 0, plan.size.y - corniceSize),
                         (up + plan.Inward(side)) * corniceSize, plan.Along(side) * plan.LengthOf(side));
        AddBeams(cornice);
        shell.deadArea = Add("cornice", cornice);

        // Nobody sees the roof, but without it the sun would shine in along the ceiling's edges.
        Parts roof;
        const Vector3 eaves{plan.size.x / 2 + thickness, 0, plan.size.z / 2 + thickness};
        roof.Box("trim", up * (plan.size.y + 0.002f) - eaves, up * (plan.size.y + slabThickness) + eaves);
        const auto shade = MakeShared<Material>();
        shade->shader = shaders::shadowOnly;
        Add("roof", roof, LightRole::Outdoors)->sharedMaterials = {shade};
    }

    RoomShell& shell;
    const RoomPlan& plan;
    const RoomShell::MaterialOf& materialOf;
    int cloths = 0;
};

}  // namespace

RoomShell::RoomShell(RoomPlan described, const MaterialOf& materialOf)
    : plan(std::move(described)),
      scene(std::make_unique<GameObject>(plan.key)),
      root(scene->AddChild("Room")),
      room(root->AddChild("Shell")) {
    Builder(*this, materialOf).Build();
}

void RoomShell::StoreLight() {
    const auto light = room->Find<RoomLight>();
    light->stored = light->WorkOut(*room);
    light->brightness = furnishedBrightness;
}

std::string LayerOf(Side side) { return fmt::format("Wall{}", int(side) + 1); }
std::string MeshKeyOf(Side side) { return fmt::format("wall{0}-{0}-wall", int(side) + 1); }

}  // namespace content
