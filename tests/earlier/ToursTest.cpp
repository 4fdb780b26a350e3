#include "earlier/core/UserManagement.h"
#include "earlier/room/PaintController.h"
#include "earlier/screens/catalogue/CatalogController.h"
#include "earlier/screens/home/DataCardInfo.h"
#include "earlier/screens/home/HomeMenuController.h"
#include "earlier/tours/RoomMainTutorialPanel.h"
#include "earlier/tours/RoomMenuTours.h"
#include "earlier/tours/TutorialController.h"
#include "earlier/tours/TutorialPanel.h"
#include "engine/device/Preferences.h"
#include "engine/input/Input.h"
#include "engine/input/Screen.h"
#include "engine/input/WindowEvents.h"
#include "engine/objects/World.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/Drawer.h"
#include "engine/ui/Hand.h"
#include "engine/ui/Image.h"
#include "engine/ui/Script.h"
#include "engine/ui/ScrollView.h"
#include "program/RoomSteps.h"
#include "room/editing/surfaces/WallsController.h"
#include "room/editing/touch/TouchController.h"
#include "room/scene/RoomController.h"
#include "tests/support/EarlierTest.h"

namespace {

using namespace testing;
using engine::Hidden, engine::world;

class Tours : public test::EarlierTest {
public:
    Tours() {
        AddRoomSteps();
        engine::screen.Resize(1080, 540);
        for (const std::string& line : engine::Split(
                 engine::files::ReadText(test::ProjectFolder() / "tests/journeys/shared/earlier-tour.steps"), "\n"))
            if (!line.empty() && line[0] != '#' && line[0] != '>') tour.push_back(line);
    }

    void Play(const std::string& steps) { Finish(engine::PlayScript("patience 20\n" + steps), 300); }
    /// The journey's lines from the one that has `first` up to the one before `end`.
    void Follow(const std::string& first, const std::string& end) {
        const auto at = [&](const std::string& text) { return std::ranges::find_if(tour, Matches(HasSubstr(text))); };
        Play(engine::Join({at(first), at(end)}, "\n"));
    }
    void AskForTour() { Play("tap TopBar/Menu; tap UserDrawer/Help; tap ToTour; wait TourPrompt/Yes"); }
    /// It has shown its first step.
    void Begin() {
        SignInNew();
        AskForTour();
        Play("tap TourPrompt/Yes; expect RoomTour Tap the bed");
    }

    /// Whatever a tour has changed and not given back.
    static List<std::string> Traces() {
        List<std::string> traces;
        for (const auto canvas : world.FindAll<engine::Canvas>(Hidden::Include))
            if (canvas->SortingOrder() == 1) traces.push_back(canvas->Owner().name + " is lifted");
        for (const auto panel : world.FindAll<TourPanel>(Hidden::Include)) {
            const GameObject& on = panel->Owner();
            if (on.FindChild("Panel")->IsActive()) traces.push_back(on.name + " is shown");
            if (!on.FindBelow("Exit")->IsActive()) traces.push_back(on.name + " has no exit");
        }
        for (const auto drawer : world.FindAll<engine::Drawer>(Hidden::Include))
            if (!drawer->IsClosed()) traces.push_back(drawer->Owner().name + " is open");
        if (const auto touch = TouchController::instance; touch && !(touch->panEnable && touch->zoomEnable))
            traces.push_back("the view is frozen");
        if (TutorialManagement::instance->isOn) traces.push_back("the tour is on");
        return traces;
    }

