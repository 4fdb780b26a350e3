#pragma once
#include "room/editing/furniture/FurnitureGameObject.h"

/// A product that hangs from the ceiling by the middle of its top. In 3D it is dragged like any other; in the plan it
/// hangs in a slot, and a touch opens the choice among the slots.
class CeilingFurnitureGameObject : public FurnitureGameObject {
public:
    std::string ceiling_key;  ///< of the slot that it hangs in, else empty

    /// That of the slots that it may hang in: its slot's key, or else its category in the catalogue.
    std::string SlotKind() const;

    void TouchDown() override;
    void OnSelect() override;
    void OnUnSelect() override;
    void MouseDrag(bool isRayHit, const engine::RayHit& hit) override;
    bool IsHitRayCastSurface() const override;

    ProductPlace Place() const override;
    void SetPlace(const ProductPlace& place) override;

    void CreateBounds() override { CreateBoundsOn(Face::highY); }
    void CreateBounds(bool) override { CreateBoundsOn(Face::lowZ); }

    MORE_FIELDS(FurnitureGameObject, ceiling_key)

private:
    void TurnTo(Vector3) override {}
};
