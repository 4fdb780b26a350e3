/// Surfaces look here as gpu/materials/surface.mat.in makes them look: change the two together.
#include "engine/pictures/traced/TracedPicture.h"

#include "engine/pictures/light/Parallel.h"
#include "engine/pictures/light/Rays.h"
#include "engine/pictures/traced/LightSheet.h"

namespace engine {
namespace {

using glm::vec2, glm::vec3;
using Spot = Scenery::Spot;

constexpr int mostCells = 2'200'000, raysToSun = 12, mostVeils = 12, mostMirrorings = 2;
constexpr float smoothestMirror = 0.87f;  // above it each pixel has a ray of its own
constexpr float edgeContrast = 0.045f;    // between neighbours, above which a pixel gets more rays
constexpr float brightIndoors = 3.8f;     // light times exposure; what is beyond it is held back
constexpr float weaveHeldBack = 1.8f;     // the film is flat there, so a weave needs more contrast to be seen as before

// Metres. The film is flat in its bright half, where the true shade at a table's foot would hardly show.
constexpr float contactShade = 0.05f, inTheOpen = 1.06f;

constexpr float brightestSheen = 0.4f;
constexpr float shadeInFolds = 0.55f;  // of a veil, where it turns away
constexpr float glowAtRim = 0.45f;     // of a lampshade, which is brightest in front of its bulb
constexpr float darkestClearGlass = 0.3f, milkInGlass = 0.3f;

vec3 PatternOf(const vec3& srgb) { return srgb * srgb * (0.77f + 0.23f * srgb); }

vec3 Develop(vec3 light, bool isGraded) {
    constexpr glm::mat3 toFilm(0.59719f, 0.07600f, 0.02840f, 0.35458f, 0.90834f, 0.13383f, 0.04823f, 0.01566f,
                               0.83777f);
    constexpr glm::mat3 fromFilm(1.60475f, -0.10208f, -0.00327f, -0.53108f, 1.10813f, -0.07276f, -0.07367f, -0.00605f,
                                 1.07602f);
    light = glm::max(light, 1e-5f);
    if (isGraded) {
        vec3 film = toFilm * (light * vec3(0.95f, 1, 1.07f));
        film *= glm::sqrt(glm::sqrt(glm::sqrt(glm::max(film / 0.18f, 1.0f) * 0.25f + film / 0.18f * 0.75f)));
        film += 0.003f;
        light = fromFilm *
                ((film * (film + 0.0245786f) - 0.000090537f) / (film * (0.983729f * film + 0.432951f) + 0.238081f));
    } else {
        const vec3 above = glm::max(light - 0.6f, 0.0f);
        light = glm::min(light, 0.6f) + above / (1.0f + above * 2.4f);
    }
    return glm::pow(glm::clamp(light, 0.0f, 1.0f), vec3(1 / 2.2f));
}

/// The share of its surroundings that a surface mirrors.
vec3 MirrorShare(const vec3& headOn, float roughness, float facing) {
    const glm::vec4 r = glm::vec4(-1, -0.0275f, -0.572f, 0.022f) * roughness + glm::vec4(1, 0.0425f, 1.04f, -0.04f);
    const float grazing = 1.04f * (std::min(r.x * r.x, std::exp2(-9.28f * facing)) * r.x + r.y);
    return glm::max(headOn * (r.z - grazing) + r.w + grazing, 0.0f);
}

float Glint(const vec3& normal, const vec3& toEye, const vec3& toSun, float roughness) {
    const vec3 halfway = glm::normalize(toEye + toSun);
    const float width = roughness * roughness * roughness * roughness, along = glm::dot(normal, halfway),
                grazing = glm::dot(toEye, halfway), spread = along * along * (width - 1) + 1;
    return width / (4 * pi * spread * spread * std::max(grazing * grazing, 0.1f) * (roughness + 0.5f));
}

/// Of the sun behind a thin thing: the thicker its weave, the less.
float ThroughShare(float relief) { return 0.5f - 0.6f * std::min(relief, 0.5f); }

/// Slope in xyz, in the world's axes, and brightness in w.
glm::vec4 GrainAt(const Spot& spot, float pixel) {
    const Scenery::Part& part = *spot.part;
    if (!part.grain) return glm::vec4(0);
    const Material& material = *part.material;
    const vec3 place = (spot.position - part.origin) * part.turn, normal = spot.normal * part.turn;
    vec3 weight = normal * normal;
    weight *= weight * weight;
    weight /= weight.x + weight.y + weight.z;
    const vec2 scale(material.grainScale.x, material.grainScale.y);
    const glm::ivec2 lying[]{{2, 1}, {0, 2}, {0, 1}}, upright[]{{1, 2}, {0, 2}, {1, 0}};
    glm::vec4 sum(0);
    for (int side = 0; side < 3; ++side) {
        if (weight[side] < 0.02f) continue;
        const glm::ivec2 axes = (material.isGrainUpright ? upright : lying)[side];
        const glm::vec4 texel =
            (part.grain->At(vec2(place[axes.x], place[axes.y]) * scale, pixel * scale.x) - 0.5f) * weight[side];
        sum[axes.x] += texel.x, sum[axes.y] += texel.y, sum.w += texel.z;
    }
    return {part.turn * vec3(sum), sum.w};
}

bool IsGlass(const Material& material) { return material.renderMode == RenderMode::Transparent && !material.isThin; }

/// Seen aslant, a veil's threads close up, which draws its folds. Clear glass shows at its rim, and hardly head-on; a
/// dark pane hides what is behind it from everywhere.
float AlphaOf(const Material& material, float ofTexel, float facing) {
    const float alpha = ofTexel * material.color.a;
    if (material.renderMode != RenderMode::Transparent || alpha >= 1) return 1;
    if (IsGlass(material) && Brightness({material.color.r, material.color.g, material.color.b}) < darkestClearGlass)
        return 1 - (1 - alpha) * (1 - alpha) * (1 - alpha);
    return 1 - std::pow(1 - alpha, (material.isThin ? 1.9f : 0.08f) / std::max(facing, 0.2f));
}

class Tracing {
public:
    Tracing(const Scenery& scenery, const Shot& shot, const Film& film, glm::ivec2 size)
        : scenery(scenery),
          shot(shot),
          film(film),
          size(size),
          sheet(scenery, shot, CellsOf(size)),
          pixelAngle((shot.lens.high.y - shot.lens.low.y) / float(size.y)) {}

