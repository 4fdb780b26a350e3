/// The strip of cards under the project map.
#pragma once
#include "core/records/Projects.h"
#include "screens/selection/SelectionCell.h"
#include "ui/widgets/Adapter.h"

namespace Zimbrel_Zaduv {

class MapController;

/// The card of one project.
class MapInfo : public SelectionCell {
public:
    Ref<engine::Image> image;
    Ref<engine::Text> brandProject_text, project_text;
    Ref<GameObject> beforeClick_effect, afterClick_effect;
    Ref<GameObject> text_panel;     ///< what only the chosen card shows
    Ref<GameObject> navigate_icon;  ///< only on the chosen card of a project with a place
    Ref<GameObject> noPlace_panel;  ///< only on the chosen card of one without a place

    Ref<MapController> mapController;
    JsonProject jsonProject;
    JsonBrandProject jsonBrandProject;

    void SetName();
    std::string GetAssetKey() const;
    void ActiveLogo() { ShowLook(true); }
    void InactiveLogo() { ShowLook(false); }

    void ClickMapInfo();
    /// Leads to the project's houses.
    void ClickSeeMore();
    void ClickMapNavigate();

    MORE_FIELDS(SelectionCell, image, brandProject_text, project_text, beforeClick_effect, afterClick_effect,
                text_panel, navigate_icon, noPlace_panel)
    OPERATIONS(SelectionCell, ClickMapInfo, ClickSeeMore, ClickMapNavigate)

private:
    Picture OwnPicture() const override;
    void ShowLook(bool isChosen);
    void OpenBrandProject() const;
};

}  // namespace Zimbrel_Zaduv

namespace com::kx::zimbrel::Map::Grids {

class MapGridAdapter : public GridAdapter<JsonProject, Zimbrel_Zaduv::MapInfo> {
public:
    Ref<Zimbrel_Zaduv::MapController> mapController;
    List<std::string> listProjectSku;

    void CreateMap() { Refill(); }

private:
    List<JsonProject> FetchItems() override;
    void BindCell(Zimbrel_Zaduv::MapInfo& cell, JsonProject& project, int index) override;
};

}  // namespace com::kx::zimbrel::Map::Grids
