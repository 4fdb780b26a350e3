/*
 * Shows one brand project as a cell and hands a click on it to the SelectViewController by way of
 * Lead, either as a row or as a logo. The cell works from its own copy of the record in json.
 * SetDataBrandProject writes the choice into DataManagement, where key and name are set at once
 * and the picture may follow later.
 */
#include "screens/selection/BrandProjectInfo.h"

#include "core/hub/ScreenController.h"
#include "core/state/DataManagement.h"
#include "engine/ui/Image.h"
#include "engine/ui/Text.h"
#include "screens/selection/SelectViewController.h"
#include "screens/selection/Selection.h"

namespace Zimbrel_Zaduv {

static const engine::Known<BrandProjectInfo> known;

SelectionCell::Picture BrandProjectInfo::OwnPicture() const {
    const std::string& sku = json.brandProjectSku;
    return {icon, engine::Lower(sku), selection::PackKey("brandproject", sku, "icon"), false};
}

void BrandProjectInfo::ShowLogo(bool active) {
    selection::ShowChosen(active, beforeClick_effect, afterClick_effect);
    text_panel->SetActive(active);
    // Only the width changes. With the header's defaults a logo grows from 200 to 575 when it
    // becomes active.
    engine::ElementOf(*this).SetSize(engine::X, active ? afterExpand : beforeExpand);
    Log("{} is {} logo.", json.brandProjectSku, active ? "active" : "inactive");
    isActive = active;
}

void BrandProjectInfo::SelectBrandProject() {
    Log("Select BrandProject : {}", json.brandProjectSku);
    selectViewController->Lead("SelectBrandProject", json.brandProjectSku, "selection.project-gone",
                               [this] { selectViewController->SelectBrandProject(json.brandProjectSku); });
}

void BrandProjectInfo::SelectBrandProjectLogo() {
    Log("Select BrandProject : {}", json.brandProjectSku);
    selectViewController->Lead("SelectBrandProjectInProject", json.brandProjectSku, "selection.project-gone",
                               [this] { selectViewController->SelectBrandProjectLogo(json.brandProjectSku); });
}

Task<> BrandProjectInfo::SetDataBrandProject() {
    Log("Set Data BrandProject : {}", json.brandProjectSku);
    const Ref<DataManagement> data = DataManagement::instance;
    const std::string key = data->appDataKey.brandproject_key = engine::Lower(json.brandProjectSku);
    data->appDataName.brandproject_name = json.brandProjectNameEN;

    // Another brand project may be chosen while the picture loads, so the shared key is compared
    // with the one written above. Without this a late picture would end up beside another
    // project's name.
    const auto isChosen = [&] { return icon && data->appDataKey.brandproject_key == key; };
    co_await Until([&] { return !isChosen() || icon->GetSprite(); });
    // Asked again, because the wait also ends when the choice has moved on or the icon is gone.
    if (isChosen()) data->appDataSprite.brandproject_sprite = icon->GetSprite();
}

}  // namespace Zimbrel_Zaduv
