#include "designs/ProductListController.h"

#include "core/helpers/CatalogueNames.h"
#include "core/helpers/HelpTool.h"
#include "core/helpers/Prices.h"
#include "core/hub/Attend.h"
#include "core/hub/Busy.h"
#include "core/hub/PopupManagement.h"
#include "core/state/DataManagement.h"
#include "core/state/SettingApp.h"
#include "core/state/UserManagement.h"
#include "delivery/AssetManagement.h"
#include "delivery/FirebaseProgressManagement.h"
#include "delivery/SaveFolder.h"
#include "designs/ProductController.h"
#include "engine/ui/Drawer.h"
#include "engine/ui/Image.h"
#include "engine/ui/RichText.h"
#include "engine/ui/Text.h"
#include "ui/services/ShareSheet.h"
#include "ui/widgets/Adapter.h"

namespace app = Zimbrel_Zaduv;

class ProductListAdapter : public ListAdapter<JsonProductPrice, ProductListInfo> {
public:
    DictionaryOfStringAndJsonProductPrice dicJsonProductPrice;

    void CreateProductList() {
        Log("Create Product List : {}", dicJsonProductPrice.Count());
        Refill();
    }

private:
    List<JsonProductPrice> FetchItems() override { return dicJsonProductPrice.Values(); }
    void BindCell(ProductListInfo& cell, JsonProductPrice& line, int) override { cell.SetText(line); }
};

namespace {

const engine::Known<ProductListController> known;
const engine::Known<ProductListAdapter> knownList;
const engine::Known<ProductListInfo> knownRow;

/// Where they lie on the device. Throws unless all have arrived.
Task<List<engine::Path>> Fetch(List<std::string> keys) {
    const SaveFolder folder = SaveFolder::Tasks(*app::SettingApp::instance->appInfo);
    List<engine::Path> files;
    for (const std::string& key : keys) {
        co_await app::AssetManagement::instance->GetTaskFileLocal(folder.PathOf(key));
        files.push_back(folder.PathOf(key));
    }
    co_return files;
}

}  // namespace

void ProductListController::OnCreate() {
    app::UserManagement::userChanged.Add(this, [this] {
        jsonTaskRender = {};
        uiDrawer->CloseAtOnce();
        rerender_panel->CloseAtOnce();
    });
}

void ProductListController::OpenList(const engine::Phrase& title1, const engine::Phrase& title2, Lines lines, int,
                                     Shared<JsonTaskRender> task, bool isOpenButton) {
    jsonTaskRender = std::move(task);
    share_button->SetActive(!jsonTaskRender->jsonRender.products.empty());  // an empty room has no guide
    OpenList(title1, title2, std::move(lines), isOpenButton);
}

void ProductListController::OpenList(const engine::Phrase& title1, const engine::Phrase& title2, Lines lines,
                                     bool isOpenButton) {
    title1_text->SetPhrase(HelpTool::AddFontWeight(title1, "600"));
    title2_text->SetPhrase(HelpTool::AddFontWeight(title2, "400"));
    button_panel->SetActive(isOpenButton);
    null_panel->SetActive(lines.IsEmpty());
    productListAdapter->Owner().SetActive(!lines.IsEmpty());
    productListAdapter->dicJsonProductPrice = std::move(lines);
    productListAdapter->CreateProductList();
    uiDrawer->Open();
}

void ProductListController::CloseList() { uiDrawer->Close(); }
void ProductListController::OpenReRenderOption() { rerender_panel->Open(); }

Task<> ProductListController::ReRendering() {
    rerender_panel->Close();
    const JsonControlProject& offered = app::DataManagement::instance->Projects();
    const AppDataKey& room = jsonTaskRender->jsonRender.info.data_key;
    // A station does without a product that has left the catalogue, but not without these.
    if (!offered.dicJsonProject.ContainsKey(engine::Upper(room.project_key)) ||
        !offered.dicJsonRoom.ContainsKey(JsonControlProject::RoomKey(room.house_key, room.room_key)))
        co_return setback("renders.not-again");
    // A copy: the finished one stays as it is.
    const auto again = MakeShared<JsonTaskRender>(*jsonTaskRender);
    again->jsonRender.status = "new";
    again->jsonRender.distributed_at = HelpTool::NowAsStored();
    again->jsonRender.finished_at.clear();
    // Not as in the first order: others may use that device now, and she may have had no name yet.
    app::ProductController::NameSender(again->jsonRender);
    const Busy busy;
    if (co_await app::FirebaseProgressManagement::instance->ResendTask(again)) CloseList();
}

Task<> ProductListController::SharePDF() {
    const JsonRenderAsset* guide = jsonTaskRender->jsonRender.dicRenderAsset.Find("PDF");
    if (!guide || guide->dicAssetManifest.IsEmpty()) co_return OpenReRenderOption();

    const auto files = co_await Attend(engine::Say("designs.no-guide"), Fetch(guide->dicAssetManifest.Keys()));
    if (files) co_await ShareSheet::instance->Share(*files);
}

void ProductListInfo::SetText(const JsonProductPrice& line) {
    const JsonControlProduct& catalogue = app::Products();
    const JsonProduct* product = catalogue.dicProduct.Find(line.original_sku);
    const std::optional<float> price = product ? PriceOf(catalogue, *product) : std::nullopt;
    productName_text->SetPhrase(product ? NameOf(*product) : engine::Phrase{.en = engine::Literal(line.product_name)});
    productBrand_text->SetText(engine::Literal(product ? product->vendor.vendorNameEN : line.brand_name));
    productPrice_text->SetPhrase(PriceText(price.value_or(line.estimated_price)));
    productItem_icon->SetActive(line.amount >= 2);
    productItem_text->SetText(std::to_string(line.amount));
    app::DataManagement::instance->SetImage(product_image, "product/qp/image/" + engine::Lower(line.original_sku));
}
