// A customer who taps whatever is in reach, at random, on all screens of either generation.
#include "engine/input/Desktop.h"
#include "engine/input/Input.h"
#include "engine/input/Screen.h"
#include "engine/ui/Button.h"
#include "engine/ui/Hand.h"
#include "engine/ui/InputField.h"
#include "engine/ui/Phrase.h"
#include "tests/support/EarlierTest.h"
#include "tests/support/Sanitized.h"

#include <random>
#include <regex>

namespace {

using namespace engine;

template <class Screens> class Restless : public Screens, public testing::WithParamInterface<int> {
public:
    using Screens::Pass, Screens::Step, Screens::StepUntil, Screens::TakeErrors;

    Restless() {
        addressOpener = [](const std::string&) { return true; };
        // Files arrive late, and not in the order in which they were asked for.
        Screens::services.hold = [this](const HttpRequest& request) {
            return !request.url.starts_with(Services().database) && dice() % 8 != 0;
        };
    }
    ~Restless() override {
        addressOpener = nullptr;
        SetLanguage(Language::English);
    }

    static std::string PathOf(const Element& element) {
        return element.In() ? PathOf(*element.In()) + "/" + element.name : element.name;
    }

    /// Those that have been tapped least come first, or the customer would seldom get beyond the first pages.
    Ref<Control> Pick() {
        List<Ref<Control>> controls = world.FindAll<Control>();
        std::erase_if(controls, [](const Ref<Control>& control) {
            const std::string path = PathOf(control->On());
            return !control->IsActive() || !IsReached(control->On()) || Contains(path, "/SignOut") ||
                   Contains(path, "Settings/DeleteQuestion/Panel/Confirm");
        });
        if (controls.empty()) return nullptr;
        std::ranges::shuffle(controls, dice);
        if (dice() % 4 == 0) return controls[0];
        return std::ranges::min(controls, {}, [this](const Ref<Control>& each) { return taps[PathOf(each->On())]; });
    }

    void TapOn(const Control& control) {
        trail.push_back(PathOf(control.On()));
        ++taps[trail.back()];
        input.Press(MiddleOf(control.On()));
        input.Release();
        Step(2);
        if (const auto field = InputField::Focused()) field->Type("<b>ห้อง 1");
    }

    /// Chooses, moves or paints something where the room is shown.
    void DragAcross() {
        if (hand::Find("SignOut")) return;
        const auto place = [this](float size) { return float(dice() % unsigned(size)); };
        const Vector2 from{place(screen.Size().x), place(screen.Size().y)};
        const Vector2 to = from + Vector2{place(200) - 100, place(200) - 100} * float(dice() % 2);
        trail.push_back(fmt::format("from {},{} to {},{}", from.x, from.y, to.x, to.y));
        input.Press(from);
        for (const float part : {.5f, 1.f}) Step(), input.Move(from + (to - from) * part);
        Step();
        input.Release();
        Step(2);
    }

    static void PressEscape() {
        input.PressKey(Key::Escape);
        input.ReleaseKey(Key::Escape);
    }

    /// In frames of any length, as on a busy machine.
    void Rest(double seconds) {
        for (const double end = GameTime() + seconds; GameTime() < end;) {
            FinishBackgroundWork();
            loop.Step(std::array{.001, Screens::frame, .05, .3}[dice() % 4]);
        }
    }

    void TapAround() {
        for (int tap = 0; tap < (test::isSanitized ? 150 : 400); ++tap) {
            Ref<Control> control = Pick();
            for (int wait = 0; !control && wait < 10; ++wait) {
                if (wait % 2 == 1) PressEscape();  // some drawers hold no control
                Pass(1);
                control = Pick();
            }
            ASSERT_TRUE(control) << "nothing is in reach after\n" << LastTaps();
            if (dice() % 8 == 0) PressEscape();
            else if (dice() % 4 == 0) DragAcross();
            else TapOn(*control);
            Rest(dice() % 3 == 0 ? 0.05 : 0.7);
            ASSERT_THAT(UnusualErrors(), testing::IsEmpty()) << LastTaps();
        }
    }

    /// By Escape and by whatever says back, leave or close.
    bool FindsHome(const char* tabOfHome) {
        for (int tries = 0; tries < 40; ++tries) {
            if (const Element* tab = hand::Find(tabOfHome); tab && IsReached(*tab)) return true;
            for (const char* name : {"ResultPopup/OK", "Leave", "Back", "Close", "ToHome", "Done", "Hide"}) {
                const Element* way = hand::Find(name);
                if (!way || !IsReached(*way)) continue;
                hand::Tap(name);
                Pass(0.5);
                break;
            }
            if (tries % 2 == 1) PressEscape();
            Pass(0.5);
        }
        return false;
    }

    std::vector<std::string> UnusualErrors() {
        std::vector<std::string> errors = TakeErrors();
        for (const std::string& line :
             Split(files::ReadText(test::ProjectFolder() / "tests/journeys/shared/ordinary-errors.txt"), "\n"))
            if (line.starts_with('^'))
                std::erase_if(
                    errors, [usual = std::regex(line)](const auto& error) { return std::regex_search(error, usual); });
        return errors;
    }

    std::string LastTaps() const {
        return Join({trail.end() - std::min<std::ptrdiff_t>(8, std::ssize(trail)), trail.end()}, "\n");
    }

    std::mt19937 dice{unsigned(GetParam())};
    std::map<std::string, int> taps;
    List<std::string> trail;
};

using OnCurrentScreens = Restless<test::AppTest>;
using OnEarlierScreens = Restless<test::EarlierTest>;

TEST_P(OnCurrentScreens, MeetsNoErrorAndNoOverlayThatStaysAndFindsTheWayHome) {
    SignInNew();
    TapAround();
    EXPECT_TRUE(StepUntil([] { return !IsShown("Screens/Overlay"); })) << LastTaps();
    EXPECT_TRUE(FindsHome("MenuBar/Feed")) << LastTaps();
    EXPECT_THAT(UnusualErrors(), testing::IsEmpty());
}
INSTANTIATE_TEST_SUITE_P(Customers, OnCurrentScreens, testing::Range(1, 4));

TEST_P(OnEarlierScreens, MeetsNoErrorAndNoOverlayThatStaysAndFindsTheWayHome) {
    if (GetParam() % 2 == 0) screen.Resize(1080, 540);
    SignInNew();
    TapAround();
    EXPECT_TRUE(StepUntil([] { return !IsShown("Freeze/Dark"); })) << LastTaps();
    EXPECT_TRUE(FindsHome("Tabs/ToFront")) << LastTaps();
    EXPECT_THAT(UnusualErrors(), testing::IsEmpty());
}
INSTANTIATE_TEST_SUITE_P(Customers, OnEarlierScreens, testing::Range(1, 4));

}  // namespace
