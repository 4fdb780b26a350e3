#include "core/records/JsonEvent.h"
#include "devtools/TestManagement.h"
#include "tests/support/CoreTest.h"

namespace {

using testing::Contains, testing::HasSubstr, testing::Not;

class Analytics : public test::CoreTest {
public:
    Analytics() {
        settings->appInfo->isPostEvent = true;
        user->token_type = "Bearer";
        user->access_token = services.AddUser("nok@example.com").token;
    }
};

TEST_F(Analytics, AnEventReachesTheWebApiWithoutThePassword) {
    JsonRender order;
    order.user_data.email = "nok@example.com";
    order.user_data.password = order.user_data.password_confirmation = "secret";

    Finish(user->PostEvent("Room", "render", "render_client", data->appDataKey, "SF1", "-1", order));

    ASSERT_EQ(services.requests.size(), 1u);
    const engine::HttpRequest& request = services.requests[0];
    EXPECT_EQ(request.url, user->urlApi + "/v1.0/events");
    EXPECT_EQ(engine::HeaderOf(request.headers, "Authorization"), "Bearer " + user->access_token);
    EXPECT_THAT(request.body, testing::StartsWith(
                                  R"({"pageName":"Room","eventName":"render","type":"render_client","brandId":-1,)"
                                  R"("projectId":-1,"houseId":-1,"roomId":-1,"productId":-1,"mirror":"","app_keys":)"));
    const auto event = JsonEvent::CreateFromJSON(request.body);
    EXPECT_EQ(event.app_keys, data->appDataKey);
    EXPECT_EQ(event.product_key, "SF1");
    EXPECT_EQ(event.jsonRender.value().user_data.email, "nok@example.com");
    EXPECT_THAT(request.body, Not(HasSubstr("secret")));
    EXPECT_THAT(Lines(), Contains("Success PostEvent!!"));
}

TEST_F(Analytics, NothingIsSentWhenSwitchedOffOrFromAStation) {
    settings->appInfo->renderMode = true;
    Finish(user->PostEvent("UI", "a", "uiEvent", {}));
    settings->appInfo->renderMode = settings->appInfo->isPostEvent = false;
    Finish(user->PostEvent("UI", "a", "uiEvent", {}));
    EXPECT_TRUE(services.requests.empty());
}

TEST_F(Analytics, TheLoadTestCountsEachPostOnce) {
    const auto harness = Spawn<Zimbrel_Zaduv::TestManagement>();
    const auto post = [&] { Finish(user->PostEventTest("Test", "TestEvent", "testEvent", {}, "-1", "-1", {}, 0)); };
    post();
    user->access_token = "refused";
    post();
    services.isDown = true;
    post();
    EXPECT_EQ(harness->index_success_event, 1);
    EXPECT_EQ(harness->index_fail_event, 2);
}

}  // namespace
