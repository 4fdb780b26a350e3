/// The widgets that need their templates of look.yaml.
#include "content/tool/scenes/SceneReader.h"
#include "engine/scenes/Scenes.h"
#include "engine/ui/Hand.h"
#include "engine/ui/Phrase.h"
#include "engine/ui/ScrollView.h"
#include "engine/ui/widgets/DatePicker.h"
#include "engine/ui/widgets/Dropdown.h"
#include "tests/support/InterfaceTest.h"

namespace content {
namespace {

using namespace engine;
using testing::ElementsAre;

class Templates : public test::InterfaceTest {
public:
    Ref<GameObject> Load(const std::string& file, const std::optional<std::string>& text = {}) {
        SceneReader reader(test::ProjectFolder() / "content");
        const auto scene = reader.ReadScene(file, text);
        EXPECT_THAT(reader.problems, testing::IsEmpty());
        const Ref<GameObject> loaded = scenes::Load(*scene);
        Step();
        return loaded;
    }
    Ref<Dropdown> LoadDropdown(const std::string& place, int options) {
        const auto dropdown =
            Load("S.yaml", "S: {is: canvas, Choice: {is: dropdown, width: 600, place: " + place + "}}")
                ->FindInChildren<Dropdown>();
        List<Dropdown::Option> all;
        for (int i = 0; i < options; ++i) all.push_back({fmt::format("no. {}", i)});
        dropdown->SetOptions(all);
        return dropdown;
    }
    void AskForDay(DateTime first) {
        DatePicker::instance->Open(
            first, [this](DateTime day) { heard.push_back(day.Format("yyyy-MM-dd")); },
            [this] { heard.emplace_back("cancelled"); });
        Pass(.3);
    }
    void Tap(std::initializer_list<const char*> paths) {
        for (const char* path : paths) hand::Tap(path), Pass(.3);
    }
    std::vector<std::string> heard;
};

TEST_F(Templates, ADropdownReportsOnlyAnotherChoice) {
    const Ref<Dropdown> dropdown = LoadDropdown("top left", 30);
    dropdown->valueChanged.Add([&](int index) { heard.push_back(std::to_string(index)); });
    Tap({"Choice", "List/\"no. 20\"", "Choice", "List/\"no. 20\"", "Choice"});
    EXPECT_EQ(ElementAt(hand::Find("List/\"no. 20\"")->OnScreen().Middle())->name, "Entry")
        << "it opens at the chosen one";
    TapAt({900, 100});
    EXPECT_FALSE(dropdown->IsOpen());
    EXPECT_EQ(hand::Read("Choice"), "no. 20");
    dropdown->SetValue(-1);
    dropdown->SetOptions({});
    dropdown->SetValue(3);
    Tap({"Choice"});
    EXPECT_FALSE(dropdown->IsOpen());
    EXPECT_THAT(heard, ElementsAre("20", "0"));
}

TEST_F(Templates, ADropdownAtTheBottomOpensUpwardsAndNoHigherThanItNeeds) {
    const Ref<Dropdown> dropdown = LoadDropdown("bottom left", 2);
    for (int times = 0; times < 2; ++times) {
        dropdown->Open();
        EXPECT_EQ(Where(*dropdown->list), "0 120 600 208");
        dropdown->Close();
    }
}

TEST_F(Templates, TheDatePickerKeepsToDaysThatExist) {
    Load("views/DatePicker.yaml");
    AskForDay({2024, 1, 31});
    Tap({"Later"});
    EXPECT_EQ(hand::Read("Month"), "February 2024");
    Tap({"Day#1", "OK"});  // a blank before the first, a Thursday
    AskForDay({2024, 2, 29});
    Tap({"Month", "Years/\"2023\"", "OK"});
    AskForDay({2024, 1, 1});
    Tap({"Earlier", "Day#6", "OK"});  // December 2023 began on a Friday
    AskForDay({1900, 1, 5});
    Tap({"Earlier", "Days/\"5\"", "OK"});
    EXPECT_THAT(heard, ElementsAre("2024-02-29", "2023-02-28", "2023-12-01", "1900-01-05"));
}

TEST_F(Templates, TheDatePickerAnswersEachQuestionOnceAndInTheCommonCalendar) {
    Load("views/DatePicker.yaml");
    SetLanguage(Language::Thai);
    AskForDay({1990, 4, 13});
    EXPECT_EQ(hand::Read("Month"), "เมษายน 2533");
    AskForDay({1990, 4, 14});
    Tap({"OK"});
    AskForDay({1990, 4, 15});
    TapAt({20, 20});
    DatePicker::instance->Confirm();
    EXPECT_THAT(heard, ElementsAre("cancelled", "1990-04-14", "cancelled"));
}

TEST_F(Templates, AZoomedPictureMovesUpToItsEdgesAndReturnsWhenItIsSmallAgain) {
    const auto view = Load("S.yaml", "S: {is: canvas, Zoom: {is: zoom, place: fill}}")->FindInChildren<ScrollView>();
    input.Move({500, 500});
    input.TurnWheel(1);
    Step();
    EXPECT_EQ(input.Touches().size(), 2u) << "the wheel pinches here";
    Pass(.5);
    view->content->SetLocalScale({2, 2, 1});
    Pull({100, 100}, {900, 2000});
    LetGo();
    Pass(2);
    EXPECT_EQ(Where(*view->content), "0 0 2160 4320");
    view->content->SetLocalScale({1, 1, 1});
    Pass(2);
    EXPECT_EQ(Where(*view->content), "0 0 1080 2160");
}

}  // namespace
}  // namespace content
