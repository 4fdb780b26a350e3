// How the saved designs get into the database, and their pictures into the object storage.
#include "core/helpers/HelpTool.h"
#include "core/hub/Attend.h"
#include "core/hub/PopupManagement.h"
#include "core/state/DataManagement.h"
#include "core/state/SettingApp.h"
#include "core/state/UserManagement.h"
#include "delivery/AwsManagement.h"
#include "delivery/FirebaseRoomDataManagement.h"
#include "delivery/SaveFolder.h"
#include "designs/ProductController.h"
#include "designs/SaveAsController.h"
#include "designs/SaveAsInfo.h"
#include "engine/net/AsUser.h"
#include "engine/net/Database.h"
#include "engine/pictures/RenderTexture.h"
#include "engine/tasks/Background.h"
#include "engine/ui/Drawer.h"
#include "engine/ui/Phrase.h"
#include "room/editing/Editing.h"
#include "room/scene/RoomController.h"
#include "room/visit/RoomVisit.h"

namespace {

namespace app = Zimbrel_Zaduv;
using Manifest = DictionaryOfStringAndJsonAssetManifest;

const AppInformation& Settings() { return *app::SettingApp::instance->appInfo; }
const AppDataKey& Selection() { return app::DataManagement::instance->appDataKey; }

/// Has a child for each save key, with the selection of its room.
engine::DatabaseReference Registry() {
    return engine::DatabaseRoot().Child(Settings().applicationType).Child("saveas");
}

/// With its tag.
Task<engine::Snapshot> StoredCard(const AppDataKey& room) {
    return engine::DatabaseRoot().Child(HelpTool::GetSaveAsKey(room, Settings().applicationType)).GetTagged();
}

JsonDicTaskSaveAs DesignsOn(const engine::Snapshot& card) { return card.As<JsonCardInfo>().jsonDicTaskSaveAs; }

ChangeTexts Texts(std::string_view done, std::string_view late) {
    return {fmt::format("designs.{}", done), fmt::format("designs.not-{}", done), fmt::format("designs.{}", late)};
}

void ThrowUnlessSignedIn(const AppDataKey& room) {
    if (room.user_key != Selection().user_key) throw std::runtime_error("its user has signed out");
}

/// The room is still open, and has not been changed since that snapshot.
bool IsOnScreen(const AppDataKey& room, const JsonDefaultValue& design) {
    return editing::IsRoomOpen() && room == app::ProductController::Room() &&
           Fingerprint(app::ProductController::Snapshot()) == Fingerprint(design);
}

Manifest ManifestOf(const std::string& key, const std::string& file) {
    return {{key,
             {.assetName = key,
              .assetHash = "",
              .assetByteLength = engine::files::Length(file),
              .s3Bucket_name = app::AwsManagement::MainBucket(),
              .isUpdated = true}}};
}

Task<> Upload(std::string key, std::string file) {
    const std::size_t slash = key.rfind('/');
    return app::AwsManagement::instance->UploadSaveAsImage(ManifestOf(key, file), file, key.substr(slash + 1),
                                                           Settings().applicationType, key.substr(0, slash));
}

/// The keys come from the database: only those among the user's own saved designs count.
Task<> DeletePictures(AppDataKey room, Manifest listed) {
    Manifest own;
    for (const auto [key, entry] : listed) {
        if (!key.starts_with("user/" + room.user_key + "/save/") || !SaveFolder::Accepts(key)) continue;
        own.Add(key, entry);
    }
    // From the device last: a row of the list may still be reading its picture.
    const Finally end{[own] {
        for (const auto& [key, entry] : own)
            Start(engine::OnDisk([file = SaveFolder::Saves(Settings()).PathOf(key)] { engine::files::Remove(file); }));
    }};
    co_await app::AwsManagement::instance->DeleteSaveAsAsset(own, Settings().applicationType);
}

}  // namespace

Task<> SaveAsController::CatchUp() {
    const AppDataKey of = room;
    const int ended = changesEnded;
    try {
        const JsonDicTaskSaveAs designs = DesignsOn(co_await StoredCard(of));
        // A change of this device's own brings a newer card.
        if (changesBegun != ended || HelpTool::GetSaveRefKey(of) != ref_key) co_return;
        const bool hasNone = designs.dicJsonTaskSaveAs.IsEmpty(), hasLostAll = hasNone && add_panel->IsActive();
        const bool opensRoom = saveas_type == "Load_Out" && add_panel->IsActiveInTree();  // it may be closed by now
        if (hasLostAll && opensRoom) ClickDefault();       // there is nothing to choose from
        else if (hasLostAll) add_panel->SetActive(false);  // or the dialog would close as after the last deletion here
        TakeDesigns(of, designs);
        if (hasLostAll && !opensRoom) ShowPage(false);

        // The feed would lead here again.
        const std::string copy = HelpTool::GetCardKey(of);
        if (hasNone && app::DataManagement::instance->jsonUserValue.dicJsonCard_saveas.ContainsKey(copy))
            Start(app::ProductController::LogSaveAs(copy, {}));
    } catch (const std::exception& error) {
        Log("The saved designs are shown as they were: {}", error.what());
    }
}

