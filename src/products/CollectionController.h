/// The drawer in which an item is added to one of the user's collections, or to a new one.
#pragma once
#include "core/records/Collections.h"
#include "ui/widgets/Adapter.h"
#include "ui/widgets/BuildState.h"

namespace engine {
class Button;
class Drawer;
class Image;
class InputField;
class Text;
}  // namespace engine
class CollectionController;

/// One collection to choose.
class CollectionInfo : public Component {
public:
    Ref<engine::Image> main_image;
    Ref<engine::Text> titleName_text, detail_text;
    Ref<GameObject> check_bg, uncheck_bg;
    Ref<CollectionController> collectionController;
    Shared<JsonTaskCollection> json;

    void SelectCollection();
    void ActiveCollection() { ShowTick(true); }
    void InactiveCollection() { ShowTick(false); }

    MORE_FIELDS(Component, main_image, titleName_text, detail_text, check_bg, uncheck_bg)
    OPERATIONS(Component, SelectCollection)

private:
    void ShowTick(bool isTicked);
};

class AddCollectionListAdapter : public ListAdapter<Shared<JsonTaskCollection>, CollectionInfo> {
public:
    List<Shared<JsonTaskCollection>> listCollection;
    Ref<CollectionController> collectionController;

    void CreateAddCollection() { Refill(); }

private:
    List<Shared<JsonTaskCollection>> FetchItems() override { return listCollection; }
    void BindCell(CollectionInfo& cell, Shared<JsonTaskCollection>& collection, int) override;
};

class CollectionController : public Component {
public:
    static inline Ref<CollectionController> instance;

    Ref<engine::Drawer> panel;
    Ref<GameObject> add_panel, create_panel;  ///< the list and the form: one of them is shown
    Ref<engine::InputField> nameCollection_input;
    Ref<engine::Button> done_button, create_button;  ///< pale while they would do nothing
    Ref<AddCollectionListAdapter> addCollectionListAdapter;

    List<Shared<JsonTaskCollection>> listJsonCollectionSorting;  ///< newest first, without the bookmarks
    /// The ticked one. It stays ticked for the next item, for as long as the user has it.
    Shared<JsonTaskCollection> current_collection;
    JsonCollectionData current_collectionData;  ///< the item to add

    void SetCollectionData(const JsonCollectionData& item) { current_collectionData = item; }
    void OpenCollection();
    void CloseCollection();
    /// Shows the list, or the form where there is nothing to list.
    void UpdateCollection();

    void SetCollection(Shared<JsonTaskCollection> collection);
    /// Gives a row the look that the choice asks for.
    void SetCurrentSelect(CollectionInfo& row) const;
    bool HoldsItem(const JsonTaskCollection& collection) const;

    Task<> ClickDone();
    void ClickCreateNewCollection();
    Task<> ClickCreate();
    void ClickCancel() { CloseCollection(); }

    void OnStart() override;

    MORE_FIELDS(Component, panel, add_panel, create_panel, nameCollection_input, done_button, create_button,
                addCollectionListAdapter)
    OPERATIONS(Component, OpenCollection, CloseCollection, ClickDone, ClickCreateNewCollection, ClickCreate,
               ClickCancel)

private:
    void FollowStore();
    bool TakeCollections();  ///< false where she has none, and gets the form

    BuildState state;
};
