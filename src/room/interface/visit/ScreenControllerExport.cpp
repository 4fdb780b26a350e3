// The hub's pictures of the room, and the price lines of a design.
#include "core/helpers/HelpTool.h"
#include "core/hub/Busy.h"
#include "core/hub/ScreenController.h"
#include "core/state/DataManagement.h"
#include "engine/tasks/Within.h"
#include "room/editing/TouchController.h"
#include "room/scene/CamerasController.h"
#include "room/scene/ModeController.h"

namespace Zimbrel_Zaduv {

/// While the cameras have the room, the overlay that hides it says why.
static void SayWhy(bool isTakingPictures) {
    const Ref<ScreenController> hub = ScreenController::instance;
    if (!hub || !hub->screenOverlay_panel) return;
    if (const auto words = hub->screenOverlay_panel->FindChild("TakingPictures")) words->SetActive(isTakingPictures);
}

/// Nothing is chosen or seen through, and the plain background has the screen.
void ScreenController::ClearViewForPictures() {
    OffTransparentFloor();
    const Ref<GameObject> background = CamerasController::instance->camBG;
    if (catalog_mode == "3D") ModeController::instance->OpenCamera2D(background);
    else CamerasController::instance->OpenCamera(background);
}

void ScreenController::RestoreView() {
    OnTransparentFloor();
    if (catalog_mode == "3D") Open3DCam();
    else OpenPreviousCam();
}

Task<> ScreenController::ExportCameraSaveAs() {
    Log("Export Camera");
    TouchController::instance->ResetCurrentITouchable(false);
    ClearViewForPictures();

    const Ref<CamerasController> cameras = CamerasController::instance;
    const std::string key = cameras->saveAsCam_key;
    const Busy busy;
    SayWhy(true);
    const Finally putBack{[&] {
        SayWhy(false);
        if (!cameras) return;
        cameras->SetRenderTexture(key);
        RestoreView();
    }};
    cameras->SetRenderTexture(key, DataManagement::instance->saveas_texture);
    co_await TakePictures({cameras->dicRenderCamera[key]});
}

void ScreenController::ExportCamera() { Start(TakePreview()); }

Task<> ScreenController::TakePreview() {
    Log("Export Camera");
    TouchController::instance->ResetCurrentITouchable(false);
    previewBegins();
    ClearViewForPictures();

    List<Ref<GameObject>> cameras;
    for (const auto [key, camera] : CamerasController::instance->dicRenderCamera) cameras.push_back(camera);
    {
        const Busy busy;
        SayWhy(true);
        const Finally silence{[] { SayWhy(false); }};
        co_await Within(visit.get_token(), TakePictures(std::move(cameras)));
    }
    CallEvent("GoPreview");
    previewTaken();
}

void ScreenController::OnlyExportCamera() { Start(TakeExport()); }

Task<> ScreenController::TakeExport() {
    Log("Export Camera");
    exportFinished = false;
    CamerasController::instance->OpenCamera(CamerasController::instance->camBG);
    co_await TakeExportPictures();
    exportFinished = true;
}

static JsonProductPrice EmptyLineFor(const std::string& product_key) {
    const JsonControlProduct& catalogue = DataManagement::instance->patch->jsonZimbrel.jsonControlProduct;
    const JsonProduct& product = catalogue.dicProduct[product_key];
    const JsonSubCategory& subCategory = catalogue.dicSubCategory[product.category.subCategoryNameEN];
    const JsonProductDetail& variant = product.productDetails[0];
    return {
        .product_name = variant.productNameEN,
        .brand_name = product.vendor.vendorNameEN,
        .original_sku = variant.productSkuOriginal,
        .zimbrel_sku = variant.productSkuZimbrel,
        .estimated_price = variant.productPrice == 0 ? HelpTool::GetEstimatePrice(subCategory) : variant.productPrice};
}

DictionaryOfStringAndJsonProductPrice ScreenController::GetDicJsonProductEstimatePrice(
    const List<JsonProductValue>& products) {
    DictionaryOfStringAndJsonProductPrice lines;
    for (const JsonProductValue& product : products) {
        const std::string& key = product.original_sku;
        JsonProductPrice& line = lines.ContainsKey(key) ? lines[key] : lines.Add(key, EmptyLineFor(key));
        ++line.amount;
        line.total_price = line.estimated_price * float(line.amount);
    }
    return lines;
}

}  // namespace Zimbrel_Zaduv
