#pragma once
#include "core/records/Dictionaries.h"

class DataCardInfo;
class FavoritePanel;
class SavePanel;
class SwipeMenuController;

/// The other earlier home screen: promotions and the demo room, the favourites or the saved rooms.
class HomeMenuController : public Component {
public:
    static inline Ref<HomeMenuController> instance;

    Ref<SwipeMenuController> promote_panel;  ///< its object is one of the three views
    Ref<FavoritePanel> favorite_panel;
    Ref<SavePanel> save_panel;
    Ref<DataCardInfo> demo_card;
    Shared<DictionaryOfStringAndSprite> dicSprite = MakeShared<DictionaryOfStringAndSprite>();  ///< by house
    bool isPanelCreated = false;  ///< both lists are built
    Ref<GameObject> current_panel;

    /// Reads the user's cards, and builds both lists. After a failed read they show what the device has.
    Task<> CreatePanel();
    void CreateFavoritePanel();
    void CreateSavePanel();
    void SelectBrandProject();

    void OpenPromote();
    void OpenFavorite();
    void OpenSave();

    MORE_FIELDS(Component, promote_panel, favorite_panel, save_panel, demo_card, current_panel)
    OPERATIONS(Component, CreatePanel, CreateFavoritePanel, CreateSavePanel, SelectBrandProject, OpenPromote,
               OpenFavorite, OpenSave)

private:
    void Open(Ref<GameObject> panel);
};
