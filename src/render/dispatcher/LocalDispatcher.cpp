#include "render/dispatcher/LocalDispatcher.h"

#include "core/state/DataManagement.h"
#include "delivery/FirebaseProgressManagement.h"
#include "delivery/Protocol.h"
#include "engine/device/Device.h"
#include "engine/tasks/Background.h"

namespace device = engine::device;

namespace {

constexpr double pauseBetweenLooks = 5;  // seconds
constexpr double longestGoodbye = 5;

engine::Path Folder() { return device::DataFolder() / "render"; }

}  // namespace

void LocalDispatcher::OnStart() {
    if (engine::files::FolderExists(Folder())) Wake();  // an order may be open from last time
    if (const auto orders = Zimbrel_Zaduv::FirebaseProgressManagement::instance)
        orders->taskCreated.Add(this, [this](const Shared<JsonTaskRender>& order) {
            if (order_status::IsOpen(order->jsonRender.status)) Wake();
        });
}

void LocalDispatcher::Wake() {
    isWanted = true;
    if (const auto data = Zimbrel_Zaduv::DataManagement::instance) data->ClearUnusedSprite();
    engine::RunInBackground(engine::GiveMemoryBack, [] {});
}

void LocalDispatcher::OnUpdate() {
    if (!isWanted || engine::RealTime() < nextLook) return;
    nextLook = engine::RealTime() + pauseBetweenLooks;
    if (process && !process->HasEnded()) return;
    if (process) Log("The dispatcher has ended, and is started again. Its log is in {}", Folder().string());

    engine::files::MakeFolder(Folder());
    const engine::Path programs = device::ProgramFolder();
    process.emplace(engine::Process::Start(
        programs / "zimbrel-dispatcher",
        {.arguments = {"--data", Folder(), "--services", device::DataFolder() / "services/address", "--off-screen",
                       "--station", programs / "zimbrel-station", "--on-demand"},
         .isQuiet = true}));
}

void LocalDispatcher::OnQuit() {
    if (process && !process->Stop(longestGoodbye)) process->Kill();
}
