#include "core/state/SettingApp.h"
#include "delivery/AwsManagement.h"
#include "delivery/FirebaseUserDataManagement.h"
#include "engine/device/Device.h"
#include "engine/device/Preferences.h"
#include "services/Backend.h"
#include "tests/screens/account/AccountTest.h"
#include "tests/support/HungDisk.h"

using engine::Contains, engine::HttpRequest, test::MemoryServices;
using testing::ElementsAre, testing::HasSubstr, testing::IsEmpty;

namespace {

class AccountDeletion : public test::AccountTest {
protected:
    static constexpr const char* wasDeleted = R"({"message":"The account was deleted.","deleted_user_id":1})";
    const std::string picture = "user/1/task/T/a.jpg";

    void SignInWithARender() {
        Spawn<Zimbrel_Zaduv::AwsManagement>();
        JsonRender order;
        order.dicRenderAsset.Add("LQ").dicAssetManifest.Add(picture);
        services.PutObject("Upload/Production/" + picture, "picture");
        services.Write("Production/user/1/task/T", engine::Write(order));
        services.Write("Production/task/T/user_key", R"("1")");
        SignIn();
    }
    /// As the program starts that was ended when the device had these preferences.
    void StartAgain(const std::string& preferences) {
        login->LogOut();
        TakeErrors();
        events.clear();
        engine::FinishBackgroundWork();
        engine::files::Write(Preferences(), preferences);
        engine::preferences::Reload();
        Start(login->LoginToken());
        Settle();
    }
    static engine::Path Preferences() { return engine::device::DataFolder() / "preferences.json"; }

