/*
 * Reads a picture as a texture, blending neighbouring texels with weights. The constructor builds
 * a chain of halved copies, and `At` turns a pixel's coverage into a place in that chain. An
 * enlarged texture is read with sixteen texels of the sharpest level, one near its own size with
 * four, and a shrunken one as a mix of two levels.
 */
#include "engine/pictures/traced/Swatch.h"

namespace engine {
namespace {

/// The weighted sum of a square of texels, `weights(share)` along each side.
template <int size, class Weights>
glm::vec4 Blend(const Picture& picture, glm::vec2 at, bool isTiled, const Weights& weights) {
    const glm::ivec2 count(picture.Width(), picture.Height());
    // Texel centres lie at halves. Tiled over 8 texels, 0 becomes -0.5, so columns 7 and 0 count
    // half each.
    at = (isTiled ? glm::fract(at) : glm::clamp(at, 0.0f, 1.0f)) * glm::vec2(count) - 0.5f;
    const glm::vec2 whole = glm::floor(at);
    const std::array<float, size> across = weights(at.x - whole.x), down = weights(at.y - whole.y);
    const auto inside = [&](int axis, int step) {
        const int place = int(whole[axis]) + step + 1 - size / 2, length = count[axis];
        if (place >= 0 && place < length) return place;
        // C++ remainders keep the sign, so the length is added before the second one.
        return isTiled ? (place % length + length) % length : std::clamp(place, 0, length - 1);
    };
    std::array<int, size> columns;
    for (int x = 0; x < size; ++x) columns[x] = inside(0, x) * 4;
    glm::vec4 sum(0);
    for (int y = 0; y < size; ++y) {
        const std::uint8_t* row = picture.Rgba().data() + std::size_t(inside(1, y)) * count.x * 4;
        for (int x = 0; x < size; ++x) {
            const std::uint8_t* texel = row + columns[x];
            sum += glm::vec4(texel[0], texel[1], texel[2], texel[3]) * (across[x] * down[y]);
        }
    }
    return sum * (1.0f / 255);
}

constexpr auto straight = [](float share) { return std::array{1 - share, share}; };
/// Catmull and Rom's.
constexpr auto curved = [](float t) {
    // These sum to one, but the outer two dip below zero: halfway they are -0.0625, 0.5625,
    // 0.5625, -0.0625.
    return std::array{((2 - t) * t - 1) * t / 2, ((3 * t - 5) * t * t + 2) / 2, ((4 - 3 * t) * t + 1) * t / 2,
                      (t - 1) * t * t / 2};
};

}  // namespace

Swatch::Swatch(Picture picture) {
    levels.push_back(picture.IsEmpty() ? Picture(1, 1, {1, 1, 1, 1}) : std::move(picture));
    texels = std::sqrt(float(levels[0].Width() * levels[0].Height()));
    while (std::min(levels.back().Width(), levels.back().Height()) > 4)
        levels.push_back(levels.back().Scaled(levels.back().Width() / 2, levels.back().Height() / 2));
}

glm::vec4 Swatch::At(glm::vec2 at, float across, bool isTiled) const {
    const float covered = across * texels;
    // Turning a float that is not finite into an int is undefined.
    if (!std::isfinite(at.x + at.y + covered)) at = glm::vec2(0);
    // Negated so that a NaN coverage ends here too. The clamp cuts off the overshoot of the
    // negative weights.
    if (!(covered > 0.4f)) return glm::clamp(Blend<4>(levels[0], at, isTiled, curved), 0.0f, 1.0f);
    if (covered <= 1) return Blend<2>(levels[0], at, isTiled, straight);
    // Covering 5.12 texels gives 2.36: level 2 with 36% of level 3.
    const float level = std::min(std::log2(covered), float(levels.size() - 1));
    const auto finer = std::size_t(level), coarser = std::min(finer + 1, levels.size() - 1);
    return glm::mix(Blend<2>(levels[finer], at, isTiled, straight), Blend<2>(levels[coarser], at, isTiled, straight),
                    level - float(finer));
}

}  // namespace engine
