#include "content/tool/Entry.h"
#include "content/tool/scenes/SceneReader.h"
#include "engine/pictures/Texture.h"
#include "engine/scenes/Scenes.h"
#include "engine/ui/Hand.h"
#include "engine/ui/Image.h"
#include "engine/ui/Text.h"
#include "engine/ui/UserInterface.h"
#include "tests/support/LoopTest.h"

namespace content {
namespace {

using namespace engine;

using CataloguePage = test::LoopTest;

/// A card for the first product of each of the first sub-categories.
void AddCards(const Path& content, GameObject& card, int count) {
    const Path pictures = content / "kept/products";
    const List<std::string> kept = files::ListBelow(pictures);
    for (const auto& [kind, products] : Entry::Load(content, "catalogue/products.yaml").Pairs()) {
        const Entry product = products.Items().at(0);
        const auto field = [&](const char* name) { return product.Find(name) ? product.Find(name)->Text() : ""; };
        const auto file =
            std::ranges::find_if(kept, [&](auto& name) { return name.starts_with(Lower(field("sku")) + "."); });
        if (file == kept.end() || field("price").empty()) continue;
        const Ref<GameObject> copy = card.Copy(*card.Parent());
        copy->FindBelow("Picture")->Find<Image>()->SetSprite(Sprite::FromFile(files::Read(pictures / *file)));
        copy->FindBelow("Thai")->Find<Text>()->SetText(field("th"));
        copy->FindBelow("English")->Find<Text>()->SetText(field("en"));
        copy->FindBelow("Price")->Find<Text>()->SetText(Grouped(ParseNumber(field("price")).value()) + " ฿");
        copy->SetActive(true);
        if (--count == 0) return;
    }
}

/// How much of an element is of about that colour. A pixel is a unit here.
float ShareOf(const Picture& picture, std::string_view path, Color color) {
    const auto [corner, size] = hand::Find(path)->OnScreen();
    int alike = 0;
    for (int y = int(corner.y); y < int(corner.y + size.y); ++y)
        for (int x = int(corner.x); x < int(corner.x + size.x); ++x) {
            const Color at = picture.At(x, picture.Height() - 1 - y);
            alike += Distance(Vector3{at.r, at.g, at.b}, Vector3{color.r, color.g, color.b}) < .03f;
        }
    return float(alike) / (size.x * size.y);
}

/// Leaves its picture in out/catalogue-page.png.
TEST_F(CataloguePage, IsDrawnFromSceneDataInItsColours) {
    UserInterface window({.width = 1080, .height = 2160, .isOffScreen = true});
    const Path content = test::ProjectFolder() / "content";
    SceneReader reader(content);
    const auto page = reader.ReadScene("../tests/content/scenes/CataloguePage.yaml");
    ASSERT_THAT(reader.problems, testing::IsEmpty());
    AddCards(content, *scenes::Load(*page)->FindBelow("Card"), 15);
    SetLanguage(Language::Thai);
    Step(2);
    const Picture picture = window.Capture();
    files::Write(test::ProjectFolder() / "out/catalogue-page.png", picture.ToPng());

    constexpr Color navy = Color::Hex(0x003768), ground = Color::Hex(0xF5F7FA), white = Color::Hex(0xFFFFFF),
                    ink = Color::Hex(0x1D2733);
    const struct {
        const char* path;
        Color color;
        float least, most;
    } parts[]{{"Title", navy, .08f, .35f},        {"Title", ground, .5f, .9f},       {"Kinds/All", navy, .6f, .9f},
              {"Card#1/Thai", ink, .02f, .3f},    {"Card#6/Price", navy, .02f, .3f}, {"Card#1/Picture", white, 0, .85f},
              {"Card#6/Texts", white, .6f, .97f}, {"Tabs", white, .8f, .98f}};
    for (const auto& [path, color, least, most] : parts)
        EXPECT_THAT(ShareOf(picture, path, color), testing::AllOf(testing::Ge(least), testing::Le(most))) << path;
}

}  // namespace
}  // namespace content
