#include "screens/account/menu/HamburgerMenuInfo.h"
#include "core/helpers/Browse.h"
#include "core/hub/Attend.h"
#include "core/state/UserManagement.h"
#include "delivery/AssetManagement.h"
#include "engine/ui/Drawer.h"
#include "engine/ui/Phrase.h"
#include "screens/home/HomeMenuController.h"
#include "screens/selection/SelectViewController.h"

namespace Zimbrel_Zaduv {

static const engine::Known<HamburgerMenuInfo> known;

void HamburgerMenuInfo::OnCreate() {
    UserManagement::userChanged.Add(this, [this] { HideContent(); });
}

Task<> HamburgerMenuInfo::FetchPages() {
    const Ref<AssetManagement> store = AssetManagement::instance;
    const auto pack = co_await store->GetAssetLocal(store->PathOf("text/hamburgermenu"));
    if (pack) hamburgerMenuSO = co_await pack->FirstAsync<HamburgerMenuSO>();
    if (!hamburgerMenuSO) throw std::runtime_error("there are no pages for the side menu");
}

Task<> HamburgerMenuInfo::SetHamburgerMenuSO() try {
    if (!hamburgerMenuSO) co_await FetchPages();
} catch (const std::exception& error) {
    Log("The side menu's pages are fetched when one is opened: {}", error.what());
}

Task<> HamburgerMenuInfo::ClickPanel(Ref<GameObject> panel) {
    if (hamburgerMenuSO || co_await Attend(engine::Say("common.failed"), FetchPages())) panel->SetActive(true);
}

void HamburgerMenuInfo::HideContent() {
    for (const auto& page : content_panel->Children()) page->SetActive(false);
}

void HamburgerMenuInfo::StartDesign() {
    HideContent();
    uIDrawer->CloseAtOnce();
    HomeMenuController::instance->GoHome();
    SelectViewController::instance->SelectProjectByZimbrel();
}

void HamburgerMenuInfo::ClickBrandDirectory() const { Browse(brandDirectory_link); }
void HamburgerMenuInfo::ClickTornvale() const { Browse(kx_link); }

}  // namespace Zimbrel_Zaduv
