// The layout panels of Home's tabs and drawers. Only scenes name them.
#include "ui/layout/ScreenView.h"
#include "ui/widgets/DynamicSnapController.h"

namespace Zimbrel_Zaduv {

class HomeFeedView : public ScreenView {};
class FilterCatalogView : public ScreenView {};

class InspirationView : public ScreenView {
public:
    Ref<DynamicSnapController> dynamicSnapController;

    void ApplyPanel() override {
        ScreenView::ApplyPanel();
        dynamicSnapController->ApplyPanel();
    }
    MORE_FIELDS(ScreenView, dynamicSnapController)
};

static const engine::Known<HomeFeedView> knownFeed;
static const engine::Known<FilterCatalogView> knownFilter;
static const engine::Known<InspirationView> knownInspiration;

}  // namespace Zimbrel_Zaduv
