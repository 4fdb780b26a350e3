#include "core/state/UserManagement.h"
#include "tests/delivery/UserSyncTest.h"

namespace test {
namespace {

using engine::Write;

class OrderTest : public UserSyncTest {
protected:
    static JsonRender Order(std::string status, const List<std::string>& files = {}) {
        JsonRender order;
        order.status = std::move(status);
        for (const std::string_view kind : JsonRenderAsset::groups) order.dicRenderAsset.Add(std::string(kind));
        for (const std::string& key : files) {
            JsonAssetManifest& entry = order.dicRenderAsset["LQ"].dicAssetManifest.Add(key);
            entry.assetByteLength = 4;
            entry.s3Bucket_name = Z::AwsManagement::MainBucket();
        }
        return order;
    }
    std::string StatusOf(const std::string& key) const { return orders->dicJsonTaskRender[key]->jsonRender.status; }
};

TEST_F(OrderTest, FollowsAnOrderToItsEndAndListsTheFilesThatTheDeviceLacks) {
    std::vector<std::string> heard;
    orders->taskCreated.Add([&](auto order) { heard.push_back("created " + order->jsonRender.status); });
    orders->taskUpdated.Add([&](auto order) { heard.push_back("updated " + order->jsonRender.status); });
    orders->taskRemoved.Add([&](auto order) { heard.push_back("removed " + order->keyTask); });
    engine::files::Write(info->saveUrl + "/Task/whole", "1234");
    engine::files::Write(info->saveUrl + "/Task/cut", "12");

    Store("task/T1", Order("new"));
    Store("task/T1", Order("Error Send Email"));
    EXPECT_EQ(StatusOf("T1"), "new");
    Store("task/T1", Order("Done", {"whole", "cut", "missing", "../Asset/patch", "/etc/passwd", "a//b"}));
    EXPECT_THAT(KeysOf(orders->dicFirebaseDownload), ElementsAre("cut", "missing"));

    const Shared<JsonTaskRender> order = orders->dicJsonTaskRender["T1"];
    orders->ReadTask(order);
    Settle();
    Erase("task/T1");
    orders->ReadTask(order);
    Settle();
    EXPECT_EQ(services.Read("Production/user/7/task"), "null");
    EXPECT_THAT(heard, ElementsAre("created new", "updated Done", "updated Read", "removed T1"));
    EXPECT_THAT(TakeErrors(), Each(testing::AnyOf(HasSubstr("is no key"), HasSubstr("cut = 4 : 2"))));
}

TEST_F(OrderTest, WhatAnotherDeviceHasDeletedLeavesThisOneToo) {
    Store("task/kept", Order("Done"));
    const engine::Path tasks = info->saveUrl + "/Task";
    for (const char* key : {"user/7/task/kept/a.jpg", "user/7/task/gone/a.jpg", "user/8/task/anothers/a.jpg"})
        engine::files::Write(tasks / key, "picture");
    SignIn(7);
    Settle();
    EXPECT_THAT(engine::files::ListBelow(tasks), ElementsAre("user/7/task/kept/a.jpg", "user/8/task/anothers/a.jpg"));
}

TEST_F(OrderTest, WhoseOrderWaitsForRoomOnTheDiskHearsIt) {
    std::vector<std::string> told;
    const auto telling = setback.Subscribe([&](const std::string& text) { told.push_back(text); });
    Store("task/T1", Order("new"));
    services.Write("Production/user/7/task/T1/message", R"("The disk is nearly full.")");
    Settle();
    EXPECT_THAT(told, ElementsAre("renders.disk-full"));
    EXPECT_EQ(StatusOf("T1"), "new");
}

TEST_F(OrderTest, AReasonFromBeforeThisStartIsToldOnlyIfItStillHolds) {
    for (const char* key : {"T1", "T2"}) Store(fmt::format("task/{}", key), Order("new"));
    services.Write("Production/user/7/task/T1/message", R"("The disk is nearly full.")");
    services.Write("Production/user/7/task/T2/message", R"("The memory is nearly full.")");
    Settle();
    std::vector<std::string> told;
    const auto telling = setback.Subscribe([&](const std::string& text) { told.push_back(text); });
    SignIn(7);
    Pass(10);
    services.Write("Production/user/7/task/T1/message", "null");  // by this start's dispatcher
    Pass(15);
    EXPECT_THAT(told, ElementsAre("renders.memory-short"));

    SignIn(7);
    Pass(10);
    Zimbrel_Zaduv::UserManagement::userChanged();
    Pass(15);
    EXPECT_EQ(told.size(), 1u) << "whoever comes next has no such order";
}

TEST_F(OrderTest, AtTheLimitNothingIsSentAndAFailureLeadsBack) {
    int refusals = 0;
    orders->limitReached.Add([&] { ++refusals; });
    Z::UserManagement::instance->render_limit = 2;
    Store("task/T1", Order("Read"));
    Store("task/T2", Order("new"));
    Finish(orders->SendTask());
    EXPECT_EQ(refusals, 1);
    EXPECT_THAT(events, IsEmpty());

    Finish(orders->DeleteTask(orders->dicJsonTaskRender["T1"]));
    Finish(orders->SendTask());  // no room is open, so there is nothing to make an order of
    EXPECT_THAT(events, IsEmpty());
    EXPECT_THAT(Lines(), Contains(HasSubstr("Show Result Popup : Your render order was not sent")));
    EXPECT_EQ(services.Read("Production/task"), "null");
    EXPECT_EQ(TakeErrors().size(), 1);
}

TEST_F(OrderTest, AnOrderIsSentAgainBesideTheOldOneAndWithinTheLimit) {
    services.PutObject("Upload/Production/user/7/task/T1/a.jpg", "1234");
    Store("task/T1", Order("Read", {"user/7/task/T1/a.jpg"}));
    const Shared<JsonTaskRender> old = orders->dicJsonTaskRender["T1"];
    old->jsonRender.status = "new";
    old->jsonRender.info.cc_emails = {"friend@example.com"};  // in the earlier screens

    Refuse("PATCH", "Production");
    EXPECT_FALSE(Finish(orders->ResendTask(old)));
    EXPECT_THAT(KeysOf(orders->dicJsonTaskRender), ElementsAre("T1"));
    EXPECT_TRUE(services.Object("Upload/Production/user/7/task/T1/a.jpg"));
    EXPECT_EQ(TakeErrors().size(), 1);

    services.intercept = {};
    EXPECT_TRUE(Finish(orders->ResendTask(old)));
    Settle();
    ASSERT_THAT(KeysOf(orders->dicJsonTaskRender), ElementsAre("T1", Not("T1")));
    EXPECT_EQ(StatusOf(KeysOf(orders->dicJsonTaskRender)[1]), "new");
    EXPECT_THAT(services.Read("Production/task"),
                AllOf(HasSubstr("new"), Not(HasSubstr("a.jpg")), Not(HasSubstr("friend"))));
    EXPECT_THAT(services.Read("Production/user/7/task/T1"), HasSubstr("a.jpg"));
    EXPECT_TRUE(services.Object("Upload/Production/user/7/task/T1/a.jpg"));

    Z::UserManagement::instance->render_limit = 2;
    int refusals = 0;
    orders->limitReached.Add([&] { ++refusals; });
    EXPECT_FALSE(Finish(orders->ResendTask(old)));
    EXPECT_EQ(refusals, 1);
    EXPECT_EQ(orders->dicJsonTaskRender.Count(), 2);
    EXPECT_TRUE(Finish(orders->SendPastLimit())) << "the order that was held back, not the room";
    Settle();
    EXPECT_EQ(orders->dicJsonTaskRender.Count(), 3);
}

TEST_F(OrderTest, OnASlowLineAnOrderHasTimeForWhatGoesBeforeIt) {
    Store("task/T1", Order("Read"));
    services.hold = [end = engine::GameTime() + 15](const engine::HttpRequest&) { return engine::GameTime() < end; };
    EXPECT_TRUE(Finish(orders->ResendTask(orders->dicJsonTaskRender["T1"])));
}

TEST_F(OrderTest, AnOrderThatIsDeletedElsewhereDoesNotComeBackByBeingRead) {
    Store("task/T1", Order("Done"));
    services.isDown = true;
    orders->ReadTask(orders->dicJsonTaskRender["T1"]);
    Settle();
    services.Write("Production/user/7/task/T1", "null");
    std::vector<std::string> writes;  // also one that would be taken back soon: other devices would see it
    services.intercept = [&](const engine::HttpRequest& request) {
        if (request.method != "GET") writes.push_back(request.url);
        return std::optional<engine::TransferEnd>();
    };
    services.isDown = false;
    Pass(30);
    EXPECT_THAT(writes, testing::IsEmpty());
    EXPECT_EQ(services.Read("Production/user/7/task"), "null");
    EXPECT_EQ(orders->dicJsonTaskRender.Count(), 0);
}

TEST_F(OrderTest, WhatIsLeftOfAnOrderThatWasDeletedWhileItWasMarkedIsRemoved) {
    Store("task/T1", Order("Done"));
    services.Write("Production/user/7/task/T2", R"({"status":"Read"})");
    Settle();
    EXPECT_THAT(KeysOf(orders->dicJsonTaskRender), ElementsAre("T1"));
    EXPECT_EQ(services.Read("Production/user/7/task/T2"), "null");
}

TEST_F(OrderTest, AnOrderThatCannotBeReadIsListedAndCanBeDeleted) {
    Store("task/T1", Order("Done"));
    services.Write("Production/user/7/task/T2", R"({"status":"Done","products":"none"})");
    Settle();
    EXPECT_EQ(StatusOf("T2"), "Done");
    Finish(orders->DeleteTask(orders->dicJsonTaskRender["T2"]));
    EXPECT_THAT(KeysOf(orders->dicJsonTaskRender), ElementsAre("T1"));
    EXPECT_THAT(TakeErrors(), ElementsAre(HasSubstr("T2 cannot be read")));
}

TEST_F(OrderTest, AnOrderThatIsNotTakenLeavesNoCopyAndTheUserIsTold) {
    Store("task/T1", Order("Read"));
    const std::string before = services.Read("Production/user/7/task");
    const auto isOrder = [](const engine::HttpRequest& request) { return engine::Contains(request.body, "status"); };
    const std::pair<const char*, std::function<void()>> troubles[] = {
        {"no connection", [&] { services.isDown = true; }},
        {"stalled: it arrives when it has been given up", [&] { services.hold = isOrder; }},
        {"a network's sign-in page answers",
         [&] {
             services.intercept = [](const engine::HttpRequest&) {
                 return engine::TransferEnd{.failure = "a page", .trouble = engine::Trouble::Impostor};
             };
         }},
        {"a filter lets it through, and answers with a page",
         [&] {
             services.intercept = [=, this](const engine::HttpRequest& request) -> std::optional<engine::TransferEnd> {
                 if (!isOrder(request)) return {};
                 const auto changes = engine::Node::Parse(request.body, 1);
                 for (const auto& [place, order] : changes.All()) services.Write("Production/" + place, order.Json());
                 return engine::TransferEnd{.failure = "a page", .trouble = engine::Trouble::Impostor};
             };
         }},
        {"refused", [&] { Refuse("PATCH", "Production"); }}};
    int told = 0;
    for (const auto& [name, cause] : troubles) {
        SCOPED_TRACE(name);
        cause();
        EXPECT_FALSE(Finish(orders->ResendTask(orders->dicJsonTaskRender["T1"]), 21));
        EXPECT_THAT(Lines(), Contains(HasSubstr("Show Result Popup : Your render order was not sent")).Times(++told));
        services.isDown = false;
        services.hold = {};
        services.intercept = {};
        Pass(10);
        EXPECT_EQ(services.Read("Production/task"), "null");
        EXPECT_EQ(services.Read("Production/user/7/task"), before);
        EXPECT_THAT(KeysOf(orders->dicJsonTaskRender), ElementsAre("T1"));
        EXPECT_THAT(TakeErrors(), ElementsAre(HasSubstr("not placed")));
    }
    EXPECT_THAT(Lines(), Contains(HasSubstr("not sent -> This network does not let")).Times(2));
}

TEST_F(OrderTest, ARemovalThatIsRefusedBringsTheOrderBack) {
    Store("task/T1", Order("Done"));
    services.intercept = [](const engine::HttpRequest& request) -> std::optional<engine::TransferEnd> {
        if (request.method == "GET") return {};
        return MemoryServices::Reply(403);
    };
    EXPECT_THROW(Finish(orders->DeleteTask(orders->dicJsonTaskRender["T1"])), engine::DatabaseError);
    Settle();
    EXPECT_EQ(StatusOf("T1"), "Done");
}

}  // namespace
}  // namespace test
