// Ending stations, and what becomes of their orders.
#include "delivery/Protocol.h"
#include "engine/device/Device.h"
#include "engine/device/MemoryWatch.h"
#include "render/OrderBook.h"
#include "render/dispatcher/ApiController.h"

#include <ranges>

using engine::DatabaseReference, engine::Process, engine::Snapshot;

Task<> ApiController::ClearServerTimeout() {
    for (const Station& station : dicServerProcessInfo.Values())
        if (station.isTimeout) Start(KillServer(station));
    if (dicServerProcessInfo.IsEmpty()) co_await Node("api/monitor/server/status").SetValue("Close");
}

void ApiController::ClearStartProcess() {
    for (const Station& process : dicStartProcess.Values())
        if (process.isTimeout) KillProcess(process.processId);
}

void ApiController::ClearServerStandBy() {
    noTaskTimer = 0;
    int surplus = dicServerProcessInfo.Count() - int(beingKilled.size()) - settings.standBy_server;
    for (const Station& station : dicServerProcessInfo.Values()) {
        const bool isIdle = station.status == station_status::ready && ordersOf[station.serverKey].empty();
        if (!isIdle || beingKilled.contains(station.serverKey) || surplus-- <= 0) continue;
        Log("Clear Server Standby");
        Start(KillServer(station));
    }
}

/// A station whose order has failed takes no other: who knows what is left of its room. One whose order was withdrawn,
/// or is another's by now, works in vain; but what it has stored of a withdrawn one it removes itself.
Task<> ApiController::ClearIfFailed(std::string server_key, std::string task_key) {
    const Snapshot order = co_await order_book::Entry(Environment(), task_key).Get();
    const std::string status = order.Child("status").Text();
    if (status == order_status::done) co_return;  // the station is just letting go of it
    if (!order.Exists() && co_await order_book::IsUploading(Environment(), task_key, server_key)) co_return;
    const bool isAtWork = order_book::IsWith(order, server_key) && !order_status::IsFailure(status);
    if (const Station* station = dicServerProcessInfo.Find(server_key); station && !isAtWork)
        co_await KillServer(*station);
}

/// A station that is ended cannot do it any more, and they name their customer.
static void RemoveFilesOf(const std::function<bool(const std::string& order)>& isMeant) {
    std::error_code isNone;
    for (const auto& user : std::filesystem::directory_iterator(engine::device::DataFolder() / "Task", isNone)) {
        if (user.path().filename() == "user") continue;  // an application keeps its results there
        const std::vector<engine::Path> orders(std::filesystem::directory_iterator(user, isNone), {});
        for (const engine::Path& order : orders)
            if (isMeant(order.filename())) engine::files::RemoveFolder(order);
    }
}

/// Others may have taken orders over while this machine was off.
void ApiController::RemoveStrayFiles() const {
    RemoveFilesOf([this](const std::string& order) {
        return std::ranges::none_of(ordersOf, [&](const auto& held) { return held.second.Contains(order); });
    });
}

Task<> ApiController::KillServer(Station station) {
    const std::string key = station.serverKey;
    if (!beingKilled.insert(key).second) co_return;
    const Finally end{[&] { beingKilled.erase(key); }};
    dicServerProcessInfo[key].isTimeout = true;  // should this be cut short, the next cycle takes it up
    // What an earlier run has left had to end with it: its orders are not to blame. Nor are they for other programs.
    const bool counts = isSetup && !NoteLackOfMemory(station.processId);
    const auto mostPutBacks = counts ? std::optional(settings.mostPutBacks) : std::nullopt;
    Log("Check Server Task : {}, Process Id : {}", key, station.processId);
    co_await Node("server").Child(key).Change([](engine::Node node) {
        node.Set("status", engine::Node::Of(station_status::removing));
        return node;
    });

    // The process goes first: while it lives it may still finish an order that is put back, or write its node anew.
    Log("Start Kill Server : {}, Process Id : {}", key, station.processId);
    try {
        EndProcess(station.processId);
        Log("End Kill Server : {}, Process Id : {} Success!!", key, station.processId);
    } catch (const std::exception& error) {
        LogError("Try Catch : {}", error.what());
    }
    const List<std::string> held = ordersOf[key];
    engine::Guarded([&] { RemoveFilesOf([&](const std::string& order) { return held.Contains(order); }); });

    co_await RemoveServer(key, mostPutBacks);
    dicServerProcessInfo.Remove(key);
    ordersOf.erase(key);
    isUpdateConsole = true;
    if (dicServerProcessInfo.IsEmpty()) Start(Node("api/monitor/server/status").SetValue("Close"));
}

