// The layout panels of Home's tabs and drawers. Only scenes name them.
#include "core/AllKnown.h"
#include "ui/layout/ScreenView.h"
#include "ui/widgets/DynamicSnapController.h"

namespace Zimbrel_Zaduv {

class HomeFeedView : public ScreenView {};
class FilterCatalogView : public ScreenView {};
class InspirationView : public GalleryView {};

static const AllKnown<HomeFeedView, FilterCatalogView, InspirationView> known;

}  // namespace Zimbrel_Zaduv
