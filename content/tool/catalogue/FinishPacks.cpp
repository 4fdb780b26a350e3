#include "content/tool/catalogue/Packs.h"
#include "content/tool/catalogue/Workshop.h"
#include "core/records/RoomAssets.h"
#include "engine/assets/PackWriter.h"
#include "engine/pictures/Material.h"
#include "engine/pictures/Texture.h"

namespace content {

using engine::Bytes;
using engine::Color;
using engine::Picture;

namespace {

constexpr int swatchesVersion = 1;

/// A texture that is repeated so often in a metre, for reading at places in metres.
class Repeated {
public:
    Repeated(const Shared<engine::Texture>& texture, Vector2 repeats, const Color& otherwise)
        : picture(texture ? texture->Pixels() : Picture(1, 1, otherwise)), repeats(repeats) {}

    glm::vec3 At(glm::vec2 place) const {
        const glm::vec2 part = glm::fract(place * glm::vec2(repeats.x, repeats.y));
        const Color colour = picture.At(int(part.x * float(picture.Width())) % picture.Width(),
                                        int(part.y * float(picture.Height())) % picture.Height());
        return {colour.r, colour.g, colour.b};
    }

private:
    Picture picture;
    Vector2 repeats;
};

/// A piece of the finish from close by, lit from the upper left. Cloth hangs in folds.
Bytes DrawSwatch(const engine::Material& material, bool isCloth) {
    constexpr int size = 480, fine = size * 2;
    const float metres = isCloth ? 0.45f : std::clamp(0.6f / material.mainTextureScale.x, 0.6f, 1.3f);
    const Repeated pattern(material.mainTexture, material.mainTextureScale, {1, 1, 1, 1});
    const Repeated grain(material.grain, material.grainScale, {0.5f, 0.5f, 0.5f, 1});
    const glm::vec3 tint(material.color.r, material.color.g, material.color.b);
    Picture swatch(fine, fine);
    for (int y = 0; y < fine; ++y)
        for (int x = 0; x < fine; ++x) {
            const glm::vec2 part = glm::vec2(x, y) / float(fine);
            const float fold = part.x * 23 + 0.7f * std::sin(part.x * 8 + part.y * 1.3f);
            const glm::vec2 place = part * metres + glm::vec2(isCloth ? 0.1f + 0.008f * std::sin(fold) : 0.1f, 0.1f);
            const glm::vec3 relief = grain.At(place) - 0.5f;
            float light = 1.03f - 0.035f * (part.x + part.y) + relief.b * material.grainShade / 2 +
                          (relief.r + relief.g) * material.grainRelief / 4;
            if (isCloth) light *= 0.91f + 0.09f * std::sin(fold) + 0.05f * std::cos(fold) + 0.025f * std::cos(2 * fold);
            const glm::vec3 colour = glm::min(pattern.At(place) * tint * light, 1.f);
            swatch.Set(x, y, {colour.r, colour.g, colour.b, 1});
        }
    return swatch.Scaled(size, size).ToJpeg(85);
}

/// The finishes of one view, each in a pack of its own, and all in a list of class `All`, where n stands at n - 1.
template <class All>
void AddFinishes(Build& build, const Shared<Workshop>& workshop, const std::string& view, const std::string& listKey,
                 char letter) {
    const auto isOfView = [&](const Article& article) { return article.kind.view.name.en == view; };
    const auto count = std::ranges::count_if(workshop->range.articles, isOfView);
    const Recipe form = RecipeOfModelPacks();
    std::vector<std::string> skus;
    for (int number = 1; number <= count; ++number) skus.push_back(fmt::format("mat-{}-{}", letter, number));
    const bool isWhole = workshop->range.problems.empty();  // or else a finish with a mistake may be what is missing
    for (const Article& article : workshop->range.articles)
        if (isWhole && isOfView(article) && std::ranges::count(skus, engine::Lower(article.sku)) == 0)
            article.entry.Fail(
                fmt::format("{} is none of {} to {}, which may have no gap. What is no longer sold keeps "
                            "its line, with gone: true",
                            article.sku, engine::Upper(skus.front()), engine::Upper(skus.back())));
    Recipe all = form;
    for (const std::string& sku : skus) {
        const Recipe material = workshop->RecipeOfMaterial(sku);
        all = all.With(material);
        build.AddPack("material/" + sku, material.With(form),
                      [workshop, sku] { return engine::WritePack({workshop->MaterialOf(sku)}); });
        const Recipe swatch = Recipe("swatch", swatchesVersion).With(material);
        AddPicturePack(build, "material/image/" + sku, swatch, [&build, workshop, sku, swatch] {
            return build.Cached(swatch,
                                [&] { return DrawSwatch(*workshop->MaterialOf(sku), std::is_same_v<All, CurtainSO>); });
        });
    }
    build.AddPack(listKey, all, [&build, workshop, skus, all] {
        return build.Cached(all, [&] {
            const auto list = std::make_shared<All>();
            for (const std::string& sku : skus) list->materials.push_back(workshop->MaterialOf(sku));
            return engine::WritePack({list});
        });
    });
}

}  // namespace

void AddFinishPacks(Build& build, const Shared<Workshop>& workshop) {
    AddFinishes<WallMaterialSO>(build, workshop, "Material-Wallpaper", "material/wall", 'w');
    AddFinishes<FloorMaterialSO>(build, workshop, "Material-Floor", "material/floor", 'f');
    AddFinishes<CurtainSO>(build, workshop, "Material-Curtain", "material/curtain", 'c');
}

}  // namespace content
