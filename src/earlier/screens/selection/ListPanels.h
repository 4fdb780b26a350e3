/// The three chained lists of the earlier screens: brand projects, a brand project's projects, a project's houses.
/// The last two are made at the first choice, and kept.
#pragma once
#include "core/records/Catalogue.h"
#include "core/state/AppPanelController.h"
#include "earlier/screens/selection/ScrollViewManagement.h"

/// Enters a panel in the app state, and closes the one that was there: not every way home has done that.
inline void TakePlace(Ref<IPanelController>& place, Ref<IPanelController> panel) {
    if (const auto before = std::exchange(place, panel)) before->Logout();
}

class ListPanel : public Component {
public:
    Ref<engine::ScrollView> scrollRect;
    std::optional<ScrollViewManagement> scrollViewManager;  ///< has the cells

    void OnUpdate() override;

    MORE_FIELDS(Component, scrollRect)

protected:
    /// Begins an empty list.
    void SetUp(List<Ref<GameObject>> parents, float rowHeight);
    /// A hidden copy of the box in the next place, named after the SKU.
    Ref<GameObject> AddCell(const GameObject& box, const std::string& sku);

private:
    List<Ref<GameObject>> columns;
};

class BrandProjectController : public ListPanel {
public:
    void CreateBrandProject();
    void BackToHome();

    void OnStart() override { CreateBrandProject(); }
    /// All lists begin anew where there is a newer catalogue, and for another user.
    void OnEnable() override;

    OPERATIONS(ListPanel, BackToHome)

private:
    Shared<PatchSO> catalogue;  ///< that it shows
    std::string user;           ///< whose choices the lists hold
};

class ProjectController : public ListPanel, public IPanelController {
public:
    Ref<GameObject> panelL, panelR;  ///< the columns

    /// A SKU without a record is logged and left out.
    void Fill(const JsonBrandProject& brand);
    void BackToSelectBrandProject();
    void Logout() override { Owner().SetActive(false); }

    MORE_FIELDS(ListPanel, panelL, panelR)
    OPERATIONS(ListPanel, BackToSelectBrandProject)
};

class HouseController : public ListPanel, public IPanelController {
public:
    Ref<GameObject> content;    ///< the one column
    Ref<GameObject> planPanel;  ///< of the card that was opened last

    /// A SKU without a record is logged and left out.
    void Fill(const std::string& brandProjectSku, const JsonProject& project);
    void CloseOtherPlanPanel();
    void BackToSelectProject();
    void Logout() override { Owner().SetActive(false); }

    MORE_FIELDS(ListPanel, content)
    OPERATIONS(ListPanel, BackToSelectProject)
};
