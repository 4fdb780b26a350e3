/// The feed's section of the houses that are visited most.
#pragma once
#include "core/records/Projects.h"
#include "ui/widgets/Adapter.h"

namespace engine {
class Image;
class Text;
}  // namespace engine
namespace Zimbrel_Zaduv {
class SelectViewController;
}
class HomeTrendingController;

class HomeTrendingInfo : public Component {
public:
    Ref<engine::Image> image;
    Ref<engine::Text> title_text, detail_text;
    Ref<HomeTrendingController> homeTrendingController;
    JsonHouse json;

    std::string GetAssetKey() const;
    void SetName();
    /// Selects the house in the first of its projects.
    void SelectTrending();

    MORE_FIELDS(Component, image, title_text, detail_text)
    OPERATIONS(Component, SelectTrending)
};

class TrendingGridAdapter : public GridAdapter<JsonHouse, HomeTrendingInfo> {
public:
    List<std::string> listTrending;  ///< house SKUs, in either case
    Ref<HomeTrendingController> homeTrendingController;

    void CreateTrending() { Refill(); }

private:
    List<JsonHouse> FetchItems() override;
    void BindCell(HomeTrendingInfo& cell, JsonHouse& house, int) override;
};

class HomeTrendingController : public Component {
public:
    Ref<GameObject> panel;
    Ref<TrendingGridAdapter> trendingGridAdapter;
    Ref<Zimbrel_Zaduv::SelectViewController> selectViewController;  ///< set by the feed
    List<std::string> listTrending;

    void CreatePanel(List<std::string> houses);

    MORE_FIELDS(Component, panel, trendingGridAdapter)
};
