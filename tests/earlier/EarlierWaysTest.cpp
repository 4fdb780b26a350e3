// The earlier ways into a room: by cards, and by lists and plans.
#include "core/helpers/HelpTool.h"
#include "earlier/core/DataManagement.h"
#include "earlier/core/ScreenController.h"
#include "earlier/core/UserManagement.h"
#include "earlier/delivery/FirebaseProgressManagement.h"
#include "earlier/designs/PriceController.h"
#include "earlier/room/PaintController.h"
#include "earlier/screens/account/ZimbrelLogin.h"
#include "earlier/screens/home/FavoriteController.h"
#include "earlier/screens/home/UserCards.h"
#include "earlier/screens/selection/ScrollViewManagement.h"
#include "engine/device/Device.h"
#include "engine/input/Screen.h"
#include "engine/input/WindowEvents.h"
#include "engine/ui/Hand.h"
#include "engine/ui/Image.h"
#include "engine/ui/Phrase.h"
#include "engine/ui/ScrollView.h"
#include "room/editing/furniture/FurnitureGameObject.h"
#include "room/editing/touch/ToolController.h"
#include "room/editing/touch/TouchController.h"
#include "room/scene/CamerasController.h"
#include "room/scene/RoomController.h"
#include "tests/support/EarlierTest.h"
#include "tests/support/InterfaceTest.h"

namespace {

using namespace testing;
using Cards = UserCards::Cards;
using engine::HttpRequest;

class EarlierWays : public test::EarlierTest {
public:
    static JsonCardInfo Card(const std::string& room, const std::string& date, const std::string& side = "L") {
        return {.data_key = {.brandproject_key = "b-1",
                             .project_key = "p1",
                             .house_key = "h1",
                             .houseSetting_key = "default",
                             .house_mode_key = side,
                             .house_floor_key = room.starts_with("bedroom") ? "1" : "0",
                             .room_key = room},
                .updated_date = date + " 14:05:09"};
    }
    /// With one card of the current screens, which is older than all.
    void Store(const std::string& list, const std::vector<JsonCardInfo>& ours) {
        Cards all;
        all.Add(HelpTool::GetCardKey(current.data_key), current);
        for (const JsonCardInfo& card : ours) all.Add(UserCards::KeyOf(card.data_key), card);
        services.Write(own + "/user_log/dicJsonCard_" + list, engine::Write(all));
    }
    std::vector<std::string> KeysOf(const std::string& list) const {
        std::vector<std::string> keys;
        for (const Cards all = services.ReadAs<Cards>(own + "/user_log/dicJsonCard_" + list);
             const auto& [key, _] : all)
            keys.push_back(key);
        return keys;
    }
    void Refuse(const std::string& part, const std::string& method = "GET") {
        services.intercept = [=, this](const HttpRequest& request) -> std::optional<engine::TransferEnd> {
            if (request.method == method && engine::Contains(request.url, part)) return services.Reply(404);
            return {};
        };
    }
    static size_t Products() { return engine::world.FindAll<FurnitureGameObject>().size(); }
    static AppDataKey& Selection() { return DataManagement::instance->appDataKey; }

