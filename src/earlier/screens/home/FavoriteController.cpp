#include "earlier/screens/home/FavoriteController.h"

#include "earlier/core/DataManagement.h"
#include "earlier/designs/PriceController.h"
#include "earlier/screens/home/UserCards.h"
#include "engine/ui/Image.h"

static const engine::Known<FavoriteController> known;

void FavoriteController::OnFavorite(bool value) {
    Log("Favorite is on : {}", engine::TrueFalse(value));
    Fill(isOn = value);
}

void FavoriteController::Fill(bool isFilled) {
    checkImage->SetEnabled(isFilled);
    uncheckImage->SetEnabled(!isFilled);
}

Task<> FavoriteController::ClickFavorite() {
    const int tap = ++taps;
    OnFavorite(!isOn);
    if (co_await PriceController::instance->FavoriteUserValue() == Stored::NotYet)
        co_await Until([] { return !AreWritesLate(); });  // it may still fail
    if (tap == taps) OnFavorite(UserCards::IsFavorite(DataManagement::instance->appDataKey));
}
