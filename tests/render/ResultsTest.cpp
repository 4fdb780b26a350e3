// The customer's screens in the whole application. The test writes in the station's place.
#include "core/hub/PopupManagement.h"
#include "core/state/DataManagement.h"
#include "core/state/UserManagement.h"
#include "delivery/FirebaseProgressManagement.h"
#include "designs/PreviewController.h"
#include "engine/device/Device.h"
#include "engine/input/Desktop.h"
#include "engine/pictures/Picture.h"
#include "engine/ui/Hand.h"
#include "engine/ui/Script.h"
#include "program/RoomSteps.h"
#include "render/dispatcher/LocalDispatcher.h"
#include "render/results/RenderResult.h"
#include "screens/account/NotificationManagement.h"
#include "screens/account/ZimbrelLogin.h"
#include "screens/account/renders/MyRenderInfo.h"
#include "tests/render/Samples.h"
#include "tests/support/AppTest.h"
#include "ui/services/ShareSheet.h"

namespace test {
namespace {

using namespace Zimbrel_Zaduv;
using testing::Each, testing::ElementsAre, testing::EndsWith, testing::HasSubstr, testing::IsEmpty;

class ResultsTest : public AppTest {
public:
    ResultsTest() { setenv("ZIMBREL_PICTURES", (folder / "pictures").c_str(), true); }
    ~ResultsTest() override { unsetenv("ZIMBREL_PICTURES"); }

    std::string NodeOf(const std::string& key) { return fmt::format("Production/user/{}/task/{}", nok.id, key); }
    std::string StatusOf(const std::string& key) { return services.ReadAs<std::string>(NodeOf(key) + "/status"); }
    std::string FileOf(const std::string& key, const std::string& name) {
        return fmt::format("user/{}/task/{}/Zimbrel-{}", nok.id, key, name);
    }

    /// Ordered on that day of March, and finished on the 20th with two pictures of each of these kinds.
    void Store(const std::string& key, const std::string& status, int day, const List<std::string>& kinds = {}) {
        JsonRender order = sample;
        order.status = status;
        order.user_key = std::to_string(nok.id);
        order.distributed_at = fmt::format("2024-03-{:02} 10:00:00", day);
        if (!kinds.empty()) order.finished_at = fmt::format("2024-03-20 14:{:02}:00", day);
        for (const std::string& kind : kinds) {
            auto& manifest = order.dicRenderAsset.Add(kind).dicAssetManifest;
            for (int number = 1; number <= (kind == "360" ? 1 : 2); ++number) {
                const std::string file =
                    FileOf(key, kind == "360" ? "360.jpeg" : fmt::format("Perspective-{}-{}.jpg", number, kind));
                const Bytes picture = engine::Picture(kind == "HQ" ? 64 : 16, 9).ToJpeg();
                services.PutObject("Upload/Production/" + file, picture);
                manifest.Add(file, {file, "", std::ssize(picture), "zimbrel"});
            }
        }
        services.Write(NodeOf(key), engine::Write(order));
        Pass(0.2);
    }
    void OpenList() {
        Tap("MenuBar/Account");
        Tap("ToRenders");
        Pass(1);
    }
    /// From the top.
    static List<Ref<MyRenderInfo>> Cards() {
        List<Ref<MyRenderInfo>> cards = engine::world.FindAll<MyRenderInfo>();
        std::ranges::sort(cards, std::greater(), [](const auto& card) { return card->Owner().Position().y; });
        return cards;
    }
    static std::vector<std::string> Rows() {
        std::vector<std::string> rows;
        for (const auto& card : Cards())
            rows.push_back(card->json->keyTask + (card->content_panel->IsActive()   ? " pictures"
                                                  : card->failure_panel->IsActive() ? " failed"
                                                                                    : " pending"));
        return rows;
    }
    void Choose(int row, const std::string& entry) {
        Cards()[row]->ClickDotMenu();
        Tap("RenderMenu/Menu/" + entry);
        Pass(0.5);
    }
    static int PicturesKept() { return DataManagement::instance->appDataSprite.dicTaskSprite.Count(); }
    std::string Badge() { return IsShown("MenuBar/Badge") ? Read("MenuBar/Badge") : ""; }

