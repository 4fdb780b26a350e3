/// A program's hold on the `zimbrel-services` of one data folder. The server stays while any program has such a hold.
/// One that is older than the program is not held: once it has ended, Restart brings a newer one.
#pragma once
#include "engine/net/Services.h"

namespace engine {

class LocalServices {
public:
    explicit LocalServices(const ServiceStart& start);
    ~LocalServices();
    LocalServices(const LocalServices&) = delete;

    /// Starts the server, or finds the one that runs, and waits for its settings. Throws std::runtime_error with the
    /// server's own reason.
    ServiceSettings Start(double longest);
    /// Restarts a server that has died, a frame at a time: nothing until it is ready. One that hangs is ended, so
    /// that the next call starts another.
    std::optional<ServiceSettings> Restart();
    bool IsStarting() const { return output >= 0; }

private:
    void Launch();
    std::optional<ServiceSettings> Answer(double longest);
    [[noreturn]] void Fail(const std::string& reason);

    std::filesystem::path folder, seed, program;
    int hold = -1;  ///< the file "users", locked together with all other programs
    std::vector<int> children;
    int output = -1;     ///< of the last child, until it has printed its line
    std::string line;    ///< what has come of that
    double heardAt = 0;  ///< its start, or the last sign of life since
};

}  // namespace engine
