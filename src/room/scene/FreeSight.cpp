#include "room/scene/FreeSight.h"

#include "engine/physics/Physics.h"
#include "engine/pictures/Camera.h"
#include "engine/pictures/MeshRenderer.h"
#include "engine/pictures/Obstruction.h"
#include "room/editing/furniture/FurnitureController.h"
#include "room/editing/furniture/FurnitureGameObject.h"

#include <numbers>

namespace {

constexpr float atTheEye = 0.35f, nearby = 1.6f;  ///< metres
/// That one product may take from nearby. There are more sides to a view all round.
constexpr float mostAhead = 0.2f, mostAllRound = 0.1f;

/// Through all parts of the picture.
std::vector<Vector3> LooksAhead(const engine::Camera& camera) {
    constexpr int columns = 32, rows = 18;
    const Vector2 size = camera.ViewSize();
    std::vector<Vector3> looks;
    for (int row = 0; row < rows; ++row)
        for (int column = 0; column < columns; ++column)
            looks.push_back(
                camera
                    .ScreenPointToRay({size.x * (float(column) + 0.5f) / columns, size.y * (float(row) + 0.5f) / rows})
                    .direction);
    return looks;
}

/// Evenly spread, along a spiral from top to bottom.
std::vector<Vector3> LooksAround() {
    constexpr int count = 1200;
    constexpr float turn = 2 * std::numbers::pi_v<float> / std::numbers::phi_v<float>;
    std::vector<Vector3> looks;
    for (int i = 0; i < count; ++i) {
        const float up = 1 - 2 * (float(i) + 0.5f) / count, flat = std::sqrt(1 - up * up), around = turn * float(i);
        looks.push_back({flat * std::sin(around), up, flat * std::cos(around)});
    }
    return looks;
}

}  // namespace

FreeSight::FreeSight(const engine::Camera& camera, View view) {
    const std::vector<Vector3> looks = view == View::Ahead ? LooksAhead(camera) : LooksAround();
    for (const auto& product : engine::world.FindAll<FurnitureGameObject>()) {
        const engine::Obstruction way =
            engine::ObstructionBy(product->Owner(), camera.Owner().Position(), looks, nearby);
        if (way.distance > atTheEye && way.share < (view == View::Ahead ? mostAhead : mostAllRound)) continue;
        for (const auto& renderer : product->Owner().FindAllInChildren<engine::MeshRenderer>())
            if (renderer->IsEnabled()) hidden.push_back(renderer);
    }
    for (const auto& renderer : hidden) renderer->SetEnabled(false);
}

FreeSight::~FreeSight() {
    for (const auto& renderer : hidden)
        if (renderer) renderer->SetEnabled(true);
}

float ShareOfCloseProducts(const engine::Camera& camera) {
    constexpr float close = 1.75f;  // metres
    const std::vector<Vector3> looks = LooksAhead(camera);
    const auto isTaken = [&](const Vector3& look) {
        return engine::Raycast({camera.Owner().Position(), look}, close, FurnitureController::instance->predictLayer)
            .has_value();
    };
    return float(std::ranges::count_if(looks, isTaken)) / float(looks.size());
}
