#include "engine/ui/Animator.h"
#include "engine/ui/Drawer.h"
#include "engine/ui/Hand.h"
#include "engine/ui/Motion.h"
#include "engine/ui/Navigation.h"
#include "engine/ui/Popup.h"
#include "engine/ui/Script.h"
#include "engine/ui/Toggle.h"
#include "engine/ui/View.h"
#include "tests/support/InterfaceTest.h"

#include <unistd.h>

namespace engine {
namespace {

class Life : public Component {
public:
    std::string steps;
    void OnCreate() override { steps += "created "; }
    void OnStart() override { steps += "started "; }
};

class ViewsTest : public test::InterfaceTest {
public:
    Ref<View> AddView(std::string name) { return AddBox(root, std::move(name), {{0, 0}, {1080, 2160}}).Add<View>(); }

    /// From the right, 800 units wide.
    static Ref<Drawer> AddDrawer(Element& parent) {
        Element& element = AddEmpty(parent, "Menu", {{0, 0}, {1080, 2160}});
        element.SetActive(false);
        const Ref<Drawer> drawer = element.Add<Drawer>();
        drawer->shade = &AddBox(element, "Shade", {{0, 0}, {1080, 2160}});
        drawer->container = &AddBox(element, "Panel", {{280, 0}, {800, 2160}});
        element.SetActive(true);
        return drawer;
    }

    void AddPopup(std::string name, bool isQueued, float hidesAfter) {
        Element& element = AddBox(root, std::move(name), {{0, 0}, {500, 500}});
        element.SetActive(false);
        const Ref<Popup> popup = element.Add<Popup>();
        popup->labels = {element.AddElement("Label")->Add<Text>()};
        popup->isQueued = isQueued, popup->hidesAfter = hidesAfter;
    }
    static Ref<Popup> ShowPopup(const char* name, const char* text) {
        const Ref<Popup> popup = Popup::Fetch(name);
        popup->SetLabels({text, "one too many"});
        popup->Show();
        return popup;
    }

