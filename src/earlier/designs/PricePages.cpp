// The drawer of prices: pages as a printed list has them.
#include "core/helpers/Baht.h"
#include "core/helpers/CatalogueNames.h"
#include "core/hub/PopupManagement.h"
#include "earlier/core/DataManagement.h"
#include "earlier/core/ScreenController.h"
#include "earlier/designs/PriceController.h"
#include "earlier/room/EarlierProducts.h"
#include "earlier/screens/account/ZimbrelLogin.h"
#include "engine/ui/Drawer.h"
#include "engine/ui/Image.h"
#include "engine/ui/RichText.h"
#include "engine/ui/ScrollView.h"
#include "engine/ui/Text.h"

using earlier_products::Metres, engine::ElementOf, engine::Literal;

namespace {

const engine::Known<PriceController> known;
const engine::Known<PricePanelInfo> knownPage;
const engine::Known<PriceProductPanelInfo> knownRows;
const engine::Known<PriceProductInfo> knownRow;
const engine::Known<PriceSumaryInfo> knownTotal;
const engine::Known<PriceTitleInfo> knownHeader;

constexpr int rowsOfFirstPage = 6, rowsOfLaterPages = 8;
// Heights, in points.
constexpr float headerHeight = 120, titlesHeight = 25, rowHeight = 78.5f, footnoteHeight = 80;
constexpr float totalHeight = 25, promotionHeight = 53.5f;
// To their middles: from the end of the rows, and from that of the total.
constexpr float toTotal = 12, toPromotion = 38.75f;

const ::ScreenController& Templates() { return *::ScreenController::instance; }

}  // namespace

void PriceController::OpenListPrice() {
    const Finally end{[this] {
        guide_open = !panels.empty();
        if (!guide_open) listEnded.Start(Owner());
    }};
    try {
        CreateListPrice();
    } catch (const std::out_of_range& error) {
        Log("There is no price list: {}", error.what());  // a product has left the catalogue
        PopupManagement::instance->Tell(engine::Say("earlier-room.list-price"), engine::Trouble::Missing);
    }
}

void PriceController::CreateListPrice() {
    DestroyListPrice();
    dicJsonProductPrice = GetDicJsonProductPrice();
    if (dicJsonProductPrice.IsEmpty())
        return PopupManagement::instance->ShowResultPopup(engine::Say("earlier-room.list-price"),
                                                          engine::Say("earlier-room.no-products"));

    float top = AddPage(), total = 0;
    int rowsLeft = rowsOfFirstPage;
    for (const auto& [key, line] : dicJsonProductPrice) {
        const Ref<GameObject> row = AddRow(*Templates().price_product, top + rowHeight / 2, rowHeight);
        engine::Guarded([&] { SetPriceProduct(row, line); });
        total += line.total_price;
        top += rowHeight;
        if (--rowsLeft > 0) continue;
        top = AddPage();
        rowsLeft = rowsOfLaterPages;
    }
    const Ref<GameObject> sum = AddRow(*Templates().sumary_panel, top + toTotal, totalHeight);
    sum->Find<PriceSumaryInfo>()->sumaryPrice_text->SetPhrase(Baht(total));
    AddRow(*Templates().promotion_panel, top + toTotal + toPromotion, promotionHeight);

    ShowPage(0);
    uiDrawer->Open();
}

float PriceController::AddPage() {
    const bool isFirst = panels.empty();
    current_page_panel = Templates().page_panel->Copy(*scrollRect->content);
    current_page_panel->SetActive(false);
    panels.push_back(current_page_panel);
    GameObject& page = *current_page_panel->Find<PricePanelInfo>()->panel;

    price_product_panel = Templates().price_product_panel->Copy(page);
    price_product_panel->SetActive(true);
    ElementOf(*price_product_panel).SetOffsetMin({0, footnoteHeight * pageScale});
    ElementOf(*price_product_panel).SetOffsetMax({0, isFirst ? -headerHeight * pageScale : 0});
    Templates().ps_panel->Copy(page)->SetActive(true);
    if (!isFirst) return 0;

    const Ref<GameObject> header = Add(*Templates().price_title, page, headerHeight / 2, headerHeight);
    engine::Guarded([&] { SetPriceTitle(header); });
    AddRow(*Templates().price_product_title, titlesHeight / 2, titlesHeight);
    return titlesHeight;
}

