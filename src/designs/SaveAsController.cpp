// The dialog of the saved designs. SaveAsStore.cpp has how they are stored.
#include "designs/SaveAsController.h"

#include "core/helpers/HelpTool.h"
#include "core/helpers/ShownDate.h"
#include "core/hub/Busy.h"
#include "core/hub/PopupManagement.h"
#include "core/state/DataManagement.h"
#include "core/state/UserManagement.h"
#include "delivery/FirebaseRoomDataManagement.h"
#include "delivery/FirebaseSaveAsManagement.h"
#include "designs/ProductController.h"
#include "designs/SaveAsInfo.h"
#include "engine/tasks/Within.h"
#include "engine/ui/Button.h"
#include "engine/ui/Drawer.h"
#include "engine/ui/InputField.h"
#include "engine/ui/Text.h"
#include "room/scene/RoomController.h"
#include "room/visit/RoomVisit.h"

static const engine::Known<SaveAsController> known;

namespace {

namespace app = Zimbrel_Zaduv;

constexpr double longestLookup = 5;  ///< seconds

const JsonCardInfo* CardOnFeed(const AppDataKey& room) {
    return app::DataManagement::instance->jsonUserValue.dicJsonCard_saveas.Find(HelpTool::GetCardKey(room));
}

Task<JsonCardInfo> LookUp(AppDataKey room) {
    if (const JsonCardInfo* card = CardOnFeed(room)) co_return *card;
    Log("No Data Save in dicJsonCard_saveas, Check From Firebase");
    const auto card =
        co_await InTime(longestLookup, app::FirebaseSaveAsManagement::instance->GetFirebaseSaveAsJsonValue(room));
    if (!card) throw engine::DatabaseError("the database does not answer");
    co_return *card;
}

}  // namespace

void SaveAsController::OnCreate() {
    app::UserManagement::userChanged.Add(this, [this] { Forget(); });
    if (const auto designs = app::FirebaseRoomDataManagement::instance)
        designs->gate->keepAside = [this](JsonDefaultValue design, std::string key, std::string why) {
            return KeepAside(std::move(design), std::move(key), std::move(why));
        };
    const auto pictures = app::FirebaseSaveAsManagement::instance;
    if (!pictures) return;
    pictures->pictureFetched.Add(this, [this](const std::string& key, const std::string& file) {
        JsonTaskSaveAs* design = jsonDicTaskSaveAs.dicJsonTaskSaveAs.Find(key);
        if (auto* entry = design ? design->jsonSaveAs.dicAssetManifest.Find(file) : nullptr) entry->isUpdated = false;
    });
}

void SaveAsController::Forget() {
    room = {};
    jsonDicTaskSaveAs = {};
    ref_key = current_saveAs = "";
    isKnown = false;
    isUpdated = true;
    panel->CloseAtOnce();
    remind_panel->CloseAtOnce();
}

// ---- Looking up ----

bool SaveAsController::IsLookedUp() const {
    return isKnown && ref_key == HelpTool::GetSaveRefKey(app::ProductController::Room());
}

Task<> SaveAsController::SetJsonTaskSaveAs(bool backHome) {
    const AppDataKey wanted = app::ProductController::Room();
    if (!IsLookedUp()) Forget();
    room = wanted;
    ref_key = HelpTool::GetSaveRefKey(room);
    isBackHome = backHome;
    isSetJson = false;

    std::optional<JsonCardInfo> card;
    try {
        card = co_await Within(app::UserManagement::signIn.get_token(), LookUp(wanted));
    } catch (const std::exception& error) {
        Log("The saved designs could not be looked up: {}", error.what());
        trouble = engine::TroubleOf(error);
    }
    if (card) TakeDesigns(wanted, card->jsonDicTaskSaveAs);
    if (room == wanted) isSetJson = true;
}

void SaveAsController::TellUnknown() const {
    PopupManagement::instance->Tell(engine::Say("designs.not-loaded"), trouble);
}

