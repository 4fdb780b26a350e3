// A customer who taps whatever is in reach, at random, on all screens of either generation, and whom mishaps befall.
#include "core/hub/PopupManagement.h"
#include "core/records/Catalogue.h"
#include "core/state/UserManagement.h"
#include "earlier/core/UserManagement.h"
#include "earlier/screens/account/ZimbrelLogin.h"
#include "engine/assets/Pack.h"
#include "engine/assets/PackWriter.h"
#include "engine/device/Device.h"
#include "engine/input/Desktop.h"
#include "engine/input/Input.h"
#include "engine/input/Screen.h"
#include "engine/net/Network.h"
#include "engine/scenes/Scenes.h"
#include "engine/ui/Button.h"
#include "engine/ui/Hand.h"
#include "engine/ui/InputField.h"
#include "engine/ui/Phrase.h"
#include "engine/ui/Script.h"
#include "screens/account/ZimbrelLogin.h"
#include "services/Backend.h"
#include "tests/support/DiskSpace.h"
#include "tests/support/EarlierTest.h"
#include "tests/support/Relay.h"
#include "tests/support/Sanitized.h"
#include "tests/support/ServerProcess.h"

#include <random>
#include <regex>

namespace {

using namespace engine;

// Customer whose random choices all come from `dice`, seeded with the test parameter. `TapAround`
// plays her, `FindsHome` brings her back, and `trail` records what she did for the failure
// messages. `Screens` supplies the application and its fake services.
template <class Screens> class Restless : public Screens, public testing::WithParamInterface<int> {
public:
    using Screens::Pass, Screens::Step, Screens::StepUntil, Screens::TakeErrors;

    Restless() {
        addressOpener = [](const std::string&) { return true; };
        // Files arrive late, and not in the order in which they were asked for.
        Screens::services.hold = [this](const HttpRequest& request) {
            // True keeps a request waiting. Those to the database pass at once; another gets
            // through in one of eight askings, so later requests can overtake earlier ones. These
            // draws share `dice` with the taps, so the number of askings also shifts what she does
            // next.
            return !request.url.starts_with(Services().database) && dice() % 8 != 0;
        };
    }
    // The opener and the language live outside this object, and her taps may have changed the
    // language, so both are put back for the next test.
    ~Restless() override {
        addressOpener = nullptr;
        SetLanguage(Language::English);
    }

    // Climbs to the root and joins the names on the way down. Siblings of the same name get the
    // same path and so share one count in `taps`.
    static std::string PathOf(const Element& element) {
        return element.In() ? PathOf(*element.In()) + "/" + element.name : element.name;
    }

    /// Those that have been tapped least come first, or the customer would seldom get beyond the first pages.
    Ref<Control> Pick() {
        List<Ref<Control>> controls = world.FindAll<Control>();
        // Signing out or confirming the deletion would end the session or account that the rest of
        // the run needs.
        std::erase_if(controls, [](const Ref<Control>& control) {
            const std::string path = PathOf(control->On());
            return !control->IsActive() || !IsReached(control->On()) || Contains(path, "/SignOut") ||
                   Contains(path, "Settings/DeleteQuestion/Panel/Confirm");
        });
        // Null means that nothing is in reach at present; `TapAround` then waits and asks again.
        if (controls.empty()) return nullptr;
        // `min` returns the first among equals, so the shuffle decides between controls with the
        // same count.
        std::ranges::shuffle(controls, dice);
        if (dice() % 4 == 0) return controls[0];
        // A path not seen before is entered with 0. With counts 3, 0 and 0, the winner is
        // whichever of the two zeros the shuffle put first.
        return std::ranges::min(controls, {}, [this](const Ref<Control>& each) { return taps[PathOf(each->On())]; });
    }

    // The path is noted and counted before the press, because the tap may remove the control and a
    // failure must still show it in `trail`.
    void TapOn(const Control& control) {
        trail.push_back(PathOf(control.On()));
        ++taps[trail.back()];
        input.Press(MiddleOf(control.On()));
        input.Release();
        Step(2);
        // An opened tag and Thai letters test how the field and whatever shows its text later deal
        // with markup and other scripts.
        if (const auto field = InputField::Focused()) field->Type("<b>ห้อง 1");
    }

    /// Chooses, moves or paints something where the room is shown.
    void DragAcross() {
        // Half of the drags do not move and are thus plain taps at a random point, which could hit
        // the button that `Pick` leaves out.
        if (hand::Find("SignOut")) return;
        // A whole number from 0 to size - 1. The size must be at least 1, or the remainder would
        // divide by zero.
        const auto place = [this](float size) { return float(dice() % unsigned(size)); };
        const Vector2 from{place(screen.Size().x), place(screen.Size().y)};
        // Each offset runs from -100 to 99, and the last factor is 0 or 1: either a tap on the
        // spot or a drag. The end may lie off the screen: from x = 10 an offset of -100 leads to
        // -90.
        const Vector2 to = from + Vector2{place(200) - 100, place(200) - 100} * float(dice() % 2);
        trail.push_back(fmt::format("from {},{} to {},{}", from.x, from.y, to.x, to.y));
        input.Press(from);
        // A frame passes before each half of the way, so the press, the middle and the end fall
        // into different frames. From x = 100 to 180 the pointer goes by way of 140.
        for (const float part : {.5f, 1.f}) Step(), input.Move(from + (to - from) * part);
        Step();
        input.Release();
        Step(2);
    }

    // Runs no frame itself; the callers follow it with `Pass` or `Rest`, in which the key takes
    // effect.
    static void PressEscape() {
        input.PressKey(Key::Escape);
        input.ReleaseKey(Key::Escape);
    }

    /// In frames of any length, as on a busy machine.
    void Rest(double seconds) {
        // Over a real line the frames cannot be made up, since server and relay keep their own
        // time.
        if (Screens::isAtRealPace) return Pass(seconds);
        for (const double end = GameTime() + seconds; GameTime() < end;) {
            FinishBackgroundWork();
            // One of four lengths with equal chance. The last frame may run past the end: a rest
            // of 0.05 that draws .3 takes that one long frame.
            loop.Step(std::array{.001, Screens::frame, .05, .3}[dice() % 4]);
        }
    }

    /// `longestCover` is in seconds.
    void TapAround(int longestCover = 10, int count = test::isSanitized ? 150 : 400) {
        // The order within a round matters: `BeforeTap` may change the screen, so the control is
        // picked only afterwards, and errors are checked after every tap so that the end of
        // `trail` points to the cause.
        for (int tap = 0; tap < count; ++tap) {
            BeforeTap();
            Ref<Control> control = Pick();
            // Waits in passes of one second, at most `longestCover` of them, and presses Escape on
            // every second one, starting with the second. Under an overlay she only waits.
            for (int wait = 0; !control && wait < longestCover; ++wait) {
                if (wait % 2 == 1 && !hand::Find("Overlay")) PressEscape();  // some drawers hold no control
                Pass(1);
                control = Pick();
            }
            // A failed assertion leaves only this function; the test that called it goes on with
            // its next statement.
            ASSERT_TRUE(control) << "nothing is in reach after\n" << LastTaps();
            // Escape has a chance of 4/32, a drag 7/32 and a tap 21/32. Only the tap raises the
            // count of a path, so a control picked in vain keeps its turn.
            if (dice() % 8 == 0) PressEscape();
            else if (dice() % 4 == 0) DragAcross();
            else TapOn(*control);
            // In a third of the rounds the next tap comes after a very short rest, while the last
            // one may still be having its effect.
            Rest(dice() % 3 == 0 ? 0.05 : 0.7);
            ASSERT_THAT(UnusualErrors(), testing::IsEmpty()) << LastTaps();
        }
    }

    // Called before each control is picked; `Unlucky` uses it to bring on mishaps.
    virtual void BeforeTap() {}

    /// By Escape and by whatever says back, leave or close.
    bool FindsHome(const char* tabOfHome) {
        // Each try taps at most one way out, the first in the list that is in reach, and then
        // looks for the tab again. The popup comes first in the list, as it may have to go before
        // the others work.
        for (int tries = 0; tries < 40; ++tries) {
            if (const Element* tab = hand::Find(tabOfHome); tab && IsReached(*tab)) return true;
            for (const char* name :
                 {"ResultPopup/OK", "Leave", "Back", "Close", "ToHome", "Waiting/Home", "Done", "Hide", "Skip"}) {
                const Element* way = hand::Find(name);
                if (!way || !IsReached(*way)) continue;
                hand::Tap(name);
                Pass(0.5);
                break;
            }
            // A guided tour asks.
            if (const Element* exit = hand::Find("Marks/Exit"); exit && IsReached(*exit)) {
                hand::Tap("Marks/Exit");
                Pass(0.5);
                hand::Tap("Answers/Yes");
            }
            // Every second try adds Escape, for screens without one of the names above.
            if (tries % 2 == 1) PressEscape();
            Pass(0.5);
        }
        return false;
    }

    // Only lines that begin with '^' are patterns, so the file may hold other text too. An error
    // that matches one of them is dropped and the rest are returned. Subclasses with rougher
    // conditions replace this rule.
    virtual std::vector<std::string> UnusualErrors() {
        std::vector<std::string> errors = TakeErrors();
        for (const std::string& line :
             Split(files::ReadText(test::ProjectFolder() / "tests/journeys/shared/ordinary-errors.txt"), "\n"))
            if (line.starts_with('^'))
                std::erase_if(
                    errors, [usual = std::regex(line)](const auto& error) { return std::regex_search(error, usual); });
        return errors;
    }

    // The last eight entries, oldest first, or all when there are fewer; `min` keeps the range
    // from starting before the beginning.
    std::string LastTaps() const {
        return Join({trail.end() - std::min<std::ptrdiff_t>(8, std::ssize(trail)), trail.end()}, "\n");
    }

    // A customer is thus chosen by her number. One more draw anywhere changes all that follow it.
    std::mt19937 dice{unsigned(GetParam())};
    std::map<std::string, int> taps;
    List<std::string> trail;
};

using OnCurrentScreens = Restless<test::AppTest>;
using OnEarlierScreens = Restless<test::EarlierTest>;

// The overlay gets time to go before the way home is tried. The last check covers the errors
// logged on that way, which `TapAround` cannot have seen.
TEST_P(OnCurrentScreens, MeetsNoErrorAndNoOverlayThatStaysAndFindsTheWayHome) {
    SignInNew();
    TapAround();
    EXPECT_TRUE(StepUntil([] { return !IsShown("Screens/Overlay"); })) << LastTaps();
    EXPECT_TRUE(FindsHome("MenuBar/Feed")) << LastTaps();
    EXPECT_THAT(UnusualErrors(), testing::IsEmpty());
}
// The end is not included: customers 1, 2 and 3.
INSTANTIATE_TEST_SUITE_P(Customers, OnCurrentScreens, testing::Range(1, 4));

TEST_P(OnEarlierScreens, MeetsNoErrorAndNoOverlayThatStaysAndFindsTheWayHome) {
    // Of the customers 1 to 3 only the second has the wide screen, set before the first page is
    // used.
    if (GetParam() % 2 == 0) screen.Resize(1080, 540);
    SignInNew();
    TapAround();
    EXPECT_TRUE(StepUntil([] { return !IsShown("Freeze/Dark"); })) << LastTaps();
    EXPECT_TRUE(FindsHome("Tabs/ToFront")) << LastTaps();
    EXPECT_THAT(UnusualErrors(), testing::IsEmpty());
}
INSTANTIATE_TEST_SUITE_P(Customers, OnEarlierScreens, testing::Range(1, 4));

/// With the real network and server, at the real pace, over a line as customers have them.
class OnARealLine : public OnCurrentScreens {
public:
    // The base class has already started the application on fake services. These are replaced
    // before the scene is loaded anew, so that its first requests already go over the relay.
    // Server and relay are members and therefore exist by now.
    OnARealLine() {
        world.Clear();
        Network::Use(nullptr);
        ConnectServices(relay.Through(server.settings).ForCustomers());
        scenes::Load("Main");
        isAtRealPace = true;
        Finish(PlayScript("patience 120\n" +
                          files::ReadText(test::ProjectFolder() / "tests/journeys/shared/sign-in.steps")),
               120);
    }
    /// What is still on its way then is lost with the line, which is logged.
    ~OnARealLine() override {
        // Disconnecting logs what was lost, so the errors are taken only afterwards. Relay and
        // server go later still, as members do, in the reverse of their order.
        DisconnectServices();
        TakeErrors();
    }

