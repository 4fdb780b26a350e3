#include "screens/account/SuggestInfo.h"

#include "engine/pictures/Texture.h"
#include "engine/ui/Group.h"
#include "engine/ui/Image.h"

namespace Zimbrel_Zaduv {

static const engine::Known<SuggestInfo> known;

void SuggestInfo::ApplySuggest() {
    const float aspect = image_animation->Find<engine::Image>()->GetSprite()->Aspect();
    image_content->Find<engine::AspectFitter>()->SetRatio(aspect);
    Log("Done Apply Suggest");
}

}  // namespace Zimbrel_Zaduv
