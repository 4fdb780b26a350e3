/// The real `zimbrel-services` as a process of its own, on a temporary folder that goes with it.
///
///     ServerProcess server;
///     engine::ConnectServices(server.settings);
///     engine::Snapshot node = WaitFor(engine::DatabaseRoot().Child("a").Get());
#pragma once
#include "engine/net/Services.h"

#include <filesystem>
#include <string>
#include <vector>

namespace test {

class ServerProcess {
public:
    explicit ServerProcess(std::vector<std::string> arguments = {});  ///< further ones, such as {"--seed", folder}
    ~ServerProcess();                                                 ///< disconnects the program, too
    ServerProcess(const ServerProcess&) = delete;

    void Kill();  ///< without any warning
    void Run();   ///< again, on the same folder and the same ports
    std::string Key() const { return engine::SecretIn(settings.key_file); }
    static std::filesystem::path Program();

    std::filesystem::path folder;
    engine::ServiceSettings settings;
    int processId = 0;

private:
    std::vector<std::string> arguments;
};

}  // namespace test
