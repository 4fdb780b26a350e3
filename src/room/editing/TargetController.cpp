#include "room/editing/TargetController.h"

static const engine::Known<TargetController> known;

void TargetController::ChangeTarget(const std::string& index) {
    const std::array targets{floor, wall1, wall2, wall3, wall4};
    for (std::size_t i = 0; i < targets.size(); ++i)
        if (index == std::to_string(i)) currentTarget = targets[i];
}