    JsonRender sample = SampleOrder();
    const MemoryServices::User nok = SignInNew();
};

TEST_F(ResultsTest, TheListFollowsItsOrdersAndTheBadgeCountsThoseNotYetSeen) {
    Store("old", "Done", 1, {"LQ"});
    Store("waits", "new", 9);
    Store("fails", "An attempt has failed", 2);
    EXPECT_EQ(Badge(), "1");
    OpenList();
    EXPECT_THAT(Rows(), ElementsAre("old pictures", "waits pending", "fails pending")) << "by its end, on the 20th";
    EXPECT_EQ(StatusOf("old"), "Read");
    EXPECT_EQ(Badge(), "");

    Store("fails", "The disk is full", 2);
    EXPECT_EQ(Rows().back(), "fails pending") << "it will be tried again";
    services.Write(NodeOf("fails") + "/message", R"("The order could not be rendered.")");
    Store("waits", "Done", 9);
    EXPECT_THAT(Rows(), ElementsAre("old pictures", "waits failed", "fails failed"));
    EXPECT_EQ(StatusOf("fails"), "The disk is full");
    EXPECT_THAT(TakePopup(), HasSubstr("The render has failed"));

    ZimbrelLogin::instance->LogOut();
    EXPECT_EQ(PicturesKept(), 0) << "many customers share a computer";
    SignInNew("dao@example.com");
    OpenList();
    EXPECT_THAT(Rows(), IsEmpty());
    EXPECT_TRUE(IsShown("RenderPage/Nothing"));
}

TEST_F(ResultsTest, AnOrderFindsTheMemoryThatPicturesHaveTaken) {
    Store("old", "Read", 1, {"LQ"});
    OpenList();
    ASSERT_GT(PicturesKept(), 0);
    const Ref<GameObject> place = engine::world.Root().AddChild("LocalDispatcher");
    place->Add<LocalDispatcher>()->Wake();
    place->DestroyNow();  // before it starts another program
    EXPECT_EQ(PicturesKept(), 0);
}

TEST_F(ResultsTest, TheDetailSavesTheLargePictureAndShowsOnlyItsOwnPanorama) {
    Store("round", "Read", 2, {"HQ", "LQ", "360"});
    Store("flat", "Read", 1, {"LQ"});
    OpenList();
    Cards()[0]->OennRenderTaskInfo();
    Tap("RenderDetail/Pictures/Save");
    ASSERT_TRUE(StepUntil([&] { return IsShown("RenderDetail/Saved"); }));
    const List<std::string> saved = engine::files::ListBelow(folder / "pictures");
    ASSERT_THAT(saved, ElementsAre(testing::MatchesRegex("Zimbrel/Zimbrel-Perspective-20-03-..-P1-.*-14-02-1.jpg")));
    EXPECT_EQ(engine::Picture::Decode(engine::files::Read(folder / "pictures" / saved[0]))->Width(), 64);

    Tap("RenderDetail/Panorama/Open");
    ASSERT_TRUE(StepUntil([&] { return desktop.page && !desktop.page->address.empty(); }));
    EXPECT_THAT(desktop.page->address,
                testing::AllOf(HasSubstr("/?url="), EndsWith("/images/Production/" + FileOf("round", "360.jpeg"))));
    Tap("WebPage/Close");
    Tap("RenderDetail/Close");

    Cards()[1]->OennRenderTaskInfo();
    Tap("RenderDetail/Pictures/Save");
    EXPECT_FALSE(IsShown("RenderDetail/Panorama"));
    EXPECT_TRUE(StepUntil([&] { return IsShown("RenderDetail/NotSaved"); })) << "it has no large pictures";
    services.Write(NodeOf("flat"), "null");
    Pass(1);
    EXPECT_FALSE(IsShown("RenderDetail/Panel")) << "it was deleted elsewhere";
    EXPECT_EQ(TakeErrors().size(), 1u);
}

TEST_F(ResultsTest, SharingTakesTheMarkedPicturesOrElseTheSmallOnes) {
    Store("marked", "Read", 2, {"HQ", "LQ", "SQ"});
    Store("plain", "Read", 1, {"HQ", "LQ"});
    services.Write(NodeOf("marked"), engine::Replace(services.Read(NodeOf("marked")),
                                                     FileOf("marked", "Perspective-1-SQ.jpg"), "../SQ.jpg"));
    OpenList();
    for (const auto& [row, ending] : {std::pair(0, "SQ.jpg"), std::pair(1, "LQ.jpg")}) {
        Choose(row, "Share");
        const List<engine::Path>& files = ShareSheet::instance->Files();
        ASSERT_EQ(files.Count(), row + 1) << "a key that leads out of the store is left out";
        EXPECT_THAT(files.back().string(), EndsWith(std::string("Perspective-2-") + ending));
        Tap("Share/Close");
    }
    EXPECT_THAT(TakeErrors(), ElementsAre(HasSubstr("left out")));
}

TEST_F(ResultsTest, AProductThatHasLeftTheCatalogueStaysInTheListOfItsOrder) {
    sample.products = {{.original_sku = "GONE"}};
    sample.dicProductEstimatePrice.Add(
        "GONE", {.product_name = "Old lamp", .original_sku = "GONE", .estimated_price = 900, .amount = 1});
    Store("old", "Read", 1, {"LQ"});
    OpenList();
    Choose(0, "Products");
    EXPECT_THAT(Read("ProductList"), HasSubstr("Old lamp"));
    EXPECT_THAT(TakeErrors(), Each(HasSubstr("gone holds no picture")));
}

TEST_F(ResultsTest, ItsProductsLeadToItsGuideAndToANewOrderBesideIt) {
    Store("old", "Read", 1, {"LQ", "PDF"});
    OpenList();
    Choose(0, "Products");
    Tap("ProductList/Actions/Share");
    Pass(1);
    ASSERT_EQ(ShareSheet::instance->Files().Count(), 2);
    EXPECT_THAT(ShareSheet::instance->Files()[0].string(), EndsWith("-PDF.jpg"));
    Tap("Share/Close");

    NotificationManagement::instance->user_token = "this device";
    ZimbrelLogin::instance->currentUser.firstnameEN = "Nok Suda";
    Tap("ProductList/Actions/Again");
    Tap("RenderAgain/Confirm");
    Pass(2);
    EXPECT_FALSE(IsShown("ProductList/Panel"));
    EXPECT_THAT(Rows(), ElementsAre(EndsWith(" pending"), "old pictures"));
    EXPECT_TRUE(services.Object("Upload/Production/" + FileOf("old", "Perspective-1-LQ.jpg")));
    const std::string queue = services.Read("Production/task");
    EXPECT_THAT(queue, HasSubstr(R"("status":"new")"));
    EXPECT_THAT(queue, HasSubstr("this device")) << "which hears that it is done";
    EXPECT_THAT(queue, HasSubstr("Nok Suda")) << "as the staff know her now";
    EXPECT_THAT(queue, testing::Not(HasSubstr("2024-03")));
}

TEST_F(ResultsTest, AnOrderThatFailsTellsWhoHasLeftItsPageOnce) {
    Store("a", "new", 1);
    Store("b", "new", 2);
    Store("a", "The disk is full", 1);
    EXPECT_FALSE(IsShown("ResultPopup")) << "it will be tried again";
    services.Write(NodeOf("a") + "/message", R"("The order could not be rendered.")");
    Pass(0.5);
    EXPECT_THAT(TakePopup(), HasSubstr("The render has failed"));
    Store("b", "Done", 2);
    EXPECT_THAT(TakePopup(), HasSubstr("The render has failed")) << "it has no pictures";
    Store("b", "Read", 2);
    Pass(0.5);
    EXPECT_FALSE(IsShown("ResultPopup"));
}

TEST_F(ResultsTest, WhoLeavesWhileTheOrderIsStillBeingSentHearsToo) {
    AddRoomSteps();
    Finish(engine::PlayScript("room H1 bedroom1"));
    services.hold = [](const engine::HttpRequest& request) { return engine::Contains(request.body, R"("new")"); };
    for (const char* control : {"ViewLesson/Exit", "ToPreview", "Preview/Order", "Rendering/Waiting/Home"})
        Tap(control);
    services.hold = {};
    ASSERT_TRUE(StepUntil([&] { return services.Read("Production/task") != "null"; }));
    Pass(1);
    Store(engine::Node::Parse(services.Read("Production/task")).All().at(0).first, "Done", 1);
    EXPECT_THAT(TakePopup(), HasSubstr("The render has failed"));
}

TEST_F(ResultsTest, ARoomIsMadeAgainWithoutAProductThatHasLeftTheCatalogue) {
    sample.products[0].original_sku = "GONE";
    Store("a", "Read", 2, {"LQ"});
    OpenList();
    Choose(0, "Products");
    Tap("ProductList/Actions/Again");
    Tap("RenderAgain/Confirm");
    Pass(2);
    EXPECT_THAT(Rows(), ElementsAre(EndsWith(" pending"), "a pictures"));
    EXPECT_THAT(services.Read("Production/task"), HasSubstr("GONE"));
}

TEST_F(ResultsTest, ARoomThatCannotBeMadeAgainKeepsItsPicturesAndAnEmptyOneHasNoGuideToShare) {
    const std::string room = std::exchange(sample.info.data_key.room_key, "atelier");
    Store("a", "Read", 2, {"LQ"});
    sample.info.data_key.room_key = room;
    sample.products = {};
    Store("b", "Read", 1, {"LQ"});
    OpenList();
    Choose(0, "Products");
    EXPECT_TRUE(IsShown("ProductList/Actions/Share"));
    Tap("ProductList/Actions/Again");
    Tap("RenderAgain/Confirm");
    Pass(1);
    EXPECT_THAT(TakePopup(), HasSubstr("left the catalogue"));
    EXPECT_THAT(Rows(), ElementsAre("a pictures", "b pictures"));
    EXPECT_EQ(services.Read("Production/task"), "null");
    Tap("ProductList/Close");

    UserManagement::instance->render_limit = 2;
    Choose(1, "Products");
    EXPECT_FALSE(IsShown("ProductList/Actions/Share"));
    Tap("ProductList/Actions/Again");
    Tap("RenderAgain/Confirm");
    Tap("Replace/Confirm");
    Pass(2);
    EXPECT_FALSE(IsShown("ProductList/Panel"));
    EXPECT_THAT(Rows(), ElementsAre(EndsWith(" pending"), "a pictures")) << "another room's pictures stay";
}

TEST_F(ResultsTest, WhoeverIsDeletingOneLosesNoOtherToTheNextOrder) {
    UserManagement::instance->render_limit = 2;
    Store("dear", "Read", 1, {"LQ"});
    Store("other", "Read", 2, {"LQ"});
    OpenList();
    services.hold = [](const engine::HttpRequest& request) { return request.method == "DELETE"; };
    Choose(0, "Delete");
    Tap("DeleteRender/Confirm");
    EXPECT_THAT(TakePopup(), HasSubstr("is being deleted"));
    Choose(1, "Products");
    Tap("ProductList/Actions/Again");
    Tap("RenderAgain/Confirm");
    Pass(1);
    services.hold = {};
    Pass(2);
    EXPECT_THAT(Rows(), ElementsAre(EndsWith(" pending"), "dear pictures"));
}

TEST_F(ResultsTest, OnlyTheOrderThatTheQuestionNamesMakesRoom) {
    UserManagement::instance->render_limit = 2;
    Store("dear", "Read", 1, {"LQ"});
    Store("other", "Read", 2, {"LQ"});
    OpenList();
    Choose(0, "Products");
    Tap("ProductList/Actions/Again");
    Tap("RenderAgain/Confirm");
    services.Write(NodeOf("other"), "null");  // the other device deletes it, and orders one
    Store("there", "new", 25);
    Tap("Replace/Confirm");
    Pass(2);
    EXPECT_THAT(Rows(), ElementsAre(EndsWith(" pending"), "there pending", "dear pictures"));
}

TEST_F(ResultsTest, DeletingTakesTheChosenOrderWithItsFilesOrLeavesItWhole) {
    Store("a", "Read", 2, {"LQ"});
    Store("b", "Read", 1, {"LQ"});
    OpenList();
    const auto hasFile = [&](const char* key) {
        return services.Object("Upload/Production/" + FileOf(key, "Perspective-1-LQ.jpg")).has_value();
    };
    const auto isOnDevice = [&](const char* key) {
        return engine::files::Exists(render_result::PathOf(FileOf(key, "Perspective-1-LQ.jpg")));
    };
    EXPECT_TRUE(isOnDevice("a") && isOnDevice("b"));
    Choose(1, "Delete");
    Store("c", "new", 25);  // the rows move while the question is open
    Pass(1);
    Tap("DeleteRender/Confirm");
    Pass(1);
    EXPECT_THAT(Rows(), ElementsAre("c pending", "a pictures"));
    EXPECT_EQ(StatusOf("b"), "");
    EXPECT_FALSE(hasFile("b") || isOnDevice("b"));
    EXPECT_TRUE(isOnDevice("a"));

    services.Write(NodeOf("c"), "null");
    services.intercept = [](const engine::HttpRequest& request) {
        return request.method == "DELETE" && request.signing ? std::optional(MemoryServices::Reply(403)) : std::nullopt;
    };
    Pass(1);
    Choose(0, "Delete");
    Tap("DeleteRender/Confirm");
    Pass(25);
    EXPECT_THAT(TakePopup(), HasSubstr("not deleted"));
    EXPECT_EQ(StatusOf("a"), "Read");
    TakeErrors();

    services.intercept = {};
    Choose(0, "Delete");
    Tap("DeleteRender/Confirm");
    Pass(1);
    EXPECT_FALSE(hasFile("a"));
    EXPECT_TRUE(IsShown("AccountPage")) << "nothing is left to show";
}

TEST_F(ResultsTest, ADeletionThatTakesLongIsSaidToBeOnItsWayAndEndsWithTheOrder) {
    for (const char* key : {"a", "b", "c"}) Store(key, "Read", key[0] - 'a' + 1, {"LQ"});
    OpenList();
    for (const auto& [key, slow] : {std::pair("c", "DELETE"), {"b", "PATCH"}}) {  // its files, and the order itself
        SCOPED_TRACE(slow);
        services.hold = [slow](const engine::HttpRequest& request) { return request.method == slow; };
        Choose(0, "Delete");
        Tap("DeleteRender/Confirm");
        EXPECT_THAT(TakePopup(), HasSubstr("is being deleted"));
        EXPECT_EQ(StatusOf(key), "Read");

        services.hold = {};
        Pass(1);
        EXPECT_THAT(Read("ResponsePopup"), HasSubstr("Render deleted"));
        EXPECT_FALSE(services.Object("Upload/Production/" + FileOf(key, "Perspective-1-LQ.jpg")));
        EXPECT_EQ(StatusOf(key), "");
        Pass(5);
    }
    EXPECT_THAT(Rows(), ElementsAre("a pictures"));
}

TEST_F(ResultsTest, ADeletionEndsAlsoWhereItsUserSignsOutAndNobodyElseHearsOfIt) {
    Store("a", "Read", 1, {"LQ"});
    OpenList();
    services.hold = [](const engine::HttpRequest& request) { return request.method == "DELETE" && request.signing; };
    Choose(0, "Delete");
    Tap("DeleteRender/Confirm");
    ZimbrelLogin::instance->LogOut();
    EXPECT_THAT(TakePopup(), HasSubstr("You signed out before"));
    SignInNew("dao@example.com");

    services.hold = {};
    ASSERT_TRUE(
        StepUntil([&] { return !services.Object("Upload/Production/" + FileOf("a", "Perspective-1-LQ.jpg")); }));
    Pass(1);
    EXPECT_EQ(StatusOf("a"), "") << "an order without its pictures";
    EXPECT_FALSE(IsShown("ResponsePopup") || IsShown("ResultPopup"));
}

TEST_F(ResultsTest, SharingWaitsForEveryPictureUnlessTheUserGivesUpOrNoneCanCome) {
    Store("a", "Read", 2, {"LQ", "SQ"});
    OpenList();
    services.hold = [](const engine::HttpRequest& request) { return request.url.ends_with("2-SQ.jpg"); };
    Choose(0, "Share");
    Tap("PanelProgress/Veil/Card/WayOut");
    EXPECT_FALSE(IsShown("PanelProgress/Veil") || IsShown("Overlay") || IsShown("Share/Panel"));

    engine::device::PretendOnline(false);
    Choose(0, "Share");
    EXPECT_THAT(engine::hand::Read("Share/Problem"), HasSubstr("1 of 2 files"));
    engine::device::PretendOnline({});
    Tap("Share/Close");

    Choose(0, "Share");
    Pass(46);
    services.hold = {};
    ASSERT_TRUE(StepUntil([] { return !ShareSheet::instance->Files().empty(); }));
    EXPECT_EQ(ShareSheet::instance->Files().Count(), 2);
    TakeErrors();
}

TEST_F(ResultsTest, AnOrderThatIsDeletedLeavesTheQueueToo) {
    for (const std::string status : {"new", "Done"}) {
        Store("k", status, 1);
        services.Write("Production/task/k", fmt::format(R"({{"status":"{}","user_key":"{}"}})", status, nok.id));
        const auto orders = FirebaseProgressManagement::instance;
        Finish(orders->DeleteTask(orders->dicJsonTaskRender["k"]));
        EXPECT_EQ(StatusOf("k"), "");
        EXPECT_EQ(services.Read("Production/task"), "null");
    }
}

TEST_F(ResultsTest, AnOrderAtTheLimitReplacesTheOldestAndItsPageWaitsForItAlone) {
    UserManagement::instance->render_limit = 2;
    Store("oldest", "Read", 27, {"LQ"});  // by another machine's clock
    Store("other", "new", 25);
    AddRoomSteps();
    Finish(engine::PlayScript("room H1 bedroom1"));
    for (const char* control : {"ViewLesson/Exit", "ToPreview", "Preview/Order"}) Tap(control);
    services.intercept = [](const engine::HttpRequest& request) {
        return request.method == "PATCH" ? std::optional(MemoryServices::Reply(403)) : std::nullopt;
    };
    Tap("MakeRoom/Confirm");
    Pass(1);
    EXPECT_EQ(TakePopup(), "Your render order was not sent: " + PopupManagement::Explain(engine::Trouble::Refused));
    EXPECT_EQ(StatusOf("oldest"), "Read") << "nothing has taken its place";
    EXPECT_EQ(TakeErrors().size(), 1u);

    services.intercept = {};
    Tap("Preview/Order");
    services.hold = [](const engine::HttpRequest& request) { return engine::Contains(request.body, R"("new")"); };
    Tap("MakeRoom/Confirm");
    ASSERT_TRUE(StepUntil([] { return IsShown("Rendering/Waiting"); }));
    Store("oldest", "Done", 27, {"LQ", "HQ"});
    Pass(1);
    EXPECT_THAT(Read("Rendering/Waiting"), HasSubstr("is being sent"));
    services.hold = {};
    ASSERT_TRUE(StepUntil([&] { return services.Read("Production/task") != "null"; }));
    Pass(1);
    EXPECT_THAT(Read("Rendering/Waiting"), HasSubstr("are being made"));
    EXPECT_EQ(StatusOf("oldest"), "");
    EXPECT_FALSE(services.Object("Upload/Production/" + FileOf("oldest", "Perspective-1-HQ.jpg"))) << "it came late";

    Store("other", "Done", 25, {"LQ"});
    EXPECT_TRUE(IsShown("Rendering/Waiting"));
    const std::string key = engine::Node::Parse(services.Read("Production/task")).All().at(0).first;
    Store(key, "Done", 26, {"LQ", "360"});
    Tap("Rendering/Panorama/Copy");
    EXPECT_THAT(engine::GetClipboard(), HasSubstr(key));
    EXPECT_THAT(Read("Rendering/Place"), HasSubstr("Bedroom 1"));

    services.Write(NodeOf(key), "null");
    Pass(1);
    for (int tap = 0; tap < 2; ++tap) Start(PreviewController::instance->SendTask());
    Pass(1);
    const auto queue = engine::Node::Parse(services.Read("Production/task")).All();
    ASSERT_EQ(queue.size(), 2u) << "the first order, and one more for a double tap";
    Store(queue[1].first, "Done", 27);
    UserManagement::instance->backHome = false;  // as in a room that was entered from its plan
    Tap("Rendering/Failed/Home");
    EXPECT_TRUE(IsShown("Home"));
}

}  // namespace
}  // namespace test