    /// What a line brings about is logged as well.
    std::vector<std::string> UnusualErrors() override {
        // Replaces the list of ordinary errors: only messages about an object that is gone count
        // here.
        std::vector<std::string> errors = TakeErrors();
        std::erase_if(errors, [](const std::string& error) { return !Contains(error, "its object is gone"); });
        return errors;
    }

private:
    // The test parameter is the index, so the range of the suite must match the number of entries:
    // 0 is slow to answer, 1 is narrow and has gaps.
    static constexpr test::Line lines[] = {{.answerDelay = 1.5, .streamsSpeakFor = 10},
                                           {.down = 250'000, .up = 32'000, .gap = 12, .gapEvery = 15}};
    // Must stay above `relay`, whose constructor reads the settings of this server.
    test::ServerProcess server{{"--seed", device::ShareFolder() / "seed"}};
    test::Relay relay{lines[GetParam()], server.settings.database};
};

TEST_P(OnARealLine, IsNeverLockedInAndFindsTheWayHome) {
    TapAround(60, 60);
    EXPECT_TRUE(FindsHome("MenuBar/Feed")) << LastTaps();
}
INSTANTIATE_TEST_SUITE_P(Customers, OnARealLine, testing::Range(0, 2));

/// What can befall her. The last three are over at once.
enum class Mishap { None, NoNetwork, SilentServer, FullDisk, MissingPacks, EndedSession, NewCatalogue };

// Adds changing mishaps to a customer of either generation. `Befall` switches them, the hooks on
// `services` carry them out, and `ExpectTrueReasons` compares the popups in the log with them.
template <class Customer> class Unlucky : public Customer {
public:
    using Customer::dice, Customer::services, Customer::trail, Customer::LastTaps, Customer::Pass, Customer::Rest,
        Customer::StepUntil, Customer::TakeErrors, Customer::Tap, Customer::TakePopup, Customer::IsShown,
        Customer::Lines, Customer::FindsHome, Customer::TapAround, Customer::Finish;

    Unlucky() {
        // The delay from `Restless` is kept and called from the new hook, so files still arrive
        // late when the server is not silent.
        lateFiles = services.hold;
        services.hold = [this](const HttpRequest& request) {
            return present == Mishap::SilentServer || lateFiles(request);
        };
        services.intercept = [this](const HttpRequest& request) { return AnswerOtherwise(request); };
        nok = Customer::SignInNew();
    }
    ~Unlucky() override {
        device::PretendOnline({});
        TakeErrors();
    }

    /// From time to time another one takes the place of the last.
    void BeforeTap() override {
        // The first 20 taps are free of mishaps. A drawn `tapsLeft` of 10 covers the tap at hand
        // and ten more, so a mishap lasts 11 to 40 taps. The draw may repeat the last one or give
        // `None`.
        if (tapsLeft-- <= 0) Befall(Mishap(dice() % 7));
        ResumeSession();
        try {
            if (CanSignIn() && dice() % 4 == 0) SignInAgain();
            if (IsShown(home) && dice() % 8 == 0) HeadForRoom();
        } catch (const std::exception& error) {
            // A way that is blocked halfway is no failure here; it is noted and she taps on from
            // wherever she is.
            trail.emplace_back(error.what());  // as far as she gets
        }
        if (dice() % 32 == 0) Rest(25);
    }
    void HeadForRoom() {
        for (const std::string& step : wayToRoom) hand::Tap(step), Pass(2);
    }

    void Befall(Mishap next) {
        // Must come first: the lines logged so far are judged by `present` and `previous` before
        // these change.
        ExpectTrueReasons();
        trail.push_back(fmt::format("---- mishap {}", int(next)));
        tapsLeft = 10 + int(dice() % 30);
        // A failure caused by the last mishap may be shown only during the next. After `NoNetwork`
        // and then `None`, a popup about being offline still passes; after one more change it does
        // not.
        previous = std::exchange(present, next);
        services.isDown = next == Mishap::NoNetwork;
        device::PretendOnline(next != Mishap::NoNetwork);
        // Ends an earlier `FullDisk`, whichever mishap follows. The two lines above likewise undo
        // `NoNetwork`.
        fullDisk.reset();
        if (next == Mishap::FullDisk) fullDisk.emplace(100);
        if (next == Mishap::SilentServer) services.GoSilent();
        if (next == Mishap::EndedSession) {
            hasSessionEnded = true;
            // The new password is kept, because `SignInAgain` and `ResumeSession` have to type it
            // later.
            password = fmt::format("password{}", dice() % 1000);
            services.Backend().accounts.SetPassword(nok.id, password, "");
        }
        if (next == Mishap::NewCatalogue) Publish();
    }

    /// A catalogue without some products, or with all of them again.
    void Publish() {
        // Read from the seed each time, so products removed by an earlier publication are back and
        // the gaps do not add up.
        const Shared<PatchSO> catalogue = Pack::Open(packs / "patch")->First<PatchSO>();
        // The counter makes each date later than the one before: 10:01, then 10:02. It also
        // decides below whether products go: the first and third publication lose about a quarter,
        // the second none.
        catalogue->jsonZimbrel.updateDate = fmt::format("2030-01-01 10:{:02}:00", ++catalogues);
        auto manifest = ReadManifestText(files::ReadText(packs / "AssetManifest.manifest"));
        manifest.Remove("patch");
        auto& products = catalogue->jsonZimbrel.jsonControlProduct.dicProduct;
        for (const std::string& sku : products.Keys())
            if (catalogues % 2 == 1 && dice() % 4 == 0)
                products.Remove(sku), manifest.Remove("product/qp/model/" + Lower(sku));
        // Catalogue and manifest are replaced together, as a product must be absent from both or
        // from neither. The keys are those that `AnswerOtherwise` looks up.
        published = {{"patch", std::string(AsText(WritePack({catalogue})))},
                     {"AssetManifest.manifest", WriteManifestText(manifest)}};
        // Written last, when the new files can already be served, and under a fresh name each
        // time: next1, next2.
        services.Write(fmt::format("Production/version/next{}", catalogues),
                       services.Read("Production/version/current"));
    }

    std::optional<TransferEnd> AnswerOtherwise(const HttpRequest& request) const {
        // An address outside this folder stays as it is, so `key` equals the url; the comparison
        // below then spares it from `MissingPacks`.
        const std::string key = Replace(request.url, Services().files + "/Asset/Production/1.0/Linux/", "");
        // Comes before the check for missing packs and holds under later mishaps too, since
        // `published` is not emptied: a new catalogue stays in force.
        if (const auto news = published.find(key); news != published.end())
            return test::MemoryServices::Reply(200, news->second);
        // The hash, unlike `dice`, gives a pack the same answer however often it is asked for.
        // About a third of the keys are missing.
        const bool isMissing =
            present == Mishap::MissingPacks && key != request.url && std::hash<std::string>()(key) % 3 == 0;
        // Without a value the request goes on to the usual answer.
        return isMissing ? std::optional(test::MemoryServices::Reply(404)) : std::nullopt;
    }

    /// Each reason that was given for a failure is one of the present mishap or of the one before it.
    void ExpectTrueReasons() {
        // An empty set means that no mishap explains this reason, so showing it fails the test.
        // The two conditions with flags further down widen the rows for `SignedOut` and `Missing`,
        // whose causes outlast their mishap.
        static const std::map<Trouble, std::set<Mishap>> causes{
            {Trouble::Offline, {Mishap::NoNetwork}},
            {Trouble::Silent, {Mishap::NoNetwork, Mishap::SilentServer}},
            {Trouble::ServerBusy, {}},
            {Trouble::ServerOld, {}},
            {Trouble::SignedOut, {Mishap::EndedSession}},
            {Trouble::Refused, {}},
            {Trouble::Missing, {Mishap::MissingPacks, Mishap::NewCatalogue}},
            {Trouble::Changed, {}},
            {Trouble::WrongClock, {}},
            {Trouble::Impostor, {}},
            {Trouble::DiskFull, {Mishap::FullDisk}},
            {Trouble::Other, {}},
        };
        const std::vector<std::string> lines = Lines();
        // `linesRead` stays between calls, so a line is judged once, by the mishaps of its own
        // time.
        for (; linesRead < lines.size(); ++linesRead) {
            const std::string& line = lines[linesRead];
            if (!Contains(line, "Show Result Popup")) continue;
            for (const auto& [trouble, mishaps] : causes)
                if (Contains(line, PopupManagement::Explain(trouble)))
                    EXPECT_TRUE(mishaps.contains(present) || mishaps.contains(previous) ||
                                (hasSessionEnded && trouble == Trouble::SignedOut) ||
                                (catalogues > 0 && trouble == Trouble::Missing))
                        << line << "\nin " << int(previous) << ", " << int(present) << " after\n"
                        << LastTaps();
            // Cleared after the check, so this very line still passes. From then on `SignedOut`
            // needs `EndedSession` as the present or previous mishap.
            if (Contains(line, Say("account.token-ended"))) hasSessionEnded = false;
        }
    }

    bool CanSignIn() const {
        const Element* way = hand::Find(door);
        // Without network or answers the sign-in could not finish, so she does not try.
        return way && IsReached(*way) && present != Mishap::NoNetwork && present != Mishap::SilentServer;
    }
    void SignInAgain() {
        trail.emplace_back("---- signs in");
        Customer::SignIn("nok@example.com", password);
        Pass(2);
    }

    /// Only what nobody has foreseen: whatever a mishap brings about is logged as well.
    std::vector<std::string> UnusualErrors() override {
        std::vector<std::string> errors = TakeErrors();
        // Keeps only two kinds of message: a reference that is not set or whose object is gone,
        // and a key that was not found.
        std::erase_if(errors, [](const std::string& error) {
            return !Contains(error, "never set, or its object is gone") && !Contains(error, "The given key was not");
        });
        return errors;
    }

    /// Where an ended session does not end in the sign-in.
    virtual void ResumeSession() {}

    /// When all is well again, she can go where she likes.
    void GoOn(std::function<Task<>()> checkToken, std::function<bool()> isGuest) {
        // Also judges the popups up to here, then restores network, server and disk. The pause
        // that follows lets what still hung come to its end.
        Befall(Mishap::None);
        Pass(40);
        // The check is passed in because each generation has its own login and user classes. It
        // brings out an ended session now, so that she becomes a guest and signs in below.
        Finish(checkToken());
        Pass(2);
        while (IsShown("ResultPopup/OK")) TakePopup();
        if (isGuest()) {
            ASSERT_TRUE(FindsHome(door)) << LastTaps();
            SignInAgain();
        }
        for (int time = 0; time < 3; ++time) {  // out of a room she may meet what has waited for that
            ResumeSession();
            ASSERT_TRUE(FindsHome(home)) << LastTaps();
            Pass(5);
        }
        ResumeSession();
        Tap(home);
    }

    test::MemoryServices::User nok;
    std::string password = Customer::secret;
    // Names of the current screens; a subclass for other screens sets its own in its constructor,
    // which works because the constructor here uses neither these nor `wayToRoom`.
    const char *door = "SignInTab", *home = "MenuBar/Feed";
    std::vector<std::string> wayToRoom{"Recommended/Cell", "HouseStyle/Start", "HousePlan/Enter"};

private:
    const Path packs = device::ShareFolder() / "seed/zimbrel/Asset/Production/1.0/Linux";
    std::function<bool(const HttpRequest&)> lateFiles;
    Mishap present = Mishap::None, previous = Mishap::None;
    std::optional<test::DiskSpace> fullDisk;
    bool hasSessionEnded = false;  ///< and she has not heard of it
    int tapsLeft = 20, catalogues = 0;
    std::map<std::string, std::string> published;  ///< by key
    std::size_t linesRead = 0;
};

using UnluckyOnCurrentScreens = Unlucky<OnCurrentScreens>;

TEST_P(UnluckyOnCurrentScreens, IsNeverLockedInHearsTheTrueReasonAndEntersARoomOnceAllIsWell) {
    TapAround(30);
    GoOn([] { return Zimbrel_Zaduv::ZimbrelLogin::instance->CheckToken(); },
         [] { return Zimbrel_Zaduv::UserManagement::instance->isGuestUser; });
    for (const std::string& step : wayToRoom) Tap(step);
    // This question comes only in some cases, so its absence is no failure.
    if (StepUntil([] { return IsShown("Choosing/Continue"); }, 2)) Tap("Choosing/Continue");
    EXPECT_TRUE(StepUntil([] { return IsShown("Room") && !IsShown("HouseLoading"); })) << LastTaps();
    // Judges what was shown since `GoOn` called `Befall`; the last mishap still counts as
    // `previous`.
    ExpectTrueReasons();
}
INSTANTIATE_TEST_SUITE_P(Customers, UnluckyOnCurrentScreens, testing::Values(4, 6, 9));

class UnluckyOnEarlierScreens : public Unlucky<OnEarlierScreens> {
public:
    UnluckyOnEarlierScreens() {
        door = "Welcome/Begin";
        home = "Tabs/ToFront";
        wayToRoom = {"Home/Begin", "b-1", "p1", "h1/Card", "h1/LeftSide", "PlanL/livingroom"};
    }

