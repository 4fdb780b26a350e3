// Starting stations and feeding them. ApiControllerEnding.cpp ends them.
#include "render/dispatcher/ApiController.h"

#include "core/helpers/HelpTool.h"
#include "delivery/Protocol.h"
#include "engine/desktop/DesktopServices.h"
#include "engine/device/Device.h"
#include "engine/device/MemoryWatch.h"
#include "engine/ui/RichText.h"
#include "engine/ui/Text.h"
#include "render/OrderBook.h"
#include "render/dispatcher/ApiConsoleInfo.h"

static const engine::Known<ApiController> known;

using engine::Process, engine::Snapshot;

/// Field by field: a station may write anything, and one that cannot be read must still be ended.
JsonServerProcessInfo ApiController::StationOf(const Snapshot& node) {
    return {.serverKey = node.Key(),
            .processId = engine::ParseInt(node.Child("processId").Text()).value_or(0),
            .status = node.Child("status").Text(),
            .username = node.Child("username").Text(),
            .online = node.Child("online").Text()};
}

// ---- Beginning ----

void ApiController::OnStart() {
    reference = engine::DatabaseRoot();
    ApplicationType = isBeta ? "Beta" : "Production";
    if (settings.isTest || !pathServerApp.empty()) Begin();
}

Task<> ApiController::BrowseServerApp() {
    const auto path = co_await engine::Desktop().Choose(engine::Wanted::File, "Open File");
    if (!path) co_return;
    Log(pathServerApp = *path);
    startFailure.clear();
    failedStarts = 0;
    Begin();
}

void ApiController::Begin() {
    pathServerApp_input->SetText(engine::Literal(pathServerApp));
    splashScreen_panel->SetActive(false);
    console_panel->SetActive(true);
    if (!std::exchange(hasBegun, true)) Start(SetupServer());
}

Task<> ApiController::SetupServer() {
    constexpr double pause = 2;  // seconds
    std::optional<Snapshot> stations;
    while (!stations) {
        try {
            if (!isOnDemand) co_await AwaitName();
            stations = co_await Node("server").Get();
        } catch (const engine::DatabaseError& error) {
            LogError("The stations are asked for again: {}", error.what());
        }
        if (!stations) co_await Seconds(pause);
    }
    for (const Snapshot& node : stations->Children()) {
        const Station station = StationOf(node);
        if (IsHere(station) || station.username.empty()) Adopt(node);  // without a name it is the rest of a dead one
    }
    engine::Guarded([this] { RemoveStrayFiles(); });
    Start(ClearServerTimeout());
    isUpdateConsole = true;

    co_await Seconds(pause);
    Listen();
    isSetup = true;
}

void ApiController::Listen() {
    queue = Node("task")
                .WhereEqual("status", order_status::waiting)
                .Listen({.added = [this](const Snapshot& child) { HandleChildAdded(child); },
                         .removed = [this](const Snapshot& child) { DropTask(child.Key()); }});
    registry = Node("server").Listen({.added = [this](const Snapshot& child) { NoteMachine(StationOf(child)); },
                                      .changed = [this](const Snapshot& child) { HandleChildChanged(child); },
                                      .removed = [this](const Snapshot& child) { HandleChildRemoved(child); }});
    const auto hear = [this](const Snapshot& child) { HearOf(child); };
    machines = Node("api/machines").Listen({.added = hear, .changed = hear});
}

/// A station from before this dispatcher.
void ApiController::Adopt(const Snapshot& node) {
    Station station = StationOf(node);
    try {
        const engine::DateTime now = HelpTool::ParseToDateFormat(HelpTool::NowAsStored());
        const double silence = now.SecondsSince(HelpTool::ParseToDateFormat(station.online));
        Log("{} : {}", station.serverKey, silence);
        station.isTimeout = silence > settings.waitTime;
    } catch (const std::invalid_argument&) {
        station.isTimeout = true;
    }
    // After a restart of the machine its id may be any other program's.
    if (!settings.isTest && station.processId > 1 && !Process::Find(station.processId, pathServerApp))
        station.isTimeout = true;
    dicServerProcessInfo.Add(station.serverKey, station);
    NoteOrdersOf(node);
}

