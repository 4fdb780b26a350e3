/*
 * Fetches a pack by its key, gives its first controller to an animator and later takes the
 * controller away. Loading can be awaited and touches the animator only once the pack is open;
 * unloading returns at once and does its work after a delay.
 */
#include "core/hub/AnimationManagement.h"
#include "delivery/AssetManagement.h"
#include "engine/assets/Pack.h"
#include "engine/ui/Animator.h"

static const engine::Known<AnimationManagement> known;

Task<> AnimationManagement::LoadAnimation(Ref<engine::Animator> animator, std::string asset_key) {
    Log("SLoad Animation : {}", asset_key);
    const Ref<AssetStore> store = Zimbrel_Zaduv::AssetManagement::instance;
    const Shared<engine::Pack> pack = co_await store->GetAssetLocal(store->PathOf(asset_key));
    if (!pack) throw std::runtime_error("the pack " + asset_key + " cannot be opened");
    animator->SetController(pack->First<engine::AnimatorController>());
}

static Task<> ClearLater(Ref<engine::Animator> animator) {
    co_await Seconds(1);  // its screen is still fading
    animator->SetController(nullptr);
}

void AnimationManagement::UnloadAnimation(Ref<engine::Animator> animator) { Start(ClearLater(animator)); }