    static void WriteSettings() {
        Start(Zimbrel_Zaduv::FirebaseUserDataManagement::PostUserInformation([](JsonUserInformation&) {}));
    }
};

TEST_F(AccountDeletion, DeletingTheAccountRemovesItsDataAlone) {
    Spawn<Zimbrel_Zaduv::AwsManagement>();
    services.Write("Production/user", R"({"1":{"note":1},"12":{"note":1}})");
    SignIn();
    services.isDown = true;
    Finish(login->DeleteUser(login->currentUser));
    services.isDown = false;
    Settle();
    EXPECT_THAT(ResultPopups(), ElementsAre(HasSubstr("DELETE USER -> Our server did not answer")));
    EXPECT_EQ(services.Read("Production/user/1/note"), "1");

    const engine::Path device = Zimbrel_Zaduv::SettingApp::instance->appInfo->saveUrl;
    for (const char* file : {"Task/user/1/task/a/guide.pdf", "Save/user/1/save/a.jpg", "Task/user/12/task/b/guide.pdf"})
        engine::files::Write(device / file, "hers");
    bool hasWritten = false;  // a change that was on its way is refused meanwhile, and must not end the deletion
    services.intercept = [&](const HttpRequest& request) -> std::optional<engine::TransferEnd> {
        if (Contains(request.url, "/task.json") && !std::exchange(hasWritten, true)) WriteSettings();
        return {};
    };
    Finish(login->DeleteUser(login->currentUser));
    EXPECT_TRUE(StepUntil([&] { return events.back() == "LogOut"; }));
    EXPECT_EQ(services.Read("Production/user"), R"({"12":{"note":1}})");
    EXPECT_THAT(engine::files::ListBelow(device / "Task"), ElementsAre("user/12/task/b/guide.pdf"));
    EXPECT_THAT(engine::files::ListBelow(device / "Save"), IsEmpty());
    EXPECT_THAT(TakeErrors(), ElementsAre(HasSubstr("refused a write")));
    EXPECT_FALSE(IsCovered());
}

TEST_F(AccountDeletion, ADeletionWhoseAnswerIsLostStillRemovesTheDataAndSignsOut) {
    Spawn<Zimbrel_Zaduv::AwsManagement>();
    services.Write("Production/user/1/note", "1");
    SignIn();
    bool isLost = false;
    services.intercept = [&](const HttpRequest& request) -> std::optional<engine::TransferEnd> {
        if (!Contains(request.url, "/deleteUser") || std::exchange(isLost, true)) return {};
        Start(engine::http::Send(request));  // it does arrive
        return engine::TransferEnd{.failure = "Timeout was reached"};
    };
    int told = 0;
    Finish(login->DeleteUser(login->currentUser, [&] { ++told; }));
    EXPECT_TRUE(StepUntil([&] { return events.back() == "LogOut"; }));
    EXPECT_EQ(told, 1);
    EXPECT_EQ(services.Read("Production/user"), "null");
    EXPECT_THAT(ResultPopups(), ElementsAre(HasSubstr("DELETE USER -> Our server did not answer")));
}

TEST_F(AccountDeletion, AStrangersWordInTheAnswersPlaceLeavesTheRemovalToTheNextStart) {
    Spawn<Zimbrel_Zaduv::AwsManagement>();
    services.Write("Production/user/1/note", "1");
    SignIn();
    services.reword = [](const HttpRequest& request, engine::HttpReply& reply) {
        if (Contains(request.url, "/api/")) reply = {401};
    };
    Finish(login->DeleteUser(login->currentUser));
    Settle();
    services.reword = {};
    StartAgain(engine::files::ReadText(Preferences()));
    EXPECT_TRUE(StepUntil([&] { return services.Read("Production/user") == "null"; }));
}

TEST_F(AccountDeletion, AWriteThatIsRefusedBeforeTheDeletionIsAnsweredDoesNotStopIt) {
    Spawn<Zimbrel_Zaduv::AwsManagement>();
    services.Write("Production/user/1/note", "1");
    SignIn();
    const engine::HttpHeader atOnce{"X-At-Once", "yes"};
    const auto isSlow = [&](const HttpRequest& request) {
        return Contains(request.url, "/deleteUser") && engine::HeaderOf(request.headers, atOnce.name).empty();
    };
    int frames = 0;
    services.hold = [&](const HttpRequest& request) {
        if (!isSlow(request)) return false;
        if (frames == 0) {
            HttpRequest arrived = request;
            arrived.headers.push_back(atOnce);
            Start(engine::http::Send(arrived));
        }
        if (frames == 10) WriteSettings();
        return ++frames < 100;
    };
    services.intercept = [&](const HttpRequest& request) {
        return isSlow(request) ? std::optional(MemoryServices::Reply(200, "{}")) : std::nullopt;
    };
    Finish(login->DeleteUser(login->currentUser));
    EXPECT_EQ(events.back(), "LogOut");
    EXPECT_EQ(services.Read("Production/user"), "null");
    EXPECT_THAT(ResultPopups(), IsEmpty());
    EXPECT_THAT(TakeErrors(), ElementsAre(HasSubstr("refused")));
}

TEST_F(AccountDeletion, ADeletionThatNeverArrivedIsNotMadeUpForWhenTheSessionEnds) {
    services.Write("Production/user/1/note", "1");
    SignIn();
    services.isDown = true;
    Finish(login->DeleteUser(login->currentUser));
    services.isDown = false;
    services.Backend().accounts.SetPassword(nok.id, "another-one", "");
    WriteSettings();
    EXPECT_TRUE(StepUntil([&] { return events.back() == "LogOut"; }));
    EXPECT_THAT(ResultPopups(), ElementsAre(HasSubstr("DELETE USER"), HasSubstr("sign in again")));
    EXPECT_THAT(TakeErrors(), ElementsAre(HasSubstr("refused")));
}

TEST_F(AccountDeletion, WhatTakesLongerThanTheSignOutIsStillRemoved) {
    SignInWithARender();
    int frames = 0;
    services.hold = [&](const HttpRequest& request) { return request.url.ends_with(".jpg") && ++frames < 40 * 60; };
    Finish(login->DeleteUser(login->currentUser));
    EXPECT_EQ(events.back(), "LogOut");
    EXPECT_TRUE(services.Object("Upload/Production/" + picture));
    EXPECT_TRUE(StepUntil([&] { return services.Read("Production/user") == "null"; }));
    EXPECT_EQ(services.Read("Production/task"), "null");
    EXPECT_FALSE(services.Object("Upload/Production/" + picture));
    EXPECT_THAT(ResultPopups(), IsEmpty());
}

TEST_F(AccountDeletion, WhatTheServerRemovesByItselfIsNoTrouble) {
    SignInWithARender();
    services.intercept = [&](const HttpRequest& request) -> std::optional<engine::TransferEnd> {
        if (request.url.ends_with("/userInfo")) return MemoryServices::Reply(410, wasDeleted);
        return request.url.ends_with(".jpg") ? std::optional(MemoryServices::Reply(403)) : std::nullopt;
    };
    Finish(login->DeleteUser(login->currentUser));
    Settle();
    EXPECT_EQ(events.back(), "LogOut");
    EXPECT_THAT(ResultPopups(), IsEmpty());
    EXPECT_FALSE(Contains(engine::files::ReadText(Preferences()), address)) << "the next start has nothing to end";
    TakeErrors();
}

TEST_F(AccountDeletion, WhatTheNextStartGoesOnWithIsNotCalledLeft) {
    SignInWithARender();
    services.intercept = [&](const HttpRequest& request) {
        const bool fails = request.url.ends_with(".jpg") || request.url.ends_with("/userInfo");
        return fails ? std::optional(MemoryServices::Reply(503)) : std::nullopt;
    };
    Finish(login->DeleteUser(login->currentUser));
    Settle();
    EXPECT_THAT(ResultPopups(), IsEmpty());
    EXPECT_TRUE(Contains(engine::files::ReadText(Preferences()), address));
    TakeErrors();
}

TEST_F(AccountDeletion, OneMadeElsewhereIsToldAndLeavesNothingHereButNoOther410Does) {
    const engine::Path device = settings->appInfo->saveUrl;
    const auto start = [this] { StartAgain(engine::files::ReadText(Preferences())); };
    const auto save = [this] {
        Start(login->EditUser([](UserJson&) {}));
        Settle();
    };
    const struct {
        std::function<void()> happens;
        const char *request, *answer, *told;
    } cases[]{
        {start, "/userInfo", wasDeleted, "Your account was deleted"},
        {save, "/userInfo", wasDeleted, "Your account was deleted"},
        {start, "/userInfo", "<h1>410 Gone</h1>", "Please sign in again"},
        {start, "/userInfo", R"({"message":"Gone"})", "Please sign in again"},
        {save, "/editInfo", wasDeleted, "SAVE PROFILE -> Not Succesfully"},
    };
    for (const auto& [happens, request, answer, told] : cases) {
        SignIn();
        for (const char* folder : {"Task", "Save", "unsent/Production"})
            for (const char* user : {"1", "12"}) engine::files::Write(device / folder / "user" / user / "a", "theirs");
        services.intercept = [&](const HttpRequest& each) {
            return each.url.ends_with(request) ? std::optional(MemoryServices::Reply(410, answer)) : std::nullopt;
        };
        happens();
        services.intercept = {};
        const bool isGone = answer == wasDeleted && Contains(request, "userInfo");
        for (const char* folder : {"Task", "Save", "unsent/Production"}) {
            EXPECT_EQ(engine::files::FolderExists(device / folder / "user/1"), !isGone) << folder << answer;
            EXPECT_TRUE(engine::files::Exists(device / folder / "user/12/a")) << folder << answer;
        }
        EXPECT_EQ(AccountApi::StoredToken().has_value(), !isGone) << answer;
        EXPECT_THAT(ResultPopups().back(), HasSubstr(told));
        engine::files::RemoveFolder(device / "unsent");
        login->LogOut();
    }
}

TEST_F(AccountDeletion, OneMadeElsewhereAlsoTakesWhatIsOnItsWayToTheDisk) {
    SignIn();
    const engine::Path own = engine::Path(settings->appInfo->saveUrl) / "Save/user/1";
    {
        const test::HungDisk disk;
        Start(engine::OnDisk([own] { engine::files::Write(own / "a.jpg", "hers"); }));
        AccountApi::accountDeleted(1);
        disk.Pass(1);
    }
    Settle();
    EXPECT_FALSE(engine::files::FolderExists(own));
}

TEST_F(AccountDeletion, WhatCouldNotBeRemovedIsNotToldToTheNextUser) {
    Spawn<Zimbrel_Zaduv::AwsManagement>();
    JsonRender order;
    order.dicRenderAsset.Add("LQ").dicAssetManifest.Add("user/1/task/T/a.jpg");
    services.Write("Production/user/1/task/T", engine::Write(order));
    services.AddUser("dao@example.com", secret);
    SignIn();
    bool isHeld = true, isAsked = false;
    services.hold = [&](const HttpRequest& request) { return isHeld && request.url.ends_with(".jpg"); };
    services.intercept = [&](const HttpRequest& request) -> std::optional<engine::TransferEnd> {
        if (!request.url.ends_with(".jpg")) return {};
        isAsked = true;
        return MemoryServices::Reply(403);
    };
    Finish(login->DeleteUser(login->currentUser));
    SignIn("dao@example.com");
    isHeld = false;
    EXPECT_TRUE(StepUntil([&] { return isAsked; }));
    Pass(5);
    EXPECT_EQ(login->currentUser.email, "dao@example.com");
    EXPECT_THAT(TakeErrors(), Contains(HasSubstr("could not be removed")));
    EXPECT_THAT(ResultPopups(), IsEmpty());
}

TEST_F(AccountDeletion, TheServerIsAskedOnceTheDiskKeepsTheNoteForTheNextStart) {
    Spawn<Zimbrel_Zaduv::AwsManagement>();
    SignIn();
    const auto isAsked = [&] {
        return std::ranges::any_of(services.requests, [](const auto& one) { return Contains(one.url, "/deleteUser"); });
    };
    std::optional<Task<bool>> deletion;
    {
        const test::HungDisk disk;
        deletion = login->DeleteUser(login->currentUser);
        disk.Pass(1);
        EXPECT_FALSE(isAsked());
    }
    Finish(std::move(*deletion));
    EXPECT_TRUE(isAsked());
}

TEST_F(AccountDeletion, ADeletionThatWasCutShortIsEndedByTheNextStart) {
    SignInWithARender();
    std::string preferences;
    services.intercept = [&](const HttpRequest& request) -> std::optional<engine::TransferEnd> {
        if (!request.url.ends_with(".jpg")) return {};
        if (preferences.empty()) preferences = engine::files::ReadText(Preferences());
        return MemoryServices::Reply(403);
    };
    Finish(login->DeleteUser(login->currentUser));
    services.intercept = {};
    ASSERT_NE(services.Read("Production/user"), "null");
    EXPECT_FALSE(Contains(preferences, secret));

    services.reword = [](const HttpRequest& request, engine::HttpReply& reply) {
        if (Contains(request.url, "/api/"))
            reply = {403, engine::ToBytes("<h1>Access denied"), {{"Content-Type", "text/html"}}};
    };
    StartAgain(preferences);
    EXPECT_TRUE(Contains(engine::files::ReadText(Preferences()), address)) << "a proxy knows of no account";
    services.reword = {};
    const std::size_t popups = ResultPopups().size();

    StartAgain(preferences);
    EXPECT_THAT(events, ElementsAre("GoSuggest"));
    EXPECT_TRUE(StepUntil([&] { return services.Read("Production/user") == "null"; }));
    EXPECT_EQ(services.Read("Production/task"), "null");
    EXPECT_FALSE(services.Object("Upload/Production/" + picture));
    EXPECT_EQ(ResultPopups().size(), popups) << "nothing is amiss";
    EXPECT_FALSE(Contains(engine::files::ReadText(Preferences()), address));
}

TEST_F(AccountDeletion, WhoHasSignedUpAnewBeforeTheNextStartFindsNothingOfTheDeletedAccountThere) {
    SignInWithARender();
    std::string preferences;  // of a device that was signed out while the removal went on
    services.hold = [&](const HttpRequest& request) {
        if (preferences.empty() && !AccountApi::StoredToken()) preferences = engine::files::ReadText(Preferences());
        return request.url.ends_with(".jpg") && preferences.empty();
    };
    Finish(login->DeleteUser(login->currentUser));
    ASSERT_TRUE(StepUntil([&] { return services.Read("Production/user") == "null"; }));
    ASSERT_TRUE(Contains(preferences, address));
    services.hold = {};

    services.AddUser(address, secret);
    const engine::Path device = Zimbrel_Zaduv::SettingApp::instance->appInfo->saveUrl;
    engine::FinishBackgroundWork();  // which may still be removing the old account's folder
    engine::files::Write(device / "Task/user/1/task/T/a.jpg", "hers");
    StartAgain(preferences);
    EXPECT_FALSE(engine::files::FolderExists(device / "Task/user/1"));
    EXPECT_FALSE(Contains(engine::files::ReadText(Preferences()), address));
    EXPECT_THAT(ResultPopups(), IsEmpty());
}

TEST_F(AccountDeletion, TheNextStartKeepsAnAccountWhoseDeletionNeverArrived) {
    Spawn<Zimbrel_Zaduv::AwsManagement>();
    services.Write("Production/user/1/note", "1");
    SignIn();
    services.isDown = true;
    Finish(login->DeleteUser(login->currentUser));
    services.isDown = false;
    StartAgain(engine::files::ReadText(Preferences()));
    EXPECT_EQ(login->currentUser.userId, nok.id);
    EXPECT_EQ(services.Read("Production/user/1/note"), "1");
    EXPECT_FALSE(Contains(engine::files::ReadText(Preferences()), address));
}

TEST_F(AccountDeletion, DeletingTheAccountRemovesItsFilesAndSharedEntriesOrKeepsWhatNamesThem) {
    using Zimbrel_Zaduv::AwsManagement;
    Spawn<AwsManagement>();
    for (const bool isRefused : {false, true}) {
        const std::string email = isRefused ? "lek@example.com" : "dao@example.com";
        const std::string id = std::to_string(services.AddUser(email, secret).id), own = "user/" + id;
        JsonRender order;
        JsonCardInfo card;
        const auto list = [&](DictionaryOfStringAndJsonAssetManifest& manifest, const std::string& key) {
            manifest.Add(key).s3Bucket_name = AwsManagement::MainBucket();
            services.PutObject("Upload/Production/" + key, "picture");
        };
        list(order.dicRenderAsset.Add("LQ").dicAssetManifest, own + "/task/T/a.jpg");
        list(card.jsonDicTaskSaveAs.dicJsonTaskSaveAs.Add("S").jsonSaveAs.dicAssetManifest, own + "/save/S/a.jpg");
        services.Write("Production/" + own + "/task/T", engine::Write(order));
        services.Write("Production/" + own + "/save/saveas/room", engine::Write(card));
        services.Write("Production/" + own + "/save/saveas/unreadable",
                       R"({"jsonDicTaskSaveAs":{"dicJsonTaskSaveAs":5}})");
        // The user has deleted their copies of the last two before.
        const std::vector<std::string> shared{"task/T", "saveas/S", "task/old", "collection/old"};
        for (const std::string& entry : shared) services.Write("Production/" + entry + "/user_key", '"' + id + '"');
        services.Write("Production/task/other/user_key", R"("12")");
        SignIn(email);
        services.intercept = [&](const HttpRequest& request) {
            const bool fails = request.url.ends_with(".jpg") || request.url.ends_with("/userInfo");
            return isRefused && fails ? std::optional(MemoryServices::Reply(403)) : std::nullopt;
        };
        events.clear();
        Finish(login->DeleteUser(login->currentUser));
        ASSERT_TRUE(StepUntil([&] { return !events.empty() && events.back() == "LogOut"; }, 130));
        Settle();
        for (const char* file : {"/task/T/a.jpg", "/save/S/a.jpg"})
            EXPECT_EQ(services.Object("Upload/Production/" + own + file).has_value(), isRefused);
        EXPECT_EQ(services.Read("Production/" + own) != "null", isRefused);
        for (const std::string& node : shared)
            EXPECT_EQ(services.Read("Production/" + node) != "null", isRefused) << node;
        EXPECT_EQ(services.Read("Production/task/other/user_key"), R"("12")");
        EXPECT_EQ(ResultPopups().size(), isRefused ? 1u : 0u);
        services.intercept = {};
    }
    TakeErrors();
}

}  // namespace
