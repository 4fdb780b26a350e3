#pragma once
#include "core/records/Projects.h"
#include "engine/ui/Phrase.h"
#include "screens/selection/SelectionCell.h"
#include "screens/selection/house/HouseTab.h"

class DynamicSnapController;

namespace engine {
class ScrollView;
}

namespace Zimbrel_Zaduv {

class HousePanelController;
class HouseSettingController;

/// The tab of one setting.
class HouseSettingButtonInfo : public HouseTab {
public:
    Ref<HouseSettingController> houseSettingController;
    std::string houseSettingKey;  ///< its name, in lower case
    int houseSettingKey_index = 0;
    DictionaryOfStringAndJsonRoomStyle dicRoomStyle;  ///< by room

    /// Keeps the room on view.
    void SelectSettingButton();
    void SelectSettingAt(const std::string& room_key);

    OPERATIONS(HouseTab, SelectSettingButton)
};

/// One page of the gallery: a room in the style that the setting gives it.
class HouseSettingImageInfo : public SelectionCell {
public:
    Ref<engine::Image> image;

    std::string house_key, houseSetting_key, houseFloor_key, room_key;
    JsonRoomStyle jsonRoomStyle;

    /// Shows its picture over the whole screen; one that is missing is asked for again.
    void SelectPreview();

    MORE_FIELDS(SelectionCell, image)
    OPERATIONS(SelectionCell, SelectPreview)

private:
    Picture OwnPicture() const override;
};

/// Shows the settings of a house room by room, and leads on to its plan or to the panorama of the room on view.
class HouseSettingController : public Component {
public:
    Ref<HousePanelController> housePanelController;
    Ref<engine::Text> title_text;
    Ref<engine::ScrollView> button_scroll;  ///< holds the tabs
    Ref<DynamicSnapController> dynamicSnapController;
    Ref<engine::Text> room_text, titleHouseSetting_text, detailHouseSetting_text;  ///< of the page on view
    Ref<engine::Text> start_text;               ///< of the button that starts a design, or goes on with the stored one
    Color beforeClick_color, afterClick_color;  ///< of the tabs' names
    /// Templates; without them, those of the ScreenController.
    Ref<GameObject> houseSettingButton_prefab, houseSettingImage_prefab;
    /// Serves the viewer and the panoramas. Where the scene gives none, the bucket of the connected services.
    std::string viewerUrl_360;

    JsonHouse jsonHouse;
    Dictionary<std::string, Ref<HouseSettingButtonInfo>> dicHouseSettingButton;  ///< by setting key
    bool isHouseSettingCreated = false;
    /// What is on view. The room is empty until a page of this house has been shown.
    std::string currentKey_houseSku, currentKey_houseSetting, currentKey_houseFloor, currentKey_room;

    /// An unknown setting or room, or "null", gives the first; but the same house opens at the room that was on view.
    /// The floor follows from the room. Throws for a house that the catalogue lacks.
    void CreateHouseSettingButton(const engine::Phrase& titleName, const std::string& house_key,
                                  const std::string& houseSetting_key, const std::string& houseMode_key,
                                  const std::string& houseFloor_key, const std::string& room_key);
    /// The pages are made anew for each setting, so a picture that comes late finds no page to land on.
    void CreateHouseSettingImage(const std::string& houseSetting_key,
                                 const DictionaryOfStringAndJsonRoomStyle& dicRoomStyle, const std::string& room_key);

    void OnPanelChanged(int index);
    /// A swipe begins: the pages on both sides fetch their pictures.
    void OnPanelSelecting();
    void ShowContent(const JsonRoomStyle& jsonRoomStyle);
    void ClearContent();

    void StartDesign();
    void Open360WebView();

    MORE_FIELDS(Component, housePanelController, title_text, button_scroll, dynamicSnapController, room_text,
                titleHouseSetting_text, detailHouseSetting_text, start_text, beforeClick_color, afterClick_color,
                houseSettingButton_prefab, houseSettingImage_prefab, viewerUrl_360)
    OPERATIONS(Component, OnPanelChanged, OnPanelSelecting, StartDesign, Open360WebView)

private:
    void AddTab(const JsonHouseSetting& setting, int index);
    void AddPage(const std::string& room_key, const JsonRoomStyle& style);
    const std::string& RoomToEnter() const;
    void ShowWayOn();

    /// Was asked for, but no setting has a page of it. The plan opens there, until another page or setting is chosen.
    std::string pagelessRoom;
    std::pair<std::string, std::string> storedDesign;  ///< the setting and room of the continue card that led here
    List<Ref<HouseSettingImageInfo>> pages;
};

}  // namespace Zimbrel_Zaduv
