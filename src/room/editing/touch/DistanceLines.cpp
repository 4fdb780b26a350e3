/// The part of the TouchController that measures from a pressed product to what stands around it.
#include "engine/physics/Collider.h"
#include "engine/physics/Physics.h"
#include "engine/pictures/Camera.h"
#include "engine/pictures/LineRenderer.h"
#include "engine/ui/Text.h"
#include "room/editing/Editing.h"
#include "room/editing/furniture/CeilingFurnitureGameObject.h"
#include "room/editing/furniture/WallFurnitureGameObject.h"
#include "room/editing/touch/TouchController.h"

namespace {

enum Line { upLine, downLine, leftLine, rightLine };

void ShowLabel(Ref<engine::Text> label, bool isShown) {
    if (label) label->Owner().SetActive(isShown);
}

/// How far the way is free over this height, upwards if it is positive. A table's top fits between any two rays, so
/// each box along the way gets one of its own.
std::optional<float> FreeWay(Vector3 from, Vector3 direction, float height) {
    std::optional<float> nearest;
    const auto look = [&](float above) {
        const float length = nearest.value_or(editing::rayLength);
        if (const auto hit = engine::Raycast({from + editing::up * above, direction}, length)) nearest = hit->distance;
    };
    look(0);
    if (height == 0) return nearest;
    const Vector3 way = direction * nearest.value_or(editing::rayLength) + editing::up * height;
    const Vector3 half(glm::max(glm::abs(glm::dvec3(way)) / 2., 0.01));
    for (const auto& thing : engine::OverlapBox(from + way / 2, half, {1, 0, 0, 0}, LayerMask::All())) {
        const float middle = float(thing->Around().low.y + thing->Around().high.y) / 2 - from.y;
        look(std::clamp(middle, std::min(height, 0.f), std::max(height, 0.f)));
    }
    return nearest;
}

/// From there to the top or the foot of a product, short of what it touches.
float HeightFrom(float start, const GameObject& product, bool isUpwards) {
    constexpr float margin = 0.02f;
    float end = start;
    for (const auto& box : product.FindAll<engine::BoxCollider>()) {
        const engine::physics::Extent& around = box->Around();
        end = isUpwards ? std::max(end, float(around.high.y) - margin) : std::min(end, float(around.low.y) + margin);
    }
    return end - start;
}

}  // namespace

void TouchController::OnLateUpdate() {
    const auto furniture = current.As<FurnitureGameObject>();
    if (!furniture) return;

    if (furniture->isAvailiable && furniture->isClick) {
        if (furniture.As<WallFurnitureGameObject>()) DrawWallDistantLine();
        else if (furniture.As<CeilingFurnitureGameObject>() && editing::Is3DView()) DrawCeilDistantLine();
        else DrawDistantLine();
    } else {
        HideDistantLine();
    }

    if (furniture->isAvailiable) furniture->ShowSuccessOutline();
    else furniture->ShowDangerOutline();
}

void TouchController::HideDistantLine() {
    for (const auto& line : lines) line->SetEnabled(false);
    for (const auto& label : {textUp, textDown, textLeft, textRight}) ShowLabel(label, false);
}

void TouchController::DrawDistantLine() { DrawLevelLines(0.05f); }

void TouchController::DrawCeilDistantLine() { DrawLevelLines(-0.035f); }

void TouchController::DrawLevelLines(float aboveProduct) {
    const FurnitureGameObject& furniture = *current.As<FurnitureGameObject>();
    const Vector3 middle = furniture.Owner().Position();
    const Vector3 high = furniture.maxBound->Position(), low = furniture.minBound->Position();
    const float y = middle.y + aboveProduct, height = HeightFrom(y, furniture.Owner(), aboveProduct > 0);
    DrawLine({middle.x, y, high.z}, {0, 0, 1}, lines[upLine], textUp, height);
    DrawLine({middle.x, y, low.z}, {0, 0, -1}, lines[downLine], textDown, height);
    DrawLine({low.x, y, middle.z}, {-1, 0, 0}, lines[leftLine], textLeft, height);
    DrawLine({high.x, y, middle.z}, {1, 0, 0}, lines[rightLine], textRight, height);
}

void TouchController::DrawWallDistantLine() {
    constexpr float offWall = 0.01f;
    const WallFurnitureGameObject& furniture = *current.As<WallFurnitureGameObject>();
    const GameObject& object = furniture.Owner();
    const Vector3 base = object.Position() + object.Forward() * offWall, upwards = object.Up(), right = object.Right();
    const Vector3 high = furniture.maxBound->Position() - base, low = furniture.minBound->Position() - base;
    const bool isAlongZ = furniture.IsAlongZ();
    DrawLine(base + upwards * high.y, upwards, lines[upLine], textUp);
    DrawLine(base + upwards * low.y, -upwards, lines[downLine], textDown);
    DrawLine(base + right * (isAlongZ ? low.z : low.x), -right, lines[leftLine], textLeft);
    DrawLine(base + right * (isAlongZ ? high.z : high.x), right, lines[rightLine], textRight);
}

void TouchController::DrawLine(Vector3 origin, Vector3 direction, Ref<engine::LineRenderer> line,
                               Ref<engine::Text> text, float height) {
    const auto way = FreeWay(origin, direction, height);
    line->SetEnabled(way.has_value());
    ShowLabel(text, way.has_value());
    if (!way) return Log("not reflect");

    const Vector3 end = origin + direction * *way;
    line->SetPosition(0, origin);
    line->SetPosition(1, end);
    if (!text) return;
    text->SetText(fmt::format("{:.1f}", *way));
    const auto camera = engine::Camera::Main() ? engine::Camera::Main() : currentCamera;
    const Vector3 onScreen = camera->WorldToScreenPoint((origin + end) * 0.5f);
    text->Owner().SetPosition({onScreen.x, onScreen.y, 0});
}
