#include "room/editing/furniture/DirectionButton.h"

#include "core/hub/RoomSceneHost.h"
#include "core/records/Catalogue.h"
#include "core/state/AppState.h"
#include "engine/pictures/Camera.h"
#include "room/editing/Editing.h"
#include "room/editing/furniture/WallFurnitureGameObject.h"
#include "room/scene/CamerasController.h"

static const engine::Known<DirectionButton> known;

bool DirectionButton::ShowCase(Ref<FurnitureGameObject> furniture) {
    if (furniture.As<WallFurnitureGameObject>()) return false;
    const auto& catalogue = RoomSceneHost::Active()->State().Products();
    // A stored design may hold a product that the catalogue no longer lists.
    const JsonProduct* product = catalogue.dicProduct.Find(furniture->product_sku);
    if (!product) return false;
    const std::string category = engine::Lower(product->category.categoryNameEN);
    return category == "table" || category == "wardrobe" || category == "storage furniture";
}

void DirectionButton::SetUp(Ref<FurnitureGameObject> furniture) {
    isShow = ShowCase(furniture);
    directionPoint->SetActive(isShow);
    if (isShow) currentFurniture = &furniture->Owner();
}

void DirectionButton::OnLateUpdate() {
    if (isShow && currentFurniture) DirectionFurniture();
}

void DirectionButton::DirectionFurniture() {
    constexpr float ringWidth = 100;  // screen units
    constexpr float height = 7;       // above every product, and below the plan camera
    const engine::Camera& camera = *CamerasController::instance->currentCam->Find<engine::Camera>();
    const Vector3 onScreen = target->Position(), halfRing{ringWidth / 2, 0, 0};
    target_point = camera.ScreenToWorldPoint(onScreen);
    start_point = camera.ScreenToWorldPoint(onScreen - halfRing);
    end_point = camera.ScreenToWorldPoint(onScreen + halfRing);

    const float span = start_point.x - end_point.x;
    radius = span * ringWidth / 2;
    icon_circle->SetLocalScale({span, span, span});

    const float yaw = currentFurniture->EulerAngles().y;
    Owner().SetPosition({target_point.x, height, target_point.z});
    Owner().SetEulerAngles({90, 0, -yaw});
    directionPoint->SetEulerAngles({0, 0, -yaw});
}
