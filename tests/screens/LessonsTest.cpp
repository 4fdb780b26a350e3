// The short lessons of a room, in the whole application.
#include "engine/ui/Script.h"
#include "program/RoomSteps.h"
#include "screens/account/ZimbrelLogin.h"
#include "tests/support/AppTest.h"

namespace {

using namespace engine;

class Lessons : public test::AppTest {
public:
    /// In a room, with a line on which each answer about the user's settings takes its time.
    Lessons() {
        services.hold = [since = std::map<const HttpRequest*, double>()](const HttpRequest& request) mutable {
            constexpr double delay = 2;
            if (!Contains(request.url, "user_information")) return false;
            const auto begun = since.try_emplace(&request, GameTime()).first;
            if (GameTime() < begun->second + delay) return true;
            since.erase(begun);
            return false;
        };
        SignInNew();
        AddRoomSteps();
        Play("room H1 livingroom");
    }

    void Play(const std::string& steps) { Finish(PlayScript(steps)); }
    /// Does twice what they explain, and passes at once each that comes. Returns their first letters.
    std::string PassAll() {
        constexpr std::pair<const char*, const char*> occasions[] = {
            {"wait Room", "ViewLesson"},
            {"tap product:SF001", "ProductLesson"},
            {"tap place:0,0.01,2", "ViewLesson"},
            {"tap FeatureBar/Wallpaper", "WallpaperLesson"},
            {"tap CatalogueDrawer/Hide; tap FeatureBar/Done; tap FeatureBar/Curtains", "CurtainLesson"},
            {"tap CatalogueDrawer/Hide; tap FeatureBar/Done", "ViewLesson"},
        };
        std::string passed;
        for (int round = 0; round < 2; ++round)
            for (const auto& [steps, lesson] : occasions) {
                Play(steps);
                Pass(0.3);
                if (!IsShown(lesson)) continue;
                passed += lesson[0];
                Tap(std::string(lesson) + "/Exit");
            }
        return passed;
    }
};

TEST_F(Lessons, EachComesOnceHoweverSlowTheLine) { EXPECT_EQ(PassAll(), "VPWC"); }

TEST_F(Lessons, TheyComeOnceMoreWhenTheUserAsksForThem) {
    PassAll();
    Play("tap More; tap Commands/Tips; tap TipsQuestion/Confirm");
    EXPECT_EQ(PassAll(), "VPWC");
    Pass(30);
    Zimbrel_Zaduv::ZimbrelLogin::instance->LogOut();
    SignIn("nok@example.com");
    Play("room H1 livingroom");
    EXPECT_EQ(PassAll(), "");
}

}  // namespace
