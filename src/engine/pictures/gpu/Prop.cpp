#include "engine/pictures/gpu/Prop.h"

#include "engine/pictures/Material.h"
#include "engine/pictures/Mesh.h"
#include "engine/pictures/RenderTexture.h"
#include "engine/pictures/gpu/Fingerprint.h"

#include <filament/IndexBuffer.h>
#include <filament/RenderableManager.h>
#include <filament/TransformManager.h>
#include <filament/VertexBuffer.h>

namespace engine {
namespace {

enum Buffer : std::uint8_t { Positions, Normals, Uvs, Light, BufferCount };

/// A draft looks at one level of a texture, and not at two.
filament::TextureSampler SamplerFor(Effort effort, bool isTiled = true) {
    using Sampler = filament::TextureSampler;
    return {
        effort == Effort::Draft ? Sampler::MinFilter::LINEAR_MIPMAP_NEAREST : Sampler::MinFilter::LINEAR_MIPMAP_LINEAR,
        Sampler::MagFilter::LINEAR, isTiled ? Sampler::WrapMode::REPEAT : Sampler::WrapMode::CLAMP_TO_EDGE};
}

/// A camera's texture on a mesh would have that camera look at its own picture.
bool IsUsable(const Shared<Texture>& texture) { return texture && !dynamic_cast<const RenderTexture*>(texture.get()); }

std::uint64_t PrintOf(const Material* material) {
    if (!material) return 0;
    const Material& m = *material;
    const auto version = [](const Shared<Texture>& texture) { return IsUsable(texture) ? texture->Version() : 0; };
    return Fingerprint(std::hash<std::string>()(m.shader), m.renderMode, m.color, version(m.mainTexture),
                       m.mainTextureScale, m.metallic, m.smoothness, m.reflectance, m.emission, m.emissionColor,
                       m.isThin, version(m.grain), m.grainScale, m.grainRelief, m.grainShade, m.isGrainUpright);
}

std::string SurfaceFor(RenderMode mode, Effort effort) {
    const char* kind = mode == RenderMode::Transparent ? "see_through"
                       : mode == RenderMode::Cutout    ? "cutout"
                                                       : "opaque";
    return fmt::format("surface_{}_{}", kind, effort == Effort::Draft ? "draft" : "fine");
}

/// What is near hides what is far, which then need not be shaded.
std::uint8_t PriorityOf(LightRole role) { return role == LightRole::Furniture ? 2 : role == LightRole::Room ? 3 : 4; }

}  // namespace

Prop::Prop(Device& device, const MeshRenderer& renderer, std::shared_ptr<const Shape> made)
    : device(device),
      body(BodyOf(renderer, std::move(made))),
      role(renderer.lightRole),
      shapePrint(ShapePrint(renderer)) {
    using filament::VertexBuffer, filament::IndexBuffer;
    using Type = VertexBuffer::AttributeType;
    const Shape& shape = *body.shape;
    filament::Engine& engine = device.Engine();
    vertices = device.Hold(
        VertexBuffer::Builder()
            .vertexCount(std::uint32_t(shape.positions.size()))
            .bufferCount(BufferCount)
            .attribute(filament::POSITION, Positions, Type::FLOAT3)
            .attribute(filament::UV0, Uvs, Type::FLOAT2)
            .attribute(filament::CUSTOM0, Light, Type::FLOAT4, offsetof(PointLight, arriving), sizeof(PointLight))
            .attribute(filament::CUSTOM1, Light, Type::FLOAT4, offsetof(PointLight, from), sizeof(PointLight))
            .attribute(filament::CUSTOM2, Normals, Type::FLOAT3)
            .build(engine));
    vertices->setBufferAt(engine, Positions, HandOver<VertexBuffer::BufferDescriptor>(shape.positions));
    vertices->setBufferAt(engine, Normals, HandOver<VertexBuffer::BufferDescriptor>(shape.normals));
    vertices->setBufferAt(engine, Uvs, HandOver<VertexBuffer::BufferDescriptor>(shape.uvs));
    triangles = device.Hold(IndexBuffer::Builder()
                                .indexCount(std::uint32_t(shape.indices.size()))
                                .bufferType(IndexBuffer::IndexType::UINT)
                                .build(engine));
    triangles->setBuffer(engine, HandOver<IndexBuffer::BufferDescriptor>(shape.indices));
}

std::vector<Shared<Texture>> Prop::TexturesOf(const MeshRenderer& renderer) {
    std::vector<Shared<Texture>> all;
    for (const Shared<Material>& material : renderer.sharedMaterials)
        if (material) std::ranges::copy(TexturesOf(*material), std::back_inserter(all));
    return all;
}

std::vector<Shared<Texture>> Prop::TexturesOf(const Material& material) {
    std::vector<Shared<Texture>> all{material.mainTexture, material.grain};
    std::erase_if(all, std::not_fn(IsUsable));
    return all;
}

std::uint64_t Prop::ShapePrint(const MeshRenderer& renderer) {
    return Fingerprint(renderer.mesh->Version(), renderer.lightRole, renderer.lightDetail);
}

bool Prop::FollowPlace(const MeshRenderer& renderer) {
    const glm::mat4 toWorld = ToWorld(renderer);
    if (toWorld == body.toWorld) return false;
    body.toWorld = toWorld;
    Place();
    return true;
}

bool Prop::FollowLook(const MeshRenderer& renderer, TextureStore& textures) {
    const Shape& shape = *body.shape;
    layer = renderer.Owner().layer;
    std::uint64_t print = Fingerprint(renderer.castsShadows);
    for (std::size_t i = 0; i < shape.slots.size(); ++i) print = Fingerprint(print, PrintOf(MaterialAt(renderer, i)));
    if (lookPrint == print) return false;
    if (std::exchange(lookPrint, print) == 0) TakeFirstCoats(renderer, textures);

    for (std::optional<HeldEntity>* made : {&fine, &draft, &shadow, &roughShadow}) made->reset();
    slots = std::vector<Slot>(shape.slots.size());
    isLitOrSolid = false;
    holesPrint = 0;

    for (std::size_t i = 0; i < slots.size(); ++i) {
        Slot& slot = slots[i];
        const Material* material = MaterialAt(renderer, i);
        slot.map = material && IsUsable(material->mainTexture) ? textures.Of(material->mainTexture) : textures.White();
        slot.grain = material && IsUsable(material->grain) ? textures.Of(material->grain) : textures.Grey();
        body.coats[i] = Coat::Of(material, slot.map->mean, renderer.castsShadows, body.coats[i]);
        if (!material || shape.slots[i].fine.count == 0) continue;

        Dress(i, *material);
        const bool isLit = slot.surface && material->shader != shaders::unlit && material->shader != shaders::backdrop;
        isLitOrSolid |= isLit || body.coats[i].isSolid;
        holesPrint = Fingerprint(holesPrint, bool(slot.shadow),
                                 material->renderMode == RenderMode::Cutout ? PrintOf(material) : 0);
    }
    constexpr std::size_t instancesOfSlot = 3;
    device.CountWork(slots.size() * instancesOfSlot);
    Place();
    return true;
}

void Prop::TakeFirstCoats(const MeshRenderer& renderer, TextureStore& textures) {
    for (std::size_t i = 0; i < std::min(body.coats.size(), renderer.FirstShown().size()); ++i) {
        const Material *now = MaterialAt(renderer, i), *first = renderer.FirstShown()[i].get();
        if (!now || now->shader != shaders::shadowOnly || !first) continue;
        const auto map = IsUsable(first->mainTexture) ? textures.Of(first->mainTexture) : textures.White();
        body.coats[i] = Coat::Of(first, map->mean, renderer.castsShadows, {});
    }
}

void Prop::Dress(std::size_t index, const Material& material) {
    Slot& slot = slots[index];
    const filament::math::float2 tiling(material.mainTextureScale.x, material.mainTextureScale.y);
    if (body.coats[index].isSolid && material.shader != shaders::backdrop) {
        const bool hasHoles = material.renderMode == RenderMode::Cutout;
        auto& kind = hasHoles ? slot.cutShadow : wholeShadow;
        if (!kind) kind = device.InstanceOf(hasHoles ? "silhouette_cutout" : "silhouette");
        slot.shadow = kind.get();
        slot.shadow->setColorWrite(false);
        if (hasHoles) {
            slot.shadow->setParameter("map", slot.map->texture.get(), SamplerFor(Effort::Good));
            slot.shadow->setParameter("tiling", tiling);
        }
    }
    if (material.shader == shaders::shadowOnly) return;
    slot.surface = SurfaceOf(index, material, Effort::Good);
    slot.draft = SurfaceOf(index, material, Effort::Draft);
    const bool showsNoBacks = role == LightRole::Furniture && material.renderMode == RenderMode::Opaque;
    if (!showsNoBacks || std::ranges::max(body.shape->slots[index].closed) == 0) return;
    slot.closedDraft = SurfaceOf(index, material, Effort::Draft);
    slot.closedDraft->setCullingMode(filament::MaterialInstance::CullingMode::BACK);
}

Held<filament::MaterialInstance> Prop::SurfaceOf(std::size_t index, const Material& material, Effort effort) const {
    const Slot& slot = slots[index];
    const filament::math::float2 tiling(material.mainTextureScale.x, material.mainTextureScale.y);
    const bool isBackdrop = material.shader == shaders::backdrop,
               isExact = isBackdrop || material.shader == shaders::unlit;
    glm::vec3 srgb(material.color.r, material.color.g, material.color.b);
    if (isBackdrop) srgb *= std::sqrt(std::max(material.emission, 0.0f) / 2);
    auto instance = device.InstanceOf(SurfaceFor(material.renderMode, effort));
    filament::MaterialInstance& surface = *instance;
    surface.setCullingMode(body.isRoom ? filament::MaterialInstance::CullingMode::BACK
                                       : filament::MaterialInstance::CullingMode::NONE);
    // A picture that is laid on once must not take up the colour of its opposite edge.
    surface.setParameter("map", slot.map->texture.get(),
                         SamplerFor(effort, !body.shape->FitsOnce(index, {tiling.x, tiling.y})));
    surface.setParameter("tiling", tiling);
    surface.setParameter("tint", ToGpu(glm::vec4(isExact ? srgb : ToLinear(srgb), material.color.a)));
    surface.setParameter("glow", ToGpu(GlowOf(material)));
    surface.setParameter("roughness", std::clamp(1 - material.smoothness, 0.05f, 1.0f));
    surface.setParameter("metallic", std::clamp(material.metallic, 0.0f, 1.0f));
    surface.setParameter("reflectance", material.reflectance);
    surface.setParameter("isThin", float(material.isThin));

    surface.setParameter("isExact", float(isExact));
    surface.setParameter("grain", slot.grain->texture.get(), SamplerFor(effort));
    surface.setParameter("grainScale", filament::math::float2(material.grainScale.x, material.grainScale.y));
    surface.setParameter("grainRelief", material.grainRelief);
    surface.setParameter("grainShade", material.grainShade);
    surface.setParameter("isGrainUpright", float(material.isGrainUpright));
    return instance;
}

HeldEntity Prop::Build(const Shape::Kind& kind,
                       const std::function<filament::MaterialInstance*(const Slot&)>& materialOf) const {
    Primitives primitives;
    for (std::size_t i = 0; i < slots.size(); ++i)
        if (materialOf(slots[i])) primitives.emplace_back(kind(body.shape->slots[i]), materialOf(slots[i]));
    return Build(primitives);
}

HeldEntity Prop::BuildDraft(std::size_t level) const {
    Primitives primitives;
    for (std::size_t i = 0; i < slots.size(); ++i) {
        if (!slots[i].draft) continue;
        Shape::Range rest = body.shape->slots[i].drafts[level];
        if (const std::uint32_t closed = body.shape->slots[i].closed[level]; slots[i].closedDraft && closed > 0) {
            primitives.push_back({{rest.first, closed}, slots[i].closedDraft.get()});
            rest = {rest.first + closed, rest.count - closed};
        }
        if (rest.count > 0) primitives.emplace_back(rest, slots[i].draft.get());
    }
    return Build(primitives);
}

HeldEntity Prop::Build(const Primitives& primitives) const {
    if (primitives.empty()) return {};
    filament::RenderableManager::Builder builder(primitives.size());
    for (std::size_t i = 0; i < primitives.size(); ++i) {
        const auto [range, material] = primitives[i];
        builder.geometry(i, filament::RenderableManager::PrimitiveType::TRIANGLES, vertices.get(), triangles.get(),
                         range.first, range.count);
        builder.material(i, material);
    }
    HeldEntity entity(device.Engine());
    builder.boundingBox(filament::Box().set(ToGpu(body.shape->low - 1e-4f), ToGpu(body.shape->high + 1e-4f)))
        .priority(PriorityOf(role))
        .receiveShadows(false)
        .build(device.Engine(), entity.Get());
    device.CountWork(primitives.size());
    return entity;
}

void Prop::PutInPlace(const HeldEntity& entity) const {
    auto& places = device.Engine().getTransformManager();
    if (entity.Get()) places.setTransform(places.getInstance(entity.Get()), ToGpu(body.toWorld));
}

void Prop::Place() {
    for (const std::optional<HeldEntity>* made : {&fine, &draft, &shadow, &roughShadow})
        if (*made) PutInPlace(**made);
    const glm::vec3 scale = ScaleOf(body.toWorld);
    const glm::mat3 turn(body.toWorld[0] / scale.x, body.toWorld[1] / scale.y, body.toWorld[2] / scale.z);
    for (const Effort effort : {Effort::Draft, Effort::Good})
        ForEachSurface(effort, [&](filament::MaterialInstance& surface) {
            surface.setParameter("scale", ToGpu(scale));
            surface.setParameter("turn", ToGpu(turn));
        });
}

utils::Entity Prop::Ready(std::optional<HeldEntity>& made, const std::function<HeldEntity()>& make) const {
    if (!made) PutInPlace(made.emplace(make()));
    return made->Get();
}

utils::Entity Prop::Drawn(Effort effort, float pixel) const {
    if (effort != Effort::Draft)
        return Ready(fine,
                     [&] { return Build(&Shape::Slot::fine, [](const Slot& slot) { return slot.surface.get(); }); });
    std::size_t level = 0;
    while (level + 1 < Shape::draftTolerances.size() && Shape::draftTolerances[level + 1] < pixel) ++level;
    if (std::exchange(draftLevel, level) != level) draft.reset();
    return Ready(draft, [&] { return BuildDraft(level); });
}

utils::Entity Prop::Shadow(Effort effort) const {
    const bool isRough = effort == Effort::Draft;
    return Ready(isRough ? roughShadow : shadow, [&] {
        return Build(isRough ? &Shape::Slot::roughOutline : &Shape::Slot::outline,
                     [](const Slot& slot) { return slot.shadow; });
    });
}

bool Prop::KeepOnly(Effort effort) const {
    const bool isDraft = effort == Effort::Draft;
    auto &drawn = isDraft ? fine : draft, &outline = isDraft ? shadow : roughShadow;
    const bool hasOthers = drawn || outline;
    drawn.reset();
    outline.reset();
    return hasOthers;
}

void Prop::SetLight(std::vector<PointLight> light) {
    vertices->setBufferAt(device.Engine(), Light, HandOver<filament::VertexBuffer::BufferDescriptor>(std::move(light)));
}

std::vector<PointLight> Prop::GuessedLight(const Daylight& day) const {
    const Shape& shape = *body.shape;
    const glm::mat3 forNormals = glm::transpose(glm::inverse(glm::mat3(body.toWorld)));
    std::vector<PointLight> bySample, byVertex;
    bySample.reserve(shape.samples.size());
    byVertex.reserve(shape.sampleOf.size());
    for (const Shape::Sample& sample : shape.samples) {
        const glm::vec3 normal = glm::normalize(forNormals * sample.normal);
        bySample.push_back(role == LightRole::Outdoors
                               ? day.Outdoors(normal)
                               : day.Guess(body.toWorld * glm::vec4(sample.position, 1), normal));
    }
    for (const std::uint32_t sample : shape.sampleOf) byVertex.push_back(bySample[sample]);
    return byVertex;
}

std::uint64_t Prop::ShadowPrint() const {
    const bool hasShadow = std::ranges::any_of(slots, [](const Slot& slot) { return bool(slot.shadow); });
    return hasShadow ? Fingerprint(body.id, body.toWorld, holesPrint) : 0;
}

HeldEntity Prop::Silhouette(filament::MaterialInstance& material) const {
    HeldEntity entity = Build(&Shape::Slot::outline, [&](const Slot&) { return &material; });
    PutInPlace(entity);
    return entity;
}

void Prop::ForEachSurface(Effort effort, const std::function<void(filament::MaterialInstance&)>& visit) const {
    for (const Slot& slot : slots) {
        if (!slot.surface) continue;
        visit(effort == Effort::Draft ? *slot.draft : *slot.surface);
        if (effort == Effort::Draft && slot.closedDraft) visit(*slot.closedDraft);
    }
}

}  // namespace engine
