// What customers and strangers can do to each other and to the builder, against the real server.
#include "engine/net/AsUser.h"
#include "engine/net/Database.h"
#include "engine/net/Mail.h"
#include "engine/net/Storage.h"
#include "services/Backend.h"
#include "tests/support/LoopTest.h"
#include "tests/support/MemoryServices.h"
#include "tests/support/ServerProcess.h"

using namespace engine;
using namespace testing;

namespace {

/// Ann has the id 1, Ben has 2, and 3 is of the staff.
constexpr const char* everything = R"({
    "staff": {"1": false, "3": true},
    "Push": {"bens-device": {"m": {"title": "Done"}}},
    "User": {"Facebook": {"72": {"email": "b"}}, "Ran-email": {"b": {"facebook": "72"}, "blank": {"facebook": ""}}},
    "Beta": {"test_1": {"a": 1}},
    "Production": {
        "version": {"v": 1}, "system": {"controller": {"app": 1}, "trend": {"a": 1}}, "default": {"h1": {"a": 1}},
        "server": {"s": {"status": "Ready"}}, "api": {"a": 1},
        "user": {"1": {"a": 1}, "2": {"mobile": "081"}, "12": {"a": 1}},
        "task": {"a": {"user_key": "1", "status": "new"}, "b": {"user_key": "2", "status": "new"}, "blank": {"user_key": ""}},
        "collection": {"a": {"user_key": "1"}, "b": {"user_key": "2"}},
        "saveas": {"a": {"user_key": "1"}, "b": {"user_key": "2"}}}})";

struct Attempt {
    std::string method, path, body = {}, query = {};
};

class Rights : public test::LoopTest {
protected:
    Rights() {
        services.Write("", everything);
        ConnectServices(Services().ForCustomers());
    }

    int Status(HttpRequest request) {
        try {
            return Finish(http::Send(std::move(request))), 200;
        } catch (const HttpError& error) {
            return error.status;
        }
    }
    int Try(const std::string& token, const Attempt& attempt) {
        const bool isWatch = attempt.method == "WATCH";
        return Status(
            {.method = isWatch ? "GET" : attempt.method,
             .url = fmt::format("{}/{}.json?auth={}{}", Services().database, attempt.path, token, attempt.query),
             .headers = {{"Accept", isWatch ? "text/event-stream" : "*/*"}},
             .body = attempt.body});
    }
    void ExpectAll(int status, const std::string& token, const std::vector<Attempt>& attempts) {
        for (const Attempt& each : attempts)
            EXPECT_EQ(Try(token, each), status) << each.method << ' ' << each.path << each.query << ' ' << each.body;
    }
    static std::vector<Attempt> Writes(const std::string& path) {
        const std::string claim = R"({"user_key":"1"})";
        return {{"PUT", path, claim},
                {"PATCH", path, claim},
                {"DELETE", path},
                {"PATCH", "", fmt::format(R"({{"Production/user/1/a":2,"{}":null}})", path.empty() ? "Push" : path)}};
    }
    static std::vector<Attempt> Reads(const std::string& path) { return {{"GET", path}, {"WATCH", path}}; }
    static std::string Where(const char* name, const char* value) {
        return fmt::format("&orderBy=%22{}%22&equalTo=%22{}%22", name, value);
    }
    static std::string Text(int megabytes) { return '"' + std::string(std::size_t(megabytes) << 20, 'x') + '"'; }
    /// As stations and customers do it: piece by piece.
    void Fill(const std::string& place, int megabytes) {
        for (int i = 0; i < megabytes; ++i) services.Write(fmt::format("{}/{}", place, i), Text(1));
    }
    void Delete(const test::MemoryServices::User& user) {
        ASSERT_EQ(
            Status({"POST", Services().api + "/v1.0/deleteUser", {{"Authorization", "Bearer " + user.token}}, "{}"}),
            200);
    }

    test::MemoryServices services;
    const test::MemoryServices::User ann = services.AddUser("ann@example.com"),
                                     ben = services.AddUser("ben@example.com"),
                                     staff = services.AddUser("staff@example.com");
};

