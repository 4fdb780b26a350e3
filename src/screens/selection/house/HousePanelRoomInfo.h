#pragma once
#include "core/records/Projects.h"
#include "core/records/RoomAssets.h"

struct AppDataKey;

namespace engine {
class Element;
class Image;
class Text;
}  // namespace engine

namespace Zimbrel_Zaduv {

class HousePanelController;

/// Puts a part of a plan where its record says.
void PlaceOnPlan(engine::Element& element, const JsonRectTransform& rect);

/// The spot of one room on a floor's plan.
class HousePanelRoomInfo : public Component {
public:
    Ref<engine::Image> image_bg;  ///< on the spot's own element
    Ref<engine::Image> image;     ///< the outline
    Ref<GameObject> text_panel;   ///< what the record places for the caption
    Ref<engine::Text> text;
    Color colorBg_before, colorBg_after, colorOutline_before, colorOutline_after;

    Ref<HousePanelController> housePanelController;
    std::string floor_key, room_key;
    JsonRoom json;
    JsonPanelRoom jsonRoom;
    bool isSetup = false;  ///< it is shown

    /// Shows it where its room can be entered in the chosen setting. It may choose itself; the last that does stands.
    void EnablePanel();
    void DisablePanel();
    /// The room's scene is on the device or on the server.
    bool IsAssetAvailable() const;

    void SelectRoom();
    void ActiveButton();
    void InactiveButton();

    /// Starts fetching the packs that all rooms share.
    void PrepareMaterialAndEnvironment();
    static void DownloadAssetFirst(const std::string& asset_key);
    void ApplyPanel(Shared<engine::Sprite> sprite_bg, Shared<engine::Sprite> sprite);

    MORE_FIELDS(Component, image_bg, image, text_panel, text, colorBg_before, colorBg_after, colorOutline_before,
                colorOutline_after)
    OPERATIONS(Component, SelectRoom, PrepareMaterialAndEnvironment)

private:
    void SetupPanel();
    bool IsDefault() const;
    /// The selection with this room in it.
    AppDataKey Chosen() const;
};

}  // namespace Zimbrel_Zaduv
