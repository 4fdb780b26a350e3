// The real network and the real server, with a customer's line between them.
#include "engine/net/Database.h"
#include "engine/net/Http.h"
#include "tests/support/LoopTest.h"
#include "tests/support/Relay.h"
#include "tests/support/ServerProcess.h"

using namespace engine;

namespace {

class LineTest : public test::LoopTest {
protected:
    void Connect(const test::Line& line) {
        relay.emplace(line, server.settings.database);
        ConnectServices(relay->Through(server.settings));
    }
    ~LineTest() override { DisconnectServices(); }
    void ExpectNoLoss() {
        EXPECT_THAT(Lines(), Each(Not(testing::HasSubstr("cannot be reached")))) << "the line was slow, and never cut";
    }

    test::ServerProcess server;
    std::optional<test::Relay> relay;
};

TEST_F(LineTest, ALateAnswerIsNoSilence) {
    Connect({.answerDelay = 1.5});
    WaitFor(DatabaseRoot().Child("a").SetValue(1), 5);
    EXPECT_EQ(WaitFor(DatabaseRoot().Child("a").Get(), 5).Text(), "1");
    ExpectNoLoss();
}

TEST_F(LineTest, AnUploadLastsAsLongAsItTakes) {
    Connect({.up = 32'000});
    WaitFor(DatabaseRoot().Child("a").SetValue(std::string(400'000, 'x')), 20);
    ExpectNoLoss();
}

TEST_F(LineTest, AReadWaitsForALongWriteBeforeIt) {
    Connect({.up = 24'000});
    Start(DatabaseRoot().Child("a").SetValue(std::string(800'000, 'x')));
    EXPECT_EQ(WaitFor(DatabaseRoot().Child("b").Get(), 45).Text(), "");
    ExpectNoLoss();
}

TEST_F(LineTest, AfterATunnelNothingIsTakenBackThoughStreamsComeBackLater) {
    Connect({});
    std::vector<std::string> heard;
    const auto note = [&](const Snapshot& child) { heard.push_back(child.Text()); };
    const Listening listening = DatabaseRoot().Child("node").Listen({note, note, note});
    WaitFor(DatabaseRoot().Child("node/a").SetValue(1));
    ASSERT_TRUE(WaitUntil([&] { return heard.size() == 1; }));
    relay->BeginGap(45);
    WaitFor(DatabaseRoot().Child("node/a").SetValue(2), 60);
    EXPECT_FALSE(WaitUntil([&] { return heard.size() > 2; }, 5));
    WaitFor(http::Send(
        {.method = "PUT", .url = server.settings.database + "/node/a.json?auth=" + server.Key(), .body = "3"}));
    EXPECT_TRUE(WaitUntil([&] { return heard.size() > 2; }, 10));
    EXPECT_THAT(heard, testing::ElementsAre("1", "2", "3"));
}

}  // namespace
