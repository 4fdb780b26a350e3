/*
 * Prices single products and adds up the pieces of an order into lines. The first variant of a
 * product stands for the whole product, and where its price is 0 the estimate of the sub-category
 * may take its place. PriceLines either takes that route through PriceOf or uses the bare price,
 * as its caller chooses.
 */
#include "core/helpers/Prices.h"

#include "core/helpers/Baht.h"
#include "core/helpers/HelpTool.h"

static float OwnPriceOf(const JsonProduct& product) { return product.productDetails[0].productPrice; }

std::optional<float> PriceOf(const JsonControlProduct& catalogue, const JsonProduct& product) {
    // The sub-category is looked up before the price, so a product without one gets no price here
    // even if it has its own.
    const JsonSubCategory* group = catalogue.dicSubCategory.Find(product.category.subCategoryNameEN);
    if (!group) return std::nullopt;
    return OwnPriceOf(product) != 0 ? OwnPriceOf(product) : HelpTool::GetEstimatePrice(*group);
}

engine::Phrase PriceText(float price) { return price == 0 ? engine::PhraseOf("catalogue.decoration") : Baht(price); }

DictionaryOfStringAndJsonProductPrice PriceLines(const JsonControlProduct& catalogue,
                                                 const List<JsonProductValue>& pieces, Pricing pricing) {
    DictionaryOfStringAndJsonProductPrice lines;
    for (const JsonProductValue& piece : pieces) {
        const std::string& key = piece.original_sku;
        // Only the first piece of a product looks up its price and names; later ones just raise
        // the amount of the line that is there.
        if (!lines.ContainsKey(key)) {
            const JsonProduct& product = catalogue.dicProduct[key];
            const std::optional<float> price =
                pricing == Pricing::Own ? OwnPriceOf(product) : PriceOf(catalogue, product);
            if (!price) throw std::out_of_range("the catalogue lacks the sub-category of " + key);
            const JsonProductDetail& variant = product.productDetails[0];
            lines.Add(key, {.product_name = variant.productNameEN,
                            .brand_name = product.vendor.vendorNameEN,
                            .original_sku = variant.productSkuOriginal,
                            .zimbrel_sku = variant.productSkuZimbrel,
                            .estimated_price = *price});
        }
        JsonProductPrice& line = lines[key];
        // The amount goes up before it is multiplied, so that the total includes this piece: at
        // 150 each, an amount of 2 becomes 3 and the total 450.
        line.total_price = line.estimated_price * float(++line.amount);
    }
    return lines;
}
