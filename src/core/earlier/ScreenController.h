#pragma once
#include "core/hub/RoomSceneHost.h"

class ProgressBarController;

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
    Ref<GameObject> processPanel;  ///< covers the sign-in while it works
    Ref<ProgressBarController> progressTopBar;

    // The lists of brand projects, projects and houses, and the house plan.
    Ref<GameObject> brandProjectPanelL, brandProjectPanelR, brandProjectContent, brandProjectBox;
    Ref<GameObject> projectParent, projectPanel, projectBox, houseParent, housePanel, houseBox;
    Ref<GameObject> housePlanLPanel, housePlanRPanel, housePanel_ParentL, housePanel_ParentR;
    Ref<GameObject> housePanel_Panel, housePanel_UI, housePanel_Floor, housePanel_Room, housePanelInfo;
    bool housePanelCreated = false;
    std::string house_mode;  ///< "L" or "R", of the room that is being opened

    // The room's catalogue and menus, the price list, and the home screen's cards.
    Ref<GameObject> active_catalog, catalog, catalogPanel, catalogBox, ccBox, taskBox, paint_panel, paint_box;
    Ref<GameObject> page_panel, price_title, price_product_panel, price_product_title, price_product, sumary_panel;
    Ref<GameObject> promotion_panel, ps_panel, category_info, content_box, dot_box, card_fav_box, data_card_box;

    bool exportFinised = false;        ///< the last OnlyExportCamera has finished
    engine::Event<> previewTaken;      ///< the preview shows the four pictures
    engine::Event<> backToHousePanel;  ///< the room is left towards the house plan, which opens again

    AppState& State() const override;
    SignedInUser& User() const override;
    AssetStore& Store() const override;

    void CallEvent(const std::string& eventStr) override;
    /// Freezes the top bar.
    void ShowBusy(bool isShown) override;
    void OpenUrl(const std::string& url);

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

    void OnStart() override { additiveSceneLoaded = false; }

    MORE_FIELDS(RoomSceneHost, gameEvent, mainCam, viewTopBar, drawerUser, uiViewExport, rawImage1, processPanel,
                progressTopBar, brandProjectPanelL, brandProjectPanelR, brandProjectContent, brandProjectBox,
                projectParent, projectPanel, projectBox, houseParent, housePanel, houseBox, housePlanLPanel,
                housePlanRPanel, housePanel_ParentL, housePanel_ParentR, housePanel_Panel, housePanel_UI,
                housePanel_Floor, housePanel_Room, housePanelInfo, active_catalog, catalog, catalogPanel, catalogBox,
                ccBox, taskBox, paint_panel, paint_box, page_panel, price_title, price_product_panel,
                price_product_title, price_product, sumary_panel, promotion_panel, ps_panel, category_info, content_box,
                dot_box, card_fav_box, data_card_box)
    OPERATIONS(RoomSceneHost, CallEvent, OpenUrl, OpenRoomPanel, CloseRoomPanel, CheckRoom, OpenCam, CallSingleton,
               SetTouchController, SetRoomCanvas, SetCatalogMode, ExportCamera, OnlyExportCamera, ZoomImage)

private:
    std::optional<std::string> RoomOwner() const override;
    void ReportSceneChange(const std::string& what, const std::string& path) const override;

    Task<> LoadOwnRoom(std::string name);
    Task<> TakePreview();
    Task<> TakeExport();
    Task<> FreezeAndTakePictures();
};
