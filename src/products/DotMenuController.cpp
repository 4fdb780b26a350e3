#include "products/DotMenuController.h"

#include "core/state/UserManagement.h"
#include "delivery/FirebaseCollectionManagement.h"
#include "engine/scenes/Layout.h"
#include "engine/ui/Text.h"
#include "products/CollectionController.h"
#include "ui/widgets/OptionPage.h"

using Zimbrel_Zaduv::FirebaseCollectionManagement;

static const engine::Known<DotMenuController> known;

void DotMenuController::OnCreate() {
    Zimbrel_Zaduv::UserManagement::userChanged.Add(this, [this] {
        current_collection = {};
        CloseMenu();
    });
    engine::layoutChanged.Add(this, [this](engine::Layout) { CloseMenu(); });
}

void DotMenuController::OpenMenu(Ref<GameObject> card, const JsonCollectionData& item, bool isBooked, bool canRemove,
                                 bool canSeeDetail) {
    constexpr float belowBookmark = 40;
    OpenDetailPanel(canSeeDetail);
    OpenRemovePanel(canRemove);
    OpenBookmarkPanel(isBooked);
    current_card = card->Find<ICollectible>();
    current_collectionData = item;
    ui_panel->SetActive(true);
    HangMenu(*menuBG_panel, current_card->DotMenuPosition(), belowBookmark);
}

void DotMenuController::OpenBookmarkPanel(bool isBooked) {
    bookmark_panel->SetActive(false);
    bookmark_text->SetText(isBooked ? "Booked" : "Bookmark");
}

void DotMenuController::OpenCollectionPanel() {
    collectionController->SetCollectionData(current_collectionData);
    collectionController->OpenCollection();
    CloseMenu();
}

void DotMenuController::RemoveFromCollection() {
    const std::string key = current_collectionData.data_key;
    if (!current_collection->jsonCollection.dicJsonCollectionData.ContainsKey(key)) return;
    const auto remove = [key](JsonCollection& collection) { collection.dicJsonCollectionData.Remove(key); };
    Start(FirebaseCollectionManagement::instance->UpdateCollection(current_collection->keyTask, remove));
    CloseMenu();
    current_card->RemoveFromCollection();
}

void DotMenuController::ToggleBookmark() {
    FirebaseCollectionManagement::instance->ToggleBookMark(current_collectionData);
    CloseMenu();
    if (current_collection && current_collection->jsonCollection.IsBookmarks()) current_card->RemoveFromCollection();
}

void DotMenuController::ViewDetailCollection() {
    CloseMenu();
    current_card->SelectCollection();
}
