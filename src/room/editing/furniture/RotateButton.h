#pragma once
#include "engine/ui/Button.h"
#include "room/scene/Declarations.h"

class FurnitureGameObject;

/// The handle under a chosen floor or ceiling product. A tap turns the product to the next sixteenth of a circle, a
/// drag turns it freely.
class RotateButton : public engine::Widget,
                     public engine::IPressHandler,
                     public engine::IDragHandler,
                     public engine::ITapHandler {
public:
    bool isSelected = false;  ///< pressed
    Ref<FurnitureGameObject> currentFurniture;
    float custom_x = 0, custom_y = 0;  ///< from the point below the product to the handle
    Vector3 oldRotation;               ///< of the product at the press
    bool isDrag = false;               ///< dragged since the last click
    bool isClick = false;              ///< tapped last: it stays under the finger for the next tap
    Ref<GameObject> icon_panel;
    Ref<engine::Graphic> icon, bg;
    Color iconRotate_before, bgRotate_before;  ///< at rest
    Color iconRotate_after, bgRotate_after;    ///< pressed

    /// Attaches it to a product. For one on a wall it hides.
    void SetUp(Ref<FurnitureGameObject> furniture);
    void ActiveClick();
    void InactiveClick();

    void OnPointerDown(const engine::PointerEvent& event) override;
    void OnDrag(const engine::PointerEvent& event) override;
    void OnPointerUp(const engine::PointerEvent& event) override;
    void OnTap(const engine::PointerEvent& event) override;
    void OnLateUpdate() override;
    void OnDisable() override;

    MORE_FIELDS(engine::Widget, custom_x, custom_y, icon_panel, icon, bg, iconRotate_before, bgRotate_before,
                iconRotate_after, bgRotate_after)
    OPERATIONS(engine::Widget, ActiveClick, InactiveClick)

private:
    void LetGo();
    void TurnTo(float yaw);
    bool KeepOrRevert();  ///< false: there was no room
    void Keep();
    bool IsChoosingSlot() const;
    void StandBelowProduct();

    Vector2 oldPositionUI;  ///< of the handle at the press
};
