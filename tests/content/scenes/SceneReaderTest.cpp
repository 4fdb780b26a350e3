#include "content/tool/scenes/SceneReader.h"

#include "engine/assets/PackWriter.h"
#include "engine/scenes/Scenes.h"
#include "engine/ui/Element.h"
#include "engine/ui/Phrase.h"
#include "tests/support/LoopTest.h"

/// The earlier generation's class of the same name.
struct Till : engine::Component {
    int coins = 0;
    MORE_FIELDS(Component, coins)
};
static const engine::Known<Till> knownEarlier;

namespace shop {

using namespace engine;
using testing::AllOf, testing::ElementsAre, testing::HasSubstr, testing::IsEmpty, testing::StartsWith;

struct Till : Component {
    enum class Payment { Cash, Card };
    friend constexpr std::string_view WordsFor(Payment) { return "cash, card"; }

    int columns = 1;
    Payment payment = Payment::Cash;
    Color colour;
    Vector2 margin{5, 5};
    Phrase title;
    Ref<GameObject> display;
    Dictionary<std::string, Ref<GameObject>> keys;
    Shared<TextAsset> terms;
    Action tap;
    List<std::string> calls;

    void Add(int amount) { calls.push_back(fmt::format("add {}", amount)); }
    void Scan(const std::string& code) { calls.push_back("scan " + code); }
    void Point(Ref<GameObject> at) { calls.push_back("point " + at->name); }

    MORE_FIELDS(Component, columns, payment, colour, margin, title, display, keys, terms, tap)
    OPERATIONS(Component, Add, Scan, Point)
};
const Known<Till> known;

struct SceneFiles : test::LoopTest {
    content::SceneReader reader{folder};

