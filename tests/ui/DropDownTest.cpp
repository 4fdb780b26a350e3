/*
 * Tests the drop-down with a bar of its own and the menu that several owners share. Both report to
 * an owner, which writes each chosen key and each closing into one string; comparing that string
 * checks the order and number of calls together. The tests build a list, choose by call or by tap,
 * and then look at the texts, colours and places on the screen.
 */
#include "engine/input/Screen.h"
#include "engine/ui/Text.h"
#include "tests/ui/WidgetTest.h"
#include "ui/widgets/DropDownController.h"
#include "ui/widgets/DropdownMenuController.h"

namespace {

namespace hand = engine::hand;
using Zimbrel_Zaduv::DropDownController;

struct Owner : Component, IDropable {
    std::string heard;
    void SelectDropdown(const std::string& key) override { heard += key + " "; }
    // Taken from the present width, so the menu's place follows a resize.
    Vector3 GetDropdownPosition() override { return {engine::screen.Size().x - 48, 900, 0}; }
    void OpenDropdown() override {}
    void CloseDropdown() override { heard += "closed "; }
};

class DropDowns : public WidgetTest {
public:
    DropDowns() : WidgetTest(Screens::Real) { Step(); }

    static DictionaryOfStringAndString Texts(const List<std::string>& keys) {
        DictionaryOfStringAndString texts;
        for (const std::string& key : keys) texts.Add(key, "Text of " + key);
        return texts;
    }
    // The text colour is the only mark of the chosen row that is compared here.
    bool IsHighlighted(const std::string& key) const {
        return menu->dicDropdownKey[key]->Find<DropdownMenuInfo>()->text->GetColor() == menu->afterColor_text;
    }

    Ref<Owner> owner = Spawn<Owner>();
    // Initialised before the constructor's body, so the instance must exist once WidgetTest has
    // loaded the real screens.
    Ref<DropdownMenuController> menu = DropdownMenuController::instance;
};

TEST_F(DropDowns, TheBarShowsTheChoiceCutToItsLength) {
    const auto list = Show<DropDownController>(R"(
Trial:
  is: canvas
  DropDownController: { panel: List, scrollView: List, content: Content, bar_text: Chosen, bar_arrow: Arrow, barText_length: 6 }
  Chosen: { is: label }
  Arrow: { is: icon }
  List: { is: scroll, place: fill, hidden: true, ScrollViewController: { clearContent: true, isHide: false } }
)");
    list->Setup(owner);
    list->CreateDropDownList({{"stale"}}, 5);
    // Replaces the earlier list, which leaves three children and not four. The first choice
    // appears uncut, unlike those made with SetDropdownValue: these keep six characters, counted
    // as code points and including those of tags, so "<b>3</b>" becomes "<b>3</".
    list->CreateDropDownList({{"Short", "ห้องนั่งเล่น", "<b>3</b>"}}, 1);
    EXPECT_EQ(hand::Read("Trial/Chosen"), "ห้องนั่งเล่น");
    EXPECT_EQ(list->content->ChildCount(), 3);

    list->OpenDropdown();
    list->SetDropdownValue(1);
    EXPECT_EQ(hand::Read("Trial/Chosen"), "ห้องนั");
    list->SetDropdownValue(2);
    EXPECT_EQ(hand::Read("Trial/Chosen"), "<b>3</");
    // There is no entry 7, so the panel stays open and the owner hears nothing.
    list->SelectDropdown("7");
    EXPECT_TRUE(list->panel->IsActive());

    hand::Tap("Trial/List/\"Short\"");
    EXPECT_EQ(hand::Read("Trial/Chosen"), "Short");
    // The 1 comes from SetDropdownValue; the initial choice of the same entry was not reported.
    EXPECT_EQ(owner->heard, "1 2 0 ");
    EXPECT_FALSE(list->panel->IsActive());

    SerializableDictionary<std::string, engine::Phrase> rooms;
    rooms.Add("kitchen", {.en = "Kitchen", .th = "ครัว"});
    list->CreateDropDownList(rooms);
    list->SelectDropdown("kitchen");
    // The language is global, so it is put back even when the test ends early.
    const Finally english{[] { engine::SetLanguage(engine::Language::English); }};
    engine::SetLanguage(engine::Language::Thai);
    EXPECT_EQ(hand::Read("Trial/Chosen"), "ครัว");
    list->OpenDropdown();
    EXPECT_EQ(hand::Read("Trial/List"), "ครัว");
}

TEST_F(DropDowns, TheSharedMenuRemembersItsChoiceUntilAnotherIsBuilt) {
    menu->OpenMenu(owner, Texts({"en", "th"}), "setting");
    // Not a key of this menu, so it leaves no trace in `heard`.
    menu->SelectDropdown("jp");
    hand::Tap("DropdownMenu/th");
    EXPECT_EQ(owner->heard, "th closed ");
    EXPECT_FALSE(hand::Find("DropdownMenu/Menu"));

    // The same name with no texts opens the menu built before, along with its choice.
    menu->OpenMenu(owner, {}, "setting");
    EXPECT_TRUE(IsHighlighted("th") && !IsHighlighted("en"));
    engine::screen.Resize(1080, 540);
    EXPECT_TRUE(IsHighlighted("th"));
    // The right edge at 2112 is 48 in from a width of 2160, as the owner's position asks after the
    // resize.
    EXPECT_EQ(hand::Find("DropdownMenu/Menu")->OnScreen().Far(), (Vector2{2112, 865}));

    // Another name builds a new menu, in which "th" is not chosen although the key is the same.
    menu->OpenMenu(owner, Texts({"th"}), "contact");
    menu->ApplyMenu();
    EXPECT_FALSE(IsHighlighted("th"));
}

TEST_F(DropDowns, ASharedMenuThatIsHigherThanTheScreenScrollsAndTheNextOneIsInSight) {
    List<std::string> zones;
    for (int zone = 1; zone <= 40; ++zone) zones.push_back(fmt::format("Z{}", zone));
    // The row has to lie within the menu's box, and the box must not reach below the screen.
    const auto isInSight = [&](const std::string& key) {
        const auto menu = hand::Find("DropdownMenu/Menu")->OnScreen(), row = hand::Find(key)->OnScreen();
        return menu.corner.y >= 0 && row.corner.y >= menu.corner.y && row.Far().y <= menu.Far().y;
    };
    menu->OpenMenu(owner, Texts(zones), "zones");
    EXPECT_TRUE(isInSight("Z1") && !isInSight("Z40"));
    hand::Tap("DropdownMenu/Z40");
    EXPECT_EQ(owner->heard, "Z40 closed ");
    menu->OpenMenu(owner, {}, "zones");
    EXPECT_TRUE(isInSight("Z40"));
    // The short menu must not keep the scroll offset that brought Z40 into sight.
    menu->OpenMenu(owner, Texts({"en", "th"}), "language");
    EXPECT_TRUE(isInSight("en") && isInSight("th"));
}

}  // namespace
