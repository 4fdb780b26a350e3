#include "engine/pictures/gpu/StagePainter.h"

#include "engine/pictures/RenderTexture.h"

namespace engine {
namespace {

constexpr int longestTile = 2560;
constexpr float bloomStrength = 0.2f, vignetteStrength = 0.1f;

/// Along each side of a pixel.
int SamplesFor(Effort effort, const Target& target) {
    const int pixels = target.width * target.height;
    if (effort != Effort::Best || pixels > 2'500'000) return 2;
    return pixels > 1'100'000 ? 3 : 4;
}

/// The size of equal pieces that a length falls into, none of them above the longest.
int PieceOf(int length, int longest) {
    const int pieces = (length + longest - 1) / longest;
    return (length + pieces - 1) / pieces;
}

}  // namespace

StagePainter::StagePainter(Device& device, TextureStore& textures)
    : device(device), textures(textures), glow(textures.Upload({})), finish(device.InstanceOf("finish")) {}

void StagePainter::Paint(Stage& stage, std::span<const Shot> shots, Effort effort, const Target& target) {
    if (shots.size() == 1 && stage.IsTraced(shots[0], effort)) PaintTraced(stage, shots[0], target);
    else PaintRows(stage, shots, effort, target, 0, target.height);
}

void StagePainter::PaintTraced(Stage& stage, const Shot& shot, const Target& target) {
    const Picture traced = stage.Trace(shot, target.width, target.height);
    if (shot.hasBloom) MakeGlow(stage, {&shot, 1}, float(target.width) / float(target.height));
    SetUpFinish(shot);
    finish->setParameter("tileUse", ToGpu(glm::vec4(1, 1, 0, 0)));
    for (int y = 0; y < target.height; y += longestTile)
        for (int x = 0; x < target.width; x += longestTile) {
            const glm::ivec2 piece = glm::min(glm::ivec2(target.width - x, target.height - y), longestTile);
            const Uploaded uploaded = textures.Upload(traced.Cut(x, y, piece.x, piece.y));
            // Its top row comes first, so it is laid on from the top down.
            const glm::vec2 corner(x, target.height - y), reach(piece.x, -piece.y);
            finish->setParameter("tile", uploaded.texture.get(), smoothSampler);
            finish->setParameter("area", ToGpu(glm::vec4(corner / target.Size(), reach / target.Size())));
            device.Cover(target, corner, {reach.x, 0}, {0, reach.y}, *finish);
            device.Finish();
        }
}

void StagePainter::SetUpFinish(const Shot& shot) {
    finish->setParameter("glow", glow.texture.get(), smoothSampler);
    finish->setParameter("bloom", shot.hasBloom ? bloomStrength : 0.0f);
    finish->setParameter("vignette", shot.hasVignette ? vignetteStrength : 0.0f);
}

void StagePainter::PaintRows(Stage& stage, std::span<const Shot> shots, Effort effort, const Target& target, int bottom,
                             int height) {
    const Shot& last = shots.back();
    if (last.hasBloom && bottom == 0) MakeGlow(stage, shots, float(target.width) / float(target.height));
    SetUpFinish(last);

    const int samples = SamplesFor(effort, target);
    const int wide = PieceOf(target.width, longestTile / samples), high = PieceOf(height, longestTile / samples);
    device.Fit(tile, wide * samples, high * samples, Target::ColorAndDepth);
    const glm::vec2 size(target.width, target.height), tileSize(wide, high);
    for (int y = bottom; y < bottom + height; y += high)
        for (int x = 0; x < target.width; x += wide) {
            const Area area{x, y, std::min(wide, target.width - x), std::min(high, bottom + height - y)};
            for (const Shot& shot : shots) {
                Shot part = shot;
                part.lens = shot.lens.Part(area, target.width, target.height);
                stage.Draw(part, &shot == shots.data(), effort, tile,
                           {0, 0, area.width * samples, area.height * samples});
            }
            const glm::vec2 areaSize(area.width, area.height);
            finish->setParameter("tile", tile.color.get(), smoothSampler);
            finish->setParameter("tileUse",
                                 ToGpu(glm::vec4(areaSize / tileSize, (samples > 1 ? 0.25f : 0.0f) / tileSize)));
            finish->setParameter("area", ToGpu(glm::vec4(glm::vec2(x, y) / size, areaSize / size)));
            device.Cover(target, area, *finish);
            device.Finish();
        }
}

void StagePainter::Sketch(Stage& stage, std::span<const Shot> shots, const Target& target) {
    for (const Shot& shot : shots) stage.Draw(shot, &shot == shots.data(), Effort::Draft, target, target.Whole());
}

Picture StagePainter::Photograph(Stage& stage, std::span<const Shot> shots, Effort effort, int width, int height) {
    if (std::min(width, height) < 1 || std::max(width, height) > RenderTexture::longestSide)
        throw std::invalid_argument(fmt::format("no picture of {} by {} pixels can be drawn", width, height));
    Target target;
    device.Fit(target, width, height, Target::OnlyColor);
    Paint(stage, shots, effort, target);
    return device.Read(target);
}

/// What is nearly white in a small picture of the whole, spread wide.
void StagePainter::MakeGlow(Stage& stage, std::span<const Shot> shots, float aspect) {
    constexpr int height = 120;
    const int width = std::clamp(int(height * aspect), 8, 1024);
    Target small;
    device.Fit(small, width, height, Target::ColorAndDepth);
    Sketch(stage, shots, small);
    Picture bright = device.Read(small);
    for (int y = 0; y < height; ++y)
        for (int x = 0; x < width; ++x) {
            const Color color = bright.At(x, y);
            const float share = glm::smoothstep(0.72f, 0.97f, Brightness({color.r, color.g, color.b}));
            bright.Set(x, y, {color.r * share, color.g * share, color.b * share, 1});
        }
    glow = textures.Upload(bright.Scaled(width / 8, height / 8).Scaled(width / 3, height / 3).Scaled(width, height));
}

}  // namespace engine
