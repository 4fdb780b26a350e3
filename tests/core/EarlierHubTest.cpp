/*
 * Drives ScreenController in a small interface built by hand and checks the event it reports, the
 * lifting of one element over another and the change between the home and room forms of bar and
 * menu. The fixture creates the controllers as members and then joins them in its constructor, so
 * a test only adds menu items and calls the hub. What the hub posts ends in the in-memory
 * services, where the test reads it back.
 */
#include "core/records/JsonEvent.h"
#include "earlier/core/DataManagement.h"
#include "earlier/core/DrawerUserController.h"
#include "earlier/core/ScreenController.h"
#include "earlier/core/SettingApp.h"
#include "earlier/core/UserManagement.h"
#include "earlier/screens/TopBarController.h"
#include "earlier/screens/UserMenuController.h"
#include "engine/input/Screen.h"
#include "engine/ui/ScrollView.h"
#include "tests/support/InterfaceTest.h"
#include "tests/support/MemoryServices.h"

namespace {

using engine::Orientation, engine::screen;
using testing::ElementsAre;

class EarlierHub : public test::InterfaceTest {
public:
    // The members below are built before this body runs, so hub, bar and menu already exist and
    // only need joining.
    EarlierHub() {
        Spawn<SettingApp>()->appInfo->isPostEvent = true;
        Spawn<DataManagement>()->appDataKey.room_key = "foyer";
        user->urlApi = engine::Services().api;

        hub->viewTopBar = &bar->Owner();
        // The list holds the addresses of the bar's fields, so the assignment fills the fields
        // themselves; with copies of them the bar would keep its empty references.
        for (auto* part : {&bar->pnlHome, &bar->pnlRoom, &bar->pnlTool, &bar->pnlTool2, &bar->favorite})
            *part = root.AddChild("Part");
        hub->drawerUser = root.AddChild("Drawer");
        hub->drawerUser->Add<DrawerUserController>()->panelUser = &menu->Owner();
        menu->scrollRect = menu->Owner().Add<engine::ScrollView>();
        menu->scrollRect->content = root.AddElement("Rows");
    }
    // A row is entered twice, as a child of the scrolled content and in allMenu, and its info
    // component is returned for the test to set its flags.
    Ref<UserMenuInfo> AddItem() {
        menu->allMenu.push_back(menu->scrollRect->content->AddChild("Item"));
        return menu->allMenu.back()->Add<UserMenuInfo>();
    }

    // Declared first, so that it is there before the controllers are created and outlives them.
    test::MemoryServices services;
    Ref<UserManagement> user = Spawn<UserManagement>();
    Ref<ScreenController> hub = Spawn<ScreenController>();
    Ref<TopBarController> bar = root.AddChild("Bar")->Add<TopBarController>();
    Ref<UserMenuController> menu = root.AddChild("Menu")->Add<UserMenuController>();
};

TEST_F(EarlierHub, EveryEventReachesTheAnalytics) {
    std::string sent;
    // Names are appended, not assigned, so an event announced twice would give
    // "SelectRoomSelectRoom" and fail.
    const auto listening = engine::screenEvents.Subscribe([&](const std::string& name) { sent += name; });
    user->isGuestUser = false;
    hub->CallEvent("SelectRoom");
    Step(3);

    EXPECT_EQ(sent, "SelectRoom");
    const auto event = JsonEvent::CreateFromJSON(services.requests.at(0).body);
    EXPECT_EQ(event.pageName + " " + event.eventName + " " + event.type + " " + event.app_keys.room_key,
              "UI SelectRoom callEvent foyer");
}

TEST_F(EarlierHub, ALiftedElementLiesOverWhatCoveredIt) {
    Element& button = AddBox(root, "Button", {{0, 0}, {100, 100}});
    Element& shade = AddBox(root, "Shade", {{0, 0}, {500, 500}});
    // The element is lowered before it was ever lifted, which must do no harm. It is then lifted
    // twice and lowered once, and one lowering must suffice: lifts are not counted.
    hub->RemoveCanvasComponent(&button);
    hub->AddCanvasComponent(&button);
    hub->AddCanvasComponent(&button);
    EXPECT_EQ(engine::ElementAt({50, 50}), &button);
    hub->RemoveCanvasComponent(&button);
    EXPECT_EQ(engine::ElementAt({50, 50}), &shade);
}

TEST_F(EarlierHub, TheRoomIsHeldSidewaysAndHasItsOwnBarAndMenu) {
    // helpItem gets neither flag and stays in the menu throughout, so its position shows how much
    // is laid out above it.
    const auto roomItem = AddItem(), helpItem = AddItem(), userItem = AddItem();
    roomItem->forRoomPanel = userItem->forUser = true;
    roomItem->panel = &AddEmpty(engine::ElementOf(*roomItem), "Panel", {{}, {100, 200}});
    roomItem->panel->SetActive(false);
    const auto rowOf = [](Ref<UserMenuInfo> item) { return engine::ElementOf(*item).AnchoredPosition().y; };

    hub->OpenRoomPanel();
    EXPECT_THAT(TakeErrors(), ElementsAre("Device Portrait"));
    EXPECT_TRUE(screen.IsSideways() && bar->pnlRoom->IsActive() && !bar->pnlHome->IsActive());
    EXPECT_FALSE(userItem->Owner().IsActive());
    roomItem->ClickMenu();
    // Above helpItem stand roomItem and its opened panel, 200 high. Once the room is closed
    // roomItem is hidden, and the same row moves up to -40.
    EXPECT_EQ(rowOf(helpItem), -320);
    Pass(2.1);
    EXPECT_FALSE(screen.IsRotationAllowed(Orientation::Portrait));

    user->exitRoom = true;
    hub->CloseRoomPanel();
    // Leaving the room permits portrait again but does not itself turn the screen, so both hold at
    // once.
    EXPECT_TRUE(screen.IsSideways() && screen.IsRotationAllowed(Orientation::Portrait));
    EXPECT_FALSE(user->exitRoom || roomItem->Owner().IsActive() || roomItem->panel->IsActive());
    EXPECT_EQ(rowOf(helpItem), -40);
}

}  // namespace
