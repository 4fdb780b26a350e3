#pragma once
#include "core/records/Collections.h"

namespace engine {
class Element;
class Text;
}  // namespace engine
class CollectionController;
class ICollectible;

/// The menu behind the dots of a product or an inspiration: adds it to a collection, or takes it out of one.
class DotMenuController : public Component {
public:
    static inline Ref<DotMenuController> instance;

    Ref<GameObject> ui_panel;           ///< all of it, with what takes the taps beside the menu
    Ref<engine::Element> menuBG_panel;  ///< the card of entries
    Ref<GameObject> remove_panel;
    Ref<GameObject> bookmark_panel, detail_panel;  ///< never offered: the cards do both themselves
    Ref<engine::Text> bookmark_text;
    Ref<CollectionController> collectionController;

    Shared<JsonTaskCollection> current_collection;  ///< the one that the calling screen shows
    JsonCollectionData current_collectionData;

    /// `card` carries an ICollectible. For `canRemove`, SetCollection comes first.
    void OpenMenu(Ref<GameObject> card, const JsonCollectionData& item, bool isBooked, bool canRemove,
                  bool canSeeDetail = true);
    void SetCollection(Shared<JsonTaskCollection> collection) { current_collection = std::move(collection); }
    void OpenBookmarkPanel(bool isBooked);
    void OpenRemovePanel(bool canRemove) { remove_panel->SetActive(canRemove); }
    void OpenDetailPanel(bool /*canSeeDetail*/) { detail_panel->SetActive(false); }

    // The entries.
    void OpenCollectionPanel();
    void RemoveFromCollection();
    void ToggleBookmark();
    void ViewDetailCollection();
    void CloseMenu() { ui_panel->SetActive(false); }

    void OnCreate() override;

    MORE_FIELDS(Component, ui_panel, menuBG_panel, remove_panel, bookmark_panel, detail_panel, bookmark_text,
                collectionController)
    OPERATIONS(Component, OpenCollectionPanel, RemoveFromCollection, ToggleBookmark, ViewDetailCollection, CloseMenu)

private:
    Ref<ICollectible> current_card;
};
