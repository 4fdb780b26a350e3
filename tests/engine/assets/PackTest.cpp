#include "engine/assets/PackWriter.h"
#include "engine/scenes/Scenes.h"
#include "tests/support/Damage.h"
#include "tests/support/LoopTest.h"

namespace pack_test {

using namespace engine;
using testing::ElementsAre, testing::HasSubstr;

struct Brochure : Asset {
    int pages = 0;
    List<Shared<TextAsset>> texts;
    MORE_FIELDS(Asset, pages, texts)
};
const KnownAsset<Brochure> knownBrochure;

struct Grain : TextAsset {
    static constexpr bool isImmutable = true;
};
const KnownAsset<Grain> knownGrain;

struct Hinge : Component {
    int angle = 0;
    Ref<Hinge> partner;
    Shared<TextAsset> label;
    bool sawPartner = false;

    void OnCreate() override { sawPartner = partner && partner->angle != 0; }
    MORE_FIELDS(Component, angle, partner, label)
};
const Known<Hinge> knownHinge;

template <class T = TextAsset> Shared<T> Text(std::string name, std::string text) {
    const auto asset = MakeShared<T>();
    asset->name = std::move(name), asset->text = std::move(text);
    return asset;
}

Shared<SceneAsset> Cabinet() {
    GameObject scene("cabinet");
    const auto door = scene.AddChild("door");
    const auto upper = door->Add<Hinge>(), lower = door->Add<Hinge>(), twin = scene.AddChild("door")->Add<Hinge>();
    door->layer = 5;
    door->SetLocalPosition({1, 2, 3});
    door->SetLocalEulerAngles({0, 22.5f, 0});
    upper->partner = twin;
    twin->partner = lower;
    twin->angle = 90;
    lower->label = Text("label", "oak");
    lower->SetEnabled(false);
    return SceneAsset::Of(scene);
}

Bytes Example() {
    const auto brochure = MakeShared<Brochure>();
    const auto welcome = Text("welcome", "ยินดีต้อนรับ");
    brochure->pages = 12;
    brochure->texts = {Text("small print", "..."), welcome, nullptr};
    return WritePack({Text("z first", "1"), brochure, welcome, Cabinet()});
}

struct Packs : test::LoopTest {};

TEST_F(Packs, AssetsComeBackInTheirOrderWithTheirPartsAndOutliveThePack) {
    files::Write(folder / "pack", Example());
    auto pack = Finish(Pack::OpenAsync(folder / "pack"));
    EXPECT_EQ(pack->Hash(), ContentHash(Example()));
    auto loading = pack->FirstAsync<Brochure>();
    const auto texts = pack->LoadAll<TextAsset>();
    pack = nullptr;
    const auto brochure = Finish(std::move(loading));

    ASSERT_EQ(texts.size(), 2u);
    EXPECT_EQ(texts[0]->name, "z first");
    EXPECT_EQ(brochure->pages, 12);
    EXPECT_EQ(brochure->texts[0]->text, "...");
    EXPECT_EQ(brochure->texts[1], texts[1]);
    EXPECT_FALSE(brochure->texts[2]);
}

TEST_F(Packs, OnlyImmutableAssetsAreSharedBetweenPacks) {
    const Bytes bytes = WritePack({Text("plain", "a"), Text<Grain>("linen", "b")});
    const auto one = Pack::Open(bytes), other = Pack::Open(bytes);
    EXPECT_NE(one->First<TextAsset>(), other->First<TextAsset>());
    EXPECT_EQ(one->First<Grain>(), other->First<Grain>());
    EXPECT_NE(one->First<Grain>(), Pack::Open(WritePack({Text<Grain>("linen", "c")}))->First<Grain>());
}

TEST_F(Packs, ScenesLoadBesideEachOtherWithAllFieldsSetBeforeTheFirstCreation) {
    const auto pack = Pack::Open(Example());
    ASSERT_THAT(pack->ScenePaths(), ElementsAre("cabinet"));
    const auto first = Finish(scenes::LoadAsync(pack, "cabinet")), second = Finish(scenes::LoadAsync(pack, "cabinet"));
    const auto hinges = second->FindAllInChildren<Hinge>();
    ASSERT_EQ(hinges.size(), 3u);
    EXPECT_TRUE(hinges[0]->sawPartner);
    EXPECT_EQ(hinges[0]->partner->partner, hinges[1]);
    EXPECT_FALSE(hinges[1]->IsEnabled());
    EXPECT_EQ(hinges[1]->label->text, "oak");
    EXPECT_EQ(second->Child(0)->EulerAngles(), Vector3(0, 22.5f, 0));
    EXPECT_EQ(second->Child(0)->layer, 5);

    scenes::SetActive(second);
    scenes::KeepAcrossScenes(hinges[2]->Owner());
    EXPECT_EQ(&scenes::Active(), second.Get());
    Finish(scenes::Unload(second));
    EXPECT_FALSE(hinges[0]);
    EXPECT_TRUE(hinges[2]);
    EXPECT_EQ(&scenes::Active(), first.Get());
}

TEST_F(Packs, AnyDamageGivesNoneAndAReason) {
    EXPECT_FALSE(Pack::Open(folder / "missing"));
    EXPECT_THAT(Lines(), ElementsAre(HasSubstr("missing")));
    std::mt19937 random(5);
    const Bytes whole = Example();
    for (int round = 0; round < 3000; ++round) {
        const Bytes damaged = test::Damaged(whole, random);
        if (damaged == whole) continue;
        ASSERT_FALSE(Pack::Open(damaged));
        ASSERT_THAT(TakeErrors(), ElementsAre(HasSubstr("cannot be opened")));
    }
}

/// Past the check of the bytes: a pack that was written wrong, or by another version of the program.
TEST_F(Packs, AnIndexThatLiesGivesNoneAndNoCrash) {
    const Bytes whole = Example();
    ByteReader reader(whole);
    reader.Take(packMark.size());
    const auto length = reader.Read<std::uint64_t>();
    reader.Take(ContentHash({}).size());
    const std::string index(AsText(reader.Take(length))), assets(AsText(reader.Rest()));

    std::mt19937 random(6);
    int opened = 0;
    for (int round = 0; round < 5000; ++round) {
        const std::string damaged = test::Damaged(index, random),
                          rest = ContentHash(AsBytes(damaged)) + damaged + assets;
        ByteWriter file{ToBytes(packMark)};
        file.Write(std::uint64_t(damaged.size()));
        file.Append(rest.data(), rest.size());
        const auto pack = Pack::Open(file.bytes);
        opened += bool(pack);
        if (pack) pack->LoadAll<Asset>();
    }
    EXPECT_GT(opened, 100);
    EXPECT_THAT(TakeErrors(), testing::Contains(HasSubstr("cannot be read")));
}

TEST_F(Packs, ADamagedSceneIsWholeOrNotThere) {
    const auto scene = Cabinet();
    const std::string json = Write(scene->root);
    std::mt19937 random(7);
    int loaded = 0, refused = 0;
    for (int round = 0; round < 10'000; ++round) {
        try {
            scene->root = Read<ObjectRecord>(test::Damaged(json, random));
        } catch (const JsonError&) {
            continue;
        }
        const bool isLoaded = bool(scenes::Load(*scene));
        ++(isLoaded ? loaded : refused);
        ASSERT_EQ(world.Root().ChildCount(), isLoaded);
        ASSERT_EQ(TakeErrors().size(), !isLoaded);
        world.Clear();
    }
    EXPECT_GT(loaded, 100);
    EXPECT_GT(refused, 100);
}

}  // namespace pack_test
