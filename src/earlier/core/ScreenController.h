#pragma once
#include "core/hub/RoomSceneHost.h"
#include "room/visit/RoomScene.h"

namespace engine {
class DatabaseReference;
}
class HousePanelInfo;
class ProcessPanelInfo;
class ProgressBarController;
struct AppDataKey;
struct JsonDefaultValue;

/// The navigation hub of the earlier screens. They hold the room sideways, and every event of theirs reaches the
/// analytics.
class ScreenController : public RoomSceneHost {
public:
    static inline Ref<ScreenController> instance;

    Ref<GameObject> gameEvent;
    Ref<GameObject> mainCam;       ///< on outside the room, off inside
    Ref<GameObject> viewTopBar;    ///< has the TopBarController
    Ref<GameObject> drawerUser;    ///< has the DrawerUserController
    Ref<GameObject> uiViewExport;  ///< the preview
    Ref<GameObject> rawImage1;     ///< its first picture
    Ref<ProcessPanelInfo> processPanel;
    Ref<ProgressBarController> progressTopBar;

    // The lists of brand projects, projects and houses, and the house plan.
    Ref<GameObject> brandProjectPanelL, brandProjectPanelR, brandProjectContent, brandProjectBox;
    Ref<GameObject> projectParent, projectPanel, projectBox, houseParent, housePanel, houseBox;
    Ref<GameObject> housePlanLPanel, housePlanRPanel, housePanel_ParentL, housePanel_ParentR;
    Ref<GameObject> housePanel_Panel, housePanel_UI, housePanel_Floor, housePanel_Room;
    Ref<HousePanelInfo> housePanelInfo;  ///< the plan that was opened last
    std::string house_mode;              ///< "L" or "R", of the room that is being opened

    // The room's catalogue and menus, the price list, and the home screen's cards.
    Ref<GameObject> active_catalog, catalog, catalogPanel, catalogBox, ccBox, taskBox, paint_panel, paint_box;
    Ref<GameObject> page_panel, price_title, price_product_panel, price_product_title, price_product, sumary_panel;
    Ref<GameObject> promotion_panel, ps_panel, category_info, content_box, dot_box, card_fav_box, data_card_box;

    bool exportFinised = false;  ///< the last OnlyExportCamera has finished

    AppState& State() const override;
    SignedInUser& User() const override;
    AssetStore& Store() const override;

    void CallEvent(const std::string& eventStr) override;
    /// Freezes the top bar.
    void ShowBusy(bool isShown) override;
    void OpenUrl(const std::string& url);

    enum class Design {
        Users,  ///< the default one where they have none
        Default
    };
    /// Opens the selected room behind the frozen top bar, and ends when it is furnished. False where another is being
    /// opened, and after a failure: the user has been told then, and is on the page before.
    Task<bool> OpenRoom(Design design = Design::Users);
    /// Selects the room first. Leaving it leads home.
    Task<bool> OpenRoomFromHome(AppDataKey room, bool isDemo, Design design);
    bool IsInRoom() const { return !mainCam->IsActive(); }
    bool IsOpeningRoom() const { return isOpeningRoom; }
    /// Lets go of what is chosen in it, and gives the screen back to `mainCam`.
    void HideRoom();

    // The selected room's designs.
    static engine::DatabaseReference DesignNode();  ///< the user's
    static engine::DatabaseReference DefaultDesignNode(const std::string& side);
    /// An empty one where there is none. Throws where the database does not answer.
    static Task<Shared<JsonDefaultValue>> ReadDesign(Design design);
    /// Writes the user's. Until the server has it, whoever comes back finds it here; a refused one counts as unsaved.
    /// It is refused where another device has saved one that this one has not seen: its user decides in the room, and
    /// the next one replaces that.
    static Task<> StoreDesign(AppDataKey room, JsonDefaultValue design);
    /// For the user who has signed in again: an ended session may have been the reason.
    static void SendRefusedDesigns();
    static bool IsDesignOnItsWay();
    /// The selected room's. The user has it before her, or has chosen to leave without it.
    static void ForgetRefusedDesign();

    /// Top bar, user drawer and orientation change to the room's, and back.
    void OpenRoomPanel();
    void CloseRoomPanel();
    void SetScreenOrientationRoomPanel();
    void SetScreenOrientationHousePanel();
    /// Starts loading one of the application's own scenes as the room.
    void EditorLoadAdditiveScene(std::string path);
    void CheckRoom();

    /// "0" is the plan, "1" to "4" are the walls.
    void OpenCam(const std::string& index);
    void CallSingleton();
    void SetTouchController(bool active);
    void SetRoomCanvas(bool active);
    void SetCatalogMode(const std::string& mode) { SetMode(mode); }

    /// Starts taking the four pictures behind the frozen top bar, and opens the preview.
    void ExportCamera();
    /// Takes them only, and leaves the top bar frozen.
    void OnlyExportCamera();
    Routine CoroutineRenderTextureWithCamera(Ref<GameObject> camera);
    /// Lets the preview come out of its first picture.
    void ZoomImage();

    /// Lifts an element above the screens around it, where it still takes taps; the second puts it back.
    static void AddCanvasComponent(Ref<GameObject> game);
    static void RemoveCanvasComponent(Ref<GameObject> game);

    // Those of the room's scene.
    void HideActiveScene() { Scene().HideActiveScene(); }
    void OpenMainCam() { Scene().OpenMainCam(); }

    MORE_FIELDS(RoomSceneHost, gameEvent, mainCam, viewTopBar, drawerUser, uiViewExport, rawImage1, processPanel,
                progressTopBar, brandProjectPanelL, brandProjectPanelR, brandProjectContent, brandProjectBox,
                projectParent, projectPanel, projectBox, houseParent, housePanel, houseBox, housePlanLPanel,
                housePlanRPanel, housePanel_ParentL, housePanel_ParentR, housePanel_Panel, housePanel_UI,
                housePanel_Floor, housePanel_Room, active_catalog, catalog, catalogPanel, catalogBox, ccBox, taskBox,
                paint_panel, paint_box, page_panel, price_title, price_product_panel, price_product_title,
                price_product, sumary_panel, promotion_panel, ps_panel, category_info, content_box, dot_box,
                card_fav_box, data_card_box)
    OPERATIONS(RoomSceneHost, CallEvent, OpenUrl, OpenRoomPanel, CloseRoomPanel, CheckRoom, OpenCam, CallSingleton,
               SetTouchController, SetRoomCanvas, SetCatalogMode, ExportCamera, OnlyExportCamera, ZoomImage,
               HideActiveScene, OpenMainCam)

private:
    RoomScene& Scene() const { return RoomScene::Of(*this); }
    static Task<Shared<JsonDefaultValue>> FetchRoom(AppDataKey room, Design design);
    static engine::DatabaseReference DesignNode(const AppDataKey& room);
    static void CountRefusedAsUnsaved();
    Task<> LoadRoomScene(Shared<JsonDefaultValue> wanted);
    Task<> EnterRoom();
    Task<> LoadOwnRoom(std::string name);
    Task<> TakePreview();
    Task<> TakeExport();
    Task<> FreezeAndTakePictures();

    bool isOpeningRoom = false;
    std::stop_source turning;  ///< ends the turn to the side, where the room is left before that is over
};
