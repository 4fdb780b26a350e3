#include "core/state/GameEvent.h"
#include "earlier/core/DataManagement.h"
#include "earlier/core/TutorialManagement.h"
#include "tests/support/CoreTest.h"
#include "ui/lessons/TutorialManagement.h"
#include "ui/lessons/TutorialPage.h"

namespace {

using testing::ElementsAre;

std::vector<std::string> calls;

struct Page : TutorialPage {
    void EnterTutorial() override { calls.push_back("enter " + tutorial_key); }
    void ExitTutorial() override { calls.push_back("exit " + tutorial_key); }
    void ResetTutorial() override { calls.push_back("reset " + tutorial_key); }
};

struct Tour : Component, ITutorial {
    void Play() override { calls.push_back("play " + Owner().name); }
    void Exit() override { calls.push_back("exit " + Owner().name); }
    void ResetState() override {}
};

class Tutorials : public test::CoreTest {
public:
    Tutorials() {
        calls.clear();
        for (const char* key : {"mode3d", "wallpaper"}) {
            registry->list_tutorial.push_back(Spawn<Page>());
            registry->list_tutorial.back()->tutorial_key = key;
        }
        Step();
    }
    Ref<Zimbrel_Zaduv::TutorialManagement> registry = Zimbrel_Zaduv::TutorialManagement::instance;
};

TEST_F(Tutorials, OnePageIsOpenAtMost) {
    EXPECT_FALSE(registry->list_tutorial[0]->Owner().IsActive());
    for (const char* key : {"mode3d", "mode3d", "unknown"}) registry->EnterTutorial(key);
    registry->Close3DTutorial();
    registry->EnterTutorial("wallpaper");
    registry->Close3DTutorial();
    EXPECT_THAT(calls, ElementsAre("enter mode3d", "enter mode3d", "exit mode3d", "exit mode3d", "enter wallpaper"));
}

TEST_F(Tutorials, AStationShowsNone) {
    settings->appInfo->renderMode = true;
    registry->EnterTutorial("mode3d");
    registry->ExitTutorial("mode3d");
    EXPECT_TRUE(calls.empty());
}

TEST_F(Tutorials, AGuestCanAskForThemAgainToo) {
    user->ForgetUser();
    data->jsonUserInformation.jsonUserTutorial.mode3dTutorial_pass = true;
    user->ResetTutorial();
    EXPECT_FALSE(data->jsonUserInformation.jsonUserTutorial.mode3dTutorial_pass);
    EXPECT_THAT(calls, ElementsAre("reset mode3d", "reset wallpaper"));
}

TEST_F(Tutorials, TheEarlierToursFollowThePhaseWhileTheUserIsGuided) {
    const auto state = Spawn<::DataManagement>();
    const auto tours = Spawn<::TutorialManagement>();
    tours->menu_tutorial = Spawn<Tour>("menu");
    tours->reset_tutorial = Spawn<Tour>("reset");
    state->SetState(13);
    tours->isOn = true;
    for (const int phase : {13, 17, 6}) state->SetState(phase);
    tours->RunTutorial();
    tours->ExitTutorial();
    EXPECT_THAT(calls, ElementsAre("play menu", "play reset", "exit reset", "exit menu"));
    EXPECT_THAT(TakeErrors(), ElementsAre("Current tutorial exit"));
}

TEST_F(Tutorials, AChannelCallsItsEnabledListenersLatestFirst) {
    const auto channel = MakeShared<MyGameEvent::GameEvent>();
    for (const std::string name : {"first", "hidden", "last"}) {
        auto object = std::make_unique<GameObject>(name);
        const auto listener = object->Add<MyGameEvent::GameEventListener>();
        listener->gameEvent = channel;
        listener->response = {"event " + name};
        engine::world.Root().Adopt(std::move(object))->SetActive(name != "hidden");
    }
    engine::Action{"GameEventListener.Raise"}.Start(engine::world.Root());
    EXPECT_THAT(events, ElementsAre("last", "first"));
}

}  // namespace
