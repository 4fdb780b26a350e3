#pragma once
#include "core/Common.h"

namespace Zimbrel_Zaduv {

/// One page of the onboarding slides.
class SuggestInfo : public Component {
public:
    std::string suggest_key;
    Ref<GameObject> image_animation;  ///< the picture; none until its pack is loaded
    Ref<GameObject> image_content;    ///< its frame, with an aspect fitter
    bool isCreated = false;           ///< the picture is in place

    /// Gives the frame the picture's proportions.
    void ApplySuggest();

    MORE_FIELDS(Component, suggest_key, image_content)
};

}  // namespace Zimbrel_Zaduv
