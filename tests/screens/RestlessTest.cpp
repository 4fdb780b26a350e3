// A customer who taps whatever is in reach, at random, on all the current screens.
#include "engine/input/Desktop.h"
#include "engine/input/Input.h"
#include "engine/ui/Button.h"
#include "engine/ui/Hand.h"
#include "engine/ui/InputField.h"
#include "engine/ui/Phrase.h"
#include "tests/support/AppTest.h"
#include "tests/support/Sanitized.h"

#include <random>
#include <regex>

namespace {

using namespace engine;

class Restless : public test::AppTest, public testing::WithParamInterface<int> {
public:
    Restless() {
        addressOpener = [](const std::string&) { return true; };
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

    /// By Escape and by whatever says back, leave or close.
    bool FindsHome() {
        for (int tries = 0; tries < 40; ++tries) {
            if (const Element* tab = hand::Find("MenuBar/Feed"); tab && IsReached(*tab)) return true;
            for (const char* name : {"ResultPopup/OK", "Leave", "Back", "Close", "ToHome", "Done", "Hide"}) {
                const Element* way = hand::Find(name);
                if (!way || !IsReached(*way)) continue;
                hand::Tap(name);
                Pass(0.5);
                break;
            }
            if (tries % 2 == 1) input.PressKey(Key::Escape), input.ReleaseKey(Key::Escape);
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

TEST_P(Restless, MeetsNoErrorAndNoOverlayThatStaysAndFindsTheWayHome) {
    SignInNew();
    for (int tap = 0; tap < (test::isSanitized ? 150 : 400); ++tap) {
        Ref<Control> control;
        ASSERT_TRUE(StepUntil([&] { return bool(control = Pick()); })) << "nothing is in reach after\n" << LastTaps();
        TapOn(*control);
        Pass(dice() % 3 == 0 ? 0.05 : 0.7);
        ASSERT_THAT(UnusualErrors(), testing::IsEmpty()) << LastTaps();
    }
    EXPECT_TRUE(StepUntil([] { return !IsShown("Screens/Overlay"); })) << LastTaps();
    EXPECT_TRUE(FindsHome()) << LastTaps();
    EXPECT_THAT(UnusualErrors(), testing::IsEmpty());
}
INSTANTIATE_TEST_SUITE_P(Customers, Restless, testing::Range(1, 4));

}  // namespace
