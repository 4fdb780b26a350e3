#include "engine/pictures/traced/Scenery.h"

#include "engine/pictures/RenderTexture.h"
#include "engine/pictures/light/Parallel.h"
#include "engine/pictures/light/Rays.h"
#include "engine/pictures/light/Tracer.h"

namespace engine {
namespace {

constexpr RayCount bouncingRays{3, 12}, gatheringRays{10, 27};
constexpr int bounces = 3, roundings = 4;
constexpr float leastLift = 0.0004f, mostLift = 0.003f;  // metres
constexpr float smoothestCloth = 0.2f;
constexpr float widestLamp = 0.7f;
constexpr float lampPerGlow = 9, brightestLamp = 1, throughShade = 0.4f;

/// What a ray is sent for, as the filter below learns it.
struct Errand : RayContext {
    enum Kind { Camera, Light, Lamp };

    Errand(Kind kind, const std::vector<Scenery::Part>& parts) : kind(kind), parts(parts) {}

    Kind kind;
    const std::vector<Scenery::Part>& parts;
    float share = 1;
};

/// Of the three corners of what was hit.
template <class Value> Value Between(const Scenery::Part& part, const RTCHit& hit, Value Skin::Vertex::* member) {
    const auto [a, b, c] = part.triangles[hit.primID];
    return part.vertices[a].*member * (1 - hit.u - hit.v) + part.vertices[b].*member * hit.u +
           part.vertices[c].*member * hit.v;
}

glm::vec2 UvAt(const Scenery::Part& part, const RTCHit& hit) {
    const glm::vec2 uv = Between(part, hit, &Skin::Vertex::uv);
    return {uv.x * part.material->mainTextureScale.x, 1 - uv.y * part.material->mainTextureScale.y};
}

bool HasHoles(const Scenery::Part& part) { return part.map && part.material->renderMode == RenderMode::Cutout; }
bool IsLamp(const Scenery::Part& part) {
    return part.role == LightRole::Furniture && !part.isExact && Brightness(part.coat.glow) > 0;
}

/// For the parts that some rays go through.
void Filter(const RTCFilterFunctionNArguments* arguments) {
    auto& errand = *static_cast<Errand*>(arguments->context);
    const RTCHit hit = rtcGetHitFromHitN(arguments->hit, arguments->N, 0);
    const Scenery::Part& part = errand.parts[hit.geomID];
    bool passes = errand.kind != Errand::Camera && !part.coat.isSolid;
    if (!passes && HasHoles(part)) passes = part.map->At(UvAt(part, hit), 0.002f, part.isTiled).a < 0.5f;
    if (!passes && errand.kind == Errand::Lamp && IsLamp(part)) {
        passes = true;
        if (part.coat.isThin) errand.share = throughShade;
    }
    if (passes) arguments->valid[0] = 0;
}

RTCRayHit Cast(RTCScene scene, Errand errand, const glm::vec3& origin, const glm::vec3& direction, float from) {
    RTCRayHit query{RayOf(origin, direction, farAway), {}};
    query.ray.tnear = from;
    query.hit.geomID = query.hit.instID[0] = RTC_INVALID_GEOMETRY_ID;
    Intersect(scene, errand, query);
    return query;
}

/// Rays that began on a facet of something round would meet the next facet, and shade it in steps. So they begin on
/// the curve that the normals describe.
glm::vec3 Lifted(const Scenery::Spot& spot, const RTCHit& hit, float side) {
    const float shares[]{1 - hit.u - hit.v, hit.u, hit.v};
    float below = 0;
    for (int i = 0; i < 3; ++i) {
        const Skin::Vertex& corner = spot.part->vertices[spot.part->triangles[hit.primID][i]];
        below += shares[i] * std::max(0.0f, side * glm::dot(corner.position - spot.position, corner.normal));
    }
    return spot.position + spot.face * (leastLift + std::min(below, mostLift));
}

float UvPerMetre(const Scenery::Part& part, const RTCHit& hit, float twiceTheArea) {
    const auto [a, b, c] = part.triangles[hit.primID];
    const glm::vec2 u = part.vertices[b].uv - part.vertices[a].uv, v = part.vertices[c].uv - part.vertices[a].uv;
    const Vector2& tiling = part.material->mainTextureScale;
    return std::sqrt(std::abs((u.x * v.y - u.y * v.x) * tiling.x * tiling.y) / twiceTheArea);
}

Skin::Form FormOf(const Material& material) {
    if (material.isThin) return Skin::Form::Leaf;
    return material.smoothness <= smoothestCloth ? Skin::Form::Cloth : Skin::Form::Board;
}

std::vector<Skin> LitSkinsOf(const std::vector<Scenery::Piece>& pieces, const Daylight& day) {
    const auto isIndoors = [](const Scenery::Piece& piece) { return piece.renderer->lightRole != LightRole::Outdoors; };
    std::vector<Body> bodies;
    for (const Scenery::Piece& piece : pieces)
        if (isIndoors(piece)) bodies.push_back(piece.body);
    Tracer tracer;
    tracer.Set(std::move(bodies), day);
    for (int bounce = 0; bounce < bounces; ++bounce) tracer.Bounce(bouncingRays);
    tracer.Gather(gatheringRays);

    std::vector<Skin> skins(pieces.size());
    InParallel(pieces.size(), [&](std::size_t index) {
        const Scenery::Piece& piece = pieces[index];
        Skin& skin = skins[index] = Skin::Of(piece.body);
        if (!isIndoors(piece)) {
            for (Skin::Vertex& vertex : skin.vertices) vertex.arriving = day.Outdoors(vertex.normal).arriving;
            return;
        }
        const std::vector<PointLight> light = tracer.LightOf(piece.body.id);
        const std::vector<glm::vec3> sun = tracer.SunOn(piece.body.id);
        for (std::size_t i = 0; i < light.size(); ++i) {
            skin.vertices[i].arriving = light[i].arriving;
            skin.vertices[i].received = light[i].arriving + sun[i];
        }
        for (std::size_t slot = 0; slot < skin.slots.size(); ++slot) {
            const Material* material = MaterialAt(*piece.renderer, slot);
            skin.forms.push_back(material ? FormOf(*material) : Skin::Form::Board);
        }
        for (int round = 0; round < roundings && !piece.body.isRoom; ++round) skin.Round();
    });
    return skins;
}

}  // namespace

Scenery::Scenery(const std::vector<Piece>& pieces, Daylight daylight)
    : day(std::move(daylight)), skins(LitSkinsOf(pieces, day)), scene(rtcNewScene(RayDevice()), rtcReleaseScene) {
    rtcSetSceneFlags(scene.get(), RTC_SCENE_FLAG_ROBUST);  // or single pixels would slip between two triangles
    for (std::size_t i = 0; i < pieces.size(); ++i)
        for (std::size_t slot = 0; slot < skins[i].slots.size(); ++slot)
            if (MaterialAt(*pieces[i].renderer, slot) && !skins[i].slots[slot].empty())
                AddPart(pieces[i], skins[i], slot);
    rtcCommitScene(scene.get());
}

void Scenery::AddPart(const Piece& piece, const Skin& skin, std::size_t slot) {
    const Material& material = *MaterialAt(*piece.renderer, slot);
    const glm::mat4& toWorld = piece.body.toWorld;
    const glm::vec3 scale = ScaleOf(toWorld);
    const Part& part = parts.emplace_back(
        Part{.vertices = skin.vertices.data(),
             .triangles = skin.slots[slot].data(),
             .material = material.Copy(),
             .coat = piece.body.coats[slot],
             .map = SwatchOf(material.mainTexture),
             .grain = SwatchOf(material.grain),
             .tint = ToLinear({material.color.r, material.color.g, material.color.b}),
             .glow = GlowOf(material),
             .turn = {toWorld[0] / scale.x, toWorld[1] / scale.y, toWorld[2] / scale.z},
             .origin = toWorld[3],
             .role = piece.renderer->lightRole,
             .count = skin.slots[slot].size(),
             .layer = piece.renderer->Owner().layer,
             .isTiled = !piece.body.shape->FitsOnce(slot, {material.mainTextureScale.x, material.mainTextureScale.y}),
             .isDrawn = material.shader != shaders::shadowOnly,
             .isExact = material.shader == shaders::backdrop || material.shader == shaders::unlit});
    if (IsLamp(part)) AddLamps(part);

    RTCGeometry geometry = rtcNewGeometry(RayDevice(), RTC_GEOMETRY_TYPE_TRIANGLE);
    rtcSetSharedGeometryBuffer(geometry, RTC_BUFFER_TYPE_VERTEX, 0, RTC_FORMAT_FLOAT3, part.vertices, 0,
                               sizeof(Skin::Vertex), skin.vertices.size());
    rtcSetSharedGeometryBuffer(geometry, RTC_BUFFER_TYPE_INDEX, 0, RTC_FORMAT_UINT3, part.triangles, 0,
                               sizeof(Skin::Triangle), skin.slots[slot].size());
    if (!part.coat.isSolid || HasHoles(part) || IsLamp(part)) {
        rtcSetGeometryIntersectFilterFunction(geometry, Filter);
        rtcSetGeometryOccludedFilterFunction(geometry, Filter);
    }
    Attach(scene.get(), geometry, parts.size() - 1);
}

glm::vec3 Scenery::MeanOfRoom() const {
    glm::vec3 sum(0);
    float area = 1e-6f;
    for (const Part& part : parts) {
        if (part.role != LightRole::Room) continue;
        for (const auto& [a, b, c] : std::span(part.triangles, part.count)) {
            const Skin::Vertex &one = part.vertices[a], &two = part.vertices[b], &three = part.vertices[c];
            const float own = glm::length(glm::cross(two.position - one.position, three.position - one.position));
            sum += (one.arriving + two.arriving + three.arriving) * part.coat.color * (own / (3 * pi));
            area += own;
        }
    }
    return sum / area;
}

/// A lamp stands in the middle of what glows, and is as bright as that is large.
void Scenery::AddLamps(const Part& part) {
    std::vector<std::pair<Extent, float>> shades;  // with their areas
    for (const auto& [a, b, c] : std::span(part.triangles, part.count)) {
        const glm::vec3 &one = part.vertices[a].position, &two = part.vertices[b].position,
                        &three = part.vertices[c].position;
        auto shade = std::ranges::find_if(shades, [&](const auto& known) {
            return glm::distance((known.first.low + known.first.high) / 2.0f, one) < widestLamp;
        });
        if (shade == shades.end()) shade = shades.insert(shade, {Extent(), 0});
        for (const glm::vec3& corner : {one, two, three}) shade->first.Include(corner);
        shade->second += glm::length(glm::cross(two - one, three - one)) / 2;
    }
    for (const auto& [extent, area] : shades) {
        const glm::vec3 light = part.coat.glow * (area * lampPerGlow);
        lamps.push_back({(extent.low + extent.high) / 2.0f, light / std::max(1.0f, Brightness(light) / brightestLamp)});
    }
}

std::shared_ptr<const Swatch> Scenery::SwatchOf(const Shared<Texture>& texture) {
    if (!texture || dynamic_cast<const RenderTexture*>(texture.get())) return nullptr;
    auto& swatch = swatches[texture->Version()];
    if (!swatch) swatch = std::make_shared<Swatch>(texture->Pixels());
    return swatch;
}

glm::vec4 Scenery::Spot::Texel(float pixel) const {
    return part->map ? part->map->At(uv, pixel * uvPerMetre, part->isTiled) : glm::vec4(1);
}

std::optional<Scenery::Spot> Scenery::Look(const glm::vec3& origin, const glm::vec3& direction, float from,
                                           LayerMask layers) const {
    while (true) {
        const auto [ray, hit] = Cast(scene.get(), {Errand::Camera, parts}, origin, direction, from);
        if (hit.geomID == RTC_INVALID_GEOMETRY_ID) return {};
        const Part& part = parts[hit.geomID];
        from = ray.tfar + leastLift;
        if (!part.isDrawn || !layers.Has(part.layer)) continue;

        const glm::vec3 face(hit.Ng_x, hit.Ng_y, hit.Ng_z), own = Between(part, hit, &Skin::Vertex::normal);
        const float twiceTheArea = glm::length(face);
        Spot spot{&part, ray.tfar, origin + direction * ray.tfar};
        spot.face = face * ((glm::dot(face, direction) > 0 ? -1 : 1) / twiceTheArea);
        // A splinter may be turned any way. Where its face and its normals disagree, and both are seen, it has no back.
        if (glm::dot(own, spot.face) < 0 && glm::dot(own, direction) < 0) spot.face = glm::normalize(own);
        const float side = glm::dot(own, spot.face) < 0 ? -1 : 1, length = glm::length(own);
        if (side < 0 && part.role == LightRole::Room) continue;
        spot.normal = length > 0.01f ? own * (side / length) : spot.face;
        spot.lifted = Lifted(spot, hit, side);
        spot.arriving = Between(part, hit, &Skin::Vertex::arriving);
        if (part.map) spot.uv = UvAt(part, hit), spot.uvPerMetre = UvPerMetre(part, hit, twiceTheArea);
        return spot;
    }
}

std::optional<Scenery::Glimpse> Scenery::Glance(const glm::vec3& origin, const glm::vec3& direction) const {
    const auto [ray, hit] = Cast(scene.get(), {Errand::Light, parts}, origin, direction, 0);
    if (hit.geomID == RTC_INVALID_GEOMETRY_ID || parts[hit.geomID].role == LightRole::Outdoors) return {};
    const Part& part = parts[hit.geomID];
    return Glimpse{Between(part, hit, &Skin::Vertex::received) * part.coat.color / pi + part.coat.glow, ray.tfar};
}

bool Scenery::IsClear(const glm::vec3& origin, const glm::vec3& direction, float length) const {
    Errand errand(Errand::Light, parts);
    RTCRay ray = RayOf(origin, direction, length);
    Occlude(scene.get(), errand, ray);
    return ray.tfar >= 0;
}

float Scenery::LampShare(const glm::vec3& origin, const glm::vec3& direction, float length) const {
    Errand errand(Errand::Lamp, parts);
    RTCRay ray = RayOf(origin, direction, length);
    Occlude(scene.get(), errand, ray);
    return ray.tfar >= 0 ? errand.share : 0;
}

}  // namespace engine
