// Ending stations, and what becomes of their orders.
#include "core/helpers/HelpTool.h"
#include "render/Protocol.h"
#include "render/dispatcher/ApiController.h"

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
        if (isIdle && !beingKilled.contains(station.serverKey) && surplus-- > 0) Start(KillServer(station));
    }
}

/// A station whose order has failed takes no other: who knows what is left of its room. One whose order was withdrawn
/// would bring it back with its last writes.
Task<> ApiController::ClearIfFailed(std::string server_key, std::string task_key) {
    const Snapshot order = co_await Node("task").Child(task_key).Get();
    const Station* station = dicServerProcessInfo.Find(server_key);
    if (station && (IsWithdrawn(order) || order_status::IsFailure(order.Child("status").Text())))
        co_await KillServer(*station);
}

Task<> ApiController::KillServer(Station station) {
    const std::string key = station.serverKey;
    if (!beingKilled.insert(key).second) co_return;
    const Finally end{[&] { beingKilled.erase(key); }};
    dicServerProcessInfo[key].isTimeout = true;  // should this be cut short, the next cycle takes it up
    Log("Check Server Task : {}, Process Id : {}", key, station.processId);
    const DatabaseReference node = Node("server").Child(key);
    co_await node.Child("status").SetValue(station_status::removing);

    // The process goes first: while it lives it may still finish an order that is put back, or write its node anew.
    Log("Start Kill Server : {}, Process Id : {}", key, station.processId);
    try {
        EndProcess(IsHere(station) ? station.processId : 0);
        Log("End Kill Server : {}, Process Id : {} Success!!", key, station.processId);
    } catch (const std::exception& error) {
        LogError("Try Catch : {}", error.what());
    }

    const std::vector<Snapshot> orders = (co_await node.Get()).Child("task").Children();
    if (orders.empty()) Log("No task");
    for (const Snapshot& order : orders) co_await PutBack(order.Key());
    co_await node.Remove();
    dicServerProcessInfo.Remove(key);
    ordersOf.erase(key);
    isUpdateConsole = true;
    if (dicServerProcessInfo.IsEmpty()) Start(Node("api/monitor/server/status").SetValue("Close"));
}

void ApiController::KillProcess(int processId) {
    dicStartProcess.Remove(std::to_string(processId));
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

/// Their orders stay under their nodes, where the next dispatcher finds them.
void ApiController::OnQuit() {
    for (const auto& [id, child] : std::exchange(children, {})) engine::Guarded([&] { child.Kill(); });
}

// ---- Their orders ----

/// Its user has deleted it, or their account. A hand-over that crossed with that has left a status and no more.
bool ApiController::IsWithdrawn(const Snapshot& order) { return !order.Child("user_key").Exists(); }

Task<> ApiController::PutBack(std::string task_key) {
    Log(task_key);
    const DatabaseReference entry = Node("task").Child(task_key);
    const Snapshot order = co_await entry.Get();
    const std::string status = order.Child("status").Text();
    if (order_status::IsGivenUp(status, order.Child("message").Exists())) co_return;  // by the dispatcher before

    if (IsWithdrawn(order)) {
        attempts.erase(task_key);
        co_await entry.Remove();
    } else if (status == order_status::done) {  // its station has ended between the last writes
        attempts.erase(task_key);
        const DatabaseReference copy = co_await CopyOf(order);
        if (copy && !order_status::IsFinished((co_await copy.Child("status").Get()).Text()))
            co_await copy.Set(order.Value());  // unread: its user may have written anything there
    } else if (attempts[task_key] > settings.mostPutBacks) {
        co_await GiveUp(order, order_status::IsFailure(status) ? status : "No station has finished the order.");
    } else {
        co_await entry.Child("status").SetValue(order_status::waiting);
    }
}

/// The order has failed for good. By "message" its user's device tells this from an attempt that has failed.
Task<> ApiController::GiveUp(Snapshot order, std::string reason) {
    LogError("The order {} is given up: {}", order.Key(), reason);
    const DatabaseReference copy = co_await CopyOf(order);
    for (const DatabaseReference& place : {copy, Node("task").Child(order.Key())}) {
        if (!place) continue;
        co_await place.Child("finished_at").SetValue(HelpTool::NowAsStored());
        co_await place.Child("message").SetValue("The order could not be rendered.");
        co_await place.Child("status").SetValue(reason);
    }
    attempts.erase(order.Key());
}

/// Its user's copy; none where that is gone. An order names its user three times, but the database's rules vouch for
/// "user_key" alone: where that is a name, the others, in which a customer may name anybody, are not asked.
Task<DatabaseReference> ApiController::CopyOf(Snapshot order) {
    for (const char* field : {"user_key", "info/data_key/user_key", "user_data/userId"}) {
        const std::string user = order.Child(field).Text();
        if (!IsPlainKey(user)) continue;
        const DatabaseReference copy = Node("user").Child(user).Child("task").Child(order.Key());
        const bool isThere = (co_await copy.Child("status").Get()).Exists();
        co_return isThere ? copy : DatabaseReference();
    }
    co_return {};
}
