#pragma once
#include "core/Common.h"

/// Shows another object for as long as its own is shown. Unlike a child, that one stays where it is when this one
/// moves.
class ShownAlong : public Component {
public:
    Ref<GameObject> other;

    void OnEnable() override;
    void OnDisable() override;

    MORE_FIELDS(Component, other)
};
