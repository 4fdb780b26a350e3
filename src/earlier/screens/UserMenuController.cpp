#include "earlier/screens/UserMenuController.h"
#include "earlier/core/UserManagement.h"
#include "earlier/devtools/TestManagement.h"
#include "engine/ui/ScrollView.h"

static const engine::Known<UserMenuInfo> knownItem;
static const engine::Known<UserMenuController> knownMenu;

static constexpr float rowHeight = 80;

static bool BelongsInMenu(const UserMenuInfo& item, bool isInRoom) {
    if (item.forRoomPanel && !isInRoom) return false;
    if (TestManagement::instance && TestManagement::instance->isTest) return true;
    return !item.forTestUser && !(item.forUser && UserManagement::instance->isGuestUser);
}

void UserMenuInfo::ClickMenu() { UserMenuController::instance->ClickMenuButton(index); }

void UserMenuController::SetListMenuHome() {
    Log("Set ListMenuHome");
    SetListMenu(false);
}

void UserMenuController::SetListMenuRoom() {
    Log("Set ListMenuRoom");
    SetListMenu(true);
}

void UserMenuController::SetListMenu(bool isInRoom) {
    ClearListMenu();
    for (const Ref<GameObject> row : allMenu) {
        UserMenuInfo& item = *row->Find<UserMenuInfo>();
        row->SetActive(BelongsInMenu(item, isInRoom));
        if (!row->IsActive()) continue;
        item.index = int(listMenu.size());
        listMenu.push_back(row);
    }
    PlaceRows();
}

void UserMenuController::CloseListMenu() {
    for (int index = 0; index < int(listMenu.size()); ++index)
        if (PanelOf(index) && PanelOf(index)->IsActive()) CloseMenuPanel(index);
}

void UserMenuController::ClearListMenu() {
    CloseListMenu();
    listMenu.clear();
}

void UserMenuController::ClickMenuButton(int index) {
    if (!PanelOf(index)) return;
    if (PanelOf(index)->IsActive()) CloseMenuPanel(index);
    else OpenMenuPanel(index);
}

void UserMenuController::OpenMenuPanel(int index) {
    Log("Open panel index : {}", index);
    PanelOf(index)->SetActive(true);
    PlaceRows();
}

void UserMenuController::CloseMenuPanel(int index) {
    Log("Close panel index : {}", index);
    PanelOf(index)->SetActive(false);
    PlaceRows();
}

Ref<GameObject> UserMenuController::PanelOf(int index) const { return listMenu[index]->Find<UserMenuInfo>()->panel; }

void UserMenuController::PlaceRows() const {
    float height = 0;
    for (int index = 0; index < int(listMenu.size()); ++index) {
        engine::Element& row = engine::ElementOf(*listMenu[index]);
        row.SetAnchoredPosition({0, -height - rowHeight / 2});
        row.SetSizeDelta({0, rowHeight});
        height += rowHeight;
        if (const auto panel = PanelOf(index); panel && panel->IsActive()) height += engine::ElementOf(*panel).Size().y;
    }
    scrollRect->content->SetSize(engine::Y, height);
}
