/// Two devices and two users at one room. What is written past the client comes from the other device.
#include "core/helpers/HelpTool.h"
#include "core/state/UserManagement.h"
#include "engine/device/Device.h"
#include "tests/delivery/DeliveryTest.h"

#include <sys/stat.h>
#include <random>
#include <set>

namespace test {
namespace {

using engine::Write;
using Pieces = std::set<std::string>;

/// A room that is no more than its products, of which each edit adds one.
class DesignGateTest : public DeliveryTest {
protected:
    void SetUp() override {
        LaunchUpdated();
        SignIn(7);
    }
    static JsonDefaultValue DesignOf(const Pieces& pieces) {
        JsonDefaultValue design;
        for (const std::string& piece : pieces) design.products.push_back({.original_sku = piece});
        return design;
    }
    static Pieces PiecesOf(const JsonDefaultValue& design) {
        Pieces pieces;
        for (const JsonProductValue& product : design.products) pieces.insert(product.original_sku);
        return pieces;
    }
    std::string PathFor(int user) const { return HelpTool::GetRecontinueKey(Room(std::to_string(user)), "Production"); }
    Pieces StoredOf(int user = 7) { return PiecesOf(services.ReadAs<JsonDefaultValue>(PathFor(user))); }
    void EditThere(const std::string& piece, int user = 7) {
        Pieces pieces = StoredOf(user);
        pieces.insert(piece);
        services.Write(PathFor(user), Write(DesignOf(pieces)));
    }

    /// Opens the signed-in user's room.
    void Enter() {
        key = Room(Z::UserManagement::instance->userKey);
        const auto design = Finish(rooms->GetFirebaseRoomJsonValue(key));
        here = PiecesOf(*design);
        from = {Fingerprint(*design), true};
    }
    void Edit(const std::string& piece) {
        here.insert(piece);
        const auto design = MakeShared<JsonDefaultValue>(DesignOf(here));
        EXPECT_TRUE(rooms->Keep(HelpTool::GetRecontinueKey(key, "Production"), design, from));
        from.design = Fingerprint(*design);
    }
    void SignOut() { Z::UserManagement::userChanged(), Z::UserManagement::instance->userKey = ""; }
    /// Nothing that this one has not put on the disk by now is there any more.
    void Kill() {
        const bool wasDown = std::exchange(services.isDown, true);
        engine::ConnectServices(engine::ServiceSettings(engine::Services()));
        LaunchUpdated();
        services.isDown = wasDown;
        TakeErrors();
    }
    void RefuseWrites() {
        services.intercept = [](const engine::HttpRequest& request) {
            return request.method == "GET" ? std::nullopt : std::optional(MemoryServices::Reply(403));
        };
    }

