#include "engine/input/Desktop.h"
#include "engine/input/Screen.h"
#include "engine/pictures/Texture.h"
#include "engine/ui/Phrase.h"
#include "screens/account/NotificationManagement.h"
#include "tests/support/Socket.h"
#include "tests/ui/WidgetTest.h"
#include "ui/services/InternetManagement.h"
#include "ui/services/ShareSheet.h"
#include "ui/services/WebViewManagement.h"
#include "ui/services/ZoomManagement.h"

namespace {

using namespace testing;
namespace files = engine::files;
namespace hand = engine::hand;

class DesktopScreensTest : public WidgetTest {
protected:
    void Tap(const std::string& path) {
        hand::Tap(path);
        Pass(.5);
    }

    const engine::Ref<WebViewManagement> web = Show<WebViewManagement>(
        "Trial: { is: canvas, holds: [views/Zoom.yaml, views/WebPage.yaml, views/Share.yaml] }");
};

TEST_F(DesktopScreensTest, EachPictureOpensWholeInItsOwnShape) {
    ZoomManagement::instance->OpenZoom(engine::Sprite::FromPixels({10, 20}));
    Step();
    engine::input.Move({540, 1080});
    engine::input.TurnWheel(5);
    Pass(1);
    EXPECT_GT((*this)["Zoom/Content"].OnScreen().size.x, 1200);
    const Vector2 before = (*this)["Zoom/Content"].OnScreen().Middle();
    Drag({540, 1080}, {100, 200});
    EXPECT_GT(Distance((*this)["Zoom/Content"].OnScreen().Middle(), before), 150) << "one sees its other parts";
    Tap("Zoom/Close");
    EXPECT_FALSE(engine::input.IsMultiTouch());

    ZoomManagement::instance->OpenZoom(engine::Sprite::FromPixels({200, 100}));
    Step();
    EXPECT_TRUE(engine::input.IsMultiTouch());
    const engine::Rectangle box = (*this)["Zoom/Content"].OnScreen();
    EXPECT_EQ(box.size, (Vector2{1080, 540}));
    EXPECT_EQ(box.Middle(), (Vector2{540, 1080}));
}

TEST_F(DesktopScreensTest, ThePageLeavesTheCrossFreeHoweverTheDeviceIsHeld) {
    web->EnterWebView("https://example.com/old");
    web->EnterWebView("https://example.com/?url=living room.jpeg");
    Step(2);
    EXPECT_EQ(desktop.page->address, "https://example.com/?url=living%20room.jpeg");
    EXPECT_EQ(desktop.page->place.size, (Vector2{1080, 1960}));
    EXPECT_FALSE(desktop.page->place.Overlaps((*this)["WebPage/Close"].OnScreen()));
    engine::screen.Resize(1080, 540);
    Step(2);
    EXPECT_EQ(desktop.page->place.size, (Vector2{1960, 1080}));
    EXPECT_FALSE(desktop.page->place.Overlaps((*this)["WebPage/Close"].OnScreen()));
    Tap("WebPage/Close");
    EXPECT_FALSE(desktop.page);
}

TEST_F(DesktopScreensTest, APageThatIsLostLeavesItsAddress) {
    web->EnterWebView("https://example.com/a");
    desktop.page->failed("no route");
    EXPECT_THAT(hand::Read("WebPage/Notice"), HasSubstr("could not be loaded"));
    desktop.page->lost();
    Tap("WebPage/Copy");
    EXPECT_EQ(engine::GetClipboard(), "https://example.com/a");
    web->EnterWebView("https://example.com/b");
    EXPECT_FALSE(hand::Find("WebPage/Notice"));
}

TEST_F(DesktopScreensTest, OnlyAWholePackedPageIsLoadedAndNoOtherFile) {
    web->packedPages = folder / "packed/pages";
    for (const std::string name : {"pages/my tour", "outside"})
        for (const char* extension : {".jpg", ".js", ".html"})
            files::Write(folder / "packed" / (name + extension), "x");
    files::Write(web->packedPages / "lonely.html", "x");
    for (const std::string& odd : std::vector<std::string>{"../outside.html", folder / "packed/outside.html", "",
                                                           "httpd", "file:///etc/hosts.html", "javascript:go()//.html",
                                                           "http://a/\nrun", "lonely.html"}) {
        web->EnterWebView(odd);
        EXPECT_FALSE(desktop.page) << odd;
        EXPECT_TRUE(hand::Find("WebPage/Notice")) << odd;
        EXPECT_FALSE(hand::Find("WebPage/Browser")) << odd;
    }
    web->EnterWebView("my tour.html");
    EXPECT_EQ(desktop.page->address, "file://" + (folder / "data/my%20tour.html").string());
    EXPECT_TRUE(files::Exists(folder / "data/my tour.js"));
    EXPECT_FALSE(files::Exists(folder / "outside.jpg"));
}

TEST_F(DesktopScreensTest, SharingCopiesWhatIsThereAndReplacesNothing) {
    files::Write(folder / "task/a.jpg", "new");
    files::Write(folder / "chosen/a.jpg", "old");
    Task<ShareResult> sharing = ShareSheet::instance->Share({folder / "task/a.jpg", folder / "task/missing.jpg"});
    Pass(.5);
    Tap("Share/Folder");
    EXPECT_FALSE(sharing.IsDone()) << "the dialog was cancelled, not the sheet";
    desktop.picks = {"/proc/nowhere", folder / "chosen"};
    Tap("Share/Folder");
    EXPECT_THAT(hand::Read("Share/Problem"), HasSubstr("could not be saved"));
    Tap("Share/Folder");
    EXPECT_EQ(Finish(std::move(sharing)).target, "Folder");
    EXPECT_EQ(files::ReadText(folder / "chosen/a.jpg"), "old");
    EXPECT_THAT(files::ListBelow(folder / "chosen"), UnorderedElementsAre("a.jpg", "a (2).jpg"));

    sharing = ShareSheet::instance->Share({folder / "task/a.jpg"});
    Pass(.5);
    desktop.picks = {"/proc/nowhere"};
    hand::Tap("Share/Folder"), Step(), hand::Tap("Share/Close");
    Pass(.5);
    EXPECT_THAT(Lines(), Contains(HasSubstr("Show Response Popup : The files could not be saved")));
}

TEST_F(DesktopScreensTest, AProgramThatFailsIsNoSuccess) {
    files::Write(folder / "guide.pdf", "x");
    desktop.receivers = {engine::Receiver::Mail};
    desktop.doReceiversFail = true;
    Task<ShareResult> sharing = ShareSheet::instance->Share({folder / "guide.pdf"});
    Pass(.5);
    EXPECT_FALSE(hand::Find("Targets/Open"));
    Tap("Share/Mail");
    EXPECT_TRUE(hand::Find("Share/Problem"));
    Tap("Share/Close");
    EXPECT_FALSE(Finish(std::move(sharing)).isShared);
}

using NotificationTest = test::CoreTest;

TEST_F(NotificationTest, OneReminderTwoHoursAfterTheLastPause) {
    Spawn<NotificationManagement>();
    Step();
    const auto passMinutes = [](int minutes) {
        for (int minute = 0; minute < minutes; ++minute) engine::loop.Step(60);
    };
    engine::world.Pause(true);
    passMinutes(100);
    engine::world.Pause(false);
    engine::world.Pause(true);
    engine::world.Pause(true);
    passMinutes(119);
    EXPECT_THAT(desktop.notifications, IsEmpty());
    passMinutes(200);
    EXPECT_THAT(desktop.notifications, ElementsAre(StartsWith("Continue Your Design!!: Continue your design")));
}

TEST_F(NotificationTest, AMessageToTheOrdersTokenIsShownAndTheTokenStaysOutOfTheLog) {
    const auto notifications = Spawn<NotificationManagement>();
    Step();
    notifications->SetUser("1");
    notifications->SendNotificationInfo("Nobody", "hears this", "");
    EXPECT_THAT(services.requests, IsEmpty());
    notifications->SendNotificationInfo("Design Completed!", "The Pine", notifications->user_token);
    Pass(1);
    EXPECT_THAT(desktop.notifications, ElementsAre("Design Completed!: The Pine"));
    EXPECT_EQ(services.Read("Push"), "null");

    engine::SetLanguage(engine::Language::Thai);
    const Finally english{[] { engine::SetLanguage(engine::Language::English); }};
    notifications->SendNotification();
    Pass(1);
    EXPECT_THAT(desktop.notifications.back(), StartsWith("ภาพเสมือนจริงของคุณเสร็จแล้ว: "))
        << "the station knows only English";

    services.isDown = true;
    notifications->SendNotification();
    Pass(1);
    EXPECT_THAT(Lines(), IsSupersetOf({"Success Send Notification", "Not Success Send Notification"}));
    EXPECT_THAT(Lines(), Each(Not(HasSubstr(notifications->user_token))));
}

using InternetTest = test::LoopTest;

TEST_F(InternetTest, ANetworkAndAnAnswerAreNeeded) {
    const Finally end{[] { engine::device::PretendOnline({}); }};
    const test::Socket server = test::Socket::Listen();
    const auto check = [&](bool isOnline, const std::string& address) {
        engine::device::PretendOnline(isOnline);
        const auto internet = Spawn<InternetManagement>();
        internet->pingAddress = engine::Replace(address, "http://", "");
        Pass(6);
        return internet->internetConnectBool;
    };
    EXPECT_TRUE(check(true, server.Address()));
    EXPECT_FALSE(check(false, server.Address()));
    EXPECT_FALSE(check(true, "127.0.0.1:1"));
}

}  // namespace
