/*
 * Exercises the object tree and its components: the order of callbacks in a frame, creation and
 * destruction, copying, events, and places in space. A Teller writes its callbacks into the shared
 * story, which tests compare with the expected sequence, and its static act lets a test change the
 * tree from inside a callback. Card carries references and shared data for the copy test. Both
 * story and act outlive a test, so the fixture clears the one before it and the other after it.
 */
#include "tests/support/LoopTest.h"

#include <random>

namespace objects_test {

using namespace engine;
using testing::ElementsAre, testing::HasSubstr, testing::IsEmpty;

std::vector<std::string> story;
// Leaves the story empty, so the next comparison sees only what was told since.
std::vector<std::string> TakeStory() { return std::exchange(story, {}); }

// Not a Component itself, so it shows that references and searches also work through a second base
// class.
struct IFragile {
    virtual ~IFragile() = default;
};

/// Tells of every callback, and does in it what the test says.
struct Teller : Component, IFragile {
    // No line here assigns it: the tests expect it to lead to the Teller created last, and to be
    // empty once that one is freed.
    static inline Ref<Teller> instance;
    static inline std::function<void(Teller&, const std::string&)> act;

    Ref<GameObject> object;
    std::string name;

    void Tell(const std::string& what) {
        // The name is kept from creation on, so later lines of the story need not ask the owner
        // for it.
        if (what == "create") object = &Owner(), name = Owner().name;
        story.push_back(name + " " + what);
        // Runs after the line is in the story, so whatever act sets off at once is told after its
        // cause.
        if (act) act(*this, what);
    }
    void OnCreate() override { Tell("create"); }
    void OnEnable() override { Tell("enable"); }
    void OnStart() override { Tell("start"); }
    void OnPhysicsStep() override { Tell("physics"); }
    void OnUpdate() override { Tell("update"); }
    void OnLateUpdate() override { Tell("late"); }
    void OnLayout() override { Tell("layout"); }
    void OnDisable() override { Tell("disable"); }
    void OnDestroy() override { Tell("destroy"); }
};
const Known<Teller> knownTeller;

struct Note {
    std::string text;
    FIELDS(text)
};
struct Card : Component {
    // The copy test relies on unlisted being absent from MORE_FIELDS: number is carried over to a
    // copy, while unlisted starts again at 0.
    int number = 0, unlisted = 0;
    Ref<GameObject> picture, screen;
    // Keys are references too, so a copy has to redirect them as well as the values, or a lookup
    // by the copied picture would find nothing.
    Dictionary<Ref<GameObject>, Ref<Card>> byObject;
    Shared<Note> note;
    // Stays the same object in a card and its copy, unlike note, of which the copy gets its own.
    Shared<TextAsset> asset;
    MORE_FIELDS(Component, number, picture, screen, byObject, note, asset)
};
const Known<Card> knownCard;

struct Objects : test::LoopTest {
    GameObject& root = world.Root();
    Objects() { story.clear(); }
    // Runs before the base class is torn down, so Tellers that end later cannot call a function
    // whose captured locals are gone.
    ~Objects() override { Teller::act = nullptr; }
};

TEST_F(Objects, AFrameHasItsOrder) {
    Spawn<Teller>("a");
    const auto input = loop.On(Phase::Input, [] { story.push_back("input"); });
    const auto draw = loop.On(Phase::Draw, [] { story.push_back("draw"); });
    // NextFrame resumes between the updates and the late updates, EndOfFrame after drawing, so
    // both lines fall into the single Step below.
    const auto wait = []() -> Task<> {
        co_await NextFrame();
        story.push_back("wait");
        co_await EndOfFrame();
        story.push_back("end");
    };
    Start(wait());
    Post([] { story.push_back("arrival"); });
    Step();
    EXPECT_THAT(story, ElementsAre("a create", "a enable", "arrival", "a start", "a physics", "input", "a update",
                                   "wait", "a late", "a layout", "draw", "end"));
}

TEST_F(Objects, WhatAStepMakesHasItsFirstFrameBeforeAnyOtherCallAndBeforeItIsDrawn) {
    for (const std::string step : {"start", "physics", "update", "late", "layout"}) {
        // The world goes first, since Tellers that end with it may still add lines to the story.
        world.Clear();
        story.clear();
        Teller::act = [this, step](Teller& teller, const std::string& what) {
            // Without the check of the name, b would spawn another b when it reaches the same
            // step, and so on.
            if (teller.Owner().name == "a" && what == step) Spawn<Teller>("b");
        };
        Spawn<Teller>("a");
        // Begins with b so that the filter below keeps it: if b were started only after drawing,
        // this line would stand at index 2 and the test would fail.
        const auto draw = loop.On(Phase::Draw, [] { story.push_back("b drawn"); });
        Step();
        // What remains begins with "b create" and "b enable", so index 2 holds the first thing
        // that happens to b afterwards. That must be its start, even when b is made during layout,
        // the last step before drawing.
        std::erase_if(story, [](const std::string& line) { return line[0] == 'a'; });
        ASSERT_GT(story.size(), 3u) << step;
        EXPECT_EQ(story[2], "b start") << step;
    }
}

TEST_F(Objects, ATreeIsCreatedParentsFirstAndWhatIsHiddenWaitsUntilItIsShown) {
    // Built outside the world, so no callback comes before Adopt.
    auto tree = std::make_unique<GameObject>("parent");
    tree->Add<Teller>();
    const auto hidden = tree->AddChild("hidden"), child = tree->AddChild("child");
    hidden->SetActive(false);
    hidden->Add<Teller>();
    child->Add<Teller>()->SetEnabled(false);
    // Also checked in the parent's own callbacks: when the first of them runs, the whole tree must
    // already count as active, not just the part that was told so far.
    Teller::act = [&](Teller&, const std::string&) { EXPECT_TRUE(child->IsActiveInTree()); };
    EXPECT_THAT(story, IsEmpty());

    root.Adopt(std::move(tree));
    // The child's object is active, so its Teller is created, but that component is switched off
    // and is not enabled. The hidden one gets neither call yet.
    EXPECT_THAT(TakeStory(), ElementsAre("parent create", "parent enable", "child create"));
    EXPECT_EQ(Teller::instance, child->Find<Teller>());
    hidden->SetActive(true);
    hidden->SetActive(false);
    hidden->SetActive(true);
    EXPECT_THAT(TakeStory(), ElementsAre("hidden create", "hidden enable", "hidden disable", "hidden enable"));
    // The function holds child by reference, and child ends with this test, before the fixture's
    // destructor runs.
    Teller::act = nullptr;
}

TEST_F(Objects, ADestroyedObjectLeavesAtOnceAndItsReferencesLastUntilTheLateUpdatesAreOver) {
    const auto parent = root.AddChild("parent");
    parent->SetLocalPosition({1, 0, 0});
    const auto child = parent->AddChild("child");
    const Ref<IFragile> fragile = child->Add<Teller>();
    child->Destroy();
    // Destroy takes the object out of its parent and out of searches at once, even those that
    // include hidden objects. It stays readable until the step, and its position still contains
    // the parent's offset of (1, 0, 0).
    EXPECT_EQ(parent->ChildCount(), 0);
    EXPECT_FALSE(world.Find<IFragile>(Hidden::Include));
    EXPECT_EQ(child->Position(), Vector3(1, 0, 0));
    Step();
    EXPECT_THAT(story, ElementsAre("child create", "child enable", "child disable", "child destroy"));

    // If the newcomer takes over the freed memory, the old references must still read as empty and
    // not lead to it.
    Spawn<Card>("takes the freed slots");
    EXPECT_FALSE(child || fragile || Teller::instance);
    EXPECT_THROW(child->SetActive(true), std::runtime_error);
    // Unlike Destroy, this empties the references without waiting for a step.
    parent->DestroyNow();
    EXPECT_FALSE(parent);
}

TEST_F(Objects, AnErrorEndsOnlyItsCallback) {
    Teller::act = [](Teller& teller, const std::string& what) {
        // Using an empty reference throws. That ends the update of a, but a still gets its late
        // update and b its update.
        if (teller.Owner().name == "a" && what == "update") Ref<Card>()->number = 1;
    };
    Spawn<Teller>("a");
    Spawn<Teller>("b");
    Step();
    EXPECT_THAT(story, testing::IsSupersetOf({"b update", "a late"}));
    EXPECT_THAT(TakeErrors(), ElementsAre(HasSubstr("no objects_test::Card here")));
}

TEST_F(Objects, ACopyHasThePresentValuesAndItsReferencesLeadIntoItself) {
    const auto screen = root.AddChild("screen");
    // The card's object is what gets copied: picture will lie inside of it, while screen is its
    // parent and lies outside.
    const auto card = screen->AddChild("card")->Add<Card>();
    const auto picture = card->Owner().AddChild("picture");
    picture->tag = "Tagged";
    picture->SetActive(false);
    card->number = card->unlisted = 7;
    card->picture = picture;
    card->screen = screen;
    card->byObject.Add(picture, card);
    card->note = MakeShared<Note>("template");
    card->asset = MakeShared<TextAsset>();

    const auto copy = card->Owner().Copy(*screen)->Find<Card>();
    copy->note->text = "copy";
    EXPECT_EQ(copy->number, 7);
    EXPECT_EQ(copy->unlisted, 0);
    // A reference into the copied tree leads to its counterpart in the copy, and one that leads
    // out of the tree, like screen, is kept.
    EXPECT_EQ(copy->picture, copy->Owner().Child(0));
    EXPECT_EQ(copy->screen, screen);
    EXPECT_EQ(copy->byObject[copy->picture], copy);
    EXPECT_EQ(card->note->text, "template");
    EXPECT_EQ(copy->asset, card->asset);
    // The copy has taken over the tag and the inactive state, so neither picture is found unless
    // hidden objects are included.
    EXPECT_THAT(world.FindByTag("Tagged"), IsEmpty());
    EXPECT_THAT(world.FindByTag("Tagged", Hidden::Include), ElementsAre(picture, copy->picture));
}

TEST_F(Objects, CallbacksMayDoAnythingToTheTree) {
    // The fixed seed gives the same sequence of numbers in each run, so a failure can be repeated.
    std::mt19937 random(1);
    List<Ref<Teller>> all;
    std::map<const Teller*, std::string> last;  // by component: whether it was told that it is on or off
    // Changes made inside callbacks set off further callbacks that may change things again. This
    // allows at most 20 of them a round, so the nesting ends.
    int budget = 0;
    const auto change = [&] {
        // Dead entries must go first, as the lines below use the owner of whatever they pick.
        std::erase_if(all, [](Ref<Teller> each) { return !each || !each->object; });
        // Below twelve Tellers the only change is a new one, so the picks below never divide by a
        // size of zero.
        if (all.size() < 12) return all.push_back(Spawn<Teller>());
        const auto one = all[random() % all.size()], other = all[random() % all.size()];
        GameObject &object = one->Owner(), &target = other->Owner();
        // 6, 7 and 8 fall to the default, which makes switching activity the most frequent change.
        // It switches on for two remainders of three, so the tree does not fall asleep for good.
        switch (random() % 9) {
            case 0: return object.Destroy();
            case 1: return object.DestroyNow();
            case 2: return random() % 2 ? one->Destroy() : one->DestroyNow();
            case 3: return one->SetEnabled(random() % 2);
            case 4: return object.IsActiveInTree() ? all.push_back(object.AddChild("child")->Add<Teller>()) : void();
            // An object must not move below something it contains, or the tree would close into a
            // loop.
            case 5: return target.IsIn(object) ? void() : object.SetParent(target, Keep::WorldPlace);
            default: return object.SetActive(random() % 3);
        }
    };
    Teller::act = [&](Teller& teller, const std::string& what) {
        // exchange returns what was told before, so two enables or two disables in a row fail.
        if (what == "enable" || what == "disable") EXPECT_NE(std::exchange(last[&teller], what), what);
        else if (what == "create" || what == "destroy") last[&teller] = "disable";
        else EXPECT_TRUE(teller.IsEnabled() && last[&teller] == "enable") << what;
        if (budget-- > 0 && random() % 3 == 0) change();
    };
    for (int round = 0; round < 3000; ++round) {
        budget = 20;
        change();
        Step();
        story.clear();
        for (const auto& teller : world.FindAll<Teller>(Hidden::Include))
            ASSERT_EQ(teller->IsActive(), teller->IsEnabled() && teller->Owner().IsActiveInTree());
    }
    Teller::act = nullptr;
}

TEST_F(Objects, AListenerHearsNothingAfterItsOwnerOrItsSubscription) {
    Event<int> event;
    std::vector<int> heard;
    const auto owner = root.AddChild("owner");
    Subscription later;
    // Ends the second subscription while the event is being raised, then throws. The second
    // listener must stay silent all the same, and the third must still be called.
    event.Add([&](int) { later = {}, throw std::runtime_error("first fails"); });
    later = event.Subscribe([&](int) { heard.push_back(-1); });
    event.Add(owner.Get(), [&](int value) { heard.push_back(value); });
    event(1);
    owner->DestroyNow();
    event(2);
    EXPECT_THAT(heard, ElementsAre(1));
    // One error for each of the two events, as the first listener throws both times and stays
    // subscribed.
    EXPECT_EQ(TakeErrors().size(), 2u);
}

// ---- Places ----

TEST_F(Objects, AnglesTurnAsOnAMapAndReadBackFromZeroTo360) {
    // Unturned, forward is +z. A tilt of 30 about x looks down: y is -sin 30 = -0.5 and z is cos
    // 30 = 0.866. Straight down or up, y and z turn about the same line and only their combination
    // can be read back, as y: 40 - 15 = 25 at 90, and 40 + 15 = 55 at -90.
    const struct {
        Vector3 angles, forward, readBack;
    } cases[]{
        {{0, 90, 0}, {1, 0, 0}, {0, 90, 0}},
        {{0, -90, 0}, {-1, 0, 0}, {0, 270, 0}},
        {{30, 0, 0}, {0, -0.5f, 0.8660254f}, {30, 0, 0}},
        {{90, 40, 15}, {0, -1, 0}, {90, 25, 0}},
        {{-90, 40, 15}, {0, 1, 0}, {270, 55, 0}},
        {{0, 360, 720}, {0, 0, 1}, {0, 0, 0}},
    };
    const auto object = root.AddChild("object");
    for (const auto& [angles, forward, readBack] : cases) {
        object->SetEulerAngles(angles);
        EXPECT_EQ(object->Forward(), forward) << fmt::to_string(angles);
        EXPECT_EQ(object->EulerAngles(), readBack) << fmt::to_string(angles);
    }
}

TEST_F(Objects, AMirroredRoomReflectsWhatStandsInIt) {
    const auto room = root.AddChild("room"), sofa = room->AddChild("sofa");
    sofa->SetPosition({2, 0, 1});
    sofa->SetEulerAngles({0, 30, 0});
    // Mirroring x takes the position from 2 to -2 and the turn from 30 to -30, which reads as 330.
    room->SetLocalScale({-1, 1, 1});
    EXPECT_EQ(sofa->Position(), Vector3(-2, 0, 1));
    EXPECT_EQ(sofa->EulerAngles(), Vector3(0, 330, 0));

    // A point off the sofa's axes shows whether the mirroring itself survives the change of
    // parent, which position and angles alone could not tell.
    const Vector3 corner = sofa->ToWorld({1, 1, 1});
    sofa->SetParent(root, Keep::WorldPlace);
    EXPECT_EQ(sofa->ToWorld({1, 1, 1}), corner);
}

TEST_F(Objects, APlaceThatIsWrittenBackStaysTheSameToTheLastBit) {
    std::mt19937 random(2);
    const auto any = [&](float most) { return std::uniform_real_distribution(-most, most)(random); };
    const auto room = root.AddChild("room"), item = room->AddChild("item");
    for (int round = 0; round < 5000; ++round) {
        room->SetLocalPosition({any(5), any(5), any(5)});
        room->SetLocalEulerAngles({0, any(180), 0});
        room->SetLocalScale({round % 2 ? -1.f : 1.f, 1, 1});
        item->SetPosition({any(8), any(3), any(8)});
        // x stays within 80 degrees, clear of straight up and down, where y and z cannot be told
        // apart.
        item->SetEulerAngles({any(80), any(180), any(180)});
        const Vector3 position = item->Position(), angles = item->EulerAngles();
        item->SetPosition(position);
        item->SetEulerAngles(angles);
        // Compares the written text, so a difference counts as soon as it shows in what Write puts
        // out.
        ASSERT_EQ(Write(item->Position()) + Write(item->EulerAngles()), Write(position) + Write(angles));
    }
}

}  // namespace objects_test