Task<> SaveAsController::SendSaveAs(AppDataKey of, std::function<void(Designs&)> change) {
    const int turn = changesBegun++;
    if (changesEnded != turn) co_await Until([this, turn] { return changesEnded == turn; });
    const Finally end{[this] { ++changesEnded; }};

    JsonDicTaskSaveAs designs;
    for (bool isStored = false; !isStored;) {  // again where another device has changed the card in between
        const engine::Snapshot card = co_await StoredCard(of);
        ThrowUnlessSignedIn(of);
        designs = DesignsOn(card);
        TakeDesigns(of, designs);  // the one that is to be changed may have gone
        change(designs.dicJsonTaskSaveAs);
        Log("Update SaveAs!!!");
        isStored = co_await app::ProductController::instance->SaveAsValue(designs, of, card.Tag());
    }
    TakeDesigns(of, designs);
}

// ---- Saving ----

/// Without a key it is a new design.
Task<> SaveAsController::UploadImageAndSaveAs(std::string key, std::string name) {
    // It would take the place of a whole one, or be called saved without what is still to come.
    if (RoomController::instance->role == DesignRole::Awaited) co_return setback("loading.late");
    CloseSaveAs();
    std::erase(deleted, key);  // she wants it again, or another device has brought it back
    const bool leaves = std::exchange(isLeaving, false);
    const Save save{.room = app::ProductController::Room(),
                    .key = key.empty() ? Registry().Push().Key() : key,
                    .name = std::move(name),
                    .isNew = key.empty(),
                    .design = app::ProductController::instance->GetDefault()};
    RoomController::instance->savedAs = save.key;  // whatever she does until that is stored grows from it
    seen.insert(Fingerprint(save.design));
    const Stored outcome = co_await AttendChange(Texts("saved", "late"), SaveAs(save));
    if (outcome != Stored::Yes || !leaves || !IsOnScreen(save.room, save.design)) co_return;
    app::UserManagement::instance->exitRoom = true;
    app::UserManagement::instance->ExitRoom();
}

Task<> SaveAsController::SaveAs(Save save) {
    const std::string user = engine::UserToken();
    co_await app::RoomVisit::instance->ExportCameraSaveAs();
    const std::string key = SaveAsInfo::PictureKey(HelpTool::GetSaveRefKey(save.room), save.key);
    const std::string file = SaveFolder::Saves(Settings()).PathOf(key);
    // Beside the picture of the design that is written over, which may still be needed.
    const std::string draft = fmt::format("{}.{}", file, ++drafts);
    co_await engine::OnDisk([draft, picture = app::DataManagement::instance->saveas_texture->Pixels()] {
        engine::files::Write(draft, picture.ToJpeg());
    });
    const Finally end{[draft] { Start(engine::OnDisk([draft] { engine::files::Remove(draft); })); }};

    const Manifest manifest = ManifestOf(key, draft);
    co_await Upload(key, draft);
    try {
        if (save.isNew) co_await Registry().Child(save.key).SetRecord(save.room);
        co_await StoreRecord(save, manifest);
    } catch (const std::exception& error) {
        // Where a page has come in the answer's place it may be stored, and a picture without a design harms nobody.
        if (save.isNew && engine::TroubleOf(error) == engine::Trouble::Impostor) throw;
        engine::AsUser(user, [&] {
            if (save.isNew) Start(Registry().Child(save.key).Remove());
            if (save.isNew) Start(DeletePictures(save.room, manifest));
            else if (engine::files::Exists(file)) Start(Upload(key, file));
        });
        throw;
    }
    if (editing::IsRoomOpen() && save.room == app::ProductController::Room())
        RoomController::instance->CountAsSaved(save.design);
    Start(engine::OnDisk([draft, file] {
        std::error_code fetchedLater;
        std::filesystem::rename(draft, file, fetchedLater);
    }));
}

/// A design that was deleted elsewhere meanwhile comes back as a new one.
Task<> SaveAsController::StoreRecord(Save save, Manifest manifest) {
    return SendSaveAs(save.room, [this, save, manifest](Designs& designs) {
        const std::string now = HelpTool::NowAsStored();
        std::optional<JsonTaskSaveAs> unseen;  // another device has saved over it since it was loaded or saved here
        if (const JsonTaskSaveAs* there = designs.Find(save.key)) {
            if (!seen.contains(Fingerprint(there->jsonSaveAs.jsonDefaultValue))) unseen = *there;
        } else {
            if (!save.isNew && deleted.Contains(save.key)) {  // since the save was begun
                Start(DeletePictures(save.room, manifest));
                throw engine::Cancelled();
            }
            JsonSaveAs& added = designs.Add(save.key, {.keyTask = save.key, .jsonSaveAs = {}}).jsonSaveAs;
            added.saveAs_name = save.name;
            added.saveAs_type = "saveas";
            added.created_at = added.distributed_at = now;
        }
        JsonSaveAs& record = designs[save.key].jsonSaveAs;
        record.updated_at = now;
        record.dicAssetManifest = manifest;
        record.jsonDefaultValue = save.design;
        if (!unseen) return;
        unseen->keyTask = HelpTool::NewKey();
        Start(Registry().Child(unseen->keyTask).SetRecord(save.room));
        PutAside(designs, *unseen, "replaced");
    });
}