// ---- Time ----

void ApiController::OnUpdate() {
    if (isOnDemand) KeepMemoryFree();
    if (!isSetup) return;
    frameTimer += engine::DeltaTime();
    // Without the database every station seems silent, and a new one could not start.
    if (!engine::IsDatabaseReachable()) return;
    if (frameTimer > settings.waitFrameTime) {
        frameTimer = 0;
        UpdateServer();
        TellOfItself();
        cycled.Start(Owner());
    }
    if (settings.isTest) return;
    ServerStartProcess();
    ServerStandBy();
    ServerTimeout();
    WatchMachines();
}

void ApiController::ServerStartProcess() {
    for (const auto [id, process] : dicStartProcess) {
        if (process.time > settings.waitStartProcessTime) process.isTimeout = isUpdateConsole = true;
        else process.time += engine::DeltaTime();
    }
}

void ApiController::ServerStandBy() {
    const bool hasTask = !listTask.empty() || isSendingTask;  // which takes the order off the list
    noTaskTimer = hasTask ? 0 : noTaskTimer + engine::DeltaTime();
}

void ApiController::ServerTimeout() {
    for (const auto [key, station] : dicServerProcessInfo) {
        const bool isIdle = station.status == station_status::ready;
        if (station.time > settings.waitTime || (isIdle && station.time > settings.waitReadyTime))
            station.isTimeout = isUpdateConsole = true;
        else station.time += engine::DeltaTime();
    }
}

void ApiController::UpdateServer() {
    if (!settings.isTest) MarkDead();
    if (engine::GameTime() > memoryWaitEnds) memoryToWaitFor = 0;
    if (HaveServerTimeOut()) {
        Log("Clear Server Timeout");
        Start(ClearServerTimeout());
    }
    if (HaveStartProcessTimeOut()) {
        Log("Clear Start Process Timeout");
        ClearStartProcess();
    }
    if (noTaskTimer > settings.waitNoTaskTime) ClearServerStandBy();
    if (settings.isTest) return;
    for (const auto& [server_key, orders] : ordersOf)
        for (const std::string& task_key : orders) Start(ClearIfFailed(server_key, task_key));
    IsServerEnought();
}

void ApiController::MarkDead() {
    for (auto* stations : {&dicServerProcessInfo, &dicStartProcess})
        for (const auto [key, station] : *stations) {
            const auto child = children.find(station.processId);  // who looks for its id forgets how it has ended
            const bool isDead = child != children.end()
                                    ? child->second.HasEnded()
                                    : station.processId > 1 && !Process::IsRunning(station.processId);
            if (isDead) station.isTimeout = true;
        }
}

bool ApiController::HaveServerReady() const {
    constexpr float longestPause = 4;  // seconds
    return std::ranges::any_of(dicServerProcessInfo.Values(), [](const Station& station) {
        return station.status == station_status::ready && station.time < longestPause;
    });
}

bool ApiController::HaveServerTimeOut() const {
    return std::ranges::any_of(dicServerProcessInfo.Values(), &Station::isTimeout);
}

bool ApiController::HaveStartProcessTimeOut() const {
    return std::ranges::any_of(dicStartProcess.Values(), &Station::isTimeout);
}

// ---- Starting stations ----

int ApiController::LaunchCount(int queued, int running) {
    const int share = 2 * std::max(running, 1);
    return running > 0 && queued < share ? 0 : queued / share + queued % share;
}

void ApiController::IsServerEnought() {
    const int running = dicServerProcessInfo.Count() + dicStartProcess.Count();
    if (listTask.empty()) return LaunchServerStandBy(running);
    const int wanted = LaunchCount(listTask.Count(), running);
    if (AreNews({listTask.Count(), running, wanted})) {
        Log("Queue Task = {}", listTask.Count());
        if (running == 0) Log("No render server running, Launch count = {}", wanted);
        else Log("Render server running = {}, Launch count = {}", running, wanted);
    }
    for (int count = std::min(wanted, settings.maxServer - running); count > 0; --count) LaunchServerApp();
}

