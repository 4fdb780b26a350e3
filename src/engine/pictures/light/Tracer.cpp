#include "engine/pictures/light/Tracer.h"

#include "engine/pictures/light/Parallel.h"
#include "engine/pictures/light/Solid.h"

namespace engine {
namespace {

constexpr float throughThin = 0.55f, throughSheer = 1.15f;  // of the light on both sides together

constexpr float leastInCrevices = 0.22f;  // of the light in the open
constexpr float nearWall = 0.15f;         // metres: a door lies back by half of that
constexpr float besideFurniture = 0.6f;   // of the empty room's light, which much of a piece and its surroundings get
constexpr float usualStepInOpenness = 0.16f;  // between neighbours on a free face

glm::vec2 ShiftFor(std::uint32_t seed) {
    return glm::vec2((seed * 3242174889u + 0x80000000u) >> 8, (seed * 2447445414u) >> 8) / float(1 << 24);
}

bool HaveSameSolids(const Body& a, const Body& b) {
    return std::ranges::equal(a.coats, b.coats, {}, &Coat::isSolid, &Coat::isSolid);
}

bool StopsLight(const Body& body) { return std::ranges::any_of(body.coats, &Coat::isSolid); }

/// Averages each value with its neighbours'. `takes` says by link how much each of its ends takes from the other.
template <class Value>
void Smooth(const Shape& shape, std::vector<Value>& values, const std::vector<glm::vec2>& takes, int rounds) {
    std::vector<Value> sums;
    std::vector<float> weights;
    for (; rounds > 0; --rounds) {
        sums = values;
        weights.assign(values.size(), 1);
        for (std::size_t link = 0; link < shape.links.size(); ++link) {
            const auto [a, b] = shape.links[link];
            sums[a] += values[b] * takes[link].x, weights[a] += takes[link].x;
            sums[b] += values[a] * takes[link].y, weights[b] += takes[link].y;
        }
        for (std::size_t i = 0; i < values.size(); ++i) values[i] = sums[i] / weights[i];
    }
}

/// The light and its direction as two columns, so that they are added and scaled together.
glm::mat2x4 Packed(const PointLight& light) {
    return {glm::vec4(light.arriving, light.openness), glm::vec4(light.from, 0)};
}

/// The back of a cupboard shows when its wall steps aside. What little light it gets has bounced often, and is far too
/// colourful. `light` has the openness as its fourth number.
void LightenCrevice(glm::vec4& light, const Daylight& day, const glm::vec3& position, const glm::vec3& normal) {
    const float closeness = 1 - glm::smoothstep(0.05f, 0.45f, light.w);
    if (closeness == 0) return;
    const float least = Brightness(day.Guess(position, normal).arriving) * leastInCrevices;
    const glm::vec3 plain(std::max(Brightness(light), least));
    light = glm::vec4(glm::mix(glm::vec3(light), plain, closeness * 0.8f), light.w);
}

/// Samples that are not trusted take the light of the trusted ones beside them.
void SpreadToBuried(const Shape& shape, std::vector<glm::mat2x4>& light, std::vector<float> trusted) {
    for (int round = 0; round < 2; ++round) {
        std::vector<float> neighbours(light.size());
        const auto take = [&](std::uint32_t to, std::uint32_t from) {
            if (trusted[to] > 0 || trusted[from] == 0) return;
            ++neighbours[to];
            light[to] += (light[from] - light[to]) / neighbours[to];
        };
        for (const auto& [a, b] : shape.links) take(a, b), take(b, a);
        for (std::size_t i = 0; i < light.size(); ++i) trusted[i] += neighbours[i];
    }
}

}  // namespace

struct Tracer::Lit {
    Body body;
    std::shared_ptr<const Solid> solid, first;  ///< the first one knows its backs, also when it is see-through
    bool isCarried = false;
    std::vector<glm::vec3> positions, normals;  ///< this and the following: by sample
    std::vector<glm::vec3> received;            ///< the sun's included: what rays that hit it are answered from
    std::vector<glm::vec3> sun;
    std::vector<glm::mat2x4> shown;
};

/// What the rays of one sample brought back.
struct Tracer::Found {
    glm::vec3 direct{0}, bounced{0}, sun{0};
    glm::vec3 from{0};  ///< directions, weighted by brightness
    float openness = 0;
    float outside = 0;  ///< the share of its rays that say it is not in the room
    float walled = 0;   ///< and of those that meet the room itself close by

