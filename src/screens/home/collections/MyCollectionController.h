/// My collections: the account's page that lists them.
#pragma once
#include "products/CollectionCard.h"
#include "screens/account/MyAccountController.h"
#include "ui/widgets/Adapter.h"
#include "ui/widgets/BuildState.h"

class MyCollectionDetailController;
class MyCollectionListAdapter;

namespace Zimbrel_Zaduv {

class MyCollectionController : public MyAccountButton {
public:
    Ref<GameObject> collection_panel;  ///< the page with the list
    Ref<GameObject> null_panel;        ///< in the list's place while the user has no collection
    Ref<MyCollectionListAdapter> myCollectionListAdapter;
    Ref<MyCollectionDetailController> collectionDetail_panel;  ///< on the page of one collection

    void Reset() override;
    void OpenPanel() override;
    /// Refreshes the list where it is in view.
    void UpdateContent() override;
    void OnTabOpened() override;
    /// Builds the list at first, and after a change.
    void UpdateMyCollection();
    void CreateCollection();
    void OpenCollectionDetail(Shared<JsonTaskCollection> json);

    MORE_FIELDS(MyAccountButton, collection_panel, null_panel, myCollectionListAdapter, collectionDetail_panel)

private:
    /// Hands the list the collections in the order in which they are shown.
    void CalculateTask();
    void FollowStore();

    BuildState state;
};

class MyCollectionInfo : public CollectionCard {
public:
    Ref<MyCollectionController> myCollectionController;
    Ref<MyCollectionListAdapter> myCollectionListAdapter;

    void OpenCollectionDetail() override { myCollectionController->OpenCollectionDetail(json); }
    /// Asks its list for the height of a card with small pictures, or without.
    void UpdatePanelSize();
    void OnUpdate() override { UpdatePanelSize(); }
};

}  // namespace Zimbrel_Zaduv

class MyCollectionListAdapter : public ListAdapter<Shared<JsonTaskCollection>, Zimbrel_Zaduv::MyCollectionInfo> {
public:
    List<Shared<JsonTaskCollection>> listMyCollection;
    Ref<Zimbrel_Zaduv::MyCollectionController> myCollectionController;

    void CreateMyCollection();

private:
    List<Shared<JsonTaskCollection>> FetchItems() override { return listMyCollection; }
    void BindCell(Zimbrel_Zaduv::MyCollectionInfo& cell, Shared<JsonTaskCollection>& collection, int) override;
};
