// Whoever waits in the room while the network is away.
#include "core/state/DataManagement.h"
#include "engine/device/Device.h"
#include "engine/ui/Script.h"
#include "products/ProductPacks.h"
#include "program/RoomSteps.h"
#include "room/scene/RoomController.h"
#include "tests/support/AppTest.h"
#include "tests/support/DiskSpace.h"

namespace {

using namespace engine;
using testing::HasSubstr;

class Waits : public test::AppTest {
public:
    Waits() {
        SignInNew();
        AddRoomSteps();
        Finish(PlayScript("room H1 bedroom1"));
        Tap("ViewLesson/Exit");
        services.isDown = true;
        device::PretendOnline(false);
    }
    ~Waits() override { device::PretendOnline({}); }

    /// What is said, after no more than half a minute.
    std::string Answer() {
        const double begun = GameTime();
        std::string said = TakePopup();
        EXPECT_LT(GameTime() - begun, 30);
        EXPECT_FALSE(IsShown("Overlay") || IsShown("PanelProgress/Veil"));
        return said;
    }
};

TEST_F(Waits, ADesignThatLacksItsProductsLeavesTheOneOnShow) {
    const auto room = RoomController::instance;
    const JsonDefaultValue shown = *Zimbrel_Zaduv::DataManagement::instance->current_jsonDefaultValue;
    JsonDefaultValue other;
    other.products.emplace_back().original_sku = "SF002";
    room->LoadUserRoomData(other, "");
    EXPECT_THAT(Answer(), HasSubstr("You are offline"));
    EXPECT_TRUE(room->Shows(shown));

    services.isDown = false;
    device::PretendOnline(true);
    const test::DiskSpace full(100);
    room->LoadUserRoomData(other, "");
    EXPECT_THAT(Answer(), HasSubstr("Your device may be full"));
    EXPECT_TRUE(room->Shows(shown));
    TakeErrors();
}

TEST_F(Waits, ADesignStandsHoweverLongItTakesToComeOverASlowLine) {
    services.isDown = false;
    device::PretendOnline(true);
    services.packSpeed = 960;  // of 142 KB
    JsonDefaultValue design;
    design.products.emplace_back().original_sku = "SF002";
    const auto room = RoomController::instance;
    room->LoadUserRoomData(design, "");
    const double begun = GameTime();
    ASSERT_TRUE(StepUntil([&] { return !room->IsAtWork(); }, 200));
    EXPECT_GT(GameTime() - begun, 130);
    EXPECT_FALSE(IsShown("ResultPopup"));
    EXPECT_EQ(room->furniture->ChildCount(), 1);
}

TEST_F(Waits, AProductThatTheDeviceLacksIsSaidToBeOutOfReach) {
    Task<bool> placing = products::Place("SF002");
    EXPECT_THAT(Answer(), HasSubstr("You are offline"));
    EXPECT_FALSE(Finish(std::move(placing)));
    TakeErrors();
}

}  // namespace
