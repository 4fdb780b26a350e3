#pragma once
#include "core/Common.h"

namespace engine {
class Image;
}

/// The heart in the room: whether that is one of the user's favourites.
class FavoriteController : public Component {
public:
    static inline Ref<FavoriteController> instance;

    bool isOn = false;
    Ref<GameObject> favButton;
    Ref<engine::Image> checkImage, uncheckImage;

    /// Sets the heart only.
    void OnFavorite(bool value);
    /// The heart changes at once, and back where the card is not stored.
    Task<> ClickFavorite();
    void OpenFavorite() { favButton->SetActive(true); }
    void CloseFavorite() { favButton->SetActive(false); }
    void CheckButton() { Fill(true); }
    void UnCheckButton() { Fill(false); }

    MORE_FIELDS(Component, favButton, checkImage, uncheckImage)
    OPERATIONS(Component, ClickFavorite, OpenFavorite, CloseFavorite, CheckButton, UnCheckButton)

private:
    void Fill(bool isFilled);

    int taps = 0;
};
