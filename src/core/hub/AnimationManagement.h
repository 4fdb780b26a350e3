#pragma once
#include "core/Common.h"

namespace engine {
class Animator;
}

/// Gives the two waiting screens their animations, out of packs and only for as long as they are shown.
class AnimationManagement : public Component {
public:
    static inline Ref<AnimationManagement> instance;

    Ref<engine::Animator> houseLoading, rendering;

    Task<> Setup() { co_return; }
    /// Fails where the pack cannot be had; the animator then keeps what it has.
    Task<> LoadAnimation(Ref<engine::Animator> animator, std::string asset_key);
    /// A second later it takes away whatever the animator plays by then.
    void UnloadAnimation(Ref<engine::Animator> animator);

    MORE_FIELDS(Component, houseLoading, rendering)
};
