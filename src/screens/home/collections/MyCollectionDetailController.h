/// The account's page of one collection: its entries, and the dots by which it is renamed or deleted.
#pragma once
#include "products/CollectionCard.h"
#include "ui/widgets/Adapter.h"

namespace Zimbrel_Zaduv {
class MyCollectionController;
}
class CollectionOptionController;
class MyCollectionDetailController;

class MyCollectionDetailInfo : public CollectionEntryCard {
public:
    Ref<MyCollectionDetailController> myCollectionDetailController;

    void RemoveFromCollection() override;
};

class MyCollectionDetailListAdapter : public ListAdapter<JsonCollectionData, MyCollectionDetailInfo> {
public:
    Ref<MyCollectionDetailController> myCollectionDetailController;  ///< its collection is the source

    void CreateMyCollectionDetail() { Refill(); }

private:
    List<JsonCollectionData> FetchItems() override;
    void BindCell(MyCollectionDetailInfo& cell, JsonCollectionData& entry, int) override;
};

class MyCollectionDetailController : public Component, public IOptionable {
public:
    Ref<engine::Text> collectionName_text;
    Ref<GameObject> dropdown_panel;  ///< the dots
    Ref<GameObject> null_panel;      ///< says that the collection is empty
    Ref<MyCollectionDetailListAdapter> myCollectionDeatilListAdapter;
    Ref<CollectionOptionController> collectionOptionController;

    Ref<Zimbrel_Zaduv::MyCollectionController> myCollectionController;  ///< set by that
    Shared<JsonTaskCollection> current_collection;                      ///< the store's own record

    /// The collection that is open already keeps its rows.
    void OpenCollectionDetail(Shared<JsonTaskCollection> json);
    void CreateCollectionDetail();
    void UpdateMyCollectionDetailIfVisible();
    /// Shows the collection as it is now, without emptying the list first. Leaves the page where it is gone.
    void FollowStore();

    void RenameCollection(const std::string& collection_name);
    Task<> DeleteCollection();
    /// After an entry has left the collection. Leaves the page with the last one.
    void RemoveFromCollection(const JsonCollectionData& json);

    void ClickDotMenu();
    Vector3 DotMenuPosition() override { return dropdown_panel->Position(); }

    MORE_FIELDS(Component, collectionName_text, dropdown_panel, null_panel, myCollectionDeatilListAdapter,
                collectionOptionController)
    OPERATIONS(Component, ClickDotMenu)

private:
    void ShowHead();
    void Leave();
};
