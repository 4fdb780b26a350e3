/*
 * Publishes sample data into a services backend over and over, and checks what survives when
 * others have written in between or the storage is damaged. The samples are a folder with a
 * database.json and object files, and seeding merges them into what the backend already holds. The
 * first tests seed one running set of services several times and compare the outcome. The later
 * ones remove or damage the backend's SQLite files, open a new backend on the same folder, seed
 * again, and look at the data left, the errors logged or the exception thrown.
 */
#include "services/Backend.h"
#include "tests/support/DiskSpace.h"
#include "tests/support/LoopTest.h"
#include "tests/support/MemoryServices.h"

using namespace engine;

namespace {

class Seed : public test::LoopTest {
protected:
    // A call stands for one publication. It replaces database.json and seeds into the same
    // services, so a second call is merged with what the first one and the writes since have left.
    // Object files are put below the zimbrel folder by the tests themselves, and their path there
    // is their key.
    void Take(std::string_view database) {
        files::Write(samples / "database.json", database);
        services.Backend().seed.Seed(samples);
    }
    test::MemoryServices services;
    const Path samples = folder / "seed";
};

// The two kinds of data merge at different depths. Under app each field counts alone: status keeps
// the written "Close" while note moves from "a" to "b". A design under default counts as a whole:
// once mine has products [3], its wall stays "a" although "b" is published. The untouched plain
// follows to [4], old vanishes because the second publication lacks it, and user was never
// published and stays.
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

TEST_F(Seed, StaffsDesignStaysAndOneThatIsGoneComesBack) {
    const auto published = [](const char* wall, int version) {
        return fmt::format(R"({{"Beta":{{"app":{{"status":"Open"}},
                                         "default":{{"h1":{{"kitchen":{{"products":[1],"wall":"{}"}},
                                                            "hall":{{"products":[2]}}}}}},"version":{}}}}})",
                           wall, version);
    };
    Take(published("a", 1));
    services.Write("Beta/default/h1/kitchen/products", "[3]");
    // A deleted field counts as a change by others too: the publication still says "Open", yet app
    // is absent from the result below.
    services.Write("Beta/app/status", "null");
    Take(published("b", 2));
    EXPECT_THAT(Lines(), testing::ElementsAre("Beta/default/h1/kitchen stays as others have saved it"));
    EXPECT_EQ(services.Read("Beta/default/h1/kitchen"), R"({"products":[3],"wall":"a"})");
    // Deletes first the room and then the whole house. Publishing the same data again must restore
    // both, now with wall "b", since a design that is gone has no work of others left to protect.
    for (const char* design : {"Beta/default/h1/kitchen", "Beta/default/h1"}) {
        services.Write(design, "null");
        Take(published("b", 2));
        EXPECT_EQ(services.Read("Beta"),
                  R"({"default":{"h1":{"hall":{"products":[2]},"kitchen":{"products":[1],"wall":"b"}}},"version":2})");
    }
}

// The keys 1, 2 and 3 read back as an array with null at index 0, so the merge has to treat a
// house the same in either form. House 1 keeps the written [3], house 2 is unchanged and house 3
// is added.
TEST_F(Seed, HousesMayBeNumbered) {
    const auto published = [](const char* houses) {
        return fmt::format(R"({{"Beta":{{"default":{{"house_sku":{{{}}}}}}}}})", houses);
    };
    const std::string both = R"("1":{"hall":{"products":[1]}},"2":{"hall":{"products":[2]}})";
    Take(published(both.c_str()));
    services.Write("Beta/default/house_sku/1/hall/products", "[3]");
    Take(published((both + R"(,"3":{"hall":{"products":[4]}})").c_str()));
    EXPECT_EQ(services.Read("Beta/default/house_sku"),
              R"([null,{"hall":{"products":[3]}},{"hall":{"products":[2]}},{"hall":{"products":[4]}}])");
}

TEST_F(Seed, CopiesOnlyChangedFilesAndNeverOverAnUpload) {
    for (const char* key : {"a", "a/b", "changed", "gone", "uploaded"}) files::Write(samples / "zimbrel" / key, key);
    Take("{}");
    services.PutObject("uploaded", "mine");
    // Taken after the upload, so the comparison covers the uploaded file as well. Seeding
    // unchanged samples must leave the same list of stored files.
    const auto before = files::ListBelow(services.Folder() / "objects");
    Take("{}");
    EXPECT_EQ(files::ListBelow(services.Folder() / "objects"), before);

    for (const char* key : {"changed", "uploaded"}) files::Write(samples / "zimbrel" / key, "newer");
    files::Remove(samples / "zimbrel/gone");
    Take("{}");
    // A replaced sample is copied anew and a removed one disappears, but the upload "mine" wins
    // over the newer sample. The keys "a" and "a/b" show that one key may be the beginning of
    // another.
    const std::pair<const char*, std::optional<std::string>> objects[] = {
        {"a", "a"}, {"a/b", "a/b"}, {"changed", "newer"}, {"gone", std::nullopt}, {"uploaded", "mine"}};
    for (const auto& [key, content] : objects) EXPECT_EQ(services.Object(key), content) << key;
}

