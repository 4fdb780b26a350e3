#include "designs/SaveAsInfo.h"

#include "core/helpers/HelpTool.h"
#include "core/helpers/ShownDate.h"
#include "core/state/DataManagement.h"
#include "designs/SaveAsController.h"
#include "engine/ui/Drawer.h"
#include "engine/ui/Image.h"
#include "engine/ui/InputField.h"
#include "engine/ui/RichText.h"
#include "engine/ui/Text.h"

namespace {

const engine::Known<SaveAsInfo> knownRow;
const engine::Known<SaveAsListAdapter> knownList;
const engine::Known<SaveAsOptionController> knownMenu;
const engine::Known<SaveAsRename> knownRename;
const engine::Known<SaveAsDelete> knownDelete;

engine::Phrase SavedLine(const std::string& date) {
    try {
        return engine::PhraseOf("designs.saved-at").With(ShownDate(date));
    } catch (const std::invalid_argument&) {
        return {};
    }
}

}  // namespace

// ---- The rows ----

std::string SaveAsInfo::PictureKey(const std::string& ref_key, const std::string& save_key) {
    return ref_key + "/" + save_key + "/saveImage.jpg";
}

void SaveAsInfo::Show(Ref<SaveAsController> owner, const JsonTaskSaveAs& design) {
    saveAsController = owner;
    json = design;
    // Another device may have kept it aside in another language.
    if (const auto name = SaveAsController::NameOfKeptAside(json); !name.empty())
        titleName_text->SetPhrase(engine::PhraseOf(name));
    else titleName_text->SetText(engine::Literal(json.jsonSaveAs.saveAs_name));
    titleDate_text->SetPhrase(SavedLine(json.jsonSaveAs.updated_at));
    Zimbrel_Zaduv::DataManagement::instance->SetSaveImage(main_image, PictureKey(owner->ref_key, json.keyTask));
    owner->SetCurrentSelect(*this);
}

void SaveAsInfo::ShowChosen(bool isChosen) {
    check_bg->SetActive(isChosen);
    dotButton->SetActive(isChosen || saveAsController->saveas_type != "Save");
}

void SaveAsInfo::SelectSaveAs() { saveAsController->SelectSaveAs(json.keyTask); }
void SaveAsInfo::ClickDotMenu() { SaveAsOptionController::instance->OpenMenu(&Owner()); }

void SaveAsListAdapter::CreateSaveAs() {
    Log("Create My SaveAs : {}", listSaveAs.Count());
    Refill();
}

void SaveAsListAdapter::ShowAtOnce() {
    if (!IsFilling()) SetItems(listSaveAs);
}

void SaveAsListAdapter::OnLateUpdate() {
    ListAdapter::OnLateUpdate();
    const float rows = float(listSaveAs.Count()) * (cell->Size().y + rowSpacing) - rowSpacing;
    engine::Placement place = On().Place();
    place.sizeDelta.y = std::min(rows + padding.top + padding.bottom, HelpTool::GetMainGameViewSize().y / 2);
    On().SetPlace(place);

    if (ticked.empty() || IsFilling()) return;
    const auto row = std::ranges::find(Data.Items(), std::exchange(ticked, ""), &JsonTaskSaveAs::keyTask);
    if (row != Data.Items().end()) ScrollToItem(int(row - Data.Items().begin()), 0);
}

void SaveAsListAdapter::BindCell(SaveAsInfo& cell, JsonTaskSaveAs& design, int) {
    cell.Show(SaveAsController::instance, design);
}

// ---- The menu ----

void SaveAsOptionController::RelocationMenuPanel(Ref<GameObject> gob) {
    OptionMenu::RelocationMenuPanel(gob);
    current_jsonTaskSaveAs = gob->Find<SaveAsInfo>()->json;
}

void SaveAsRename::OpenPanel() {
    SaveAsOption::OpenPanel();
    renameSaveAs_info->SetActive(false);
    name_input->SetValue(Design().jsonSaveAs.saveAs_name);
    name_input->Focus();
    name_input->SelectAll();
}

void SaveAsRename::ClickYesButton() {
    if (panel->IsClosing()) return;
    const std::string name = engine::Trim(name_input->Value());
    renameSaveAs_info->SetActive(name.empty());
    if (name.empty()) return name_input->Focus();
    Start(SaveAsController::instance->Rename(Design().keyTask, name));
    ClosePanel();
}

void SaveAsDelete::ClickYesButton() {
    Start(SaveAsController::instance->DeleteSaveAs(Design().keyTask));
    ClosePanel();
}
