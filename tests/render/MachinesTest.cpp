// Several render machines in virtual time: the real dispatcher beside one that a script plays.
#include "render/OrderBook.h"
#include "tests/render/DispatcherTest.h"

#include <csignal>
#include <random>
#include <thread>

namespace test {
namespace {

using engine::Process, engine::Snapshot;

class MachinesTest : public DispatcherTest, public testing::WithParamInterface<int> {
public:
    struct Station {
        int processId = 0;  ///< none at the other machine
        std::string order = {};
        int secondsLeft = 0;
    };

    Snapshot Read(const std::string& path) const {
        return Snapshot("", engine::Node::Parse(services.Read("Production/" + path)));
    }
    int Dice(int sides) { return int(dice() % unsigned(sides)); }
    /// Every so many seconds, on an average.
    bool Happens(int seconds) { return Dice(seconds) == 0; }

    // ---- The stations of either machine ----

    void Work(const std::string& key, Station& station) {
        const Snapshot node = Read("server/" + key);
        if (node.Child("status").Text() == "Ready") Heartbeat(key);
        if (station.order.empty()) {
            if (const auto held = node.Child("task").Children(); !held.empty())
                station = {station.processId, held[0].Key(), 3 + Dice(20)};
        } else if (--station.secondsLeft == 0) {
            Start(End(key, std::exchange(station.order, {})));
        }
    }
    Task<> End(std::string key, std::string order) {
        const engine::DatabaseReference environment = engine::DatabaseRoot().Child("Production");
        const JsonRender record{.status = "new", .user_key = "7"};
        if (co_await order_book::Finish(environment, {order, record}, key)) ++ends[order];
        co_await environment.Child("server").Child(key).Change([order](engine::Node node) {
            node.Set(engine::NodePath{"task", order}, {});
            node.Set("status", engine::Node::Of("Ready"));
            return node;
        });
    }

    // ---- This machine ----

    void PlayHere() {
        for (const auto& process : dispatcher->dicStartProcess.Values())
            if (const std::string key = fmt::format("here-{}", process.processId); !here.contains(key)) {
                here[key] = {process.processId};
                Node(key, process.processId);
            }
        std::erase_if(here, [](const auto& each) { return !Process::IsRunning(each.second.processId); });
        for (auto& [key, station] : here) Work(key, station);
        if (!here.empty() && Happens(60)) {
            const int victim = std::next(here.begin(), Dice(int(here.size())))->second.processId;
            kill(victim, SIGKILL);
            while (Process::IsRunning(victim)) std::this_thread::yield();
        }
    }

    // ---- The other one: it claims what it finds, as its dispatcher would ----

    void PlayThere(int second) {
        Write("api/machines/there", std::to_string(second));
        for (auto& [key, station] : there) {
            Work(key, station);
            if (!Has("server/" + key) || Text("server/" + key + "/status") != "Ready") continue;
            for (const Snapshot& entry : Read("task").Children()) {
                if (entry.Child("status").Text() != "new") continue;
                Write("task/" + entry.Key() + "/status", "Doing");
                Write("task/" + entry.Key() + "/server", key);
                services.Write(
                    "Production/server/" + key,
                    fmt::format(R"({{"username":"there","status":"Working","task":{{"{}":true}}}})", entry.Key()));
                break;
            }
        }
    }
    void BootThere() {
        there.clear();
        for (int number = 0; number < 2; ++number) {
            const std::string key = fmt::format("there-{}", ++boots);
            there[key] = {};
            services.Write("Production/server/" + key, R"({"username":"there","status":"Ready"})");
        }
    }

    std::map<std::string, Station> here, there;
    std::map<std::string, int> ends;
    std::mt19937 dice;
    int boots = 0;
};

TEST_P(MachinesTest, EachOrderEndsOnceAndNoneWaitsWhileAStationIsIdle) {
    constexpr int orders = 40, patience = 3000;
    dice.seed(unsigned(GetParam()));
    dispatcher->settings = {.maxServer = 3, .standBy_server = 1, .mostPutBacks = 1000, .waitMachineTime = 60};
    Begin();
    BootThere();
    int placed = 0, hereAgain = 0, thereAgain = 0, idle = 0;
    bool isDead = false;
    for (int second = 1; std::ssize(ends) < orders && second < patience; ++second) {
        if (placed < orders && Happens(5)) Order(fmt::format("order{:02}", placed++));

        if (second >= hereAgain) services.isDown = false;
        if (second >= hereAgain && Happens(150)) {
            services.isDown = true;  // for this machine, its dispatcher and its stations
            hereAgain = second + 5 + Dice(60);
        }
        if (!services.isDown) PlayHere();
        Step(Dice(10));  // the other machine comes between any two steps of a hand-over

        if (second >= thereAgain && std::exchange(isDead, false)) BootThere();
        if (second >= thereAgain && Happens(150)) {
            thereAgain = second + 5 + Dice(200);
            isDead = Dice(2) == 0;  // or only cut off
        }
        if (second >= thereAgain && !services.isDown) PlayThere(second);

        const bool isWaiting = engine::Contains(services.Read("Production/task"), R"("status":"new")");
        const bool isReady = std::ranges::any_of(
            here, [&](const auto& each) { return Text("server/" + each.first + "/status") == "Ready"; });
        idle = isWaiting && isReady && second > hereAgain + 30 ? idle + 1 : 0;
        ASSERT_LT(idle, 10) << "an order waits beside an idle station at " << second;
        Pass(1);
    }
    EXPECT_EQ(std::ssize(ends), orders);
    for (const auto& [order, times] : ends) {
        EXPECT_EQ(times, 1) << order;
        EXPECT_EQ(Text("user/7/task/" + order + "/status"), "Done");
    }
    TakeErrors();  // of the outages
}

INSTANTIATE_TEST_SUITE_P(, MachinesTest, testing::Range(1, [] {
                             const char* wanted = std::getenv("ZIMBREL_ROUNDS");
                             return (wanted ? std::stoi(wanted) : 3) + 1;
                         }()));

}  // namespace
}  // namespace test
