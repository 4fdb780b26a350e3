/*
 * Runs the chips that each narrow a list by one key. SelectDropdown stores the key, and Use then
 * sets the flag, repaints the chip and tells the owner, who can read the result through
 * GetListKey. The kinds differ mainly in CreateTag: projects and rooms fill a drop-down, while
 * styles fill a grid of cards in a drawer.
 */
#include "products/TagController.h"

#include "engine/ui/Drawer.h"
#include "engine/ui/Image.h"
#include "engine/ui/Text.h"
#include "products/Cards.h"
#include "products/RoomStyleInfo.h"
#include "ui/widgets/DropDownController.h"

using Zimbrel_Zaduv::Projects;

static const engine::Known<TagController> known;
static const engine::Known<ReadyTagController> knownReady;
static const engine::Known<ProjectTagController> knownProject;
static const engine::Known<RoomTagController> knownRoom;
static const engine::Known<RoomStyleTagController> knownStyle;

void TagController::SetupDropdown(const SerializableDictionary<std::string, engine::Phrase>& entries) {
    dropDownController->Setup(this);
    dropDownController->CreateDropDownList(entries);

    constexpr float highestList = 780;  // six and a half entries: the half says that there are more
    // Measured after the list is made, as the height comes from its entries. A height of 300 is
    // kept; one of 1200 is cut to 780 and the rest is scrolled to.
    const float needed = engine::ElementOf(*dropDownController->content).Size().y;
    engine::ElementOf(*dropDownController->scrollView).SetSize(engine::Y, std::min(needed, highestList));
}

void TagController::SelectDropdown(const std::string& key) {
    Log("{}", key);
    currentDropdown_key = key;
    UseTag();
}

void TagController::OpenDropdown() { dropDownController->OpenDropdown(); }
void TagController::CloseDropdown() { dropDownController->CloseDropdown(); }

void TagController::Use(bool isInUse) {
    isUseTag = isInUse;
    RecheckTag();
    // Told last, so that an owner who asks for the keys at once gets those of the new state.
    if (tagable) tagable->UpdateTag();
}

void TagController::ActiveTag() {
    Paint(true);
    ShowMarks(true);
}

void TagController::InactiveTag() {
    Paint(false);
    ShowMarks(false);
    // ActiveTag sets no text, so the label of a choice stays until this puts the default back.
    dropdown_text->SetPhrase(default_text);
    if (dropDownController) dropDownController->ClearChoice();
}

void TagController::Paint(bool isInUse) const {
    dropdown_bg->SetBorderWidth(isInUse ? afterBorder_width : beforeBorder_width);
    dropdown_bg->SetColor(isInUse ? afterColor_image : beforeColor_image);
    dropdown_text->SetColor(isInUse ? afterColor_text : beforeColor_text);
}

void TagController::ShowMarks(bool isInUse) const {
    dropdown_arrow->Owner().SetActive(!isInUse);
    dropdown_tag->Owner().Parent()->SetActive(isInUse);
    for (const auto& mark : {dropdown_arrow, dropdown_tag})
        mark->SetColor(isInUse ? afterColor_text : beforeColor_text);
}

ListStringForDictionary TagController::GetListKey() const {
    // Out of use means all keys, not none, so the chip narrows nothing. The last key stays stored
    // but is ignored.
    return isUseTag ? ListStringForDictionary{{currentDropdown_key}} : GetAllListKey();
}

ListStringForDictionary TagController::GetAllListKey() const { return {dropDownController->dicDropdown.Keys()}; }

void ProjectTagController::CreateTag() {
    const JsonControlProject& projects = Projects();
    SerializableDictionary<std::string, engine::Phrase> names;
    for (const std::string& key :
         products::KeysIn(projects.dicJsonBrandProject, projects.jsonBrandProjectStructure.dicProjectStructure.Keys()))
        names.Add(key, NameOf(projects.dicJsonBrandProject[key]));
    SetupDropdown(names);
}

void RoomTagController::CreateTag() {
    // Emptied first, or rooms of an earlier catalogue would stay on the list.
    dicRoom_name = {};
    // Names that differ only in case share an entry: "Bedroom" and "BEDROOM" both become
    // "bedroom", and the first one met gives the texts.
    for (const auto [sku, room] : Projects().dicJsonRoom)
        if (const std::string key = engine::Lower(room.roomNameEN); !dicRoom_name.ContainsKey(key))
            dicRoom_name.Add(key, {.en = room.roomNameEN, .th = room.roomNameTH});
    SetupDropdown(dicRoom_name);
}

void RoomStyleTagController::CreateTag() {
    // Filled even while the grid cannot be, because GetAllListKey reads it before the drawer was
    // ever opened.
    dicJsonRoomStyle = RoomStyleGridAdapter::ShownStyles();
    isCreated = false;
    // Leaves `isCreated` false, so the next OpenDropdown tries again.
    if (!roomStyleGridAdapter->IsActive()) return;
    roomStyleGridAdapter->roomStyleTagController = this;
    roomStyleGridAdapter->isTag = true;
    roomStyleGridAdapter->CreateRoomStyle();
    isCreated = true;
}

void RoomStyleTagController::OpenDropdown() {
    // A height of -1 turns the arrow upside down; CloseDropdown turns it back.
    dropdown_arrow->Owner().SetLocalScale({1, -1, 1});
    drawer->Open();
    // Comes after Open, since CreateTag leaves an inactive grid unfilled.
    if (!isCreated) CreateTag();
}

void RoomStyleTagController::CloseDropdown() {
    dropdown_arrow->Owner().SetLocalScale({1, 1, 1});
    drawer->Close();
}

void RoomStyleTagController::SelectStyle(const std::string& key, const JsonRoomStyle& json) {
    // SelectDropdown stores the key but writes no label, so the style's name is set here.
    dropdown_text->SetPhrase(engine::Literal(NameOf(json)));
    SelectDropdown(key);
    CloseDropdown();
}
