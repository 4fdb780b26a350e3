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

void ApiController::TellOfItself() {
    const auto now = engine::Node::Of(HelpTool::NowAsStored());
    Start(Node("api").Update({{"online", now}, {"machines/" + ThisMachine(), now}}));
}

void ApiController::HearOf(const std::string& machine) {
    if (machine != ThisMachine()) silenceOf[machine] = 0;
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
