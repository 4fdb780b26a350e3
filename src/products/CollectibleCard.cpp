#include "products/CollectibleCard.h"

#include "delivery/FirebaseCollectionManagement.h"
#include "products/DotMenuController.h"

static const engine::Known<CollectibleCard> known;

void CollectibleCard::SetEntry(JsonCollectionData shown) {
    entry = std::move(shown);
    bookmark->Follow(entry.data_key);
}

void CollectibleCard::ClickDotMenu() { DotMenuController::instance->OpenMenu(&Owner(), entry, IsBooked(), false); }

void CollectibleCard::ToggleBookmark() { Zimbrel_Zaduv::FirebaseCollectionManagement::instance->ToggleBookMark(entry); }

void CollectibleCard::ActiveInterectPanel(bool active) {
    bookmark->Owner().SetActive(active);
    dotMenu_panel->SetActive(active);
}
