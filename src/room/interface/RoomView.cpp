// The layout panels of the room's screens.
#include "room/interface/RoomView.h"

#include "core/AllKnown.h"
#include "room/interface/RoomUIController.h"
#include "ui/lessons/TutorialManagement.h"
#include "ui/widgets/DynamicSnapController.h"

namespace Zimbrel_Zaduv {

void RoomView::ApplyPanel() {
    ScreenView::ApplyPanel();
    roomUIController->ApplyFeaturePanel();
}

class TutorialView : public ScreenView {
public:
    void ApplyPanel() override {
        ScreenView::ApplyPanel();
        TutorialManagement::instance->ApplyTutorialPanel();
    }
};

class PreviewView : public GalleryView {};
class ProductDetailView : public ScreenView {};
class ProductListView : public ScreenView {};

static const AllKnown<RoomView, TutorialView, PreviewView, ProductDetailView, ProductListView> known;

}  // namespace Zimbrel_Zaduv