    const JsonCardInfo current = Card("foyer", "2020-01-01");
    const std::string own = fmt::format("Production/user/{}", services.AddUser("nok@example.com").id);
};

// ---- Cards ----

TEST_F(EarlierWays, BothHomesShowThisGenerationsCardsNewestFirst) {
    const std::vector cards{Card("livingroom", "2021-03-24"), Card("attic", "2021-03-27"),
                            Card("bedroom1", "2021-03-25", "R"), Card("kitchenroom", "2021-03-23")};
    Store("lastvisited", cards);
    Store("save", cards);
    UserManagement::instance->cardInfo_limit = 3;
    SignIn("nok@example.com");
    Tap("Home/ToFront");
    EXPECT_EQ(Read("Home/Latest/Words"), "NAPHA (R) : 2 Floor : Bedroom 1\nLast modified : 25/3/2021 2:05:09 PM");
    EXPECT_THAT(Read("Home/Before"), HasSubstr("1 Floor : Living Room"));
    Tap("Home/ToSaved");
    EXPECT_THAT(Read("Saved/RoomRow#2"), HasSubstr("Living Room"));
    EXPECT_FALSE(IsShown("Saved/RoomRow#3"));
    EXPECT_EQ(KeysOf("save").size(), 5u);

    Tap("TopBar/Menu");
    Tap("ToOverview");
    Tap("HomeMenu/ToFavorites");
    EXPECT_EQ(Read("Nothing/Label"), "NO FAVORITE");
    Tap("HomeMenu/ToSaved");
    EXPECT_EQ(Read("Saved/RoomCard/Words"), "NAPHA (R)\n2Floor, Bedroom 1\n25/3/2021 2:05:09 PM");
    EXPECT_TRUE(IsShown("Saved/RoomCard#3") && !IsShown("Saved/RoomCard#4"));
}

TEST_F(EarlierWays, ChangesOfAListKeepTheCardsOfTheOtherGenerationAndOfOtherDevices) {
    SignIn("nok@example.com");
    Tap("Home/ToFront");
    UserManagement::instance->lastvisited_limit = 2;
    for (const char* list : {"favorite", "lastvisited"})
        Store(list, {Card("bedroom1", "2021-03-24"), Card("bedroom2", "2021-03-25")});
    Enter("Home/Latest");
    EXPECT_THAT(KeysOf("lastvisited"),
                UnorderedElementsAre("b-1-p1-h1-default-L-foyer", "b-1-p1-h1-L-bedroom2", "b-1-p1-h1-L-livingroom"));

    for (int tap = 0; tap < 3; ++tap) engine::hand::Tap("TopBar/Heart");
    Pass(1);
    EXPECT_TRUE(FavoriteController::instance->isOn);
    EXPECT_THAT(KeysOf("favorite"), AllOf(SizeIs(4), Contains("b-1-p1-h1-L-livingroom")));

    Refuse("dicJsonCard_favorite");
    Tap("TopBar/Heart");
    EXPECT_THAT(TakePopup(), StartsWith("Not saved"));
    EXPECT_TRUE(FavoriteController::instance->isOn);
    EXPECT_EQ(KeysOf("favorite").size(), 4u);
    TakeErrors();

    Tap("TopBar/Back");
    Tap("Home/ToFavorites");
    FavoriteController::instance->OnFavorite(false);
    Enter("Favorites/RoomRow");
    EXPECT_TRUE(FavoriteController::instance->isOn);
}

TEST_F(EarlierWays, ANewCardIsTheNewestAlsoByASlowClock) {
    Store("save", {Card("bedroom1", "2021-03-24"), Card("bedroom2", "2021-03-25"), Card("foyer", "2021-03-26")});
    SignIn("nok@example.com");
    UserManagement::instance->cardInfo_limit = 3;
    engine::SetClock([] { return engine::DateTime{.year = 1970}; });
    for (const char* room : {"livingroom", "kitchenroom"}) {
        AppDataKey key = Card(room, "").data_key;
        key.user_key = UserManagement::instance->userKey;
        Finish(UserCards::instance->Save(key));
    }
    EXPECT_THAT(KeysOf("save"), UnorderedElementsAre("b-1-p1-h1-default-L-foyer", "b-1-p1-h1-L-foyer",
                                                     "b-1-p1-h1-L-livingroom", "b-1-p1-h1-L-kitchenroom"));
}

TEST_F(EarlierWays, AnEmptyHeartNeverTakesAFavouriteAway) {
    SignIn("nok@example.com");
    Enter("Home/Latest");
    Store("favorite", {Card("livingroom", "2021-03-24")});  // by another device
    Tap("TopBar/Heart");
    Pass(1);
    EXPECT_TRUE(FavoriteController::instance->isOn);
    EXPECT_THAT(KeysOf("favorite"), Contains("b-1-p1-h1-L-livingroom"));
}

TEST_F(EarlierWays, AfterALongOutageTheHeartIsTrueAndASavedRoomHasItsCard) {
    SignIn("nok@example.com");
    Enter("Home/Latest");
    Pass(1);
    services.hold = [](const HttpRequest& request) { return engine::Contains(request.url, "/user/"); };
    Tap("TopBar/Heart");
    Pass(12);
    EXPECT_EQ(Finish(PriceController::instance->SaveUserValue()), Stored::NotYet);
    Pass(12);
    Store("favorite", {Card("bedroom1", "2021-03-24")});  // by another device
    services.hold = {};
    Pass(10);
    EXPECT_TRUE(FavoriteController::instance->isOn);
    EXPECT_THAT(KeysOf("favorite"), AllOf(SizeIs(3), Contains("b-1-p1-h1-L-livingroom")));
    EXPECT_THAT(KeysOf("save"), ElementsAre("b-1-p1-h1-L-livingroom"));
    TakeErrors();
}

TEST_F(EarlierWays, WhatIsSavedOnTheWayOutOfTheAccountGetsItsCardAlsoBehindALateChange) {
    Store("favorite", {Card("livingroom", "2021-03-24")});
    SignIn("nok@example.com");
    services.hold = [](const HttpRequest& request) { return request.method != "GET"; };
    Enter("Home/Latest");
    Tap("TopBar/Heart");
    RoomController::instance->saved.clear();
    for (const char* step : {"TopBar/Menu", "SignOut", "SaveReminder/Save"}) Tap(step);
    TakePopup();
    ASSERT_TRUE(StepUntil([] { return IsShown("Welcome/Begin"); }));
    services.hold = {};
    Pass(10);
    EXPECT_THAT(KeysOf("save"), ElementsAre("b-1-p1-h1-L-livingroom"));
    EXPECT_THAT(KeysOf("favorite"), ElementsAre("b-1-p1-h1-default-L-foyer"));
    EXPECT_FALSE(IsShown("ResultPopup"));
}

TEST_F(EarlierWays, CardsThatCannotBeReadAreToldOfAndFreezeNothing) {
    Refuse("user_log");
    SignIn("nok@example.com");
    EXPECT_THAT(TakePopup(), StartsWith("Your rooms could not be loaded"));
    Tap("TopBar/Menu");
    Tap("ToOverview");
    TakePopup();
    Tap("HomeMenu/ToProjects");
    EXPECT_TRUE(IsShown("Brands"));
    EXPECT_EQ(TakeErrors().size(), 2u);
}

TEST_F(EarlierWays, NobodyHearsThatTheCardsOfTheOneBeforeAreLate) {
    services.hold = [this](const HttpRequest& request) { return engine::Contains(request.url, own + "/user_log"); };
    services.AddUser("lek@example.com");
    for (const double pause : {15, 0}) {  // the next one is still at the door, or signs in at once
        SignIn("nok@example.com");
        Tap("TopBar/Menu"), Tap("SignOut");
        Pass(pause);
        EXPECT_FALSE(IsShown("ResultPopup"));
        SignIn("lek@example.com");
        Pass(15);
        EXPECT_FALSE(IsShown("ResultPopup"));
        Tap("TopBar/Menu"), Tap("SignOut");
    }
    TakeErrors();
}

TEST_F(EarlierWays, CardsThatComeLateAreThereWithoutAnotherSignIn) {
    Store("save", {Card("livingroom", "2021-03-24")});
    services.hold = [](const HttpRequest& request) { return engine::Contains(request.url, "user_log"); };
    SignIn("nok@example.com");
    EXPECT_THAT(TakePopup(), StartsWith("Your rooms could not be loaded"));
    Tap("Home/ToSaved");
    services.hold = {};
    Pass(6);
    EXPECT_THAT(Read("Home/Saved"), HasSubstr("Living Room"));
    TakeErrors();
}

TEST_F(EarlierWays, NobodyWaitsAtHomeForAChangeThatCannotBeSent) {
    SignIn("nok@example.com");
    services.hold = [](const HttpRequest& request) { return request.method != "GET"; };
    Enter("Home/Latest");
    Tap("TopBar/Menu");
    Tap("ToOverview");
    EXPECT_THAT(TakePopup(), StartsWith("Your rooms could not be loaded"));
    Tap("HomeMenu/ToProjects");
    EXPECT_EQ(TakeErrors().size(), 1u);
}

// ---- Rooms ----

TEST_F(EarlierWays, ARoomOpensWithTheUsersDesignAlsoFromTheDemoCard) {
    auto design = services.ReadAs<JsonDefaultValue>("Production/default/house_sku/h1/bedroom1/L/data");
    design.products.resize(1);
    services.Write(own + "/data/b-1/p1/h1/bedroom1/L/data", engine::Write(design));
    SignIn("nok@example.com");
    OpenPlan();
    Tap("Floors");
    Tap("Floors/\"Floor 2\"");
    Enter("bedroom1");
    EXPECT_EQ(Products(), 1u);
    Tap("Title/Headline");
    EXPECT_EQ(Read("TitleDrawer/Detail"), "Napha, 2 Floor, Bedroom 1");
    engine::hand::Tap("TitleDrawer/Shade");

    Tap("TopBar/Menu");
    Tap("ToOverview");
    Enter("HomeMenu/ToDemo");
    EXPECT_EQ(Products(), 1u);
}

TEST_F(EarlierWays, TheRightHandPlanIsMirroredAndARoomLeadsBackToIt) {
    SignIn("nok@example.com");
    OpenPlan("h1", "LeftSide");
    Pass(1);
    const float middle = engine::screen.Size().x / 2, left = engine::hand::Reach("livingroom").x;
    Tap("Floors/Back");
    Tap("h1/RightSide");
    EXPECT_NEAR(engine::hand::Reach("livingroom").x - middle, middle - left, 1);

    Enter("livingroom");
    EXPECT_EQ(RoomController::instance->currentMirrorMode, "R");
    EXPECT_THAT(Selection(), FieldsAre(_, "b-1", "p1", "h1", "h1", "default", 0, "R", "0", "livingroom", "empty"));
    const engine::Ref<RoomController> first = RoomController::instance;
    Tap("Room/Menu");
    Tap("RoomMenu/ToWalls");
    Tap("TopBar/Back");
    Pass(3);
    EXPECT_TRUE(IsShown("PlanR/Floors") && engine::screen.IsRotationAllowed(engine::Orientation::Portrait));
    Enter("livingroom");
    EXPECT_TRUE(first) << "the scene is used again";
    EXPECT_TRUE(CamerasController::instance->IsTopView());
    EXPECT_THAT(KeysOf("lastvisited"), ElementsAre("b-1-p1-h1-R-livingroom"));
}

TEST_F(EarlierWays, ARoomThatIsStillBuiltHoldsNothingToSave) {
    SignIn("nok@example.com");
    OpenPlan();
    engine::hand::Tap("PlanL/livingroom");
    const auto hub = ::ScreenController::instance;
    ASSERT_TRUE(StepUntil([&] { return hub->IsInRoom(); }));
    for (; hub->IsOpeningRoom(); Step()) ASSERT_FALSE(::UserManagement::instance->roomChanged());
    EXPECT_FALSE(::UserManagement::instance->roomChanged());
}

TEST_F(EarlierWays, WhoStaysIsAskedAgainAndWhatIsLeftUnsavedIsGone) {
    SignIn("nok@example.com");
    Enter("Home/Latest");
    const size_t usual = Products();
    TouchController::instance->current = engine::world.FindAll<FurnitureGameObject>().front();
    ToolController::instance->ClickDeleteButton();
    Step(2);
    ASSERT_EQ(Products(), usual - 1);

    ::ZimbrelLogin::instance->GoHome();
    Enter("Home/Latest");
    EXPECT_EQ(Products(), usual - 1) << "nobody has asked whether to save";

    Tap("TopBar/Back");
    Tap("SaveReminder/Stay");
    Tap("TopBar/Back");
    Tap("SaveReminder/Leave");
    Enter("Home/Latest");
    EXPECT_EQ(Products(), usual);
}

TEST_F(EarlierWays, TheSettingOfACardIsNotTakenAlongToAnotherHouse) {
    JsonCardInfo card = Card("livingroom", "2021-03-24");
    card.data_key.houseSetting_index = 9;  // of a house that once had so many
    Store("lastvisited", {card});
    SignIn("nok@example.com");
    Tap("Home/ToFront");
    Tap("Home/Latest");
    EXPECT_THAT(TakePopup(), HasSubstr("could not be"));
    TakeErrors();
    OpenPlan();
    Enter("PlanL/livingroom");
}

TEST_F(EarlierWays, WhateverCannotBeFetchedEndsInAPopupOnThePageBeforeAndMayBeTriedAgain) {
    SignIn("nok@example.com");
    Refuse("/h1/plan/");
    for (const char* step : {"Home/Begin", "b-1", "p1"}) Tap(step);
    const struct {
        const char *part, *tap, *page;
        bool succeeds;
    } cases[] = {{"/h1/plan/", "h1/Card", "Houses", false},        {"/h1/ui/", "h1/Card", "Houses", true},
                 {"/h1/ui/", "h1/LeftSide", "Houses", false},      {"/livingroom/L/", "h1/LeftSide", "PlanL", true},
                 {"/livingroom/L/", "livingroom", "PlanL", false}, {"/room/livingroom", "livingroom", "PlanL", false}};
    for (const auto& [part, tap, page, succeeds] : cases) {
        SCOPED_TRACE(part);
        Refuse(part);
        Tap(tap);
        if (!succeeds) EXPECT_THAT(TakePopup(), HasSubstr("could not be"));
        EXPECT_TRUE(IsShown(page) && !IsShown("RoomBar"));
    }
    TakeErrors();
    services.intercept = {};
    Enter("livingroom");
}

TEST_F(EarlierWays, WithoutANetworkWhatTheDeviceLacksIsSaidToBeMissingAndDoesNotComeByItselfLater) {
    SignIn("nok@example.com");
    for (const char* step : {"Home/Begin", "b-1", "p1", "h1/Card"}) Tap(step);
    const Finally end{[] { engine::device::PretendOnline({}); }};
    engine::device::PretendOnline(false);
    services.isDown = true;
    Tap("h1/LeftSide");
    EXPECT_THAT(TakePopup(), HasSubstr("could not be"));
    for (const char* step : {"TopBar/Menu", "UserDrawer/Help", "ToPictures"}) Tap(step);
    EXPECT_THAT(TakePopup(), HasSubstr("You are offline"));

    engine::device::PretendOnline(true);
    services.isDown = false;
    Pass(5);
    EXPECT_FALSE(IsShown("PicturePager/Page"));
    TakeErrors();
}

TEST_F(EarlierWays, APictureThatAnOutageHeldBackComesOnceTheLineIsThere) {
    services.intercept = [](const HttpRequest& request) {
        return engine::Contains(request.url, "house/h1/image") ? std::optional(test::MemoryServices::Reply(503))
                                                               : std::nullopt;
    };
    SignIn("nok@example.com");
    const auto house = engine::hand::Find("Home/Latest/Picture")->Find<engine::Image>();
    EXPECT_FALSE(house->GetSprite());
    services.intercept = {};
    services.isDown = true;
    Tap("Home/Begin");
    Pass(30);
    const auto logo = engine::hand::Find("b-1/Logo")->Find<engine::Image>();
    EXPECT_FALSE(logo->GetSprite());
    services.isDown = false;
    Pass(30);
    EXPECT_TRUE(logo->GetSprite() && house->GetSprite());
    TakeErrors();
}

TEST_F(EarlierWays, ARoomOpensWithoutTheFinishesThatCannotBeHad) {
    Refuse("/material/floor");
    SignIn("nok@example.com");
    OpenPlan();
    Enter("PlanL/livingroom");
    EXPECT_FALSE(IsShown("ResultPopup"));
    EXPECT_THAT(TakeErrors(), Contains(HasSubstr("without some of its finishes")));
    const PaintController& paint = *PaintController::instance;
    EXPECT_TRUE(!paint.floorMaterials && paint.wallMaterials && paint.curtainMaterials);
}

TEST_F(EarlierWays, WhoeverWaitsOnASilentLineCanGoOnAfterSomeSeconds) {
    SignIn("nok@example.com");
    for (const char* step : {"Home/Begin", "b-1", "p1", "h1/Card"}) Tap(step);
    const auto hold = [this] {
        services.hold = [](const HttpRequest& request) { return engine::Contains(request.url, "/Asset/"); };
    };
    const auto giveUp = [this](const char* begin) {
        SCOPED_TRACE(begin);
        const double before = engine::GameTime();
        Tap(begin);
        Tap("PanelProgress/Veil/Card/WayOut");
        EXPECT_LT(engine::GameTime() - before, 8);
        EXPECT_FALSE(IsShown("Freeze/Dark") || IsShown("ResultPopup"));
    };
    hold();
    giveUp("h1/LeftSide");
    EXPECT_TRUE(IsShown("Houses"));
    services.hold = {};
    Tap("h1/LeftSide");
    hold();
    giveUp("PlanL/livingroom");
    EXPECT_TRUE(IsShown("PlanL") && !IsShown("RoomBar"));
    services.hold = {};
    Enter("PlanL/livingroom");
    hold();
    Tap("Room/Add");
    giveUp("SF002/Picture");
    Pass(1);
    engine::hand::Tap("Catalogue/Leave");  // the model still loads, and nobody waits for it
    services.hold = {};
}

// ---- Lists ----

TEST_F(EarlierWays, AProjectWithoutARecordIsLeftOut) {
    SignIn("nok@example.com");
    DataManagement::instance->patch->jsonZimbrel.jsonControlProject.dicJsonProject.Remove("P1");
    Tap("Home/Begin");
    Tap("b-1");
    EXPECT_TRUE(IsShown("p2") && !IsShown("p1"));
    EXPECT_THAT(TakeErrors(), ElementsAre(HasSubstr("P1")));
}

TEST_F(EarlierWays, ANewerCataloguesProjectsAndProductsAreInTheListsAtOnce) {
    SignIn("nok@example.com");
    OpenPlan();
    Enter("PlanL/livingroom");
    Tap("Room/Add");
    EXPECT_TRUE(IsShown("Catalogue/SF001"));
    Tap("Catalogue/Leave");
    const auto newer = MakeShared<PatchSO>();
    newer->jsonZimbrel = DataManagement::instance->patch->jsonZimbrel;
    newer->jsonZimbrel.jsonControlProduct.dicProduct.Remove("SF001");
    newer->jsonZimbrel.jsonControlProject.jsonBrandProjectStructure.dicProjectStructure["B-1"].list.Remove("P1");
    DataManagement::instance->patch = newer;

    Tap("TopBar/Menu");
    Tap("UserDrawer/ToHome");
    Tap("Home/Begin");
    Tap("b-1");
    EXPECT_TRUE(IsShown("p2") && !IsShown("p1"));
    Tap("TopBar/Menu");
    Tap("UserDrawer/ToHome");
    Enter("Home/Latest");
    Tap("Room/Add");
    EXPECT_TRUE(IsShown("Catalogue/SF002") && !IsShown("Catalogue/SF001"));
    TakeErrors();
}

TEST_F(EarlierWays, APlanThatFailsAfterItsListHasGoneConcernsNobody) {
    SignIn("nok@example.com");
    services.hold = [](const HttpRequest& request) { return engine::Contains(request.url, "/plan/"); };
    for (const char* step : {"Home/Begin", "b-1", "p1"}) Tap(step);
    DataManagement::instance->patch = MakeShared<PatchSO>(*DataManagement::instance->patch);
    for (const char* step : {"TopBar/Menu", "UserDrawer/ToHome", "Home/Begin"}) Tap(step);
    Refuse("/plan/");
    services.hold = {};
    Pass(1);
    EXPECT_THAT(TakeErrors(), IsEmpty());
    EXPECT_FALSE(IsShown("ResultPopup"));
}

TEST_F(EarlierWays, ListsScrollToTheirEndAlsoOnceTheScreenWasTurned) {
    Store("favorite", {Card("livingroom", "2021-03-24"), Card("bedroom1", "2021-03-25")});
    SignIn("nok@example.com");
    const auto heightOnceTurned = [this](const std::string& rows) {
        engine::screen.Resize(engine::screen.Height(), engine::screen.Width());
        Step();
        return engine::hand::Find(rows)->Size().y;
    };
    Tap("Home/ToFavorites");
    EXPECT_EQ(heightOnceTurned("Favorites/Content"), 1000);
    for (const char* step : {"Home/ToFront", "Home/Begin", "b-1", "p1"}) Tap(step);
    EXPECT_EQ(heightOnceTurned("HouseList/Content"), 1200);
}

TEST_F(EarlierWays, ListsThatWereLeftOpenDoNotShowThroughTheNextOnes) {
    SignIn("nok@example.com");
    OpenPlan();
    ScreenController::instance->CallEvent("Go Back Home");  // as the end of a guided tour does
    for (const char* step : {"Home/Begin", "b-1", "p2"}) Tap(step);
    EXPECT_TRUE(IsShown("h3") && !IsShown("h1"));
    Tap("h3/Card");
    Tap("h3/LeftSide");
    EXPECT_TRUE(IsShown("PlanL/livingroom") && !IsShown("PlanL/foyer"));
}

class RowWindow : public test::InterfaceTest {};

TEST_F(RowWindow, FollowsTheScrollingAndTheHeight) {
    const engine::Ref<engine::Element> window = root.AddElement("List");
    const auto scroll = window->Add<engine::ScrollView>();
    scroll->content = window->AddElement("Content");
    scroll->content->SetSizeDelta({100, 6000});
    List<engine::Ref<GameObject>> cells;
    for (int index = 0; index < 20; ++index) cells.emplace_back(scroll->content->AddChild("Cell"))->SetActive(false);
    ScrollViewManagement rows(scroll, 2, 3, 300);
    TakeErrors();
    const auto shown = [&] {
        std::string marks;
        for (const engine::Ref<GameObject> cell : cells) marks += cell->IsActive() ? '#' : '.';
        return marks;
    };

    scroll->SetOffset(engine::Y, 0);
    rows.SetListItem(cells);
    for (const auto& [offset, marks] : {std::pair{150, "########............"},
                                        {450, "..##########........"},
                                        {2700, "................####"},
                                        {0, "########............"}}) {
        scroll->SetOffset(engine::Y, offset);
        Step(2);
        EXPECT_EQ(shown(), marks) << offset;
    }
    rows.Fit(1500);
    EXPECT_EQ(shown(), "############........");
}

TEST_F(EarlierWays, AnOrderIsDeletedAfterAQuestionAndAnOpenOneLeavesTheQueue) {
    services.Write("Production/task/B", R"({"status":"new","user_key":"1"})");
    services.Write(own + "/task", R"({"A":{"status":"Done"},"B":{"status":"new"}})");
    SignIn("nok@example.com");
    Tap("TopBar/ToOrders");
    Tap("Orders/List/Delete");
    Tap("DeleteOrder/Keep");
    EXPECT_THAT(Read("Orders/List"), AllOf(HasSubstr("Done"), HasSubstr("new")));
    engine::SetLanguage(engine::Language::Thai);
    EXPECT_THAT(Read("Orders/List"), AllOf(HasSubstr("เสร็จแล้ว"), HasSubstr("รอสร้างภาพ")));
    engine::SetLanguage(engine::Language::English);
    for (int rows : {2, 1}) {
        Tap("Orders/List/Delete");
        Tap("DeleteOrder/Delete");
        EXPECT_EQ(::FirebaseProgressManagement::instance->listTask.size(), rows - 1);
    }
    EXPECT_EQ(services.Read(own + "/task"), "null");
    EXPECT_EQ(services.Read("Production/task"), "null");
}

TEST_F(EarlierWays, ADeletedOrderTakesItsFilesAlongAndStaysWhileOneDoes) {
    const std::string guide = own.substr(own.find("user/")) + "/task/A/guide.pdf",
                      object = "Upload/Production/" + guide;
    JsonRender order{.status = "new"};
    services.Write(own + "/task/A", engine::Write(order));
    SignIn("nok@example.com");
    services.PutObject(object, "hers");
    order.status = "Done";
    order.dicRenderAsset.Add("PDF").dicAssetManifest.Add(guide).s3Bucket_name = "zimbrel";
    services.Write(own + "/task/A", engine::Write(order));
    Pass(1);
    const auto remove = [&] {
        for (const char* step : {"Orders/List/Delete", "DeleteOrder/Delete"}) Tap(step);
    };
    Tap("TopBar/ToOrders");
    services.intercept = [](const HttpRequest& request) {
        return request.method == "DELETE" ? std::optional(test::MemoryServices::Reply(403)) : std::nullopt;
    };
    remove(), Pass(30);
    EXPECT_THAT(TakePopup(), StartsWith("Not saved"));
    TakeErrors();
    services.intercept = {};
    services.hold = [](const HttpRequest& request) { return request.method == "DELETE"; };
    remove();
    engine::CloseWindow();
    const auto isEnded = [] {
        int turns = 0;
        return !engine::loop.RunUntil([&] { return turns++ > 0; });
    };
    EXPECT_FALSE(isEnded());
    services.hold = {};
    Pass(30);
    EXPECT_TRUE(isEnded());
    EXPECT_EQ(services.Read(own + "/task"), "null");
    EXPECT_EQ(services.Object(object), std::nullopt);
}

TEST_F(EarlierWays, WhoDeletesAnOrderOnASilentLineHearsThatItIsLate) {
    services.Write(own + "/task", R"({"A":{"status":"new"}})");
    SignIn("nok@example.com");
    services.hold = [](const HttpRequest& request) { return request.method == "PATCH"; };
    for (const char* step : {"TopBar/ToOrders", "Orders/List/Delete", "DeleteOrder/Delete"}) Tap(step);
    Pass(6);
    EXPECT_THAT(TakePopup(), StartsWith("Not saved yet"));
}

TEST_F(EarlierWays, WhoseOrderWaitsForRoomHearsIt) {
    services.Write(own + "/task",
                   R"({"A":{"status":"new","message":"The disk is nearly full."},"B":{"status":"new"}})");
    SignIn("nok@example.com");
    EXPECT_THAT(TakePopup(), AllOf(StartsWith("Your pictures are waiting"), HasSubstr("disk")));
    services.Write(own + "/task/B/message", R"("The memory is nearly full.")");
    Pass(1);
    EXPECT_THAT(TakePopup(), AllOf(StartsWith("Your pictures are waiting"), HasSubstr("memory")));
}

}  // namespace