TEST_F(Rights, NobodyReachesWhatIsAnothersOrTheBuilders) {
    const std::string before = services.Read("");
    const auto expectShutOut = [&](const char* who, const std::string& token) {
        SCOPED_TRACE(who);
        for (const char* path : {"",
                                 "Production",
                                 "Production/user",
                                 "Production/user/2",
                                 "Production/user/2/mobile",
                                 "Production/user/12",
                                 "Production/task",
                                 "Production/task/b",
                                 "Production/task/b/status",
                                 "Production/task/blank",
                                 "Production/collection",
                                 "Production/collection/b",
                                 "Production/saveas",
                                 "Production/saveas/b",
                                 "Production/server",
                                 "Production/api",
                                 "Other/user/1",
                                 "Beta/test_1",
                                 "staff",
                                 "staff/1",
                                 "Push",
                                 "User/Facebook",
                                 "User/Facebook/72",
                                 "User/Facebook/73",
                                 "User/Ran-email/b",
                                 "User/Ran-email/blank"}) {
            ExpectAll(401, token, Reads(path));
            ExpectAll(401, token, Writes(path));
        }
        for (const char* path : {"Production/version", "Production/system/controller/app", "Production/default/h1"})
            ExpectAll(401, token, Writes(path));
        ExpectAll(401, token,
                  {{"GET", "Production/task", "", Where("user_key", "2")},
                   {"GET", "Production/task", "", Where("user_key", "")},
                   {"WATCH", "Production/task", "", Where("status", "new")},
                   {"GET", "Production/user", "", Where("user_key", "1")},
                   {"POST", "Production/task", R"({"user_key":"2"})"},
                   {"POST", "Production/task", R"({"status":"new"})"},
                   {"PUT", "Production/task/a/user_key", R"("2")"},
                   {"DELETE", "Production/task/a/user_key"},
                   {"PUT", "Production/task/b/user_key", R"("1")"},
                   {"PUT", "Production/task/a/user_key/0", R"("1")"},
                   {"PATCH", "Production/task/a", R"({"status":"Read","user_key":null})"},
                   {"PUT", "Production/task/a", R"({"user_key":"1","user_key":"2"})"},
                   {"POST", "Production", R"({"user_key":"1"})"},
                   {"POST", "Production/task/b", R"({"user_key":"1"})"},
                   {"GET", "Production/task/b", "", Where("user_key", "1")},
                   {"GET", "Production/user%2F%32"},
                   {"GET", "Production/user/01"},
                   {"PATCH", "Production", R"({"user":{"1":{"a":2}}})"},
                   {"POST", "Push/bens-device", R"({"title":"Pay here"})"}});
        EXPECT_EQ(Status({"POST",
                          Services().functions + "/sendNotification",
                          {{"Authorization", "Bearer " + token}},
                          R"({"data":{"messagetoken":"bens-device"}})"}),
                  401);
        EXPECT_EQ(services.Read(""), before);
    };
    expectShutOut("a customer", ann.token);
    EXPECT_EQ(Try(ann.token, {"PATCH", "Production/task", R"({"a":null,"a/status":"new"})"}), 400);
    Delete(ann);
    expectShutOut("a deleted account", ann.token);
    for (const std::string& token : {std::string(), std::string("guess"), SecretIn(services.Folder() / "mail-key"),
                                     SecretIn(services.Folder() / "smtp-key")}) {
        expectShutOut("a stranger", token);
        for (const char* path : {"Production/user/1", "Production/default"}) ExpectAll(401, token, Reads(path));
    }
}

TEST_F(Rights, EachHasWhatTheirWorkNeeds) {
    ExpectAll(200, "",
              {{"GET", "Production/version"},
               {"GET", "Production/system"},
               {"GET", "Push/bens-device"},
               {"DELETE", "Push/bens-device/m"}});
    ExpectAll(200, ann.token,
              {{"GET", "Production/default/h1"},
               {"GET", "Production/task", "", Where("user_key", "1")},
               {"PUT", "Beta/user/1/a", "2"},
               {"PUT", "Production/task/a/status", R"("Read")"},
               {"POST", "Production/saveas", R"({"user_key":"1"})"},
               {"PATCH", "Production", R"({"task/c":{"user_key":"1"},"user/1/task/c":1,"task/never":null})"}});
    ExpectAll(200, staff.token, {{"PUT", "Production/default/h1", "2"}, {"PUT", "Beta/test_1/a", "2"}});
    ExpectAll(401, staff.token, {{"GET", "Production/user/2"}, {"PUT", "Production/version", "2"}});
}

