#include "core/records/Orders.h"
#include "delivery/FirebaseProgressManagement.h"
#include "screens/account/ZimbrelLogin.h"
#include "tests/support/RoomTest.h"

namespace test {
namespace {

class RenderOrderTest : public RoomTest {
protected:
    void SetUp() override {
        Enter();
        Put("SOFA", {0, 0, 0});
        Zimbrel_Zaduv::ZimbrelLogin::instance->currentUser.userId = 7;
        orders->SetUser();
    }

    const Ref<Zimbrel_Zaduv::FirebaseProgressManagement> orders = Zimbrel_Zaduv::FirebaseProgressManagement::instance;
};

TEST_F(RenderOrderTest, TheOpenRoomGoesIntoTheQueueAndToItsUserUnderOneKey) {
    std::string awaited;
    orders->taskSent.Add([&](std::string key) { awaited = std::move(key); });

    Finish(orders->SendTask());
    EXPECT_EQ(events.back(), "GoRendering");
    EXPECT_EQ(services.Read("Production/task"), services.Read("Production/user/7/task"));
    const JsonRender& order = orders->dicJsonTaskRender[awaited]->jsonRender;
    EXPECT_EQ(order.status, "new");
    EXPECT_EQ(order.products[0].original_sku, "SOFA");
}

TEST_F(RenderOrderTest, WhoWaitsForAnOrderThatIsRefusedIsLedBackToThePreview) {
    services.intercept = [](const engine::HttpRequest& request) {
        return request.method == "PATCH" ? std::optional(MemoryServices::Reply(403)) : std::nullopt;
    };
    EXPECT_FALSE(Finish(orders->SendTask()));
    EXPECT_EQ(events.back(), "GoPreview");
    EXPECT_EQ(TakeErrors().size(), 1);
}

}  // namespace
}  // namespace test
