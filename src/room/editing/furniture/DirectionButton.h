#pragma once
#include "room/editing/Declarations.h"

/// A ring under a fixed point of the screen whose pointer shows where the selected product faces. It is for products
/// that look alike from all sides in the plan: tables, wardrobes and storage furniture.
class DirectionButton : public engine::Component {
public:
    Ref<GameObject> target;          ///< an element of the interface: the indicator lies under it
    Ref<GameObject> icon_circle;     ///< the ring, kept 100 screen units wide
    Ref<GameObject> directionPoint;  ///< the pointer

    Ref<GameObject> currentFurniture;
    bool isShow = false;             ///< it follows `currentFurniture`
    Vector3 target_point;            ///< in the world, under the target
    Vector3 start_point, end_point;  ///< 50 screen units to its left and its right
    float radius = 0;

    void SetUp(Ref<FurnitureGameObject> furniture);
    /// Whether this product gets the pointer.
    bool ShowCase(Ref<FurnitureGameObject> furniture);
    void DirectionFurniture();

    void OnLateUpdate() override;

    MORE_FIELDS(engine::Component, target, icon_circle, directionPoint)
};