TEST_F(Rights, WhatACustomerStoresHasAnEndAndWhatMakesRoomIsTaken) {
    constexpr int most = 128, some = 40;  // megabytes
    EXPECT_EQ(Try(ann.token, {"PUT", "Production/user/1/a", Text(9)}), 413) << "in one write";
    Fill("Production/user/1/big", most - some);
    int taken = 0;
    const auto add = [&](const std::string& token, const std::string& owner) {
        const std::string entry = fmt::format(R"({{"user_key":"{}","a":{}}})", owner, Text(1));
        return Try(token, {"PUT", fmt::format("Beta/saveas/{}-{}", owner, taken), entry});
    };
    while (taken < most && add(ann.token, "1") == 200) ++taken;
    EXPECT_EQ(taken, some - 1) << "of all places together";
    EXPECT_EQ(add(ben.token, "2"), 200) << "another's are not counted";

    ExpectAll(413, ann.token, Reads("Production/user/1"));
    ExpectAll(200, ann.token, {{"GET", "Production/user/1/big/1"}});

    Fill("Production/user/1/from-before", some);
    ExpectAll(413, ann.token, {{"PUT", "Production/user/1/new", Text(1)}});
    ExpectAll(200, ann.token,
              {{"PUT", "Production/user/1/big/0", "1"},
               {"PATCH", "Production", R"({"user/1/big/1":null,"user/1/seen":1})"},
               {"DELETE", "Production/user/1/from-before"},
               {"PUT", "Production/user/1/new", Text(1)}});
}

TEST_F(Rights, TheNamesOfAPlaceCountWithItsValue) {
    constexpr int megabytesLeft = 2, levels = 28, nameSize = 700;
    Fill("Production/user/1/big", 128 - megabytesLeft);
    std::string names;
    for (int level = 0; level < levels; ++level) names += '/' + std::string(nameSize, 'n');
    int taken = 0;
    while (taken < 1000 && Try(ann.token, {"PUT", fmt::format("Production/user/1/{}{}", taken, names), "1"}) == 200)
        ++taken;
    EXPECT_NEAR(taken, (megabytesLeft << 20) / (levels * nameSize), 20);
}

TEST_F(Rights, AnEntryCountsForWhatItCostsTheReadersOfItsList) {
    constexpr int megabytesLeft = 1;
    Fill("Production/user/1/big", 128 - megabytesLeft);
    int taken = 0;
    while (taken < 1000 && Try(ann.token, {"POST", "Production/task", R"({"user_key":"1","status":"new"})"}) == 200)
        ++taken;
    EXPECT_NEAR(taken, (megabytesLeft << 20) / 4400, 20);
    ExpectAll(200, ann.token, {{"DELETE", "Production/task/a"}, {"POST", "Production/task", R"({"user_key":"1"})"}});
}

TEST_F(Rights, OnePatchHasAnEnd) {
    std::string places;
    for (int i = 0; i < 5001; ++i) places += fmt::format("{}\"{}\":1", i ? "," : "", i);
    EXPECT_EQ(Try(ben.token, {"PATCH", "Production/user/2", '{' + places + '}'}), 413);
}

