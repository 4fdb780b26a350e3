#pragma once
#include "room/editing/Declarations.h"

/// Brings products into the room and takes them out, and shows the tools of the selected one.
class FurnitureController : public engine::Component {
public:
    static inline Ref<FurnitureController> instance;

    LayerMask layerMask;                       ///< what a new product may land on in the plan and wall views
    LayerMask perspectiveModeLayerMask_floor;  ///< this and the next two: the same in 3D, by its kind
    LayerMask perspectiveModeLayerMask_wall;
    LayerMask perspectiveModeLayerMask_ceiling;
    LayerMask predictLayer;                          ///< what a product of a stored design may turn out to overlap
    Shared<engine::Prefab> floorPrefab, wallPrefab;  ///< for trying things out: the keys C and V place them, where set
    Ref<GameObject> drawObjects;                     ///< the product made last
    Ref<Zimbrel_Zaduv::ManagementInfo> zaduv_info;

    /// Places a product of the catalogue where the middle of the screen shows its surface, and selects it. Where that
    /// place is taken, it gets the nearest free one.
    void CreateFurniture(const Shared<engine::Prefab>& furniture, const std::string& sku);
    /// By its view in the catalogue. In the plan such a product waits for the user to choose its slot.
    static bool HangsFromCeiling(const std::string& sku) { return MountOf(sku) == Mount::ceiling; }
    /// Makes a product of a stored design again. Nothing is selected and nothing recorded.
    void CreateFurnitureDefault(const Shared<engine::Prefab>& furniture, const std::string& sku, Vector3 position,
                                Vector3 eulerAngles, std::string layerName, int floorIndex,
                                const std::string& ceiling_key);
    /// Deletes the selected product, as do the keys Delete and X.
    void DeleteFurniture();
    /// Destroys every product that is shown.
    void ClearFurniture();
    /// The template of a product. Throws where it cannot be had.
    static Task<Shared<engine::Prefab>> LoadFurniture(std::string sku);

    void ShowFurnitureUI(Ref<FurnitureGameObject> furniture);
    void HideUI();
    void ShowCurtainUI(Ref<CurtainGameObject> curtain);
    void HideCurtainUI();

    bool PredictCollisions(const FurnitureGameObject& furniture) const;
    /// A moment after a product was placed, its creation is recorded unless it touches something.
    Routine WaitForInstatiate(Ref<FurnitureGameObject> furniture);
    void CheckStateInstatiate(Ref<FurnitureGameObject> furniture);

    void OnUpdate() override;

    MORE_FIELDS(engine::Component, layerMask, perspectiveModeLayerMask_floor, perspectiveModeLayerMask_wall,
                perspectiveModeLayerMask_ceiling, predictLayer, floorPrefab, wallPrefab, zaduv_info)
    OPERATIONS(engine::Component, DeleteFurniture)

private:
    enum class Mount { floor, wall, ceiling };

    static Mount MountOf(const std::string& sku);
    static std::string RestingLayer(Mount mount);
    engine::Ray PlacementRay();
    LayerMask SurfacesFor(Mount mount) const;
    std::optional<engine::RayHit> FindLanding(Mount mount);
    void LandInFreePlace(FurnitureGameObject& product, const engine::RayHit& middle, LayerMask surfaces);
    Ref<FurnitureGameObject> Instantiate(const engine::Prefab& furniture, const std::string& sku);
};
