/// The grids of projects and houses. Each is filled again only when the choice that it shows has changed.
#pragma once
#include "screens/selection/ListCells.h"
#include "ui/widgets/Adapter.h"

namespace com::kx::zimbrel::Project::Grids {

class ProjectGridAdapter : public GridAdapter<JsonProject, Zimbrel_Zaduv::ProjectInfo> {
public:
    Ref<Zimbrel_Zaduv::SelectViewController> selectViewController;
    List<std::string> listProject;
    std::string current_houseType = "-1", current_brandProject = "-1";  ///< what it was filled for

    void CreateProject();

private:
    List<JsonProject> FetchItems() override;
    void BindCell(Zimbrel_Zaduv::ProjectInfo& cell, JsonProject& project, int index) override;
};

}  // namespace com::kx::zimbrel::Project::Grids

namespace com::kx::zimbrel::House::Grids {

class HouseGridAdapter : public GridAdapter<JsonHouse, Zimbrel_Zaduv::HouseInfo> {
public:
    Ref<Zimbrel_Zaduv::SelectViewController> selectViewController;
    List<std::string> listHouse;
    std::string current_houseType = "-1", current_brandProject = "-1", current_project = "-1";

    void CreateHouse();
    /// As many cards a row as its width has room for.
    void UpdateCustomContentSpacing() override;

private:
    List<JsonHouse> FetchItems() override;
    void BindCell(Zimbrel_Zaduv::HouseInfo& cell, JsonHouse& house, int index) override;
};

}  // namespace com::kx::zimbrel::House::Grids
