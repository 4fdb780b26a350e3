// From a brand project or a house type to a house, and the drawer of a project.
#include "core/records/PageAssets.h"
#include "core/state/UserManagement.h"
#include "engine/assets/PackWriter.h"
#include "engine/input/Desktop.h"
#include "engine/input/Input.h"
#include "engine/pictures/Texture.h"
#include "engine/ui/Image.h"
#include "engine/ui/Phrase.h"
#include "engine/ui/Text.h"
#include "engine/ui/drawing/Typesetter.h"
#include "screens/selection/BrandProjectInfo.h"
#include "screens/selection/ProjectDetailController.h"
#include "screens/selection/SelectionAdapters.h"
#include "tests/screens/selection/SelectionTest.h"

namespace {

namespace hand = engine::hand;
using testing::AllOf, testing::Contains, testing::Each, testing::ElementsAre, testing::SizeIs, testing::HasSubstr,
    testing::IsEmpty, testing::Not;
using Zimbrel_Zaduv::BrandProjectInfo, Zimbrel_Zaduv::HouseInfo, Zimbrel_Zaduv::ProjectInfo;

class HouseLists : public test::SelectionTest {
public:
    void OpenProjects(const std::string& brand = "Sirinvale") {
        Hub().SearchProject();
        Pass(0.3);
        Tap("Brands/\"" + brand + "\"");
    }
    void OpenHouses() {
        OpenProjects();
        Tap("Projects/\"Sirinvale Ratchaphruek\"");
    }
    void ChooseInDropdown(const std::string& sku) {
        Tap("Houses/Project");
        Tap(fmt::format("ProjectChoice/\"{}({})\"", Projects().dicJsonProject[sku].projectNameEN, sku));
    }
    /// The SKUs that the cells in sight show, in the order of their items.
    static std::vector<std::string> ListedHouses() {
        std::vector<std::string> skus;
        for (int index = 0; index < Hub().houseGridAdapter->Count(); ++index)
            if (const auto* cell = Hub().houseGridAdapter->HolderOf(index))
                skus.push_back(cell->root->Find<HouseInfo>()->json.houseSku);
        return skus;
    }
    static std::string Logos() {
        List<std::string> logos;
        for (const auto& logo : hand::Find("Logos")->FindAllInChildren<BrandProjectInfo>())
            logos.push_back(logo->json.brandProjectSku + (logo->isActive ? "!" : ""));
        return engine::Join(logos, " ");
    }
};

TEST_F(HouseLists, AnotherSignInFindsTheCatalogueAsItIsThen) {
    OpenHouses();
    Projects().dicJsonBrandProject["B-1"].brandProjectNameEN = "Sirin";
    Projects().dicJsonProject["P1"].projectNameEN = "Riverside";
    Zimbrel_Zaduv::UserManagement::userChanged();
    OpenProjects("Sirin");
    EXPECT_EQ(Logos(), "B-1! B-2");
    Tap("Projects/\"Riverside\"");
    EXPECT_THAT(ListedHouses(), Not(IsEmpty()));
}

TEST_F(HouseLists, BrandLeadsToItsProjectsAndTheirHouses) {
    OpenProjects();
    EXPECT_EQ(Logos(), "B-1! B-2");
    const auto card = Hub().projectGridAdapter->HolderOf(1)->root->Find<ProjectInfo>();
    EXPECT_EQ(card->icon->GetSprite(), data->appDataSprite.dicSprite["project/p2/view/p2"]);

    Tap("Projects/\"Sirinvale Bangna\"");
    EXPECT_THAT(ListedHouses(), ElementsAre("H3"));
    EXPECT_EQ(Logos(), "B-1! B-2") << "the strip has come along";
    EXPECT_THAT(hand::Read("Houses/Grid"), HasSubstr("164m2"));
    Tap("Houses/\"Chantra\"");
    EXPECT_EQ(hand::Read("HouseStyle/Bar/Title"), "Sirinvale Bangna - Chantra (H3)");
    const AppDataKey& keys = data->appDataKey;
    EXPECT_EQ(std::tie(keys.brandproject_key, keys.project_key, keys.house_key), std::tuple("b-1", "p2", "h3"));

    Tap("Bar/Back");
    EXPECT_TRUE(IsShown("Houses"));
    for (const char* page : {"Projects", "Brands"}) {
        engine::input.PressKey(engine::Key::Escape), engine::input.ReleaseKey(engine::Key::Escape);
        Pass(1);
        EXPECT_TRUE(IsShown(page)) << page;
    }
}

TEST_F(HouseLists, EachBrandRemembersItsProjectWithAndWithoutAFilter) {
    OpenHouses();
    EXPECT_THAT(ListedHouses(), ElementsAre("H1", "H2"));
    ChooseInDropdown("P2");
    EXPECT_THAT(ListedHouses(), ElementsAre("H3"));
    Tap("Logos/b-2-See");
    EXPECT_THAT(ListedHouses(), ElementsAre("H4", "H5"));
    EXPECT_EQ(hand::Read("Houses/Bar/Title"), "Pimlada Town");
    Tap("Logos/b-1-See");
    EXPECT_THAT(ListedHouses(), ElementsAre("H3"));

    for (const auto [key, houses] : Projects().jsonTypeStructure.jsonProjectStructure.dicHouseStructure)
        if (key.ends_with("-B-1-P1")) houses.list = {"H2"};
    Hub().SearchProjectByType();
    Pass(0.3);
    Tap("HouseTypes/\"Single Home\"");
    EXPECT_EQ(Logos(), "B-1!");
    EXPECT_THAT(hand::Read("Projects/Grid"), Not(HasSubstr("Bangna"))) << "it has no detached houses";
    EXPECT_EQ(data->appDataKey.project_key, "p1");
    Tap("Projects/\"Sirinvale Ratchaphruek\"");
    EXPECT_THAT(ListedHouses(), ElementsAre("H2"));

    OpenProjects();
    EXPECT_EQ(Logos(), "B-1! B-2");
    EXPECT_EQ(data->appDataKey.project_key, "p2");
    Tap("Projects/\"Sirinvale Ratchaphruek\"");
    EXPECT_THAT(ListedHouses(), ElementsAre("H1", "H2"));
}

TEST_F(HouseLists, LogosThatAFilterMadeFirstFindTheirPlaces) {
    Hub().SearchProjectByType();
    Pass(0.3);
    Tap("HouseTypes/\"Town Home\"");
    EXPECT_EQ(Logos(), "B-2!");
    OpenProjects("Pimlada Town");
    EXPECT_EQ(Logos(), "B-1 B-2!");
}

TEST_F(HouseLists, QuickTapsEndWithTheLastChoiceAlone) {
    OpenProjects();
    for (const char* project : {"Sirinvale Bangna", "Sirinvale Ratchaphruek", "Sirinvale Bangna"}) {
        hand::Tap(fmt::format("Projects/\"{}\"", project));
        Pass(0.25);
        if (!ListedHouses().empty()) ADD_FAILURE() << "the houses of the project before " << project;
        hand::Tap("Houses/Bar/Back");
        Step(2);
    }
    Tap("Projects/\"Sirinvale Bangna\"");
    EXPECT_THAT(ListedHouses(), ElementsAre("H3"));
}

TEST_F(HouseLists, LargeCatalogueMakesOnlyTheCellsInSight) {
    JsonControlProject& tables = Projects();
    JsonProject project = tables.dicJsonProject["P1"];
    JsonHouse house = tables.dicJsonHouse["H1"];
    const Bytes picture = engine::WritePack({engine::Sprite::FromPixels(engine::Picture(4, 3))});
    const auto add = [&](const std::string& kind, const std::string& sku, const char* folder) {
        InstallPack(fmt::format("{0}/{1}/{2}/{1}", kind, engine::Lower(sku), folder), picture);
    };
    for (int number = 0; number < 200; ++number) {
        project.projectSku = project.projectNameEN = fmt::format("Q{}", number);
        tables.dicJsonProject.Add(project.projectSku, project);
        tables.jsonBrandProjectStructure.dicProjectStructure["B-1"].list.push_back(project.projectSku);
        if (number < 12 || number >= 188) add("project", project.projectSku, "view");
    }
    auto& houses = tables.jsonProjectStructure.dicHouseStructure.Add("B-1-Q199").list;
    for (int number = 0; number < 2000; ++number) {
        house.houseSku = house.houseNameEN = fmt::format("G{}", number);
        tables.dicJsonHouse.Add(houses.emplace_back(house.houseSku), house);
        if (number < 6 || number >= 1994) add("house", house.houseSku, "image");
    }
    const auto scrollToEnd = [&](engine::RecyclingList& list) {
        list.SetOffset(engine::Y, list.End(engine::Y));
        Pass(0.3);
        EXPECT_LT(list.CellsMade(), 16);
    };

    OpenProjects();
    scrollToEnd(*Hub().projectGridAdapter);
    Tap("Projects/\"Q199\"");
    scrollToEnd(*Hub().houseGridAdapter);
    EXPECT_THAT(ListedHouses(), Contains("G1999"));
    EXPECT_LT(data->appDataSprite.dicSprite.Count(), 40) << "pictures opened";
}

/// The projects of a brand begin alike.
TEST_F(HouseLists, AProjectsCardHasALongNameToItsEnd) {
    Projects().dicJsonProject["P1"].projectNameEN = "Sirinvale Krungthep Kreetha Garden 2";
    OpenProjects();
    const auto name = hand::Find("Projects/Cell/Words/Name")->Find<engine::Text>();
    engine::TextStyle whole = name->Style();
    whole.lines = 0;
    EXPECT_LE(engine::Typeset(name->GetText(), whole, name->On().Size().x).size.y, name->On().Size().y);
}

TEST_F(HouseLists, AProjectsCardNamesItsHouses) {
    OpenProjects();
    Tap("Projects/Cell/ShowHouses");
    EXPECT_EQ(hand::Read("Projects/Names"), "Napha, 218m2\nTawan, 312m2");
    Tap("Projects/Cell/Houses/Close");
    EXPECT_FALSE(hand::Find("Projects/Names"));

    Tap("Projects/Cell/ShowHouses");
    Tap("Logos/b-2-See");
    EXPECT_FALSE(hand::Find("Projects/Names")) << "the cells show other projects";
}

TEST_F(HouseLists, ACardShowsTheHousesPlanFromEitherSide) {
    OpenHouses();
    const auto card = [](int index) { return Hub().houseGridAdapter->HolderOf(index)->root->Find<HouseInfo>(); };
    const auto isDrawn = [](const Ref<engine::Image>& plan) { return plan->IsActive() && plan->GetSprite(); };
    Tap("Houses/Cell/ShowPlan");
    EXPECT_TRUE(isDrawn(card(0)->planL) && !isDrawn(card(0)->planR));
    Tap("Houses/Cell/Left/Turn");
    EXPECT_TRUE(isDrawn(card(0)->planR) && !isDrawn(card(0)->planL));
    EXPECT_NE(card(0)->planL->GetSprite(), card(0)->planR->GetSprite());

    Tap("Houses/Cell#2/ShowPlan");
    EXPECT_TRUE(isDrawn(card(1)->planL) && !isDrawn(card(0)->planR)) << "one at a time";

    ChooseInDropdown("P2");
    EXPECT_FALSE(hand::Find("Houses/Plan")) << "the cells show other houses";
    Withdraw("house/h3/ui/h3");
    Tap("Houses/Cell/ShowPlan");
    EXPECT_FALSE(hand::Find("Houses/Plan"));
    EXPECT_FALSE(ResultPopups().empty());
    EXPECT_THAT(TakeErrors(), Contains(HasSubstr("The plan of H3 cannot be shown")));
}

TEST_F(HouseLists, WhoHasGoneOnHearsOfNoPlanThatFailsLater) {
    OpenHouses();
    held = "house/h1/ui/h1";
    Tap("Houses/Cell/ShowPlan");
    Tap("Bar/Back");
    answer = [](const auto&) { return test::MemoryServices::Reply(503); };
    held.clear();
    Pass(30);
    EXPECT_THAT(ResultPopups(), IsEmpty());
    TakeErrors();
}

TEST_F(HouseLists, HouseWithoutAPictureSaysSoAndStillLeadsOn) {
    Withdraw("house/h1/image/h1");
    OpenHouses();
    EXPECT_THAT(TakeErrors(), Contains(HasSubstr("house/h1/image/h1")));
    const auto missing = hand::Find("Houses/Missing");
    ASSERT_TRUE(missing);
    EXPECT_EQ(missing->FindInParents<HouseInfo>()->json.houseSku, "H1");
    Tap("Houses/\"Napha\"");
    EXPECT_TRUE(IsShown("HouseStyle"));
}

TEST_F(HouseLists, PicturesThatFailedInAnOutageComeByThemselvesAfterwards) {
    answer = [](const engine::HttpRequest& request) -> std::optional<engine::TransferEnd> {
        if (!engine::Contains(request.url, "/Asset/")) return {};
        return test::MemoryServices::Reply(503);
    };
    OpenHouses();
    const auto card = Hub().houseGridAdapter->HolderOf(0)->root->Find<HouseInfo>()->icon;  // from the pool
    const auto logo = Hub().current_logo->icon;                                            // loaded by its cell
    const auto standsIn = [&](Ref<engine::Image> image) { return image->GetSprite() == data->default_image; };
    ASSERT_TRUE(StepUntil([&] { return standsIn(card) && standsIn(logo); }));
    Pass(15);  // the next try fails too
    EXPECT_TRUE(hand::Find("Houses/Missing"));

    answer = {};
    Pass(15);
    EXPECT_FALSE(standsIn(card));
    EXPECT_FALSE(standsIn(logo));
    EXPECT_FALSE(hand::Find("Houses/Missing"));
    EXPECT_THAT(TakeErrors(), Not(IsEmpty()));
}

TEST_F(HouseLists, CardOfAHouseThatIsGoneSaysSo) {
    JsonCardInfo card = CardOf("H1");
    card.data_key.house_key = "h9";
    Hub().SelectHouseByContinue(card);
    EXPECT_THAT(TakeErrors(), ElementsAre(HasSubstr("H9")));
    EXPECT_THAT(ResultPopups(), ElementsAre(HasSubstr("no longer offered")));
    EXPECT_FALSE(IsShown("HouseStyle"));
}

TEST_F(HouseLists, CardOfAProjectThatIsGoneSaysSo) {
    OpenProjects();
    Projects().jsonProjectStructure.dicHouseStructure.Remove("B-1-P2");
    Tap("Projects/\"Sirinvale Bangna\"");
    EXPECT_THAT(TakeErrors(), ElementsAre(HasSubstr("P2")));
    EXPECT_THAT(ResultPopups(), ElementsAre(HasSubstr("This project is no longer offered")));
    EXPECT_TRUE(IsShown("Projects"));
}

TEST_F(HouseLists, BrandWithoutProjectsSaysSoAndLeavesThePageAsItIs) {
    OpenProjects();
    Projects().jsonBrandProjectStructure.dicProjectStructure.Remove("B-2");
    Tap("Logos/b-2-See");
    Tap("ResultPopup/OK");
    EXPECT_EQ(hand::Read("Projects/Bar/Title"), "Sirinvale");
    EXPECT_EQ(Logos(), "B-1! B-2");
    Tap("Projects/\"Sirinvale Bangna\"");
    EXPECT_THAT(ListedHouses(), ElementsAre("H3"));

    for (int visit = 0; visit < 2; ++visit) Hub().SearchProject(), Pass(0.3);
    EXPECT_EQ(hand::Find("Brands")->FindAllInChildren<BrandProjectInfo>().size(), 2u);
    Tap("Brands/\"Pimlada Town\"");
    Tap("ResultPopup/OK");
    EXPECT_TRUE(IsShown("Brands"));
    Projects().dicJsonBrandProject.Remove("B-1");
    Hub().SelectProjectByZimbrel();
    EXPECT_THAT(ResultPopups(), AllOf(SizeIs(3), Each(HasSubstr("This project is no longer offered"))));
    EXPECT_EQ(TakeErrors().size(), 3);
}

TEST_F(HouseLists, ChatIsOfferedOnlyForASecureLink) {
    const std::pair<const char*, bool> cases[] = {{"https://chat.example/p1", true},
                                                  {"", false},
                                                  {"http://chat.example/?https", false},
                                                  {"tel:1900https", false}};
    OpenHouses();
    for (const auto& [link, isOffered] : cases) {
        Projects().dicJsonProject["P1"].projectLineUrl = link;
        Hub().SelectProject("P1");
        Step();
        EXPECT_EQ(bool(hand::Find("Houses/Chat")), isOffered) << link;
        if (isOffered) Tap("Houses/Chat");
    }
    EXPECT_THAT(opened, ElementsAre("https://chat.example/p1"));
}

TEST_F(HouseLists, DetailsThatComeLateDoNotReplaceThoseOfTheNextProject) {
    OpenHouses();
    held = "project/p1/detail/p1";
    Tap("Houses/Info");
    EXPECT_TRUE(hand::Find("ProjectDetail/Waiting"));
    Tap("ProjectDetail/Close");
    ChooseInDropdown("P2");
    Tap("Houses/Info");
    held.clear();
    Pass(0.5);
    EXPECT_THAT(hand::Read("ProjectDetail"),
                testing::AllOf(HasSubstr("128 twin houses"), Not(HasSubstr("96 detached"))));
    const Finally english{[] { engine::SetLanguage(engine::Language::English); }};
    engine::SetLanguage(engine::Language::Thai);
    EXPECT_THAT(hand::Read("ProjectDetail"), testing::AllOf(HasSubstr("128 หลัง"), Not(HasSubstr("twin houses"))));

    Tap("ProjectDetail/Navigate");
    EXPECT_THAT(opened, ElementsAre(HasSubstr("13.6487")));
    engine::addressOpener = [](const std::string&) { return false; };
    Tap("ProjectDetail/Navigate");
    EXPECT_THAT(ResultPopups(), ElementsAre(HasSubstr("13.6487"))) << "there is no browser";
    TakeErrors();
}

TEST_F(HouseLists, DetailsSayWhenTheServerIsAwayAndComeAtTheNextTry) {
    OpenHouses();
    Withdraw("map/mapso");
    InstallPack("map/mapso", engine::WritePack({MakeShared<MapSO>()}));
    answer = [](const auto&) { return test::MemoryServices::Reply(503); };
    Tap("Houses/Info");
    ASSERT_TRUE(StepUntil([] { return hand::Find("ProjectDetail/Failure"); }));
    EXPECT_THAT(TakeErrors(), Not(IsEmpty()));

    answer = {};
    Tap("ProjectDetail/Failure/Way");
    EXPECT_THAT(hand::Read("ProjectDetail"), testing::AllOf(HasSubstr("96 detached"), HasSubstr("Not on the map yet")));
    ProjectDetailController::instance->OpenSearchByPlaceId();
    EXPECT_THAT(opened, IsEmpty());
}

}  // namespace
