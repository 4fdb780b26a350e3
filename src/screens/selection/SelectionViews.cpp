/*
 * Lays out the pages on the way to a room. Each view sets paddings and spacings for phone or
 * tablet, some before the recording step and some after it. Views whose content is built by a
 * controller tie their readiness to that controller's flag. The strip of logos belongs to the
 * project view, but the house view has it laid out too.
 */
#include "screens/selection/SelectionViews.h"

#include "core/AllKnown.h"
#include "screens/selection/BrandProjectInfo.h"
#include "screens/selection/SelectViewController.h"
#include "screens/selection/SelectionAdapters.h"
#include "screens/selection/house/HousePanelController.h"
#include "screens/selection/house/HouseSettingController.h"
#include "ui/widgets/DynamicSnapController.h"

namespace Zimbrel_Zaduv {

// Both widths are set before ApplyLogo uses them. Called for each new logo, and for all existing
// ones when the view is laid out.
void SelectProjectView::SizeLogo(BrandProjectInfo& logo) const {
    logo.beforeExpand = ByDevice(beforeExpand_phone, beforeExpand_tablet);
    logo.afterExpand = ByDevice(afterExpand_phone, afterExpand_tablet);
    logo.ApplyLogo();
}

void SelectProjectView::AfterRecord() {
    // Goes through every logo made, not just those the filter shows, so a hidden one has the right
    // widths when it comes back.
    for (const auto [sku, logo] : selectViewController->selectViewStructure.brandProjects_logo)
        SizeLogo(*logo->Find<BrandProjectInfo>());
    SetGroup(brandProjectLogo_content, ByDevice<Padding>({42, 42, 40, 45}, {71, 71, 35, 30}), ByDevice(30.f, 22.f));
}

class SelectBrandProjectView : public ScreenView {
public:
    Ref<SelectViewController> selectViewController;
    Ref<GameObject> brandProject_content;
    MORE_FIELDS(ScreenView, selectViewController, brandProject_content)

private:
    // The flag turns true only after the last brand cell is made, so the page does not count as
    // ready with half a list.
    bool IsReady() const override { return selectViewController->searchProjectCreated; }
    void AfterRecord() override {
        // The first value is for a phone, the second for a tablet; the same order holds in each
        // ByDevice here.
        SetGroup(brandProject_content, ByDevice<Padding>({42, 27, 25, 100}, {70, 57, 22, 100}), ByDevice(12.5f, 21.f));
    }
};

class SelectProjectTypeView : public ScreenView {
public:
    Ref<SelectViewController> selectViewController;
    Ref<GameObject> projectType_content;
    MORE_FIELDS(ScreenView, selectViewController, projectType_content)

private:
    // Follows the list of house types, which is built apart from that of brand projects.
    bool IsReady() const override { return selectViewController->searchProjectTypeCreated; }
    void AfterRecord() override {
        SetGroup(projectType_content, ByDevice<Padding>({42, 42, 25, 100}, {70, 70, 22, 100}), ByDevice(12.5f, 20.f));
    }
};

class SelectHouseView : public ScreenView {
public:
    Ref<com::kx::zimbrel::House::Grids::HouseGridAdapter> houseGridAdapter;
    /// Of the projects' page. The strip of logos is laid out by it, also while that is hidden.
    Ref<SelectProjectView> selectProjectView;
    MORE_FIELDS(ScreenView, houseGridAdapter, selectProjectView)

private:
    void BeforeRecord() override {
        SetList(houseGridAdapter, ByDevice<Padding>({22, 22, 15, 200}, {29, 29, 30, 200}), ByDevice(42.f, 55.f), 1);
    }
    void AfterRecord() override {
        // Counts the cards a row from the grid's width, so it comes after the paddings and spacing
        // set in BeforeRecord.
        houseGridAdapter->UpdateCustomContentSpacing();
        // The strip may hang on the house page while the projects' page is hidden, so its layout
        // is asked for here.
        selectProjectView->ApplyPanel();
    }
};

/// A page with a row of tabs at its top.
class TabbedView : public ScreenView {
protected:
    // Shared by the pages for settings and rooms, so a change here alters both rows of tabs.
    static void SetTabs(Ref<GameObject> row) {
        SetGroup(row, ByDevice<Padding>({42, 42, 45, 40}, {70, 70, 31, 26}), ByDevice(35.f, 27.f));
    }
};

class SelectHouseSettingView : public TabbedView {
public:
    Ref<HouseSettingController> houseSettingController;
    Ref<DynamicSnapController> dynamicSnapController;
    Ref<GameObject> houseSetting_content;
    // Names ScreenView and not TabbedView, which adds no fields of its own.
    MORE_FIELDS(ScreenView, houseSettingController, dynamicSnapController, houseSetting_content)

private:
    bool IsReady() const override { return houseSettingController->isHouseSettingCreated; }
    void BeforeRecord() override { SetTabs(houseSetting_content); }
    // The tabs are set before recording, the snapping panel after it.
    void AfterRecord() override { dynamicSnapController->ApplyPanel(); }
};

class SelectRoomView : public TabbedView {
public:
    Ref<HousePanelController> housePanelController;
    Ref<GameObject> floorSetting_content;
    MORE_FIELDS(ScreenView, housePanelController, floorSetting_content)

private:
    // Ready once the controller reports that opening the floor has finished, and only then are its
    // panels resized.
    bool IsReady() const override { return housePanelController->openFloorFinished; }
    void BeforeRecord() override { SetTabs(floorSetting_content); }
    void AfterRecord() override { housePanelController->ApplyResize(); }
};

// These two add nothing to ScreenView, but they need types of their own to be listed below.
class SelectLocationView : public ScreenView {};
class ProjectDetailView : public ScreenView {};

// Most of these classes are declared only in this file, so no other place can name them.
// TabbedView is left out, as it serves only as a base.
static const AllKnown<SelectBrandProjectView, SelectProjectTypeView, SelectProjectView, SelectHouseView,
                      SelectHouseSettingView, SelectRoomView, SelectLocationView, ProjectDetailView>
    known;

}  // namespace Zimbrel_Zaduv
