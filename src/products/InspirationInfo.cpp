/*
 * Fills a card from one inspiration record and hands that record on when the card is selected. The
 * grid fetches keys first and looks each one up in the catalogue as its cell is bound. Show stores
 * the record before anything else, because the picture, the names and the ready mark are read from
 * the stored copy.
 */
#include "products/InspirationInfo.h"

#include "engine/ui/Image.h"
#include "engine/ui/Text.h"
#include "products/Cards.h"
#include "products/InspirationDetailController.h"

using Zimbrel_Zaduv::Projects;

static const engine::Known<InspirationInfo> knownCard;
static const engine::Known<InspirationGridAdapter> knownGrid;

void InspirationInfo::Show(const JsonInspiration& inspiration) {
    json = inspiration;
    SetEntry(JsonCollectionData::Of(json));
    products::ShowPicture(bg_image, GetAssetKey());
    SetName();
    isSeen = true;
}

void InspirationInfo::SeeContent() {
    // A card that got its record without Show is filled here; an empty sku means that there is no
    // record to draw.
    if (!isSeen && !json.inspirationSku.empty()) Show(json);
}

void InspirationInfo::SetName() {
    products::ShowName(brandProject_text, NameOf(json.masterRoom.masterBrandProject), "500");
    products::ShowName(project_text, NameOf(json.masterRoom.masterProject), "400");
    ready_tag->SetActive(json.isReadyDesign == "Yes");
}

void InspirationInfo::SelectInspiration() {
    InspirationDetailController::instance->CreateInspirationImage(json, isStartDesign);
}

void InspirationInfo::ActiveInterectPanel(bool active) {
    CollectibleCard::ActiveInterectPanel(active);
    // Switching the panel on must not reveal the mark on a design that is not ready, so both
    // conditions count.
    ready_tag->SetActive(active && json.isReadyDesign == "Yes");
}

List<std::string> InspirationGridAdapter::FetchItems() {
    return products::KeysIn(Projects().dicJsonInspiration, listInspiration);
}

void InspirationGridAdapter::BindCell(InspirationInfo& cell, std::string& key, int) {
    cell.Show(Projects().dicJsonInspiration[key]);
}
