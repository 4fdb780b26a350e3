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

}  // namespace Zimbrel_Zaduv