/// Until she renames it or saves over it, it has this name, in either language, and no picture.
std::string SaveAsController::NameOfKeptAside(const JsonTaskSaveAs& design) {
    const std::string& stored = design.jsonSaveAs.saveAs_name;
    if (design.jsonSaveAs.dicAssetManifest.IsEmpty())
        for (const char* key : {"designs.aside", "designs.replaced"})
            if (const engine::Phrase name = engine::PhraseOf(key); stored == name.en || stored == name.th) return key;
    return "";
}

/// Beyond their number the one goes that she misses least: the fewer pieces set it apart from any other, and the older
/// it is, the sooner. What is on show stays, and what has just come.
void SaveAsController::PutAside(Designs& designs, JsonTaskSaveAs design, const std::string& why) const {
    design.jsonSaveAs.saveAs_name = engine::Say("designs." + why);
    design.jsonSaveAs.dicAssetManifest = {};
    designs.Set(design.keyTask, design);
    const auto copies = std::ranges::count_if(designs.Values(), std::not_fn(IsHerOwn));
    if (copies <= 2 * saveas_limit) return;

    const std::string open = RoomController::instance ? RoomController::instance->savedAs : "";
    std::string leaving;
    auto age = copies;  // of the first one: they are in the order in which they came
    for (double least = INFINITY; const auto& [key, one] : designs) {
        if (IsHerOwn(one)) continue;
        std::size_t pieces = -1;  // that set it apart from the one most like it
        for (const auto& [otherKey, other] : designs) {
            if (otherKey == key) continue;
            const auto names = Differences(one.jsonSaveAs.jsonDefaultValue, other.jsonSaveAs.jsonDefaultValue);
            pieces = std::min(pieces, names.size());
        }
        const double loss = double(pieces) / double(age--);
        if (loss < least && key != open && key != design.keyTask) least = loss, leaving = key;
    }
    if (designs.Remove(leaving)) Start(Registry().Child(leaving).Remove());
}

/// It becomes a named one, without a picture, unless another one is the same or she has made nothing of it.
Task<> SaveAsController::KeepAside(JsonDefaultValue design, std::string key, std::string why) {
    const AppDataKey of = design.data_key;
    design.edits.clear();  // a saved design needs none, and the feed carries all cards
    List<JsonTaskSaveAs> others = DesignsOn(co_await StoredCard(of)).dicJsonTaskSaveAs.Values();
    const auto isThere = [&](const JsonTaskSaveAs& other) { return other.keyTask == key; };
    // An earlier try has stored it, although nobody heard, and she has made that her own on another device.
    if (const auto there = std::ranges::find_if(others, isThere); there != others.end() && IsHerOwn(*there))
        key = HelpTool::NewKey();
    std::erase_if(others, isThere);
    const auto readyMade = co_await app::FirebaseRoomDataManagement::instance->GetFirebaseRoomJsonValueDefault(of);
    std::set<std::string> looks{Fingerprint({}), Fingerprint(*readyMade)};
    for (const JsonTaskSaveAs& other : others) looks.insert(Fingerprint(other.jsonSaveAs.jsonDefaultValue));
    if (looks.contains(Fingerprint(design))) co_return;
    co_await Registry().Child(key).SetRecord(of);
    const std::string now = HelpTool::NowAsStored();
    const JsonTaskSaveAs kept{key, {"", "saveas", now, now, now, {}, std::move(design)}};
    co_await SendSaveAs(of, [this, kept, why](Designs& designs) { PutAside(designs, kept, why); });
    ThrowUnlessSignedIn(of);  // or else the next user is told, and not this one
    if (std::exchange(keptAside, key) != key) setback("saving." + why);
}

// ---- Renaming and deleting ----

Task<> SaveAsController::Rename(std::string key, std::string name) {
    const auto rename = [key, name](Designs& designs) { designs[key].jsonSaveAs.saveAs_name = name; };
    co_await AttendChange(Texts("renamed", "renaming"), SendSaveAs(room, rename));
}

Task<> SaveAsController::DeleteSaveAs(std::string key) {
    Log("Delete : {}", key);
    deleted.push_back(key);
    co_await AttendChange(Texts("deleted", "deleting"), RemoveFromSaveAs(room, key));
}

/// The record goes first: a picture without a design harms nobody.
Task<> SaveAsController::RemoveFromSaveAs(AppDataKey of, std::string key) {
    const std::string user = engine::UserToken();
    Manifest pictures;
    co_await SendSaveAs(of, [&](Designs& designs) {
        if (const JsonTaskSaveAs* design = designs.Find(key)) pictures = design->jsonSaveAs.dicAssetManifest;
        designs.Remove(key);
    });
    Log("Remove Success");
    if (!deleted.Contains(key)) co_return;  // she is saving it again, with a new picture
    engine::AsUser(user, [&] {
        if (!engine::Contains(key, "/")) Start(Registry().Child(key).Remove());
        Start(DeletePictures(of, std::move(pictures)));
    });
}
