#pragma once
#include "engine/pictures/Camera.h"
#include "engine/pictures/MeshRenderer.h"
#include "engine/pictures/gpu/TextureStore.h"
#include "engine/pictures/light/Daylight.h"

namespace engine {

/// One mesh renderer as the drawing library holds it.
class Prop {
public:
    Prop(Device& device, const MeshRenderer& renderer, std::shared_ptr<const Shape> made);

    /// Those that a prop for the renderer will ask the store for.
    static std::vector<Shared<Texture>> TexturesOf(const MeshRenderer& renderer);
    static std::vector<Shared<Texture>> TexturesOf(const Material& material);

    /// Equal for as long as a prop can stand for the renderer.
    static std::uint64_t ShapePrint(const MeshRenderer& renderer);
    bool StandsFor(const MeshRenderer& renderer) const { return shapePrint == ShapePrint(renderer); }

    /// Each takes over the renderer's present state, and says whether that was another.
    bool FollowPlace(const MeshRenderer& renderer);
    bool FollowLook(const MeshRenderer& renderer, TextureStore& textures);
    void SetLight(std::vector<PointLight> light);
    /// By vertex, until rays have found better. Several threads may ask at once.
    std::vector<PointLight> GuessedLight(const Daylight& day) const;

    const Body& AsBody() const { return body; }
    int Layer() const { return layer; }
    LightRole Role() const { return role; }
    bool NeedsRays() const { return role != LightRole::Outdoors && isLitOrSolid; }
    // These two are made when they are first asked for, and may be null.
    /// `pixel`: how large one is at the prop, in metres; a draft leaves out what is smaller.
    utils::Entity Drawn(Effort effort, float pixel = 0) const;
    utils::Entity Shadow(Effort effort) const;
    /// How many of the drawing library's objects may stand for it, drafts and all.
    std::size_t MostObjects() const { return 6 + 7 * slots.size(); }
    /// Drops what only the other efforts draw, and says whether there was any. It is made anew when they ask.
    bool KeepOnly(Effort effort) const;
    std::uint64_t ShadowPrint() const;
    /// All of it in one material, at its place.
    HeldEntity Silhouette(filament::MaterialInstance& material) const;
    void ForEachSurface(Effort effort, const std::function<void(filament::MaterialInstance&)>& visit) const;

private:
    struct Slot {
        std::shared_ptr<const Uploaded> map, grain;
        Held<filament::MaterialInstance> surface, draft, closedDraft, cutShadow;
        filament::MaterialInstance* shadow = nullptr;  ///< the cut one, or that of all without holes
    };

    void TakeFirstCoats(const MeshRenderer& renderer, TextureStore& textures);
    void Dress(std::size_t index, const Material& material);
    Held<filament::MaterialInstance> SurfaceOf(std::size_t index, const Material& material, Effort effort) const;
    /// Of the slots that `materialOf` has a material for.
    HeldEntity Build(const Shape::Kind& kind,
                     const std::function<filament::MaterialInstance*(const Slot&)>& materialOf) const;
    HeldEntity BuildDraft(std::size_t level) const;
    utils::Entity Ready(std::optional<HeldEntity>& made, const std::function<HeldEntity()>& make) const;
    using Primitives = std::vector<std::pair<Shape::Range, filament::MaterialInstance*>>;
    HeldEntity Build(const Primitives& primitives) const;
    void PutInPlace(const HeldEntity& entity) const;
    void Place();

    Device& device;
    Body body;
    LightRole role;
    int layer = 0;
    bool isLitOrSolid = false;
    std::uint64_t shapePrint, lookPrint = 0, holesPrint = 0;
    Held<filament::VertexBuffer> vertices;
    Held<filament::IndexBuffer> triangles;
    Held<filament::MaterialInstance> wholeShadow;
    std::vector<Slot> slots;
    // None until it is asked for; then it may still hold nothing to draw.
    mutable std::optional<HeldEntity> fine, draft, shadow, roughShadow;
    mutable std::size_t draftLevel = 0;
};

}  // namespace engine
