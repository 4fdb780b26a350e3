#include "content/tool/Build.h"

#include "content/tool/Entry.h"
#include "core/records/Manifest.h"
#include "tests/support/LoopTest.h"

#include <csignal>

namespace {

using content::Build;
using content::Recipe;
using engine::Bytes;
using engine::ToBytes;
using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;
using testing::UnorderedElementsAre;
namespace files = engine::files;

class BuildTest : public test::LoopTest {
protected:
    Build Begin(const std::string& share = "share", int workers = 3) const {
        return Build({folder / "content", folder / share, folder / "cache", workers});
    }
    /// A build of packs that hold just their texts.
    Build::Outcome Publish(const std::map<std::string, std::string>& packs, const std::string& share = "share",
                           int workers = 3) const {
        Build build = Begin(share, workers);
        for (const auto& [key, text] : packs) build.AddPack(key, Recipe("test", 1).With(text), Giving(text));
        return build.Finish();
    }
    static Build::Maker Giving(const std::string& text) {
        return [text] { return ToBytes(text); };
    }
    engine::Path FileOf(const std::string& key) const { return folder / "share" / Build::NameOfPack(key); }
    auto Manifest() const { return ReadManifestText(files::ReadText(FileOf("AssetManifest.manifest"))); }
};

TEST_F(BuildTest, ManifestListsEveryPackWithItsHashAndLength) {
    const std::map<std::string, std::string> packs{{"bg/environment", "sky"}, {"bg/environment/floor1", "garden"}};
    EXPECT_THAT(Publish(packs).problems, IsEmpty());
    const auto manifest = Manifest();
    EXPECT_EQ(manifest.Count(), 2);
    for (const auto& [key, text] : packs) {
        EXPECT_EQ(files::ReadText(FileOf(key)), text);
        EXPECT_EQ(manifest[key].assetHash, engine::ContentHash(ToBytes(text)));
        EXPECT_EQ(manifest[key].assetByteLength, std::int64_t(text.size()));
    }
}

TEST_F(BuildTest, MakesOnlyWhatChangedOrWasDamagedAndRemovesWhatIsGone) {
    Publish({{"same", "1"}, {"changed", "2"}, {"cut", "333"}, {"lost", "4"}, {"gone", "5"}});
    const auto written = std::filesystem::last_write_time(FileOf("same"));
    files::Write(FileOf("cut"), "3");
    files::Remove(FileOf("lost"));

    const auto second = Publish({{"same", "1"}, {"changed", "6"}, {"cut", "333"}, {"lost", "4"}});
    EXPECT_EQ(second.made, 3);
    EXPECT_EQ(second.unchanged, 1);
    EXPECT_EQ(std::filesystem::last_write_time(FileOf("same")), written);
    EXPECT_EQ(files::ReadText(FileOf("cut")), "333");
    EXPECT_EQ(Manifest()["changed"].assetHash, engine::ContentHash(ToBytes("6")));
    EXPECT_FALSE(files::Exists(FileOf("gone")));
    EXPECT_FALSE(Manifest().ContainsKey("gone"));
}

TEST_F(BuildTest, GivesTheSameFilesWithAnyNumberOfWorkers) {
    std::map<std::string, std::string> packs;
    for (int i = 0; i < 40; ++i) packs[fmt::format("pack/{}", i)] = std::string(i, 'x');
    Publish(packs, "alone", 1);
    Publish(packs, "together", 7);
    const auto names = files::ListBelow(folder / "alone");
    ASSERT_EQ(names, files::ListBelow(folder / "together"));
    for (const std::string& name : names)
        EXPECT_EQ(files::Read(folder / "alone" / name), files::Read(folder / "together" / name)) << name;
}

TEST_F(BuildTest, ReportsEveryMistakeAndStillMakesTheRest) {
    Publish({{"throws", "old"}, {"not-reached", "old"}});
    Build build = Begin("share", 1);
    const Recipe recipe("test", 2);
    build.AddPack("crashes", recipe, [] { return std::raise(SIGKILL), Bytes(); });
    build.AddPack("throws", recipe, []() -> Bytes { throw std::runtime_error("no such model"); });
    build.AddPack("tells", recipe, []() -> Bytes { throw content::Mistake("sofas.yaml:3: too long"); });
    build.AddPack("works", recipe, Giving("fine"));
    build.AddPack("works", recipe, Giving("again"));
    build.AddPack("Capital", recipe, Giving(""));
    build.AddPack("../outside", recipe, Giving(""));
    build.AddPack("Capital", recipe, Giving(""));
    build.ExpectPack("product/qp/image/sf001", "product SF001");
    EXPECT_THAT(build.Finish().problems, UnorderedElementsAre("crashes: its worker crashed", "throws: no such model",
                                                              "sofas.yaml:3: too long", HasSubstr("added twice"),
                                                              HasSubstr("lower case"), HasSubstr("no name for a file")))
        << "each once, and none that may only follow from them";
    EXPECT_THAT(Manifest().Keys(), UnorderedElementsAre("not-reached", "throws", "works"));
    EXPECT_EQ(files::ReadText(FileOf("works")), "fine");
    EXPECT_TRUE(files::Exists(FileOf("not-reached")));

    EXPECT_EQ(Publish({{"throws", "old"}}).made, 1) << "what failed is tried again";
}

TEST_F(BuildTest, AfterAMistakeTheSeedKeepsWhatItsStepDidNotReach) {
    const auto seedWith = [this](const std::vector<std::string>& names, const std::string& value, bool isWhole) {
        Build build = Begin();
        for (const std::string& name : names) build.AddNode("default/" + name, value);
        if (!isWhole) build.Report("houses.yaml:95: a slip");
        build.Finish();
        const auto seed = engine::Node::Parse(files::ReadText(folder / "share/seed/database.json"));
        return seed.At(engine::PathOf("Production/default")).Json();
    };
    seedWith({"beyond", "reached"}, "1", true);
    EXPECT_EQ(seedWith({"reached"}, "2", false), R"({"beyond":1,"reached":2})");
    EXPECT_EQ(seedWith({"reached"}, "2", true), R"({"reached":2})");
}

TEST_F(BuildTest, PackThatNothingMakesIsReportedWithItsUser) {
    Build build = Begin();
    build.ExpectPack("product/qp/image/sf001", "product SF001");
    EXPECT_THAT(build.Finish().problems,
                ElementsAre("product SF001 needs the pack product/qp/image/sf001, which nothing makes"));
}

TEST_F(BuildTest, CacheServesAnotherCopyOfTheProject) {
    const Recipe recipe("light", 1);
    Begin("one").Cached(recipe, Giving("slow"));
    EXPECT_EQ(Begin("other").Cached(recipe, Giving("made again")), ToBytes("slow"));
    EXPECT_EQ(Begin("other").Cached(Recipe("light", 2), Giving("newer")), ToBytes("newer"));
}

TEST_F(BuildTest, KeptFileIsUsedAsItIsUntilItsRecipeChanges) {
    const Recipe before = Recipe("picture", 1).With("oak"), after = Recipe("picture", 1).With("teak");
    Begin().Kept("products/a.jpg", before, Giving("oak"));
    Begin().Kept("products/ab.jpg", Recipe("picture", 1), Giving("another"));
    files::RemoveFolder(folder / "cache");
    EXPECT_EQ(Begin().Kept("products/a.jpg", before, Giving("drawn again")), ToBytes("oak"));

    EXPECT_EQ(Begin().Kept("products/a.jpg", after, Giving("teak")), ToBytes("teak"));
    EXPECT_THAT(files::ListBelow(folder / "content/kept/products"),
                ElementsAre("a." + after.Hash().substr(0, 8) + ".jpg", testing::StartsWith("ab.")));
}

TEST_F(BuildTest, SeedHasTheNodesAndOneVersionThatLeadsToThePacks) {
    Build build = Begin();
    build.AddNode("system/controller/app", R"({"status": "Open"})");
    build.Finish();
    const auto root = engine::Node::Parse(files::ReadText(folder / "share/seed/database.json")).At("Production");
    EXPECT_EQ(root.At(engine::PathOf("system/controller/app/status")).Text(), "Open");
    ASSERT_EQ(root.At("version").All().size(), 1u);
    const auto version = JsonAllVersion::CreateFromJSON(root.At("version").All()[0].second.Json());
    EXPECT_TRUE(files::Exists(folder / "share/seed/zimbrel/Asset/Production" /
                              engine::Replace(version.asset.current, "v", "") / "Linux/AssetManifest.manifest"));
}

}  // namespace
