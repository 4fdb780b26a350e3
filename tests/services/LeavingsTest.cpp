// What becomes of a deleted account's data when its device does nothing.
#include "engine/net/Database.h"
#include "engine/net/Storage.h"
#include "services/Backend.h"
#include "tests/support/LoopTest.h"
#include "tests/support/MemoryServices.h"
#include "tests/support/ServerProcess.h"

using namespace engine;
using services::Accounts, services::Backend;

namespace {

constexpr std::time_t devicesTurn = 60, day = 24 * 3600;  // seconds

/// As the server does it every other second.
void RemoveLeavings(Backend& backend, std::time_t after) {
    const std::time_t now = std::time(nullptr) + after;
    for (const Accounts::Leaver& leaver : backend.accounts.Leavers()) {
        while (backend.leavings.RemoveSome(leaver, now)) {
        }
        backend.leavings.RemoveFiles(leaver, now);
    }
}

/// As the server answers it.
void Delete(Backend& backend, const std::string& token) {
    backend.Answer({"POST", "/api/v1.0/deleteUser", {{"Authorization", "Bearer " + token}}}).rest();
}

class Leavings : public test::LoopTest {
protected:
    test::MemoryServices services;
};

TEST_F(Leavings, AllOfADeletedAccountGoesAndNothingOfAnybodyElse) {
    const auto ann = services.AddUser("ann@example.com"), ben = services.AddUser("ben@example.com");
    ASSERT_EQ(fmt::format("{} {}", ann.id, ben.id), "1 2");
    constexpr const char* others = R"({
        "staff": {"1": true},
        "Beta": {"user": {"12": {"a": 1}}, "task": {"b": {"user_key": "12"}}},
        "Production": {
            "default": {"h1": {"user_key": "1"}}, "user": {"2": {"a": 1}, "12": {"a": 1}, "21": {"1": 1}},
            "server": {"s": {"status": "Working", "task": {"b": {"user_key": "2"}}}},
            "task": {"b": {"user_key": "2", "user_data": {"userId": 1}, "info": {"data_key": {"user_key": "1"}}}},
            "collection": {"b": {"user_key": "2"}}, "saveas": {"1": {"user_key": "12"}, "b": {"user_key": ""}}}})";
    services.Write("", others);
    const std::string before = services.Read("");
    // She could write all of this herself.
    const std::string hers = R"({"user_key":"1","user_data":{"userId":2,"userProfileUrl":"user/2/profile/a.png"}})";
    for (const std::string environment : {"Beta", "Production"}) {
        for (const char* place : {"task/a", "task/c", "collection/a", "saveas/a", "server/s/task/a", "user/1/task/a"})
            services.Write(environment + '/' + place, hers);
        for (int i = 0; i < 9; ++i)
            services.Write(fmt::format("{}/user/1/save/{}", environment, i), '"' + std::string(100'000, 'd') + '"');
        for (int old = 0; old < 100; ++old) services.Write(fmt::format("{}/task/{}", environment, old), hers);
    }
    std::vector<std::pair<std::string, std::string>> gone, kept = {{"zimbrel", "Asset/Production/user/1/pack"}};
    for (const std::string environment : {"Beta", "Production"})
        for (const auto& [bucket, top] : {std::pair{"zimbrel", "Upload/"}, {"zimbrel-360", "images/"}}) {
            for (const char* key : {"profile/pickedImage.png", "task/a/a.jpg", "named-by-no-record.jpg"})
                gone.emplace_back(bucket, top + environment + "/user/1/" + key);
            for (const char* owner : {"/user/2/", "/user/12/", "/user/1", "/user/10"})
                kept.emplace_back(bucket, top + environment + owner + "a.jpg");
        }
    for (const auto* objects : {&gone, &kept})
        for (const auto& [bucket, key] : *objects) services.PutObject(key, "picture", bucket);

    Delete(services.Backend(), ann.token);
    const int again = services.AddUser("ann@example.com").id;
    const std::string anew = fmt::format("Production/user/{}/a", again);
    services.Write(anew, "1");
    RemoveLeavings(services.Backend(), 0);
    EXPECT_EQ(services.Read("Production/task/a"), "null") << "a station would mail its pictures";
    EXPECT_NE(services.Read("Production/user/1"), "null") << "her device reads there what it has to remove";
    EXPECT_TRUE(services.Object(gone[0].second, gone[0].first));

    for (int look = 0; look < 2; ++look) RemoveLeavings(services.Backend(), devicesTurn);
    EXPECT_EQ(services.Read(anew), "1");
    services.Write(anew, "null");
    EXPECT_EQ(services.Read(""), before);
    for (const auto& [bucket, key] : gone) EXPECT_FALSE(services.Object(key, bucket)) << key;
    for (const auto& [bucket, key] : kept) EXPECT_TRUE(services.Object(key, bucket)) << key;

    services.PutObject(gone[0].second, "of a station that was slow", gone[0].first);
    for (int look = 0; look < 2; ++look) RemoveLeavings(services.Backend(), day);
    EXPECT_FALSE(services.Object(gone[0].second, gone[0].first));
    EXPECT_TRUE(services.Backend().accounts.Leavers().empty());
}

TEST_F(Leavings, VeryManySmallValuesDoNotKeepTheServerBusy) {
    const auto ann = services.AddUser("ann@example.com");
    Node values;
    for (int i = 0; i < 40'000; ++i) values.Set(std::to_string(i), Node::Of("value"));
    services.Write("Production/user/1/a", values.Json());
    Delete(services.Backend(), ann.token);
    const Accounts::Leaver leaver = services.Backend().accounts.Leavers().at(0);
    int turns = 0;
    while (services.Backend().leavings.RemoveSome(leaver, leaver.since + devicesTurn)) ++turns;
    EXPECT_LT(turns, 1000);
    EXPECT_EQ(services.Read("Production"), "null");
}

TEST_F(Leavings, WhoSignsUpAgainByFacebookKeepsWhatIsStoredUnderThatName) {
    Accounts& accounts = services.Backend().accounts;
    services.Write("User", R"({"Facebook":{"7":{"email":"a"},"72":{"email":"b"}},
                               "Ran-email":{"a":{"facebook":"7"},"b":{"facebook":"72"},"c":{"facebook":"7"},
                                            "d":{"email":"d"}}})");
    for (const char* id : {"7", "72", ""})
        accounts.Remove(accounts.Add({.email = id, .facebook = id}, std::string("facebook:") + id));
    accounts.Add({.email = "again", .facebook = "72"}, "facebook:72");
    RemoveLeavings(services.Backend(), 0);
    EXPECT_EQ(services.Read("User"),
              R"({"Facebook":{"72":{"email":"b"}},"Ran-email":{"b":{"facebook":"72"},"d":{"email":"d"}}})");

    services.Write("User/Facebook/7/email", R"("new")");  // before she signs up again
    RemoveLeavings(services.Backend(), devicesTurn);
    EXPECT_EQ(services.Read("User/Facebook/7/email"), R"("new")");
}

/// The files of a server that was ended.
class LeavingsAfterARestart : public test::LoopTest {
protected:
    /// Two customers with a design and a picture each. The first one has just deleted her account.
    void Begin(const std::function<void(Backend&)>& more = [](Backend&) {}) {
        Backend backend(services, "");
        for (const std::string id : {"1", "2"}) {
            backend.accounts.Add({.email = id}, "gmail:" + id);
            for (const char* kind : {"collection", "saveas"})
                backend.tree.Write({"Production", kind, id}, Node::Parse(R"({"user_key":")" + id + "\"}"));
            const Path file = backend.objects.NewFile();
            files::Write(file, "picture");
            backend.objects.Put("zimbrel", {PictureOf(id)}, file);
        }
        backend.accounts.Remove(1);
        more(backend);
        backend.tree.Commit();
    }
    static std::string PictureOf(const std::string& id) { return "Upload/Production/user/" + id + "/a.jpg"; }
    void ChangeAccounts(const char* sql) const { services::Sqlite(services / "accounts.sqlite", sql); }

    const Path services = folder / "services";
};

