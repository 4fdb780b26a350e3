#pragma once
#include "room/editing/furniture/FurnitureGameObject.h"

/// A product that hangs on a wall, facing out of it. Its pivot is the middle of its back. In 3D it is see-through while
/// the camera looks at it from behind.
class WallFurnitureGameObject : public FurnitureGameObject {
public:
    Vector3 rightAxes;  ///< its right direction at the last press

    /// Its wall runs along z, and not along x.
    bool IsAlongZ() const;

    void OnSelect() override;
    void MouseDrag(bool isRayHit, const engine::RayHit& hit) override;
    bool IsHitRayCastSurface() const override;
    Vector3 OutOfSurface() const override { return Owner().Forward(); }
    void FindMaxMin() override;

    void CreateBounds() override { CreateBoundsOn(Face::lowZ); }
    void CreateBounds(bool) override { CreateBoundsOn(Face::highY); }
    bool IsBoundsDirectionMatch(const GameObject&, const GameObject&) const override { return true; }
    bool IsBoundsMinEquals(const FurnitureGameObject&) const override { return true; }

    void OnUpdate() override;

private:
    void TurnTo(Vector3 normal) override;
    void SlideOver(const engine::RayHit& hit);
};
