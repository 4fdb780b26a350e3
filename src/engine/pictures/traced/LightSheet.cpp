#include "engine/pictures/traced/LightSheet.h"

#include "engine/pictures/light/Parallel.h"
#include "engine/pictures/light/Rays.h"

namespace engine {
namespace {

using Spot = Scenery::Spot;

constexpr int raysToOpening = 5, raysAround = 14, raysMirrored = 4;
constexpr float sunRadius = 0.007f;  // radians: a little haze widens it
constexpr float bulbRadius = 0.035f, lampSoftness = 0.12f, faintestLamp = 0.012f;
constexpr float nearest = 0.012f, farthest = 2;  // metres: what counts for a cell's nearness
constexpr float smoothedShare = 0.3f;            // of the distance of the things around a cell
constexpr float roughestMirroring = 0.55f;       // beyond it a surface mirrors the mean of what it receives
constexpr float windowGlare = 3;  // windows are dimmed so that the garden shows; a glaze needs them bright
constexpr float thinFront = 0.75f, thinBack = 0.35f;

float Square(float value) { return value * value; }

/// The rays of one cell.
class Gatherer {
public:
    Gatherer(const Scenery& scenery, const Spot& spot, const glm::vec3& view, glm::vec2 shift)
        : scenery(scenery), shift(shift), face(spot.face) {
        const bool isThin = spot.part->coat.isThin;
        AddSide(spot.lifted, spot.normal, isThin ? thinFront : 1, 1);
        if (isThin) AddSide(spot.position - spot.face * 0.002f, -spot.normal, thinBack, 2);
        const float roughness = std::max(1 - spot.part->material->smoothness, 0.05f);
        if (roughness <= roughestMirroring) AddMirrored(spot, view, roughness);
        else light.mirrored = light.arriving / pi;
    }

    LightSheet::Light light;
    float mirroredNearness = 0;

private:
    /// With a share of the usual rays: 1, or 2 for half of them.
    void AddSide(const glm::vec3& origin, const glm::vec3& normal, float weight, int thrift) {
        AddOpenings(origin, normal, weight, (raysToOpening + thrift - 1) / thrift);
        AddAround(origin, normal, weight, raysAround / thrift);
        AddLamps(origin, normal, weight);
    }

    /// Facets are chosen as a rough surface has them (Trowbridge and Reitz).
    void AddMirrored(const Spot& spot, const glm::vec3& view, float roughness) {
        const Dome dome(spot.normal);
        const float spread = roughness * roughness,
                    glare = IsGlaze(*spot.part) || spot.part->material->metallic > 0.5f ? windowGlare : 1;
        for (int i = 0; i < raysMirrored; ++i) {
            glm::vec2 point = Spread(i, raysMirrored, shift);
            point.x *= 0.9f;  // the rarest would only sparkle
            point.x = spread * spread * point.x / (1 + (spread * spread - 1) * point.x);
            glm::vec3 direction = glm::reflect(view, dome.At(point));
            if (glm::dot(direction, spot.face) < 0) direction = glm::reflect(direction, spot.face);
            const auto seen = scenery.Glance(spot.lifted, direction);
            light.mirrored += (seen ? seen->brightness : scenery.day.SeenOutside(spot.lifted, direction) * glare) /
                              float(raysMirrored);
            mirroredNearness +=
                1 / (std::clamp(seen ? seen->distance : farthest, nearest, farthest) * spread * raysMirrored);
        }
    }

    void Take(const glm::vec3& direction, const glm::vec3& arriving) {
        light.arriving += arriving;
        light.from += direction * Brightness(arriving);
    }

    void AddOpenings(const glm::vec3& origin, const glm::vec3& normal, float weight, int rays) {
        for (const Daylight::Opening& opening : scenery.day.openings)
            for (int i = 0; i < rays; ++i) {
                const auto beam = scenery.day.BeamOf(opening, Spread(i, rays, shift), rays, origin, normal);
                if (beam && scenery.IsClear(origin, beam->direction, beam->distance))
                    Take(beam->direction, beam->light * weight);
            }
    }

    void AddAround(const glm::vec3& origin, const glm::vec3& normal, float weight, int rays) {
        const Dome dome(normal);
        for (int i = 0; i < rays; ++i) {
            glm::vec3 direction = dome.At(Spread(i, rays, {shift.y, shift.x}));
            // A smooth normal leans away from its facet, and a ray into that would shade it triangle by triangle.
            if (glm::dot(direction, face) * glm::dot(normal, face) < 0) direction = glm::reflect(direction, face);
            const auto seen = scenery.Glance(origin, direction);
            if (seen) Take(direction, seen->brightness * (weight * pi / float(rays)));
            light.nearness += weight / (std::clamp(seen ? seen->distance : farthest, nearest, farthest) * float(rays));
        }
    }