void ApiController::LaunchServerStandBy(int running) {
    const int wanted = settings.standBy_server - running;
    if (AreNews({0, running, wanted})) Log("Render server running = {}, Launch count = {}", running, wanted);
    for (int count = wanted; count > 0; --count) LaunchServerApp();
}

/// The same lines with every cycle would drive out of the log what happened some hours ago.
bool ApiController::AreNews(std::array<int, 3> counts) { return std::exchange(lastCounts, counts) != counts; }

/// What a station lacks here; empty where it can work. On a disk that it fills, not even the servers beside it could go
/// on, and where memory runs out it would be killed.
std::string ApiController::Shortage() const {
    constexpr std::uintmax_t megabyte = 1 << 20;
    const std::uintmax_t room = std::filesystem::space(engine::device::DataFolder()).available / megabyte;
    if (std::cmp_less(room, settings.leastRoom)) return order_status::diskFull;
    const int least = std::max(settings.leastMemory, memoryToWaitFor);
    return engine::device::FreeMemory(memoryReport) < least ? order_status::memoryShort : "";
}

/// Only who works at this very machine can make room on it. An earlier dispatcher may have given another reason.
void ApiController::ExplainWait(const std::string& reason) {
    if (!isOnDemand) return;
    for (const JsonTaskRender& order : listTask) {
        const auto [told, isFirst] = reasonFor.try_emplace(order.keyTask);
        if (std::exchange(told->second, reason) != reason || isFirst)
            Start(order_book::Explain(Environment(), order.keyTask, reason));
    }
}

void ApiController::LaunchServerApp() {
    // The others may have taken next to nothing yet: there has to be room for all. Otherwise they do its work, too.
    const int running = dicServerProcessInfo.Count() + dicStartProcess.Count();
    const int free = engine::device::FreeMemory(memoryReport);
    int held = 0;
    for (const auto& [id, child] : children) held += engine::device::MemoryOf(id);
    if (running > 0 && std::min(free, (free + held) / (running + 1)) < settings.leastMemory) return;
    const std::string shortage = Shortage();
    ExplainWait(shortage);
    try {
        if (!shortage.empty()) throw std::runtime_error(shortage);
        Process process = Process::Start(pathServerApp, stationStart);
        const int id = process.Id();
        Log("Start Server : {}", id);
        children.emplace(id, std::move(process));
        dicStartProcess.Set(std::to_string(id), {.processId = id});
        startFailure.clear();
        memoryToWaitFor = 0;
    } catch (const std::runtime_error& error) {
        if (std::exchange(startFailure, error.what()) != error.what())
            LogError("Try Catch : Start Process\n{}", startFailure);
        if (shortage.empty()) NoteFailedStart();
    }
}

/// Beside an application nobody looks after the stations, and its user shall not wait for ever.
void ApiController::NoteFailedStart() {
    if (++failedStarts <= settings.mostPutBacks || !isOnDemand) return;
    failedStarts = 0;
    for (const JsonTaskRender& order : listTask) GiveUp(order.keyTask, "No station could be started.");
}

// ---- Handing orders out ----

void ApiController::GiveUp(const std::string& task_key, const std::string& reason) {
    LogError("The order {} is given up: {}", task_key, reason);
    Start(order_book::Fail(Environment(), task_key, {}, reason, true));
}

void ApiController::HandleChildAdded(const Snapshot& child) {
    Log("HandleAdd");
    JsonTaskRender order{.keyTask = child.Key()};
    try {
        order.jsonRender = JsonRender::CreateFromJSON(child.Json());
    } catch (const engine::JsonError& error) {
        return GiveUp(child.Key(), fmt::format("The order cannot be read: {}", error.what()));
    }
    if (!IsPlainKey(order.keyTask) || !IsPlainKey(order.jsonRender.user_key))
        return GiveUp(child.Key(), "The order's key or its user's is no plain name.");
    Log("{} : {}", order.keyTask, order.jsonRender.status);
    if (std::ranges::count(listTask, order.keyTask, &JsonTaskRender::keyTask) == 0)
        listTask.push_back(std::move(order));
    isUpdateConsole = true;
}

void ApiController::DropTask(const std::string& task_key) {
    if (std::erase_if(listTask, [&](const JsonTaskRender& order) { return order.keyTask == task_key; }))
        isUpdateConsole = true;
}

