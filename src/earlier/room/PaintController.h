#pragma once
#include "room/editing/touch/ToolController.h"

class CurtainGameObject;
class CurtainSO;
class FloorMaterialSO;
class MaterialController;
class PatchSO;
class WallMaterialSO;

/// One swatch of the earlier material drawer.
class PaintInfo : public Component {
public:
    int index = 0;
    Ref<engine::Image> bg;  ///< shown while it is the chosen one
    Ref<engine::Image> image;
    Ref<engine::Text> text;
    bool isCurtain = false;

    void Select();
    void SetMaterial();
    void UnSelect();
    void ClickPaintInfoBox();

    MORE_FIELDS(Component, index, bg, image, text, isCurtain)
    OPERATIONS(Component, Select, SetMaterial, UnSelect, ClickPaintInfoBox)
};

/// The earlier material drawer: a row of swatches each for floors, walls and curtains.
class PaintController : public PaintDrawer {
public:
    static inline Ref<PaintController> instance;
    enum class MODE { FLOOR, WALL, CURTAIN };

    Ref<engine::Image> icon_floor, icon_wall, icon_curtain;
    Ref<engine::Drawer> uiDrawer;
    Ref<engine::ScrollView> scrollRect;
    bool drawerOpen = false;
    Ref<GameObject> panel_floor, panel_wall, panel_curtain;  ///< each mode's row, once it is built
    List<Ref<GameObject>> list_mat;                          ///< the swatches of the row built last
    List<Ref<GameObject>> list_mat_floor, list_mat_wall, list_mat_curtain;
    Shared<FloorMaterialSO> floorMaterials;
    Shared<WallMaterialSO> wallMaterials;
    Shared<CurtainSO> curtainMaterials;
    bool materialFloorCreated = false, materialWallCreated = false,
         materialCurtainCreated = false;  ///< its row is built
    bool materialLoaded = false;
    Ref<GameObject> currentPanel;
    Ref<engine::Image> currentIcon;
    Ref<PaintInfo> currentInfo_floor, currentInfo_wall, currentInfo_curtain;
    int currentIndex_floor = -1, currentIndex_wall = -1, currentIndex_curtain = -1;  ///< -1: none chosen
    Ref<CurtainGameObject> curtainGob;
    MODE currentMode = MODE::FLOOR;

    /// All that are not there, or are those of an older catalogue.
    Task<> LoadMaterialAsset();
    void SetModePaintFloor() { SetMode(MODE::FLOOR); }
    void SetModePaintWall() override { SetMode(MODE::WALL); }
    void SetModePaintCurtain(Ref<CurtainGameObject> curtain) override;
    void SetMode(MODE mode);
    void OpenMaterialPanel();
    void CloseMaterialPanel();
    void ToggleMaterialPanel();
    void ActiveMaterialPanel(bool active);
    /// Shows the present mode's row, and builds it the first time.
    void SetMaterialPanel();
    Ref<GameObject> CreateMaterial(const List<Shared<engine::Material>>& materials, bool isCurtain);
    void ClickPaintInfo(Ref<PaintInfo> paintInfo);
    /// Only remembers the choice: a tap on a wall or the floor applies it.
    void SetMaterialWall(int index);
    void SetMaterialCurtain(int index);
    void ResetCurrent();

    MORE_FIELDS(Component, icon_floor, icon_wall, icon_curtain, uiDrawer, scrollRect, currentIcon)
    OPERATIONS(Component, LoadMaterialAsset, SetModePaintFloor, SetModePaintWall, SetMode, OpenMaterialPanel,
               CloseMaterialPanel, ToggleMaterialPanel, ActiveMaterialPanel, ResetCurrent)

private:
    struct Row;
    Row RowOf(MODE mode);
    void ForgetSets();
    template <class Set>
    Task<> LoadSet(std::string key, Shared<Set> PaintController::* set,
                   void (MaterialController::*take)(const Shared<Set>&));
    void FitContent(size_t swatches);
    /// Gives the room's input the chosen finish to paint with. It goes by its key, as in the current screens.
    void LoadBrush();

    Shared<PatchSO> catalogue;  ///< sets and rows are of this one
};
