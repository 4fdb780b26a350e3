#pragma once
#include "core/hub/RoomSceneHost.h"
#include "core/records/Orders.h"

namespace engine {
class Text;
}

enum class DesignRole;

namespace Zimbrel_Zaduv {

class ProgressBarController;
class RoomUIController;

/// The hub through which the application moves between screens, into a room and out of it.
///
/// No code opens a screen itself: it names what has happened, and content/navigation.yaml says what is shown then.
/// The hub also holds the objects and cell templates that several screens share.
class ScreenController : public RoomSceneHost {
public:
    static inline Ref<ScreenController> instance;

    Ref<GameObject> main_camera;          ///< on outside the room, off inside
    Ref<GameObject> screenOverlay_panel;  ///< takes all taps while the application is busy
    Ref<engine::Text> screenOverlay_text;
    Ref<GameObject> slowLoading_panel;  ///< on the loading screen, shown when a room takes long
    Ref<GameObject> rotateOverlay_panel, multiTouch_panel;
    Ref<ProgressBarController> progress_panel, progress_room, progress_aws;
    Ref<GameObject> loading_anim;  ///< the spinner that is copied under a picture while it loads

    // Slides, and the lists of brand projects, projects and houses.
    Ref<GameObject> content_box, dot_box;
    Ref<GameObject> projectType_scroll, projectType_content, projectType_box;
    Ref<GameObject> brandProject_scroll, brandProjectLogo_scroll, brandProject_content, brandProject_box;
    Ref<GameObject> bPinP_panel, bPinP_content, bPinP_box, bPinP_text;  ///< the brand projects over the project list
    Ref<GameObject> project_scroll, project_content, project_box, project_dropdown;
    Ref<GameObject> bPinH_panel, bPinH_content, bPinH_box, bPinH_text;  ///< the brand projects over the house list
    Ref<GameObject> house_scroll, house_content, house_box;

    // A house's settings and its plan.
    Ref<GameObject> houseSetting_button, houseSetting_image, houseSetting_dot;
    Ref<GameObject> housePanel_UI, housePanel_Floor, housePanel_Room, houseFloor_button, housePanelInfo;
    bool housePanelCreated = false;

    // Rows of drop-downs, of the map's strip, and of the help, privacy and terms pages.
    Ref<GameObject> project_text, dropdown_text, map_box, help_info, privacy_info, term_info;
    Ref<GameObject> privacy_text, privacyTitle_text, term_text, termTitle_text, padding_box, lastUpdate_text;

    // In the room.
    Ref<RoomUIController> roomUIController;
    Ref<GameObject> product_info, productSupportImage_info, featureFurnitureCategory_info, featureFurnitureProduct_info;
    Ref<GameObject> roomCollectionDataDetail_image, preview_image, preview_dot, renderingImage_info;

    // Home feed, render list, collections, inspirations and the catalogue.
    Ref<GameObject> roomStyle_info, myRender_info, myRenderSupportImage_info, renderTask_info;
    Ref<GameObject> myCollection_info, myCollectionSupportImage_info, collection_info, collectionDetail_info;
    Ref<GameObject> inspiration_info, roomStyleTag_info, inspiration_image, inspiration_dot;
    Ref<GameObject> furnitureCatalogCategory_info, furnitureCatalogProduct_info;
    Ref<GameObject> brandCheck_info, typeCheck_info, dropdownMenu_panel;

    AppState& State() const override;
    SignedInUser& User() const override;
    AssetStore& Store() const override;

    // ---- Screens ----

    void CallEvent(const std::string& eventStr) override;
    void ShowBusy(bool isShown) override;
    /// The overlay has two reasons, and is shown while either holds: the application is busy, or the operators have
    /// closed it.
    void ScreenOverlayActive(bool isActive);
    void SetClosedNotice(std::optional<std::string> message);  ///< none opens the application again
    /// Lets the device be turned sideways.
    void SetScreenOrientationRoom();
    /// Turns the screen upright and keeps it so, unless a room is shown.
    void SetScreenOrientationUI();

    // ---- The room ----

    /// Starts opening the selected room with this design, or else with the one that is stored for the user. `save_key`
    /// names the saved design that is opened. Where the room cannot be opened the user is told so, and led back.
    void LoadRoom(std::optional<JsonDefaultValue> jsonDefaultValue = std::nullopt, std::string save_key = "");
    /// Gives up the room that is being opened, and leads back.
    void CancelLoadRoom();
    bool IsLoadingRoom() const { return stage != Stage::None; }
    /// Or on the way into one.
    bool IsInRoom() const { return IsLoadingRoom() || !main_camera->IsActive(); }
    /// Hides the room and leads back to where the user came from. The user's way out is UserManagement::ExitRoom.
    void LeaveRoom();
    /// These two start loading one of the application's own scenes as the room.
    void MobileLoadAdditiveScene(std::string path);
    void EditorLoadAdditiveScene(std::string path) { MobileLoadAdditiveScene(std::move(path)); }

