#pragma once
#include "delivery/AssetStore.h"
#include "engine/ui/Phrase.h"

namespace engine {
class Image;
class Sprite;
class Text;
}  // namespace engine

/// On the object that a house's plan pack holds. When it is first shown it offers the plan twice, for either side.
class HousePlanInfo : public HousePlan {
public:
    Shared<engine::Sprite> image_bg, image;  ///< the plan's two layers; the upper one may be missing
    /// For the side that is shown mirrored: the lower layer with its lettering turned round. May be none.
    Shared<engine::Sprite> image_mirrored;
    Shared<engine::Sprite> image_th, image_mirrored_th;  ///< the lower layer lettered in Thai. May be none
    Ref<GameObject> panelL, panelR;

    void OnStart() override;

    MORE_FIELDS(Component, image_bg, image, image_mirrored, image_th, image_mirrored_th, houseSku)

private:
    Ref<GameObject> SetPanel(const GameObject& box, const std::string& side, const engine::Phrase& title);
};

/// One of the two. A tap chooses the house on that side.
class HousePlanPanelInfo : public Component {
public:
    Ref<GameObject> panel;  ///< keeps the plan's shape
    Ref<engine::Text> text;
    Ref<engine::Image> image_bg, image;
    std::string houseSku;
    Ref<GameObject> housePanelL, housePanelR;  ///< each is made at the first choice

    void OpenHouseLPanel();
    void OpenHouseRPanel();

    void OnDestroy() override;

    MORE_FIELDS(Component, panel, text, image_bg, image)
    OPERATIONS(Component, OpenHouseLPanel, OpenHouseRPanel)

private:
    void Choose(const std::string& mode, Ref<GameObject>& housePanel, GameObject& parent);
};
