#include "core/records/Orders.h"
#include "delivery/FirebaseProgressManagement.h"
#include "screens/account/ZimbrelLogin.h"
#include "tests/room/RoomTest.h"

namespace test {
namespace {

using RenderOrderTest = RoomTest;

TEST_F(RenderOrderTest, TheOpenRoomGoesIntoTheQueueAndToItsUserUnderOneKey) {
    Enter();
    Put("SOFA", {0, 0, 0});
    const auto orders = Zimbrel_Zaduv::FirebaseProgressManagement::instance;
    Zimbrel_Zaduv::ZimbrelLogin::instance->currentUser.userId = 7;
    orders->SetUser();
    std::string awaited;
    orders->taskSent.Add([&](std::string key) { awaited = std::move(key); });

    Finish(orders->SendTask());
    EXPECT_EQ(events.back(), "GoRendering");
    EXPECT_EQ(services.Read("Production/task"), services.Read("Production/user/7/task"));
    const JsonRender& order = orders->dicJsonTaskRender[awaited]->jsonRender;
    EXPECT_EQ(order.status, "new");
    EXPECT_EQ(order.products[0].original_sku, "SOFA");
}

}  // namespace
}  // namespace test
