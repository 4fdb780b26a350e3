// What the products in the room cost.
#include "core/helpers/Prices.h"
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
    return PriceLines(Products(), GetJsonProductValue(), Pricing::Own);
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