    /// Rows are counted from the bottom.
    void Rows(int bottom, int top, Picture& picture) const {
        // One more row on either side, to tell the edges by.
        const int first = std::max(bottom - 1, 0), last = std::min(top, size.y - 1);
        std::vector<vec3> rough;
        for (int y = first; y <= last; ++y)
            for (int x = 0; x < size.x; ++x) rough.push_back(Mean({x, y}, 0, FirstRays()));
        const auto roughAt = [&](int x, int y) {
            return rough[std::size_t((std::clamp(y, first, last) - first) * size.x + std::clamp(x, 0, size.x - 1))];
        };
        for (int y = bottom; y < top; ++y) {
            std::uint8_t* to = &picture.Rgba()[std::size_t(size.y - 1 - y) * std::size_t(size.x) * 4];
            for (int x = 0; x < size.x; ++x) {
                vec3 shown = roughAt(x, y), contrast(0);
                for (const vec3& beside : {roughAt(x - 1, y), roughAt(x + 1, y), roughAt(x, y - 1), roughAt(x, y + 1)})
                    contrast = glm::max(contrast, glm::abs(beside - shown));
                if (Brightness(contrast) > edgeContrast || !sheet.IsPlainAt((vec2(x, y) + 0.5f) / vec2(size)))
                    shown =
                        glm::mix(Mean({x, y}, FirstRays(), EdgeRays()), shown, float(FirstRays()) / float(EdgeRays()));
                const float rounding = shot.isDithered ? NoiseAt({x, y}).x : 0.5f;
                for (int i = 0; i < 3; ++i) *to++ = std::uint8_t(std::min(shown[i] * 255 + rounding, 255.0f));
                *to++ = 255;
            }
        }
    }

private:
    /// A ray on its way from the camera.
    struct Path {
        vec3 origin, direction;
        float travelled;  ///< before its origin
        int mirrorings;
        vec2 place;  ///< in the picture
        float noise;
    };

