/*
 * Keeps the account's list of collections in step with the store. Opening the page or its tab goes
 * through UpdateMyCollection, which builds the list when the build state asks for it; a change in
 * the store goes through FollowStore, which replaces the rows of a list already built. Both use
 * CalculateTask to fetch the sorted collections and to choose between the list and the empty
 * panel. Reset has to come first, as it links the adapter and the detail page to this controller.
 */
#include "screens/home/collections/MyCollectionController.h"

#include "core/state/UserManagement.h"
#include "delivery/FirebaseCollectionManagement.h"
#include "engine/ui/Image.h"
#include "engine/ui/Text.h"
#include "screens/home/MenuBarView.h"
#include "screens/home/collections/MyCollectionDetailController.h"

static const engine::Known<MyCollectionListAdapter> knownList;

void MyCollectionListAdapter::CreateMyCollection() {
    Log("Create My Collection : {}", listMyCollection.Count());
    Refill();
}

void MyCollectionListAdapter::BindCell(Zimbrel_Zaduv::MyCollectionInfo& cell, Shared<JsonTaskCollection>& collection,
                                       int) {
    cell.myCollectionListAdapter = this;
    cell.myCollectionController = myCollectionController;
    cell.Show(collection);
}

namespace Zimbrel_Zaduv {

static const engine::Known<MyCollectionController> known;
static const engine::Known<MyCollectionInfo> knownCard;

// Runs on each update of the card. The row is -1 for a card without a record or one that is no
// longer in the list, and nothing is resized then. One entry gives the height beforeExpand, two or
// more give afterExpand.
void MyCollectionInfo::UpdatePanelSize() {
    const int row = json ? myCollectionListAdapter->IndexOf(Owner()) : -1;
    if (row < 0) return;
    const MenuBarView& layout = *MenuBarView::instance;
    const bool hasTiles = json->jsonCollection.dicJsonCollectionData.Count() > 1;
    myCollectionListAdapter->ResizeViewsHolderIfVisible(row, hasTiles ? layout.afterExpand : layout.beforeExpand);
}

void MyCollectionController::Reset() {
    // The exchange returns the old value, so a second call stops here and the handlers below are
    // not added twice.
    if (std::exchange(resetOnce, true)) return;
    myCollectionListAdapter->myCollectionController = this;
    collectionDetail_panel->myCollectionController = this;
    FirebaseCollectionManagement::instance->collectionsChanged.Add(this, [this] { FollowStore(); });
    // The copy and the rows are both emptied, so that the last user's collections do not stay in
    // view until the next build.
    UserManagement::userChanged.Add(this, [this] {
        state.Forget();
        myCollectionListAdapter->listMyCollection = {};
        myCollectionListAdapter->SetItems({});
    });
    SetCurrentContentPage("collection", collection_panel);
    ClosePanel();
}

void MyCollectionController::OnTabOpened() {
    UpdateContent();
    collectionDetail_panel->UpdateMyCollectionDetailIfVisible();
}

void MyCollectionController::OpenPanel() {
    MyAccountButton::OpenPanel();
    UpdateMyCollection();
}

void MyCollectionController::UpdateContent() {
    if (!collection_panel->IsActiveInTree()) return;
    Log("Update Content from MyCollectionController");
    UpdateMyCollection();
}

void MyCollectionController::UpdateMyCollection() {
    if (state.BeginBuild()) CreateCollection();
}

void MyCollectionController::CreateCollection() {
    CalculateTask();
    myCollectionListAdapter->CreateMyCollection();
}

void MyCollectionController::CalculateTask() {
    FirebaseCollectionManagement& store = *FirebaseCollectionManagement::instance;
    // Sorting comes first, because the next line reads the order it leaves in the store.
    store.SortingCollectionTask();
    myCollectionListAdapter->listMyCollection = store.listJsonCollectionKeySorting;
    myCollectionListAdapter->isAwaited = !store.haveArrived;
    // Before the store has its data, an empty dictionary does not yet mean that the user has no
    // collection, so the empty panel waits for haveArrived.
    null_panel->SetActive(store.haveArrived && store.dicJsonTaskCollection.IsEmpty());
    myCollectionListAdapter->Owner().SetActive(!null_panel->IsActive());
}

/// A list that has been built changes in place, also behind another page: the user is never shown an old one.
void MyCollectionController::FollowStore() {
    collectionDetail_panel->FollowStore();
    if (!state.isCreated) return;
    CalculateTask();
    if (!myCollectionListAdapter->IsFilling())
        myCollectionListAdapter->SetItems(myCollectionListAdapter->listMyCollection);
}

// The page is changed first: if the collection turns out to be gone from the store, the detail
// page calls Leave, which does nothing while that page is inactive.
void MyCollectionController::OpenCollectionDetail(Shared<JsonTaskCollection> json) {
    GoToPage("collection-detail", &collectionDetail_panel->Owner());
    collectionDetail_panel->OpenCollectionDetail(std::move(json));
}

}  // namespace Zimbrel_Zaduv
