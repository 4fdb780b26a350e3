/// Other programs on this machine. A process is held by a handle, never by its id: an id goes to another process when
/// this one has ended, and no signal must ever reach that.
#pragma once
#include "engine/base/Files.h"

#include <map>
#include <optional>

namespace engine {

struct ProcessStart {
    std::vector<std::string> arguments = {};
    std::map<std::string, std::string> environment = {};  ///< over that of this program
    /// 0 to 19: how far it, and all it starts, stands back. Above 0 it also ends first where memory runs out.
    int niceness = 0;
    bool isQuiet = false;  ///< what it prints is dropped
};

class Process {
public:
    /// Without a shell. It is killed when this program ends, in whatever way; so call it from the main thread.
    /// Throws std::system_error.
    static Process Start(const Path& program, const ProcessStart& how = {});
    /// For an id from outside: none unless that process runs this very program.
    static std::optional<Process> Find(int id, const Path& program);
    /// Whether any process has this id.
    static bool IsRunning(int id);

    Process(Process&& other) noexcept : id(other.id), handle(std::exchange(other.handle, -1)) {}
    ~Process();

    int Id() const { return id; }
    bool HasEnded() const { return Wait(0); }
    /// It is a child that was killed outright, as the system does where memory runs out.
    bool WasKilled() const;
    /// Asks it to end. False where it has not within that time.
    bool Stop(double seconds) const;
    /// Returns when it has ended. Throws std::runtime_error where it cannot be ended.
    void Kill() const;

private:
    Process(int id, int handle) : id(id), handle(handle) {}
    static std::optional<Process> Open(int id);
    bool Wait(double seconds) const;

    int id, handle;
};

/// Returns to the system what this program has freed: after a large piece of work, or before another program's. Any
/// thread may call.
void GiveMemoryBack();

}  // namespace engine
