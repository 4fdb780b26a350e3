/*
 * Checks the prices people are shown: how an estimate is rounded, what the preview totals and
 * lists, and how a finished render's list holds up when requests are refused. The rounding is
 * tested as a plain function; the other tests drive a running scene, pressing controls by path and
 * reading their text back. The fixture fills the catalogue before it enters the scene, and Pass
 * lets game time go by between a press and the reading.
 */
#include "delivery/FirebaseProgressManagement.h"
#include "designs/PreviewController.h"
#include "designs/ProductListController.h"
#include "engine/pictures/Texture.h"
#include "engine/ui/Hand.h"
#include "room/editing/undo/UndoController.h"
#include "tests/support/SceneTest.h"

namespace {

namespace hand = engine::hand;
using testing::ElementsAre, testing::StartsWith;

TEST(Estimate, IsRoundedToItsBand) {
    // The steps grow with the price. Below 100 a half goes to the even number (2.5 gives 2), up to
    // 10,000 the next 50 counts (1,251 gives 1,300), then the next 500, and 100,001 already goes
    // to 105,000. Negative prices and those above 1e7 give 0.
    const std::pair<double, double> cases[] = {
        {0, 0},          {0.5, 0},         {1.5, 2},         {2.5, 2},         {100, 100},         {100.4, 150},
        {149, 150},      {150, 200},       {1'234, 1'250},   {1'250, 1'250},   {1'251, 1'300},     {1'350, 1'400},
        {9'999, 10'000}, {10'000, 10'000}, {10'001, 10'500}, {12'600, 13'000}, {100'001, 105'000}, {9'999'999, 1e7},
        {1e7, 1e7},      {10'000'001, 0},  {-5, 0}};
    for (const auto& [price, shown] : cases)
        EXPECT_EQ(PreviewController::GetEstimatePrice(price, 100, 10'000), shown) << price;
}

class Prices : public test::SceneTest {
protected:
    void SetUp() override {
        JsonControlProduct& tables = Catalogue().jsonControlProduct;
        const auto offer = [&](const std::string& sku, float price, JsonSubCategory kind) {
            tables.dicProduct[sku].productDetails[0].productPrice = price;
            tables.dicProduct[sku].category.subCategoryNameEN = sku;
            // The sku doubles as the subcategory key, so no product shares its estimate with
            // another.
            tables.dicSubCategory.Add(sku, kind);
        };
        offer("STOOL", 1'200, {.estimatePrice = 9'000, .showEstimate = true});
        offer("SOFA", 0, {.estimatePrice = 12'500, .showEstimate = true});
        offer("RUG", 0, {.estimatePrice = 4'000, .showEstimate = false});
        Enter();
    }

    /// The estimate, then the list.
    std::string ReadPreview() {
        Use("ToPreview"), Pass(1);
        Use("Summary/Guide"), Pass(0.5);
        const std::string read = hand::Read("Summary/Price") + "\n" + (hand::Find("Lines") ? hand::Read("Lines") : "");
        Use("ProductList/Close"), Use("Preview/Back");
        return engine::Replace(read, "\n", "|");
    }
};

TEST_F(Prices, TheEstimateAndTheListFollowTheCatalogueAndEveryUndo) {
    Put("RUG", {-1.5f, 0, -1.5f});
    Put("STOOL", {1.5f, 0, -1.5f});
    Put("SOFA", {0, 0, 2});
    Place("STOOL");
    const std::string rug = "Sofa RUG|Baan|*Prop for decoration only|", sofa = "Sofa SOFA|Baan|12,500 ฿";
    // Two stools and a sofa make 2 × 1,200 + 12,500 = 14,900, shown as 15,000; the stool's price
    // beats its 9,000 estimate and the rug adds nothing. Undo leaves 13,700, shown as 14,000.
    EXPECT_EQ(ReadPreview(), "15,000 THB|" + rug + "Sofa STOOL|Baan|1,200 ฿|2|" + sofa);
    EXPECT_THAT(Viewing(), testing::Not(testing::Contains(Cameras().camBG->name)));
    Use("History/Undo");
    EXPECT_EQ(ReadPreview(), "14,000 THB|" + rug + "Sofa STOOL|Baan|1,200 ฿|" + sofa);
    Put("SOFA", {0, 0, -2.5f});
    EXPECT_THAT(ReadPreview(), testing::HasSubstr(sofa + "|2"));
    Use("More"), Use("Commands/Empty"), Use("EmptyQuestion/Confirm");
    EXPECT_EQ(ReadPreview(), "0 THB|");
}

TEST_F(Prices, AFinishedRenderStaysAsItIsWhereItsGuideOrANewOrderFails) {
    const auto render =
        MakeShared<JsonTaskRender>(JsonTaskRender{"T1", {.status = "Read", .finished_at = "2024-01-05 10:00:00"}});
    render->jsonRender.products.push_back({.original_sku = "SOFA"});
    render->jsonRender.dicRenderAsset.Add("PDF").dicAssetManifest.Add("user/7/T1/guide.pdf", {.assetByteLength = 9});
    Zimbrel_Zaduv::FirebaseProgressManagement::instance->SetUser();
    Zimbrel_Zaduv::FirebaseProgressManagement::instance->UpdateFirebaseManifest(*render);
    ProductListController::instance->OpenList({.en = "Brand"}, {.en = "House"}, {}, 0, render, true);
    Pass(0.5);
    // Set once the list is open, so the refusals meet the guide and the new order.
    services.intercept = [](const engine::HttpRequest&) { return test::MemoryServices::Reply(403); };

    Use("Actions/Share"), Pass(5);
    EXPECT_THAT(ResultPopups(), ElementsAre(StartsWith("The design guide could not be loaded")));
    Use("Actions/Again"), Use("RenderAgain/Confirm"), Pass(1);
    EXPECT_EQ(render->jsonRender.status, "Read");
    EXPECT_TRUE(hand::Find("ProductList/Panel"));
    TakeErrors();
}

}  // namespace
