// What the other tests script is really run here: on an X server and a message bus of the test's own.
#include "engine/desktop/DesktopServices.h"
#include "engine/desktop/Helper.h"
#include "engine/desktop/WebPage.h"
#include "engine/device/Device.h"
#include "engine/input/Desktop.h"
#include "engine/input/Input.h"
#include "engine/input/WindowEvents.h"
#include "engine/net/Http.h"
#include "engine/pictures/Display.h"
#include "engine/pictures/Picture.h"
#include "engine/ui/InputField.h"
#include "engine/ui/Phrase.h"
#include "engine/ui/UserInterface.h"
#include "tests/desktop/TilingManager.h"
#include "tests/support/LoopTest.h"
#include "tests/support/Relay.h"
#include "tests/support/ServerProcess.h"
#include "tests/support/Socket.h"

#include <SDL2/SDL_events.h>
#include <gio/gio.h>
#include <csignal>
#include <fstream>
#include <list>
#include <thread>

namespace {

using namespace engine;
using namespace testing;

std::string TextOf(const Path& file) {
    std::ifstream stream(file, std::ios::binary);
    return {std::istreambuf_iterator(stream), {}};
}

class RealDesktopTest : public test::LoopTest {
protected:
    static constexpr double patience = 120;  ///< seconds: a browser engine starts slowly on a busy machine

    ~RealDesktopTest() override {
        display.Close();
        for (const auto& [name, before] : variables) before ? setenv(name, before->c_str(), true) : unsetenv(name);
    }

    void Set(const char* name, const std::string& value) {
        const char* before = std::getenv(name);
        variables.emplace(name, before ? std::optional<std::string>(before) : std::nullopt);
        setenv(name, value.c_str(), true);
    }
    /// Starts a program that ends with the test. What it prints is in the file of that name.
    void Launch(const std::string& name, const std::string& command) {
        programs.emplace_back(std::vector<std::string>{"sh", "-c", "exec " + command + " >" + (folder / name).string()},
                              Helper::Companion);
    }
    std::string FirstLineOf(const Path& file) {
        EXPECT_TRUE(WaitUntil([&] { return engine::Contains(TextOf(file), "\n"); }, patience)) << file;
        return Split(TextOf(file), "\n")[0];
    }
    static bool Shell(const std::string& command) {
        return std::system(("exec >/dev/null 2>&1; " + command).c_str()) == 0;
    }

    /// One for all tests, since a program keeps its connection. It ends when this program has.
    void UseScreen() {
        static std::string number;
        if (number.empty()) {
            screenFolder =
                std::filesystem::temp_directory_path() / fmt::format("zimbrel-screen-{}", device::ProcessId());
            files::MakeFolder(screenFolder);
            Helper(
                {"sh", "-c",
                 R"(Xvfb -displayfd 1 -screen 0 1280x1024x24 -nolisten tcp -terminate -fbdir "$0" >"$0/number"; rm -r "$0")",
                 screenFolder},
                Helper::Independent);
            number = FirstLineOf(screenFolder / "number");
        }
        Set("DISPLAY", ':' + number);
        Set("HOME", folder);
        Set("GDK_BACKEND", "wayland");  // as the terminals of some editors do
        Set("SDL_VIDEODRIVER", "wayland");
        Set("DBUS_SESSION_BUS_ADDRESS", "unix:path=" + (folder / "nowhere").string());
        ASSERT_TRUE(Display::HasScreen());
    }
    /// In the middle of the screen, which is 640, 512.
    void OpenWindow() {
        UseScreen();
        display.OpenWindow("Trial", 400, 800);
    }
    /// As 0xRRGGBB, with each of the three either full or none. The pointer is drawn there too: keep away from it.
    static int PixelAt(int x, int y) {
        std::ifstream dump(screenFolder / "Xvfb_screen0", std::ios::binary);
        std::uint32_t pixel = 0;
        dump.seekg(4 * (y * 1280 + x - 1280 * 1024), std::ios::end).read(reinterpret_cast<char*>(&pixel), 4);
        return int((pixel >> 7 & 0x010101) * 0xFF);
    }
    void StartBus() {
        files::Write(folder / "bus.conf", R"(<busconfig><listen>unix:dir=)" + folder.string() + R"(</listen>
            <policy context="default"><allow own="*"/><allow send_destination="*"/><allow receive_sender="*"/></policy>
            </busconfig>)");
        Launch("bus", "dbus-daemon --nofork --print-address --config-file " + (folder / "bus.conf").string());
        Set("DBUS_SESSION_BUS_ADDRESS", FirstLineOf(folder / "bus"));
    }
    std::unique_ptr<WebPage> OpenPage() {
        std::unique_ptr<WebPage> page = Desktop().OpenPage();
        for (auto* event : {&page->message, &page->refused, &page->hooked})
            event->Add([&](auto text) { heard.push_back(text); });
        page->loaded.Add([&](auto) { heard.push_back("loaded"); });
        page->failed.Add([&](auto) { heard.push_back("failed"); });
        page->escaped.Add([&] { heard.push_back("escaped"); });
        page->lost.Add([&] { heard.push_back("lost"); });
        return page;
    }
    /// From that page.
    bool Hears(const std::string& text, double patience = RealDesktopTest::patience) {
        return WaitUntil([&] { return std::ranges::count(heard, text) || std::ranges::count(heard, "lost"); },
                         patience) &&
               std::ranges::count(std::exchange(heard, {}), text);
    }
    static int CompanionId() {
        for (const std::string& child : Split(TextOf(fmt::format("/proc/self/task/{}/children", getpid())), " "))
            if (!child.empty() && engine::Contains(TextOf("/proc/" + child + "/cmdline"), "zimbrel-desktop"))
                return std::stoi(child);
        return 0;
    }
    void KillCompanion() {
        int companion = 0;
        ASSERT_TRUE(WaitUntil([&] { return (companion = CompanionId()) != 0; }));
        kill(companion, SIGKILL);
    }

