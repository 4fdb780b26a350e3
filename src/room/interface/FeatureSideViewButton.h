#pragma once
#include "room/interface/FeatureButton.h"

namespace Zimbrel_Zaduv {

/// Chooses between the plan and the four wall views. Wall 1 is the top of the plan, the others follow clockwise.
class FeatureSideViewButton : public FeatureButton {
public:
    enum class SIDE_VIEW { Top, Wall1, Wall2, Wall3, Wall4 };
    SIDE_VIEW side_view = SIDE_VIEW::Top;

    void SelectTopView() { Select(SIDE_VIEW::Top); }
    void SelectWall1View() { Select(SIDE_VIEW::Wall1); }
    void SelectWall2View() { Select(SIDE_VIEW::Wall2); }
    void SelectWall3View() { Select(SIDE_VIEW::Wall3); }
    void SelectWall4View() { Select(SIDE_VIEW::Wall4); }
    /// Does nothing for the view that is shown already.
    void Select(SIDE_VIEW view);

    /// Back to the plan.
    void Reset() override;
    void ActiveSelfFeature() override;
    void ActiveMode() override;

    OPERATIONS(FeatureButton, SelectTopView, SelectWall1View, SelectWall2View, SelectWall3View, SelectWall4View)
};

}  // namespace Zimbrel_Zaduv
