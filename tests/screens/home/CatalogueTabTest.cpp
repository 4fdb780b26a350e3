#include "engine/device/Preferences.h"
#include "products/FurnitureCatalogProductInfo.h"
#include "screens/home/catalogue/FurnitureCatalogController.h"
#include "tests/support/HomeTest.h"

namespace {

using testing::ElementsAre;

class CatalogueTab : public test::HomeTest {
public:
    CatalogueTab() {
        Offer("S1", "Furniture-Floor", "Sofa", "Baan", "Corner");
        Offer("S2", "Furniture-Floor", "Sofa", "Mai", "Straight");
        Offer("S3", "Furniture-Floor", "Sofa", "Baan", "Straight");
        Offer("T1", "Furniture-Floor", "Dining Table", "Mai", "Custom floor");
        Offer("L1", "Furniture-Ceiling", "Pendant", "Baan", "Straight");
        Offer("F1", "Material-Floor", "Parquet", "Mai", "Custom floor");
        Offer("W1", "Material-Wallpaper", "Paint", "Si", "Matt");
        SignIn();
    }
    Names Result() const { return tab->catalogGridAdapter->listProduct; }
    static bool IsTicked(const std::string& box) { return !IsShown("FilterDrawer/" + box + "/Off"); }

    const Ref<FurnitureCatalogController> tab = The<FurnitureCatalogController>();
};

TEST_F(CatalogueTab, EachCategoryButFloorsAndCeilingsHasAChip) {
    Catalogue().jsonControlProduct.dicPiorityView_category["Furniture_Floor"].list.Insert(0, "Lost");
    OpenTab("Catalogue");
    EXPECT_THAT(Errors(), ElementsAre("Furniture-Floor-Lost"));
    EXPECT_EQ(Read("CatalogueTab/Categories"), "All\nSofa\nDining Table\nPaint");
    EXPECT_THAT(Result(), ElementsAre("S1", "S2", "S3", "T1", "W1"));
    EXPECT_EQ(Read("CatalogueTab/Count"), "5 Results");
    EXPECT_EQ(PictureOf("Categories/Dining Table"), "catalog/icon/dining-table");
    EXPECT_EQ(PictureOf("Products/Cell"), "product/qp/image/s1");

    engine::preferences::SetInt("access_dev", 1);
    Tap("Categories/Paint");
    EXPECT_THAT(Cells("CatalogueTab/Products"), ElementsAre("W1"));
    EXPECT_EQ(PictureOf("Products/Cell"), "material/image/w1");
    Tap("Products/Cell/Words");
    EXPECT_TRUE(IsShown("ProductInfo/Panel"));
}

TEST_F(CatalogueTab, ANewerCatalogueBringsItsCategoriesAndTheFilterKnowsThem) {
    OpenTab("Catalogue");
    Tap("Tools/Filter");
    Tap("FilterDrawer/Close");
    OpenTab("Feed");
    Offer("R1", "Furniture-Floor", "Rug", "Baan", "Round");
    Catalogue().updateDate = "31-12-2030 10:00:00";
    OpenTab("Catalogue");
    EXPECT_EQ(Read("CatalogueTab/Categories"), "All\nSofa\nDining Table\nRug\nPaint");
    EXPECT_EQ(Result().size(), 6u);
    Tap("Tools/Filter");
    Tap("FilterDrawer/Apply");
    EXPECT_THAT(Result(), testing::Contains("R1"));
}

TEST_F(CatalogueTab, CategoriesAndTypesAreNamedInTheUsersLanguage) {
    JsonMasterCategory& category = Catalogue().jsonControlProduct.dicProduct["S1"].category;
    category.categoryNameTH = "โซฟา";
    category.subCategoryNameTH = "เข้ามุม";
    const Finally english{[] { SetLanguage(engine::Language::English); }};
    SetLanguage(engine::Language::Thai);
    OpenTab("Catalogue");
    EXPECT_EQ(Read("Categories/Sofa"), "โซฟา");
    Tap("Tools/Filter");
    EXPECT_EQ(Read("Types/Corner"), "เข้ามุม");
    EXPECT_EQ(Read("Brands/Baan"), "Baan");
}

TEST_F(CatalogueTab, PlaceholdersLieWhereTheCardsWill) {
    engine::hand::Tap("MenuBar/Catalogue");
    Pass(0.7);
    const engine::Rectangle waited = engine::hand::Find("CatalogueTab/Products/Shape#3")->OnScreen();
    Settle();
    const engine::Rectangle came = engine::hand::Find("CatalogueTab/Products/Cell#3")->OnScreen();
    EXPECT_LT(Distance(waited.corner, came.corner), 1);
    EXPECT_LT(Distance(waited.size, came.size), 1);
}

TEST_F(CatalogueTab, TheFilterTakesBrandsAndTypesInTheOrderOfTheirPairs) {
    OpenTab("Catalogue");
    const struct {
        std::string chip;
        Names taps, result;
        std::string reason = "";
    } cases[] = {
        {"Sofa", {}, {"S1", "S3", "S2"}},
        {"Sofa", {"Brands/Mai"}, {"S1", "S3"}},
        {"Sofa", {"Clear", "Brands/All", "Types/Straight"}, {"S3", "S2"}},
        {"Sofa", {"Types/All"}, {}, "Tick at least one brand and one type."},
        {"Sofa", {"Clear", "Brands/Mai", "Types/Corner"}, {}, "No product matches this filter."},
        {"All", {"Clear", "SelectAll"}, {"S1", "S3", "S2", "L1", "W1"}},  // lamps too, and no "Custom floor"
    };
    for (const auto& [chip, taps, result, reason] : cases) {
        SCOPED_TRACE(engine::Join(taps, " "));
        Tap("Categories/" + chip);
        Tap("Tools/Filter");
        for (const std::string& box : taps) engine::hand::Tap("FilterDrawer/" + box);
        Tap("FilterDrawer/Apply");
        EXPECT_EQ(Result(), result);
        EXPECT_EQ(Read("CatalogueTab/Count"), fmt::format("{} Results", result.size()));
        EXPECT_EQ(IsShown("CatalogueTab/Nothing"), result.empty());
        if (result.empty()) EXPECT_THAT(Read("CatalogueTab/Nothing/Label"), testing::EndsWith(reason));
    }
}

TEST_F(CatalogueTab, TheBoxForAllFollowsTheOthersAndEachOpeningTicksEverything) {
    OpenTab("Catalogue");
    Tap("Tools/Filter");
    EXPECT_EQ(engine::hand::Find("Types/Boxes")->ChildCount(), 3);
    Tap("Brands/Mai");
    EXPECT_FALSE(IsTicked("Brands/All"));
    EXPECT_TRUE(IsTicked("Types/All"));
    Tap("Brands/Mai");
    EXPECT_TRUE(IsTicked("Brands/All"));

    Tap("FilterDrawer/Clear");
    Tap("FilterDrawer/Apply");
    Tap("Tools/Filter");
    EXPECT_TRUE(IsTicked("Brands/Mai") && IsTicked("Types/All"));
    Tap("FilterDrawer/Close");
    Tap("CatalogueTab/Nothing/Way");
    EXPECT_EQ(Result().size(), 5u);
}

}  // namespace
