#include "screens/account/menu/HamburgerMenuInfo.h"
#include "core/hub/Busy.h"
#include "core/hub/PopupManagement.h"
#include "core/state/UserManagement.h"
#include "delivery/AssetManagement.h"
#include "engine/input/Desktop.h"
#include "engine/ui/Drawer.h"
#include "engine/ui/Phrase.h"
#include "screens/home/HomeMenuController.h"
#include "screens/selection/SelectViewController.h"

namespace Zimbrel_Zaduv {

static const engine::Known<HamburgerMenuInfo> known;

void HamburgerMenuInfo::OnCreate() {
    UserManagement::userChanged.Add(this, [this] { HideContent(); });
}

Task<> HamburgerMenuInfo::SetHamburgerMenuSO() try {
    if (hamburgerMenuSO) co_return;
    const Ref<AssetManagement> store = AssetManagement::instance;
    const auto pack = co_await store->GetAssetLocal(store->PathOf("text/hamburgermenu"));
    if (pack) hamburgerMenuSO = co_await pack->FirstAsync<HamburgerMenuSO>();
} catch (const std::exception& error) {
    LogError("The side menu's pages cannot be loaded: {}", error.what());
}

Task<> HamburgerMenuInfo::ClickPanel(Ref<GameObject> panel) {
    if (!hamburgerMenuSO) {
        const Busy busy;
        co_await SetHamburgerMenuSO();
    }
    if (hamburgerMenuSO) panel->SetActive(true);
    else PopupManagement::instance->ShowResultPopup(engine::Say("common.failed"), engine::Say("menu.check-connection"));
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

void HamburgerMenuInfo::ClickBrandDirectory() const { engine::OpenAddress(brandDirectory_link); }
void HamburgerMenuInfo::ClickTornvale() const { engine::OpenAddress(kx_link); }

}  // namespace Zimbrel_Zaduv
