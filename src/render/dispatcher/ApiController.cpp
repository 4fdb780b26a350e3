// Starting stations and feeding them. ApiControllerEnding.cpp ends them.
#include "render/dispatcher/ApiController.h"

#include "core/helpers/HelpTool.h"
#include "engine/desktop/DesktopServices.h"
#include "engine/device/Device.h"
#include "engine/ui/RichText.h"
#include "engine/ui/Text.h"
#include "render/Protocol.h"
#include "render/dispatcher/ApiConsoleInfo.h"

static const engine::Known<ApiController> known;

using engine::Process, engine::Snapshot;

/// Field by field: a station may write anything, and one that cannot be read must still be ended.
static JsonServerProcessInfo StationOf(const Snapshot& node) {
    return {.serverKey = node.Key(),
            .processId = engine::ParseInt(node.Child("processId").Text()).value_or(0),
            .status = node.Child("status").Text(),
            .username = node.Child("username").Text(),
            .online = node.Child("online").Text()};
}

/// A process id means something only on its own machine. The name is the last thing that a station writes.
bool ApiController::IsHere(const Station& station) {
    return station.processId > 1 && (station.username.empty() || station.username == engine::device::Name());
}

// ---- Beginning ----

void ApiController::OnStart() {
    reference = engine::DatabaseRoot();
    ApplicationType = isBeta ? "Beta" : "Production";
    if (settings.isTest || !pathServerApp.empty()) Begin();
}

Task<> ApiController::BrowseServerApp() {
    const auto path = co_await engine::Desktop().Choose(engine::Wanted::File, "Open File");
    if (!path || !splashScreen_panel->IsActive()) co_return;
    Log(pathServerApp = *path);
    Begin();
}

void ApiController::Begin() {
    pathServerApp_input->SetText(engine::Literal(pathServerApp));
    splashScreen_panel->SetActive(false);
    console_panel->SetActive(true);
    Start(SetupServer());
}

Task<> ApiController::SetupServer() {
    constexpr double pause = 2;  // seconds
    std::optional<Snapshot> stations;
    while (!stations) {
        try {
            stations = co_await Node("server").Get();
        } catch (const engine::DatabaseError& error) {
            LogError("The stations are asked for again: {}", error.what());
        }
        if (!stations) co_await Seconds(pause);
    }
    for (const Snapshot& node : stations->Children()) Adopt(node);
    Start(ClearServerTimeout());
    isUpdateConsole = true;

    co_await Seconds(pause);
    queue = Node("task").WhereEqual("status", order_status::waiting).OnChildAdded([this](const Snapshot& child) {
        HandleChildAdded(child);
    });
    registry = Node("server").OnChildChanged([this](const Snapshot& child) { HandleChildChanged(child); });
    isSetup = true;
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
    if (!settings.isTest && IsHere(station) && !Process::Find(station.processId, pathServerApp))
        station.isTimeout = true;
    dicServerProcessInfo.Add(station.serverKey, station);
    NoteOrdersOf(node);
}

// ---- Time ----

void ApiController::OnUpdate() {
    if (!isSetup) return;
    frameTimer += engine::DeltaTime();
    // Without the database every station seems silent, and a new one could not start.
    if (!engine::IsDatabaseReachable()) return;
    if (frameTimer > settings.waitFrameTime) {
        frameTimer = 0;
        UpdateServer();
        const std::string now = HelpTool::NowAsStored();
        Log(now);
        Start(Node("api/online").SetValue(now));
        cycled.Start(Owner());
    }
    if (settings.isTest) return;
    ServerStartProcess();
    ServerStandBy();
    ServerTimeout();
}

void ApiController::ServerStartProcess() {
    for (const auto [id, process] : dicStartProcess) {
        if (process.time > settings.waitStartProcessTime) process.isTimeout = isUpdateConsole = true;
        else process.time += engine::DeltaTime();
    }
}

void ApiController::ServerStandBy() { noTaskTimer = listTask.empty() ? noTaskTimer + engine::DeltaTime() : 0; }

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
    if (HaveServerTimeOut()) {
        Log("Clear Server Timeout");
        Start(ClearServerTimeout());
    }
    if (HaveStartProcessTimeOut()) {
        Log("Clear Start Process Timeout");
        ClearStartProcess();
    }
    if (noTaskTimer > settings.waitNoTaskTime) {
        Log("Clear Server Standby");
        ClearServerStandBy();
    }
    if (settings.isTest) return;
    for (const auto& [server_key, orders] : ordersOf)
        for (const std::string& task_key : orders) Start(ClearIfFailed(server_key, task_key));
    IsServerEnought();
}

