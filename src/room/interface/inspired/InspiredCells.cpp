#include "room/interface/inspired/InspiredCells.h"

#include "core/AllKnown.h"
#include "core/helpers/CatalogueNames.h"
#include "engine/ui/Image.h"
#include "engine/ui/RichText.h"
#include "engine/ui/Text.h"
#include "products/Cards.h"
#include "products/DotMenuController.h"
#include "products/FurnitureCatalogProductInfo.h"
#include "products/InspirationInfo.h"
#include "products/InspirationTags.h"
#include "products/ProductInfoController.h"
#include "room/interface/RoomView.h"
#include "room/interface/inspired/RoomGetInspireController.h"
#include "ui/widgets/DynamicSnapController.h"

using Zimbrel_Zaduv::Products, Zimbrel_Zaduv::Projects;

static const AllKnown<RoomCollectionInfo, RoomCollectionListAdapter, RoomCollectionAllInfo,
                      RoomCollectionAllListAdapter, RoomCollectionDetailInfo, RoomCollectionDetailListAdapter,
                      RoomCollectionDataDetailInfo>
    known;

// ---- The strip on the first page ----

void RoomCollectionInfo::Show(Shared<JsonTaskCollection> collection) {
    json = std::move(collection);
    products::ShowName(titleName_text, NameOf(json->jsonCollection), "600");
    ShowCover(main_image, json->jsonCollection);
}

void RoomCollectionInfo::SelectCollection() { roomGetInspireController->SelectCollection(json); }

void RoomCollectionListAdapter::CreateCollection() {
    if (!IsFilling() && Data.Items() == listMyCollection) Data.Recount();
    else Refill();
}

// ---- All collections ----

void RoomCollectionAllInfo::OpenCollectionDetail() { roomGetInspireController->SelectCollection(json); }

void RoomCollectionAllInfo::UpdatePanelSize() {
    if (!json) return;
    RoomCollectionAllListAdapter& list = *roomGetInspireController->roomCollectionAllListAdapter;
    const int entries = json->jsonCollection.dicJsonCollectionData.Count();
    list.ResizeViewsHolderIfVisible(list.IndexOf(Owner()), Zimbrel_Zaduv::RoomView::CollectionHeight(entries));
}

void RoomCollectionAllListAdapter::BindCell(RoomCollectionAllInfo& cell, Shared<JsonTaskCollection>& collection, int) {
    cell.Show(collection);
    cell.UpdatePanelSize();
}

// ---- One collection ----

void RoomCollectionDetailInfo::SelectCollection() { roomGetInspireController->SelectCollectionData(Entry()); }
void RoomCollectionDetailInfo::RemoveFromCollection() { roomGetInspireController->UpdateGetInspire(true); }

void RoomCollectionDetailListAdapter::Follow() {
    if (!IsFilling()) SetItems(FetchItems());
}

// ---- One entry ----

void RoomCollectionDataDetailInfo::Show(Shared<JsonTaskCollection> shownIn, const JsonCollectionData& item,
                                        InspirationTags all) {
    collection = std::move(shownIn);
    SetEntry(item);
    const engine::Phrase name = engine::Literal(NameOf(collection->jsonCollection));
    moreFor_text->SetPhrase(engine::PhraseOf("room.more-for").With(name));
    ProductImageInfo::Fill(*dynamicSnapController, image_prefab, item.image_keys);

    const bool isProduct = item.type_key == "product";
    roomCatalogGridAdapter_moreFor->Owner().SetActive(isProduct);
    roomInspirationGridAdapter_moreFor->Owner().SetActive(!isProduct);
    if (isProduct) FilterProductForMore(Products().dicProduct[item.json_key]);
    else FilterInspirationForMore(Projects().dicJsonInspiration[item.json_key], std::move(all));
}

/// Those of its brand and kind.
void RoomCollectionDataDetailInfo::FilterProductForMore(const JsonProduct& product) {
    const std::string& brand = product.vendor.vendorNameEN;
    title_text->SetPhrase(engine::Phrase{.en = "{0}-{1}"}.With(brand, NameOf(product)));
    const JsonDicListString* kin = Products().dicBrandViewCategorySubCategory_product.Find(
        fmt::format("{}-{}-{}-{}", brand, product.view.viewNameEN, product.category.categoryNameEN,
                    product.category.subCategoryNameEN));
    roomCatalogGridAdapter_moreFor->listProduct = kin ? kin->listData.list : List<std::string>();
    roomCatalogGridAdapter_moreFor->CreateCatalog();
}

/// Those of its brand project and room, in any style.
void RoomCollectionDataDetailInfo::FilterInspirationForMore(const JsonInspiration& inspiration, InspirationTags tags) {
    const JsonRoom& room = inspiration.masterRoom;
    title_text->SetPhrase(Joined({NameOf(room.masterProject), NameOf(room.masterHouse), NameOf(room)}, "-"));
    tags.project = {room.masterBrandProject.brandProjectSku};
    tags.room = {engine::Lower(room.roomNameEN)};
    roomInspirationGridAdapter_moreFor->listInspiration = tags.Find();
    roomInspirationGridAdapter_moreFor->CreateInspiration();
}

void RoomCollectionDataDetailInfo::ClickDotMenu() {
    const JsonCollection& shown = collection->jsonCollection;
    DotMenuController::instance->SetCollection(collection);
    DotMenuController::instance->OpenMenu(&Owner(), Entry(), IsBooked(), !shown.IsBookmarks());
}

void RoomCollectionDataDetailInfo::RemoveFromCollection() { roomGetInspireController->ClickBackButton(); }
void RoomCollectionDataDetailInfo::OnPanelChanged() { ProductImageInfo::SeeCurrent(*dynamicSnapController); }