    bool IsOutside() const { return outside > 0.6f; }
    /// It lies in or under something. Its darkness would stain the faces around it.
    bool IsBuried() const { return openness < 0.1f || IsOutside(); }
    /// It is the back of something at a wall, and shows when that steps aside. What light gets there would be blotches
    /// in the colour of that wall.
    bool IsAtWall() const { return walled > 0.7f; }
};

struct Tracer::Hit {
    glm::vec3 brightness;
    float distance;
    bool isRoom, isBackOfRoom;
};

struct Tracer::Job {
    Lit* lit;
    std::vector<float> shares;  ///< by sample: how much of the new light is taken; 0 sends no rays
    std::vector<Found> found = {};
};

Tracer::Tracer() = default;
Tracer::~Tracer() = default;

Tracer::Change Tracer::Set(std::vector<Body> bodies, Daylight newDay) {
    const bool isNewDay = day != newDay;
    day = std::move(newDay);
    Change change{.bodies = {}, .places = {}, .touchesAll = isNewDay};
    auto before = std::exchange(all, {});

    std::vector<Lit*> placed;
    for (Body& body : bodies) {
        const auto known =
            std::ranges::find_if(before, [&](const auto& lit) { return lit && lit->body.id == body.id; });
        const bool isNew = known == before.end();
        Lit& lit = *all.emplace_back(isNew ? std::make_unique<Lit>() : std::move(*known));
        const Body old = std::exchange(lit.body, std::move(body));
        const bool isReshaped = isNew || !HaveSameSolids(old, lit.body);
        if (isReshaped) lit.solid = nullptr;
        const bool hasMoved = old.toWorld != lit.body.toWorld;
        if (isReshaped || isNewDay || hasMoved) {
            if (isNewDay) lit.received.clear();
            placed.push_back(&lit);
            change.bodies.push_back(lit.body.id);
            if (StopsLight(old) && !lit.isCarried) change.places.push_back(old.Bounds());
            lit.isCarried = hasMoved && !isReshaped && !isNewDay && !lit.body.isRoom;
            if (StopsLight(lit.body) && !lit.isCarried) change.places.push_back(lit.body.Bounds());
        }
        change.touchesAll |= old != lit.body && (StopsLight(old) || StopsLight(lit.body));
    }
    InParallel(placed.size(), [&](std::size_t turn) {
        Lit& lit = *placed[turn];
        if (!lit.solid) lit.solid = SolidOf(lit.body);
        if (!lit.first) lit.first = lit.solid;
        Place(lit);
    });
    for (const auto& gone : before) {
        if (!gone || !StopsLight(gone->body)) continue;
        if (!gone->isCarried) change.places.push_back(gone->body.Bounds());
        change.touchesAll = true;
    }
    BuildScenes();
    return change;
}

void Tracer::BuildScenes() {
    const auto sceneOf = [&](bool hasCarried) {
        RayScene built(rtcNewScene(RayDevice()), rtcReleaseScene);
        for (std::size_t id = 0; id < all.size(); ++id) {
            const Lit& lit = *all[id];
            if (lit.isCarried && !hasCarried) continue;
            RTCGeometry instance = rtcNewGeometry(RayDevice(), RTC_GEOMETRY_TYPE_INSTANCE);
            rtcSetGeometryInstancedScene(instance, lit.solid->scene.get());
            rtcSetGeometryTransform(instance, 0, RTC_FORMAT_FLOAT4X4_COLUMN_MAJOR, &lit.body.toWorld[0][0]);
            Attach(built.get(), instance, id);
        }
        rtcCommitScene(built.get());
        return built;
    };
    scene = sceneOf(true);
    standing = CarriesAny() ? sceneOf(false) : scene;
}

bool Tracer::CarriesAny() const {
    return std::ranges::any_of(all, [](const auto& lit) { return lit->isCarried; });
}

Tracer::Change Tracer::PutDown() {
    Change change{.bodies = {}, .places = {}, .touchesAll = true};
    for (const auto& lit : all)
        if (std::exchange(lit->isCarried, false) && StopsLight(lit->body)) change.places.push_back(lit->body.Bounds());
    standing = scene;
    return change;
}

/// How much of its light a point near the changed places gets anew.
float Tracer::Change::ShareAt(const glm::vec3& point) const {
    float share = 0;
    for (const Extent& place : places)
        share = std::max(share, std::min(1.0f, 2 - 2 * place.DistanceTo(point) / reachOfShade));
    return share;
}

std::vector<std::uint64_t> Tracer::Lighten(const Change& change) {
    std::vector<std::uint64_t> lighter;
    for (const auto& lit : all) {
        if (lit->isCarried || (!day.stored && !day.isOpenAir)) continue;
        bool isLighter = false;
        for (std::size_t i = 0; i < lit->shown.size(); ++i) {
            const float share = change.ShareAt(lit->positions[i]);
            if (share == 0) continue;
            const glm::mat2x4 open = Packed(day.Guess(lit->positions[i], lit->normals[i])) * besideFurniture;
            if (Brightness(lit->shown[i][0]) >= Brightness(open[0])) continue;
            lit->shown[i] += (open - lit->shown[i]) * share;
            isLighter = true;
        }
        if (isLighter) lighter.push_back(lit->body.id);
    }
    return lighter;
}

void Tracer::Place(Lit& lit) const {
    const auto& samples = lit.body.shape->samples;
    const glm::mat3 forNormals = glm::transpose(glm::inverse(glm::mat3(lit.body.toWorld)));
    lit.positions.resize(samples.size());
    lit.normals.resize(samples.size());
    lit.sun.resize(samples.size());
    for (std::size_t i = 0; i < samples.size(); ++i) {
        lit.positions[i] = lit.body.toWorld * glm::vec4(samples[i].position, 1);
        lit.normals[i] = glm::normalize(forNormals * samples[i].normal) * (lit.first->areTurned[i] ? -1.0f : 1.0f);
    }
    if (!lit.received.empty()) return;
    lit.shown.clear();
    for (std::size_t i = 0; i < samples.size(); ++i) {
        const bool canGuess = day.stored || day.isOpenAir;
        const PointLight guess = canGuess ? day.Guess(lit.positions[i], lit.normals[i]) : PointLight();
        lit.received.push_back(guess.arriving * (lit.body.isRoom ? 1 : besideFurniture));
        lit.shown.push_back(Packed(guess));
    }
}

std::vector<std::uint64_t> Tracer::Mend(const Change& change, RayCount rays) {
    std::vector<Job> jobs;
    std::vector<std::uint64_t> mended;
    for (const auto& lit : all) {
        const bool isChanged = std::ranges::count(change.bodies, lit->body.id) > 0;
        Job job{lit.get(), std::vector<float>(lit->positions.size(), isChanged ? 1 : 0)};
        const Extent bounds = lit->body.Bounds();
        // Other furniture waits for the next whole pass: shade shows on floor and walls, and on what lies flat on them.
        const bool showsShade = lit->body.isRoom || bounds.high.y - bounds.low.y < 0.05f;
        for (std::size_t i = 0; i < job.shares.size() && showsShade && !isChanged; ++i)
            job.shares[i] = change.ShareAt(lit->positions[i]);
        if (std::ranges::all_of(job.shares, [](float share) { return share == 0; })) continue;
        mended.push_back(lit->body.id);
        jobs.push_back(std::move(job));
    }
    Run(jobs, rays, true, {});
    return mended;
}

bool Tracer::Bounce(RayCount rays, const Stop& stop) {
    std::vector<Job> jobs;
    for (const auto& lit : all)
        if (StopsLight(lit->body)) jobs.push_back({lit.get(), std::vector<float>(lit->positions.size(), 1)});
    return Run(jobs, rays, false, stop);
}

bool Tracer::Gather(RayCount rays, const Stop& stop) {
    std::vector<Job> jobs;
    for (const auto& lit : all) jobs.push_back({lit.get(), std::vector<float>(lit->positions.size(), 1)});
    return Run(jobs, rays, true, stop);
}

bool Tracer::Run(std::vector<Job>& jobs, RayCount rays, bool isShown, const Stop& stop) {
    constexpr std::size_t batch = 128;
    std::vector<std::pair<Job*, std::size_t>> batches;
    for (Job& job : jobs) {
        job.found.resize(job.shares.size());
        for (std::size_t first = 0; first < job.shares.size(); first += batch) batches.emplace_back(&job, first);
    }
    std::atomic<bool> isStopped = false;
    InParallel(batches.size(), [&](std::size_t turn) {
        if (stop && stop()) isStopped = true;
        if (isStopped) return;
        const auto [job, first] = batches[turn];
        const Lit& lit = *job->lit;
        RTCScene among = (lit.isCarried ? scene : standing).get();
        // Faces of furniture are small and many: their noise hardly shows.
        const RayCount own = lit.body.isRoom ? rays : RayCount{(rays.toOpening + 1) / 2, (rays.around * 2 + 2) / 3};
        for (std::size_t i = first; i < std::min(first + batch, job->shares.size()); ++i) {
            if (job->shares[i] == 0) continue;
            const Coat& coat = lit.body.coats[lit.body.shape->samples[i].slot];
            job->found[i] = Trace(among, lit.positions[i], lit.normals[i], coat, own, std::uint32_t(i));
        }
    });
    if (isStopped) return false;
    InParallel(jobs.size(), [&](std::size_t job) { TakeOver(jobs[job], rays, isShown); });
    return true;
}

void Tracer::TakeOver(Job& job, RayCount rays, bool isShown) const {
    Lit& lit = *job.lit;
    std::vector<float> trusted(job.found.size());
    for (std::size_t i = 0; i < job.found.size(); ++i) {
        if (job.shares[i] == 0) continue;
        const Found& found = job.found[i];
        lit.received[i] = found.direct + found.bounced + found.sun;
        lit.sun[i] = found.sun;
        trusted[i] = !found.IsBuried();
    }
    if (!isShown) return;

    std::vector<glm::mat2x4> light = Smoothed(job, trusted, rays);
    const glm::vec3 plain = 1.0f / day.WhiteBalance();
    for (std::size_t i = 0; i < light.size(); ++i) {
        if (job.shares[i] == 0) continue;
        const Found& found = job.found[i];
        if (!lit.body.isRoom && found.IsAtWall()) {
            const PointLight inFront = day.Guess(lit.positions[i], -lit.normals[i]);
            light[i] = Packed({.arriving = plain * Brightness(inFront.arriving) * besideFurniture});
            trusted[i] = 1;
        } else if (found.IsOutside() || (lit.body.isRoom && trusted[i] == 0)) {
            // A floor is then lit at once when a rug is pulled away, and a piece outside the room is not black.
            light[i] = Packed(day.Guess(lit.positions[i], lit.normals[i]));
        } else if (!lit.body.isRoom && day.stored) {
            LightenCrevice(light[i][0], day, lit.positions[i], lit.normals[i]);
        }
    }
    SpreadToBuried(*lit.body.shape, light, std::move(trusted));
    for (std::size_t i = 0; i < light.size(); ++i) lit.shown[i] += (light[i] - lit.shown[i]) * job.shares[i];
}

std::vector<glm::mat2x4> Tracer::Smoothed(const Job& job, const std::vector<float>& trusted, RayCount rays) {
    const Shape& shape = *job.lit->body.shape;
    std::vector<glm::mat2x4> light;
    std::vector<glm::vec3> direct;
    for (const Found& found : job.found) {
        const glm::vec3 from = found.from / std::max(Brightness(found.direct + found.bounced), 1e-5f);
        light.push_back(Packed({.arriving = found.bounced, .openness = found.openness, .from = from}));
        direct.push_back(found.direct);
    }
    // Where a wall passes behind a cupboard its openness drops: the darkness there must not creep out.
    std::vector<glm::vec2> takes;
    for (const auto& [a, b] : shape.links) {
        const float step = (job.found[a].openness - job.found[b].openness) / usualStepInOpenness;
        const float little = 1 / (1 + step * step * step * step);
        takes.push_back((step > 0 ? glm::vec2(little, 1) : glm::vec2(1, little)) * trusted[a] * trusted[b]);
    }
    Smooth(shape, light, takes, rays.around < 64 ? 7 : rays.around < 256 ? 5 : 3);
    Smooth(shape, direct, takes, rays.toOpening < 32 ? 3 : 1);
    for (std::size_t i = 0; i < light.size(); ++i) light[i][0] += glm::vec4(direct[i], 0);
    return light;
}

Tracer::Found Tracer::Trace(RTCScene among, const glm::vec3& position, const glm::vec3& normal, const Coat& coat,
                            RayCount rays, std::uint32_t seed) const {
    const glm::vec2 shift = ShiftFor(seed);
    const int sides = coat.isThin ? 2 : 1;
    Found found;
    for (int side = 0; side < sides; ++side) {
        const glm::vec3 facing = side == 0 ? normal : -normal, origin = position + facing * lift;
        AddFromOpenings(among, found, origin, facing, (rays.toOpening + sides - 1) / sides, shift);
        AddFromAround(among, found, origin, facing, (rays.around + sides * sides - 1) / (sides * sides), shift);
        const float towardsSun = glm::dot(facing, day.toSun);
        if (towardsSun > 0 && day.sun.x > 0 && !IsBlocked(among, origin, day.toSun, farAway))
            found.sun += day.sun * towardsSun;
    }
    if (coat.isThin) {
        for (glm::vec3* light : {&found.direct, &found.bounced, &found.sun})
            *light *= coat.isSolid ? throughThin : throughSheer;
        found.from = glm::vec3(0);
        found.openness /= 2;
        found.outside /= 2;
        found.walled /= 2;
    }
    return found;
}

void Tracer::AddFromOpenings(RTCScene among, Found& found, const glm::vec3& origin, const glm::vec3& normal, int rays,
                             const glm::vec2& shift) const {
    for (const Daylight::Opening& opening : day.openings)
        for (int i = 0; i < rays; ++i) {
            const auto beam = day.BeamOf(opening, Spread(i, rays, shift), rays, origin, normal);
            if (!beam || IsBlocked(among, origin, beam->direction, beam->distance - lift)) continue;
            found.direct += beam->light;
            found.from += beam->direction * Brightness(beam->light);
        }
}

void Tracer::AddFromAround(RTCScene among, Found& found, const glm::vec3& origin, const glm::vec3& normal, int rays,
                           const glm::vec2& shift) const {
    const Dome dome(normal);
    const float share = 1 / float(rays);
    for (int i = 0; i < rays; ++i) {
        const glm::vec3 direction = dome.At(Spread(i, rays, shift));
        const auto hit = Cast(among, origin, direction);
        glm::vec3 seen(0);
        if (hit) {
            seen = hit->brightness;
            found.outside += hit->isBackOfRoom ? share : 0;
        } else if (day.isOpenAir) {
            seen = day.Outside(direction);
        } else if (std::ranges::none_of(
                       day.openings, [&](const auto& opening) { return bool(opening.Crossing(origin, direction)); })) {
            found.outside += share;
        }
        if (hit && hit->isRoom && hit->distance < nearWall) found.walled += share;
        found.openness += (hit ? std::min(hit->distance * 2, 1.0f) : 1) * share;
        found.bounced += seen * (pi * share);
        found.from += direction * (Brightness(seen) * pi * share);
    }
}

std::optional<Tracer::Hit> Tracer::Cast(RTCScene among, const glm::vec3& origin, const glm::vec3& direction) const {
    RTCRayHit query{RayOf(origin, direction, farAway), {}};
    RTCHit& hit = query.hit;
    hit.geomID = hit.instID[0] = RTC_INVALID_GEOMETRY_ID;
    RayContext context;
    Intersect(among, context, query);
    if (hit.geomID == RTC_INVALID_GEOMETRY_ID) return {};

    const Lit& lit = *all[hit.instID[0]];
    const Shape& shape = *lit.body.shape;
    const std::uint32_t nearestCorner = hit.u > 0.5f ? 1 : hit.v > 0.5f ? 2 : 0;
    const std::uint32_t sample =
        shape.sampleOf[shape.indices[shape.slots[hit.geomID].fine.first + hit.primID * 3 + nearestCorner]];
    if (lit.body.isRoom && glm::dot(lit.normals[sample], direction) > 0)
        return Hit{glm::vec3(0), query.ray.tfar, true, true};
    const Coat& coat = lit.body.coats[hit.geomID];
    return Hit{lit.received[sample] * coat.color / pi + coat.glow, query.ray.tfar, lit.body.isRoom, false};
}

const Tracer::Lit& Tracer::LitOf(std::uint64_t body) const {
    return **std::ranges::find(all, body, [](const auto& candidate) { return candidate->body.id; });
}

std::vector<glm::vec3> Tracer::SunOn(std::uint64_t body) const {
    const Lit& lit = LitOf(body);
    std::vector<glm::vec3> sun;
    for (const std::uint32_t sample : lit.body.shape->sampleOf) sun.push_back(lit.sun[sample]);
    return sun;
}

std::vector<PointLight> Tracer::LightOf(std::uint64_t body) const {
    const Lit& lit = LitOf(body);
    std::vector<PointLight> light;
    light.reserve(lit.body.shape->sampleOf.size());
    for (const std::uint32_t sample : lit.body.shape->sampleOf)
        light.push_back(
            {.arriving = lit.shown[sample][0], .openness = lit.shown[sample][0].w, .from = lit.shown[sample][1]});
    return light;
}

std::optional<glm::vec3> Tracer::Arriving(const glm::vec3& position, const glm::vec3& normal, RayCount rays,
                                          std::uint32_t seed) const {
    const Found found = Trace(scene.get(), position, normal, {}, rays, seed);
    if (found.IsOutside()) return {};
    return found.direct + found.bounced;
}

glm::vec3 Tracer::Seen(const glm::vec3& origin, const glm::vec3& direction) const {
    const auto hit = Cast(scene.get(), origin, direction);
    return hit ? hit->brightness : day.SeenOutside(origin, direction);
}

}  // namespace engine
