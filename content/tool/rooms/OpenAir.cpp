#include "content/tool/rooms/OpenAir.h"

#include "engine/pictures/light/Parallel.h"
#include "engine/pictures/light/Rays.h"

#include <glm/gtc/noise.hpp>
#include <glm/gtc/type_ptr.hpp>

namespace content {

using engine::Dome, engine::Picture, engine::pi, engine::RayDevice;
using glm::vec2, glm::vec3;
using Pattern = Plant::Stuff::Pattern;

namespace {

constexpr float horizon = 400;              // metres: as far as rays go
constexpr float sunRadius = 0.025f;         // radians: thin clouds widen it
constexpr vec3 sunlight(6.6f, 5.9f, 4.9f);  // on what faces it
constexpr float hazeDistance = 150;         // metres at which things are half lost in it
constexpr int bounces = 2;
constexpr float deepShade = 0.3f;   // the light where no further rays are sent
constexpr float brightestRay = 12;  // single ones beyond it would only sparkle

/// Soft noise of several sizes, about from -1 to 1.
float Cloudy(const vec2& at) {
    return glm::perlin(at) + 0.5f * glm::perlin(at * 2.1f + 7.3f) + 0.25f * glm::perlin(at * 4.3f + 1.7f);
}

float Hash(const vec2& cell) { return glm::fract(std::sin(glm::dot(cell, vec2(12.9898f, 78.233f))) * 43758.547f); }

/// Slabs with joints between them, in rows that are staggered.
float PavingAt(const vec2& at) {
    constexpr vec2 slab(0.8f, 0.4f);
    const float row = std::floor(at.y / slab.y);
    const vec2 place(at.x / slab.x + (int(row) & 1 ? 0.5f : 0), at.y / slab.y), cell = glm::floor(place);
    const vec2 toJoint = (0.5f - glm::abs(glm::fract(place) - 0.5f)) * slab;
    const float joint = glm::smoothstep(0.002f, 0.006f, std::min(toJoint.x, toJoint.y));
    return (0.88f + 0.2f * Hash(cell) + 0.07f * Cloudy(at * 6.0f) + 0.05f * Cloudy(at * 40.0f)) *
           glm::mix(0.45f, 1.0f, joint);
}

/// Of what a stuff throws back, for its pattern and its place in the world.
float ShadeOf(Pattern pattern, const vec2& uv, const vec3& at) {
    switch (pattern) {
        case Pattern::Leaf: {
            const float across = std::abs(uv.x), rib = 1 - glm::smoothstep(0.03f, 0.11f, across);
            const float veins = std::pow(std::abs(std::sin((uv.y * 9 - across * 1.6f) * pi)), 12.0f);
            return 0.92f + 0.55f * rib * (1 - uv.y) + 0.14f * veins;
        }
        case Pattern::Turf:
            return 1 + 0.22f * Cloudy(vec2(at.x, at.z) * 0.45f) + 0.10f * Cloudy(vec2(at.x, at.z) * 2.3f);
        case Pattern::Bark:
            return 0.85f + 0.45f * glm::perlin(vec2(uv.x * 40, uv.y * 9)) +
                   0.3f * glm::perlin(vec2(uv.x * 12, uv.y * 30));
        case Pattern::Soil: return 0.9f + 0.5f * Cloudy(vec2(at.x, at.z) * 18.0f);
        case Pattern::Paving: return PavingAt({at.x, at.z});
        case Pattern::Plain: break;
    }
    return 1;
}

/// As film sees it, in sRGB: soft in the light, and the brighter, the paler.
vec3 Develop(vec3 light, float exposure) {
    light *= exposure;
    light = glm::mix(light, vec3(glm::dot(light, vec3(0.3f, 0.6f, 0.1f))), 0.04f);
    const vec3 film = 1.04f * (1.0f - glm::exp(-light * (1.0f + 0.35f * light) / (1.0f + 0.25f * light)));
    return glm::pow(glm::clamp(film, 0.0f, 1.0f), vec3(1 / 2.2f));
}

}  // namespace

/// How a picture is taken and developed.
struct OpenAir::Film {
    float exposure;
    float blur;          ///< pixels: the radius of what a point becomes
    bool isOfBuildings;  ///< with smooth walls, on which noise would show
};

struct OpenAir::Spot {
    float distance;
    vec3 position, face, normal;  ///< both turned towards where the ray came from
    vec3 colour, through;
    float gloss, mirror;