/// Puts back what it holds, and what it was just about to get.
Task<> ApiController::RemoveServer(std::string server_key, std::optional<int> mostPutBacks) {
    const DatabaseReference node = Node("server").Child(server_key);
    for (bool isGone = false; !isGone;) {
        const Snapshot station = co_await node.GetTagged();
        std::set<std::string> orders;
        for (const Snapshot& order : station.Child("task").Children()) orders.insert(order.Key());
        for (const Snapshot& entry : (co_await Node("task").WhereEqual("status", order_status::doing).Get()).Children())
            if (entry.Child("server").Text() == server_key) orders.insert(entry.Key());
        if (orders.empty()) Log("No task");
        for (const std::string& order : orders) {
            Log(order);
            co_await order_book::PutBack(Environment(), order, server_key, mostPutBacks);
        }
        isGone = co_await node.SetIf(station.Tag(), {});
    }
}

void ApiController::KillProcess(int processId) {
    dicStartProcess.Remove(std::to_string(processId));
    if (!NoteLackOfMemory(processId)) NoteFailedStart();
    Log("Start Kill Process : {}", processId);
    try {
        EndProcess(processId);
        Log("End Kill Process : {} Success!!", processId);
    } catch (const std::exception& error) {
        LogError("Try Catch : {}", error.what());
    }
}

/// The id comes from the database: it counts only for a child of ours, or a process that runs the stations' program.
void ApiController::EndProcess(int processId) {
    if (const auto child = children.extract(processId)) return child.mapped().Kill();
    if (const auto station = Process::Find(processId, pathServerApp)) return station->Kill();
    if (Process::IsRunning(processId))
        throw std::runtime_error(fmt::format("the process {} is no station, and is left alone", processId));
}

/// What the kernel ends takes the application's window along where the desktop has started that: systemd ends both. So
/// this comes before the kernel does, and the youngest station, which has done least, goes first.
void ApiController::KeepMemoryFree() {
    constexpr int least = 150;  // megabytes
    for (const auto& [id, child] : children | std::views::reverse) {
        if (engine::device::FreeMemory(memoryReport) >= least) return;
        if (child.HasEnded()) continue;
        LogError("The memory is nearly full: the station {} is ended", id);
        engine::Guarded([&] { child.Kill(); });
    }
}

/// True where that has ended it. The next waits until somebody has closed something: what this one held is free now,
/// and would look like enough. Only beside an application: on a render machine an order that is too large has to fail.
bool ApiController::NoteLackOfMemory(int processId) {
    constexpr int missing = 200;         // megabytes
    constexpr double longestWait = 420;  // seconds: what took the rest may have been there for a moment only
    const auto child = children.find(processId);
    if (!isOnDemand || child == children.end() || !child->second.WasKilled()) return false;
    memoryToWaitFor = engine::device::FreeMemory(memoryReport) + missing;
    memoryWaitEnds = engine::GameTime() + longestWait;
    return true;
}

/// Their orders stay under their nodes, where the next dispatcher finds them.
void ApiController::OnQuit() {
    for (const auto& [id, child] : std::exchange(children, {})) engine::Guarded([&] { child.Kill(); });
}
