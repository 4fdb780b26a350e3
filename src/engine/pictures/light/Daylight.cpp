#include "engine/pictures/light/Daylight.h"

#include "engine/pictures/Material.h"
#include "engine/pictures/Mesh.h"
#include "engine/pictures/MeshRenderer.h"
#include "engine/pictures/Picture.h"
#include "engine/pictures/RoomLight.h"
#include "engine/pictures/gpu/Fingerprint.h"

#include <mutex>
#include <numbers>
#include <unordered_map>

namespace engine {
namespace {

constexpr float pi = std::numbers::pi_v<float>;
constexpr float glowOfOne = 0.25f;  // the brightness of a pale wall in a room by day

glm::mat4 MatrixOf(const GameObject& object) {
    glm::mat4 matrix{glm::mat3(object.World().axes)};
    matrix[3] = glm::vec4(object.World().origin, 1);
    return matrix;
}

glm::vec3 MeanLight(const StoredLight& light) {
    glm::vec3 sum(0);
    for (std::size_t i = 0; i < light.values.size(); i += 3)
        sum += glm::vec3(light.values[i], light.values[i + 1], light.values[i + 2]);
    return sum / float(light.values.size() / 3);
}

/// A square lamp, so far away that it lights everything alike. `width` is in parts of its distance.
Daylight::Opening SoftLamp(const glm::vec3& towards, float width, float brightness) {
    constexpr float distance = 500;
    const glm::vec3 direction = glm::normalize(towards);
    const glm::vec3 u = glm::normalize(glm::cross(direction, glm::vec3(0, 1, 0))) * width * distance;
    const glm::vec3 v = glm::cross(u, direction);
    return {direction * distance - (u + v) / 2.0f, u, v, -direction, brightness};
}

}  // namespace

Extent Extent::Moved(const glm::mat4& by) const {
    Extent moved;
    for (int corner = 0; corner < 8; ++corner) moved.Include(glm::vec3(by * glm::vec4(Corner(corner), 1)));
    return moved;
}

glm::vec3 ToLinear(const glm::vec3& srgb) { return glm::pow(glm::max(srgb, 0.0f), glm::vec3(2.2f)); }

glm::vec3 GlowOf(const Material& material) {
    const Color &color = material.color, &tint = material.emissionColor;
    return ToLinear({color.r, color.g, color.b}) * ToLinear({tint.r, tint.g, tint.b}) * material.emission * glowOfOne;
}

glm::mat4 ToWorld(const MeshRenderer& renderer) { return MatrixOf(renderer.Owner()); }

glm::vec3 MeanOf(const Picture& picture) {
    if (picture.IsEmpty()) return glm::vec3(1);
    constexpr int looks = 24;  // along each side
    glm::vec3 sum(0);
    float weight = 0;
    for (int i = 0; i < looks * looks; ++i) {
        // Each row and column is looked at in places of its own, so that stripes cannot fool it.
        const Color color = picture.At((i * looks + i / looks) % (looks * looks) * picture.Width() / (looks * looks),
                                       i * picture.Height() / (looks * looks));
        sum += ToLinear({color.r, color.g, color.b}) * color.a;
        weight += color.a;
    }
    return weight > 0 ? sum / weight : glm::vec3(0.5f);
}

const Material* MaterialAt(const MeshRenderer& renderer, std::size_t slot) {
    return slot < renderer.sharedMaterials.size() ? renderer.sharedMaterials[slot].get() : nullptr;
}

bool HasSomethingToDraw(const MeshRenderer& renderer) {
    if (!renderer.mesh || renderer.mesh->Indices().empty()) return false;
    const auto& pose = renderer.Owner().World();
    const double volume = std::abs(glm::determinant(pose.axes));
    return volume > 1e-18 && volume < 1e18 && glm::length(pose.origin) < 1e6;
}

Body BodyOf(const MeshRenderer& renderer, float detail) {
    return BodyOf(renderer, ShapeOf(ShapeOrder(renderer, detail)));
}

ShapeOrder::ShapeOrder(const MeshRenderer& renderer, float detail)
    : mesh(renderer.mesh),
      scale(ScaleOf(ToWorld(renderer))),
      detail(renderer.lightRole == LightRole::Outdoors ? Shape::undivided : detail) {}

std::shared_ptr<const Shape> ShapeOf(const ShapeOrder& order) {
    constexpr float steps = 1 << 12;  // a turned object's scale differs in its last digits
    static std::mutex lock;
    [[clang::no_destroy]] static std::unordered_map<std::uint64_t, std::weak_ptr<const Shape>> known;
    const std::uint64_t print =
        Fingerprint(order.mesh->Version(), glm::ivec3(glm::round(order.scale * steps)), order.detail);
    {
        const std::scoped_lock held(lock);
        if (auto shape = known[print].lock()) return shape;
    }
    auto shape = std::make_shared<const Shape>(*order.mesh, order.scale, order.detail);
    const std::scoped_lock held(lock);
    std::erase_if(known, [](const auto& entry) { return entry.second.expired(); });
    known[print] = shape;
    return shape;
}

Body BodyOf(const MeshRenderer& renderer, std::shared_ptr<const Shape> shape) {
    static std::atomic<std::uint64_t> made = 0;
    Body body{.id = ++made, .toWorld = ToWorld(renderer), .isRoom = renderer.lightRole == LightRole::Room};
    body.shape = std::move(shape);
    body.coats.resize(body.shape->slots.size());
    return body;
}

Coat Coat::Of(const Material* material, const glm::vec3& meanOfTexture, bool castsShadows, const Coat& before) {
    if (!material) return {.isSolid = false};
    Coat coat = before;
    if (material->shader != shaders::shadowOnly) {
        const Color& color = material->color;
        coat.color =
            glm::min(ToLinear({color.r, color.g, color.b}) * meanOfTexture * (1 - material->metallic / 2), 0.9f);
        coat.glow = GlowOf(*material) * meanOfTexture;
        coat.isSolid = material->renderMode != RenderMode::Transparent;
        coat.isThin = material->isThin;
    }
    coat.isSolid = coat.isSolid && castsShadows;
    return coat;
}

std::optional<float> Daylight::Opening::Crossing(const glm::vec3& origin, const glm::vec3& direction) const {
    const float approach = glm::dot(direction, inwards);
    const float distance = glm::dot(corner - origin, inwards) / approach;
    if (!(approach < 0 && distance > 0)) return {};
    const glm::vec3 point = origin + direction * distance - corner;
    const float along = glm::dot(point, u) / glm::dot(u, u), up = glm::dot(point, v) / glm::dot(v, v);
    if (along < 0 || along > 1 || up < 0 || up > 1) return {};
    return distance;
}

Daylight Daylight::Of(const RoomLight& light) {
    const glm::mat4 toWorld = MatrixOf(light.Owner());
    const glm::mat3 axes(toWorld);
    Daylight day;
    for (const LightOpening& opening : light.openings) {
        const glm::vec3 u = ToGlm(opening.u), v = ToGlm(opening.v), inwards = axes * glm::cross(u, v);
        if (glm::length(inwards) < 1e-6f) continue;
        const glm::vec3 corner = toWorld * glm::vec4(ToGlm(opening.corner), 1);
        day.openings.push_back({corner, axes * u, axes * v, glm::normalize(inwards), opening.brightness});
    }
    day.isOpenAir = day.openings.empty();
    if (const glm::vec3 toSun = axes * ToGlm(light.toSun); glm::length(toSun) > 1e-6f)
        day.toSun = glm::normalize(toSun);
    day.sun = ToGlm(light.sun);
    day.sky = ToGlm(light.sky);
    day.garden = ToGlm(light.garden);
    if (light.stored && light.stored->IsWhole()) day.stored = light.stored;
    if (std::abs(glm::determinant(axes)) > 1e-12f) day.toStored = glm::inverse(toWorld);
    return day;
}

Daylight Daylight::Studio() {
    Daylight day;
    day.sky = {0.52f, 0.53f, 0.55f};
    day.garden = {0.40f, 0.39f, 0.375f};
    day.openings = {SoftLamp({0.55f, 0.85f, 0.75f}, 0.7f, 7.5f), SoftLamp({-0.9f, 0.35f, 0.55f}, 0.6f, 2.6f)};
    return day;
}

glm::vec3 Daylight::SeenOutside(const glm::vec3& origin, const glm::vec3& direction) const {
    float brightness = isOpenAir ? 1 : 0;
    for (const Opening& opening : openings)
        if (opening.Crossing(origin, direction)) brightness += opening.brightness;
    return Outside(direction) * std::max(brightness, 1.0f);
}

std::optional<Daylight::Beam> Daylight::BeamOf(const Opening& opening, const glm::vec2& point, int count,
                                               const glm::vec3& origin, const glm::vec3& normal) const {
    const glm::vec3 way = opening.corner + opening.u * point.x + opening.v * point.y - origin;
    const float distance = glm::length(way);
    const glm::vec3 direction = way / distance;
    const float onFace = glm::dot(normal, direction), onOpening = -glm::dot(opening.inwards, direction);
    if (!(onFace > 0 && onOpening > 0)) return {};
    const float area = glm::length(glm::cross(opening.u, opening.v)) / float(count);
    const float share = opening.brightness * onFace * onOpening * area / (distance * distance + area / pi);
    return Beam{direction, distance, Outside(direction) * share};
}

PointLight Daylight::Outdoors(const glm::vec3& normal) const {
    return {.arriving = glm::mix(garden, sky, 0.55f + 0.3f * normal.y) * pi, .from = {0, 0.3f, 0}};
}

PointLight Daylight::Guess(const glm::vec3& position, const glm::vec3& normal) const {
    if (!stored) return Outdoors(normal);
    const glm::ivec3 count(stored->countX, stored->countY, stored->countZ);
    const glm::vec3 low = ToGlm(stored->low), size = glm::max(ToGlm(stored->high) - low, 1e-4f);
    const glm::vec3 share = (glm::vec3(toStored * glm::vec4(position, 1)) - low) / size;
    const glm::vec3 facing = glm::mat3(toStored) * normal;
    const glm::vec3 weights = facing * facing / std::max(glm::dot(facing, facing), 1e-12f);
    glm::vec3 place;
    for (int axis = 0; axis < 3; ++axis)
        place[axis] = (share[axis] > 0 ? std::min(share[axis], 1.0f) : 0) * float(count[axis] - 1);

    PointLight light;
    for (int corner = 0; corner < 8; ++corner) {
        const glm::ivec3 step(corner & 1, corner >> 1 & 1, corner >> 2);
        const glm::ivec3 point = glm::min(glm::ivec3(place) + step, count - 1);
        const glm::vec3 nearness = glm::mix(1.0f - glm::fract(place), glm::fract(place), glm::vec3(step));
        const float* sides =
            &stored
                 ->values[std::size_t((point.z * count.y + point.y) * count.x + point.x) * StoredLight::valuesPerPoint];
        for (int axis = 0; axis < 3; ++axis) {
            const float* side = sides + (axis * 2 + (facing[axis] < 0)) * 3;
            light.arriving +=
                glm::vec3(side[0], side[1], side[2]) * (weights[axis] * nearness.x * nearness.y * nearness.z);
        }
    }
    return light;
}

glm::vec3 Daylight::WhiteBalance() const {
    constexpr glm::vec3 homely(1.05f, 1, 0.94f);  // so much warmth stays
    if (!stored || isOpenAir) return glm::vec3(1);
    const glm::vec3 mean = glm::max(MeanLight(*stored), 1e-4f);
    const glm::vec3 balance = glm::clamp(glm::pow(homely * Brightness(mean) / mean, glm::vec3(0.8f)), 0.7f, 1.35f);
    return balance / Brightness(balance);
}

float Daylight::Exposure() const {
    constexpr float wanted = 3.5f;  // the mean light of a room times its exposure
    if (!stored) return 1;
    return wanted / std::max(Brightness(MeanLight(*stored)), 0.1f);
}

}  // namespace engine
