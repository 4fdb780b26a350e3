#pragma once
#include "core/Common.h"

/// Knows which product the information drawer is asked about. Selecting a product in the room names it here.
class ProductInfoController : public Component {
public:
    static inline Ref<ProductInfoController> instance;

    std::string product_sku;

    void SetProductInfo(const std::string& sku) { product_sku = sku; }

    OPERATIONS(Component, SetProductInfo)
};
