/*
 * Works out the light inside an empty room on a grid of points and keeps it as a list of numbers.
 * WorkOut gathers the room's meshes, fits a box to them, lets the light bounce in a Tracer, and
 * then asks at each point what arrives from six sides. Points outside the room borrow from the
 * nearest one inside, which can happen only after all points are done. The order of sides and
 * points must stay as StoredLight describes it, because the values carry no labels.
 */
#include "engine/pictures/RoomLight.h"

#include "engine/pictures/Material.h"
#include "engine/pictures/Mesh.h"
#include "engine/pictures/MeshRenderer.h"
#include "engine/pictures/Texture.h"
#include "engine/pictures/light/Parallel.h"
#include "engine/pictures/light/Tracer.h"

namespace engine {
namespace {

const KnownAsset<StoredLight> knownLight;
const Known<RoomLight> known;
const Known<ReflectionProbe> knownProbe;

constexpr float pointsApart = 0.45f, offWalls = 0.15f, shellDetail = 0.2f;  // metres
constexpr int mostAlongAxis = 64, bounces = 6;

using Sides = std::array<glm::vec3, 6>;

std::vector<Body> EmptyRoom(const GameObject& room) {
    std::vector<Body> bodies;
    // Mean colours by texture version, so a texture that several slots share is averaged once.
    std::map<std::uint64_t, glm::vec3> means;
    for (const MeshRenderer* renderer : ShownRenderersBelow(room)) {
        if (renderer->lightRole != LightRole::Room || !HasSomethingToDraw(*renderer)) continue;
        Body& body = bodies.emplace_back(BodyOf(*renderer, shellDetail));
        for (std::size_t slot = 0; slot < body.coats.size(); ++slot) {
            const Material* material = MaterialAt(*renderer, slot);
            const Texture* texture = material ? material->mainTexture.get() : nullptr;
            if (texture && !means.contains(texture->Version())) means[texture->Version()] = MeanOf(texture->Pixels());
            body.coats[slot] =
                Coat::Of(material, texture ? means[texture->Version()] : glm::vec3(1), renderer->castsShadows, {});
        }
    }
    return bodies;
}

/// None outside the room.
std::optional<Sides> SidesAt(const Tracer& tracer, const glm::vec3& position, const glm::mat3& axes) {
    Sides sides;
    // Even sides look along an axis and odd ones against it: side 3 is 3 / 2 = 1, so -y.
    // Normalizing takes out the scale of the object.
    for (std::uint32_t side = 0; side < 6; ++side) {
        const auto light =
            tracer.Arriving(position, glm::normalize(axes[int(side / 2)]) * (side % 2 ? -1.0f : 1.0f), {32, 96}, side);
        if (!light) return {};
        sides[side] = *light;
    }
    return sides;
}

// The reverse of x + count.x * (y + count.y * z). With counts 4, 3, 2, point 17 is at 1, 1, 1, as
// 1 + 4 + 12 = 17.
glm::ivec3 PlaceOf(std::size_t point, const glm::ivec3& count) {
    return {int(point) % count.x, int(point) / count.x % count.y, int(point) / count.x / count.y};
}

/// The room need not fill its box. A point outside takes the light of the nearest one inside.
Sides Nearest(const std::vector<std::optional<Sides>>& points, std::size_t to, const glm::ivec3& count) {
    if (points[to]) return *points[to];
    Sides nearest;
    // Stays this grey if no point at all lies inside.
    nearest.fill(glm::vec3(0.5f));
    float least = 1e9f;
    for (std::size_t point = 0; point < points.size(); ++point) {
        // Distance counts in grid steps. Points without light get 1e9, which is never below
        // `least`, so they are skipped before the dereference.
        const float distance =
            points[point] ? glm::length(glm::vec3(PlaceOf(point, count) - PlaceOf(to, count))) : 1e9f;
        if (distance >= least) continue;
        least = distance;
        nearest = *points[point];
    }
    return nearest;
}

}  // namespace

// The limit of 64 is tested before the counts are multiplied, which keeps the product within an
// int. A grid of 4 by 3 by 2 needs 24 * 18 = 432 values.
bool StoredLight::IsWhole() const {
    return std::min({countX, countY, countZ}) > 0 && std::max({countX, countY, countZ}) <= mostAlongAxis &&
           values.size() == std::size_t(countX * countY * countZ) * valuesPerPoint;
}

Bytes StoredLight::SavePayload() const {
    ByteWriter writer;
    writer.WriteList(values);
    return std::move(writer.bytes);
}

void StoredLight::LoadPayload(ByteView payload) {
    values = ByteReader(payload).ReadList<float>();
    // The counts must be set before the payload is loaded, as IsWhole holds the values against
    // them. NaN fails the comparison too.
    if (!IsWhole() || !std::ranges::all_of(values, [](float value) { return value >= 0 && value < 1e6f; }))
        throw std::invalid_argument("the stored light is damaged");
}

Shared<StoredLight> RoomLight::WorkOut(const GameObject& room) const {
    Daylight day = Daylight::Of(*this);
    // `day` is a local copy, so the component keeps its own stored light.
    day.stored = nullptr;
    std::vector<Body> bodies = EmptyRoom(room);
    if (bodies.empty()) return {};
    Extent box;
    for (const Body& body : bodies)
        box.Include(Extent{body.shape->low, body.shape->high}.Moved(day.toStored * body.toWorld));
    // Moves the grid off the walls, but by no more than half the size: a box 0.2 high shrinks to
    // its middle and does not turn inside out.
    const glm::vec3 margin = glm::min((box.high - box.low) / 2.0f, offWalls);
    box = {box.low + margin, box.high - margin};
    if (day.isOpenAir) box.low.y += offWalls, box.high.y += offWalls;  // there may be nothing but a floor

    Tracer tracer;
    // The bodies are moved away here, so the box had to be measured before. All bounces must be
    // done before light is gathered at the points.
    tracer.Set(std::move(bodies), day);
    for (int bounce = 0; bounce < bounces; ++bounce) tracer.Bounce({16, 32});

    // A side of 3.7 metres gives 8 + 2 = 10 points, 0.41 apart. Below the limit of 64 the gaps
    // stay under 0.45, and at least two points keep `count - 1` from being zero.
    const glm::ivec3 count = glm::clamp(glm::ivec3((box.high - box.low) / pointsApart) + 2, 2, mostAlongAxis);
    const glm::mat4 toWorld = glm::inverse(day.toStored);
    std::vector<std::optional<Sides>> points(std::size_t(count.x * count.y * count.z));
    // Each call writes only its own point, so they need no lock.
    InParallel(points.size(), [&](std::size_t point) {
        const glm::vec3 place = glm::mix(box.low, box.high, glm::vec3(PlaceOf(point, count)) / glm::vec3(count - 1));
        points[point] = SidesAt(tracer, toWorld * glm::vec4(place, 1), toWorld);
    });

    const auto light = std::make_shared<StoredLight>();
    light->low = Vector3(box.low);
    light->high = Vector3(box.high);
    light->countX = count.x;
    light->countY = count.y;
    light->countZ = count.z;
    // Six sides of three colours make the 18 values of a point.
    for (std::size_t point = 0; point < points.size(); ++point)
        for (const glm::vec3& side : Nearest(points, point, count))
            light->values.insert(light->values.end(), {side.r, side.g, side.b});
    return light;
}

}  // namespace engine