    bool IsWall() const { return gloss == 0 && mirror == 0 && through == vec3(0); }
};

/// What the rays of one pixel have found.
struct OpenAir::Pixel {
    vec3 light;
    vec3 colour{1}, face{0};  ///< of a wall or of paving; the face is 0 where the pixel shows anything else

    vec3 Arriving() const { return light / colour; }
};

/// Evens out what few rays leave uneven on walls and paving. Their patterns stay, and so do the edges of shadows.
void OpenAir::Calm(std::vector<Pixel>& pixels, int wide) {
    constexpr struct {
        int reach;       // pixels
        float likeness;  // of the light on neighbours
    } rounds[]{{1, 1}, {3, 0.25f}, {5, 0.1f}};
    const int high = int(pixels.size()) / wide;
    for (const auto& [reach, likeness] : rounds) {
        const std::vector<Pixel> before = pixels;
        engine::InParallel(std::size_t(high), [&](std::size_t row) {
            for (int column = 0; column < wide; ++column) {
                const std::size_t here = row * std::size_t(wide) + std::size_t(column);
                const Pixel& own = before[here];
                if (own.face == vec3(0)) continue;
                const float usual = own.Arriving().y * likeness;
                vec3 sum(0);
                float total = 0;
                for (int y = std::max(int(row) - reach, 0); y <= std::min(int(row) + reach, high - 1); ++y)
                    for (int x = std::max(column - reach, 0); x <= std::min(column + reach, wide - 1); ++x) {
                        const Pixel& other = before[std::size_t(y) * std::size_t(wide) + std::size_t(x)];
                        if (glm::dot(other.face, own.face) < 0.99f) continue;
                        const float apart = (other.Arriving().y - own.Arriving().y) / usual;
                        const float weight = std::exp(-apart * apart);
                        sum += other.Arriving() * weight, total += weight;
                    }
                pixels[here].light = sum / total * own.colour;
            }
        });
    }
}

Picture OpenAir::Taken(int width, int height, const Film& film, const std::function<Pixel(int, int)>& pixelAt) {
    constexpr int margin = 2, tile = 32;
    const int wide = width + 2 * margin, high = height + 2 * margin;
    std::vector<Pixel> pixels(std::size_t(wide) * std::size_t(high));
    const int columns = (wide + tile - 1) / tile, rows = (high + tile - 1) / tile;
    engine::InParallel(std::size_t(columns) * std::size_t(rows), [&](std::size_t index) {
        const int left = int(index) % columns * tile, top = int(index) / columns * tile;
        for (int y = top; y < std::min(top + tile, high); ++y)
            for (int x = left; x < std::min(left + tile, wide); ++x)
                pixels[std::size_t(y) * std::size_t(wide) + std::size_t(x)] = pixelAt(x - margin, y - margin);
    });
    if (film.isOfBuildings) Calm(pixels, wide);

    Picture picture(width, height);
    engine::InParallel(std::size_t(height), [&](std::size_t y) {
        for (int x = 0; x < width; ++x) {
            vec3 sum(0);
            float total = 0;
            for (int down = -margin; down <= margin; ++down)
                for (int across = -margin; across <= margin; ++across) {
                    const float weight =
                        glm::clamp(film.blur + 0.5f - std::hypot(float(across), float(down)), 0.0f, 1.0f);
                    sum +=
                        pixels[(y + std::size_t(margin + down)) * std::size_t(wide) + std::size_t(x + margin + across)]
                            .light *
                        weight;
                    total += weight;
                }
            const vec3 shown = Develop(sum / total, film.exposure);
            for (int i = 0; i < 3; ++i)
                picture.Rgba()[(y * std::size_t(width) + std::size_t(x)) * 4 + std::size_t(i)] =
                    std::uint8_t(shown[i] * 255 + 0.5f);
            picture.Rgba()[(y * std::size_t(width) + std::size_t(x)) * 4 + 3] = 255;
        }
    });
    return picture;
}

OpenAir::OpenAir(const vec3& toSun, const Sky& sky)
    : toSun(glm::normalize(toSun)), sky(sky), scene(rtcNewScene(RayDevice()), rtcReleaseScene) {}

std::size_t OpenAir::Add(Plant plant) {
    plants.push_back(std::move(plant));
    const auto& shape = shapes.emplace_back(rtcNewScene(RayDevice()), rtcReleaseScene);
    rtcSetSceneBuildQuality(shape.get(), RTC_BUILD_QUALITY_HIGH);
    for (std::size_t i = 0; i < plants.back().parts.size(); ++i) {
        const auto& [stuff, vertices, triangles] = plants.back().parts[i];
        RTCGeometry geometry = rtcNewGeometry(RayDevice(), RTC_GEOMETRY_TYPE_TRIANGLE);
        rtcSetSharedGeometryBuffer(geometry, RTC_BUFFER_TYPE_VERTEX, 0, RTC_FORMAT_FLOAT3, vertices.data(), 0,
                                   sizeof(Plant::Vertex), vertices.size());
        rtcSetSharedGeometryBuffer(geometry, RTC_BUFFER_TYPE_INDEX, 0, RTC_FORMAT_UINT3, triangles.data(), 0,
                                   sizeof(Plant::Triangle), triangles.size());
        engine::Attach(shape.get(), geometry, i);
    }
    rtcCommitScene(shape.get());
    return plants.size() - 1;
}

void OpenAir::Place(std::size_t plant, const glm::mat4& at, float tone) {
    RTCGeometry geometry = rtcNewGeometry(RayDevice(), RTC_GEOMETRY_TYPE_INSTANCE);
    rtcSetGeometryInstancedScene(geometry, shapes.at(plant).get());
    rtcSetGeometryTransform(geometry, 0, RTC_FORMAT_FLOAT4X4_COLUMN_MAJOR, glm::value_ptr(at));
    engine::Attach(scene.get(), geometry, placed.size());
    placed.push_back({plant, glm::transpose(glm::inverse(glm::mat3(at))), tone});
}

bool OpenAir::Meet(const vec3& origin, const vec3& direction, Spot& spot) const {
    engine::RayContext context;
    RTCRayHit query{engine::RayOf(origin, direction, horizon), {}};
    query.hit.geomID = query.hit.instID[0] = RTC_INVALID_GEOMETRY_ID;
    engine::Intersect(scene.get(), context, query);
    const RTCHit& hit = query.hit;
    if (hit.geomID == RTC_INVALID_GEOMETRY_ID) return false;

    const Placed& own = placed[hit.instID[0]];
    const auto& [stuff, vertices, triangles] = plants[own.plant].parts[hit.geomID];
    const auto [a, b, c] = triangles[hit.primID];
    const auto mean = [&](auto Plant::Vertex::* member) {
        return vertices[a].*member * (1 - hit.u - hit.v) + vertices[b].*member * hit.u + vertices[c].*member * hit.v;
    };
    spot.distance = query.ray.tfar;
    spot.position = origin + direction * spot.distance;
    spot.face = glm::normalize(own.turn * vec3(hit.Ng_x, hit.Ng_y, hit.Ng_z));
    spot.normal = glm::normalize(own.turn * mean(&Plant::Vertex::normal));
    if (glm::dot(spot.face, direction) > 0) spot.face = -spot.face;
    if (glm::dot(spot.normal, spot.face) < 0) spot.normal = -spot.normal;
    const float shade = own.tone * ShadeOf(stuff.pattern, mean(&Plant::Vertex::uv), spot.position);
    spot.colour = glm::clamp(glm::mix(stuff.colour, stuff.young, mean(&Plant::Vertex::age)) * shade, 0.0f, 0.9f);
    spot.through = stuff.through * shade;
    spot.gloss = stuff.gloss, spot.mirror = stuff.mirror;
    if (stuff.picture) {
        constexpr float pixelAngle = 0.0007f;
        const vec2 uv = mean(&Plant::Vertex::uv);
        const vec3 texel = stuff.picture->At({uv.x, 1 - uv.y}, spot.distance * pixelAngle * stuff.picturesAMetre);
        spot.colour *= glm::pow(texel, vec3(2.2f));
    }
    return true;
}

bool OpenAir::IsClear(const vec3& origin, const vec3& direction) const {
    engine::RayContext context;
    RTCRay ray = engine::RayOf(origin, direction, horizon);
    engine::Occlude(scene.get(), context, ray);
    return ray.tfar >= 0;
}

vec3 OpenAir::SkyAt(const vec3& direction) const {
    const float high = std::max(direction.y, 0.0f);
    const vec3 clear = glm::mix(sky.haze, sky.zenith, std::pow(high, 0.55f));
    const vec2 place = vec2(direction.x, direction.z) / (high + 0.12f);
    const float cloud = glm::smoothstep(-0.25f, 0.95f, Cloudy(place * vec2(0.7f, 1.1f) + 3.1f));
    const float nearSun = std::max(glm::dot(direction, toSun), 0.0f);
    return glm::mix(clear, vec3(1.22f, 1.2f, 1.18f), cloud * sky.clouds) + sunlight * (0.1f * std::pow(nearSun, 24.0f));
}

vec3 OpenAir::Seen(vec3 origin, vec3 direction, Dice& dice, Spot& first) const {
    vec3 seen(0), share(1);
    float clearness = 1;
    for (int bounce = 0;; ++bounce) {
        Spot spot;
        if (!Meet(origin, direction, spot)) {
            seen += share * SkyAt(direction);
            break;
        }
        if (bounce == bounces) {
            seen += share * spot.colour * deepShade;
            break;
        }
        if (bounce == 0) {
            clearness = std::exp(-std::pow(spot.distance / hazeDistance, 2.0f) * 0.7f);
            first = spot;
        }
        const float lift = 0.0005f + spot.distance * 2e-6f, facing = std::max(-glm::dot(spot.normal, direction), 0.0f);
        const float grazing = std::pow(1 - facing, 5.0f);
        const float mirrored =
            spot.mirror > 0 ? glm::mix(spot.mirror, 1.0f, grazing) : spot.gloss * (0.04f + 0.35f * grazing);

        const vec3 way = Dome(toSun).At({dice.Roll() * sunRadius * sunRadius, dice.Roll()});
        const float towardsSun = glm::dot(spot.normal, way);
        const bool isBehind = towardsSun < 0;
        const vec3 returned = isBehind ? spot.through : spot.colour;
        if (returned.y > 0 && IsClear(spot.position + spot.face * (isBehind ? -lift : lift), way)) {
            seen += share * sunlight * returned * (std::abs(towardsSun) / pi);
            const float glint = std::max(glm::dot(glm::normalize(way - direction), spot.normal), 0.0f);
            if (!isBehind) seen += share * sunlight * (spot.gloss * 0.12f * std::pow(glint, 40.0f) * towardsSun);
        }

        if (spot.mirror > 0 && bounce == 0) {  // both ways, as a toss would leave the pane uneven
            Spot beyond;
            const vec3 back = glm::reflect(direction, spot.normal);
            seen += share * mirrored * Seen(spot.position + spot.face * lift, back, dice, beyond);
            share *= 1 - mirrored;
        } else if (dice.Roll() < mirrored) {
            direction = glm::normalize(glm::reflect(direction, spot.normal) + dice.Around() * 0.2f);
            if (glm::dot(direction, spot.face) < 0) direction = glm::reflect(direction, spot.face);
            origin = spot.position + spot.face * lift;
            continue;
        }
        const float onwards = spot.through.y / (spot.through.y + spot.colour.y + 1e-6f);
        const bool goesOn = dice.Roll() < onwards;
        share *= goesOn ? spot.through / onwards : spot.colour / (1 - onwards);
        direction = Dome(goesOn ? -spot.normal : spot.normal).At({dice.Roll(), dice.Roll()});
        origin = spot.position + spot.face * (goesOn ? -lift : lift);
        if (const float worth = std::max(share.x, share.y) * 4; worth < 1) {
            if (dice.Roll() > worth) break;
            share /= worth;
        }
    }
    return glm::mix(sky.haze * 0.9f, glm::min(seen, brightestRay), clearness);
}

/// The mean of what the pixel's rays see. Where they agree, as on paving or in the sky, a few will do.
OpenAir::Pixel OpenAir::PixelOf(int fewest, int most, Dice dice, const std::function<Ray(const vec2&)>& aim) const {
    constexpr float agreement = 0.12f, dark = 0.1f;  // in the shade a lucky ray may bring most of the light
    vec3 sum(0), colour(0), face(0);
    vec2 within(dice.Roll(), dice.Roll());
    float squares = 0;
    for (int count = 1;; ++count) {
        within = glm::fract(within + vec2(0.7548777f, 0.5698403f));  // all over the pixel, or outlines would fray
        const Ray ray = aim(within);
        Spot first{};
        const vec3 seen = Seen(ray.origin, ray.direction, dice, first);
        sum += seen, squares += seen.y * seen.y;
        if (first.IsWall()) colour += glm::max(first.colour, 0.001f), face += first.normal;
        const float mean = sum.y / float(count), variance = squares / float(count) - mean * mean;
        if (count >= most || (count >= fewest && mean > dark && variance < agreement * agreement * mean * mean))
            return glm::length(face) > 0.99f * float(count)
                       ? Pixel{sum / float(count), colour / float(count), glm::normalize(face)}
                       : Pixel{sum / float(count)};
    }
}

Picture OpenAir::Photograph(const View& view, int from, int to) const {
    constexpr Film fromIndoors{2.65f, 1.4f, false};  // a garden dazzles a little
    rtcCommitScene(scene.get());
    const float step = 2 * pi / float(view.width);
    const int height = engine::RoundToInt((view.high - view.low) / step);
    return Taken(to - from, height, fromIndoors, [&](int x, int row) {
        const int column = (x + from + view.width) % view.width;
        return PixelOf(4, view.samples, Dice(std::uint32_t(row * view.width + column)), [&](const vec2& within) {
            const float around = (float(column) + within.x) * step - pi;
            const float sine = glm::clamp(view.high - (float(row) + within.y) * step, -1.0f, 1.0f);
            const float flat = std::sqrt(1 - sine * sine);
            return Ray{view.eye, {std::sin(around) * flat, sine, std::cos(around) * flat}};
        });
    });
}

Picture OpenAir::Photograph(const Shot& shot) const {
    constexpr Film fromTheStreet{1.7f, 0.6f, true};
    rtcCommitScene(scene.get());
    const vec3 ahead = glm::normalize(vec3(shot.to.x - shot.eye.x, 0, shot.to.z - shot.eye.z)), up(0, 1, 0),
               right = glm::cross(up, ahead);
    const float step = 2 * std::tan(glm::radians(shot.fieldOfView) / 2) / float(shot.height);
    return Taken(shot.width, shot.height, fromTheStreet, [&](int column, int row) {
        return PixelOf(shot.samples / 4, shot.samples, Dice(std::uint32_t(row * shot.width + column)),
                       [&](const vec2& within) {
                           const float across = (float(column) + within.x - float(shot.width) / 2) * step;
                           const float high = (float(shot.height) * (0.5f + shot.shift) - float(row) - within.y) * step;
                           return Ray{shot.eye, glm::normalize(ahead + right * across + up * high)};
                       });
    });
}

}  // namespace content