    SceneFiles() {
        files::Write(folder / "look.yaml", R"(
words: { navy: "#003768", gap: 48 }
templates:
  till: { Till: { margin: { x: 1 } } }
  counter: { passes: { title: [Sign.title] }, Sign: { is: till } }
  circle: { is: circle }
)");
        files::Write(folder / "texts/shop.yaml", "pay: [Pay, ชำระเงิน]\nhalf: [Only English]\nsum: ['{0} baht', บาท]");
        files::Write(folder / "terms.txt", "No returns.");
    }
    /// By way of a pack, as the program gets it.
    Ref<GameObject> Load(const std::string& yaml) {
        const auto scene = reader.ReadScene("Shop.yaml", yaml);
        EXPECT_THAT(reader.problems, IsEmpty());
        return scenes::Load(*Pack::Open(WritePack({scene}))->First<SceneAsset>());
    }
};

TEST_F(SceneFiles, TemplatesWordsAndReferencesBecomeFields) {
    const auto scene = Load(R"(
Display: { is: object, position: [1, 2, 3], hidden: true }
Counter:
  is: counter
  title: shop.pay
  place: top
  left: gap
  height: 200
  "::Till": { coins: 3 }
  Display: { is: element }
  Sign:
    colour: navy 50%
    Till: { payment: card, margin: { y: gap }, display: Display, keys: { own: ., up: .. }, terms: terms.txt }
)");
    const auto counter = scene->FindChild("Counter");
    const auto till = counter->FindInChildren<Till>();
    EXPECT_EQ(till->title.th, "ชำระเงิน");
    EXPECT_EQ(till->colour, Color::Hex(0x003768, 0.5f));
    EXPECT_EQ(till->payment, Till::Payment::Card);
    EXPECT_EQ(till->margin, (Vector2{1, 48}));
    EXPECT_EQ(till->display, counter->FindChild("Display"));
    EXPECT_THAT(till->keys.Values(), ElementsAre(counter->FindChild("Sign"), counter));
    EXPECT_EQ(till->terms->text, "No returns.");
    EXPECT_EQ(counter->Find<::Till>()->coins, 3);
    EXPECT_EQ(ElementOf(*counter).OffsetMin(), (Vector2{48, -200}));
    EXPECT_FALSE(scene->Child(0)->IsActive() || scene->Child(0)->AsElement());
    EXPECT_EQ(scene->Child(0)->Position(), Vector3(1, 2, 3));
}

TEST_F(SceneFiles, TurningTheDeviceSetsOnlyWhatDiffersAlsoInCopies) {
    const auto scene =
        Load("Card: { is: till, payment: card, on sideways: { columns: 4, width: 300 }, on tablet: { hidden: true } }");
    const auto copy = scene->Child(0)->Copy(*scene)->Find<Till>();
    copy->payment = Till::Payment::Cash;
    SetLayout(Layout::PhoneSideways);
    EXPECT_EQ(copy->columns, 4);
    EXPECT_EQ(ElementOf(*copy).Size().x, 300);
    EXPECT_EQ(copy->payment, Till::Payment::Cash);
    SetLayout(Layout::TabletUpright);
    EXPECT_EQ(copy->columns, 1);
    EXPECT_FALSE(copy->Owner().IsActive());
}

TEST_F(SceneFiles, AnActionStartsTheNearestComponentWithItsOwnValueOrTheGivenOne) {
    const auto scene = Load(R"(
Far: { is: till }
Near:
  is: till
  tap: [Till.Add, Till.Add(-2), Till.Scan(a.b), Till.Point, Till.Point(Far), event Paid]
  Key: { is: element }
)");
    const auto near = scene->FindChild("Near")->Find<Till>();
    const auto listening = screenEvents.Subscribe([&](const std::string& name) { near->calls.push_back(name); });
    near->tap.Start(*scene->FindBelow("Key"), 7);
    EXPECT_THAT(near->calls, ElementsAre("add 7", "add -2", "scan a.b", "point Key", "point Far", "Paid"));
    EXPECT_EQ(reader.sentEvents.at("Paid"), "Shop.yaml:5");
}

TEST_F(SceneFiles, HeldFilesKeepTheOrderOfTheirList) {
    for (const std::string name : {"A", "B", "Top"})
        files::Write(folder / "views" / (name + ".yaml"), name + ": { is: element }");
    List<std::string> names;
    for (const auto& child : Load("holds: [views/B.yaml, views/*.yaml, views/Top.yaml]")->ChildList())
        names.push_back(child->name);
    EXPECT_THAT(names, ElementsAre("B", "A", "Top"));
}

TEST_F(SceneFiles, EachMistakeIsNamedWithItsFileAndLine) {
    files::Write(folder / "Shop.yaml", "holds: [Shop.yaml]");
    const std::pair<const char*, const char*> cases[]{
        {"Til: {}", "'Til' is no component"},
        {"Till: { colums: 2 }", "Till has no field 'colums'"},
        {"colums: 2", "nothing here knows 'colums'"},
        {"columns: 2.5", "expected whole number"},
        {"payment: cheque", "expected cash, card"},
        {"colour: nayv", "'nayv' is no colour"},
        {"title: shop.pya", "no text 'shop.pya'"},
        {"display: Dsplay", "no object 'Dsplay'"},
        {"holds: [Shop.yaml]", "Shop.yaml would hold itself"},
        {"terms: term.txt", "there is no file term.txt"},
        {"tap: Till.Ad", "Till has no operation 'Ad'"},
        {"tap: Till.Add(many)", "takes a whole number"},
        {"layer: Roof", "'Roof'"},
        {"place: centre", "is no place"},
        {"on desktop: {}", "is no layout"},
        {"Child: { is: tile }", "no template 'tile'"},
        {"is: till", "stands here twice"},
        {"margin: [1, 2}", ""},
    };
    for (const auto& [line, message] : cases) {
        reader.problems.clear();
        reader.ReadScene("Shop.yaml", fmt::format("Counter:\n  is: till\n  {}\n", line));
        EXPECT_THAT(reader.problems, ElementsAre(AllOf(StartsWith("Shop.yaml:3: "), HasSubstr(message)))) << line;
    }
    reader.problems.clear();
    reader.ReadScene("Shop.yaml",
                     "A: { is: circle }\nB: { is: till, title: shop.half }\nC: { is: till, title: shop.sum }");
    EXPECT_THAT(reader.problems, ElementsAre(StartsWith("look.yaml:6: "), StartsWith("texts/shop.yaml:2: "),
                                             StartsWith("texts/shop.yaml:3: 'shop.sum' has other {places}")));
}

}  // namespace shop
