#pragma once
#include "core/Common.h"

/// Keeps which of a room's floor and walls is the one in question.
class TargetController : public engine::Component {
public:
    static inline Ref<TargetController> instance;

    Ref<GameObject> floor, wall1, wall2, wall3, wall4;
    Ref<GameObject> currentTarget;

    /// "0" is the floor, "1" to "4" are the walls; any other text changes nothing.
    void ChangeTarget(const std::string& index);

    void OnStart() override { currentTarget = floor; }

    MORE_FIELDS(engine::Component, floor, wall1, wall2, wall3, wall4)
    OPERATIONS(engine::Component, ChangeTarget)
};