TEST_F(LeavingsAfterARestart, AccountsThatAreNewOrOlderThanTheDataRemoveNothing) {
    Begin();
    for (const bool isNew : {true, false}) {
        for (const char* file : {"accounts.sqlite", "accounts.sqlite-wal", "accounts.sqlite-shm"})
            files::Remove(services / file);
        if (!isNew) {  // the server has run without any data for a while
            Accounts accounts(services / "accounts.sqlite");
            accounts.Remove(accounts.Add({.email = "other"}, "gmail:1"));
        }
        Backend backend(services, "");
        const std::string before = backend.tree.At({}).Json();
        RemoveLeavings(backend, devicesTurn);
        EXPECT_EQ(backend.tree.At({}).Json(), before);
        EXPECT_TRUE(backend.objects.Open("zimbrel", PictureOf("1")));
        EXPECT_EQ(backend.accounts.Add({.email = "new"}, "gmail:3"), 3);
    }
}

TEST_F(LeavingsAfterARestart, NobodyLosesAnythingByANumberThatDamageHasGivenAgain) {
    Begin([](Backend& backend) {
        backend.tree.Write({}, {});
        backend.accounts.Remove(2);
    });
    ChangeAccounts("DELETE FROM sqlite_sequence");
    Backend backend(services, "");
    ASSERT_EQ(backend.accounts.Add({.email = "new"}, "gmail:3"), 1);
    backend.tree.Write(PathOf("Production/user/1/a"), Node::Of(1));
    RemoveLeavings(backend, devicesTurn);
    EXPECT_EQ(backend.tree.At(PathOf("Production/user/1/a")), Node::Of(1));
    EXPECT_TRUE(backend.objects.Open("zimbrel", PictureOf("1")));
    EXPECT_FALSE(backend.objects.Open("zimbrel", PictureOf("2")));
}

TEST_F(LeavingsAfterARestart, AServerThatWasKilledHalfWayGoesOn) {
    test::ServerProcess server;
    server.Kill();
    std::filesystem::create_directory_symlink(server.folder, services);
    Begin([](Backend& backend) {
        backend.leavings.RemoveSome(backend.accounts.Leavers().at(0), std::time(nullptr) + devicesTurn);
    });
    ChangeAccounts("UPDATE leavers SET since = since - 60");
    server.Run();
    ConnectServices(server.settings);
    const auto has = [&](const std::string& id) {
        try {
            WaitFor(http::Get(Services().files + '/' + PictureOf(id)));
            return true;
        } catch (const HttpError&) {
            return false;
        }
    };
    EXPECT_TRUE(WaitUntil([&] { return !has("1"); }));
    const Snapshot left = WaitFor(DatabaseRoot().Child("Production").Get());
    EXPECT_EQ(left.Json(), R"({"collection":{"2":{"user_key":"2"}},"saveas":{"2":{"user_key":"2"}}})");

    files::Write(folder / "late", "of a station that was slow");
    WaitFor(Storage().Put("zimbrel", PictureOf("1"), folder / "late"));
    EXPECT_TRUE(WaitUntil([&] { return !has("1"); }));
    EXPECT_TRUE(has("2"));
}

}  // namespace
