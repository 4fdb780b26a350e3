/*
 * Turns the selected product by a round button that stands near it on the screen: a drag turns it
 * freely, a tap goes to the next step of 22.5 degrees. OnPointerDown opens the edit and notes the
 * angles that both start from, so it has to come first. A drag is kept or reverted on release,
 * while a tap into a neighbour stays as it is for the next tap to go on. Between presses
 * OnLateUpdate moves the button along with the product.
 */
#include "room/editing/furniture/RotateButton.h"

#include "engine/pictures/Camera.h"
#include "engine/ui/Image.h"
#include "room/editing/Editing.h"
#include "room/editing/furniture/WallFurnitureGameObject.h"
#include "room/editing/touch/EditingHint.h"
#include "room/editing/touch/ToolController.h"
#include "room/editing/touch/TouchController.h"
#include "room/editing/undo/UndoController.h"
#include "ui/lessons/Tutorial3DPages.h"

static const engine::Known<RotateButton> known;

namespace {

constexpr float tapStep = 22.5f;      ///< degrees
constexpr float smallestStep = 0.1f;  ///< a tap that would turn less goes on to the step after

Vector2 Flat(Vector3 point) { return {point.x, point.y}; }

Vector2 OnScreen(const GameObject& object) {
    return Flat(TouchController::instance->currentCamera->WorldToScreenPoint(object.Position()));
}

/// Degrees from one direction on the screen to another, clockwise.
float ClockwiseAngle(Vector2 from, Vector2 to) {
    // With y pointing up, from (1, 0) to (0, -1) gives atan2(1, 0), which is 90. The result lies
    // between -180 and 180.
    return glm::degrees(std::atan2(to.x * from.y - to.y * from.x, Dot(from, to)));
}

bool IsCovered(const engine::Rectangle& place) {
    const ToolController& tools = *ToolController::instance;
    return std::ranges::any_of(
        std::array{tools.infoButton, tools.pendantButton, tools.chandelierButton, tools.deleteButton},
        [&](const auto& tool) {
            return tool && tool->IsActive() && engine::ElementOf(*tool).OnScreen().Overlaps(place);
        });
}

Ref<Furniture3DTutorialPage> Tutorial() { return FindTutorialPage<Furniture3DTutorialPage>("furniture3d"); }

}  // namespace

void RotateButton::SetUp(Ref<FurnitureGameObject> furniture) {
    const bool canTurn = !furniture.As<WallFurnitureGameObject>();
    Owner().Find<engine::Image>()->SetEnabled(canTurn);
    icon_panel->SetActive(canTurn);
    // Null for a wall product, which makes the pointer and frame methods return early.
    currentFurniture = canTurn ? furniture : nullptr;
    isClick = false;
}

void RotateButton::ActiveClick() {
    icon->SetColor(iconRotate_after);
    bg->SetColor(bgRotate_after);
}

void RotateButton::InactiveClick() {
    icon->SetColor(iconRotate_before);
    bg->SetColor(bgRotate_before);
}

void RotateButton::OnLateUpdate() {
    if (!currentFurniture || isSelected) return;
    icon_panel->SetActive(!currentFurniture->isClick);  // it stands where a pressed product shows a distance
    if (currentFurniture->isDrag) isClick = false;
    // After a tap the button stays put, so that the next tap meets it although the turned
    // footprint has another reach. Dragging the product or the button, or a new SetUp, lets it
    // follow again.
    if (!isClick) StandBelowProduct();
}

/// It stays inside its parent, and clear of the product's other tools, which lie over it: below the product, or else
/// beside it, or above it.
void RotateButton::StandBelowProduct() {
    const Vector2 middle = OnScreen(currentFurniture->Owner());
    Vector2 reach;
    for (const auto& corner : currentFurniture->bounds) {
        const Vector2 way = OnScreen(*corner) - middle;
        // The farthest corner on either side counts, so the reach is the same to the left and
        // right, and up and down.
        reach = {std::max(reach.x, std::abs(way.x)), std::max(reach.y, std::abs(way.y))};
    }
    const engine::Rectangle area = On().In()->OnScreen();
    const Vector2 size = On().Size(), low = area.corner + size / 2, high = area.Far() - size / 2;
    const auto inside = [&](Vector2 place) {
        return Vector2{std::clamp(place.x, low.x, high.x), std::clamp(place.y, low.y, high.y)};
    };
    const Vector2 below{middle.x + custom_x, middle.y - reach.y + custom_y};
    const Vector2 aside{std::copysign(reach.x + size.x / 2, area.Middle().x - middle.x), 0};
    const Vector2 beside{middle.x + aside.x, below.y};
    // For a button of 40 in an area of 800 by 600, no custom offset, a middle of (600, 50) and a
    // reach of (60, 45), `below` is at height 5, under the limit of 20. The button goes beside,
    // towards the area's middle, to (520, 20). If that is covered, (680, 20) follows, then (600,
    // 95) above.
    Vector2 place = inside(below.y < low.y ? beside : below);
    for (const Vector2 other : {beside, beside - aside * 2.f, middle * 2.f - below})
        if (IsCovered({place - size / 2, size})) place = inside(other);
    Owner().SetPosition({place.x, place.y, 0});
}

