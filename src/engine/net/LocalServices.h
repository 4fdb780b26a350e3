/// A program's hold on the `zimbrel-services` of one data folder. The server stays while any program has such a hold.
#pragma once
#include "engine/net/Services.h"

namespace engine {

class LocalServices {
public:
    explicit LocalServices(const ServiceStart& start);
    ~LocalServices();
    LocalServices(const LocalServices&) = delete;

    /// Starts the server, or finds the one that runs. Throws std::runtime_error with the server's own reason.
    ServiceSettings Start();

private:
    std::string RunProgram();

    std::filesystem::path folder, seed, program;
    int hold = -1;  ///< the file "users", locked together with all other programs
    std::vector<int> children;
};

}  // namespace engine
