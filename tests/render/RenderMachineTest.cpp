#include "core/helpers/HelpTool.h"
#include "engine/net/Http.h"
#include "tests/render/RenderMachine.h"

#include <random>

namespace test {
namespace {

using RenderMachineTest = RenderMachine;

/// ZIMBREL_ORDERS=20 makes it a long one.
TEST_F(RenderMachineTest, EveryOrderEndsOnceWhoeverIsKilledOnTheWay) {
    constexpr double patience = 550;  // seconds
    const char* wanted = std::getenv("ZIMBREL_ORDERS");
    const int orders = wanted ? std::stoi(wanted) : 5;
    settings.dispatcher = {.maxServer = 3, .standBy_server = 0, .waitFrameTime = 0.5f, .waitReadyTime = 60};
    settings.timeZone = "Pacific/Kiritimati";  // nobody else is 14 hours ahead
    settings.pictures = {.scale = 0.02f, .effort = "draft", .pause = 0.1f};
    JsonRender order = SampleOrder();
    order.products.resize(2);
    for (int number = 0; number < orders; ++number) Place(fmt::format("order{:02}", number), order);

    // The customer reads each result at once, so one that came a second time would be counted again.
    std::map<std::string, int> ends;
    const auto reading = Node("user/7/task").OnChildChanged([&](const engine::Snapshot& copy) {
        if (copy.Child("status").Text() != "Done") return;
        ++ends[copy.Key()];
        Start(Node("user/7/task").Child(copy.Key()).Child("status").SetValue("Read"));
    });
    StartDispatcher();

    // Blows follow the work, not the clock: however slow the machine is, no order gets more than it may survive.
    std::mt19937 dice(std::random_device{}());
    for (int blow = 0; std::ssize(ends) < orders - 1; ++blow) {
        const std::size_t before = ends.size();
        ASSERT_TRUE(WaitUntil([&] { return ends.size() > before; }, patience));
        WaitFor([](double seconds) -> Task<> { co_await Seconds(seconds); }(double(dice() % 1500) / 1000));
        if (const auto stations = Stations(); blow % 3 == 0 && !stations.empty()) {
            stations[dice() % stations.size()].Kill();
        } else if (blow % 3 == 1) {
            dispatcher->Kill();
            StartDispatcher();
        } else {
            server.Kill();
            server.Run();
        }
    }
    ASSERT_TRUE(WaitUntil([&] { return std::ssize(ends) == orders; }, patience));

    for (const engine::Snapshot& entry : WaitFor(Node("task").Get()).Children()) {
        const auto done = entry.As<JsonRender>();
        EXPECT_EQ(done.status, "Done");
        EXPECT_EQ(ends[entry.Key()], 1) << entry.Key();
        const double ahead = HelpTool::ParseToDateFormat(done.finished_at).SecondsSince(engine::Now());
        EXPECT_GT(ahead, 10 * 3600) << "the customers' time, not the machine's";
        int files = 0;
        for (const auto [kind, group] : done.dicRenderAsset)
            for (const auto [key, file] : group.dicAssetManifest) {
                const std::string base = kind == "360" ? server.settings.panoramas : server.settings.files + "/Upload";
                files +=
                    std::ssize(WaitFor(engine::http::Get(base + "/Production/" + key)).body) == file.assetByteLength;
            }
        EXPECT_EQ(files, 14) << entry.Key();
    }
    EXPECT_EQ(std::filesystem::status(machine).permissions(), std::filesystem::perms::owner_all);
    dispatcher->Kill();
    EXPECT_TRUE(WaitUntil([&] { return Workers().empty(); }));
}

TEST_F(RenderMachineTest, ASlipInItsSettingsStandsInTheDispatchersLog) {
    settings.pictures.effort = "high";
    StartDispatcher();
    const engine::Path log = machine / "dispatcher.log";
    EXPECT_TRUE(WaitUntil([&] {
        return engine::files::Exists(log) && engine::Contains(engine::files::ReadText(log), "effort is best, good or");
    }));
}

}  // namespace
}  // namespace test