    List<std::string> tour;
};

TEST_F(Tours, ANewcomerIsOfferedTheTourUntilItIsFollowedToItsEnd) {
    engine::preferences::Delete(TutorialPanel::passedKey);
    services.AddUser("nok@example.com", secret);
    SignIn("nok@example.com");
    Play("expect TourPrompt Welcome\n" + engine::Join(tour, "\n"));
    Pass(1);
    EXPECT_THAT(Traces(), IsEmpty());
    EXPECT_EQ(services.Read("Production/task"), "null") << "nobody orders by being shown how";
    EXPECT_EQ(engine::preferences::GetString(TutorialPanel::passedKey), "Pass");

    Play("tap TopBar/Menu; tap SignOut");
    SignIn("nok@example.com");
    Pass(5);
    EXPECT_FALSE(IsShown("TourPrompt/Yes"));
}

TEST_F(Tours, WhoIsOnTheWayIntoARoomIsOfferedNone) {
    engine::preferences::Delete(TutorialPanel::passedKey);
    services.AddUser("nok@example.com", secret);
    services.hold = [](const engine::HttpRequest& request) { return engine::Contains(request.url, "/house/h1/"); };
    SignIn("nok@example.com");
    Tap("Home/Latest");
    services.hold = {};
    Play("wait Room/Add; wait 5");
    EXPECT_FALSE(IsShown("TourPrompt/Yes"));
}

TEST_F(Tours, ItCanBeLeftAtEveryStepAndBegunAgain) {
    SignInNew();
    engine::preferences::Delete(TutorialPanel::passedKey);
    for (size_t done = 1; done + 1 < tour.size(); ++done) {
        SCOPED_TRACE(tour[done]);
        AskForTour();
        Play(engine::Join({tour.begin(), tour.begin() + long(done)}, "\n"));
        Play(engine::Split(tour[done], ";")[0]);
        Pass(0.3);
        // Some steps hide the way out; a sign-out can still end them.
        if (IsShown("Marks/Exit")) Tap("Marks/Exit");
        else Play("do TutorialPanel.ExitTutorial");
        Play("tap TourPrompt/Yes; wait Home; wait 4");
        ASSERT_THAT(Traces(), IsEmpty());
    }
    EXPECT_FALSE(engine::preferences::Has(TutorialPanel::passedKey));
}

TEST_F(Tours, ItTakesTheCurtainThatABuildersBedroomHasInSightOrGoesOnWithoutOne) {
    SignInNew();
    for (const bool hasOne : {true, false}) {
        AskForTour();
        Play("tap TourPrompt/Yes; expect RoomTour Tap the bed");
        auto& curtains = WallsController::instance->dicCurtains;
        if (hasOne) curtains.Remove("curtain-2");  // the other one hangs at the side of that view
        else curtains.Clear();
        Follow("Tap the bed", hasOne ? "start over" : "Tap the curtain");
        if (!hasOne) Play("tap Walls/Menu");
        Play("expect MenuTour start over; tap Marks/Exit; tap TourPrompt/Yes; wait Home; wait 4");
    }
}

TEST_F(Tours, OnlyWhatIsPointedAtTakesTaps) {
    Begin();
    for (const char* control : {"Room/Menu", "Tools/Paint", "TopBar/Menu"})
        EXPECT_ANY_THROW(engine::hand::Reach(control)) << control;
    Follow("Tap the bed", "Open the finishes");
    for (const char* control : {"Room/Menu", "TopBar/Menu"}) EXPECT_ANY_THROW(engine::hand::Reach(control)) << control;
    Play("language th; expect RoomTour เปิดรายการวัสดุ");
    engine::SetLanguage(engine::Language::English);
}

TEST_F(Tours, ADrawerThatIsClosedTooSoonIsAskedForAgain) {
    Begin();
    Follow("Tap the bed", "Choose this one");
    for (const char* end : {"Choose this one", "Tap the floor"}) {
        Follow("Choose this one", end);
        Play(std::string("expect RoomTour ") + end);
        EXPECT_FALSE(IsShown("RoomTour/Exit"));
        PaintController::instance->uiDrawer->Dismiss();
        Play("wait RoomTour/Exit");
        Follow("Open the finishes", "Choose this one");
    }
    Follow("Choose this one", "Look at the walls");
}

TEST_F(Tours, ASlipOfTheFingerLosesNeitherTheBedNorTheSwatch) {
    Begin();
    Play("tap through:Spotlight; expect RoomTour Drag it");
    TouchController::instance->ResetCurrentITouchable(false);  // as a tap beside it does
    Follow("Tap the bed", "Choose this one");
    Play("expect RoomTour Choose this one; wait 1; drag through:Pointer by -300,0; wait 1");
    EXPECT_EQ(PaintController::instance->scrollRect->Offset(engine::X), 0);
    Follow("Choose this one", "Look at the walls");
    EXPECT_TRUE(PaintController::instance->scrollRect->IsEnabled());
}

TEST_F(Tours, WhoLeavesTheRoomBetweenTwoStepsIsGuidedNoLonger) {
    Begin();
    Play("do ::ZimbrelLogin.GoHome; wait Home; wait 1");
    EXPECT_THAT(Traces(), IsEmpty());
}

TEST_F(Tours, TheQuestionSaysWhatBecomesOfTheOpenRoom) {
    SignInNew();
    AskForTour();
    Play("expect TourPrompt Shall we show; tap TourPrompt/No");
    Enter("Home/Latest");
    AskForTour();
    Play("expect TourPrompt leaves this room; tap TourPrompt/No");
    RoomController::instance->saved.clear();
    AskForTour();
    Play("expect TourPrompt is lost; tap TourPrompt/Yes; expect RoomTour Tap the bed");
}

TEST_F(Tours, ARoomThatCannotBeOpenedLeavesTheUserAtHome) {
    SignInNew();
    AskForTour();
    TutorialManagement::instance->tutorial_panel->data_key.room_key = "attic";
    Tap("TourPrompt/Yes");
    EXPECT_THAT(TakePopup(), Not(IsEmpty()));
    EXPECT_THAT(TakeErrors(), Not(IsEmpty()));
    Play("wait 2; tap Home/ToSaved");
    EXPECT_THAT(Traces(), IsEmpty());
}

TEST_F(Tours, WithoutItsHouseInTheCatalogueItIsNotOffered) {
    engine::preferences::Delete(TutorialPanel::passedKey);
    TutorialManagement::instance->tutorial_panel->data_key.house_key = "h9";
    SignInNew();
    Pass(5);
    EXPECT_FALSE(IsShown("TourPrompt/Yes"));
    Play("tap TopBar/Menu; tap UserDrawer/Help; tap ToTour");
    EXPECT_THAT(TakePopup(), HasSubstr("no guided tour"));
}

TEST_F(Tours, WithoutFurnitureItBeginsWithTheFloor) {
    SignInNew();
    services.Write("Production/default", "null");
    AskForTour();
    Play("tap TourPrompt/Yes");
    Follow("Open the finishes", "Close the finishes");
    Play("do TutorialPanel.ExitTutorial; tap TourPrompt/Yes; wait Home; wait 4");
    EXPECT_THAT(Traces(), IsEmpty());
}

TEST_F(Tours, WhereThereAreFewClothsTheLastOneServes) {
    Begin();
    Follow("Tap the bed", "Open the cloths");
    PaintController::instance->list_mat_curtain.resize(2);
    Follow("Open the cloths", "start over");
}

TEST_F(Tours, TheSideWaysOfTheRoomLeadThroughTheCatalogueToTheMenu) {
    Begin();
    Follow("Tap the bed", "to turn it");
    Play(R"(expect RoomTour to turn it; tap "See its other tools"
        expect RoomTour tells you; tap RoomTour/Pointer
        expect RoomTour takes it out; tap RoomTour/Pointer)");
    Follow("Open the finishes", "in the menu");
    Play(R"(expect RoomTour in the menu; tap "First the catalogue"
        expect RoomTour accessories; tap Tools2/Props
        expect RoomTour last change; tap RoomTour/Pointer
        expect RoomTour again; tap RoomTour/Pointer
        expect RoomTour Open the catalogue; tap Room/Add
        expect CatalogueTour Choose a category; tap through:CatalogueTour/Pointer
        expect CatalogueTour The filter; tap through:CatalogueTour/Pointer; wait 1)");
    world.Find<CatalogController>()->CheckProduct({});  // as a filter that nothing passes
    Play(R"(key Escape; wait 1
        expect CatalogueTour The filter; tap through:CatalogueTour/Pointer; tap FilterDrawer/Apply
        expect CatalogueTour Tap a product; tap through:CatalogueTour/Pointer
        expect RoomTour in the menu)");
    EXPECT_FALSE(IsShown("RoomTour/SideWay"));
    Play("tap Room/Menu; expect MenuTour Look at the walls");
}

TEST_F(Tours, TheSampleRoomIsLeftWithoutAQuestionAlsoWhereAProductDidNotCome) {
    Begin();
    Follow("Tap the bed", "in the menu");
    Play(R"(expect RoomTour in the menu; tap "First the catalogue"
        expect RoomTour accessories; tap Tools2/Props
        expect RoomTour last change; tap RoomTour/Pointer
        expect RoomTour again; tap RoomTour/Pointer
        expect RoomTour Open the catalogue; tap Room/Add
        expect CatalogueTour Choose a category; tap through:CatalogueTour/Pointer
        expect CatalogueTour The filter; tap through:CatalogueTour/Pointer
        wait 1; key Escape; expect CatalogueTour Tap a product)");
    services.intercept = [&](const engine::HttpRequest& request) {
        return engine::Contains(request.url, "product") ? std::optional(services.Reply(404)) : std::nullopt;
    };
    Play("tap through:CatalogueTour/Pointer; wait 5");
    TakeErrors();
    if (IsShown("ResultPopup")) TakePopup();
    Tap("TopBar/Back");
    EXPECT_FALSE(IsShown("SaveReminder/Save"));
    Play("wait 2");
    EXPECT_THAT(Traces(), IsEmpty());
}

TEST_F(Tours, TheSideWaysOfTheMenuLeadThroughPricesAndWalkToThePreview) {
    Begin();
    Follow("Tap the bed", "puts the room back");
    Play(R"(expect ResetTour puts the room back; tap "How to empty the room"
        expect ResetTour everything out; tap ResetTour/Pointer
        wait no ResetTour/Callout; tap Reset/Ways/Menu
        expect MenuTour see pictures; tap "First the prices and a walk"
        expect MenuTour costs; tap RoomMenu/ToPrices
        tap PriceDrawer/Close
        expect MenuTour Walk through; tap RoomMenu/ToVr
        expect VrTour all around; tap Vr/Open360; tap Walk/Leave
        expect VrTour viewer; tap Vr/OpenHeadset; tap Walk/Leave
        wait no VrTour/Callout; tap Vr/Ways/Menu
        expect MenuTour see pictures)");
    EXPECT_FALSE(IsShown("MenuTour/SideWay"));
    Follow("see pictures", "Enjoy designing");
}

TEST_F(Tours, TheHomeTourEndsInTheDemoRoomOrAtItsExit) {
    SignInNew();
    const List<std::string> steps{"expect HomeTour select projects; tap HomeTour/Pointer",
                                  "expect HomeTour your favorite; tap HomeTour/Shade",
                                  "expect HomeTour your save; tap HomeTour/Pointer",
                                  "expect HomeTour see demo; tap HomeTour/Shade; tap ToDemo; wait TopBar/Heart"};
    for (long done = 4; done >= 0; --done) {
        Play("tap TopBar/Menu; tap UserDrawer/Help; tap ToHomeTour\n" +
             engine::Join({steps.begin(), steps.begin() + done}, "\n"));
        if (done < 4) Tap("HomeTour/Exit");
        Pass(1);
        EXPECT_THAT(Traces(), IsEmpty()) << done;
    }
}

TEST_F(Tours, TheHomeTourEndsBeforeADemoWhoseHouseIsNotInTheCatalogue) {
    HomeMenuController::instance->demo_card->json.data_key.house_key = "h9";
    SignInNew();
    Play(R"(tap TopBar/Menu; tap UserDrawer/Help; tap ToHomeTour; tap HomeTour/Pointer; tap HomeTour/Shade
        expect HomeTour your save; tap HomeTour/Pointer; wait no HomeTour/Callout)");
    EXPECT_FALSE(IsShown("HomeMenu/ToDemo"));
    EXPECT_THAT(Traces(), IsEmpty());
}

TEST_F(Tours, TheDrawerLeadsOutOfAChangedRoomOnlyByTheReminder) {
    SignInNew();
    Enter("Home/Latest");
    const auto user = UserManagement::instance;
    RoomController::instance->saved.clear();
    user->backHome = false;  // as after a room chosen from the plan
    for (const std::string item : {"ToHome", "ToOverview", "SignOut"}) {
        Play("tap TopBar/Menu; tap UserDrawer/" + item + "; tap SaveReminder/Stay; wait 1; wait Room/Add");
        EXPECT_FALSE(user->backHome) << item;
        EXPECT_THAT(Traces(), IsEmpty()) << item;
    }
    const std::string designs = "Production/user/" + user->userKey + "/data";
    Play("tap TopBar/Menu; tap SignOut; tap SaveReminder/Save; wait Welcome; wait 1");
    EXPECT_THAT(services.Read(designs), HasSubstr("products"));
    EXPECT_TRUE(user->isGuestUser && !IsShown("TopBar"));
}

TEST_F(Tours, ClosingTheWindowOnAChangedRoomAsksFirst) {
    SignInNew();
    Enter("Home/Latest");
    const auto isEnded = [] {
        int turns = 0;
        return !engine::loop.RunUntil([&] { return turns++ > 0; });
    };
    const auto closeWindow = [&] {
        RoomController::instance->saved.clear();
        engine::CloseWindow();
    };
    closeWindow();
    Play("tap SaveReminder/Stay; wait 1; wait Room/Add");
    EXPECT_FALSE(isEnded());

    closeWindow();
    Pass(1);
    EXPECT_FALSE(isEnded());
    engine::CloseWindow();
    EXPECT_TRUE(isEnded()) << "a second try is an answer too";

    Play("tap SaveReminder/Stay; wait 1");
    closeWindow();
    Play("tap SaveReminder/Save; wait 1");
    EXPECT_TRUE(isEnded());
    EXPECT_THAT(services.Read("Production/user/" + UserManagement::instance->userKey + "/data"), HasSubstr("products"));
}

TEST_F(Tours, ThePagerKeepsItsPageAndIsMadeAgainWhenDestroyed) {
    SignInNew();
    const auto look = [this] {
        const auto pager = TutorialController::instance;
        EXPECT_EQ(engine::hand::Find("PicturePager/Page")->Find<engine::Image>()->GetSprite(),
                  pager->tutorial_images[pager->currect_page]);
        EXPECT_THAT(Read("PicturePager/Caption"), Not(IsEmpty()));
        return (IsShown("PicturePager/Previous") ? "< " : "") + Read("PicturePager/Count") +
               (IsShown("PicturePager/Next") ? " >" : "");
    };
    const std::string open = "tap TopBar/Menu; tap UserDrawer/Help; tap ToPictures; wait PicturePager/Page";
    const std::pair<std::string, std::string> visits[] = {
        {open, "1/5 >"},
        {"tap PicturePager/Next", "< 2/5 >"},
        {"tap PicturePager/Next; tap PicturePager/Next; tap PicturePager/Next; do TutorialController.NextPage",
         "< 5/5"},
        {"tap PicturePager/Previous; tap PicturePager/Close; " + open, "< 4/5 >"},
        {"tap PicturePager/Close; do TutorialController.DestroyTutorial; " + open, "1/5 >"}};
    for (const auto& [steps, seen] : visits) {
        Play(steps);
        EXPECT_EQ(look(), seen) << steps;
    }
}

}  // namespace
