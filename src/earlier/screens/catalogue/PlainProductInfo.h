#pragma once
#include "products/ProductInfoController.h"

/// The earlier screens' drawer, which has neither a gallery nor others like it.
class PlainProductInfo : public ProductInfoController {
public:
    void SetInfo(const std::string& sku) override;
};
