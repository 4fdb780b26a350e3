#pragma once
#include "core/Common.h"

namespace engine {
class Sprite;
}

/// On the object that a house's plan pack holds.
class HousePlanInfo : public Component {
public:
    Shared<engine::Sprite> image_bg, image;  ///< the plan's two layers
    std::string houseSku;                    ///< in lower case; the asset store sets it

    MORE_FIELDS(Component, image_bg, image, houseSku)
};