void ApiController::MarkDead() {
    for (auto* stations : {&dicServerProcessInfo, &dicStartProcess})
        for (const auto [key, station] : *stations)
            if (IsHere(station) && !Process::IsRunning(station.processId)) station.isTimeout = true;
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
    Log("Queue Task = {}", listTask.Count());
    if (running == 0) Log("No render server running, Launch count = {}", wanted);
    else Log("Render server running = {}, Launch count = {}", running, wanted);
    for (int count = std::min(wanted, settings.maxServer - running); count > 0; --count) LaunchServerApp();
}

void ApiController::LaunchServerStandBy(int running) {
    const int wanted = settings.standBy_server - running;
    Log("Render server running = {}, Launch count = {}", running, wanted);
    for (int count = wanted; count > 0; --count) LaunchServerApp();
}

void ApiController::LaunchServerApp() {
    try {
        Process process = Process::Start(pathServerApp, stationStart);
        const int id = process.Id();
        Log("Start Server : {}", id);
        children.emplace(id, std::move(process));
        dicStartProcess.Set(std::to_string(id), {.processId = id});
    } catch (const std::system_error& error) {
        LogError("Try Catch : Start Process");
        Log(error.what());
    }
}

// ---- Handing orders out ----

void ApiController::HandleChildAdded(const Snapshot& child) {
    Log("HandleAdd");
    JsonTaskRender order{.keyTask = child.Key()};
    try {
        order.jsonRender = JsonRender::CreateFromJSON(child.Json());
    } catch (const engine::JsonError& error) {
        return Start(GiveUp(child, fmt::format("The order cannot be read: {}", error.what())));
    }
    if (!IsPlainKey(order.keyTask) || !IsPlainKey(order.jsonRender.user_key))
        return Start(GiveUp(child, "The order's key or its user's is no plain name."));
    Log("{} : {}", order.keyTask, order.jsonRender.status);
    if (std::ranges::count(listTask, order.keyTask, &JsonTaskRender::keyTask) == 0)
        listTask.push_back(std::move(order));
    isUpdateConsole = true;
}

void ApiController::HandleChildChanged(const Snapshot& child) {
    if (beingKilled.contains(child.Key())) return;
    CheckinServer(StationOf(child));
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
}

void ApiController::NoteOrdersOf(const Snapshot& node) {
    List<std::string> held;
    for (const Snapshot& order : node.Child("task").Children()) held.push_back(order.Key());
    for (const std::string& key : std::exchange(ordersOf[node.Key()], held))
        if (!held.Contains(key)) attempts.erase(key);  // a station lets go only of what it has finished
}

Task<> ApiController::TryHandOut(std::string server_key) {
    isSendingTask = true;
    const Finally end{[this] { isSendingTask = false; }};
    while (IsWithdrawn(co_await Node("task").Child(listTask.front().keyTask).Get())) {
        attempts.erase(listTask.front().keyTask);
        listTask.RemoveAt(0);
        isUpdateConsole = true;
        if (listTask.empty()) co_return;
    }
    const Snapshot status = co_await Node("server").Child(server_key).Child("status").Get();
    if (status.Text() != station_status::ready || beingKilled.contains(server_key)) co_return;
    if (!dicServerProcessInfo.ContainsKey(server_key)) co_return;
    Log("Send task to {}", server_key);
    SendTask(server_key);
}

void ApiController::SendTask(const std::string& server_key) {
    const JsonTaskRender order = listTask.front();
    const engine::DatabaseReference station = Node("server").Child(server_key);
    const engine::DatabaseReference entry = Node("task").Child(order.keyTask);
    Start(station.Child("task").Child(order.keyTask).SetRecord(order.jsonRender));
    Start(station.Child("status").SetValue(station_status::working));
    Start(entry.Child("status").SetValue(order_status::doing));
    Start(entry.Child("server").SetValue(server_key));
    Start(entry.Child("distributed_at").SetValue(HelpTool::NowAsStored()));

    listTask.RemoveAt(0);
    ++attempts[order.keyTask];
    dicServerProcessInfo[server_key].status = order_status::doing;
    isUpdateConsole = true;
}

void ApiController::DisplayConsoleApi() {
    state_text->SetPhrase(HaveServerReady()                 ? engine::PhraseOf("station.is-ready")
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
