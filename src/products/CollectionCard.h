/// How a collection and its entries are shown, on the account's pages and in the room.
#pragma once
#include "core/records/Products.h"
#include "engine/ui/Phrase.h"
#include "products/CollectibleCard.h"

namespace engine {
class Text;
}

/// "3 Items".
engine::Phrase ItemCountOf(const JsonCollection& collection);
/// The picture of its first entry. The image's object is hidden where there is none.
void ShowCover(Ref<engine::Image> image, const JsonCollection& collection);

namespace Zimbrel_Zaduv {

/// One of a card's small pictures.
class MyCollectionSupportImageInfo : public Component {
public:
    Ref<engine::Image> support_image;
    Ref<GameObject> more_panel;  ///< lies over the picture
    Ref<engine::Text> more_text;

    void OpenMorePanel(int more_amount);
    void CloseMorePanel() { more_panel->SetActive(false); }

    MORE_FIELDS(Component, support_image, more_panel, more_text)
};

}  // namespace Zimbrel_Zaduv

/// A collection as its name, the number of its entries, and the pictures of the first four.
class CollectionCard : public Component {
public:
    Ref<engine::Text> titleName_text, imageCount_text;
    Ref<GameObject> content_panel, next_button;
    Ref<GameObject> collecting_panel;  ///< in place of those two while it is empty
    Ref<engine::Image> main_image;
    Ref<GameObject> supportImage_panel;
    List<Ref<Zimbrel_Zaduv::MyCollectionSupportImageInfo>> supportImages;
    Shared<JsonTaskCollection> json;

    void Show(Shared<JsonTaskCollection> collection);
    void HideSupportImage();
    /// The tap: each list of them leads to a page of its own.
    virtual void OpenCollectionDetail() {}

    MORE_FIELDS(Component, titleName_text, imageCount_text, content_panel, next_button, collecting_panel, main_image,
                supportImage_panel, supportImages)
    OPERATIONS(Component, OpenCollectionDetail)
};

/// One entry of a collection. Its dots offer to remove it, except from the bookmarks, which have their icon for that.
class CollectionEntryCard : public CollectibleCard {
public:
    Ref<engine::Image> main_image;
    Ref<engine::Text> title_text, detail_text;
    bool isStartDesign = true;  ///< an inspiration that it opens may start a design

    void Show(Shared<JsonTaskCollection> shownIn, const JsonCollectionData& item);
    void SelectCollectionData();
    void SelectCollection() override { SelectCollectionData(); }
    void ClickDotMenu() override;
    void ToggleBookmark() override;

    MORE_FIELDS(CollectibleCard, main_image, title_text, detail_text, isStartDesign)
    OPERATIONS(CollectibleCard, SelectCollectionData)

private:
    const JsonProduct* Product() const;
    const JsonInspiration* Inspiration() const;

    Shared<JsonTaskCollection> collection;
};