    static glm::ivec2 CellsOf(glm::ivec2 pixels) {
        const float across = std::max(2.0f, std::sqrt(float(pixels.x) * float(pixels.y) / mostCells));
        return glm::ceil(vec2(pixels) / across);
    }
    /// In a small picture a lamp's cord is thinner than a pixel.
    int FirstRays() const { return size.y < 2000 ? 3 : 1; }
    int EdgeRays() const { return size.y < 2000 ? 9 : 5; }

    /// Of some of a pixel's rays.
    vec3 Mean(glm::ivec2 pixel, int from, int to) const {
        constexpr vec2 offsets[]{{0.5f, 0.5f},   {0.2f, 0.86f},  {0.72f, 0.14f}, {0.12f, 0.3f}, {0.86f, 0.7f},
                                 {0.58f, 0.95f}, {0.38f, 0.05f}, {0.95f, 0.38f}, {0.3f, 0.62f}};
        const Lens& lens = shot.lens;
        vec3 sum(0);
        for (int i = from; i < to; ++i) {
            const vec2 place = (vec2(pixel) + offsets[i]) / vec2(size);
            const vec3 way = lens.PointAt(place, 1) - lens.eye;
            const float noise = glm::fract(NoiseAt(pixel).y + 0.37f * float(i));
            sum += Shown({lens.eye, glm::normalize(way), 0, 0, place, noise}, lens.near * glm::length(way));
        }
        return sum / float(to - from);
    }

    /// As the picture has it. See-through things are laid over what is behind them.
    vec3 Shown(const Path& path, float from) const {
        vec3 shown(0);
        float left = 1;
        for (int veils = 0; left > 0.004f && veils < mostVeils; ++veils) {
            const auto spot = scenery.Look(path.origin, path.direction, from, shot.layers);
            if (!spot) break;
            const Material& material = *spot->part->material;
            const float pixel = PixelAt(*spot, path);
            const glm::vec4 texel = spot->Texel(pixel);
            const float alpha = AlphaOf(material, texel.a, std::abs(glm::dot(spot->normal, path.direction)));
            shown += ColourOf(*spot, path, texel, pixel, alpha) * (alpha * left);
            left *= 1 - alpha;
            from = spot->distance + Scenery::pastVeil;
        }
        return shown + vec3(film.sky.r, film.sky.g, film.sky.b) * left;
    }

    /// How much of the surface a ray stands for, in metres.
    float PixelAt(const Spot& spot, const Path& path) const {
        const float facing = std::max(-glm::dot(spot.face, path.direction), 0.05f);
        return (path.travelled + spot.distance) * pixelAngle * 0.6f / std::sqrt(facing);
    }

    vec3 ColourOf(const Spot& spot, const Path& path, const vec3& texel, float pixel, float alpha) const {
        const Scenery::Part& part = *spot.part;
        const Material& material = *part.material;
        const vec3 tint(material.color.r, material.color.g, material.color.b);
        if (part.isExact)
            return texel * tint *
                   (material.shader == shaders::backdrop ? std::sqrt(std::max(material.emission, 0.0f) / 2) : 1);
        if (material.metallic > 0.9f && material.smoothness > smoothestMirror && path.mirrorings < mostMirrorings)
            return glm::mix(texel * tint, vec3(1), 0.5f) *
                   Shown({spot.lifted, glm::reflect(path.direction, spot.normal), path.travelled + spot.distance,
                          path.mirrorings + 1, path.place, path.noise},
                         0);
        const vec3 pattern = PatternOf(texel);
        const vec3& exposure = part.role == LightRole::Outdoors ? film.outdoors : film.indoors;
        const vec3 glow = part.glow * glm::mix(glowAtRim, 1.0f, std::abs(glm::dot(spot.normal, path.direction)));
        return Develop((LightOf(spot, path, pattern * part.tint, pixel, alpha) + pattern * glow) * exposure,
                       shot.isGraded);
    }

