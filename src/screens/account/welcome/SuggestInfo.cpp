/*
 * Fetches a slide's picture at most once and fits its frame to the picture's proportions.
 */
#include "screens/account/welcome/SuggestInfo.h"

#include "core/helpers/FontManagementInfo.h"
#include "delivery/AssetManagement.h"
#include "engine/pictures/Texture.h"
#include "engine/ui/Group.h"
#include "engine/ui/Image.h"

namespace Zimbrel_Zaduv {

static const engine::Known<SuggestInfo> known;

void SuggestInfo::SeeContent() {
    // The flag is set before the key is looked at, so suggest_key must be in place by the first
    // call.
    if (!std::exchange(isSeen, true)) LoadAsset();
}

void SuggestInfo::LoadAsset() {
    if (suggest_key.empty()) return;
    AssetManagement& store = *AssetManagement::instance;
    store.LoadSuggestAsset(this, image_content, store.PathOf("onboarding/" + suggest_key));
}

void SuggestInfo::ApplySuggest() {
    // Needs image_animation, so it can only run once the pack is loaded.
    const float aspect = image_animation->Find<engine::Image>()->GetSprite()->Aspect();
    image_content->Find<engine::AspectFitter>()->SetRatio(aspect);
    Log("Done Apply Suggest");
}

}  // namespace Zimbrel_Zaduv
