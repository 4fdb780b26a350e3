/*
 * Runs the server program as a child process and learns its settings from the first line that it
 * prints. Kill and then Run restart it on the same folder. Kill has to come first, because Run
 * overwrites the process id.
 */
#include "tests/support/ServerProcess.h"

#include "engine/device/Device.h"

#include <fcntl.h>
#include <sys/prctl.h>
#include <sys/wait.h>
#include <unistd.h>
#include <csignal>

namespace test {

ServerProcess::ServerProcess(std::vector<std::string> arguments) : arguments(std::move(arguments)) {
    std::string name = std::filesystem::temp_directory_path() / "zimbrel-server-XXXXXX";
    // Replaces the X's within `name`, which afterwards holds the real path.
    if (!mkdtemp(name.data())) throw std::system_error(errno, std::generic_category(), name);
    folder = name;
    Run();
}

ServerProcess::~ServerProcess() {
    engine::DisconnectServices();
    Kill();
    std::filesystem::remove_all(folder);
}

std::filesystem::path ServerProcess::Program() { return engine::device::ProgramFolder() / "zimbrel-services"; }

void ServerProcess::Kill() {
    if (!processId) return;
    kill(processId, SIGKILL);
    // Waiting reaps the child, and the zeroed id makes a second Kill do nothing.
    waitpid(std::exchange(processId, 0), nullptr, 0);
}

void ServerProcess::Run() {
    std::vector<std::string> words = {Program(), "--data", folder};
    words.insert(words.end(), arguments.begin(), arguments.end());
    std::vector<char*> pointers;
    for (std::string& word : words) pointers.push_back(word.data());
    pointers.push_back(nullptr);

    int ends[2];
    if (pipe2(ends, O_CLOEXEC)) throw std::runtime_error("no pipe");
    // The child borrows this memory until execv, so the argument list is complete before this
    // point.
    processId = vfork();  // NOLINT(clang-analyzer-security.insecureAPI.vfork): hundreds of starts copy no memory
    if (processId == 0) {
        prctl(PR_SET_PDEATHSIG, SIGKILL);  // a test that crashes leaves no server behind
        dup2(ends[1], STDOUT_FILENO);
        execv(pointers[0], pointers.data());
        _exit(1);
    }
    // With this end left open, the read below would never see the end of a server that died
    // silently.
    close(ends[1]);
    std::string line;
    for (char letter = 0; read(ends[0], &letter, 1) == 1 && letter != '\n';) line += letter;
    close(ends[0]);
    if (line.empty()) throw std::runtime_error("zimbrel-services did not start");
    settings = engine::Read<engine::ServiceSettings>(line);
}

}  // namespace test