/// Another machine has taken this one for lost, and its orders are with others.
void ApiController::HandleChildRemoved(const Snapshot& child) {
    if (const Station* station = dicServerProcessInfo.Find(child.Key())) Start(KillServer(*station));
}

void ApiController::HandleChildChanged(const Snapshot& child) {
    if (beingKilled.contains(child.Key())) return;
    const Station station = StationOf(child);
    if (!IsHere(station)) return;
    CheckinServer(station);
    NoteOrdersOf(child);
    if (!listTask.empty() && !isSendingTask) Start(TryHandOut(child.Key()));
}

void ApiController::CheckinServer(const Station& station) {
    if (dicServerProcessInfo.IsEmpty()) Start(Node("api/monitor/server/status").SetValue("Open"));
    if (!dicServerProcessInfo.ContainsKey(station.serverKey)) {
        Log("Add Server key : {}, process id : {}", station.serverKey, station.processId);
        isUpdateConsole = true;
    }
    dicServerProcessInfo.Set(station.serverKey, station);
    dicStartProcess.Remove(std::to_string(station.processId));
    failedStarts = 0;
}

void ApiController::NoteOrdersOf(const Snapshot& node) {
    List<std::string>& held = ordersOf[node.Key()] = {};
    for (const Snapshot& order : node.Child("task").Children()) held.push_back(order.Key());
}

Task<> ApiController::TryHandOut(std::string server_key) {
    isSendingTask = true;
    const Finally end{[this] { isSendingTask = false; }};
    co_await SendTask(server_key);
}

/// The oldest order that no other machine has claimed. The station is asked each time: a dispatcher of version 1.0
/// gives orders to any machine's stations.
Task<> ApiController::SendTask(std::string server_key) {
    for (;;) {
        const Snapshot status = co_await Node("server").Child(server_key).Child("status").Get();
        const bool isFree = status.Text() == station_status::ready && dicServerProcessInfo.ContainsKey(server_key) &&
                            !beingKilled.contains(server_key);
        if (!isFree || listTask.empty()) co_return;
        const JsonTaskRender order = listTask.front();
        DropTask(order.keyTask);  // first: should it wait again, the queue's listener brings it back
        std::string refusal;
        bool isHandedOut = false;
        try {
            isHandedOut = co_await order_book::HandOut(Environment(), order, server_key);
        } catch (const engine::DatabaseError& error) {
            refusal = error.what();
        }
        if (!refusal.empty()) co_return co_await WaitWith(order, server_key, refusal);
        if (!isHandedOut) continue;
        Log("Send task to {}", server_key);
        if (Station* station = dicServerProcessInfo.Find(server_key)) station->status = order_status::doing;
        co_return;
    }
}

/// What the database refuses now it may take later. By then another order comes first.
Task<> ApiController::WaitWith(JsonTaskRender order, std::string server_key, std::string reason) {
    constexpr double pause = 10;  // seconds
    LogError("The order {} is not handed out yet: {}", order.keyTask, reason);
    co_await Seconds(pause);
    DropTask(order.keyTask);
    listTask.push_back(order);
    co_await order_book::PutBack(Environment(), order.keyTask, server_key, {});  // it may have been claimed
}

void ApiController::DisplayConsoleApi() {
    const bool startsNone = !startFailure.empty() || failedStarts > settings.mostPutBacks;
    choose_again->SetActive(startsNone);
    state_text->SetPhrase(startsNone                        ? engine::PhraseOf("station.not-started")
                          : HaveServerReady()               ? engine::PhraseOf("station.is-ready")
                          : !HaveServerStandBy()            ? engine::PhraseOf("station.starting")
                          : !dicServerProcessInfo.IsEmpty() ? engine::PhraseOf("station.at-work")
                                                            : engine::PhraseOf("station.none"));
    if (!std::exchange(isUpdateConsole, false)) return;
    Log("Update Console");
    DictionaryOfStringAndFloat silences;
    for (const auto [key, station] : dicServerProcessInfo) silences.Add(key, station.time);
    ApiConsoleInfo::instance->UpdateServer(silences);
    ApiConsoleInfo::instance->UpdateTask(listTask);
}
