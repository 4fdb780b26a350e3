// The real network and the real server, with a customer's line between them.
#include "engine/net/Database.h"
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
    ~LineTest() override {
        DisconnectServices();
        EXPECT_THAT(Lines(), Each(Not(testing::HasSubstr("cannot be reached")))) << "the line was slow, and never cut";
    }

    test::ServerProcess server;
    std::optional<test::Relay> relay;
};

TEST_F(LineTest, ALateAnswerIsNoSilence) {
    Connect({.answerDelay = 1.5});
    WaitFor(DatabaseRoot().Child("a").SetValue(1), 5);
    EXPECT_EQ(WaitFor(DatabaseRoot().Child("a").Get(), 5).Text(), "1");
}

TEST_F(LineTest, AnUploadLastsAsLongAsItTakes) {
    Connect({.up = 32'000});
    WaitFor(DatabaseRoot().Child("a").SetValue(std::string(400'000, 'x')), 20);
}

}  // namespace
