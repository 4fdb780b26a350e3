// What the products in the room cost.
#include "core/hub/ScreenController.h"
#include "core/state/DataManagement.h"
#include "designs/ProductController.h"

namespace Zimbrel_Zaduv {

static float Total(const ProductController::Prices& lines) {
    float total = 0;
    for (const auto& [key, line] : lines) total += line.total_price;
    return total;
}

ProductController::Prices ProductController::GetDicJsonProductNoPrice() const {
    return LinesOf(DataManagement::instance->patch->jsonZimbrel.jsonControlProduct);
}

ProductController::Prices ProductController::LinesOf(const JsonControlProduct& catalogue) {
    Prices lines;
    for (const JsonProductValue& placed : GetJsonProductValue()) {
        const std::string& key = placed.original_sku;
        if (!lines.ContainsKey(key)) {
            const JsonProduct& product = catalogue.dicProduct[key];
            const JsonProductDetail& detail = product.productDetails[0];
            lines.Add(key, {.product_name = detail.productNameEN,
                            .brand_name = product.vendor.vendorNameEN,
                            .original_sku = detail.productSkuOriginal,
                            .zimbrel_sku = detail.productSkuZimbrel,
                            .estimated_price = detail.productPrice});
        }
        JsonProductPrice& line = lines[key];
        line.total_price = line.estimated_price * float(++line.amount);
    }
    return lines;
}

ProductController::Prices ProductController::GetDicJsonProductPrice() const {
    Prices priced;
    for (const auto& [key, line] : GetDicJsonProductNoPrice())
        if (line.estimated_price != 0) priced.Add(key, line);
    return priced;
}

ProductController::Prices ProductController::GetDicJsonProductEstimatePrice() const {
    Prices lines = ScreenController::GetDicJsonProductEstimatePrice(GetJsonProductValue());
    for (const auto& [key, line] : lines) Log("Estimate Price : {}", key);
    return lines;
}

float ProductController::GetTotalPrice() const { return Total(GetDicJsonProductPrice()); }
float ProductController::GetEstimatePrice() const { return Total(GetDicJsonProductEstimatePrice()); }

int ProductController::GetNoEstimateProduct() const {
    int count = 0;
    for (const auto& [key, line] : GetDicJsonProductNoPrice())
        if (line.total_price == 0) count += line.amount;
    return count;
}

}  // namespace Zimbrel_Zaduv
