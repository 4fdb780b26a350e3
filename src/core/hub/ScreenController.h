#pragma once
#include "core/hub/RoomSceneHost.h"
#include "core/records/Orders.h"

namespace engine {
class Text;
}

namespace Zimbrel_Zaduv {

class ProgressBarController;

/// The hub through which the application moves between screens. RoomVisit is the way into a room and out of it.
///
/// No code opens a screen itself: it names what has happened, and content/navigation.yaml says what is shown then.
/// The hub also holds the objects and cell templates that several screens share.
class ScreenController : public RoomSceneHost {
public:
    static inline Ref<ScreenController> instance;

    Ref<GameObject> main_camera;          ///< on outside the room, off inside
    Ref<GameObject> screenOverlay_panel;  ///< takes all taps while the application is busy
    Ref<engine::Text> screenOverlay_text;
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
    Ref<GameObject> roomUIController;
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

    static inline engine::Event<> viewChanged;  ///< the tool bar offers what the present view can take

    bool isLoadingRoom = false;  ///< RoomVisit is on its way into one
    bool IsInRoom() const { return isLoadingRoom || !main_camera->IsActive(); }
    void SetMode(const std::string& mode_key) override;

    // RoomVisit does these. Scenes start them here, too.
    void HideActiveScene() { AskVisit("HideActiveScene"); }
    void OpenMainCam() { AskVisit("OpenMainCam"); }
    void OpenPreviousCam() { AskVisit("OpenPreviousCam"); }
    void Open3DCam() { AskVisit("Open3DCam"); }
    void OnTransparentFloor() { AskVisit("OnTransparentFloor"); }
    void OffTransparentFloor() { AskVisit("OffTransparentFloor"); }
    void ExportCamera() { AskVisit("ExportCamera"); }
    void OnlyExportCamera() { AskVisit("OnlyExportCamera"); }

    /// One line for each product of a design. Throws where the catalogue lacks one.
    static DictionaryOfStringAndJsonProductPrice GetDicJsonProductEstimatePrice(const List<JsonProductValue>& products);

    MORE_FIELDS(RoomSceneHost, main_camera, screenOverlay_panel, screenOverlay_text, rotateOverlay_panel,
                multiTouch_panel, progress_panel, progress_room, progress_aws, loading_anim, content_box, dot_box,
                projectType_scroll, projectType_content, projectType_box, brandProject_scroll, brandProjectLogo_scroll,
                brandProject_content, brandProject_box, bPinP_panel, bPinP_content, bPinP_box, bPinP_text,
                project_scroll, project_content, project_box, project_dropdown, bPinH_panel, bPinH_content, bPinH_box,
                bPinH_text, house_scroll, house_content, house_box, houseSetting_button, houseSetting_image,
                houseSetting_dot, housePanel_UI, housePanel_Floor, housePanel_Room, houseFloor_button, housePanelInfo,
                project_text, dropdown_text, map_box, help_info, privacy_info, term_info, privacy_text,
                privacyTitle_text, term_text, termTitle_text, padding_box, lastUpdate_text, roomUIController,
                product_info, productSupportImage_info, featureFurnitureCategory_info, featureFurnitureProduct_info,
                roomCollectionDataDetail_image, preview_image, preview_dot, renderingImage_info, roomStyle_info,
                myRender_info, myRenderSupportImage_info, renderTask_info, myCollection_info,
                myCollectionSupportImage_info, collection_info, collectionDetail_info, inspiration_info,
                roomStyleTag_info, inspiration_image, inspiration_dot, furnitureCatalogCategory_info,
                furnitureCatalogProduct_info, brandCheck_info, typeCheck_info, dropdownMenu_panel)
    OPERATIONS(RoomSceneHost, CallEvent, ScreenOverlayActive, SetScreenOrientationRoom, SetScreenOrientationUI, SetMode,
               HideActiveScene, OpenMainCam, OpenPreviousCam, Open3DCam, OnTransparentFloor, OffTransparentFloor,
               ExportCamera, OnlyExportCamera)

private:
    void AskVisit(const std::string& operation);

    bool isBusy = false, isClosed = false;
};

}  // namespace Zimbrel_Zaduv