Ref<GameObject> PriceController::AddRow(const GameObject& pattern, float middle, float height) const {
    return Add(pattern, *price_product_panel->Find<PriceProductPanelInfo>()->panel, middle, height);
}

Ref<GameObject> PriceController::Add(const GameObject& pattern, GameObject& parent, float middle, float height) const {
    const Ref<GameObject> copy = pattern.Copy(parent);
    ElementOf(*copy).SetAnchoredPosition({0, -middle * pageScale});
    ElementOf(*copy).SetSizeDelta({0, height * pageScale});
    copy->SetActive(true);
    return copy;
}

void PriceController::SetPriceTitle(Ref<GameObject> price_title) const {
    const PriceTitleInfo& header = *price_title->Find<PriceTitleInfo>();
    const ::DataManagement& data = *::DataManagement::instance;
    const JsonControlProject& catalogue = data.Projects();
    const AppDataKey& room = data.appDataKey;
    const std::string project = engine::Upper(room.project_key);
    const auto value = [](const engine::Phrase& name) { return Joined({{}, Literal(name)}, ": "); };
    const engine::DateTime now = engine::Now();
    header.ref_text->SetText(fmt::format(": {}-{}-{}", now.Format("dd-MM-yy"), project, now.Format("HH:mm")));
    header.email_text->SetText(Literal(::ZimbrelLogin::instance->currentUser.email));
    header.project_text->SetPhrase(value(NameIn(catalogue.dicJsonProject, project, "")));
    header.house_text->SetPhrase(value(NameIn(catalogue.dicJsonHouse, room.house_key, "")));
    header.room_text->SetPhrase(value(RoomName(catalogue, room.house_key, room.room_key)));
}

void PriceController::SetPriceProduct(Ref<GameObject> price_product, const JsonProductPrice& jsonProductPrice) {
    const PriceProductInfo& row = *price_product->Find<PriceProductInfo>();
    row.estimatedPrice_text->SetPhrase(Baht(jsonProductPrice.estimated_price));
    row.amount_text->SetText(std::to_string(jsonProductPrice.amount));
    row.totalPrice_text->SetPhrase(Baht(jsonProductPrice.total_price));

    const JsonProduct& product = earlier_products::Products().dicProduct[jsonProductPrice.original_sku];
    const JsonProductDetail& variant = product.productDetails[0];
    const JsonProductSize& size = product.masterSize;
    const engine::Phrase name{.en = variant.productNameEN, .th = variant.productNameTH};
    const engine::Phrase colour{.en = variant.masterColor.colorNameEN, .th = variant.masterColor.colorNameTH};
    row.detail_text->SetPhrase(engine::PhraseOf("earlier-room.price-detail")
                                   .With(Literal(name), Literal(variant.productSkuZimbrel), Literal(colour),
                                         Metres(size.sizeWidth), Metres(size.sizeLength), Metres(size.sizeHeight)));
    earlier_products::ShowPicture(row.product_image, product);
}

void PriceController::ShowPage(int index) {
    if (panels.empty()) return;
    currect_page = std::clamp(index, 0, panels.Count() - 1);
    for (int page = 0; page < panels.Count(); ++page) panels[page]->SetActive(page == currect_page);
    page_text->SetText(fmt::format("{}/{}", currect_page + 1, panels.Count()));
    previous_button->SetActive(currect_page > 0);
    next_button->SetActive(currect_page < panels.Count() - 1);
    scrollRect->ScrollToStart();
}

void PriceController::CloseListPrice() {
    DestroyListPrice();
    uiDrawer->Close();
    if (std::exchange(guide_open, false)) listEnded.Start(Owner());
}

void PriceController::DestroyListPrice() {
    for (const auto& page : std::exchange(panels, {})) page->Destroy();
}
