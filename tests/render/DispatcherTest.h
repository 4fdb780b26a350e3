#pragma once
#include "core/helpers/HelpTool.h"
#include "engine/device/Device.h"
#include "engine/scenes/Scenes.h"
#include "render/dispatcher/ApiController.h"
#include "tests/support/LoopTest.h"
#include "tests/support/MemoryServices.h"
#include "tests/support/ScriptedDesktop.h"

namespace test {

/// The dispatcher in virtual time. Its stations are real processes that only sleep; the test writes in their place.
class DispatcherTest : public LoopTest {
public:
    DispatcherTest() {
        engine::files::Write(program, "#!/bin/sh\nexec sleep 600\n");
        std::filesystem::permissions(program, std::filesystem::perms::owner_all);
        engine::files::MakeFolder(engine::device::DataFolder());
        engine::scenes::Load("Dispatcher");
        dispatcher = ApiController::instance;
        dispatcher->settings.standBy_server = 0;
        dispatcher->settings.maxServer = 4;
        dispatcher->pathServerApp = program;
        dispatcher->memoryReport = folder / "meminfo";
        SetFreeMemory(24'000);
    }
    void TearDown() override {
        engine::world.TellOfQuitting();
        LoopTest::TearDown();
    }

    void Begin() {
        ASSERT_TRUE(StepUntil([&] { return dispatcher->isSetup; }));
    }
    void Cycle() { Pass(2.3); }
    void SetFreeMemory(int megabytes) {
        engine::files::Write(dispatcher->memoryReport, fmt::format("MemAvailable: {} kB\n", megabytes * 1024));
    }
    std::string Text(const std::string& path) { return services.ReadAs<std::string>("Production/" + path); }
    bool Has(const std::string& path) { return services.Read("Production/" + path) != "null"; }
    void Write(const std::string& path, const std::string& text) {
        services.Write("Production/" + path, '"' + text + '"');
    }

    void Order(const std::string& key, const std::string& json = R"({"status":"new","user_key":"7"})") {
        services.Write("Production/task/" + key, json);
        services.Write("Production/user/7/task/" + key, json);
    }
    void Node(const std::string& key, int processId, const std::string& more = R"("status":"Ready")") {
        services.Write("Production/server/" + key,
                       fmt::format(R"({{"processId":{},"online":"{}","username":"{}",{}}})", processId,
                                   HelpTool::NowAsStored(), engine::device::Name(), more));
    }
    void Heartbeat(const std::string& key) {
        Write("server/" + key + "/beat", std::to_string(++beats));
        Step(10);
    }
    /// Waits for the dispatcher to start a station, and checks that in. Gives its process id.
    int CheckIn(const std::string& key) {
        EXPECT_TRUE(StepUntil([&] { return !dispatcher->dicStartProcess.IsEmpty(); }, 10));
        const int id = dispatcher->dicStartProcess.Values().front().processId;
        Node(key, id);
        Step(3);
        Heartbeat(key);
        return id;
    }

    const engine::Path program = folder / "station";
    MemoryServices services;
    ScriptedDesktop desktop;
    Ref<ApiController> dispatcher;
    int beats = 0;
};

}  // namespace test
