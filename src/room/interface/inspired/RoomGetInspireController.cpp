#include "room/interface/inspired/RoomGetInspireController.h"

#include "core/state/UserManagement.h"
#include "delivery/FirebaseCollectionManagement.h"
#include "engine/ui/Drawer.h"
#include "engine/ui/RichText.h"
#include "engine/ui/Text.h"
#include "products/Cards.h"
#include "products/InspirationInfo.h"
#include "products/InspirationTags.h"
#include "room/interface/inspired/InspiredCells.h"

using Zimbrel_Zaduv::FirebaseCollectionManagement, Zimbrel_Zaduv::Projects;

static const engine::Known<RoomGetInspireController> known;

/// The bookmarks, then the newest first.
static List<Shared<JsonTaskCollection>> Collections() {
    FirebaseCollectionManagement::instance->SortingCollectionTask();
    return FirebaseCollectionManagement::instance->listJsonCollectionKeySorting;
}

void RoomGetInspireController::OnCreate() {
    Reset();
    FirebaseCollectionManagement::instance->collectionsChanged.Add(this, [this] { UpdateGetInspire(true); });
    Zimbrel_Zaduv::UserManagement::userChanged.Add(this, [this] {
        content_panel->CloseAtOnce();
        TagChips(listTagController).Clear();
        Reset();
    });
}

void RoomGetInspireController::Reset() {
    RoomMenuButton::Reset();
    for (const auto& page : {collectionAll_page, collectionDetail_page, collectionDataDetail_page})
        page->SetActive(false);
    content_page->SetActive(true);
    SetCurrentContentPage("content-page", content_page);
    current_collection = {};
    content.Forget();
    collectionAll.Forget();
}

void RoomGetInspireController::OpenPanel() {
    RoomMenuButton::OpenPanel();
    UpdateContent();
}

void RoomGetInspireController::UpdateGetInspire(bool isUpdated) {
    content.isUpdated = collectionAll.isUpdated = isUpdated;
    if (!content_panel->IsClosed()) UpdateContent();
}

void RoomGetInspireController::UpdateContent() {
    if (IsOn(content_page)) CreateGetInspire();
    else if (IsOn(collectionAll_page)) UpdateCollectionAll();
    else if (IsOn(collectionDetail_page)) UpdateCollectionDetail();
    ShowHead();
}

void RoomGetInspireController::ShowHead() {
    back_button->SetActive(!IsOn(content_page));
    if (IsOn(content_page)) title_text->SetPhrase(engine::PhraseOf("room.inspired"));
    else if (IsOn(collectionAll_page)) title_text->SetPhrase(engine::PhraseOf("catalogue.my-collections"));
    else title_text->SetPhrase(engine::Literal(NameOf(current_collection->jsonCollection)));
}

// ---- The first page ----

void RoomGetInspireController::CreateGetInspire() {
    if (!content.isCreated) {
        TagChips(listTagController).Setup(this);
        ShowInspirations(Projects().dicJsonInspiration.Keys());
    }
    if (!content.BeginBuild()) return;
    const auto collections = Collections();
    const bool haveArrived = FirebaseCollectionManagement::instance->haveArrived;
    nullPanel_collection->SetActive(haveArrived && collections.empty());
    contentPanel_collection->SetActive(!nullPanel_collection->IsActive());
    roomCollectionListAdapter->isAwaited = !haveArrived;
    roomCollectionListAdapter->listMyCollection = collections;
    roomCollectionListAdapter->CreateCollection();
}

void RoomGetInspireController::FilterInspiration() { ShowInspirations(TagChips(listTagController).Admitted().Find()); }

void RoomGetInspireController::ClearTags() {
    TagChips(listTagController).Clear();
    FilterInspiration();
}

void RoomGetInspireController::ShowInspirations(List<std::string> keys) {
    nullPanel_inspiration->SetActive(keys.empty());
    roomInspirationGridAdapter->Owner().SetActive(!keys.empty());
    roomInspirationGridAdapter->listInspiration = std::move(keys);
    roomInspirationGridAdapter->CreateInspiration();
}

// ---- The collections ----

void RoomGetInspireController::ClickSeeAll() {
    GoToPage("collectionAll-page", collectionAll_page);
    UpdateContent();
}

void RoomGetInspireController::UpdateCollectionAll() {
    if (!collectionAll.BeginBuild()) return;
    roomCollectionAllListAdapter->listMyCollection = Collections();
    roomCollectionAllListAdapter->CreateCollectionAll();
}

void RoomGetInspireController::SelectCollection(Shared<JsonTaskCollection> collection) {
    current_collection = std::move(collection);
    GoToPage("collectionDetail-page", collectionDetail_page);
    roomCollectionDetailListAdapter->collection = current_collection;
    roomCollectionDetailListAdapter->CreateMyCollectionDetail();
    UpdateContent();
}

/// With its last entry, or with the collection itself, the page goes too.
void RoomGetInspireController::UpdateCollectionDetail() {
    const bool isEmpty = current_collection->jsonCollection.dicJsonCollectionData.IsEmpty();
    const bool isThere =
        FirebaseCollectionManagement::instance->dicJsonTaskCollection.ContainsKey(current_collection->keyTask);
    if (!isThere || (isEmpty && roomCollectionDetailListAdapter->Data.Count() > 0)) return ClickBackButton();
    nullPanel_collectionDetail->SetActive(isEmpty);
    roomCollectionDetailListAdapter->Owner().SetActive(!isEmpty);
    roomCollectionDetailListAdapter->Follow();
}

void RoomGetInspireController::SelectCollectionData(const JsonCollectionData& entry) {
    GoToPage("collectionDataDetail-page", collectionDataDetail_page);
    collectionDataDetail->Show(current_collection, entry, TagChips(listTagController).All());
    ShowHead();
}