    vec3 LightOf(const Spot& spot, const Path& path, vec3 colour, float pixel, float alpha) const {
        const Material& material = *spot.part->material;
        const Daylight& day = scenery.day;
        const glm::vec4 grain = GrainAt(spot, pixel);
        const vec3 normal = glm::normalize(spot.normal - vec3(grain) * material.grainRelief), toEye = -path.direction;

        const float facing = std::abs(glm::dot(normal, toEye));
        const bool isOnSheet = path.mirrorings == 0 && material.renderMode != RenderMode::Transparent;
        const bool isIndoors = spot.part->role != LightRole::Outdoors;
        const LightSheet::Light light = isOnSheet && isIndoors
                                            ? sheet.LightAt(spot, path.place)
                                            : LightSheet::Light{spot.arriving, vec3(0), spot.arriving / pi};
        const LightSheet::Sun known = isOnSheet ? sheet.SunAt(path.place) : LightSheet::Sun::Unsure;
        const float sunshine = known == LightSheet::Sun::Unsure
                                   ? SunshineAt(scenery, spot, alpha < 1 ? 1 : raysToSun, path.noise)
                                   : float(known == LightSheet::Sun::Free);

        const vec3 from = light.from / std::max(Brightness(light.arriving), 1e-5f);
        const float relief = std::clamp(
            (0.5f + std::abs(glm::dot(from, normal))) / (0.5f + std::abs(glm::dot(from, spot.normal))), 0.4f, 1.8f);
        const float towardsSun = glm::dot(normal, day.toSun);
        const vec3 sunOnFront = day.sun * (sunshine * std::max(towardsSun, 0.0f));
        vec3 arriving = light.arriving * relief + sunOnFront;
        if (material.isThin)
            arriving += day.sun * (sunshine * std::max(-towardsSun, 0.0f) * ThroughShare(material.grainRelief));
        const float held = isIndoors ? HeldBack(arriving, colour) : 1;
        arriving *= held;
        colour *= 1 + grain.w * material.grainShade * (1 + weaveHeldBack * (1 - held));
        if (material.isThin && alpha < 1) colour *= glm::mix(shadeInFolds, 1.0f, glm::smoothstep(0.0f, 0.7f, facing));

        const float roughness = std::clamp(1 - material.smoothness, 0.05f, 1.0f),
                    metallic = std::clamp(material.metallic, 0.0f, 1.0f);
        const vec3 headOn = glm::mix(vec3(0.16f * material.reflectance * material.reflectance), colour, metallic);
        vec3 sheen = light.mirrored * MirrorShare(headOn, roughness, facing);
        if (sunshine > 0) sheen += sunOnFront * headOn * Glint(normal, toEye, day.toSun, roughness);
        // Against the light, varnish would be one glare. Only a glaze or a metal keeps its full highlights.
        if (!IsGlaze(*spot.part)) sheen /= 1 + (1 - metallic) * Brightness(sheen * film.indoors) / brightestSheen;
        const bool isLeaf = material.isThin && !material.grain;
        const float contact = inTheOpen / (1 + std::min(light.nearness * contactShade, isLeaf ? 0.3f : 1.2f));
        if (IsGlass(material)) colour *= milkInGlass;
        return (colour * arriving * ((1 - metallic) / pi) + sheen / std::max(alpha, 0.15f)) * contact;
    }

    /// The film would turn all that is pale and in the sun into one white. Holding the light back, and not the
    /// picture, keeps the weave and the grain.
    float HeldBack(const vec3& arriving, const vec3& colour) const {
        const float beyond = Brightness(arriving * film.indoors) * (0.5f + Brightness(colour)) / brightIndoors;
        return 1 / std::sqrt(std::sqrt(std::sqrt(1 + beyond * beyond * beyond * beyond)));
    }

    const Scenery& scenery;
    const Shot& shot;
    const Film& film;
    const glm::ivec2 size;
    const LightSheet sheet;
    const float pixelAngle;
};

}  // namespace

Picture TracePicture(const Scenery& scenery, const Shot& shot, const Film& film, int width, int height) {
    constexpr int strip = 40;
    const Tracing tracing(scenery, shot, film, {width, height});
    Picture picture(width, height);
    InParallel(std::size_t((height + strip - 1) / strip), [&](std::size_t index) {
        tracing.Rows(int(index) * strip, std::min(int(index + 1) * strip, height), picture);
    });
    return picture;
}

}  // namespace engine
