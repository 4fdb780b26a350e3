#pragma once
#include "core/records/Projects.h"
#include "screens/selection/SelectionCell.h"

namespace Zimbrel_Zaduv {

/// A brand project: a row of their list, or a logo of the strip, which widens to show its name when it is active.
class BrandProjectInfo : public SelectionCell {
public:
    Ref<engine::Image> icon;
    Ref<engine::Text> title_text, detail_text;
    // Of a logo.
    Ref<GameObject> text_panel;  ///< holds the two texts
    Ref<GameObject> beforeClick_effect, afterClick_effect;
    float beforeExpand = 200, afterExpand = 575;  ///< its two widths
    bool isActive = false;

    Ref<SelectViewController> selectViewController;
    JsonBrandProject json;

    void ActiveLogo() { ShowLogo(true); }
    void InactiveLogo() { ShowLogo(false); }
    void ApplyLogo() { ShowLogo(isActive); }

    void SelectBrandProject();
    void SelectBrandProjectLogo();
    /// Writes it into the selection: its picture as soon as that is there.
    Task<> SetDataBrandProject();

    MORE_FIELDS(SelectionCell, icon, title_text, detail_text, text_panel, beforeClick_effect, afterClick_effect,
                beforeExpand, afterExpand)
    OPERATIONS(SelectionCell, SelectBrandProject, SelectBrandProjectLogo)

private:
    Picture OwnPicture() const override;
    void ShowLogo(bool active);
};

}  // namespace Zimbrel_Zaduv
