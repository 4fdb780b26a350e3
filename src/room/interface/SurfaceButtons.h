/// The tool bar's buttons that open the catalogue drawer for something other than furniture.
#pragma once
#include "room/interface/FeatureFurnitureButton.h"

namespace Zimbrel_Zaduv {

/// Lamps for the ceiling slots, in the plan of a room that has some.
class FeatureCeilingButton : public FeatureFurnitureButton {
public:
    void ActiveSelfFeature() override;
    void ActiveMode() override;
    void OpenFurnitureCatalog() override;

private:
    static bool IsOfUse();
};

/// Cloth for the curtains, wherever they can be seen.
class FeatureCurtainButton : public FeatureFurnitureButton {
public:
    void ActiveSelfFeature() override;
    void ActiveMode() override;
    void OpenFurnitureCatalog() override;

private:
    static bool IsOfUse();
};

/// Paper and paint for walls and ceilings, in every view but the plan.
class FeatureWallpaperButton : public FeatureFurnitureButton {
public:
    void ActiveSelfFeature() override;
    void ActiveMode() override;
    void OpenFurnitureCatalog() override;
};

/// A catalogue that the tool bar never offers. A screen opens it by a control of its own, and gives it its `view_key`.
class UnlistedFeatureButton : public FeatureFurnitureButton {
public:
    void ActiveSelfFeature() override { Offer(false); }
    void ActiveMode() override { ShowInUse(false); }
};

/// The lamps of one kind of ceiling slot.
class LampGroupButton : public UnlistedFeatureButton {
public:
    void BackToMenu() override { CloseFurnitureCatalog(); }
};

class FeatureChandelierButton : public LampGroupButton {};
class FeaturePendantButton : public LampGroupButton {};

/// Floors. Customers have the one that their house comes with; the staff choose it with the default design.
class FeatureFloorButton : public UnlistedFeatureButton {
public:
    FeatureFloorButton() { view_key = "Material-Floor"; }
    void OpenFurnitureCatalog() override;
};

}  // namespace Zimbrel_Zaduv
