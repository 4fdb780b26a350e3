#pragma once
#include "core/records/Orders.h"
#include "ui/widgets/Abilities.h"

namespace engine {
class Image;
class Text;
}  // namespace engine

namespace Zimbrel_Zaduv {

/// One of the small pictures of a card.
class MyRenderSupportImageInfo : public Component {
public:
    Ref<engine::Image> support_image;
    MORE_FIELDS(Component, support_image)
};

/// The card of one render order. It follows that order by itself, and an order counts as read once its card has shown
/// it finished.
class MyRenderInfo : public Component, public IOptionable {
public:
    Ref<engine::Text> titleProject_text, titleHouse_text, dateTime_text;
    Ref<GameObject> rendering_panel, content_panel, failure_panel;  ///< one of them is shown
    Ref<GameObject> dropdown_panel;                                 ///< the dots
    Ref<engine::Image> main_image;
    List<Ref<MyRenderSupportImageInfo>> supportImages;

    Shared<JsonTaskRender> json;

    void Show(Shared<JsonTaskRender> order);
    /// A finished order's detail, or a failed one's products, from where it is ordered again.
    void OennRenderTaskInfo();
    void ClickDotMenu();
    Vector3 DotMenuPosition() override { return dropdown_panel->Position(); }

    void OnUpdate() override;
    MORE_FIELDS(Component, titleProject_text, titleHouse_text, dateTime_text, rendering_panel, content_panel,
                failure_panel, dropdown_panel, main_image, supportImages)
    OPERATIONS(Component, OennRenderTaskInfo, ClickDotMenu)

private:
    void SetText();
    void ShowPictures();
};

}  // namespace Zimbrel_Zaduv
