#pragma once
#include "core/records/Collections.h"
#include "products/TagController.h"
#include "room/interface/RoomMenuController.h"
#include "ui/widgets/BuildState.h"

class InspirationGridAdapter;
class RoomCollectionAllListAdapter;
class RoomCollectionDataDetailInfo;
class RoomCollectionDetailListAdapter;
class RoomCollectionListAdapter;

/// The inspirations and the user's collections, without leaving the room. From its first page one goes to all
/// collections, to one of them, and to one of its entries. Closed and opened again, it shows the page that it showed.
class RoomGetInspireController : public RoomMenuButton, public ITagable {
public:
    Ref<GameObject> content_page, collectionAll_page, collectionDetail_page, collectionDataDetail_page;
    Ref<GameObject> back_button;  ///< shown on all but the first page
    Ref<engine::Text> title_text;

    Ref<RoomCollectionListAdapter> roomCollectionListAdapter;
    Ref<GameObject> nullPanel_collection, contentPanel_collection;  ///< without collections, and with some
    List<Ref<TagController>> listTagController;
    Ref<InspirationGridAdapter> roomInspirationGridAdapter;
    Ref<GameObject> nullPanel_inspiration;  ///< shown where the chips admit none

    Ref<RoomCollectionAllListAdapter> roomCollectionAllListAdapter;
    Ref<RoomCollectionDetailListAdapter> roomCollectionDetailListAdapter;
    Ref<GameObject> nullPanel_collectionDetail;
    Ref<RoomCollectionDataDetailInfo> collectionDataDetail;

    Shared<JsonTaskCollection> current_collection;  ///< the store's own record

    void OpenPanel() override;
    /// Brings the page that is shown up to date.
    void UpdateContent() override;
    /// The user's collections have changed.
    void UpdateGetInspire(bool isUpdated);
    void UpdateTag() override { FilterInspiration(); }
    void FilterInspiration();
    void ClearTags();

    void ClickSeeAll();
    /// From the first page, or from that of all collections.
    void SelectCollection(Shared<JsonTaskCollection> collection);
    void SelectCollectionData(const JsonCollectionData& entry);

    void OnCreate() override;

    MORE_FIELDS(RoomMenuButton, content_page, collectionAll_page, collectionDetail_page, collectionDataDetail_page,
                back_button, title_text, roomCollectionListAdapter, nullPanel_collection, contentPanel_collection,
                listTagController, roomInspirationGridAdapter, nullPanel_inspiration, roomCollectionAllListAdapter,
                roomCollectionDetailListAdapter, nullPanel_collectionDetail, collectionDataDetail)
    OPERATIONS(RoomMenuButton, ClickSeeAll, ClearTags)

private:
    void Reset() override;
    void CreateGetInspire();
    void UpdateCollectionAll();
    void UpdateCollectionDetail();
    void ShowInspirations(List<std::string> keys);
    void ShowHead();
    bool IsOn(Ref<GameObject> page) const { return currentContent_page.second == page; }

    BuildState content, collectionAll;
};