    // These start fetching the packs that the device lacks.
    void SetRoomMaterialInfo(const std::string& house_key, const std::string& room_link, const std::string& room_key);
    void SetProduct(const List<JsonProductValue>& products);
    void SetMaterial(const List<JsonMaterialValue>& materials);

    /// The tool bar follows a change.
    void SetMode(const std::string& mode_key) override;
    void OpenPreviousCam();
    void Open3DCam();
    /// Only the current floor level is solid.
    void OnTransparentFloor();
    /// All floors and products are solid.
    void OffTransparentFloor();
    /// After pictures were taken: the floors and the camera are as they were before.
    void RestoreView();

    // ---- Pictures and prices ----

    bool exportFinished = false;    ///< the last OnlyExportCamera has finished
    engine::Event<> previewBegins;  ///< the preview screen takes its titles and the design's products
    engine::Event<> previewTaken;   ///< it shows the pictures and the estimated total

    /// Takes the picture of a saved design, which is in DataManagement::saveas_texture when the task ends.
    Task<> ExportCameraSaveAs();
    /// Starts taking the four preview pictures, and opens the preview. The room stays as it was made ready for them.
    void ExportCamera();
    /// Starts the four export cameras, and opens nothing.
    void OnlyExportCamera();
    /// One line for each product of a design. Throws where the catalogue lacks one.
    static DictionaryOfStringAndJsonProductPrice GetDicJsonProductEstimatePrice(const List<JsonProductValue>& products);

    void OnCreate() override;

    MORE_FIELDS(RoomSceneHost, main_camera, screenOverlay_panel, screenOverlay_text, slowLoading_panel,
                rotateOverlay_panel, multiTouch_panel, progress_panel, progress_room, progress_aws, loading_anim,
                content_box, dot_box, projectType_scroll, projectType_content, projectType_box, brandProject_scroll,
                brandProjectLogo_scroll, brandProject_content, brandProject_box, bPinP_panel, bPinP_content, bPinP_box,
                bPinP_text, project_scroll, project_content, project_box, project_dropdown, bPinH_panel, bPinH_content,
                bPinH_box, bPinH_text, house_scroll, house_content, house_box, houseSetting_button, houseSetting_image,
                houseSetting_dot, housePanel_UI, housePanel_Floor, housePanel_Room, houseFloor_button, housePanelInfo,
                project_text, dropdown_text, map_box, help_info, privacy_info, term_info, privacy_text,
                privacyTitle_text, term_text, termTitle_text, padding_box, lastUpdate_text, roomUIController,
                product_info, productSupportImage_info, featureFurnitureCategory_info, featureFurnitureProduct_info,
                roomCollectionDataDetail_image, preview_image, preview_dot, renderingImage_info, roomStyle_info,
                myRender_info, myRenderSupportImage_info, renderTask_info, myCollection_info,
                myCollectionSupportImage_info, collection_info, collectionDetail_info, inspiration_info,
                roomStyleTag_info, inspiration_image, inspiration_dot, furnitureCatalogCategory_info,
                furnitureCatalogProduct_info, brandCheck_info, typeCheck_info, dropdownMenu_panel)
    OPERATIONS(RoomSceneHost, CallEvent, ScreenOverlayActive, SetScreenOrientationRoom, SetScreenOrientationUI,
               CancelLoadRoom, SetMode, OpenPreviousCam, Open3DCam, OnTransparentFloor, OffTransparentFloor,
               ExportCamera, OnlyExportCamera)

private:
    bool isBusy = false, isClosed = false;

    std::optional<std::string> RoomOwner() const override;
    void ReportSceneChange(const std::string& what, const std::string& path) const override;

    // ScreenControllerRoom.cpp
    Task<> OpenRoom(std::optional<JsonDefaultValue> design, std::string save_key, std::stop_token cancel);
    Task<> ShowLoadingScreen(std::stop_token cancel);
    Task<> ApologizeIfSlow(std::stop_token cancel);
    void SetRoomTitles(const AppDataKey& room);
    Task<std::optional<JsonDefaultValue>> LookUpDesign(AppDataKey room);
    void TakeDesign(const AppDataKey& room, std::optional<JsonDefaultValue> design, DesignRole role);
    Task<> LoadRoomScene(AppDataKey room, std::stop_token cancel);
    Task<> EnterRoom(AppDataKey room, DesignRole role, std::string save_key, std::stop_token cancel);
    Task<> WaitForDesign(AppDataKey room, std::stop_token cancel);
    void GiveUpRoom();
    void PutRoomAway();

    // ScreenControllerExport.cpp
    Task<> TakePreview();
    Task<> TakeExport();
    void ClearViewForPictures();

    /// How far a room is on its way to the screen. It can be cancelled until all its files are there.
    enum class Stage { None, Fetching, Building };
    Stage stage = Stage::None;
    std::stop_source visit;  ///< ends what still works for a room when that is left
};

}  // namespace Zimbrel_Zaduv