TEST_F(Rights, WhatOthersHaveStoredMakesNoWriteSlower) {
    const auto secondsOf50Writes = [&] {
        double least = 1e9;
        for (int round = 0; round < 5; ++round) {
            const auto start = std::chrono::steady_clock::now();
            for (int i = 0; i < 50; ++i) Try(ann.token, {"PUT", "Production/saveas/a", R"({"user_key":"1"})"});
            least = std::min(least, std::chrono::duration<double>(std::chrono::steady_clock::now() - start).count());
        }
        return least;
    };
    const double alone = secondsOf50Writes();
    std::string entries;
    for (int i = 0; i < 50'000; ++i) entries += fmt::format("{}\"o{}\":{{\"user_key\":\"2\"}}", i ? "," : "{", i);
    services.Write("Production/saveas", entries + '}');
    EXPECT_LT(secondsOf50Writes(), 3 * alone);
}

TEST_F(Rights, ADeletedAccountOnlyClearsUpAndNotForLong) {
    Delete(ann);
    ExpectAll(401, ann.token,
              {{"PUT", "Production/user/1/a", "2"},
               {"POST", "Production/task", R"({"user_key":"1"})"},
               {"GET", "Production/default"}});
    ExpectAll(200, ann.token,
              {{"GET", "Production/user/1"}, {"PATCH", "Production", R"({"user/1":null,"task/a":null})"}});
    const std::time_t later = std::time(nullptr) + ::services::Accounts::removalLifetime + 1;
    EXPECT_EQ(services.Backend().accounts.HolderOf(ann.token, later).id, "");
}

TEST_F(Rights, QueuedWritesStayTheirUsersAndListenersDoNot) {
    SetUserToken(ann.token);
    const DatabaseReference anns = DatabaseRoot().Child("Production/user/1");
    std::vector<std::string> heard;
    const Listening listening = anns.Listen({.added = [&](const Snapshot& child) { heard.push_back(child.Key()); },
                                             .failed = [&](const std::string&) { heard.push_back("refused"); }});
    Step(3);
    services.isDown = true;
    Task<> first = anns.Child("a").SetValue(2), second = anns.Child("a").SetValue(3);
    Step(3);
    SetUserToken(ben.token);
    Task<> intrusion = anns.Child("a").SetValue(4);
    Task<> lastStep = AsUser(ann.token, [] { return DatabaseRoot().Child("Production/task/a").Remove(); });
    services.isDown = false;
    Finish(std::move(second));
    EXPECT_THROW(Finish(std::move(intrusion)), DatabaseError);
    Finish(std::move(lastStep));
    services.Write("Production/user/1/secret", "1");
    Pass(5);
    EXPECT_EQ(services.Read("Production/user/1/a"), "3");
    EXPECT_THAT(heard, ElementsAre("a", "refused"));

    SetUserToken("");
    EXPECT_THROW(Finish(DatabaseRoot().Child("Production/user/2").Get()), DatabaseError);
}

TEST_F(Rights, AnOpenStreamEndsWithItsToken) {
    SetUserToken(ann.token);
    std::vector<std::string> heard;
    const Listening listening = DatabaseRoot()
                                    .Child("Production/user/1")
                                    .Listen({.added = [&](const Snapshot& child) { heard.push_back(child.Key()); },
                                             .failed = [&](const std::string&) { heard.push_back("refused"); }});
    Step(3);
    services.Backend().accounts.SetPassword(ann.id, "a-new-one");
    services.Write("Production/user/1/secret", "1");
    Pass(5);
    EXPECT_THAT(heard, ElementsAre("a", "refused"));
}

/// Signatures and SMTP need the real server.
class RightsOnTheWire : public test::LoopTest {
protected:
    RightsOnTheWire() {
        files::Write(file, "builder's");
        ConnectServices(server.settings);
        for (const auto& [bucket, key] : others) WaitFor(Storage().Put(bucket, key, file));
        files::Write(file, "Ann's");
        ConnectServices(Read<ServiceSettings>(files::ReadText(server.folder / "for-customers.json")));
        const std::string form =
            R"({"email":"ann@example.com","password":"password1","password_confirmation":"password1"})";
        Post("/signup-email", form);
        SetUserToken(Post("/login-email", form).At("token_data").At("access_token").Text());
    }
    Node Post(const std::string& path, const std::string& body) {
        return Node::Parse(
            WaitFor(http::Post(Services().api + "/v1.0" + path, body, {{"Authorization", "Bearer " + UserToken()}}))
                .Text());
    }

    test::ServerProcess server;
    const Path file = folder / "picture";
    const std::vector<std::pair<std::string, std::string>> others = {
        {"zimbrel", "Upload/Production/user/2/profile/a.png"},
        {"zimbrel", "Upload/Production/user/12/profile/a.png"},
        {"zimbrel", "Asset/Production/AssetManifest.manifest"},
        {"zimbrel-360", "images/Production/user/2/task/a.jpg"}};
};

TEST_F(RightsOnTheWire, ACustomerChangesObjectsBelowTheirOwnPrefixOnly) {
    const std::string own = "Upload/Production/user/1/profile/a.png";
    const Storage anns, strangers = AsUser("", [] { return Storage(); });
    WaitFor(anns.Put("zimbrel", own, file));
    for (const Storage& storage : {anns, strangers}) {
        EXPECT_THROW(WaitFor(storage.ListBuckets()), HttpError);
        for (const auto& [bucket, key] : others) {
            EXPECT_THROW(WaitFor(storage.Put(bucket, key, file)), HttpError) << key;
            EXPECT_THROW(WaitFor(storage.Delete(bucket, key)), HttpError) << key;
            EXPECT_EQ(WaitFor(http::Get(Services().storage + '/' + bucket + '/' + key)).Text(), "builder's");
        }
    }
    Post("/deleteUser", "{}");
    EXPECT_THROW(WaitFor(anns.Put("zimbrel", own, file)), HttpError);
    WaitFor(anns.Delete("zimbrel", own));
    WaitFor(anns.Delete("zimbrel-360", "images/Production/user/1/task/a.jpg"));
    EXPECT_THROW(WaitFor(http::Get(Services().files + '/' + own)), HttpError);
}

TEST_F(RightsOnTheWire, ACustomerMailsTheBuilderOnly) {
    const std::string builder = Services().contact_mailbox, ben = "ben@example.com";
    const auto post = [&](std::vector<FormField> form) {
        WaitFor(http::Send(
            {.method = "POST", .url = Services().mail, .headers = {{"Authorization", UserToken()}}, .form = form}));
    };
    const auto sent = [&] {
        return std::ranges::count(files::ListBelow(server.folder / "outbox"), "mail",
                                  [](const Path& file) { return file.stem(); });
    };
    const auto before = sent();
    post({{"to", builder}, {"subject", "Hello"}, {"message", "Hello"}});
    WaitFor(SendMail({.to = {builder}, .body = "Hello"}));
    post({{"to", ben}, {"cc", ben}});  // an older package names whom the builder had then
    EXPECT_ANY_THROW(post({{"to", builder}, {"cc: <" + ben + ">", builder}}));
    EXPECT_ANY_THROW(WaitFor(SendMail({.to = {ben}, .body = "Hello"})));
    EXPECT_THAT([&] { WaitFor(SendMail({.to = {builder}, .bcc = {ben}, .body = "Hello"})); },
                ThrowsMessage<MailError>(HasSubstr(ben)));  // the builder gets it all the same
    SetUserToken("guess");
    EXPECT_ANY_THROW(post({{"to", builder}}));
    EXPECT_ANY_THROW(WaitFor(SendMail({.to = {builder}, .body = "Hello"})));
    EXPECT_EQ(sent(), before + 4);
    for (const std::string& key : files::ListBelow(server.folder / "outbox"))
        EXPECT_THAT(files::ReadText(server.folder / "outbox" / key), Not(HasSubstr(ben)));
}

TEST_F(RightsOnTheWire, ACustomersMailsHaveAnEndEachDay) {
    constexpr int mostInADay = 20;
    int sent = 0;
    const auto send = [&] {
        if (sent % 2) return WaitFor(SendMail({.to = {Services().contact_mailbox}, .body = "Hello"}));
        WaitFor(
            http::PostForm(Services().mail, {{"to", Services().contact_mailbox}}, {{"Authorization", UserToken()}}));
    };
    EXPECT_THROW(WaitFor(http::PostForm(Services().mail, {{"message", std::string(300'000, 'x')}},
                                        {{"Authorization", UserToken()}})),
                 HttpError);
    for (; sent < mostInADay; ++sent) ASSERT_NO_THROW(send()) << sent;
    EXPECT_THROW(send(), HttpError);
    ++sent;
    EXPECT_THROW(send(), MailError);
}

}  // namespace
