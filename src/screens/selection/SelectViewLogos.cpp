// SelectViewController: the strip of logos. Each logo is made once; those that a filter leaves out are hidden.
#include "core/hub/ScreenController.h"
#include "engine/ui/Group.h"
#include "engine/ui/ScrollView.h"
#include "screens/selection/BrandProjectInfo.h"
#include "screens/selection/SelectViewController.h"
#include "screens/selection/Selection.h"
#include "screens/selection/SelectionViews.h"
#include "ui/widgets/ScrollViewController.h"

namespace Zimbrel_Zaduv {

// The strip is one object that moves between two panels, so it is reached through the
// ScreenController and not through a page.
static GameObject& Strip() { return *ScreenController::instance->brandProjectLogo_scroll; }

// A key found among the brand projects lists all logos and ends the filter; another key is taken
// as a house type. If that type is already the current one, the logos and the active one stay as
// they are, and only the scroll is refreshed.
void SelectViewController::OpenBrandProjectLogo(const std::string& key) {
    SetupSelectStructure();
    if (Projects().dicJsonBrandProject.ContainsKey(key)) {
        InstantiateBrandProjectLogo(Projects().dicJsonBrandProject.Keys());
        // The logos must be made first, since this looks one up in the map that making them fills.
        ActivateLogo(selectViewStructure.brandProjects_logo[key]->Find<BrandProjectInfo>());
        current_houseType = selection::all;
    } else if (key != current_houseType) {
        const auto& brandsByType = Projects().jsonTypeStructure.jsonHouseTypeStructure.dicBrandProjectStructure;
        ActivateLogo(InstantiateBrandProjectLogo(brandsByType[key].list));
        // Set last: if the type lists no brand project, the call above throws and the old type
        // stays, so the same key is tried again next time.
        current_houseType = key;
    }
    Start(RefreshBrandProjectLogoContent());
}

// Hides what was shown, then shows what is listed. The map of made logos only grows here, while
// that of shown ones is rebuilt at each call.
Ref<BrandProjectInfo> SelectViewController::InstantiateBrandProjectLogo(const List<std::string>& listSku) {
    auto& made = selectViewStructure.brandProjects_logo;
    auto& shown = selectViewStructure.current_brandProjects_logo;
    for (const auto [sku, logo] : shown) logo->SetActive(false);
    shown.Clear();

    const ScreenController& screens = *ScreenController::instance;
    // A logo that exists is moved to the number of logos shown so far: the third of the list finds
    // two before it and gets index 2.
    for (const std::string& sku : listSku) {
        if (!made.ContainsKey(sku)) {
            const GameObject& prefab = *(brandProjectLogo_prefab ? brandProjectLogo_prefab : screens.bPinP_box);
            const auto logo = MakeBrandCell(prefab, *screens.bPinP_content, Projects().dicJsonBrandProject[sku]);
            // A new logo needs its widths now; the view's own pass sizes just those that are in
            // the map at that time.
            selectProjectView->SizeLogo(*logo);
            made.Add(sku, &logo->Owner());
        } else made[sku]->SetSiblingIndex(shown.Count());
        shown.Set(sku, made[sku])->SetActive(true);
    }
    // Goes by the order of the children in the strip, not by listSku. An empty list leaves none
    // active and ends in the exception.
    for (const auto& logo : screens.bPinP_content->Children())
        if (logo->IsActive()) return logo->Find<BrandProjectInfo>();
    throw std::runtime_error("no brand project is listed");
}

/// The strip scrolls until the logo comes first, or as far as it can.
void SelectViewController::ActivateLogo(Ref<BrandProjectInfo> logo) {
    // Checked before anything changes, so a throw leaves the former logo active and
    // current_brandProject untouched.
    if (!Projects().jsonBrandProjectStructure.dicProjectStructure.ContainsKey(logo->json.brandProjectSku))
        throw std::runtime_error(logo->json.brandProjectSku + " has no projects");
    if (current_logo) current_logo->InactiveLogo();
    current_logo = logo;
    logo->ActiveLogo();
    current_brandProject = logo->json.brandProjectSku;

    engine::ScrollView& strip = *Strip().Find<engine::ScrollView>();
    // The logo's left edge less the padding, so the first logo gives 0. With an edge at 642, a
    // padding of 42 and an end at 500, the offset 600 is cut to 500. The outer max keeps it from
    // going below 0, even if the end is negative.
    const double offset =
        engine::ElementOf(*logo).InParent().corner.x - strip.content->Find<engine::Group>()->GetPadding().left;
    strip.SetOffset(engine::X, std::max(0., std::min(offset, strip.End(engine::X))));
}

void SelectViewController::SelectBrandProjectLogo(std::string brandProject_key) {
    // If the logo's brand has no projects this throws, and OpenCurrentBrand is not reached.
    ActivateLogo(selectViewStructure.brandProjects_logo[brandProject_key]->Find<BrandProjectInfo>());
    OpenCurrentBrand();
}

// Started without being awaited: the caller goes on at once, and the refresh follows a quarter of
// a second later.
Task<> SelectViewController::RefreshBrandProjectLogoContent() {
    co_await Seconds(0.25);
    Strip().Find<ScrollViewController>()->ForceRefreshScroll();
}

// Takes the whole strip along, with its logos and the active one, so nothing has to be built again
// for the other page.
void SelectViewController::MoveBrandProjectLogoToProject() {
    Strip().SetParent(*ScreenController::instance->bPinP_panel);
}

void SelectViewController::MoveBrandProjectLogoToHouse() {
    Strip().SetParent(*ScreenController::instance->bPinH_panel);
}

}  // namespace Zimbrel_Zaduv
