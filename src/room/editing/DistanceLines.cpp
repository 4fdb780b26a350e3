/// The part of the TouchController that measures from a pressed product to what stands around it.
#include "engine/physics/Physics.h"
#include "engine/pictures/Camera.h"
#include "engine/pictures/LineRenderer.h"
#include "engine/ui/Text.h"
#include "room/editing/CeilingFurnitureGameObject.h"
#include "room/editing/Editing.h"
#include "room/editing/TouchController.h"
#include "room/editing/WallFurnitureGameObject.h"

namespace {

enum Line { upLine, downLine, leftLine, rightLine };

void ShowLabel(Ref<engine::Text> label, bool isShown) {
    if (label) label->Owner().SetActive(isShown);
}

/// Whether the way back, from the surface to the product, is about as long.
bool IsConfirmed(const engine::RayHit& hit, Vector3 direction) {
    constexpr float tolerance = 0.1f;
    const auto back = engine::Raycast({hit.point, -direction}, hit.distance + 2 * tolerance);
    return !back || std::abs(back->distance - hit.distance) < tolerance;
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
    const float height = middle.y + aboveProduct;
    DrawLine({middle.x, height, high.z}, {0, 0, 1}, lines[upLine], textUp);
    DrawLine({middle.x, height, low.z}, {0, 0, -1}, lines[downLine], textDown);
    DrawLine({low.x, height, middle.z}, {-1, 0, 0}, lines[leftLine], textLeft);
    DrawLine({high.x, height, middle.z}, {1, 0, 0}, lines[rightLine], textRight);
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
                               Ref<engine::Text> text) {
    const auto hit = engine::Raycast({origin, direction}, editing::rayLength);
    line->SetEnabled(hit.has_value());
    ShowLabel(text, hit.has_value());
    if (!hit || !IsConfirmed(*hit, direction)) Log("not reflect");
    if (!hit) return;

    line->SetPosition(0, origin);
    line->SetPosition(1, hit->point);
    if (!text) return;
    text->SetText(fmt::format("{:.1f}", Distance(origin, hit->point)));
    const auto camera = engine::Camera::Main() ? engine::Camera::Main() : currentCamera;
    const Vector3 onScreen = camera->WorldToScreenPoint((origin + hit->point) * 0.5f);
    text->Owner().SetPosition({onScreen.x, onScreen.y, 0});
}