void SaveAsController::TakeDesigns(const AppDataKey& of, const JsonDicTaskSaveAs& designs) {
    if (HelpTool::GetSaveRefKey(of) != ref_key) return;
    isKnown = true;
    if (engine::Write(designs) == engine::Write(jsonDicTaskSaveAs)) return;
    jsonDicTaskSaveAs = designs;
    app::FirebaseSaveAsManagement::instance->UpdateFirebaseManifest(designs);
    if (!designs.dicJsonTaskSaveAs.ContainsKey(current_saveAs)) current_saveAs.clear();

    isUpdated = !saveAsListAdapter->IsActive();
    if (isUpdated) {
        // It has opened on the name field for want of any: who came to load one gets the list.
        if (create_panel->IsActive() && saveas_type != "Save") ShowPage(!designs.dicJsonTaskSaveAs.IsEmpty());
        return;
    }
    if (designs.dicJsonTaskSaveAs.IsEmpty()) {
        isUpdated = true;
        return CloseSaveAs();
    }
    saveAsListAdapter->listSaveAs = SortingSaveAsTask(jsonDicTaskSaveAs);
    saveAsListAdapter->ShowAtOnce();
    ShowButtons();
}

List<JsonTaskSaveAs> SaveAsController::SortingSaveAsTask(const JsonDicTaskSaveAs& designs) {
    List<JsonTaskSaveAs> sorted = designs.dicJsonTaskSaveAs.Values();
    std::ranges::stable_sort(sorted, std::greater(),
                             [](const JsonTaskSaveAs& design) { return SortingDate(design.jsonSaveAs.updated_at); });
    std::ranges::stable_partition(sorted, IsHerOwn);  // or what is kept aside pushes them out of sight
    return sorted;
}

// ---- Opening ----

Task<> SaveAsController::OpenSaveAsHomeFeed() {
    {
        const Busy busy;
        co_await SetJsonTaskSaveAs(true);
    }
    if (!IsLookedUp()) TellUnknown();
    else if (!jsonDicTaskSaveAs.dicJsonTaskSaveAs.IsEmpty()) Show("Load_Out");
}

void SaveAsController::OpenSaveAs(std::string type) { Open(std::move(type), false); }

void SaveAsController::Open(std::string type, bool leaves) {
    isLeaving = leaves;
    if (IsLookedUp()) Show(std::move(type));
    else Start(LookUpThenOpen(std::move(type)));
}

Task<> SaveAsController::LookUpThenOpen(std::string type) {
    {
        const Busy busy;
        co_await SetJsonTaskSaveAs(isBackHome);
    }
    // A new design can be named all the same: it joins the others when it is stored.
    if (IsLookedUp() || type == "Save") Show(std::move(type));
    else TellUnknown();
}

void SaveAsController::Show(std::string type) {
    saveas_type = std::move(type);
    const bool isSave = saveas_type == "Save";
    saveTitle_text->SetPhrase(engine::PhraseOf(isSave ? "designs.save-title" : "designs.load-title"));
    doneButton_text->SetPhrase(engine::PhraseOf(isSave ? "common.save" : "designs.load"));
    // Ticked is what the room has grown from: "Save" takes that one's place. "Load" would take back all that was done
    // since, and who leaves was asked for a name, so there the user chooses.
    const Ref<RoomController> open = RoomController::instance;
    const bool replaces = isSave && !isLeaving && open && HelpTool::GetSaveRefKey(open->roomKey) == ref_key;
    current_saveAs = replaces ? open->savedAs : "";
    if (!jsonDicTaskSaveAs.dicJsonTaskSaveAs.ContainsKey(current_saveAs)) current_saveAs.clear();
    panel->Open();
    ShowPage(!jsonDicTaskSaveAs.dicJsonTaskSaveAs.IsEmpty());
    saveAsListAdapter->ticked = current_saveAs;
    Start(CatchUp());
}

void SaveAsController::FillList() {
    if (!std::exchange(isUpdated, false)) return saveAsListAdapter->Data.Recount();
    saveAsListAdapter->listSaveAs = SortingSaveAsTask(jsonDicTaskSaveAs);
    saveAsListAdapter->CreateSaveAs();
}