    AppDataKey key;
    Pieces here;  ///< in the open room
    Z::Origin from;
};

TEST_F(DesignGateTest, ADesignGoesOutOnlyOverTheOneThatItGrewFrom) {
    EditThere("bed");
    Enter();
    Edit("sofa");
    Pass(1);
    EXPECT_EQ(StoredOf(), Pieces({"bed", "sofa"}));
    EXPECT_FALSE(rooms->IsBehind());

    for (const bool isOurs : {true, false}) {
        EditThere(isOurs ? "lamp" : "rug");
        const Pieces theirs = StoredOf();
        Edit(isOurs ? "table" : "shelf");
        Pass(20);
        EXPECT_EQ(StoredOf(), theirs);
        EXPECT_TRUE(rooms->IsContested(key) && rooms->IsBehind());
        EXPECT_EQ(PiecesOf(*Finish(rooms->GetFirebaseRoomJsonValue(key))), here) << "neither goes before the answer";

        rooms->Choose(key, isOurs);
        Pass(1);
        EXPECT_FALSE(rooms->IsContested(key) || rooms->IsBehind());
        EXPECT_EQ(StoredOf(), isOurs ? here : theirs);
        EXPECT_EQ(PiecesOf(*Finish(rooms->GetFirebaseRoomJsonValue(key))), StoredOf());
    }
}

TEST_F(DesignGateTest, ADesignThatOpensTheRoomReplacesTheLastOneAsThisDeviceKnowsIt) {
    const auto open = [&](const std::string& piece) {
        from = {"", true};  // the room has shown nothing before it
        here = {};
        Edit(piece);
        Pass(5);
    };
    EditThere("bed");
    Enter();
    open("first");
    EXPECT_EQ(StoredOf(), Pieces({"first"}));

    EditThere("lamp");  // nobody here has heard of that
    for (const char* piece : {"second", "third"}) {
        open(piece);
        EXPECT_EQ(StoredOf(), Pieces({"first", "lamp"}));
        EXPECT_TRUE(rooms->IsContested(key)) << "the question is not answered by opening another";
    }
}

TEST_F(DesignGateTest, WhatAnotherDeviceStoresBetweenLookAndWriteStays) {
    EditThere("bed");
    Enter();
    bool hasCrossed = false;
    services.intercept = [&](const engine::HttpRequest& request) -> std::optional<engine::TransferEnd> {
        if (request.method == "PUT" && !std::exchange(hasCrossed, true)) EditThere("lamp");
        return {};
    };
    Edit("sofa");
    Pass(3);
    EXPECT_EQ(StoredOf(), Pieces({"bed", "lamp"}));
    EXPECT_TRUE(rooms->IsContested(key));
}

TEST_F(DesignGateTest, WhatTheUserOrdersDuringAWriteReplacesWhateverIsStoredByThen) {
    Enter();
    int looks = 0, writes = 0;
    services.intercept = [&](const engine::HttpRequest& request) -> std::optional<engine::TransferEnd> {
        if (request.method == "GET" && ++looks == 2) EditThere("lamp");
        if (request.method == "PUT" && ++writes == 1) from.design = Z::Origin::anything, Edit("table");
        return {};
    };
    Edit("sofa");
    Pass(3);
    EXPECT_EQ(StoredOf(), Pieces({"sofa", "table"}));
    EXPECT_FALSE(rooms->IsBehind());
}

TEST_F(DesignGateTest, WhatWasNeverShownWholeIsNotStored) {
    EditThere("bed");
    Enter();
    EXPECT_FALSE(rooms->Keep(PathFor(7), MakeShared<JsonDefaultValue>(), {from.design, false}));
    Pass(1);
    EXPECT_EQ(StoredOf(), Pieces({"bed"}));
}

TEST_F(DesignGateTest, AnUnsentDesignOutlivesTheProgramForItsUserAlone) {
    services.isDown = true;
    services.Write(PathFor(7), Write(DesignOf({"bed"})));
    key = Room("7");
    from = {Fingerprint(DesignOf({"bed"})), true};
    here = {"bed"};
    Edit("sofa");
    Pass(0.5);

    const engine::Path kept = engine::device::DataFolder() / "unsent";
    ASSERT_EQ(engine::files::ListBelow(kept).size(), 1u);
    struct stat file{};
    ASSERT_EQ(stat((kept / engine::files::ListBelow(kept)[0]).c_str(), &file), 0);
    EXPECT_EQ(file.st_mode & 0777, 0600u);

    Kill();
    services.isDown = false;
    SignIn(8);
    Pass(5);
    EXPECT_EQ(services.Read("Production/user/8"), "null");
    EXPECT_EQ(StoredOf(), Pieces({"bed"}));
    EXPECT_FALSE(rooms->IsBehind());
    SignOut();
    SignIn(7);
    Pass(1);
    EXPECT_EQ(StoredOf(), Pieces({"bed", "sofa"}));
    EXPECT_THAT(engine::files::ListBelow(kept), IsEmpty());
}

TEST_F(DesignGateTest, AnAnswerThatTheKilledProgramMissedIsNoConflict) {
    EditThere("bed");
    Enter();
    services.intercept = [&](const engine::HttpRequest& request) -> std::optional<engine::TransferEnd> {
        if (request.method != "PUT") return {};
        services.Write(PathFor(7), request.body);
        services.isDown = true;
        return engine::TransferEnd{.reply = {}, .failure = "the answer is lost"};
    };
    Edit("sofa");
    ASSERT_TRUE(StepUntil([&] { return services.isDown; }));
    services.intercept = {};
    Edit("lamp");
    Pass(0.5);
    Kill();
    services.isDown = false;
    SignIn(7);
    Pass(2);
    EXPECT_FALSE(rooms->IsContested(Room("7")));
    EXPECT_EQ(StoredOf(), Pieces({"bed", "sofa", "lamp"}));
}

TEST_F(DesignGateTest, ADeviceThatCannotKeepDesignsStillSignsInAndStores) {
    const engine::Path kept = engine::device::DataFolder() / "unsent";
    engine::files::Write(kept / "notes.txt", "not a design");
    engine::files::Write(kept / (PathFor(7) + ".json"), "{\"des");
    SignOut();
    SignIn(7);
    Enter();
    Edit("bed");
    Pass(1);
    EXPECT_EQ(StoredOf(), Pieces({"bed"}));

    std::filesystem::remove_all(kept);
    std::filesystem::create_directory_symlink("/proc", kept);  // where nobody can write
    std::vector<std::string> told;
    const auto telling = setback.Subscribe([&](const std::string& text) { told.push_back(text); });
    Edit("sofa");
    Pass(10);
    EXPECT_EQ(StoredOf(), Pieces({"bed", "sofa"}));
    EXPECT_THAT(told, IsEmpty()) << "the server has it";
    services.isDown = true;
    for (const char* piece : {"lamp", "rug", "chair"}) Edit(piece), Pass(10);
    EXPECT_THAT(told, ElementsAre("saving.device-full")) << "once";
    EXPECT_THAT(TakeErrors(), Contains(HasSubstr("cannot keep an unsent design")));
    std::filesystem::remove(kept);
}

/// Each edit adds a piece; only the user's own answer may take one away.
class NoEditIsLost : public DesignGateTest, public testing::WithParamInterface<int> {
protected:
    int User() const { return engine::ParseInt(Z::UserManagement::instance->userKey).value_or(0); }
    std::string NewPiece(int user) {
        const std::string piece = fmt::format("{}-{}", user, ++pieces);
        edits[user].insert(piece);
        return piece;
    }
    void Answer() {
        if (!rooms->IsContested(key)) return;
        const Pieces theirs = StoredOf(User());
        const bool isOurs = random() % 2;
        for (const std::string& piece : isOurs ? theirs : here)
            if (!(isOurs ? here : theirs).contains(piece)) edits[User()].erase(piece);
        rooms->Choose(key, isOurs);
        if (!isOurs) Enter();
    }
    void BeginTrouble() {
        const auto kind = random() % 3;
        if (kind == 0) services.isDown = true;
        if (kind == 1) services.hold = [](const engine::HttpRequest&) { return true; };
        if (kind == 2) RefuseWrites();
    }
    void EndTrouble() {
        services.isDown = false;
        services.hold = {};
        services.intercept = {};
    }
    void ChangeUser(int user) {
        SignOut();
        SignIn(user);
        isInRoom = false;
    }

