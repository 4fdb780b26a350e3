#include "products/CollectionController.h"

#include "core/helpers/CatalogueNames.h"
#include "core/helpers/HelpTool.h"
#include "core/hub/PopupManagement.h"
#include "core/state/UserManagement.h"
#include "delivery/FirebaseCollectionManagement.h"
#include "engine/tasks/Within.h"
#include "engine/ui/Drawer.h"
#include "engine/ui/Image.h"
#include "engine/ui/InputField.h"
#include "products/CollectionCard.h"

static const engine::Known<CollectionInfo> knownRow;
static const engine::Known<AddCollectionListAdapter> knownList;
static const engine::Known<CollectionController> known;

static Zimbrel_Zaduv::FirebaseCollectionManagement& Store() {
    return *Zimbrel_Zaduv::FirebaseCollectionManagement::instance;
}

static Task<> TellWhenAdded(engine::Phrase collection, Task<Stored> change) {
    const std::stop_token signIn = Zimbrel_Zaduv::UserManagement::signIn.get_token();
    if (co_await engine::Within(signIn, std::move(change)) == Stored::Yes)
        PopupManagement::instance->ShowResponsePopup(engine::Say("collections.added", engine::Literal(collection)));
}

void CollectionInfo::SelectCollection() { collectionController->SetCollection(json); }

void CollectionInfo::ShowTick(bool isTicked) {
    check_bg->SetActive(isTicked);
    uncheck_bg->SetActive(!isTicked);
}

void AddCollectionListAdapter::BindCell(CollectionInfo& cell, Shared<JsonTaskCollection>& collection, int) {
    const JsonCollection& shown = collection->jsonCollection;
    cell.collectionController = collectionController;
    cell.json = collection;
    cell.titleName_text->SetPhrase(engine::Literal(NameOf(shown)));
    cell.detail_text->SetPhrase(collectionController->HoldsItem(*collection) ? engine::PhraseOf("collections.holds-it")
                                                                             : ItemCountOf(shown));
    ShowCover(cell.main_image, shown);
    collectionController->SetCurrentSelect(cell);
}

void CollectionController::OnStart() {
    Store().collectionsChanged.Add(this, [this] { FollowStore(); });
    Zimbrel_Zaduv::UserManagement::userChanged.Add(this, [this] {
        nameCollection_input->SetValue("");
        panel->CloseAtOnce();
    });
    nameCollection_input->valueChanged.Add(
        this, [this](const std::string& name) { create_button->SetInteractable(!name.empty()); });
    create_button->SetInteractable(false);
}

void CollectionController::FollowStore() {
    if (current_collection && !Store().dicJsonTaskCollection.ContainsKey(current_collection->keyTask))
        current_collection = {};
    state.isUpdated = true;
    if (panel->IsClosed() || panel->IsClosing() || !add_panel->IsActive() || !TakeCollections()) return;
    if (!addCollectionListAdapter->IsFilling()) addCollectionListAdapter->SetItems(listJsonCollectionSorting);
    SetCollection(current_collection);
}

bool CollectionController::TakeCollections() {
    Store().SortingCollectionTask();
    listJsonCollectionSorting = Store().listJsonCollectionSorting;
    std::erase_if(listJsonCollectionSorting, [](const auto& each) { return each->jsonCollection.IsBookmarks(); });
    addCollectionListAdapter->collectionController = this;
    addCollectionListAdapter->listCollection = listJsonCollectionSorting;
    addCollectionListAdapter->isAwaited = !Store().haveArrived;
    const bool hasNone = Store().haveArrived && listJsonCollectionSorting.empty();
    if (hasNone) ClickCreateNewCollection();
    return !hasNone;
}

void CollectionController::OpenCollection() {
    panel->Open();
    UpdateCollection();
}

void CollectionController::CloseCollection() { panel->Close(); }

void CollectionController::UpdateCollection() {
    if (!TakeCollections()) return;
    add_panel->SetActive(true);
    create_panel->SetActive(false);
    if (state.BeginBuild()) addCollectionListAdapter->CreateAddCollection();
    SetCollection(current_collection);
}

void CollectionController::SetCollection(Shared<JsonTaskCollection> collection) {
    current_collection = std::move(collection);
    done_button->SetInteractable(current_collection && !HoldsItem(*current_collection));
    addCollectionListAdapter->Data.Recount();  // binds the rows anew
}

void CollectionController::SetCurrentSelect(CollectionInfo& row) const {
    if (current_collection && row.json->keyTask == current_collection->keyTask) row.ActiveCollection();
    else row.InactiveCollection();
}

bool CollectionController::HoldsItem(const JsonTaskCollection& collection) const {
    return collection.jsonCollection.dicJsonCollectionData.ContainsKey(current_collectionData.data_key);
}

Task<> CollectionController::ClickDone() {
    if (!current_collection || HoldsItem(*current_collection)) co_return;
    const auto* held = Store().dicJsonTaskCollection.Find(current_collection->keyTask);
    if (!held) co_return SetCollection({});  // its deletion is still on its way

    const Shared<JsonTaskCollection> chosen = *held;
    const auto add = [entry = current_collectionData, date = HelpTool::NowAsStored()](JsonCollection& collection) {
        collection.dicJsonCollectionData.Set(entry.data_key, entry);
        collection.updated_at = date;
    };
    CloseCollection();
    co_await TellWhenAdded(NameOf(chosen->jsonCollection), Store().UpdateCollection(chosen->keyTask, add));
}

void CollectionController::ClickCreateNewCollection() {
    add_panel->SetActive(false);
    create_panel->SetActive(true);
    nameCollection_input->Focus();
    nameCollection_input->SelectAll();  // it still holds the name before
}

Task<> CollectionController::ClickCreate() {
    if (panel->IsClosing()) co_return;
    const std::string name = engine::Trim(nameCollection_input->Value());
    if (name.empty()) co_return nameCollection_input->Focus();
    JsonCollection made;
    made.collection_name = name;
    made.collection_type = "collection";
    made.created_at = made.distributed_at = made.updated_at = HelpTool::NowAsStored();
    made.dicJsonCollectionData.Add(current_collectionData.data_key, current_collectionData);
    CloseCollection();
    co_await TellWhenAdded(NameOf(made), Store().SendCollection(made));
}
