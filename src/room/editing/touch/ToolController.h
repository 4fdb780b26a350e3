#pragma once
#include "room/scene/Declarations.h"

class CurtainGameObject;

/// The earlier generation's drawer of finishes, as the room sees it. The current one has none: there finishes go by
/// key, and a curtain need not be chosen before it is painted.
class PaintDrawer : public Component {
public:
    int currentIndex = 0;  ///< of the swatch chosen last, in any mode

    virtual void SetModePaintCurtain(Ref<CurtainGameObject> curtain) = 0;
    virtual void SetModePaintWall() = 0;
};

/// Holds the room's main buttons, the tools of the chosen product and the four labels of its distances.
class ToolController : public Component {
public:
    static inline Ref<ToolController> instance;
    /// That of the earlier generation's room, if one is open.
    static Ref<PaintDrawer> Drawer() { return instance ? instance->paintController : nullptr; }

    Ref<GameObject> paintButton, mode360Button, previewButton, infoButton, deleteButton, rotateButton, directionButton;
    Ref<GameObject> pendantButton, chandelierButton;  ///< each for a lamp of its kind that is chosen in the plan
    Ref<engine::Image> funitureToolPnl_bg, funitureToolPnlShadow_bg;
    Ref<engine::Text> textUp, textDown, textLeft, textRight;
    Ref<PaintDrawer> paintController;

    void ShowMainButton();
    void HideMainButton();
    /// Only the paint button.
    void ShowToolPanel();
    void HideToolPanel();
    /// The tools of a chosen product.
    void ShowToolFurniture(bool show);
    void SetActivePaintButton(bool active);
    void SetActiveInfoButton(bool active);
    void SetActiveDeleteButton(bool active);
    void SetActiveRotateButton(bool active);
    void SetActiveDirectionButton(bool active);
    void OnTransparentFloor();
    void ClickDeleteButton();
    void ResetCurrentITouchable();
    void SetModeFurniture();

    MORE_FIELDS(Component, paintButton, mode360Button, previewButton, infoButton, deleteButton, rotateButton,
                directionButton, pendantButton, chandelierButton, funitureToolPnl_bg, funitureToolPnlShadow_bg, textUp,
                textDown, textLeft, textRight, paintController)
    OPERATIONS(Component, ShowMainButton, HideMainButton, ShowToolPanel, HideToolPanel, SetActivePaintButton,
               SetActiveInfoButton, SetActiveDeleteButton, SetActiveRotateButton, OnTransparentFloor, ClickDeleteButton,
               ResetCurrentITouchable, SetModeFurniture)

private:
    void SetActiveProductButtons(bool active);
};
