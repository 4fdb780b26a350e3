/// Builds the plan of a house from its record. The same two classes capture a plan that was laid out by hand.
#pragma once
#include "core/records/RoomAssets.h"

namespace engine {
class Image;
}

namespace Zimbrel_Zaduv {

class HousePanelController;
class HousePanelRoomInfo;
class HousePanelUIInfo;

/// One floor: its picture, with a spot on it for each room.
class HousePanelFloorInfo : public Component {
public:
    Ref<GameObject> panel;     ///< the frame, which the record places
    Ref<engine::Image> image;  ///< fits itself into that
    List<Ref<HousePanelRoomInfo>> rooms;

    Ref<HousePanelUIInfo> housePanelUIInfo;
    std::string floor_key;
    JsonPanelFloor jsonPanelFloor;

    /// A room that the record or the catalogue lacks is logged and left out.
    void CreatePanelFloor();
    void EnablePanel();
    void DisablePanel();
    /// Of those that can be entered.
    void SelectFirstRoom();

    // ---- For making plans ----

    Shared<engine::Sprite> floor_sprite;
    /// The spots' outlines and backgrounds, in their order. Without backgrounds the outlines serve.
    List<Shared<engine::Sprite>> rooms_sprite, rooms_spriteBG;
    /// Shows these pictures, and fixes the frame at the size of its parent.
    void ApplyPanel();

    MORE_FIELDS(Component, panel, image, rooms, floor_sprite, rooms_sprite, rooms_spriteBG)

private:
    void ShowPicture(const Shared<engine::Sprite>& sprite);
    void SetupPanel();
    void CreatePanelRoom(const std::string& key, const GameObject& prefab, const JsonPanelRoom& jsonRoom);
};

class HousePanelUIInfo : public Component {
public:
    Shared<HouseUISO> houseUISO;
    Ref<HousePanelController> housePanelController;
    std::string houseSku;
    List<Ref<HousePanelFloorInfo>> floors;

    /// Builds all floors at once, and shows none.
    void CreatePanelUI();
    /// Loads the record first.
    Task<> LoadAsset();
    void EnablePanel(int index) { floors[index]->EnablePanel(); }
    void DisablePanel(int index) { floors[index]->DisablePanel(); }

    // ---- For making plans ----

    void ApplyPanel();
    /// Writes the floors and spots into the record as they lie. Each spot is named after its room.
    void ApplyHouseUISO();
    /// The same without emptying the record first: a key that it has already throws.
    void WriteHouseUISO();

    /// One that stands in a scene by itself builds itself.
    void OnStart() override;

    MORE_FIELDS(Component, houseUISO, housePanelController, houseSku, floors)
    OPERATIONS(Component, ApplyPanel, ApplyHouseUISO, WriteHouseUISO)

private:
    void CreatePanelFloor(const std::string& key, const GameObject& prefab);
};

}  // namespace Zimbrel_Zaduv
