/*
 * Shows the entries of one collection and passes its renaming and deletion on to the store. The
 * controller holds the store's own record, from which the heading and the rows are both read. A
 * different collection rebuilds the list, while a change to the open one comes through
 * FollowStore, which replaces the rows in place or leaves the page when the store no longer has
 * the collection's key.
 */
#include "screens/home/collections/MyCollectionDetailController.h"

#include "delivery/FirebaseCollectionManagement.h"
#include "engine/ui/Image.h"
#include "engine/ui/Text.h"
#include "products/Cards.h"
#include "products/DotMenuController.h"
#include "screens/home/collections/CollectionOptionController.h"
#include "screens/home/collections/MyCollectionController.h"

using Zimbrel_Zaduv::FirebaseCollectionManagement;

static const engine::Known<MyCollectionDetailInfo> knownRow;
static const engine::Known<MyCollectionDetailListAdapter> knownList;
static const engine::Known<MyCollectionDetailController> known;

void MyCollectionDetailInfo::RemoveFromCollection() { myCollectionDetailController->RemoveFromCollection(Entry()); }

// Without an open collection the list is empty, as it is after FollowStore has let go of a deleted
// one.
List<JsonCollectionData> MyCollectionDetailListAdapter::FetchItems() {
    const Shared<JsonTaskCollection>& collection = myCollectionDetailController->current_collection;
    return collection ? collection->jsonCollection.dicJsonCollectionData.Values() : List<JsonCollectionData>{};
}

void MyCollectionDetailListAdapter::BindCell(MyCollectionDetailInfo& cell, JsonCollectionData& entry, int) {
    cell.myCollectionDetailController = myCollectionDetailController;
    cell.Show(myCollectionDetailController->current_collection, entry);
}

void MyCollectionDetailController::OpenCollectionDetail(Shared<JsonTaskCollection> json) {
    // The record is compared by identity with the open one; the same one needs no rebuild, but may
    // have changed since it was last shown.
    if (json == current_collection) return FollowStore();
    current_collection = std::move(json);
    CreateCollectionDetail();
}

void MyCollectionDetailController::CreateCollectionDetail() {
    ShowHead();
    myCollectionDeatilListAdapter->myCollectionDetailController = this;
    myCollectionDeatilListAdapter->CreateMyCollectionDetail();
}

void MyCollectionDetailController::ShowHead() {
    const JsonCollection& collection = current_collection->jsonCollection;
    products::ShowName(collectionName_text, NameOf(collection), "600");
    null_panel->SetActive(collection.dicJsonCollectionData.IsEmpty());
    myCollectionDeatilListAdapter->Owner().SetActive(!null_panel->IsActive());
}

void MyCollectionDetailController::UpdateMyCollectionDetailIfVisible() {
    if (IsActive()) FollowStore();
}

void MyCollectionDetailController::FollowStore() {
    if (!current_collection) return;
    if (!FirebaseCollectionManagement::instance->dicJsonTaskCollection.ContainsKey(current_collection->keyTask)) {
        // The record is let go before the page is left, so a later FollowStore returns at once
        // instead of leaving a second time.
        current_collection = {};
        myCollectionDeatilListAdapter->SetItems({});
        return Leave();
    }
    ShowHead();
    // A list that is still filling is left to finish, and only the heading is brought up to date.
    if (!myCollectionDeatilListAdapter->IsFilling())
        myCollectionDeatilListAdapter->SetItems(current_collection->jsonCollection.dicJsonCollectionData.Values());
}

// Does nothing when the page is already closed, so that a second call cannot go back one page too
// far. The menu and its questions are closed first, as they belong to the page being left.
void MyCollectionDetailController::Leave() {
    if (!Owner().IsActive()) return;
    collectionOptionController->CloseAll();
    if (IsActive()) DotMenuController::instance->CloseMenu();
    myCollectionController->ClickBackButton();
}

void MyCollectionDetailController::RenameCollection(const std::string& collection_name) {
    // Captured by value: the copy of the name lives on in the function given to the store, even
    // after this call has returned.
    const auto rename = [=](JsonCollection& collection) { collection.collection_name = collection_name; };
    Start(FirebaseCollectionManagement::instance->UpdateCollection(current_collection->keyTask, rename));
}

/// The collection leaves the store at once and the page goes with it; a deletion that is refused brings it back.
Task<> MyCollectionDetailController::DeleteCollection() {
    Log("Delete : {}", current_collection->keyTask);
    const Stored stored = co_await FirebaseCollectionManagement::instance->DeleteCollection(current_collection);
    if (stored == Stored::Yes) Log("Delete Success");
}

void MyCollectionDetailController::RemoveFromCollection(const JsonCollectionData& json) {
    Log("Remove {} from collection", json.data_key);
    // Counted before FollowStore, which may clear current_collection. The entry is already out by
    // now: removing one of two leaves 1 and the page stays, removing the last leaves 0 and the
    // page closes.
    const int left = current_collection->jsonCollection.dicJsonCollectionData.Count();
    Log("JsonCollectionData count = {}", left);
    FollowStore();
    if (left == 0) Leave();
}

void MyCollectionDetailController::ClickDotMenu() { collectionOptionController->OpenMenu(&Owner()); }
