#pragma once
#include "engine/device/Process.h"
#include "render/RenderSettings.h"
#include "tests/render/Samples.h"
#include "tests/support/LoopTest.h"
#include "tests/support/ServerProcess.h"

#include <fstream>

namespace test {

/// The real server, dispatcher and stations, as processes of their own and at the real pace.
class RenderMachine : public LoopTest {
public:
    RenderMachine() { engine::ConnectServices(server.settings); }

    void StartDispatcher() {
        engine::files::Write(machine / "render.json", engine::Write(settings));
        dispatcher.emplace(
            engine::Process::Start(engine::device::ProgramFolder() / "zimbrel-dispatcher",
                                   {.arguments = {"--data", machine, "--services", server.folder / "address",
                                                  "--off-screen", "--station", station},
                                    .isQuiet = true}));
    }
    static engine::DatabaseReference Node(const std::string& path) {
        return engine::DatabaseRoot().Child("Production/" + path);
    }
    void Place(const std::string& key, const JsonRender& order) {
        WaitFor(Node("user/7/task/" + key).SetRecord(order));
        WaitFor(Node("task/" + key).SetRecord(order));
    }
    /// The processes that work in the machine's folder, whoever has started them: stations, and their hidden screens.
    List<int> Workers() const {
        List<int> ids;
        for (const auto& entry : std::filesystem::directory_iterator("/proc")) {
            const auto id = engine::ParseInt(entry.path().filename().string());
            std::ifstream environment(entry.path() / "environ");
            for (std::string line; id && std::getline(environment, line, '\0');)
                if (line == "ZIMBREL_DATA=" + machine.string()) ids.push_back(*id);
        }
        return ids;
    }
    std::vector<engine::Process> Stations() const {
        std::vector<engine::Process> stations;
        for (const int id : Workers())
            if (auto process = engine::Process::Find(id, station)) stations.push_back(std::move(*process));
        return stations;
    }

    const engine::Path machine = folder / "machine", station = engine::device::ProgramFolder() / "zimbrel-station";
    RenderSettings settings;
    ServerProcess server{{"--seed", SampleSeed()}};
    std::optional<engine::Process> dispatcher;

protected:
    void TearDown() override {
        if (dispatcher && !dispatcher->Stop(10)) dispatcher->Kill();
        LoopTest::TearDown();
    }
};

}  // namespace test
