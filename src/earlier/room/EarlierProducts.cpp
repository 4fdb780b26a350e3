#include "earlier/room/EarlierProducts.h"

#include "earlier/core/DataManagement.h"
#include "earlier/delivery/AssetManagement.h"
#include "engine/ui/Image.h"

namespace earlier_products {

static void Show(Ref<engine::Image> image, const std::string& key) {
    image->SetEnabled(false);
    ::AssetManagement::instance->LoadAssetImage(image, ::AssetManagement::instance->PathOf(key), key);
}

const JsonControlProduct& Catalogue() { return ::DataManagement::instance->patch->jsonZimbrel.jsonControlProduct; }

std::string GetNameAsset(const std::string& name) {
    return engine::Replace(engine::Lower(engine::Replace(name, " ", "")), "/", "-");
}

std::string IconKey(const std::string& category) { return "catalog/icon/outline/" + GetNameAsset(category); }

void ShowPicture(Ref<engine::Image> image, const JsonProduct& product) {
    Show(image, "product/qp/image/" + engine::Lower(product.productDetails[0].productSkuOriginal));
}

void ShowIcon(Ref<engine::Image> image, const std::string& category) { Show(image, IconKey(category)); }

std::string Baht(float price) { return engine::Grouped(price) + " ฿"; }

std::string Metres(float millimetres) { return fmt::format("{:g}", millimetres / 1000); }

}  // namespace earlier_products
