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
class ApiController : public Component {
public:
    static inline Ref<ApiController> instance;

    Ref<GameObject> splashScreen_panel, console_panel;
    Ref<engine::Text> pathServerApp_input;  ///< shows the chosen program
    Ref<engine::Text> state_text;           ///< what the next order will find
    engine::Action cycled;                  ///< after each monitor cycle

    // The program sets these before the first frame.
    DispatcherSettings settings;
    bool isBeta = false;
    std::string pathServerApp;          ///< the stations' program; empty: the user is asked
    engine::ProcessStart stationStart;  ///< its environment tells them of data folder and servers

    std::string ApplicationType;                                      ///< "Beta" or "Production"
    List<JsonTaskRender> listTask;                                    ///< the orders that wait, the oldest first
    DictionaryOfStringAndJsonServerProcessInfo dicServerProcessInfo;  ///< stations that have checked in, by key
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

    MORE_FIELDS(Component, splashScreen_panel, console_panel, pathServerApp_input, state_text, cycled)
    OPERATIONS(Component, BrowseServerApp, DisplayConsoleApi)

private:
    using Station = JsonServerProcessInfo;

    void Begin();
    Task<> SetupServer();
    void Adopt(const engine::Snapshot& node);

    // Time
    void ServerStartProcess();
    void ServerStandBy();
    void ServerTimeout();
    void UpdateServer();
    void MarkDead();
    /// As many have checked in as are kept running without orders.
    bool HaveServerStandBy() const { return dicServerProcessInfo.Count() >= settings.standBy_server; }
    bool HaveServerReady() const;  ///< and it has been heard of lately
    bool HaveServerTimeOut() const;
    bool HaveStartProcessTimeOut() const;

    // Starting
    void IsServerEnought();
    void LaunchServerStandBy(int running);
    void LaunchServerApp();

    // Handing out
    void HandleChildAdded(const engine::Snapshot& child);
    void HandleChildChanged(const engine::Snapshot& child);
    void CheckinServer(const Station& station);
    void NoteOrdersOf(const engine::Snapshot& node);
    Task<> TryHandOut(std::string server_key);
    void SendTask(const std::string& server_key);

    // ApiControllerEnding.cpp
    Task<> ClearServerTimeout();
    void ClearStartProcess();
    void ClearServerStandBy();
    Task<> ClearIfFailed(std::string server_key, std::string task_key);
    Task<> KillServer(Station station);
    void KillProcess(int processId);
    void EndProcess(int processId);
    static bool IsWithdrawn(const engine::Snapshot& order);
    Task<> PutBack(std::string task_key);
    Task<> GiveUp(engine::Snapshot order, std::string reason);
    Task<engine::DatabaseReference> CopyOf(engine::Snapshot order);

    engine::DatabaseReference Node(std::string_view path) const { return reference.Child(ApplicationType).Child(path); }
    static bool IsHere(const Station& station);

    engine::DatabaseReference reference;
    engine::Listening queue, registry;
    std::map<int, engine::Process> children;            ///< by process id
    std::map<std::string, List<std::string>> ordersOf;  ///< the keys of what each station holds
    std::map<std::string, int> attempts;                ///< of the open orders, since this dispatcher began
    std::set<std::string> beingKilled;
};
