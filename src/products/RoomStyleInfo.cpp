/*
 * Shows room styles as cards and passes a selected style to the chip that narrows the gallery. One
 * kind of card serves both the feed and the chip's drawer: the grid copies its flag and
 * controllers into each cell, and SelectStyle picks the path by that flag.
 */
#include "products/RoomStyleInfo.h"

#include "engine/ui/Image.h"
#include "engine/ui/Text.h"
#include "products/Cards.h"
#include "products/TagController.h"
#include "screens/home/HomeMenuController.h"

using Zimbrel_Zaduv::Projects;

static const engine::Known<RoomStyleInfo> knownCard;
static const engine::Known<RoomStyleGridAdapter> knownGrid;
static const engine::Known<RoomStyleController> knownSection;

void RoomStyleInfo::SelectStyle() {
    if (isTag) SelectStyleTag();
    else SelectStyleHomeFeed();
}

void RoomStyleInfo::SelectStyleTag() {
    Log("Select Style Tag : {}", json.roomStyleNameEN);
    roomStyleTagController->SelectStyle(json.roomStyleSku, json);
}

void RoomStyleInfo::SelectStyleHomeFeed() {
    Log("Select Style HomeFeed : {}", json.roomStyleNameEN);
    // Has to come before SelectStyle, which reports to the chip's owner; a chip without one would
    // change its look and tell nobody.
    homeMenuController->SelectMenuButton("inspiration");  // which sets the chips up
    roomStyleTagController->SelectStyle(json.roomStyleSku, json);
}

void RoomStyleInfo::SeeContent() {
    if (!isSeen) LoadAsset();
}

void RoomStyleInfo::LoadAsset() {
    // Set even for a card without a sku, so SeeContent does not try again. BindCell calls this
    // method directly, so a cell bound to another style is redrawn whatever the flag says.
    isSeen = true;
    if (json.roomStyleSku.empty()) return;
    products::ShowPicture(bg_image, "roomstyle/image/" + engine::Lower(json.roomStyleSku));
    products::ShowName(name_text, NameOf(json), "500");
}

DictionaryOfStringAndJsonRoomStyle RoomStyleGridAdapter::ShownStyles() {
    // Works on a copy, so the catalogue keeps the style that is removed here.
    DictionaryOfStringAndJsonRoomStyle styles = Projects().dicJsonRoomStyle;
    styles.Remove("RS-0");
    return styles;
}

void RoomStyleGridAdapter::BindCell(RoomStyleInfo& cell, JsonRoomStyle& style, int) {
    cell.json = style;
    cell.homeMenuController = homeMenuController;
    cell.roomStyleTagController = roomStyleTagController;
    cell.isTag = isTag;
    cell.LoadAsset();
}

void RoomStyleController::CreateRoomStyle() {
    // These go in before the filling, since BindCell copies them into the cells.
    roomStyleGridAdapter->homeMenuController = homeMenuController;
    roomStyleGridAdapter->roomStyleTagController = roomStyleTagController;
    roomStyleGridAdapter->isTag = false;
    roomStyleGridAdapter->CreateRoomStyle();
}