void RotateButton::OnPointerDown(const engine::PointerEvent&) {
    if (!currentFurniture) return;
    ActiveClick();
    isSelected = true;
    isDrag = false;
    TouchController::instance->isPointerDoingUIFunction = true;
    oldPositionUI = Flat(Owner().Position());

    FurnitureGameObject& product = *currentFurniture;
    UndoController::instance->edit.Begin(product);
    oldRotation = product.Owner().EulerAngles();
    // After a tap that turned it into something, the last good angles are still those from before.
    if (product.isAvailiable) product.lastRotation = oldRotation;
    product.oldAvailiable = product.isAvailiable;
}

void RotateButton::OnDrag(const engine::PointerEvent& event) {
    if (!isSelected || !currentFurniture) return;
    isDrag = true;
    isClick = false;
    Owner().SetPosition({event.position.x, event.position.y, 0});
    const Vector2 middle = OnScreen(currentFurniture->Owner());
    // Measured from the press and not from the last event, so no error adds up. From right of the
    // product to straight below it is 90 degrees, which takes a yaw of 30 to 120.
    TurnTo(oldRotation.y + ClockwiseAngle(oldPositionUI - middle, event.position - middle));
}

void RotateButton::OnPointerUp(const engine::PointerEvent&) {
    if (!isSelected) return;
    Log("On PointerUp");
    // Comes before the other checks, so that the button and the pointer flag are released even
    // when the product is gone.
    LetGo();
    if (!currentFurniture) return;
    if (!isDrag || IsChoosingSlot()) return;
    const bool isKept = KeepOrRevert();
    if (!isKept) EditingHint::Tell(&EditingHint::noRoom);
    if (const auto page = Tutorial(); page && isKept && editing::Is3DView()) page->DoRotate1Tutorial(true);
}

void RotateButton::OnTap(const engine::PointerEvent&) {
    // OnPointerUp leaves `isDrag` set, so a tap reported at the end of a drag is dropped here and
    // the flag cleared.
    if (std::exchange(isDrag, false) || !currentFurniture) return;
    Log("Click Rotate");
    isClick = true;
    Log("Befoew Rotate Y : {}", oldRotation.y);
    // From 30 degrees this gives 45. From 44.95 it gives 45 too, less than the smallest step away,
    // so the next line goes on to 67.5.
    float target = std::ceil(oldRotation.y / tapStep) * tapStep;
    if (std::abs(target - oldRotation.y) < smallestStep) target += tapStep;
    Log("After Rotate Y : {}", target);
    TurnTo(target);
    // Where it now touches something, the turn stays visible but is not remembered: `lastRotation`
    // keeps the last good angles and the edit stays open, so further taps can turn it past the
    // neighbour.
    if (!currentFurniture->isHit) Keep();
    if (const auto page = Tutorial()) page->DoRotate2Tutorial(true);
}

/// The product was deselected under the finger, by an undo key for one.
void RotateButton::OnDisable() {
    if (isSelected) LetGo();
}

void RotateButton::LetGo() {
    InactiveClick();
    isSelected = false;
    // OnDisable leads here as well, possibly when there is no controller left.
    if (TouchController::instance) TouchController::instance->isPointerDoingUIFunction = false;
}

void RotateButton::TurnTo(float yaw) {
    FurnitureGameObject& product = *currentFurniture;
    product.Owner().SetEulerAngles({0, yaw, 0});
    product.UpdateContact();
    // A turn leaves the position alone, so contact decides without another look for the surface.
    product.isAvailiable = !product.isHit;
}

bool RotateButton::KeepOrRevert() {
    FurnitureGameObject& product = *currentFurniture;
    product.UpdateContact();
    if (!product.isHit) return Keep(), true;
    product.Owner().SetEulerAngles(oldRotation);
    product.UpdateContact();
    // Follows UpdateContact, which may itself change the validity of a product on trial.
    product.isAvailiable = product.oldAvailiable;
    return false;
}

void RotateButton::Keep() {
    currentFurniture->lastRotation = currentFurniture->Owner().EulerAngles();
    // While a slot is being chosen the edit stays open.
    if (!IsChoosingSlot()) UndoController::instance->edit.Finish();
}

/// Turning the lamp is part of that choice.
bool RotateButton::IsChoosingSlot() const { return !TouchController::instance->current; }
