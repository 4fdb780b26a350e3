#pragma once
#include "core/Common.h"

class FontManagementInfo;

namespace Zimbrel_Zaduv {

/// One of the slides for newcomers.
class SuggestInfo : public Component {
public:
    std::string suggest_key;
    Ref<GameObject> image_animation;  ///< the picture; none until its pack is loaded
    Ref<GameObject> image_content;    ///< its frame, with an aspect fitter
    Ref<FontManagementInfo> title_text, detail_text;
    bool isCreated = false;  ///< the picture is in place
    bool isSeen = false;     ///< it has been asked for

    /// Asks for the picture, once.
    void SeeContent();
    void LoadAsset();
    /// Gives the frame the picture's proportions.
    void ApplySuggest();

    MORE_FIELDS(Component, suggest_key, image_content, title_text, detail_text)
};

}  // namespace Zimbrel_Zaduv