    void AddLamps(const glm::vec3& origin, const glm::vec3& normal, float weight) {
        const glm::vec3 inBulb = glm::vec3(shift, glm::fract(shift.x * 7 + shift.y * 13)) * 2.0f - 1.0f;
        for (const Scenery::Lamp& lamp : scenery.lamps) {
            const glm::vec3 way = lamp.position + inBulb * bulbRadius - origin;
            const float distance = glm::length(way), strength = 1 / (Square(distance) + Square(lampSoftness));
            const glm::vec3 direction = way / distance;
            const glm::vec3 arriving = lamp.light * (glm::dot(normal, direction) * strength * weight);
            // It fades out where it is too faint to be worth a ray.
            const float worth = 1 - faintestLamp / Brightness(arriving);
            if (!(worth > 0 && worth < 1)) continue;
            const float free = std::max(distance - 2 * bulbRadius, 0.0f);  // the socket must not hide it
            Take(direction, arriving * (worth * scenery.LampShare(origin, direction, free)));
        }
    }

    const Scenery& scenery;
    glm::vec2 shift;
    glm::vec3 face;
};

}  // namespace

glm::vec2 NoiseAt(glm::ivec2 pixel) {
    const auto x = std::uint32_t(pixel.x), y = std::uint32_t(pixel.y);
    return glm::vec2((x * 3242174889u + y * 2447445414u) >> 8, (x * 2380560313u + y * 1327217885u) >> 8) /
           float(1 << 24);
}

float SunshineAt(const Scenery& scenery, const Spot& spot, int rays, float turn) {
    constexpr int atRim = 4;
    const glm::vec3& toSun = scenery.day.toSun;
    const bool isBehind = glm::dot(spot.normal, toSun) <= 0;
    if (scenery.day.sun.x <= 0 || (isBehind && !spot.part->coat.isThin)) return 0;
    const glm::vec3 origin = isBehind ? spot.position - spot.face * 0.002f : spot.lifted;
    if (rays == 1) return scenery.IsClear(origin, toSun, farAway);
    const Dome dome(toSun);
    int free = 0;
    for (int i = 0; i < rays; ++i) {
        if (i == atRim && free % atRim == 0) return float(free) / atRim;
        const glm::vec2 point = Spread(i, rays, {0.5f, turn});
        free += scenery.IsClear(origin, dome.At({(1 - point.x) * Square(sunRadius), point.y}), farAway);
    }
    return float(free) / float(rays);
}

LightSheet::LightSheet(const Scenery& scenery, const Shot& shot, glm::ivec2 count)
    : scenery(scenery),
      shot(shot),
      size(count),
      cells(IndexOf({0, size.y})),
      lights(cells.size()),
      suns(cells.size(), Sun::Unsure),
      arePlain(cells.size()) {
    InParallel(std::size_t(size.y), [&](std::size_t y) {
        for (int x = 0; x < size.x; ++x) Gather({x, int(y)});
    });
    MarkShadowEdges();
    MarkPlain();
    for (const int step : {1, 2, 4, 8}) Smooth(step);
}

void LightSheet::Gather(glm::ivec2 at) {
    const Lens& lens = shot.lens;
    const glm::vec3 way = lens.PointAt((glm::vec2(at) + 0.5f) / glm::vec2(size), 1) - lens.eye,
                    view = glm::normalize(way);
    auto spot = scenery.Look(lens.eye, view, lens.near * glm::length(way), shot.layers);
    while (spot && spot->part->material->renderMode == RenderMode::Transparent)
        spot = scenery.Look(lens.eye, view, spot->distance + Scenery::pastVeil, shot.layers);
    if (!spot) return;

    const std::size_t index = IndexOf(at);
    const glm::vec2 shift = NoiseAt(at);
    const float sunshine = SunshineAt(scenery, *spot, 2, shift.x);
    suns[index] = sunshine == 0 ? Sun::Hidden : sunshine == 1 ? Sun::Free : Sun::Unsure;
    if (spot->part->role == LightRole::Outdoors || spot->part->isExact) return;

    const Gatherer gatherer(scenery, *spot, view, shift);
    lights[index] = gatherer.light;
    const float width = spot->distance * (lens.high.y - lens.low.y) / float(size.y);
    cells[index] = {spot->part, spot->position, spot->normal, width, gatherer.mirroredNearness};
}

void LightSheet::MarkShadowEdges() {
    constexpr int reach = 3;
    for (const glm::ivec2 along : {glm::ivec2(1, 0), glm::ivec2(0, 1)}) {
        const std::vector<Sun> before = suns;
        InParallel(std::size_t(size.y), [&](std::size_t y) {
            for (glm::ivec2 at(0, int(y)); at.x < size.x; ++at.x)
                for (int step = -reach; step <= reach; ++step)
                    if (before[IndexOf(glm::clamp(at + along * step, glm::ivec2(0), size - 1))] != before[IndexOf(at)])
                        suns[IndexOf(at)] = Sun::Unsure;
        });
    }
}

void LightSheet::MarkPlain() {
    constexpr glm::ivec2 around[]{{1, 0}, {-1, 0}, {0, 1}, {0, -1}, {0, 2}, {0, -2}};
    InParallel(std::size_t(size.y), [&](std::size_t y) {
        for (glm::ivec2 at(0, int(y)); at.x < size.x; ++at.x) {
            const Cell& cell = cells[IndexOf(at)];
            const auto isAlike = [&](const glm::ivec2& way) {
                const Cell& beside = cells[IndexOf(glm::clamp(at + way, glm::ivec2(0), size - 1))];
                if (!cell.part) return !beside.part;  // the garden
                return Likeness(beside, cell.part, cell.position, cell.normal) > 0.5f;
            };
            arePlain[IndexOf(at)] = std::ranges::all_of(around, isAlike);
        }
    });
}

/// From 0 to 1: whether the cell lies on the same face.
float LightSheet::Likeness(const Cell& cell, const Scenery::Part* part, const glm::vec3& position,
                           const glm::vec3& normal) {
    if (cell.part != part) return 0;
    const glm::vec3 way = cell.position - position;
    const float facing = Square(Square(std::max(glm::dot(cell.normal, normal), 0.0f)));
    const float offPlane = Square(glm::dot(way, normal)) / (0.02f * glm::dot(way, way) + 0.25f * Square(cell.width));
    // Leaves are too small to find enough of their own.
    if (part->coat.isThin) return facing / (1 + 0.1f * offPlane);
    return Square(Square(Square(facing))) / (1 + Square(offPlane));
}

/// Averages five cells by five, so many cells apart.
void LightSheet::Smooth(int step) {
    constexpr float kernel[]{0.5f, 0.9f, 1, 0.9f, 0.5f};
    const std::vector<Light> before = lights;
    std::vector<float> mirroredNearnesses(cells.size());
    InParallel(std::size_t(size.y), [&](std::size_t row) {
        for (glm::ivec2 at(0, int(row)); at.x < size.x; ++at.x) {
            const Cell& cell = cells[IndexOf(at)];
            if (!cell.part) continue;
            Light sum;
            glm::vec2 total(0), nearness(0);
            for (int y = 0; y < 5; ++y)
                for (int x = 0; x < 5; ++x) {
                    const glm::ivec2 beside = at + glm::ivec2(x - 2, y - 2) * step;
                    if (beside.x < 0 || beside.y < 0 || beside.x >= size.x || beside.y >= size.y) continue;
                    const Cell& other = cells[IndexOf(beside)];
                    const float likeness = Likeness(other, cell.part, cell.position, cell.normal);
                    if (likeness < 0.001f) continue;
                    const Light& light = before[IndexOf(beside)];
                    // The first round takes all: only after it is the nearness more than a guess.
                    const glm::vec2 near = glm::max(glm::vec2(before[IndexOf(at)].nearness, cell.mirroredNearness),
                                                    glm::vec2(light.nearness, other.mirroredNearness));
                    const glm::vec3 way = other.position - cell.position;
                    const glm::vec2 apart = near * near * (step == 1 ? 0 : glm::dot(way, way) / Square(smoothedShare));
                    const glm::vec2 weight = likeness * kernel[x] * kernel[y] / (1.0f + apart * apart);
                    sum.arriving += light.arriving * weight.x;
                    sum.from += light.from * weight.x;
                    sum.mirrored += light.mirrored * weight.y;
                    nearness += glm::vec2(light.nearness, other.mirroredNearness) * weight;
                    total += weight;
                }
            lights[IndexOf(at)] = {sum.arriving / total.x, sum.from / total.x, sum.mirrored / total.y,
                                   nearness.x / total.x};
            mirroredNearnesses[IndexOf(at)] = nearness.y / total.y;
        }
    });
    for (std::size_t i = 0; i < cells.size(); ++i) cells[i].mirroredNearness = mirroredNearnesses[i];
}

LightSheet::Light LightSheet::LightAt(const Spot& spot, glm::vec2 place) const {
    const glm::vec2 at = place * glm::vec2(size) - 0.5f;
    const glm::ivec2 low = glm::floor(at);
    for (const auto& [reach, enough] : {std::pair(1, 0.25f), {3, 0.03f}}) {
        Light sum;
        float total = 0;
        for (int y = std::max(low.y + 1 - reach, 0); y <= std::min(low.y + reach, size.y - 1); ++y)
            for (int x = std::max(low.x + 1 - reach, 0); x <= std::min(low.x + reach, size.x - 1); ++x) {
                const glm::vec2 near = 1.0f - glm::abs(at - glm::vec2(x, y)) / float(reach);
                const float weight =
                    near.x * near.y * Likeness(cells[IndexOf({x, y})], spot.part, spot.position, spot.normal);
                sum.Add(lights[IndexOf({x, y})], weight);
                total += weight;
            }
        if (total > enough)
            return Light{sum.arriving / total, sum.from / total, sum.mirrored / total, sum.nearness / total};
    }
    return Gatherer(scenery, spot, glm::normalize(spot.position - shot.lens.eye), NoiseAt(at * 16.0f)).light;
}

}  // namespace engine
