#include "engine/ui/Pager.h"
#include "products/InspirationDetailController.h"
#include "screens/home/inspiration/InspirationController.h"
#include "tests/support/HomeTest.h"

namespace {

using testing::Contains, testing::ElementsAre, testing::HasSubstr, testing::Not;

class Gallery : public test::HomeTest {
public:
    Gallery() {
        Inspire("A", 7, "H1", "RS-1");
        Inspire("B", 2, "H4", "RS-2", "yes");
        Inspire("C", 7, "H1", "RS-2", "No").amountImage = 0;
        Inspire("D", 1, "H4", "RS-1", "No");
        JsonControlProject& projects = Catalogue().jsonControlProject;
        projects.dicJsonInspiration.Add("Unlisted", JsonInspiration(projects.dicJsonInspiration["A"])).inspirationSku =
            "Unlisted";
        projects.dicReadyProjectStyleRoom_inspiration.Add("yes-B-1-RS-3-living room", {{"A", "Gone"}});
        SignIn();
    }
    Names Result() const { return gallery->listKeys_inspiration; }

    const Ref<InspirationController> gallery = The<InspirationController>();
};

TEST_F(Gallery, ChipsNarrowItTogetherAndAreClearedOneByOne) {
    OpenTab("Inspiration");
    EXPECT_THAT(Result(), ElementsAre("A", "B", "C", "D", "Unlisted"));

    Tap("RoomTag");
    Tap("RoomSheet/\"Living Room\"");
    EXPECT_THAT(Result(), ElementsAre("D", "B", "C", "A"));  // by id; C is found before A, and A only once
    Tap("ReadyTag");
    EXPECT_THAT(Result(), ElementsAre("B", "A"));
    Tap("ProjectTag");
    Tap("ProjectSheet/\"Pimlada Town\"");
    EXPECT_THAT(Cells("Gallery"), ElementsAre("Pimlada Town"));
    EXPECT_EQ(Read("ProjectTag/Label"), "Pimlada Town");

    Tap("StyleTag");
    EXPECT_THAT(Cells("StyleSheet/Styles"), Not(Contains("Unfurnished")));
    Tap("StyleSheet/\"Sage and Oak\"");
    EXPECT_TRUE(IsShown("InspirationTab/Nothing"));
    Tap("ProjectTag/Clear");
    EXPECT_THAT(Result(), ElementsAre("A"));
    EXPECT_FALSE(IsShown("InspirationTab/Nothing"));
    EXPECT_EQ(Read("ProjectTag/Label"), "Project");

    OpenTab("Feed");
    OpenTab("Inspiration");
    EXPECT_THAT(Result(), ElementsAre("A"));
    SignOut();
    SignIn(dao);
    EXPECT_EQ(Result().size(), 5u);
}

TEST_F(Gallery, TheChipsOfferWhatANewerCatalogueHas) {
    OpenTab("Inspiration");
    Tap("StyleTag"), Tap("StyleSheet/\"Sage and Oak\""), Tap("StyleTag/Clear");

    JsonControlProject& projects = Catalogue().jsonControlProject;
    projects.dicJsonRoomStyle.Add("RS-9", projects.dicJsonRoomStyle["RS-1"]);
    projects.dicJsonRoomStyle["RS-1"].roomStyleNameEN = "New style";
    Inspire("N", 3, "H1", "RS-9");
    SignIn();  // as after an update
    OpenTab("Feed");
    OpenTab("Inspiration");
    Tap("ReadyTag");
    EXPECT_THAT(Result(), Contains("N"));
    Tap("StyleTag");
    EXPECT_THAT(Cells("StyleSheet/Styles"), Contains("New style"));
}

TEST_F(Gallery, AStyleOfTheFeedFiltersItEvenBeforeItWasEverOpened) {
    engine::hand::Tap("RoomStyles/\"Clay and Rattan\"");
    Pass(0.2);
    EXPECT_TRUE(hub->screenOverlay_panel->IsActive());
    Pass(0.9);
    EXPECT_FALSE(hub->screenOverlay_panel->IsActive());
    EXPECT_THAT(Cells("Gallery"), ElementsAre("Pimlada Town", "Sirinvale"));
    EXPECT_EQ(Read("StyleTag/Label"), "Clay and Rattan");
    Tap("StyleTag/Clear");
    EXPECT_EQ(engine::hand::Find("StyleTag/Arrow")->LocalScale().y, 1);
}

TEST_F(Gallery, TheBadgeNeedsTheExactWordAndTheButtonDoesNot) {
    OpenTab("Inspiration");
    const struct {
        std::string card;
        bool hasBadge, hasButton, hasPictures;
    } cases[] = {{"Cell", true, true, true}, {"Cell#2", false, true, true}, {"Cell#3", false, false, false}};
    for (const auto& [card, hasBadge, hasButton, hasPictures] : cases) {
        SCOPED_TRACE(card);
        EXPECT_EQ(IsShown("Gallery/" + card + "/Ready"), hasBadge);
        Tap("Gallery/" + card + "/Words");
        EXPECT_EQ(IsShown("InspirationDetail/StartDesign"), hasButton);
        EXPECT_EQ(IsShown("InspirationDetail/NoPicture"), !hasPictures);
        Tap("InspirationDetail/Close");
    }
    InspirationDetailController::instance->CreateInspirationImage(
        Catalogue().jsonControlProject.dicJsonInspiration["A"], false);
    EXPECT_FALSE(IsShown("InspirationDetail/StartDesign"));
}

TEST_F(Gallery, TheDetailLoadsEachPageWhenItComesAndStartsADesignInItsHouse) {
    OpenTab("Inspiration");
    Tap("Gallery/Cell/Words");
    engine::Pager& pager = *engine::hand::Find("InspirationDetail/Pictures")->Find<engine::Pager>();
    EXPECT_EQ(PictureOf("A-1"), "inspiration/image/a/a-1");
    EXPECT_FALSE(pager.Pages()[2]->Find<InspirationDetailImageInfo>()->isSeen);
    pager.GoTo(2);
    Settle();
    EXPECT_EQ(PictureOf("A-3"), "inspiration/image/a/a-3");
    Tap("InspirationDetail/Close");

    Tap("Gallery/Cell#2/Words");
    EXPECT_EQ(pager.CurrentPage(), 0);
    EXPECT_EQ(PictureOf("B-1"), "inspiration/image/b/b-1");
    EXPECT_EQ(Read("InspirationDetail/Place"), "Pimlada Town Rama 2 / Dara / Living Room");
    Tap("InspirationDetail/StartDesign");
    EXPECT_THAT(events, Contains("SelectHouseByInspiration"));
    EXPECT_EQ(data->appDataKey.house_key, "h4");
    EXPECT_FALSE(IsShown("InspirationDetail/Panel"));
}

TEST_F(Gallery, APictureThatHadToBeWaitedForFadesIn) {
    const std::string key = "inspiration/image/a/a-1";
    data->appDataSprite.dicSprite.Set(key, nullptr);  // on its way
    OpenTab("Inspiration");
    const engine::Element& picture = *engine::hand::Find("Gallery/Cell/Picture");
    data->appDataSprite.dicSprite.Set(key, data->default_image);
    Step(4);
    EXPECT_THAT(picture.Alpha(), testing::AllOf(testing::Gt(0), testing::Lt(1)));
    Settle();
    EXPECT_EQ(picture.Alpha(), 1);
}

TEST_F(Gallery, TheOverlayComesDownWhenTheBuildFails) {
    engine::hand::Tap("MenuBar/Inspiration");
    const Shared<PatchSO> patch = std::exchange(data->patch, nullptr);
    Settle();
    EXPECT_THAT(Errors(), ElementsAre(HasSubstr("PatchSO")));
    EXPECT_FALSE(hub->screenOverlay_panel->IsActive());
    data->patch = patch;
    OpenTab("Inspiration");
    EXPECT_EQ(Result().size(), 5u);
}

}  // namespace
