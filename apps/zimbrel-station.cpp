// The application in render mode: src/render/README.md. Its environment names its data folder and its servers.
#include "core/state/SettingApp.h"
#include "engine/base/FileLock.h"
#include "engine/device/Device.h"
#include "program/Application.h"
#include "render/RenderSettings.h"
#include "screens/start/UpdatePatch.h"

#include <malloc.h>

namespace {

using engine::FileLock, engine::device::DataFolder;
using Zimbrel_Zaduv::SettingApp, Zimbrel_Zaduv::UpdatePatch;

/// The first number that no other station of this data folder has.
std::pair<int, FileLock> TakeNumber() {
    for (int number = 1;; ++number)
        if (auto lock = FileLock::Try(DataFolder() / fmt::format("locks/station-{}", number)))
            return {number, std::move(*lock)};
}

/// The stations share their store, so they bring it up to date one at a time. One that cannot makes way.
Task<> UpdateStore([[maybe_unused]] FileLock turn, bool* hasFailed) {
    const Ref<UpdatePatch> update = engine::world.Find<UpdatePatch>();
    update->hasStoreToItself = true;
    co_await Until([update] { return update->Stage() >= UpdateStage::Done; });
    if (update->Stage() == UpdateStage::Done) co_return;
    LogError("The station ends: its packs could not be brought up to date.");
    *hasFailed = true;
    engine::loop.Quit();
}

}  // namespace

int main(int count, char**) try {
    if (count > 1) throw std::runtime_error("it takes no arguments; zimbrel-dispatcher starts it.");
    mallopt(M_ARENA_MAX, 1);  // with a heap for each of its many threads, it would grow from order to order
    const bool isBeta = RenderSettings::Load().isBeta;
    const auto [number, numberHeld] = TakeNumber();
    FileLock turn = FileLock::Take(DataFolder() / "locks/store");

    bool hasFailed = false;
    Application station({.window = {.width = 120, .height = 240, .isOffScreen = true},
                         .scenes = {"Main", "Station"},
                         .log = fmt::format("station-{}.log", number)});
    station.Run([&] {
        AppInformation& info = *SettingApp::instance->appInfo;
        info.renderMode = true;
        info.isBeta = isBeta;
        info.applicationType = isBeta ? "Beta" : "Production";
        Start(UpdateStore(std::move(turn), &hasFailed));
    });
    return hasFailed ? EXIT_FAILURE : EXIT_SUCCESS;
} catch (const std::exception& error) {
    LogError("The station cannot start: {}", error.what());
    return EXIT_FAILURE;
}
