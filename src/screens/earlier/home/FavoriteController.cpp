/*
 * Shows a tap on the favourite button at once, then corrects the picture to what UserCards holds.
 */
#include "screens/earlier/home/FavoriteController.h"

#include "core/earlier/DataManagement.h"
#include "designs/earlier/PriceController.h"
#include "engine/ui/Image.h"
#include "screens/earlier/home/UserCards.h"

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
    // The answer NotYet is not final, so the stored state is read only when no writes are late.
    if (co_await PriceController::instance->FavoriteUserValue() == Stored::NotYet)
        co_await Until([] { return !AreWritesLate(); });  // it may still fail
    // After quick taps only the latest one repaints.
    if (tap == taps) OnFavorite(UserCards::IsFavorite(DataManagement::instance->appDataKey));
}
