/// A customer's own room in the whole product, and the same customer's other device, which writes past the client.
#include "core/hub/ScreenController.h"
#include "core/records/Designs.h"
#include "designs/ProductController.h"
#include "engine/objects/World.h"
#include "engine/scenes/Scenes.h"
#include "engine/ui/Hand.h"
#include "room/editing/FurnitureGameObject.h"
#include "room/editing/TouchController.h"
#include "room/editing/UndoController.h"
#include "room/editing/UndoState.h"
#include "screens/account/ZimbrelLogin.h"
#include "services/Backend.h"
#include "tests/support/AppTest.h"

#include <random>

namespace {

using testing::HasSubstr, testing::StartsWith;

class OpenRoomTest : public test::AppTest {
protected:
    void SetUp() override {
        user = SignInNew();
        path = PathOf(user);
    }
    static std::string PathOf(const test::MemoryServices::User& of) {
        return fmt::format("Production/user/{}/data/default/b-1/p1/h1/livingroom/L/recontinue", of.id);
    }
    void Enter() {
        Tap("Recommended/Cell"), Tap("HouseStyle/Start"), Tap("HousePlan/Enter");
        ASSERT_TRUE(StepUntil([] { return IsShown("FeatureBar/Furniture"); }));
        Pass(3);
        if (IsShown("ViewLesson/Exit")) Tap("ViewLesson/Exit");
    }
    void PlaceSofa() {
        Tap("FeatureBar/Furniture"), Tap("Products/\"Rin 3-seat sofa\""), Tap("ProductInfo/Use");
        Pass(5);
        if (IsShown("ProductLesson/Exit")) Tap("ProductLesson/Exit");
    }
    static void LetGo() { TouchController::instance->ResetCurrentITouchable(false); }
    static std::size_t PiecesHere() { return engine::world.FindAll<FurnitureGameObject>().size(); }
    JsonDefaultValue Stored() const { return services.ReadAs<JsonDefaultValue>(path); }
    std::size_t Pieces() const { return Stored().products.size(); }
    /// The other device puts five pieces in the place of the newest.
    void EditThere() {
        JsonDefaultValue design = Stored();
        design.products.pop_back();
        for (int i = 1; i <= 5; ++i) {
            JsonProductValue piece = design.products.at(0);
            piece.position.y += float(i);
            design.products.push_back(piece);
        }
        services.Write(path, engine::Write(design));
    }
    void ChangePasswordElsewhere() { services.Backend().accounts.SetPassword(user.id, "another-one", ""); }
    void ExpectSignOut() {
        EXPECT_THAT(TakePopup(), HasSubstr("will be saved once you sign in"));
        TakeErrors();
    }

    test::MemoryServices::User user;
    std::string path;
};

TEST_F(OpenRoomTest, FollowsTheOtherDeviceWhileNobodyWorksHere) {
    Enter();
    PlaceSofa();
    const std::size_t pieces = Pieces();
    EditThere();
    const std::string theirs = services.Read(path);
    Pass(10);
    EXPECT_EQ(PiecesHere(), pieces) << "the sofa is still chosen";
    LetGo();
    for (int frames = 0; frames < 300; ++frames, Step()) ASSERT_FALSE(IsShown("Overlay"));
    EXPECT_EQ(PiecesHere(), pieces + 4);
    EXPECT_TRUE(UndoController::instance->undoList.empty());
    Pass(30);
    EXPECT_EQ(services.Read(path), theirs) << "who follows stores nothing";

    EditThere();
    Pass(1);
    EXPECT_EQ(PiecesHere(), pieces + 4) << "the other may be in the middle of something";
    Pass(5);
    EXPECT_EQ(PiecesHere(), pieces + 8);

    PlaceSofa();
    EXPECT_EQ(Pieces(), pieces + 9);
}

TEST_F(OpenRoomTest, WhoHasChangedOneRoomOnTwoDevicesIsAskedWhichDesignSheKeeps) {
    Enter();
    for (const bool isOffline : {false, true})
        for (const char* answer : {"Ours", "Theirs"}) {
            SCOPED_TRACE(fmt::format("{} {}", isOffline, answer));
            PlaceSofa();
            services.isDown = isOffline;
            if (!isOffline) EditThere();
            Tap("History/Undo");
            Pass(isOffline ? 600 : 5);
            if (isOffline) EditThere();
            const std::string theirs = services.Read(path);
            const std::size_t ours = PiecesHere();
            services.isDown = false;
            LetGo();
            Pass(20);
            EXPECT_EQ(services.Read(path), theirs);
            EXPECT_THAT(Read("ChangedElsewhere/Panel"), StartsWith("This room was changed on another device"));
            Tap(std::string("ChangedElsewhere/") + answer);
            Pass(5);
            if (answer == std::string("Ours")) EXPECT_EQ(Pieces(), ours);
            else EXPECT_EQ(services.Read(path), theirs);
            EXPECT_EQ(PiecesHere(), Pieces());
            EXPECT_FALSE(IsShown("ChangedElsewhere/Ours") || IsShown("NotSaved"));
            TakeErrors();
        }
}

TEST_F(OpenRoomTest, ADesignWaitsForItsUserWhoeverSignsInBefore) {
    Enter();
    ChangePasswordElsewhere();
    PlaceSofa();
    ExpectSignOut();
    EXPECT_EQ(services.Read(path), "null");
    const auto other = services.AddUser("mai@example.com", secret);
    services.Write(fmt::format("Production/user/{}/user_information/first_pass", other.id), "true");
    services.intercept = [this](const engine::HttpRequest& request) {
        EXPECT_THAT(request.url, testing::Not(HasSubstr(path))) << "asked by somebody else";
        return std::optional<engine::TransferEnd>();
    };
    SignIn("mai@example.com");
    Pass(60);
    EXPECT_EQ(services.Read(PathOf(other)), "null");
    services.intercept = nullptr;
    Tap("Head/Menu"), Tap("SideMenu/SignOut");
    SignIn("nok@example.com", "another-one");
    Pass(5);
    EXPECT_GT(Pieces(), 1u);
}

TEST_F(OpenRoomTest, AfterAnEndedSessionTheOtherDevicesDesignIsNotReplaced) {
    Enter();
    PlaceSofa();
    ChangePasswordElsewhere();
    Tap("History/Undo");
    ExpectSignOut();
    EditThere();
    const std::string theirs = services.Read(path);
    Pass(3600);
    SignIn("nok@example.com", "another-one");
    Pass(20);
    EXPECT_EQ(services.Read(path), theirs);
    Enter();
    Tap("ChangedElsewhere/Theirs");
    Pass(5);
    EXPECT_EQ(PiecesHere(), Pieces());
    EXPECT_EQ(services.Read(path), theirs);
}

struct SomeEdit : UndoState {
    explicit SomeEdit(Ref<GameObject> target) : UndoState(target) {}
    void Undo() override {}
    void Redo() override {}
};

/// Edits, outages, ended sessions, killed programs and another user, in any order.
class TwoDevicesAtOneRoom : public OpenRoomTest, public testing::WithParamInterface<int> {
protected:
    static bool IsInRoom() { return IsShown("FeatureBar/Furniture"); }
    std::string There() const { return Fingerprint(Stored()); }

