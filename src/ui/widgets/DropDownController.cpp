#include "ui/widgets/DropDownController.h"
#include "core/helpers/HelpTool.h"
#include "core/hub/ScreenController.h"
#include "engine/ui/Drawer.h"
#include "engine/ui/Text.h"
#include "ui/widgets/ScrollViewController.h"

namespace Zimbrel_Zaduv {

static const engine::Known<DropDownInfo> knownItem;
static const engine::Known<DropDownController> knownList;

static engine::Phrase Medium(const engine::Phrase& tagged) { return HelpTool::AddFontWeight(tagged, "500"); }

void DropDownInfo::ClickText() { dropDownController->SelectDropdown(key); }

void DropDownInfo::OnSelect() {
    text->SetColor(after_click);
    text->SetBold(true);
}

void DropDownInfo::OnUnselect() {
    text->SetColor(before_click);
    text->SetBold(true);
}

void DropDownController::CreateDropDownList(const ListStringForDictionary& list_name, int value) {
    DictionaryOfStringAndString texts;
    for (const std::string& name : list_name.list) texts.Add(std::to_string(texts.Count()), name);
    CreateDropDownList(texts);
    if (const Ref<DropDownInfo> item = Mark(std::to_string(value))) bar_text->SetPhrase(item->text->GetPhrase());
}

void DropDownController::CreateDropDownList(const DictionaryOfStringAndString& dicString) {
    SerializableDictionary<std::string, engine::Phrase> phrases;
    for (const auto [key, text] : dicString) phrases.Add(key, {.en = text});
    CreateDropDownList(phrases);
}

void DropDownController::CreateDropDownList(const SerializableDictionary<std::string, engine::Phrase>& dicPhrase) {
    scrollView->Find<ScrollViewController>()->ClearContent();
    dicDropdown = {};
    for (const auto [key, phrase] : dicPhrase) {
        const Ref<GameObject> pattern = dropdown_text ? dropdown_text : ScreenController::instance->dropdown_text;
        const Ref<GameObject> row = dicDropdown.Add(key, pattern->Copy(*content));
        DropDownInfo& item = *row->Find<DropDownInfo>();
        item.key = key;
        item.dropDownController = this;
        item.before_click = beforeColor_text;
        item.after_click = afterColor_text;
        item.text->SetPhrase(Medium(engine::Literal(phrase)));
        row->SetActive(true);
    }
}

void DropDownController::ClearContent() {
    for (const auto [key, row] : dicDropdown)
        if (row) row->Destroy();
}

void DropDownController::ClearChoice() {
    if (current_dropdown) current_dropdown->Find<DropDownInfo>()->OnUnselect();
    current_dropdown = nullptr;
}

void DropDownController::ShowList(bool isOpen) {
    bar_arrow->SetLocalScale({1, isOpen ? -1.f : 1.f, 1});
    if (!drawer) panel->SetActive(isOpen);
    else if (isOpen) drawer->Open();
    else drawer->Close();
}

void DropDownController::SelectDropdown(std::string key) {
    if (Choose(key)) CloseDropdown();
}

Ref<DropDownInfo> DropDownController::Mark(const std::string& key) {
    const Ref<GameObject>* row = dicDropdown.Find(key);
    if (!row || !*row || (*row)->IsDestroyed()) return nullptr;
    ClearChoice();
    current_dropdown = *row;
    const Ref<DropDownInfo> item = current_dropdown->Find<DropDownInfo>();
    item->OnSelect();
    return item;
}

bool DropDownController::Choose(const std::string& key) {
    const Ref<DropDownInfo> item = Mark(key);
    if (!item) return false;

    const auto shortened = [&](const std::string& tagged) {
        List<std::string> characters = engine::CodePoints(engine::WithoutTags(tagged));
        if (barText_length <= 0 || int(characters.size()) < barText_length) return tagged;
        characters.resize(barText_length);
        return engine::Literal(engine::Join(characters, ""));
    };
    const engine::Phrase& whole = item->text->GetPhrase();
    bar_text->SetPhrase(Medium({.en = shortened(whole.en), .th = shortened(whole.th)}));
    dropable->SelectDropdown(key);
    return true;
}

}  // namespace Zimbrel_Zaduv
