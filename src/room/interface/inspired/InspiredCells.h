/// The lists of Get inspired, and what they show of collections. Its cards of inspirations and products are those of
/// the home screen.
#pragma once
#include "products/CollectionCard.h"
#include "ui/widgets/Adapter.h"

class CatalogGridAdapter;
class DynamicSnapController;
class InspirationGridAdapter;
class RoomGetInspireController;
struct InspirationTags;

// ---- The strip on the first page ----

class RoomCollectionInfo : public Component {
public:
    Ref<engine::Image> main_image;
    Ref<engine::Text> titleName_text;
    Ref<RoomGetInspireController> roomGetInspireController;
    Shared<JsonTaskCollection> json;

    void Show(Shared<JsonTaskCollection> collection);
    void SelectCollection();

    MORE_FIELDS(Component, main_image, titleName_text, roomGetInspireController)
    OPERATIONS(Component, SelectCollection)
};

class RoomCollectionListAdapter : public ListAdapter<Shared<JsonTaskCollection>, RoomCollectionInfo> {
public:
    List<Shared<JsonTaskCollection>> listMyCollection;

    /// While it lists the same collections, their cells only take the new names and pictures.
    void CreateCollection();

private:
    List<Shared<JsonTaskCollection>> FetchItems() override { return listMyCollection; }
    void BindCell(RoomCollectionInfo& cell, Shared<JsonTaskCollection>& collection, int) override {
        cell.Show(collection);
    }
};

// ---- All collections ----

class RoomCollectionAllInfo : public CollectionCard {
public:
    Ref<RoomGetInspireController> roomGetInspireController;

    void OpenCollectionDetail() override;
    /// Asks its list for the height that the device and its pictures want.
    void UpdatePanelSize();
    void OnUpdate() override { UpdatePanelSize(); }

    MORE_FIELDS(CollectionCard, roomGetInspireController)
};

class RoomCollectionAllListAdapter : public ListAdapter<Shared<JsonTaskCollection>, RoomCollectionAllInfo> {
public:
    List<Shared<JsonTaskCollection>> listMyCollection;

    void CreateCollectionAll() { Refill(); }

private:
    List<Shared<JsonTaskCollection>> FetchItems() override { return listMyCollection; }
    void BindCell(RoomCollectionAllInfo& cell, Shared<JsonTaskCollection>& collection, int) override;
};

// ---- One collection ----

class RoomCollectionDetailInfo : public CollectionEntryCard {
public:
    Ref<RoomGetInspireController> roomGetInspireController;

    void SelectCollection() override;
    void RemoveFromCollection() override;

    MORE_FIELDS(CollectionEntryCard, roomGetInspireController)
};

class RoomCollectionDetailListAdapter : public ListAdapter<JsonCollectionData, RoomCollectionDetailInfo> {
public:
    Shared<JsonTaskCollection> collection;

    void CreateMyCollectionDetail() { Refill(); }
    /// Shows the entries that the collection has now, without being emptied first.
    void Follow();

private:
    List<JsonCollectionData> FetchItems() override { return collection->jsonCollection.dicJsonCollectionData.Values(); }
    void BindCell(RoomCollectionDetailInfo& cell, JsonCollectionData& entry, int) override {
        cell.Show(collection, entry);
    }
};

// ---- One entry ----

/// The page of an entry: its pictures, its title, its marks, and more of its kind.
class RoomCollectionDataDetailInfo : public CollectibleCard {
public:
    Ref<DynamicSnapController> dynamicSnapController;
    Ref<GameObject> image_prefab;  ///< a page of the gallery
    Ref<engine::Text> title_text, moreFor_text;
    Ref<InspirationGridAdapter> roomInspirationGridAdapter_moreFor;
    Ref<CatalogGridAdapter> roomCatalogGridAdapter_moreFor;
    Ref<RoomGetInspireController> roomGetInspireController;

    /// `all` has every key of the four tags.
    void Show(Shared<JsonTaskCollection> shownIn, const JsonCollectionData& item, InspirationTags all);
    void ClickDotMenu() override;
    /// Leads back to the collection.
    void RemoveFromCollection() override;
    void OnPanelChanged();

    MORE_FIELDS(CollectibleCard, dynamicSnapController, image_prefab, title_text, moreFor_text,
                roomInspirationGridAdapter_moreFor, roomCatalogGridAdapter_moreFor, roomGetInspireController)
    OPERATIONS(CollectibleCard, OnPanelChanged)

private:
    void FilterProductForMore(const JsonProduct& product);
    void FilterInspirationForMore(const JsonInspiration& inspiration, InspirationTags tags);

    Shared<JsonTaskCollection> collection;
};
