/*
 * Checks how the hub gathers a list of products into price lines, one for each sku, with amount
 * and total. LinesOf turns the lines into text, so that their order, names and sums are compared
 * together.
 */
#include "tests/support/CoreTest.h"

namespace {

class PriceLines : public test::CoreTest {
public:
    std::vector<std::string> LinesOf(const List<std::string>& skus) const {
        List<JsonProductValue> products;
        for (const std::string& sku : skus) products.emplace_back().original_sku = sku;
        std::vector<std::string> lines;
        for (const auto [key, line] : hub->GetDicJsonProductEstimatePrice(products))
            lines.push_back(fmt::format("{} {} {} {}: {} x {:.0f} = {:.0f}", key, line.zimbrel_sku, line.brand_name,
                                        line.product_name, line.amount, line.estimated_price, line.total_price));
        return lines;
    }
};

TEST_F(PriceLines, EachProductHasOneLineAndOnlyUnpricedOnesAreEstimated) {
    AddProduct("A", 1200);
    AddProduct("B", 0);
    JsonSubCategory& sofas = Catalogue().jsonControlProduct.dicSubCategory["Sofa"];
    sofas.estimatePrice = 500;

    EXPECT_THAT(LinesOf({"B"}), testing::ElementsAre("B Z-B Baan Sofa B: 1 x 0 = 0"));
    // Lines follow the first appearance of each sku. B has no price and takes the estimate, 3 x
    // 500 = 1500, while A keeps its own 1200.
    sofas.showEstimate = true;
    EXPECT_THAT(LinesOf({"B", "A", "B", "B"}),
                testing::ElementsAre("B Z-B Baan Sofa B: 3 x 500 = 1500", "A Z-A Baan Sofa A: 1 x 1200 = 1200"));
    EXPECT_THROW(LinesOf({"A", "gone"}), std::out_of_range);
    // Even a product with its own price needs its subcategory.
    Catalogue().jsonControlProduct.dicSubCategory.Remove("Sofa");
    EXPECT_THROW(LinesOf({"A"}), std::out_of_range);
}

}  // namespace
