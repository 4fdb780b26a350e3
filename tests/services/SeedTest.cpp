#include "services/Backend.h"
#include "tests/support/LoopTest.h"
#include "tests/support/MemoryServices.h"

using namespace engine;

namespace {

class Seed : public test::LoopTest {
protected:
    void Take(std::string_view database) {
        files::Write(samples / "database.json", database);
        services.Backend().seed.Seed(samples);
    }
    test::MemoryServices services;
    const Path samples = folder / "seed";
};

TEST_F(Seed, BringsWhatChangedAndKeepsWhatOthersWrote) {
    Take(R"({"Beta":{"version":1,"old":1,"app":{"status":"Open","note":"a"},
                     "default":{"mine":{"products":[1,2],"wall":"a"},"plain":{"products":[1]}}}})");
    services.Write("Beta/user/1", R"("design")");
    services.Write("Beta/app/status", R"("Close")");
    services.Write("Beta/default/mine/products", "[3]");
    Take(R"({"Beta":{"version":2,"app":{"status":"Open","note":"b"},
                     "default":{"mine":{"products":[1,2],"wall":"b"},"plain":{"products":[4]}}}})");
    EXPECT_EQ(services.Read("Beta"), R"({"app":{"note":"b","status":"Close"},)"
                                     R"("default":{"mine":{"products":[3],"wall":"a"},"plain":{"products":[4]}},)"
                                     R"("user":[null,"design"],"version":2})");
}

TEST_F(Seed, CopiesOnlyChangedFilesAndNeverOverAnUpload) {
    for (const char* key : {"a", "a/b", "changed", "gone", "uploaded"}) files::Write(samples / "zimbrel" / key, key);
    Take("{}");
    services.PutObject("uploaded", "mine");
    const auto before = files::ListBelow(services.Folder() / "objects");
    Take("{}");
    EXPECT_EQ(files::ListBelow(services.Folder() / "objects"), before);

    for (const char* key : {"changed", "uploaded"}) files::Write(samples / "zimbrel" / key, "newer");
    files::Remove(samples / "zimbrel/gone");
    Take("{}");
    const std::pair<const char*, std::optional<std::string>> objects[] = {
        {"a", "a"}, {"a/b", "a/b"}, {"changed", "newer"}, {"gone", std::nullopt}, {"uploaded", "mine"}};
    for (const auto& [key, content] : objects) EXPECT_EQ(services.Object(key), content) << key;
}

TEST_F(Seed, BetaBuildsGetTheSamePacksAndMayReplaceThem) {
    files::Write(samples / "zimbrel/Asset/Production/1.0/sofa", "sample");
    Take("{}");
    EXPECT_EQ(services.Object("Asset/Beta/1.0/sofa"), "sample");
    services.PutObject("Asset/Beta/1.0/sofa", "trial");
    Take("{}");
    EXPECT_EQ(services.Object("Asset/Beta/1.0/sofa"), "trial");
    EXPECT_EQ(services.Object("Asset/Production/1.0/sofa"), "sample");
}

TEST_F(Seed, BrokenSamplesChangeNothing) {
    files::Write(samples / "zimbrel/pack", "bytes");
    Take(R"({"version":1})");
    files::Remove(samples / "zimbrel/pack");
    EXPECT_THROW(Take("{broken"), std::invalid_argument);
    EXPECT_THROW(services.Backend().seed.Seed(folder / "missing"), std::invalid_argument);
    EXPECT_EQ(services.Read("version"), "1");
    EXPECT_EQ(services.Object("pack"), "bytes");
}

}  // namespace