    std::string Shown() const {
        List<std::string> names;
        for (const auto& view : root.FindAllInChildren<View>()) names.push_back(view->Owner().name);
        return Join(names, " ");
    }
};

TEST_F(ViewsTest, AViewIsCreatedWithItsSceneAndStartsWhenItIsFirstShown) {
    const Ref<View> view = AddView("Home");
    const Ref<Life> life = view->On().AddElement("Feed")->Add<Life>();
    Step(3);
    EXPECT_EQ(life->steps, "created ");
    EXPECT_EQ(Shown(), "");
    view->Show();
    Step(3);
    EXPECT_EQ(life->steps, "created started ");
    EXPECT_THAT(view->On().Alpha(), testing::AllOf(testing::Gt(0), testing::Lt(1)));
}

TEST_F(ViewsTest, AViewThatTurnsBackOnItsWayEndsAsItWasToldLast) {
    const Ref<View> view = AddView("Home");
    view->shown = {"event shown"}, view->hidden = {"event hidden"};
    std::string heard;
    const Subscription listening = screenEvents.Subscribe([&](const std::string& event) { heard += event + " "; });
    view->Hide();
    for (const bool show : {true, true, false, true}) {
        show ? view->Show() : view->Hide();
        Step(3);
    }
    Pass(1);
    EXPECT_EQ(Shown(), "Home");
    EXPECT_EQ(view->On().Alpha(), 1);
    view->Hide();
    view->Hide();
    Pass(1);
    view->HideAtOnce();
    EXPECT_EQ(Shown(), "");
    EXPECT_EQ(heard, "shown shown hidden ");
}

TEST_F(ViewsTest, EventsGoWhereTheirRoutesSay) {
    SkipTransitions(true);
    AddView("SignIn")->startsShown = true;
    const Ref<Drawer> menu = AddDrawer(AddView("Home")->On());
    AddView("Room");
    AddView("Wait")->isPage = false;
    auto& routes = Spawn<Navigation>()->routes;
    routes.Add("Signin", {.go = {"Home"}, .open = {"Menu"}});
    routes.Add("LoadRoom", {.close = {"Menu"}, .show = {"Wait", "NotLoaded"}});
    routes.Add("GoRoom", {.go = {"Room"}});
    routes.Add("Back", {.hide = {"Wait"}, .back = true});
    Step();
    const std::tuple<const char*, const char*, bool> steps[]{
        {"Unknown", "SignIn", false},   {"Signin", "Home", true}, {"LoadRoom", "Home Wait", false},
        {"GoRoom", "Room Wait", false}, {"Back", "Home", false},  {"Back", "Home", false}};
    for (const auto& [event, shown, isMenuOpen] : steps) {
        SendEvent(event);
        EXPECT_EQ(Shown(), shown) << event;
        EXPECT_EQ(menu->IsOpened(), isMenuOpen) << event;
    }
}

TEST_F(ViewsTest, AClosedDrawerLetsItsContentStartBeforeItHidesIt) {
    const Ref<Drawer> drawer = AddDrawer(root);
    const Ref<Life> life = drawer->container->Add<Life>();
    drawer->CloseAtOnce();
    Step();
    EXPECT_EQ(life->steps, "created started ");
    EXPECT_FALSE(drawer->container->IsActive());
    EXPECT_EQ(ElementAt({100, 100}), nullptr);
}

TEST_F(ViewsTest, ADrawerSlidesThroughItsStatesAndMayTurnBack) {
    const Ref<Drawer> drawer = AddDrawer(root);
    Step();
    drawer->Open();
    EXPECT_TRUE(drawer->IsOpening());
    EXPECT_EQ(Where(*drawer->container), "1080 0 800 2160");
    Step(4);
    const std::string onTheWay = Where(*drawer->container);
    drawer->Toggle();
    EXPECT_TRUE(drawer->IsClosing());
    EXPECT_EQ(Where(*drawer->container), onTheWay);
    Pass(.25);
    EXPECT_TRUE(drawer->IsClosed());
    EXPECT_FALSE(drawer->container->IsActive());

    drawer->Open();
    root.SetActive(false);  // it arrives all the same
    Pass(.25);
    EXPECT_TRUE(drawer->IsOpened());
    EXPECT_EQ(Where(*drawer->container), "280 0 800 2160");
}

TEST_F(ViewsTest, ASlidingDrawerTakesAndPassesNoTaps) {
    int taps = 0;
    const auto count = [&](Element& element) { element.Add<Button>()->tapped.Add(&root, [&] { ++taps; }); };
    count(AddBox(root, "Below", {{0, 0}, {1080, 2160}}));
    const Ref<Drawer> drawer = AddDrawer(root);
    count(AddBox(*drawer->container, "Card", {{0, 0}, {800, 2160}}));
    std::exchange(drawer->shade, nullptr)->Destroy();
    Step();
    for (const bool opens : {true, false}) {
        drawer->Toggle();
        TapAt({300, 100});  // where it will be, or was
        Step(2);
        TapAt({1070, 100});
        EXPECT_EQ(taps, 0);
        EXPECT_FALSE(IsReached(*hand::Find("Card")));
        TapAt({100, 100});  // out of its way
        EXPECT_EQ(std::exchange(taps, 0), 1);
        Pass(.25);
        ASSERT_EQ(drawer->IsOpened(), opens);
        TapAt({1070, 100});
        EXPECT_EQ(std::exchange(taps, 0), 1);
    }
}

TEST_F(ViewsTest, EscapeClosesTheTopmostThingAndNothingBehindABlocker) {
    const Ref<Drawer> drawer = AddDrawer(root);
    drawer->OpenAtOnce();
    const auto hides = [&](Element& button, Element& panel) {
        const Ref<Button> added = button.Add<Button>();
        added->tapped.Add(&root, [&panel] { panel.SetActive(false); });
        return added;
    };
    Element& menu = AddBox(*drawer->container, "Menu", {{-280, 0}, {1080, 2160}});
    hides(menu, menu);
    hides(AddBox(menu, "Entry", {{0, 0}, {1080, 1500}}), root);
    Element& question = AddBox(root, "Question", {{0, 0}, {1080, 2160}});
    hides(AddBox(question, "Stay", {{0, 0}, {100, 100}}), question)->isCancel = true;
    Element& busy = AddBox(root, "Busy", {{0, 0}, {1080, 2160}});
    const auto escape = [&] {
        bool isForRoom = false;
        for (int repeats = 0; repeats < 2; ++repeats) {
            input.PressKey(Key::Escape), Step();
            isForRoom |= input.KeyWentDown(Key::Escape);
        }
        input.ReleaseKey(Key::Escape), Step();
        return std::tuple(question.IsActive(), menu.IsActive(), drawer->IsOpened(), isForRoom);
    };
    EXPECT_EQ(escape(), std::tuple(true, true, true, true));
    busy.SetActive(false);
    EXPECT_EQ(escape(), std::tuple(false, true, true, false));
    EXPECT_EQ(escape(), std::tuple(false, false, true, false));
    drawer->isDismissable = false;
    EXPECT_EQ(escape(), std::tuple(false, false, true, true));
    drawer->isDismissable = true;
    EXPECT_EQ(escape(), std::tuple(false, false, false, false));
}

TEST_F(ViewsTest, ADrawerIsSentAwayByATapBesideItOrASwipe) {
    const struct {
        Vector2 from, way;
        bool closes;
    } cases[]{{{100, 500}, {}, true},
              {{600, 500}, {}, false},
              {{400, 500}, {400, 0}, true},
              {{400, 500}, {100, 0}, false},
              {{400, 500}, {0, 400}, false}};
    const Ref<Drawer> drawer = AddDrawer(root);
    for (const auto& [from, way, closes] : cases) {
        drawer->OpenAtOnce();
        Pull(from, way);
        LetGo();
        Pass(.5);
        EXPECT_EQ(drawer->IsClosed(), closes) << fmt::format("{} by {}", from, way);
        if (!closes) EXPECT_EQ(Where(*drawer->container), "280 0 800 2160");
    }
}

TEST_F(ViewsTest, APressBesideTheScreenClosesWhatATapBehindItWouldAndNothingElse) {
    const Ref<Drawer> drawer = AddDrawer(root);
    AddBox(*drawer->container, "Entry", {{0, 0}, {800, 200}}).Add<Button>()->tapped.Add([] { ADD_FAILURE(); });
    drawer->OpenAtOnce();
    Element& page = AddBox(root, "Page", {{0, 0}, {1080, 2160}});
    for (const bool isCovered : {true, false}) {
        page.SetActive(isCovered);
        input.PressBeside();
        Pass(.5);
        EXPECT_EQ(drawer->IsOpened(), isCovered);
    }
    EXPECT_TRUE(input.Touches().empty());
}

TEST_F(ViewsTest, QueuedPopupsComeOneAfterTheOther) {
    AddPopup("Result", true, 0);
    AddPopup("Toast", false, 2);
    EXPECT_FALSE(Popup::Fetch("Unknown"));
    const Ref<Popup> first = ShowPopup("Result", "first");
    for (const char* text : {"first", "second", "second", "third"}) ShowPopup("Result", text);
    ShowPopup("Toast", "copied");
    Pass(1);
    EXPECT_EQ(hand::Read("Root"), "first\ncopied");
    first->Hide();
    Pass(2);
    EXPECT_EQ(hand::Read("Root"), "second") << "nobody reads the same words twice";
    Popup::ClearQueue();
    Pass(1);
    EXPECT_EQ(root.ChildCount(), 2) << "only the templates are left";
    ShowPopup("Result", "later");
    EXPECT_EQ(hand::Read("Root"), "later");
}

TEST_F(ViewsTest, OfTwoAnimationsOfOneValueTheLastStartedDecides) {
    Element& knob = AddBox(root, "knob", {});
    AnimateAnchoredX(knob, 500, 1);
    AnimateColor(*knob.Find<Image>(), Color::Hex(0x003768), 1);
    Pass(.2);
    AnimateAnchoredX(knob, -40, .2);
    Pass(2);
    EXPECT_EQ(knob.AnchoredPosition().x, -40);
    EXPECT_EQ(knob.Find<Image>()->GetColor(), Color::Hex(0x003768));

    AnimateAnchoredX(knob, 500, 1);
    knob.DestroyNow();
    Step();
    EXPECT_FALSE(IsAnimating());
}

TEST_F(ViewsTest, AnAnimatorPlaysTheStateThatItsParametersAskFor) {
    const auto controller = std::make_shared<AnimatorController>();
    controller->states = {
        {.name = "idle",
         .loops = true,
         .tracks = {{.element = "hand", .value = "x", .keys = {0, 100}, .eases = false}}},
        {.name = "gone",
         .tracks = {{.value = "alpha", .keys = {1, 0}}, {.element = "missing", .value = "x", .keys = {1}}}}};
    controller->states[1].when.Add("state", 2);
    const Ref<Element> hand = root.AddElement("hand");
    const Ref<Animator> animator = root.Add<Animator>();
    animator->SetController(controller);
    Pass(1.25);
    EXPECT_NEAR(hand->Shift().x, 25, 2);
    animator->SetInteger("state", 2);
    Pass(3);
    EXPECT_EQ(root.Alpha(), 0);

    animator->SetInteger("state", 0);
    animator->SetController({});
    const uint32_t looks = Element::Looks();
    Pass(1);
    EXPECT_EQ(Element::Looks(), looks);
}

TEST_F(ViewsTest, AScriptIsNotFooledByWhatIsOnlyShownToBeCreated) {
    AddView("Home");
    EXPECT_THROW(Finish(PlayScript("wait Home"), 100), std::runtime_error);
}

TEST_F(ViewsTest, AScriptWaitsForWhatItNeedsAndNamesTheStepThatFails) {
    const Ref<Drawer> menu = AddDrawer(AddView("Home")->On());
    Element& entry = AddBox(*menu->container, "Entry", {{0, 0}, {800, 200}});
    const Ref<Text> text = entry.Add<Text>();
    entry.Add<Button>()->tapped.Add([=] { text->SetText("Saved; thanks"); });
    Finish(
        PlayScript("# a journey\nview Menu\ntap Menu/Entry; expect Entry \"Saved; thanks\"; drag 50%,50% by "
                   "500,0; wait no Entry"));
    EXPECT_TRUE(menu->IsClosed());

    const std::pair<const char*, const char*> mistakes[]{
        {"view Menu; tpa Entry", "a script has no step 'tpa'"},
        {"patience 1; tap Entry", "tap Entry: no Entry is shown"},
        {"type Home my secret", "type Home: Home is no field to type in"},
        {"size 0x10", "size 0x10: say WIDTHxHEIGHT, in pixels"}};
    for (const auto& [script, message] : mistakes)
        EXPECT_THAT([&] { Finish(PlayScript(script)); }, testing::ThrowsMessage<std::exception>(message));
}

TEST_F(ViewsTest, PatienceLastsFromOneTypedLineToTheNext) {
    int ends[2];
    ASSERT_EQ(pipe(ends), 0);
    const int terminal = dup(STDIN_FILENO);
    const Finally back{[&] {
        dup2(terminal, STDIN_FILENO);
        for (const int end : {terminal, ends[0], ends[1]}) close(end);
    }};
    dup2(ends[0], STDIN_FILENO);
    constexpr std::string_view typed = "patience 1\ntap Entry\n";
    ASSERT_EQ(write(ends[1], typed.data(), typed.size()), int(typed.size()));
    const double start = GameTime();
    EXPECT_THROW(Finish(PlayStandardInput(), 100), std::runtime_error);
    EXPECT_LT(GameTime() - start, 5);
}

}  // namespace
}  // namespace engine
