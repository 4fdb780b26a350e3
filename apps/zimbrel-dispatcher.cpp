// Starts, feeds and ends the render stations of this machine, and is their document service: src/render/README.md.
#include "engine/base/FileLock.h"
#include "engine/device/Device.h"
#include "engine/net/Services.h"
#include "program/Application.h"
#include "render/dispatcher/ApiController.h"
#include "render/documents/DocumentService.h"
#include "render/documents/Requests.h"
#include "services/server/CallServer.h"

#include <CLI/CLI.hpp>

namespace device = engine::device;

static engine::FileLock TakeDataFolder() {
    const engine::Path file = device::DataFolder() / "locks/dispatcher";
    if (auto lock = engine::FileLock::Try(file)) return std::move(*lock);
    Log("Another dispatcher works in {}. This one waits for its end.", device::DataFolder().string());
    return engine::FileLock::Take(file);
}

/// The servers that this program is connected to, for its stations. Secrets stay in the files that it names.
static engine::Path PassServicesOn() {
    const engine::Path file = device::DataFolder() / "station-services.json";
    engine::files::Write(file, engine::Write(engine::Services()));
    return file;
}

int main(int count, char** arguments) try {
    Application::Options options{.window = {.title = "Zimbrel dispatcher", .width = 1024, .height = 768},
                                 .scenes = {"Dispatcher"},
                                 .log = "dispatcher.log"};
    std::string station;
    bool isOnDemand = false;
    CLI::App line("Hands Zimbrel's render orders to the stations of this machine.");
    options.Describe(line);
    line.add_option("--station", station, "The stations' program; without it the first screen asks")
        ->check(CLI::ExistingFile.description(""))
        ->type_name("PROGRAM");
    line.add_flag("--on-demand", isOnDemand, "Keep no station on standby, and let stations give way to other programs");
    CLI11_PARSE(line, count, arguments);
    options.draws = !options.window.isOffScreen || !options.script.empty();

    if (!options.dataFolder.empty()) device::SetDataFolder(options.dataFolder);
    device::MakeDataFolderPrivate();
    const engine::FileLock alone = TakeDataFolder();
    engine::OpenLogFile(device::DataFolder() / options.log);  // it tells of a slip in the settings, too
    RenderSettings settings = RenderSettings::Load();
    if (isOnDemand) {
        settings.dispatcher.standBy_server = 0;
        settings.dispatcher.leastMemory += 350;  // the application and its desktop go on while a station works
    }
    if (!options.draws && station.empty() && !settings.dispatcher.isTest)
        throw std::runtime_error("off the screen nobody can choose the stations' program: give --station.");
    if (!settings.timeZone.empty()) engine::SetTimeZone(settings.timeZone);

    const DocumentService service(device::DataFolder(), settings.guide);
    const services::CallServer server(
        {{documents::watermarkPath, std::bind_front(&DocumentService::AddWatermark, &service)},
         {documents::pdfPath, std::bind_front(&DocumentService::ToPDF, &service)}},
        documents::KeyFile(), documents::usualPort);

    const bool hasGoneWell = Application(options).Run([&] {
        if (!options.draws) engine::loop.frameRate = 20;
        ApiController& dispatcher = *ApiController::instance;
        dispatcher.settings = settings.dispatcher;
        dispatcher.isBeta = settings.isBeta;
        if (!station.empty()) dispatcher.pathServerApp = std::filesystem::absolute(station);
        dispatcher.isOnDemand = isOnDemand;
        if (isOnDemand) dispatcher.stationStart.niceness = settings.dispatcher.lowPriority;
        dispatcher.stationStart.environment = {{"ZIMBREL_DATA", device::DataFolder()},
                                               {"ZIMBREL_SERVICES", PassServicesOn()},
                                               {"ZIMBREL_DOCUMENTS", server.Address()}};
        Log("The document service is at {}", server.Address());
    });
    return hasGoneWell ? EXIT_SUCCESS : EXIT_FAILURE;
} catch (const std::exception& error) {
    LogError("The dispatcher cannot start: {}", error.what());
    return EXIT_FAILURE;
}