void SaveAsController::ShowPage(bool isList) {
    add_panel->SetActive(isList);
    create_panel->SetActive(!isList);
    ShowButtons();
    if (isList) return FillList();
    nameSaveAs_info->SetActive(false);
    nameSaveAs_input->SetValue("");
    nameSaveAs_input->Focus();
}

void SaveAsController::ShowButtons() {
    const int count = int(std::ranges::count_if(jsonDicTaskSaveAs.dicJsonTaskSaveAs.Values(), IsHerOwn));
    const bool isSave = saveas_type == "Save", hasRoom = count < saveas_limit;
    add_info->SetText(isKnown ? fmt::format("{}/{}", count, saveas_limit) : "");
    createText->SetActive(isSave && hasRoom);
    defaultText->SetActive(saveas_type == "Load_Out");
    cancleText->SetActive(isSave ? !hasRoom : saveas_type == "Load_In");
    done_button->SetInteractable(!current_saveAs.empty());

    const char* hint = create_panel->IsActive() ? (isSave ? "designs.hint-name" : "designs.hint-none")
                       : !isSave                ? "designs.hint-load"
                       : hasRoom                ? "designs.hint-save"
                                                : "designs.hint-full";
    hint_text->SetPhrase(engine::PhraseOf(hint).With(saveas_limit));
}

void SaveAsController::CloseSaveAs() { panel->Close(); }

// ---- Choosing ----

void SaveAsController::SelectSaveAs(const std::string& key) {
    current_saveAs = key;
    saveAsListAdapter->Data.Recount();
    ShowButtons();
}

void SaveAsController::SetCurrentSelect(SaveAsInfo& cell) const {
    if (cell.json.keyTask == current_saveAs) cell.ActiveSaveAs();
    else cell.InactiveSaveAs();
}

void SaveAsController::ClickDone() {
    const JsonTaskSaveAs* chosen = jsonDicTaskSaveAs.dicJsonTaskSaveAs.Find(current_saveAs);
    if (!chosen || panel->IsClosing()) return;
    if (saveas_type == "Save") {
        // Of the one that the room has grown from she may not know what another device has made of it since.
        const RoomController& open = *RoomController::instance;
        seen.insert(chosen->keyTask == open.savedAs ? open.opened : Fingerprint(chosen->jsonSaveAs.jsonDefaultValue));
        return Start(UploadImageAndSaveAs(chosen->keyTask, chosen->jsonSaveAs.saveAs_name));
    }
    CloseSaveAs();
    Load(chosen->jsonSaveAs.jsonDefaultValue, chosen->keyTask);
}

void SaveAsController::ClickDefault() {
    if (saveas_type == "Save" || panel->IsClosing()) return;
    CloseSaveAs();
    Load(std::nullopt, "");
}

void SaveAsController::Load(std::optional<JsonDefaultValue> design, const std::string& key) {
    if (saveas_type == "Load_Out") {
        app::UserManagement::instance->backHome = isBackHome;
        return app::RoomVisit::instance->LoadRoom(std::move(design), key);
    }
    RoomController::instance->LoadUserRoomData(std::move(design), key);
}

void SaveAsController::ClickCreateNewSaveAs() { ShowPage(false); }

void SaveAsController::ClickCreate() {
    if (panel->IsClosing()) return;
    const std::string name = engine::Trim(nameSaveAs_input->Value());
    nameSaveAs_info->SetActive(name.empty());
    if (name.empty()) return nameSaveAs_input->Focus();
    Start(UploadImageAndSaveAs("", name));
}

void SaveAsController::ClickCancel() {
    if (jsonDicTaskSaveAs.dicJsonTaskSaveAs.IsEmpty()) CloseSaveAs();
    else ShowPage(true);
}

// ---- The reminder ----

void SaveAsController::OpenRemindPanel() { remind_panel->Open(); }

void SaveAsController::CloseRemindPanel() {
    remind_panel->Close();
    app::UserManagement::instance->ExitRoom();
}

void SaveAsController::OpenSaveFromRemindPanel() {
    StayInRoom();
    Open("Save", true);
}

void SaveAsController::StayInRoom() {
    remind_panel->Close();
    app::UserManagement::instance->exitRoom = false;
}