    void EditHere() {
        GameObject& piece = engine::world.FindAll<FurnitureGameObject>()[0]->Owner();
        piece.SetPosition({piece.Position().x, float(++edits) / 1000, piece.Position().z});
        UndoController::instance->RegisterUndoState(std::make_unique<SomeEdit>(&piece), true);
        latest = Fingerprint(Zimbrel_Zaduv::ProductController::Snapshot());
    }
    void EditThere() {
        JsonDefaultValue design = Stored();
        design.products.at(0).position.y = float(++edits) / 1000;
        services.Write(path, engine::Write(design));
        latest = There();
    }
    void ComeOrGo() {
        if (!IsInRoom()) return Enter();
        Tap("Room/Back");
        if (IsShown("SaveReminder/Leave")) Tap("SaveReminder/Leave");
        Pass(2);
        Zimbrel_Zaduv::ScreenController::instance->CallEvent("BackHomeFeed");
    }
    void EndSession() {
        password = fmt::format("another-{}", ++edits);
        services.Backend().accounts.SetPassword(user.id, password, "");
        if (IsInRoom()) EditHere();
        else Zimbrel_Zaduv::ZimbrelLogin::instance->LogOut();
        ASSERT_TRUE(StepUntil([] { return IsShown("SignIn"); }));
        Dismiss();
    }
    static void Dismiss() {
        while (IsShown("ResultPopup/OK")) engine::hand::Tap("ResultPopup/OK"), engine::loop.Step(frame * 20);
    }
    void Kill() {
        Pass(1);
        services.isDown = true;
        engine::world.Clear();
        engine::ConnectServices(engine::ServiceSettings(engine::Services()));
        services.isDown = false;
        engine::scenes::Load("Main");
        ASSERT_TRUE(StepUntil([] { return IsShown("MenuBar/Account"); }));
    }
    void Answer() {
        const bool isOurs = random() % 2;
        latest = isOurs ? Fingerprint(Zimbrel_Zaduv::ProductController::Snapshot()) : There();
        Tap(isOurs ? "ChangedElsewhere/Ours" : "ChangedElsewhere/Theirs");
        Pass(5);
    }

    std::mt19937 random{unsigned(GetParam())};
    int edits = 0;
    std::string latest;  ///< the last design of either device, or the one that was chosen
    std::string password = secret;
};

TEST_P(TwoDevicesAtOneRoom, EndsWithTheLastEditOfEitherUnlessTheUserHasChosen) {
    Enter();
    EditHere();
    Pass(2);
    std::string story;
    for (int step = 0; step < 12; ++step) {
        const auto choice = random() % 10;
        story += fmt::format(" {}", choice);
        SCOPED_TRACE(story);
        if (choice < 3 && IsInRoom()) EditHere();
        else if (choice < 5) EditThere();
        else if (services.isDown ? choice > 7 : choice < 7) services.isDown = !services.isDown;
        else if (services.isDown) continue;
        else if (choice == 7) ComeOrGo();
        else if (choice == 8) Kill();
        else {
            EndSession();
            if (random() % 2) {
                const std::string other = fmt::format("mai{}@example.com", ++edits);
                services.Write(
                    fmt::format("Production/user/{}/user_information/first_pass", services.AddUser(other, secret).id),
                    "true");
                SignIn(other);
                Pass(5);
                Zimbrel_Zaduv::ZimbrelLogin::instance->LogOut();
            }
            if (random() % 2) EditThere();
            SignIn("nok@example.com", password);
        }
        Pass(8);
        Dismiss();
        Pass(8);
        if (services.isDown) continue;
        if (IsShown("ChangedElsewhere/Ours")) Answer();
        if (!IsShown("NotSaved")) ASSERT_EQ(There(), latest);
    }
    services.isDown = false;
    Pass(20);
    if (!IsInRoom()) Enter();
    Dismiss();
    Pass(8);
    if (IsShown("ChangedElsewhere/Ours")) Answer();
    EXPECT_FALSE(IsShown("NotSaved"));
    EXPECT_EQ(There(), latest) << story;
    EXPECT_EQ(PiecesHere(), Pieces());
    TakeErrors();
}
INSTANTIATE_TEST_SUITE_P(Seeds, TwoDevicesAtOneRoom, testing::Range(0, 20));

}  // namespace
