#include "content/tool/rooms/Garden.h"

#include "content/tool/Build.h"
#include "content/tool/catalogue/Workshop.h"
#include "content/tool/rooms/Planting.h"
#include "content/tool/rooms/RoomShell.h"
#include "engine/pictures/Material.h"
#include "engine/pictures/Mesh.h"
#include "engine/pictures/MeshRenderer.h"
#include "engine/pictures/Texture.h"

namespace content {

using namespace engine;

namespace {

constexpr int version = 6;
constexpr float storeyHeight = 3.1f, eyeHeight = 1.3f;
constexpr float radius = Garden::radius;
constexpr float ground = -0.17f;                ///< its height, about that of the lawn
constexpr float nearestGround = 1.8f;           ///< metres from the middle of the house; no room ends before
constexpr float highest = 0.65f;                ///< the sine of the angle at which the panorama ends above the horizon
constexpr int panoramaWidth = 12288;            ///< for ordered pictures; on the screen it is drawn smaller
constexpr int samples = 8;                      ///< rays for each of its pixels
constexpr glm::vec3 toSun(0.15f, 0.78f, 0.6f);  ///< higher than for the rooms, and so that plants are lit from the side

float GroundBelowEye(int storey) { return ground - eyeHeight - storeyHeight * float(storey); }
float SineTowards(float up, float away) { return up / std::hypot(up, away); }
float LowestFrom(int storey) { return SineTowards(GroundBelowEye(storey), nearestGround); }

/// The ground, and a wall round it, with the panorama laid on them as it was taken. The joints of the paving bend a
/// little at each row of the ground: with few rows they looked like cracks. Each face has vertices of its own: drafts
/// would else join those on the ground, and shift the picture.
Shape Bowl(int storey) {
    constexpr int columns = 80, rowsOfGround = 24, rowsOfWall = 4;
    const float down = GroundBelowEye(storey), lowest = LowestFrom(storey),
                top = radius * highest / std::sqrt(1 - highest * highest);
    const auto vertexAt = [&](int column, int row) {
        const float share = float(column) / columns, yaw = glm::radians(360 * share - 180);
        const glm::vec3 outward(std::sin(yaw), 0, std::cos(yaw));
        // The nearer the ground, the faster its angle changes.
        const float away = radius * std::pow(nearestGround / radius, 1 - std::min(float(row) / rowsOfGround, 1.0f)),
                    up = std::lerp(down, top, float(std::max(row - rowsOfGround, 0)) / rowsOfWall);
        return Shape::Vertex{outward * away + glm::vec3(0, eyeHeight + up, 0),
                             row > rowsOfGround ? -outward : glm::vec3(0, 1, 0),
                             {share, (SineTowards(up, away) - lowest) / (highest - lowest)}};
    };
    Shape bowl;
    for (int column = 0; column < columns; ++column)
        for (int row = 0; row < rowsOfGround + rowsOfWall; ++row) {
            const auto first = std::uint32_t(bowl.vertices.size());
            for (const glm::ivec2& corner : {glm::ivec2(0, 0), {0, 1}, {1, 0}, {1, 1}})
                bowl.vertices.push_back(vertexAt(column + corner.x, row + corner.y));
            for (const std::uint32_t corner : {0u, 2u, 3u, 0u, 3u, 1u}) bowl.indices.push_back(first + corner);
        }
    return bowl;
}

/// What somebody a few steps from the window sees in it, paled by the glass.
Picture ViewFrom(const Opening& window, const Picture& panorama) {
    constexpr float distance = 4, headings[]{0, 90, 140, -90};  // by Side; the panorama's seam is kept out of view
    const float pixelsARadian = float(panorama.Width()) / glm::radians(360.0f);
    const auto pixels = [&](float metres) { return RoundToInt(metres / distance * pixelsARadian); };
    const int width = pixels(window.to - window.from),
              height = std::min(pixels(window.top - window.sill), panorama.Height());
    const int left = RoundToInt((headings[int(window.side)] + 180) / 360 * float(panorama.Width())) - width / 2;
    const int top = RoundToInt(highest * pixelsARadian) - pixels(window.top - eyeHeight + 0.4f);
    Picture view = panorama
                       .Cut(std::clamp(left, 0, panorama.Width() - width),
                            std::clamp(top, 0, panorama.Height() - height), width, height)
                       .Fitted(512);
    view.Paste(Picture(view.Width(), view.Height(), Color::Hex(0xF4FAFF, 0.3f)), 0, 0);
    return view;
}

}  // namespace

Garden::Garden(const Path& content) : file(Entry::Load(content / "rooms/garden.yaml")) {}

Bytes Garden::Panorama(int storey) const {
    OpenAir garden(toSun);
    LayOut(garden, file);
    const Picture all = garden.Photograph({.eye = {0, eyeHeight + storeyHeight * float(storey), 0},
                                           .width = panoramaWidth,
                                           .low = LowestFrom(storey),
                                           .high = highest,
                                           .samples = samples});
    // The screen halves it, which costs nothing only where its sides are even.
    return all.Cut(0, 0, all.Width(), all.Height() / 2 * 2).ToJpeg(80);
}

Bytes Garden::KeptPanorama(const Build& build, int storey) const {
    return build.Kept(fmt::format("garden/floor{}.jpg", storey + 1), RecipeOf().With(storey),
                      [&] { return Panorama(storey); });
}

void Garden::Glaze(RoomShell& shell, const Build& build) const {
    const RoomPlan& plan = shell.plan;
    const Picture panorama = Picture::Decode(KeptPanorama(build, std::min(plan.storey, storeys - 1))).value();
    for (const Opening& window : plan.openings) {
        if (window.kind != Opening::Kind::Window) continue;
        MeshData pane;
        pane.AddQuad(plan.OnWall(window.side, window.from, window.sill, -0.13f),
                     plan.Along(window.side) * (window.to - window.from), {0, window.top - window.sill, 0});
        const auto view = MakeShared<Material>();
        view->name = "daylight";
        view->shader = shaders::unlit;
        view->mainTexture = MakeShared<Texture>();
        view->mainTexture->SetFile(ViewFrom(window, panorama).ToJpeg(85));

        const auto renderer = shell.room->AddChild("daylight")->Add<MeshRenderer>();
        renderer->Owner().layer = LayerNamed("Section");
        renderer->mesh = MakeShared<Mesh>(std::move(pane));
        renderer->sharedMaterials = {view};
        renderer->lightRole = LightRole::Outdoors;
        renderer->castsShadows = false;
        shell.walls[int(window.side)].fittings.push_back(renderer);
    }
}

std::unique_ptr<GameObject> Garden::Backdrop(const Build& build, int storey) const {
    storey = std::min(storey, storeys - 1);
    Bytes panorama = KeptPanorama(build, storey);
    const auto view = MakeShared<Material>();
    view->name = "garden";
    view->shader = shaders::backdrop;
    view->emission = 2;
    view->mainTexture = MakeShared<Texture>();
    if (!view->mainTexture->SetFile(std::move(panorama))) throw std::runtime_error("the garden's picture is damaged");
    Model model;
    model.Add(view, Bowl(storey));
    auto object = model.ToObject("environment");
    object->layer = LayerNamed("Outdoors");
    object->Find<MeshRenderer>()->lightRole = LightRole::Outdoors;
    object->Find<MeshRenderer>()->castsShadows = false;
    return object;
}

Recipe Garden::RecipeOf() const { return Recipe("garden", version).With(file.Content()); }

}  // namespace content