    /// The room keeps what she has done, and asks for the new password.
    void ResumeSession() override {
        // Does nothing unless the question is there and in reach, so it can be called at any
        // point, as `BeforeTap` and `GoOn` do.
        if (const Element* field = hand::Find("SessionEnded/Password"); !field || !IsReached(*field)) return;
        trail.emplace_back("---- resumes");
        Type("SessionEnded/Password", password);
        hand::Tap("SessionEnded/Enter");
        Pass(1);
    }
};

TEST_P(UnluckyOnEarlierScreens, IsNeverLockedInHearsTheTrueReasonAndEntersARoomOnceAllIsWell) {
    TapAround(30);
    // The leading colons choose the classes of the earlier generation, which lie outside a
    // namespace.
    GoOn([] { return ::ZimbrelLogin::instance->CheckToken(); }, [] { return ::UserManagement::instance->isGuestUser; });
    Tap("TopBar/Menu"), Tap("UserDrawer/ToHome");  // the overview has the same tab
    Pass(2);
    // Leaving through the menu may bring up the question for the password again, which would cover
    // the plan.
    ResumeSession();
    OpenPlan();
    if (!IsShown("PlanL/livingroom")) Tap("Floors"), Tap("Floors/\"Floor 1\"");  // she has chosen another
    Enter("PlanL/livingroom");
    ExpectTrueReasons();
}
INSTANTIATE_TEST_SUITE_P(Customers, UnluckyOnEarlierScreens, testing::Values(1, 2, 3));

}  // namespace