    std::mt19937 random{unsigned(GetParam())};
    std::map<int, Pieces> edits;
    int pieces = 0;
    bool isInRoom = false, isTroubled = false;
};

TEST_P(NoEditIsLost, WhateverHappensBetweenTwoDevices) {
    for (int sequence = 0; sequence < 50; ++sequence) {
        std::string story;
        for (int step = 0; step < 12; ++step) {
            const auto choice = random() % 16;
            story += fmt::format(" {}", choice);
            if (choice < 6 && isInRoom) Edit(NewPiece(User()));
            else if (choice < 8 && !isTroubled) Enter(), isInRoom = true;
            else if (choice < 10) EditThere(NewPiece(7), 7);
            else if (choice < 12) std::exchange(isTroubled, !isTroubled) ? EndTrouble() : BeginTrouble();
            else if (choice == 12) Pass(1), Kill(), SignIn(7), isInRoom = false;
            else if (choice == 13) ChangeUser(User() == 7 ? 8 : 7);
            else if (choice == 14 && isInRoom) Answer();
            Pass(double(random() % 4) * 0.4);
        }
        EndTrouble();
        isTroubled = false;
        for (const int user : {8, 7}) {
            ChangeUser(user);
            Pass(3);
            Enter();
            for (int questions = 0; questions < 3 && rooms->IsContested(key); ++questions) Answer(), Pass(2);
            const Pieces stored = StoredOf(user);
            for (const std::string& piece : std::exchange(edits[user], stored))
                ASSERT_TRUE(stored.contains(piece)) << piece << " in sequence " << sequence << ":" << story;
            ASSERT_FALSE(rooms->IsBehind());
        }
        TakeErrors();
    }
}
INSTANTIATE_TEST_SUITE_P(Seeds, NoEditIsLost, testing::Range(0, 20));

}  // namespace
}  // namespace test
