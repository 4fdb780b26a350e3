// The render machines share nothing but the database. Each tells there that it lives, and the others take the orders of
// one that has fallen silent.
#include "core/helpers/HelpTool.h"
#include "engine/device/Device.h"
#include "render/dispatcher/ApiController.h"

using engine::Snapshot;

/// A machine's name as the name of a node.
static std::string KeyOf(std::string machine) {
    std::ranges::replace_if(
        machine, [](char letter) { return engine::Contains(".$#[]/", std::string_view(&letter, 1)); }, '-');
    return machine;
}

std::string ApiController::MachineOf(const Station& station) { return KeyOf(station.username); }
std::string ApiController::ThisMachine() { return KeyOf(engine::device::Name()); }

bool ApiController::IsHere(const Station& station) { return MachineOf(station) == ThisMachine(); }

/// Two machines of one name would end each other's stations, whose processes they do not find. So the first keeps it,
/// and the other waits until that one has been silent for as long as any lost machine.
Task<> ApiController::AwaitName() {
    const float fewBeats = 4 * settings.waitFrameTime;  // after a restart the last beat is our own
    const engine::DatabaseReference beat = Node("api/machines").Child(ThisMachine());
    for (bool isTaken = false;;) {
        const Snapshot last = co_await beat.GetTagged();
        if (last.Exists()) co_await Seconds(isTaken ? settings.waitMachineTime : fewBeats);
        ownKey = HelpTool::NewKey();
        if (co_await beat.SetIf(last.Tag(), Beat())) co_return;
        if (!std::exchange(isTaken, true))
            LogError(
                "A dispatcher called {} is at work already. Give this machine a host name of its own, and restart.",
                ThisMachine());
    }
}

engine::Node ApiController::Beat() const {
    engine::Node beat;
    beat.Set("by", engine::Node::Of(ownKey));
    beat.Set("at", engine::Node::Of(HelpTool::NowAsStored()));
    return beat;
}

void ApiController::TellOfItself() {
    Start(Node("api").Update(
        {{"online", engine::Node::Of(HelpTool::NowAsStored())}, {"machines/" + ThisMachine(), Beat()}}));
}

/// While this one was cut off, another may have taken its name. Only the one with the earlier key makes way: started
/// again, it waits.
void ApiController::HearOf(const Snapshot& beat) {
    if (beat.Key() != ThisMachine()) {
        silenceOf[beat.Key()] = 0;
    } else if (!ownKey.empty() && beat.Child("by").Text() > ownKey) {
        LogError("Another dispatcher called {} has taken over, so this one ends.", ThisMachine());
        engine::loop.Quit();
    }
}

/// Its dispatcher may have ended before this one began.
void ApiController::NoteMachine(const Station& station) {
    if (!IsHere(station) && !station.username.empty()) silenceOf.try_emplace(MachineOf(station), 0);
}

/// By this machine's own clock: another's may differ.
void ApiController::WatchMachines() {
    for (auto& [machine, silence] : silenceOf) {
        silence += engine::DeltaTime();
        if (silence <= settings.waitMachineTime) continue;
        silence = 0;
        Start(TakeOver(machine));
    }
}

Task<> ApiController::TakeOver(std::string machine) {
    for (const Snapshot& node : (co_await Node("server").Get()).Children()) {
        if (MachineOf(StationOf(node)) != machine) continue;
        Log("The machine {} is silent: its station {} is taken for lost", machine, node.Key());
        co_await RemoveServer(node.Key(), {});
    }
    co_await Node("api/machines").Child(machine).Remove();
    silenceOf.erase(machine);
}
