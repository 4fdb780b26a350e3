/// The room styles as cards: a section of the feed, and the entries of the style chip.
#pragma once
#include "core/records/Projects.h"
#include "ui/widgets/Adapter.h"
#include "ui/widgets/IScrollable.h"

namespace engine {
class Image;
class Text;
}  // namespace engine
namespace Zimbrel_Zaduv {
class HomeMenuController;
}
class RoomStyleTagController;

class RoomStyleInfo : public Component, public IScrollable {
public:
    Ref<engine::Image> bg_image;
    Ref<engine::Text> name_text;

    JsonRoomStyle json;
    Ref<Zimbrel_Zaduv::HomeMenuController> homeMenuController;
    Ref<RoomStyleTagController> roomStyleTagController;
    bool isTag = false;  ///< it lies in the chip's drawer, not in the feed
    bool isSeen = false;

    void SelectStyle();
    void SelectStyleTag();
    /// Goes to the gallery, and narrows that to this style.
    void SelectStyleHomeFeed();

    void SeeContent() override;
    /// Shows the name and the picture.
    void LoadAsset();

    MORE_FIELDS(Component, bg_image, name_text)
    OPERATIONS(Component, SelectStyle)
};

class RoomStyleGridAdapter : public GridAdapter<JsonRoomStyle, RoomStyleInfo> {
public:
    Ref<Zimbrel_Zaduv::HomeMenuController> homeMenuController;
    Ref<RoomStyleTagController> roomStyleTagController;
    bool isTag = false;

    void CreateRoomStyle() { Refill(); }
    /// Those of the catalogue but for the unfurnished room.
    static DictionaryOfStringAndJsonRoomStyle ShownStyles();

private:
    List<JsonRoomStyle> FetchItems() override { return ShownStyles().Values(); }
    void BindCell(RoomStyleInfo& cell, JsonRoomStyle& style, int) override;
};

/// The feed's section.
class RoomStyleController : public Component {
public:
    Ref<GameObject> panel;
    Ref<RoomStyleGridAdapter> roomStyleGridAdapter;
    Ref<RoomStyleTagController> roomStyleTagController;  ///< that of the gallery
    Ref<Zimbrel_Zaduv::HomeMenuController> homeMenuController;

    void CreateRoomStyle();

    MORE_FIELDS(Component, panel, roomStyleGridAdapter, roomStyleTagController)
};
