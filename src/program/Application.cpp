#include "program/Application.h"
#include "core/hub/Attend.h"
#include "delivery/FirebaseRoomDataManagement.h"
#include "engine/device/Device.h"
#include "engine/device/MemoryWatch.h"
#include "engine/input/Desktop.h"
#include "engine/net/Database.h"
#include "engine/net/Services.h"
#include "engine/pictures/Display.h"
#include "engine/scenes/Scenes.h"
#include "engine/ui/Script.h"
#include "program/RoomSteps.h"
#include "render/dispatcher/LocalDispatcher.h"
#include "screens/account/menu/SettingPanelInfo.h"

#include <CLI/CLI.hpp>
#include <csignal>

namespace device = engine::device;

namespace {

void AddLocalDispatcher() {
    if (engine::AreServicesLocal()) engine::world.Root().AddChild("LocalDispatcher")->Add<LocalDispatcher>();
}

void QuitOnSignals() {
    for (const int signal : {SIGINT, SIGTERM, SIGHUP})
        std::signal(signal, [](int number) {
            std::signal(number, SIG_DFL);  // a second one does not wait
            engine::loop.Quit();
        });
}

/// The last edit may still be on its way to the disk, or between its look at what the server has and its write; and a
/// change that its user has just confirmed takes several requests.
bool IsWorkUnderWay() {
    const auto designs = Zimbrel_Zaduv::FirebaseRoomDataManagement::instance;
    if (!designs) return false;
    const bool isChanging = IsChangeOnItsWay() || Zimbrel_Zaduv::SettingPanelInfo::isDeletingAccount;
    return !designs->gate->IsAtRest() || (isChanging && engine::IsDatabaseReachable());
}

void SeeWorkThrough() {
    constexpr double longest = 4;  // seconds
    const double end = engine::RealTime() + longest;
    engine::loop.RunUntil([end] { return !IsWorkUnderWay() || engine::RealTime() > end; });
}

}  // namespace

void Application::Options::Describe(CLI::App& line) {
    line.set_version_flag("--version", device::Version());
    line.add_option("--data", dataFolder, "Keep the user's data in this folder")->type_name("FOLDER");
    line.add_option("--services", servicesFile, "Use the servers that this file names, not local ones")
        ->check(CLI::ExistingFile.description(""))
        ->type_name("FILE");
    line.add_option_function<std::array<int, 2>>(
            "--size", [this](std::array<int, 2> size) { std::tie(window.width, window.height) = {size[0], size[1]}; },
            "The window's size in pixels, as in 540x1080; its shape makes it a phone or a tablet")
        ->delimiter('x')
        ->check(CLI::Range(100, 8192).description(""))
        ->type_name("WIDTHxHEIGHT");
    line.add_option_function<std::vector<std::string>>(
            "--scene", [this](const std::vector<std::string>& names) { scenes.assign(names.begin(), names.end()); },
            "Start with this scene in place of Main; may be given more than once")
        ->allow_extra_args(false)
        ->type_name("NAME");
    line.add_flag("--off-screen", window.isOffScreen, "Draw into memory, not into a window");
    line.add_option("--script", script, "Use the program by these steps, then end it; - reads them as they come")
        ->type_name("STEPS");
}

int Application::Main(int count, char** arguments) {
    Options options;
    options.isCustomer = true;
    CLI::App line("Zimbrel: choose a house and a room, and furnish it.");
    options.Describe(line);
    CLI11_PARSE(line, count, arguments);
    const bool isBeforeUser = !options.window.isOffScreen && options.script.empty();
    try {
        return Application(std::move(options)).Run(AddLocalDispatcher) ? EXIT_SUCCESS : EXIT_FAILURE;
    } catch (const std::exception& error) {
        LogError("Zimbrel cannot start: {}", error.what());
        // Started from the desktop's menu, it has no terminal.
        if (isBeforeUser) engine::ShowAlert("Zimbrel cannot start", error.what());
        return EXIT_FAILURE;
    }
}

bool Application::Run(const std::function<void()>& prepare) {
    if (!options.dataFolder.empty()) device::SetDataFolder(std::filesystem::absolute(options.dataFolder));
    engine::OpenLogFile(device::DataFolder() / options.log);
    engine::Guarded(device::MakeDataFolderPrivate);  // not every disk knows rights
    QuitOnSignals();

    Connect();
    const Finally sendWhatIsUnsent{engine::DisconnectServices};
    std::optional<engine::UserInterface> window;
    options.window.icon = device::ShareFolder() / "Assets/UI/Logo/logo_ICON-04.png";
    if (options.draws) window.emplace(options.window);
    const Finally endScenes{[] {
        engine::world.TellOfQuitting();
        engine::world.Clear();
    }};

    LoadScenes();
    prepare();
    Start(device::WatchMemory());
    if (!options.script.empty()) Start(Play());
    engine::loop.Run();
    SeeWorkThrough();
    engine::display.Hide();  // the program goes on until all is on the disk, however long that takes
    return options.script.empty() || isScriptDone;
}

void Application::Connect() const {
    if (!options.servicesFile.empty()) setenv("ZIMBREL_SERVICES", options.servicesFile.c_str(), true);
    engine::ConnectServices(
        {.dataFolder = device::DataFolder(), .seed = device::ShareFolder() / "seed", .isCustomer = options.isCustomer});
}

void Application::LoadScenes() const {
    for (const std::string& name : options.scenes)
        if (!engine::scenes::Load(name))
            throw std::runtime_error("its scene " + name + " is missing or damaged. Install Zimbrel again.");
}

Task<> Application::Play() {
    const Finally end{[] { engine::loop.Quit(); }};
    AddRoomSteps();
    try {
        co_await (options.script == "-" ? engine::PlayStandardInput() : engine::PlayScript(options.script));
        isScriptDone = true;
    } catch (const std::exception& error) {
        LogError("The script has failed: {}", error.what());
    }
}
