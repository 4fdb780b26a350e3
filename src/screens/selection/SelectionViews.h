/// The layout panels of the pages on the way to a room. Only the one that others call is declared here.
#pragma once
#include "ui/layout/ScreenView.h"

namespace Zimbrel_Zaduv {

class BrandProjectInfo;
class SelectViewController;

class SelectProjectView : public ScreenView {
public:
    Ref<SelectViewController> selectViewController;
    Ref<GameObject> brandProjectLogo_content;
    /// The widths of a logo at rest, and of the active one.
    float beforeExpand_phone = 200, afterExpand_phone = 575, beforeExpand_tablet = 200, afterExpand_tablet = 575;

    /// Gives it the widths of this device.
    void SizeLogo(BrandProjectInfo& logo) const;

    MORE_FIELDS(ScreenView, selectViewController, brandProjectLogo_content, beforeExpand_phone, afterExpand_phone,
                beforeExpand_tablet, afterExpand_tablet)

private:
    void AfterRecord() override;
};

}  // namespace Zimbrel_Zaduv
