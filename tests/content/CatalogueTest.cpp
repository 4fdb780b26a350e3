#include "content/tool/Steps.h"
#include "content/tool/catalogue/Packs.h"
#include "content/tool/catalogue/ProductTables.h"
#include "content/tool/catalogue/ProjectTables.h"
#include "content/tool/catalogue/Range.h"
#include "content/tool/catalogue/Workshop.h"
#include "core/records/PageAssets.h"
#include "engine/assets/Pack.h"
#include "tests/support/LoopTest.h"

namespace {

using namespace content;
using testing::Contains;
using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;
namespace files = engine::files;

const engine::Path samples = test::ProjectFolder() / "content/catalogue";

class CatalogueTest : public test::LoopTest {
protected:
    /// The sample catalogue's filing, with just these products.
    Range RangeOf(const std::string& products) const {
        files::Write(folder / "categories.yaml", files::Read(samples / "categories.yaml"));
        files::Write(folder / "finishes.yaml", "{}");
        files::Write(folder / "products.yaml", products);
        return Range::Read(folder);
    }
    static std::string Line(const std::string& sku, const std::string& more) {
        return fmt::format(
            "- {{sku: {}, model: A#1, at: floor, size: [2000, 900, 800], style: Modern, colours: [grey], "
            "en: Sofa, th: โซฟา{}}}\n",
            sku, more);
    }
    JsonControlProduct Sofas() const {
        return MakeProductTables(RangeOf("Sofa / 2-seat sofa:\n" + Line("SF3", ", price: 9000") +
                                         "Sofa / 3-seat sofa:\n" + Line("SF1", ", price: 20000") + Line("TN2", "")));
    }
};

TEST_F(CatalogueTest, IndexesHaveTheKeysThatTheScreensBuild) {
    const JsonControlProduct tables = Sofas();
    const JsonDicListString& sofas = tables.dicProductCategory["Furniture-Floor-Sofa"];
    EXPECT_THAT(sofas.listData.list, ElementsAre("SF1", "TN2", "SF3")) << "in the order of the sub-categories";
    EXPECT_EQ(sofas.minPrice, 9000);
    EXPECT_EQ(sofas.maxPrice, 58900) << "the estimate stands in for TN2";
    EXPECT_THAT(tables.dicViewCategory["Furniture-Floor"].list, ElementsAre("Sofa"));
    EXPECT_THAT(tables.dicViewCategorySubCategorySub_brand["Furniture-Floor-Sofa-3-seat sofa-1"].list,
                ElementsAre("Somfelai", "Tarnvilo"));
    for (const JsonDicListString* list :
         {&tables.dicViewCategorySubCategorySubBrand_product["Furniture-Floor-Sofa-3-seat sofa-1-Tarnvilo"],
          &tables.dicViewCategoryBrandSubCategory_product["Furniture-Floor-Sofa-Tarnvilo-3-seat sofa"],
          &tables.dicBrandViewCategorySubCategory_product["Tarnvilo-Furniture-Floor-Sofa-3-seat sofa"]})
        EXPECT_THAT(list->listData.list, ElementsAre("TN2"));
    const JsonProductSize& size = tables.dicProduct["SF1"].masterSize;
    EXPECT_EQ(std::tuple(size.sizeWidth, size.sizeLength, size.sizeHeight), std::tuple(2000, 900, 800));
}

TEST_F(CatalogueTest, CheckFindsIndexesThatDisagree) {
    using Tables = JsonControlProduct;
    const std::pair<void (*)(Tables&), const char*> cases[] = {
        {[](Tables& t) { t.dicProduct.Remove("TN2"); }, "\"TN2\" under \"Furniture-Floor-Sofa\" has no product"},
        {[](Tables& t) { t.dicProductStyle["Furniture-Floor-Modern"].listData.list.pop_back(); }, "\"SF3\" is missing"},
        {[](Tables& t) { t.dicProductBrand["Furniture-Floor-Tarnvilo"].listData.list.push_back("TN2"); },
         "\"TN2\" under"},
        {[](Tables& t) { t.dicViewCategory["Furniture-Floor"].list.push_back("Bed"); }, "dicViewCategory: \"Bed\""},
        {[](Tables& t) { t.dicBrandView.Remove("Tarnvilo"); }, "missing under \"Tarnvilo\""},
        {[](Tables& t) { t.dicProduct["SF3"].productDetails[0].productPrice = 1; }, "the prices under"},
        {[](Tables& t) { t.dicSubCategory.Remove("2-seat sofa"); }, "product SF3: dicSubCategory"},
        {[](Tables& t) { t.dicProduct["SF3"].view.viewNameEN = "Furniture-Wall"; }, "two views"},
    };
    EXPECT_THAT(CheckProductTables(Sofas()), IsEmpty());
    for (const auto& [spoil, problem] : cases) {
        Tables tables = Sofas();
        spoil(tables);
        EXPECT_THAT(CheckProductTables(tables), Contains(HasSubstr(problem)));
    }
}

TEST_F(CatalogueTest, ProductWithAMistakeIsNamedByItsLineAndLeftOut) {
    const std::string good = Line("SF2", "");
    const std::pair<std::string, const char*> cases[] = {
        {Line("SF1", ""), "a second SF1"},
        {Line("XX2", ""), "no brand \"XX\""},
        {Line("SF/2", ""), "an SKU has only"},
        {Line("SF2", ", prize: 900"), "\"prize\" means nothing"},
        {Line("SF2", ", price: cheap"), "no whole number"},
        {engine::Replace(good, "grey", "mauve"), "no colour \"mauve\""},
        {engine::Replace(good, "at: floor", "at: wall"), "does not go with the view Furniture-Floor"},
        {engine::Replace(good, ", 900, 800", ", 0, 800"), "longer than nothing"},
        {engine::Replace(good, ", th: โซฟา", ""), "\"th\" is missing"},
    };
    for (const auto& [line, problem] : cases) {
        const Range range = RangeOf("Sofa / Sofa bed:\n" + Line("SF1", "") + line);
        EXPECT_THAT(range.problems, ElementsAre(testing::AllOf(HasSubstr("products.yaml:3: "), HasSubstr(problem))));
        EXPECT_EQ(range.articles.size(), 1u) << problem;
    }
}

TEST_F(CatalogueTest, WhatAScreenNeedsAndTheCatalogueLacksIsReported) {
    JsonZimbrel catalogue{"", MakeProductTables(Range::Read(samples)),
                          MakeProjectTables(Entry::Load(samples / "houses.yaml"))};
    EXPECT_THAT(UnmetDemands(catalogue), IsEmpty());

    auto& [date, products, projects] = catalogue;
    products.dicProduct["SF001"].productPrice = -1;
    products.dicViewCategory.Remove("Furniture-Wall");
    projects.dicJsonHouse["H2"].housePrice = -1;
    projects.dicJsonBrandProject.Remove(ownBrandProject);
    projects.jsonBrandProjectStructure.dicProjectStructure.Remove("B-2");
    std::vector<std::string> skus;
    for (const UnmetDemand& demand : UnmetDemands(catalogue)) skus.push_back(demand.sku);
    EXPECT_THAT(skus, testing::UnorderedElementsAre("SF001", "Furniture-Wall", "H2", "B-1", "B-2"));
}

TEST_F(CatalogueTest, DateStaysWithTheRecordsAndGrowsWithEveryChange) {
    const auto dateIn = [&](int year, const JsonZimbrel& catalogue) {
        engine::SetClock([year] { return engine::DateTime{.year = year}; });
        const engine::Finally reset{[] { engine::SetClock({}); }};
        return DateOf(catalogue, folder / "date.txt");
    };
    const JsonZimbrel empty, sofas{"", Sofas(), {}};
    EXPECT_EQ(dateIn(2020, empty), "2020-01-01 00:00:00");
    EXPECT_EQ(dateIn(2021, empty), "2020-01-01 00:00:00");
    EXPECT_EQ(dateIn(2022, sofas), "2022-01-01 00:00:00");
    EXPECT_EQ(dateIn(2019, empty), "2022-01-01 00:00:01") << "a change taken back, on a machine whose clock is behind";
}

TEST_F(CatalogueTest, AChangeThatIsTakenBackInTheProjectIsPublishedAsTheNewest) {
    const auto publish = [&](int year, const std::string& finishes) {
        const engine::Path project = folder / "content";
        std::filesystem::remove_all(project);
        std::filesystem::create_directories(project);
        for (const auto& each : std::filesystem::directory_iterator(samples.parent_path()))
            if (each.path().filename() != "kept" && each.path() != samples)
                std::filesystem::create_symlink(each.path(), project / each.path().filename());
        std::filesystem::copy(samples, project / "catalogue", std::filesystem::copy_options::recursive);
        files::Write(project / "catalogue/finishes.yaml", finishes);
        engine::SetClock([year] { return engine::DateTime{.year = year}; });
        const engine::Finally reset{[] { engine::SetClock({}); }};
        Build build({project, folder / "share", folder / "cache"});
        AddCatalogue(build);
        return files::ReadText(build.Memory("date")).substr(0, 4);
    };
    const std::string before = files::ReadText(samples / "finishes.yaml");
    EXPECT_EQ(publish(2030, before), "2030");
    EXPECT_EQ(publish(2031, engine::Replace(before, "price: 1", "price: 2")), "2031");
    EXPECT_EQ(publish(2032, before), "2032");
}

TEST_F(CatalogueTest, AHouseWithoutAPublishedPriceHasNoneAndTwoProjectsMayShareASite) {
    std::string text = engine::Replace(files::ReadText(samples / "houses.yaml"), "price: 9890000", "price: 0");
    text = engine::Replace(text, "zone: Z1\n", "zone: Z1\n        place id: riverside\n");
    const Entry houses = Entry::Parse(samples, "houses.yaml", text);
    Build build({samples.parent_path(), folder / "share", folder / "cache"});
    AddHousePacks(build, houses, MakeProjectTables(houses), "");
    EXPECT_THAT(build.Finish().problems, IsEmpty());
    const auto pack = engine::Pack::Open(folder / "share" / Build::NameOfPack("project/p1/detail/p1"));
    EXPECT_THAT(pack->First<ProjectDetailSO>()->jsonProjectDetail.price_asset->text,
                testing::StartsWith("Napha: price on request\nTawan: from "));
}

TEST_F(CatalogueTest, AFinishThatIsNoLongerSoldKeepsItsNumber) {
    const std::string finishes = files::ReadText(samples / "finishes.yaml");
    RangeOf("{}");
    files::Write(folder / "stuffs.yaml", files::Read(samples / "stuffs.yaml"));
    const auto change = [&](const char* to) {
        files::Write(folder / "finishes.yaml", engine::Replace(finishes, "MAT-W-7,", to));
        return MakeShared<Workshop>(folder);
    };
    Build build({folder, folder / "share", folder / "cache"});
    EXPECT_THAT([&] { AddFinishPacks(build, change("MAT-W-17,")); },
                testing::ThrowsMessage<Mistake>(
                    testing::ContainsRegex("finishes.yaml:[0-9]+: MAT-W-17 is none of MAT-W-1 to MAT-W-16")));
    EXPECT_THAT([&] { AddFinishPacks(build, change("MAT-W-7, prize: 180,")); },
                testing::ThrowsMessage<std::runtime_error>(testing::HasSubstr("mat-w-7")))
        << "not that another leaves a gap";
    EXPECT_THAT([&] { MakeProductTables(change("MAT-W-7, gone: yes,")->range); },
                testing::ThrowsMessage<Mistake>(HasSubstr("say true or false")));

    const auto workshop = change("MAT-W-7, gone: true,");
    AddFinishPacks(build, workshop);
    const auto offered = MakeProductTables(workshop->range).dicProduct;
    EXPECT_FALSE(offered.ContainsKey("MAT-W-7"));
    EXPECT_TRUE(offered.ContainsKey("MAT-W-8"));
}

TEST_F(CatalogueTest, SampleCatalogueServesEveryViewOfTheRoom) {
    const Range range = Range::Read(samples);
    const JsonControlProduct tables = MakeProductTables(range);
    EXPECT_THAT(range.problems, IsEmpty());
    EXPECT_THAT(CheckProductTables(tables), IsEmpty());
    EXPECT_FALSE(tables.dicProduct.ContainsKey("KR124")) << "a toaster could only be put on the floor";
    EXPECT_FALSE(tables.dicSubCategory.ContainsKey("Tableware")) << "it would be empty";
    for (const char* view : {"Furniture-Floor", "Furniture-Wall", "Material-Floor", "Material-Curtain"})
        EXPECT_TRUE(tables.dicViewCategory.ContainsKey(view)) << view;
    for (const char* key :
         {"Furniture-Ceiling-Pendant", "Furniture-Ceiling-Chandelier", "Material-Wallpaper-Wallpaper"})
        EXPECT_TRUE(tables.dicProductCategory.ContainsKey(key)) << key;
    // The 3D drawer tells the view of a category by these words.
    EXPECT_THAT(tables.dicViewCategory["Furniture-Wall"].list, testing::Each(Not(HasSubstr("Floor"))));
    EXPECT_THAT(tables.dicViewCategory["Furniture-Ceiling"].list, testing::Each(Not(HasSubstr("Wall"))));
}

TEST_F(CatalogueTest, HousesCanBeReachedByBrandTypeAndZone) {
    JsonControlProject tables = MakeProjectTables(Entry::Load(samples / "houses.yaml"));
    const JsonHouse& napha = tables.dicJsonHouse["H1"];
    EXPECT_EQ(std::tuple(napha.houseRoom, napha.houseBathroom, napha.houseParking, napha.houseSpace, napha.housePrice),
              std::tuple(4, 3, 2, 218.f, 9'890'000.f));
    const auto& west = tables.dicJsonZone["Z1"].location_phone;
    EXPECT_GT(west.lng, west.lat) << "in Thailand";
    EXPECT_THAT(CheckProjectTables(tables), IsEmpty());
    EXPECT_THAT(tables.jsonProjectStructure.dicHouseStructure["B-1-P1"].list, Contains("H1"));
    EXPECT_THAT(tables.jsonTypeStructure.jsonProjectStructure.dicHouseStructure["duohome-B-1-P2"].list, Contains("H3"));
    EXPECT_THAT(tables.jsonHouseStructure.dicRoomStructure["B-2-P3-H4"].list, Contains("livingroom"));
    // A scene belongs to the first house that has it.
    EXPECT_EQ(tables.dicJsonRoom["H5-livingroom"].houseLink.front(), "H4");
    EXPECT_EQ(tables.dicJsonRoom["H5-kitchenroom"].houseLink.front(), "H1");

    tables.dicJsonRoom.Remove("H4-bedroom2");
    tables.dicJsonRoom["H1-foyer"].houseLink.clear();
    tables.jsonTypeStructure.jsonProjectStructure.dicHouseStructure.Remove("duohome-B-1-P2");
    EXPECT_THAT(CheckProjectTables(tables),
                ElementsAre(HasSubstr("\"bedroom2\" under \"B-2-P3-H4\""), HasSubstr("\"P2\" under \"duohome-B-1\""),
                            HasSubstr("H1-foyer")));
}

}  // namespace
