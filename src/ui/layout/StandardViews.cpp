// The layout panels that add nothing, or next to nothing, to their screens' records. Only scenes name them.
#include "core/AllKnown.h"
#include "ui/layout/ScreenView.h"
#include "ui/widgets/DropdownMenuController.h"

namespace Zimbrel_Zaduv {

// An empty body is enough for these views: the hooks around the record do nothing by default, so
// the record of the present device class and orientation is all that is applied.
class ChangeLanguageView : public ScreenView {};
class CollectionMenuView : public ScreenView {};
class CollectionView : public ScreenView {};
class DotMenuView : public ScreenView {};
class LoadRoomView : public ScreenView {};
class MenuView : public ScreenView {};
class RenderMenuView : public ScreenView {};
class RenderTaskDetailView : public ScreenView {};
class RenderingView : public ScreenView {};
class SaveAsMenuView : public ScreenView {};
class SendEmailView : public ScreenView {};
class SplashScreenView : public ScreenView {};
class VirtualRealityView : public ScreenView {};
class VrComponentView : public ScreenView {};

class DropdownMenuView : public ScreenView {
public:
    // Must be set before the first apply, which calls it without a test.
    Ref<DropdownMenuController> dropdownMenuController;

    // The menu follows the record, so it works on the layout just applied, and does so again at
    // each later apply.
    void ApplyPanel() override {
        ScreenView::ApplyPanel();
        dropdownMenuController->ApplyMenu();
    }
    MORE_FIELDS(ScreenView, dropdownMenuController)
};

// Lists every view class above, the dropdown one included. A view added here belongs in the list
// too.
static const AllKnown<ChangeLanguageView, CollectionMenuView, CollectionView, DotMenuView, DropdownMenuView,
                      LoadRoomView, MenuView, RenderMenuView, RenderTaskDetailView, RenderingView, SaveAsMenuView,
                      SendEmailView, SplashScreenView, VirtualRealityView, VrComponentView>
    known;

}  // namespace Zimbrel_Zaduv
