#pragma once
#include "core/records/Orders.h"
#include "engine/device/Process.h"
#include "engine/net/Database.h"
#include "render/RenderSettings.h"

namespace engine {
class Text;
}

/// The dispatcher. It keeps enough stations running for the orders that wait, hands each order to an idle one, ends
/// those that have died, failed, fallen silent or are not needed, and puts their orders back.
///
/// It hears of a station only when that one's node changes, and an idle one changes it with every heartbeat.
///
/// Each render machine has its own, which counts, feeds and ends only the stations there. They share the queue: who
/// claims an order first has it (OrderBook.h). When a machine has been silent for long, the others take its orders.
class ApiController : public Component {
public:
    static inline Ref<ApiController> instance;

    Ref<GameObject> splashScreen_panel, console_panel;
    Ref<engine::Text> pathServerApp_input;  ///< shows the chosen program
    Ref<engine::Text> state_text;           ///< what the next order will find
    Ref<GameObject> choose_again;           ///< leads back to the choice of a program that could not be started
    engine::Action cycled;                  ///< after each monitor cycle

    // The program sets these before the first frame.
    DispatcherSettings settings;
    bool isBeta = false;
    bool isOnDemand = false;            ///< it works for one application: where no station starts, the orders fail
    std::string pathServerApp;          ///< the stations' program; empty: the user is asked
    engine::ProcessStart stationStart;  ///< its environment tells them of data folder and servers
    engine::Path memoryReport = "/proc/meminfo";

    std::string ApplicationType;                                      ///< "Beta" or "Production"
    List<JsonTaskRender> listTask;                                    ///< the orders that wait, the oldest first
    DictionaryOfStringAndJsonServerProcessInfo dicServerProcessInfo;  ///< its stations that have checked in, by key
    DictionaryOfStringAndJsonServerProcessInfo dicStartProcess;       ///< those that have not yet, by process id
    bool isSetup = false;
    bool isSendingTask = false;
    bool isUpdateConsole = false;
    float frameTimer = 0, noTaskTimer = 0;

    /// Asks for the stations' program, and begins with it.
    Task<> BrowseServerApp();
    void DisplayConsoleApi();

    /// How many stations the queue calls for beyond those that run, whatever `maxServer` says.
    static int LaunchCount(int queued, int running);

    void OnStart() override;
    void OnUpdate() override;
    void OnQuit() override;

    MORE_FIELDS(Component, splashScreen_panel, console_panel, pathServerApp_input, state_text, choose_again, cycled)
    OPERATIONS(Component, BrowseServerApp, DisplayConsoleApi)

private:
    using Station = JsonServerProcessInfo;

    void Begin();
    Task<> SetupServer();
    void Listen();
    void Adopt(const engine::Snapshot& node);
    static Station StationOf(const engine::Snapshot& node);

    // Time
    void ServerStartProcess();
    void ServerStandBy();
    void ServerTimeout();
    void UpdateServer();
    void MarkDead();
    /// As many have checked in as are kept running without orders.
    bool HaveServerStandBy() const { return dicServerProcessInfo.Count() >= settings.standBy_server; }
    bool HaveServerReady() const;  ///< some station is ready, and has been heard of lately
    bool HaveServerTimeOut() const;
    bool HaveStartProcessTimeOut() const;

    // Starting
    void IsServerEnought();
    void LaunchServerStandBy(int running);
    bool AreNews(std::array<int, 3> counts);
    void LaunchServerApp();
    std::string Shortage() const;
    void ExplainWait(const std::string& reason);
    void NoteFailedStart();

    // Handing out
    void GiveUp(const std::string& task_key, const std::string& reason);
    void HandleChildAdded(const engine::Snapshot& child);
    void DropTask(const std::string& task_key);
    void HandleChildChanged(const engine::Snapshot& child);
    void HandleChildRemoved(const engine::Snapshot& child);
    void CheckinServer(const Station& station);
    void NoteOrdersOf(const engine::Snapshot& node);
    Task<> TryHandOut(std::string server_key);
    Task<> SendTask(std::string server_key);
    Task<> WaitWith(JsonTaskRender order, std::string server_key, std::string reason);

    // Ending them, in ApiControllerEnding.cpp
    Task<> ClearServerTimeout();
    void ClearStartProcess();
    void ClearServerStandBy();
    Task<> ClearIfFailed(std::string server_key, std::string task_key);
    Task<> KillServer(Station station);
    Task<> RemoveServer(std::string server_key, std::optional<int> mostPutBacks);
    void RemoveStrayFiles() const;
    void KillProcess(int processId);
    void EndProcess(int processId);
    void KeepMemoryFree();
    bool NoteLackOfMemory(int processId);

    // Other machines, in ApiControllerMachines.cpp
    static std::string MachineOf(const Station& station);
    static std::string ThisMachine();
    static bool IsHere(const Station& station);
    Task<> AwaitName();
    engine::Node Beat() const;
    void TellOfItself();
    void NoteMachine(const Station& station);
    void HearOf(const engine::Snapshot& beat);
    void WatchMachines();
    Task<> TakeOver(std::string machine);

    engine::DatabaseReference Environment() const { return reference.Child(ApplicationType); }
    engine::DatabaseReference Node(std::string_view path) const { return Environment().Child(path); }

    engine::DatabaseReference reference;
    engine::Listening queue, registry, machines;
    std::string ownKey;                                 ///< by which it knows its own beats; none beside an application
    std::map<std::string, float> silenceOf;             ///< seconds, by the key of another machine
    std::map<int, engine::Process> children;            ///< by process id
    std::map<std::string, List<std::string>> ordersOf;  ///< the keys of what each station holds
    std::set<std::string> beingKilled;
    bool hasBegun = false;
    std::array<int, 3> lastCounts{};               ///< as they were logged: waiting orders, stations, stations to start
    std::string startFailure;                      ///< of the last station; empty where it has started
    std::map<std::string, std::string> reasonFor;  ///< why each order waits, as its user has heard
    int failedStarts = 0;                          ///< since the last station has checked in
    int memoryToWaitFor = 0;                       ///< megabytes, after a station that was ended for memory
    double memoryWaitEnds = 0;                     ///< whether they are there by then or not
};
