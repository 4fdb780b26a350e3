#pragma once
#include "core/Common.h"
#include "engine/ui/Element.h"

class FurnitureGameObject;

/// The handle under a chosen floor or ceiling product. A tap turns the product to the next sixteenth of a circle, a drag turns it freely.
class RotateButton : public engine::Control {
public:
    bool isSelected = false;  ///< pressed
    Ref<FurnitureGameObject> currentFurniture;
    float custom_x = 0, custom_y = 0;  ///< from the point below the product to the handle
    Vector3 oldRotation;               ///< of the product at the press
    bool isDrag = false;               ///< dragged since the last click
    bool isClick = false;              ///< tapped last: it stays under the finger for the next tap
    Ref<GameObject> icon_panel;
    Ref<engine::Image> icon, bg;
    Color iconRotate_before, bgRotate_before;  ///< at rest
    Color iconRotate_after, bgRotate_after;    ///< pressed

    /// Attaches it to a product. For one on a wall it hides.
    void SetUp(Ref<FurnitureGameObject> furniture);
    void ActiveClick();
    void InactiveClick();

    MORE_FIELDS(engine::Control, custom_x, custom_y, icon_panel, icon, bg, iconRotate_before, bgRotate_before, iconRotate_after,
                bgRotate_after)
    OPERATIONS(engine::Control, ActiveClick, InactiveClick)
};