    static inline Path screenFolder;
    std::map<const char*, std::optional<std::string>> variables;
    std::list<Helper> programs;
    std::vector<std::string> heard;
};

TEST_F(RealDesktopTest, APanoramaTurnsUnderThePointerAndACrashCostsOnlyThePage) {
    constexpr int ahead = 0xFF0000, right = 0x0000FF;
    Picture panorama(512, 256, {0, 1, 0, 1});
    panorama.Paste(Picture(64, 256, Color::Hex(ahead)), 224, 0);
    panorama.Paste(Picture(128, 256, Color::Hex(right)), 288, 0);
    files::Write(folder / "seed/database.json", "{}");
    files::Write(folder / "seed/zimbrel-360/images/living room.jpeg", panorama.ToJpeg());
    const test::ServerProcess server({"--seed", folder / "seed"});
    const std::string bucket = server.settings.storage + "/zimbrel-360";
    Set("http_proxy", "http://127.0.0.1:9");  // reaches nothing, and nothing here needs one
    OpenWindow();

    const std::unique_ptr<WebPage> page = OpenPage();
    const Finally english{[] { SetLanguage(Language::English); }};
    SetLanguage(Language::Thai);
    page->Place({{0, 270}, {1080, 1350}});  // 200 pixels stay free above it, and 100 below
    page->Load(bucket + "/?url=" + bucket + "/images/living%20room.jpeg");
    ASSERT_TRUE(Hears("shown"));
    page->Run("webkit.messageHandlers.app.postMessage(navigator.language)");
    EXPECT_TRUE(Hears("th"));
    ASSERT_TRUE(WaitUntil([] { return PixelAt(640, 810) == ahead; }, patience));  // the lower edge comes last
    EXPECT_THAT((std::array{PixelAt(640, 310), PixelAt(640, 314), PixelAt(640, 810), PixelAt(640, 814)}),
                ElementsAre(Ne(ahead), ahead, ahead, Ne(ahead)));
    Shell("xdotool mousemove 800 512 mousedown 1 mousemove 700 512 mousemove 520 512 mouseup 1");
    EXPECT_TRUE(WaitUntil([] { return PixelAt(640, 400) == right; }, patience));
    // Some browsers tell of a finger or a pen twice.
    page->Run(R"(
        for (const [pointer, touch, x] of [["pointerdown", "touchstart", 100], ["pointermove", "touchmove", 140],
                                           ["pointerup", "touchend", 140]]) {
          const at = {clientX: x, clientY: 100};
          canvas.dispatchEvent(new PointerEvent(pointer, {pointerType: "pen", pointerId: 7, ...at}));
          canvas.dispatchEvent(Object.assign(new Event(touch), {changedTouches: [{identifier: 0, ...at}]}));
        }
        webkit.messageHandlers.app.postMessage("spread " + spread))");
    EXPECT_TRUE(Hears("spread 1"));
    Shell("xdotool mousemove 640 200 keydown F8 mousemove 640 512 keyup F8");  // pressed beside the page
    Shell("xdotool key F8 key Escape");
    EXPECT_TRUE(Hears("escaped"));
    EXPECT_EQ(display.WindowWidth(), 800);
    EXPECT_THAT(TextOf("/proc/self/maps"), Not(AnyOf(HasSubstr("libgtk"), HasSubstr("libwebkit"))));

    page->Run("location = 'mailto:nok@example.com'");
    EXPECT_TRUE(Hears("mailto:nok@example.com"));
    page->Load(bucket + "/?url=http://elsewhere.example/a.jpeg");
    EXPECT_TRUE(Hears("missing"));
    page->Load(bucket + "/images/none.jpeg");
    EXPECT_TRUE(Hears("403"));
    page->Load(test::Socket::Listen().Address());
    EXPECT_TRUE(Hears("failed"));
    KillCompanion();
    EXPECT_TRUE(Hears("lost"));
}

TEST_F(RealDesktopTest, APanoramaComesAlsoWhereTheLineBreaksOnTheWay) {
    const Bytes picture = Picture(512, 256).ToJpeg();
    files::Write(folder / "seed/database.json", "{}");
    files::Write(folder / "seed/zimbrel-360/images/a.jpeg",
                 std::string(picture.begin(), picture.end()) + std::string(400'000, ' '));
    const test::ServerProcess server({"--seed", folder / "seed"});
    std::optional<test::Relay> line;
    line.emplace(test::Line{.down = 100'000}, server.settings.storage);
    const int port = line->Port();
    const std::string bucket = fmt::format("http://127.0.0.1:{}/zimbrel-360", port);
    OpenWindow();
    const std::unique_ptr<WebPage> page = OpenPage();
    page->Load(bucket + "/?url=" + bucket + "/images/a.jpeg&fbclid=of-a-friend");
    const auto hasBegun = [&] {
        page->Run("if (note.textContent) webkit.messageHandlers.app.postMessage('begun')");
        return Hears("begun", 0.2);
    };
    ASSERT_TRUE(WaitUntil(hasBegun, patience));
    line.reset();
    line.emplace(test::Line(), server.settings.storage, port);
    EXPECT_TRUE(Hears("shown"));
}

TEST_F(RealDesktopTest, APastedPasswordThatIsTooLongIsRefusedAndNotCut) {
    const test::ServerProcess server;
    ConnectServices(server.settings);
    for (const char* path : {"/v1.0/signup-email", "/v1.0/forgot-password"})
        WaitFor(http::Send(
            {.method = "POST",
             .url = server.settings.api + path,
             .body = R"({"email":"nok@example.com","password":"password1","password_confirmation":"password1"})"}));
    std::string link;
    for (const std::string& mail : files::ListBelow(server.folder / "outbox"))
        if (const std::string text = files::ReadText(server.folder / "outbox" / mail);
            engine::Contains(text, "/reset-password"))
            link = Trim(text.substr(text.find("http")));
    OpenWindow();
    const std::unique_ptr<WebPage> page = OpenPage();
    page->Load(link);
    ASSERT_TRUE(Hears("loaded"));
    page->Run(R"(
        const field = document.querySelector("input");
        field.focus();
        document.execCommand("insertText", false, "twenty-letters-are-20");
        webkit.messageHandlers.app.postMessage(field.value + " " + field.form.checkValidity()))");
    EXPECT_TRUE(Hears("twenty-letters-are-20 false"));
}

TEST_F(RealDesktopTest, TheMouseCountsInTheFrameInWhichItMoves) {
    OpenWindow();
    const Subscription taking = display.events.Subscribe(TakeWindowEvent);
    for (const int x : {100, 200}) {
        // The window reaches from 440 to 840.
        ASSERT_TRUE(Shell(fmt::format("xdotool mousemove {} 512", 440 + x)));
        Step();
        EXPECT_NEAR(input.PointerPosition().x * display.PixelsPerUnit(), x, 1);
    }
}

TEST_F(RealDesktopTest, AWindowFitsTheDesktopWhateverDriverTheSessionNames) {
    UseScreen();
    const UserInterface window({.title = "Trial"});
    EXPECT_EQ(display.WindowHeight(), 900);  // of 1024
}

TEST_F(RealDesktopTest, APressCountsWhereThePointerIsAlsoWhenItCameOverAnotherWindow) {
    OpenWindow();
    ASSERT_TRUE(Shell("xdotool mousemove 640 512"));
    Step();  // nobody hears of the movement, as over a page, which is a window of its own
    SDL_Event press{SDL_MOUSEBUTTONDOWN};
    press.button.button = SDL_BUTTON_LEFT, press.button.x = 10, press.button.y = 10;
    TakeWindowEvent(press);
    Step();
    EXPECT_NEAR(input.PointerPosition().x * display.PixelsPerUnit(), 200, 1);  // the window begins at 440
}

TEST_F(RealDesktopTest, AWindowThatIsNotLetTurnKeepsItsWholeScreen) {
    OpenWindow();
    const Subscription taking = display.events.Subscribe(TakeWindowEvent);
    const test::TilingManager manager;
    ASSERT_TRUE(Shell("xdotool search --onlyvisible --name Trial windowfocus key F8"));
    Pass(1);
    EXPECT_EQ(std::pair(display.WindowWidth(), display.WindowHeight()), std::pair(400, 800));
    ASSERT_TRUE(Shell("xdotool mousemove 640 902"));  // the window reaches from 112 to 912
    Step();
    EXPECT_NEAR(input.PointerPosition().y * display.PixelsPerUnit(), 10, 1);
}

TEST_F(RealDesktopTest, TheSecondOfADoubleClickOnTheCrossAnswersNoQuestion) {
    int questions = 0;
    const Subscription asking = windowClosing.Subscribe([&](bool& mustWait) { mustWait = ++questions > 0; });
    for (const Uint32 time : {5000, 5200, 8000}) {
        SDL_Event closing{SDL_QUIT};
        closing.quit.timestamp = time;
        TakeWindowEvent(closing);
    }
    EXPECT_EQ(questions, 2);
}

TEST_F(RealDesktopTest, TheClickThatBringsTheWindowToTheFrontCounts) {
    OpenWindow();
    const Subscription taking = display.events.Subscribe(TakeWindowEvent);
    ASSERT_TRUE(Shell("xdotool mousemove 640 512 windowfocus 1"));  // 1: none of the windows
    Step();
    ASSERT_TRUE(Shell("xdotool search --onlyvisible --name Trial windowfocus click 1"));
    Step();
    EXPECT_TRUE(input.PointerWentDown());
}

TEST_F(RealDesktopTest, KeysMakeTextAndAskAnInputMethodOnlyWhereThereIsAField) {
    OpenWindow();
    std::vector<Uint32> heard;
    const Subscription hearing = display.events.Subscribe([&](const SDL_Event& event) {
        if (event.type == SDL_KEYDOWN || event.type == SDL_TEXTINPUT) heard.push_back(event.type);
    });
    const auto press = [&] {
        EXPECT_TRUE(Shell("xdotool search --onlyvisible --name Trial windowfocus key n"));
        Step();
        return std::exchange(heard, {});
    };
    const auto form = world.Root().AddChild("Form");
    form->AddChild("Field")->Add<InputField>();
    EXPECT_THAT(press(), ElementsAre(SDL_KEYDOWN, SDL_TEXTINPUT));
    form->SetActive(false);
    EXPECT_THAT(press(), ElementsAre(SDL_KEYDOWN));
    form->SetActive(true);
    EXPECT_THAT(press(), ElementsAre(SDL_KEYDOWN, SDL_TEXTINPUT));
}

TEST_F(RealDesktopTest, ADragEndsWhereItsWindowLeavesTheScreen) {
    OpenWindow();
    const Subscription taking = display.events.Subscribe(TakeWindowEvent);
    ASSERT_TRUE(Shell("xdotool mousemove 640 512 mousedown 1"));
    Step();
    ASSERT_TRUE(input.IsPointerHeld());
    ASSERT_TRUE(Shell("xdotool search --onlyvisible --name Trial windowunmap mouseup 1 windowmap"));
    EXPECT_TRUE(WaitUntil([] { return !input.IsPointerHeld(); }));
}

TEST_F(RealDesktopTest, TheDialogGivesATypedPathAndEscapeCancels) {
    const Path portrait = folder / "portrait.png";
    files::Write(portrait, Picture(4, 4).ToPng());
    EXPECT_EQ(WaitFor(Desktop().Choose(Wanted::File)), std::nullopt) << "there is no window";
    OpenWindow();
    const auto answer = [&](Wanted wanted, const std::string& title, const std::string& keys) {
        Task<std::optional<Path>> choice = Desktop().Choose(wanted, title);
        EXPECT_EQ(WaitFor(Desktop().Choose(wanted)), std::nullopt) << "one at a time";
        // Keys that come before the dialog listens are lost, so they are typed until it has ended.
        const double end = RealTime() + patience;
        while (!WaitUntil([&] { return choice.IsDone(); }, 1) && RealTime() < end)
            Shell("xdotool search --onlyvisible --name " + title + " windowfocus " + keys);
        return WaitFor(std::move(choice));
    };
    EXPECT_EQ(answer(Wanted::Picture, "Portrait",
                     "key ctrl+a type --delay 40 '" + portrait.string() + "'; sleep .5; xdotool key Return"),
              portrait);
    EXPECT_EQ(answer(Wanted::Folder, "Target", "key Escape"), std::nullopt);

    Task<std::optional<Path>> choice = Desktop().Choose(Wanted::File);
    KillCompanion();
    EXPECT_EQ(WaitFor(std::move(choice)), std::nullopt);
    EXPECT_THAT(TakeErrors(), SizeIs(1));
    Set("ZIMBREL_PICK", portrait);
    EXPECT_EQ(WaitFor(Desktop().Choose(Wanted::File)), portrait);
}

TEST_F(RealDesktopTest, FilesReachTheUsersProgramsAsTheyAreNamed) {
    files::Write(folder / "xdg-email", "#!/bin/sh\nprintf '%s\\n' \"$@\" >\"$0.got\"\n");
    Set("PATH", folder);
    std::filesystem::permissions(folder / "xdg-email", std::filesystem::perms::owner_all);
    EXPECT_TRUE(Desktop().Has(Receiver::Mail));
    EXPECT_FALSE(Desktop().Has(Receiver::Viewer));
    EXPECT_TRUE(WaitFor(Desktop().HandOver(Receiver::Mail, {"/a b;$(c).jpg", "/d.pdf"})));
    ASSERT_EQ(FirstLineOf(folder / "xdg-email.got"), "--attach");
    EXPECT_EQ(TextOf(folder / "xdg-email.got"), "--attach\n/a b;$(c).jpg\n--attach\n/d.pdf\n");
    EXPECT_FALSE(WaitFor(Desktop().HandOver(Receiver::Viewer, {"/d.pdf"})));
    EXPECT_THAT(TakeErrors(), SizeIs(1));
}

TEST_F(RealDesktopTest, ALinkThatNoProgramTakesIsNotCalledOpen) {
    OpenWindow();
    files::Write(folder / "xdg-open", "#!/bin/sh\nexit 3\n");
    std::filesystem::permissions(folder / "xdg-open", std::filesystem::perms::owner_all);
    Set("PATH", folder);
    Set("BROWSER", "");
    EXPECT_FALSE(OpenAddress("tel:+6620000000"));
    setenv("BROWSER", "firefox", true);
    EXPECT_TRUE(OpenAddress("tel:+6620000000"));
}

TEST_F(RealDesktopTest, ANotificationReachesTheDesktopOrTheLog) {
    UseScreen();
    Desktop().Notify("Lost", "without a bus");
    Step();
    EXPECT_THAT(Lines(), testing::Contains(HasSubstr("\"Lost\" was not shown: the desktop has no message bus")));

    StartBus();
    Launch("shown", "dunst -print");
    EXPECT_TRUE(WaitUntil(
        [&] {
            Desktop().Notify("Design Completed!", "ห้องนอน <1> & more");
            FinishBackgroundWork();
            return engine::Contains(TextOf(folder / "shown"), "body: 'ห้องนอน &lt;1> &amp; more'");
        },
        patience))
        << TextOf(folder / "shown");
}

/// The desktop's location portal, with a user who refuses or agrees. It answers while its main context is run.
class ScriptedPortal {
public:
    ScriptedPortal() {
        constexpr auto flags = GDBusConnectionFlags(G_DBUS_CONNECTION_FLAGS_AUTHENTICATION_CLIENT |
                                                    G_DBUS_CONNECTION_FLAGS_MESSAGE_BUS_CONNECTION);
        bus = g_dbus_connection_new_for_address_sync(std::getenv("DBUS_SESSION_BUS_ADDRESS"), flags, {}, {}, {});
        g_autoptr(GDBusNodeInfo) node =
            g_dbus_node_info_new_for_xml(R"(<node><interface name="org.freedesktop.portal.Location">
            <method name="CreateSession"><arg type="a{sv}"/><arg type="o" direction="out"/></method>
            <method name="Start"><arg type="o"/><arg type="s"/><arg type="a{sv}"/><arg type="o" direction="out"/></method>
            </interface></node>)",
                                         nullptr);
        static constexpr GDBusInterfaceVTable methods{Answer};
        g_dbus_connection_register_object(bus, path, node->interfaces[0], &methods, this, {}, {});
        g_variant_unref(g_dbus_connection_call_sync(
            bus, "org.freedesktop.DBus", "/", "org.freedesktop.DBus", "RequestName",
            g_variant_new("(su)", "org.freedesktop.portal.Desktop", 0), {}, {}, -1, {}, {}));
    }
    ~ScriptedPortal() { g_object_unref(bus); }

    bool doesUserAgree = true;

private:
    static constexpr const char* path = "/org/freedesktop/portal/desktop";

    static void Answer(GDBusConnection* bus, const char* caller, const char*, const char* face, const char* method,
                       GVariant*, GDBusMethodInvocation* call, void* self) {
        const std::string to = caller;
        const bool isStart = std::string_view(method) == "Start",
                   agrees = static_cast<ScriptedPortal*>(self)->doesUserAgree;
        if (isStart)
            g_dbus_connection_emit_signal(bus, to.c_str(), "/request", "org.freedesktop.portal.Request", "Response",
                                          g_variant_new("(ua{sv})", agrees ? 0 : 1, nullptr), nullptr);
        if (isStart && agrees)
            g_dbus_connection_emit_signal(
                bus, to.c_str(), path, face, "LocationUpdated",
                g_variant_new_parsed("(objectpath '/session', {'Latitude': <13.5>, 'Longitude': <100.25>})"), nullptr);
        g_dbus_method_invocation_return_value(call, g_variant_new("(o)", isStart ? "/request" : "/session"));
    }

    GDBusConnection* bus;
    const Subscription running = loop.On(Phase::Arrivals, [] { g_main_context_iteration(nullptr, false); });
};

TEST_F(RealDesktopTest, TheLocationIsTheVariablesOrThePortalsOrUnknown) {
    StartBus();
    EXPECT_EQ(WaitFor(Desktop().Locate()), std::nullopt) << "nobody on this bus knows it";
    ScriptedPortal portal;
    EXPECT_EQ(WaitFor(Desktop().Locate()), (LatLng{13.5, 100.25}));
    portal.doesUserAgree = false;
    EXPECT_EQ(WaitFor(Desktop().Locate(), 50), std::nullopt);
    Set("ZIMBREL_LOCATION", "-33.9, 18.4");
    EXPECT_EQ(WaitFor(Desktop().Locate()), (LatLng{-33.9, 18.4}));
    Set("ZIMBREL_LOCATION", "100.5,13.75");
    EXPECT_EQ(WaitFor(Desktop().Locate()), std::nullopt);
}

TEST_F(RealDesktopTest, TheServerAsksTheProviderOfItsSettings) {
    const test::Socket provider = test::Socket::Listen();
    test::ServerProcess server;
    files::Write(
        server.folder / "settings.json",
        fmt::format(
            R"({{"tiles":"https://tiles.example/{{z}}","google":{{"client_id":"ours","user":"{0}/user","audience":"{0}/audience"}}}})",
            provider.Address()));
    server.Kill();
    server.Run();
    EXPECT_EQ(server.settings.tiles, "https://tiles.example/{z}");
    EXPECT_EQ(server.settings.tiles_credit, "") << "it is not the sample";

    const std::jthread answering([&] {
        for (const std::string answer : {R"({"aud":"ours"})", R"({"sub":"g1"})"}) {
            const test::Socket caller = provider.Accept();
            EXPECT_THAT(caller.ReadUntil("\r\n\r\n"), HasSubstr("Authorization: Bearer a-token"));
            caller.Send("HTTP/1.0 200 OK\r\n\r\n" + answer);
        }
    });
    EXPECT_NO_THROW(
        WaitFor(http::Post(server.settings.api + "/v1.0/signup-gmail", R"({"gmail":"g1","email":"dao@example.com"})",
                           {{"X-Provider-Proof", "a-token"}})));
}

}  // namespace
