#include "engine/input/Desktop.h"
#include "engine/ui/Hand.h"
#include "engine/ui/InputField.h"
#include "engine/ui/Slider.h"
#include "engine/ui/Toggle.h"
#include "tests/support/InterfaceTest.h"

namespace engine {
namespace {

using testing::ElementsAre, testing::Le, testing::SizeIs;

class ControlsTest : public test::InterfaceTest {
public:
    Ref<InputField> AddField(std::string name, float bottom) {
        Element& box = AddBox(root, std::move(name), {{0, bottom}, {400, 100}});
        const Ref<InputField> field = box.Add<InputField>();
        const Ref<Element> typed = box.AddElement("Typed");
        typed->SetPlace({.anchorMin = {0, .5f},
                         .anchorMax = {0, .5f},
                         .pivot = {0, .5f},
                         .width = Sizing::Content,
                         .height = Sizing::Content});
        field->text = typed->Add<Text>();
        field->caret = &AddEmpty(box, "Caret", {{}, {3, 40}});
        field->selection = &AddEmpty(box, "Selection", {});
        field->selection->SetActive(false);
        return field;
    }
    /// Together, in this order.
    void Keys(std::initializer_list<Key> keys) {
        for (const Key key : keys) input.PressKey(key);
        for (const Key key : keys) input.ReleaseKey(key);
        Step();
    }
};

TEST_F(ControlsTest, OfAGroupOneToggleIsOnAndOnlyChangesAreReported) {
    const Ref<ToggleGroup> group = root.Add<ToggleGroup>();
    std::vector<std::string> heard;
    for (const std::string name : {"a", "b"}) {
        const Ref<Toggle> toggle = AddBox(root, name, {{name == "a" ? 0.f : 200.f, 0}, {100, 100}}).Add<Toggle>();
        toggle->valueChanged.Add([&heard, name](bool isOn) { heard.push_back(name + (isOn ? " on" : " off")); });
    }
    for (const char* name : {"a", "a", "b"}) hand::Tap(name);
    group->Chosen()->SetOn(true);
    group->allowsNone = true;
    hand::Tap("b");
    EXPECT_THAT(heard, ElementsAre("a on", "a off", "b on", "b off"));
}

TEST_F(ControlsTest, ASliderFollowsTheFingerWithinItsEnds) {
    Element& track = AddBox(root, "track", {{100, 0}, {400, 100}});
    const Ref<Slider> slider = track.Add<Slider>();
    slider->handle = track.AddElement("handle");
    slider->minValue = 10, slider->maxValue = 20, slider->wholeNumbers = true;
    std::vector<float> heard;
    slider->valueChanged.Add([&](float value) { heard.push_back(value); });
    Pull({295, 50}, {900, 0}, 2);
    LetGo();
    slider->SetValue(20);
    slider->SetValue(12);
    EXPECT_THAT(heard, ElementsAre(15, 20, 12));
    EXPECT_EQ(slider->handle->OnScreen().Middle().x, 180);
}

TEST_F(ControlsTest, AFieldReportsEachChangeAndItsEndBeforeATapElsewhere) {
    const Ref<InputField> field = AddField("Email", 0);
    std::vector<std::string> heard;
    field->valueChanged.Add([&](const std::string& value) { heard.push_back(value); });
    field->editEnded.Add([&](const std::string& value) { heard.push_back("done " + value); });
    AddBox(root, "Send", {{0, 500}, {100, 100}}).Add<Button>()->tapped.Add([&] { heard.emplace_back("sent"); });

    hand::Type("Email", "<b>a");
    EXPECT_EQ(hand::Read("Email"), "<b>a");
    Keys({Key::Backspace});
    field->SetValue("<b>");
    field->SetValue("nok");
    hand::Tap("Send");
    input.TypeText("lost");
    Step();
    EXPECT_THAT(heard, ElementsAre("<b>a", "<b>", "nok", "done nok", "sent"));
}

TEST_F(ControlsTest, TheCaretStepsOverThaiMarksAndBackspaceTakesOneOff) {
    const Ref<InputField> field = AddField("Name", 0);
    hand::Type("Name", "ที่นี่");
    Keys({Key::Left});
    field->Type("x");
    EXPECT_EQ(field->Value(), "ที่xนี่");
    Keys({Key::End});
    Keys({Key::Backspace});
    Keys({Key::Home});
    Keys({Key::Delete});
    EXPECT_EQ(field->Value(), "xนี");
}

TEST_F(ControlsTest, InArabicTheKeysAndTheSelectionRunFromTheRight) {
    const Ref<InputField> field = AddField("Name", 0);
    hand::Type("Name", "محمد");
    Keys({Key::Home});
    Keys({Key::Left});
    Keys({Key::Backspace});
    EXPECT_EQ(field->Value(), "حمد");
    Keys({Key::Shift, Key::End});
    const Element* mark = hand::Find("Name/Selection");
    ASSERT_TRUE(mark);
    EXPECT_EQ(mark->OnScreen().corner.x, 0);
    EXPECT_NEAR(mark->OnScreen().size.x, field->text->On().Size().x, 2);
}

TEST_F(ControlsTest, ATextInTwoScriptsGoesOnWhereItEnds) {
    const Ref<InputField> field = AddField("Name", 0);
    for (const std::string name : {"Ali محمد", "محمد Ali"}) {
        hand::Type("Name", name);
        Keys({Key::End});
        field->Type("x");
        EXPECT_EQ(field->Value(), name + "x");
    }
}

TEST_F(ControlsTest, AFieldTakesOnlyWhatItAccepts) {
    const struct {
        InputField::Accepts accepts;
        int limit;
        const char *typed, *held;
    } cases[]{{InputField::Anything, 0, "two\nlines\t", "two lines"},
              {InputField::Anything, 3, "บ้านเรา", "บ้า"},
              {InputField::NoBlanks, 0, "\u202a no k@\u00a0ไทย.example\u200b\n", "nok@ไทย.example"},
              {InputField::WholeNumber, 0, "-1,2.5-x", "-125"},
              {InputField::Number, 0, "1.2.3", "1.23"}};
    const Ref<InputField> field = AddField("Field", 0);
    field->Type(std::string(1'000'000, 'x'));  // a page that was copied by mistake would take minutes to lay out
    EXPECT_THAT(field->Value(), SizeIs(Le(5000)));
    for (const auto& [accepts, limit, typed, held] : cases) {
        field->accepts = accepts, field->limit = limit;
        hand::Type("Field", typed);
        EXPECT_EQ(field->Value(), held);
    }
}

TEST_F(ControlsTest, SelectedTextIsCutAndPastedButASecretIsNot) {
    const Ref<InputField> name = AddField("Name", 200), password = AddField("Password", 0);
    password->SetSecret(true);
    hand::Type("Name", "living room");
    for (int i = 0; i < 4; ++i) Keys({Key::Shift, Key::Left});
    EXPECT_TRUE(hand::Find("Name/Selection"));
    Keys({Key::Control, Key('X')});
    Keys({Key::Tab});
    Keys({Key::Control, Key('V')});
    password->Type("ๆ");
    Keys({Key::Control, Key('A')});
    Keys({Key::Control, Key('X')});
    EXPECT_EQ(name->Value(), "living ");
    EXPECT_EQ(password->Value(), "roomๆ");
    EXPECT_EQ(hand::Read("Password"), "•••••");
    EXPECT_EQ(GetClipboard(), "room");
}

TEST_F(ControlsTest, WhatOtherProgramsHaveCopiedIsPastedAsTextOrNotAtAll) {
    const Ref<InputField> name = AddField("Name", 0);
    hand::Type("Name", "room");
    SetClipboard("caf\xe9");
    Keys({Key::Control, Key('V')});
    EXPECT_EQ(name->Value(), "roomcaf\xef\xbf\xbd");
    SetClipboard("");  // as a copied picture reads
    Keys({Key::Control, Key('A')});
    Keys({Key::Control, Key('V')});
    EXPECT_EQ(name->Value(), "roomcaf\xef\xbf\xbd");
}

TEST_F(ControlsTest, AShortcutTypesNothingWhereTheLettersAreNotLatin) {
    const Ref<InputField> field = AddField("Field", 0);
    hand::Type("Field", "บ้าน");
    const auto pressWith = [&](std::initializer_list<Key> held) {
        for (const Key key : held) input.PressKey(key);
        input.PressKey(Key('B')), input.TypeText("ิ"), input.ReleaseKey(Key('B'));
        for (const Key key : held) input.ReleaseKey(key);
        Step(3);
    };
    Keys({Key::Control, Key('A')});
    pressWith({Key::Control});
    EXPECT_EQ(field->Value(), "บ้าน");
    Keys({Key::End});
    pressWith({Key::Control, Key::AltGr});
    EXPECT_EQ(field->Value(), "บ้านิ");
}

TEST_F(ControlsTest, AWordThatIsStillComposedIsSeenAndStaysInItsField) {
    const Ref<InputField> name = AddField("Name", 200), city = AddField("City", 0);
    hand::Type("Name", "Le ");
    for (const char* piece : {"T", "Ti", "Tiê"}) {
        input.ComposeText(piece), Step();
        EXPECT_EQ(hand::Read("Name"), std::string("Le ") + piece);
    }
    input.ComposeText(""), input.TypeText("Tiến"), Step();
    EXPECT_EQ(name->Value(), "Le Tiến");

    input.ComposeText(" A"), Step();
    std::string done;
    name->editEnded.Add([&](const std::string& value) { done = value; });
    hand::Tap("City");
    EXPECT_EQ(done, "Le Tiến A");
    input.ComposeText(""), input.TypeText(" A"), Step();  // some input methods send it now
    input.ComposeText("H"), input.TypeText("Huế"), Step();
    EXPECT_EQ(name->Value() + "/" + city->Value(), "Le Tiến A/Huế");

    input.ComposeText("k"), Step();
    hand::Tap("Name");
    Pass(2);
    input.TypeText("k"), Step();  // others drop it, and this is a key
    EXPECT_EQ(name->Value() + "/" + city->Value(), "Le Tiến Ak/Huếk");
}

TEST_F(ControlsTest, TheCaretOfALongTextStaysInTheField) {
    const Ref<InputField> field = AddField("Field", 0);
    hand::Type("Field", std::string(80, 'm'));
    EXPECT_NEAR(field->caret->OnScreen().Far().x, 400, 1);
    Keys({Key::Home});
    EXPECT_EQ(field->caret->OnScreen().corner.x, 0);
}

TEST_F(ControlsTest, KeysDoNothingToTheRoomWhileAFieldHasTheFocus) {
    const Ref<InputField> field = AddField("Field", 0);
    hand::Tap("Field");
    input.PressKey(Key('C'));
    Step();
    EXPECT_FALSE(input.KeyWentDown(Key('C')));
    field->editEnded.Add([](const std::string&) { ADD_FAILURE() << "a field that is hidden reports no end"; });
    field->Owner().SetActive(false);
    input.ReleaseKey(Key('C'));
    input.PressKey(Key('C'));
    Step();
    EXPECT_TRUE(input.KeyWentDown(Key('C')));
}

}  // namespace
}  // namespace engine