// One sample below Asset/Production is also served below Asset/Beta. An upload to the Beta key
// survives the next seed and leaves the Production object as it was.
TEST_F(Seed, BetaBuildsGetTheSamePacksAndMayReplaceThem) {
    files::Write(samples / "zimbrel/Asset/Production/1.0/sofa", "sample");
    Take("{}");
    EXPECT_EQ(services.Object("Asset/Beta/1.0/sofa"), "sample");
    services.PutObject("Asset/Beta/1.0/sofa", "trial");
    Take("{}");
    EXPECT_EQ(services.Object("Asset/Beta/1.0/sofa"), "trial");
    EXPECT_EQ(services.Object("Asset/Production/1.0/sofa"), "sample");
}

TEST_F(Seed, AFullDiskGetsItsRoomBack) {
    files::Write(samples / "zimbrel/first", "small");
    files::Write(samples / "zimbrel/second", std::string(200'000, 'x'));
    {
        // The first file, 5 bytes long, fits into the limit of 100,000 and the second, with
        // 200,000, does not. The block ends the limit before the folder is checked. That folder
        // must then be empty, so the first copy has to go as well when a later one fails.
        const test::DiskSpace little(100'000);
        EXPECT_THAT([&] { Take("{}"); },
                    testing::ThrowsMessage<std::system_error>(testing::HasSubstr("File too large")));
    }
    EXPECT_THAT(files::ListBelow(services.Folder() / "objects"), testing::IsEmpty());
}

TEST_F(Seed, BrokenSamplesChangeNothing) {
    files::Write(samples / "zimbrel/pack", "bytes");
    Take(R"({"version":1})");
    // With its sample removed, a successful seed would delete the pack, as happens to "gone"
    // above. It must still be there at the end, so a database.json that cannot be parsed, or a
    // missing folder, has to stop the seed before objects are deleted.
    files::Remove(samples / "zimbrel/pack");
    EXPECT_THROW(Take("{broken"), std::invalid_argument);
    EXPECT_THROW(services.Backend().seed.Seed(folder / "missing"), std::invalid_argument);
    EXPECT_EQ(services.Read("version"), "1");
    EXPECT_EQ(services.Object("pack"), "bytes");
}

/// What somebody moves away because it is damaged takes nothing else along.
class LostFile : public test::LoopTest {
protected:
    // Restarts on the same folder and seeds at once. If the constructor throws, backend stays
    // empty; if only the seeding throws, the new backend remains open.
    void Start() {
        backend.reset();
        backend.emplace(folder / "services", "http://services.test");
        backend->seed.Seed(samples);
    }
    // Closes the backend before removing the file, then keeps what the restart writes to stderr in
    // log. The start must succeed, because an exception would skip the end of the capture. Tests
    // pass a name that does not exist to get a plain restart with its log.
    void Lose(const std::string& name) {
        backend.reset();
        files::Remove(folder / "services" / name);
        testing::internal::CaptureStderr();
        Start();
        log = testing::internal::GetCapturedStderr();
    }
    int SignUp(const std::string& email) {
        return backend->accounts.Add({.email = email, .password = "password1"}, "");
    }

    LostFile() {
        files::Write(samples / "database.json", R"({"Production":{"version":1}})");
        files::Write(samples / "zimbrel/pack", "a pack");
        Start();
    }
    const Path samples = folder / "seed";
    std::optional<services::Backend> backend;
    std::string log;
};

TEST_F(LostFile, TheLogNamesADamagedFile) {
    backend.reset();
    for (const char* name : {"database.sqlite", "objects.sqlite"}) {
        const Path file = folder / "services" / name;
        const std::string whole = files::ReadText(file);
        files::Write(file, whole.substr(0, 4096) + std::string(whole.size() - 4096, 'x'));  // all but the first page
        try {
            Start();
            ADD_FAILURE() << "it starts without " << name;
        } catch (const std::exception& error) {
            EXPECT_THAT(error.what(), testing::HasSubstr(file.string()));
        }
        // Restores the file so that the next round has just one damaged database, and the path in
        // the message can only be meant for that one.
        files::Write(file, whole);
    }
}

/// What cannot be read costs only itself, and the log names it.
class DamagedRow : public LostFile {
protected:
    // The backend is closed first, and the temporary connection closes at the end of its
    // statement, so the next start reads the changed row from disk.
    void Change(const std::string& name, const std::string& statement) {
        backend.reset();
        services::Sqlite(folder / "services" / name, statement.c_str());
    }
};

TEST_F(DamagedRow, OfAnAccountIsAnEmptyProfile) {
    using Use = services::Accounts::Use;
    const int id = SignUp("nok@example.com");
    backend->accounts.Add({.email = "dao@example.com"}, "facebook:12");
    const std::string token = backend->accounts.IssueToken(id, Use::SignIn, 0);
    // Without a WHERE clause this cuts the JSON of both accounts short. The address inside breaks
    // off at "nok@exam", so the full one expected below must come from outside the record.
    Change("accounts.sqlite", R"(UPDATE users SET record = '{"email":"nok@exam' || char(1))");
    Start();
    // Two requests but a single logged line: the damage is reported once, not with each lookup.
    for (int request = 0; request < 2; ++request) {
        const auto user = backend->accounts.WithToken(token, Use::SignIn, 0);
        ASSERT_TRUE(user);
        EXPECT_EQ(user->userId, id);
        EXPECT_EQ(user->email, "nok@example.com");
    }
    EXPECT_THAT(TakeErrors(), testing::ElementsAre(testing::HasSubstr("accounts.sqlite: the profile of customer 1")));
    auto user = *backend->accounts.WithIdentity("facebook:12");
    EXPECT_EQ(user.facebook, "12");
    EXPECT_EQ(TakeErrors().size(), 1u);
    backend->accounts.Save(user);
    Start();
    EXPECT_EQ(backend->accounts.WithEmail("dao@example.com")->created_by_channel, "facebook");
}

TEST_F(DamagedRow, OfTheDatabaseIsMissingOrAsItWasPublished) {
    // Appends a brace so that the JSON no longer parses. Paths are stored with char(1) before each
    // part, hence the leading slash that replace turns into one.
    const auto damage = [&](const std::string& path) {
        Change("database.sqlite",
               fmt::format("UPDATE writes SET json = json || '{{' WHERE path = replace('/{}', '/', char(1))", path));
    };
    const std::pair<const char*, const char*> rows[] = {
        {"Production/user/7", "null"}, {"Production/task/a", "null"}, {"Production/version", "1"}};
    for (const char* place : {"Production/user/7", "Production/user/8", "Production/task/a"})
        backend->tree.Write(PathOf(place), Node::Parse(R"({"user_key":"7"})"));
    backend->tree.Write(PathOf("staff/7"), Node::Of(true));
    backend->tree.Write(PathOf("Production/version"), Node::Of(2));
    backend->tree.Commit();
    for (const auto& [path, expected] : rows) {
        damage(path);
        for (int start = 0; start < 2; ++start) {
            // Opens the backend without seeding, so the published version 1 must come from what
            // the database itself keeps. The second round must give the same value and log nothing
            // more.
            backend.emplace(folder / "services", "");
            EXPECT_EQ(backend->tree.At(PathOf(path)).Json(), expected);
            backend.reset();
        }
        EXPECT_THAT(TakeErrors(), testing::ElementsAre(testing::HasSubstr(std::string("database.sqlite: ") + path)));
    }
    damage("Production/user/8");
    damage("staff/7");
    // A damaged entry under staff stops the start instead of being dropped like a design or a
    // task. The table of damaged rows still has 3 entries afterwards, so user/8, damaged as well,
    // was not added by the failed start.
    EXPECT_THAT([&] { Start(); }, testing::ThrowsMessage<std::runtime_error>(testing::HasSubstr("staff/7")));
    TakeErrors();
    services::Sqlite file(folder / "services/database.sqlite", "");
    auto kept = file.Ask("SELECT count(*) FROM damaged");
    kept.Next();
    EXPECT_EQ(kept.Number(0), std::ssize(rows)) << "or the file grows with each start that fails";
}

TEST_F(DamagedRow, OfTheLastSeedAsksForTheSameOnceMore) {
    // Dropping the first character makes the kept seed unreadable. The next start still gets the
    // same samples and says so in the log; after that, version 2 is recognised as a change and
    // arrives.
    Change("database.sqlite", "UPDATE seed SET json = substr(json, 2)");
    Start();
    EXPECT_THAT(TakeErrors(), testing::ElementsAre(testing::HasSubstr("Publish the same")));
    files::Write(samples / "database.json", R"({"Production":{"version":2}})");
    Start();
    EXPECT_EQ(backend->tree.At(PathOf("Production/version")).Text(), "2");
}

TEST_F(DamagedRow, OfAnObjectThatIsGoneIsNone) {
    const Path picture = backend->objects.NewFile();
    files::Write(picture, "a picture");
    backend->objects.Put("zimbrel", {"Upload/a"}, picture);
    Change("objects.sqlite", "UPDATE objects SET file = 'older' WHERE key = 'Upload/a'");
    Start();
    EXPECT_FALSE(backend->objects.Open("zimbrel", "Upload/a"));
}

class DamagedPage : public LostFile {
protected:
    /// Empties the pages that the query names.
    void Damage(const std::string& name, const char* query) {
        backend.reset();
        const Path file = folder / "services" / name;
        std::vector<std::size_t> pages;
        {
            services::Sqlite content(file, "");
            for (auto row = content.Ask(query); row.Next();) pages.push_back(std::size_t(row.Number(0)));
        }
        constexpr std::size_t size = 4096;
        std::string bytes = files::ReadText(file);
        // SQLite numbers pages from 1, so page 3 covers the bytes 8192 to 12287. The size must
        // match the page size of the database. The length of the file stays the same.
        for (const std::size_t page : pages) bytes.replace((page - 1) * size, size, size, '\0');
        files::Write(file, bytes);
    }
    /// Two, with others before, between and behind them.
    static constexpr const char* leaves =
        "SELECT pageno FROM (SELECT pageno, row_number() OVER (ORDER BY path) AS place FROM dbstat"
        " WHERE name IN ('writes', 'objects') AND pagetype = 'leaf') WHERE place IN (4, 8)";
};

TEST_F(DamagedPage, CostsSomeDesigns) {
    constexpr int users = 100;
    for (int user = 0; user < users; ++user)
        backend->tree.Write({"Production", "user", std::to_string(user)}, Node::Of(std::string(500, 'd')));
    backend->tree.Write(PathOf("staff/7"), Node::Of(true));
    backend->tree.Commit();
    Damage("database.sqlite", leaves);
    for (int start = 0; start < 2; ++start) {
        Start();
        const auto left = backend->tree.At(PathOf("Production/user")).All().size();
        // With 500 characters in each value, a page of 4096 bytes holds at most 8 rows, so two
        // lost pages cost at most 16 of the 100 designs.
        EXPECT_THAT(left, testing::AllOf(testing::Ge(users - 20u), testing::Lt(std::size_t(users))));
        EXPECT_EQ(backend->tree.At(PathOf("staff/7")), Node::Of(true));
        EXPECT_THAT(TakeErrors(), testing::SizeIs(start ? 0 : 2));
    }
    // Without the root page no row can be reached. The start must fail twice in a row, so the
    // first failure must not leave behind a database that the second would take for an empty one.
    Damage("database.sqlite", "SELECT rootpage FROM sqlite_schema WHERE name = 'writes'");
    EXPECT_THROW(Start(), std::runtime_error);
    EXPECT_THROW(Start(), std::runtime_error);
}

TEST_F(DamagedPage, CostsSomePicturesTheirNames) {
    constexpr int pictures = 100;
    for (int picture = 0; picture < pictures; ++picture) {
        const Path file = backend->objects.NewFile();
        files::Write(file, "a picture");
        // Padding the number to 300 digits makes the keys alone fill over 30,000 bytes, which
        // spreads them over enough leaves for the fourth and the eighth to exist. A page holds at
        // most 13 such keys, so fewer than 30 are lost.
        backend->objects.Put("zimbrel", {fmt::format("Upload/{:0300}", picture)}, file);
    }
    Damage("objects.sqlite", leaves);
    const Path obstacle = folder / "services/objects/folder";
    std::filesystem::create_directory(obstacle);
    EXPECT_THROW(Start(), std::exception) << "after it has mended the index";
    std::filesystem::remove(obstacle);
    Start();
    EXPECT_THAT(TakeErrors(), testing::SizeIs(3));
    const auto left = backend->objects.List("zimbrel", "Upload", -1).size() - 1;  // without the pack
    EXPECT_THAT(left, testing::AllOf(testing::Gt(pictures - 30u), testing::Lt(std::size_t(pictures))));
    std::size_t kept = 0;
    for (const std::string& file : files::ListBelow(folder / "services")) kept += file.starts_with("objects-until-");
    // A picture either still has its name or its file was set aside; none may vanish, even though
    // the first start broke off halfway.
    EXPECT_EQ(left + kept, std::size_t(pictures));
}

/// The database's thread judges each request, so an error there would end the server for all.
TEST_F(DamagedPage, OfTheAccountsFailsOnlyTheRequestsThatNeedIt) {
    services::Request request("GET", "/database/Production/user/1.json?auth=a-token");
    Damage("accounts.sqlite", "SELECT rootpage FROM sqlite_schema WHERE name = 'tokens'");
    Start();
    EXPECT_THROW(backend->Admit(request), services::Refusal);
    EXPECT_THAT(TakeErrors(), testing::ElementsAre(testing::HasSubstr("accounts.sqlite")));
    // The backend's own key takes the place of the token, and the request passes although the
    // tokens table is unreadable.
    request.query = {{"auth", backend->key}};
    EXPECT_NO_THROW(backend->Admit(request));
}

TEST_F(LostFile, WhatTheVersionBeforeHasSeededIsRenewed) {
    // Leaves the database without a usable record of the last seed, so that seeded.json in the
    // services folder is what tells that version 1 was published and may be replaced by 2.
    backend->tree.KeepSeed("null");
    backend->tree.Commit();
    backend.reset();
    std::filesystem::rename(samples / "database.json", folder / "services/seeded.json");
    files::Write(samples / "database.json", R"({"Production":{"version":2}})");
    Start();
    EXPECT_EQ(backend->tree.At(PathOf("Production/version")).Text(), "2");
}

TEST_F(LostFile, TheNextSeedFillsANewDatabase) {
    Lose("database.sqlite");
    EXPECT_EQ(backend->tree.At(PathOf("Production/version")).Text(), "1");
}

TEST_F(LostFile, NobodyGetsTheIdOfAnAccountThatHasDataOrRights) {
    SignUp("nok@example.com");
    backend->tree.Write(PathOf("Production/task/a"), Node::Parse(R"({"user_key":"7"})"));
    backend->tree.Commit();
    Lose("accounts.sqlite");
    // New ids start above the highest one still mentioned in the database: 7 as a user_key gives
    // 8, and later 12 under staff gives 13. Otherwise a newcomer could inherit the tasks or the
    // rights of a lost account.
    EXPECT_EQ(SignUp("dao@example.com"), 8);
    backend->tree.Write(PathOf("staff/12"), Node::Of(true));
    backend->tree.Commit();
    Lose("accounts.sqlite");
    EXPECT_EQ(SignUp("dao@example.com"), 13);
}

TEST_F(LostFile, PicturesWithoutTheirNamesAreKept) {
    const Path picture = backend->objects.NewFile();
    files::Write(picture, "a customer's picture");
    backend->objects.Put("zimbrel", {"Upload/Production/user/1/a.jpg"}, picture);
    Lose("objects.sqlite");
    EXPECT_THAT(log, testing::HasSubstr("are kept in " + (folder / "services/objects-until-").string()));
    EXPECT_TRUE(backend->objects.Open("zimbrel", "pack")) << "the seed has brought it anew";
    Start();
    std::vector<std::string> texts;
    for (const std::string& file : files::ListBelow(folder / "services"))
        if (file.starts_with("objects-until-")) texts.push_back(files::ReadText(folder / "services" / file));
    // The old copy of the pack is set aside too, since without the index nothing tells it from a
    // picture. The additional start neither removes these files nor adds to them.
    EXPECT_THAT(texts, testing::UnorderedElementsAre("a pack", "a customer's picture"));
}

TEST_F(LostFile, AnEmptyFileIsALostOne) {  // a backup that was brought back to a full disk
    backend.reset();
    // SQLite opens a file of zero bytes as a valid empty database, so this loss raises no error by
    // itself and has to be noticed separately.
    files::Write(folder / "services/objects.sqlite", "");
    Lose("nothing");
    EXPECT_THAT(log, testing::HasSubstr("are kept in"));
}

TEST_F(LostFile, APackThatIsDamagedIsNamedInTheLog) {
    for (const auto& file : std::filesystem::directory_iterator(folder / "services/objects"))
        std::filesystem::resize_file(file, 0);  // as a power cut may leave it
    // The sample has not changed, yet the emptied copy must be noticed and brought again. The pack
    // is the only object here, hence the count of 1.
    Lose("nothing");
    EXPECT_THAT(log, testing::HasSubstr("1 files of the catalogue are missing or damaged"));
    EXPECT_EQ(backend->objects.Open("zimbrel", "pack")->file->Read(), "a pack");
}

}  // namespace
