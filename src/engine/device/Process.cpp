#include "engine/device/Process.h"

#include <fcntl.h>
#include <malloc.h>
#include <poll.h>
#include <sys/prctl.h>
#include <sys/resource.h>
#include <sys/wait.h>
#include <unistd.h>
extern "C" {  // the C library's header forgets it
#include <sys/pidfd.h>
}

#include <csignal>

namespace engine {
namespace {

constexpr double longestDeath = 10;  // seconds

std::vector<std::string> EnvironmentWith(const std::map<std::string, std::string>& own) {
    std::vector<std::string> all;
    for (char** each = environ; *each; ++each)
        if (!own.contains(std::string(*each, std::strcspn(*each, "=")))) all.emplace_back(*each);
    for (const auto& [name, value] : own) all.push_back(name + '=' + value);
    return all;
}

std::vector<char*> Pointers(std::vector<std::string>& words) {
    std::vector<char*> pointers;
    for (std::string& word : words) pointers.push_back(word.data());
    pointers.push_back(nullptr);
    return pointers;
}

/// In the new process, where other threads' locks stay taken for ever: system calls only.
[[noreturn]] void Become(char** words, char** environment, const ProcessStart& how, pid_t parent, int report) {
    prctl(PR_SET_PDEATHSIG, SIGKILL);
    if (getppid() != parent) _exit(EXIT_FAILURE);
    if (how.niceness > 0) {
        setpriority(PRIO_PROCESS, 0, how.niceness);
        const int first = open("/proc/self/oom_score_adj", O_WRONLY);
        [[maybe_unused]] const auto written = write(first, "1000", 4);
    }
    const int nothing = open("/dev/null", O_RDWR);
    for (int stream = STDIN_FILENO; stream <= (how.isQuiet ? STDERR_FILENO : STDIN_FILENO); ++stream)
        dup2(nothing, stream);
    close_range(STDERR_FILENO + 1, ~0U, CLOSE_RANGE_CLOEXEC);
    execve(words[0], words, environment);
    const int error = errno;
    [[maybe_unused]] const auto written = write(report, &error, sizeof error);
    _exit(EXIT_FAILURE);
}

}  // namespace

Process Process::Start(const Path& program, const ProcessStart& how) {
    const auto failure = [&](int error) { return std::system_error(error, std::generic_category(), program.string()); };
    std::vector<std::string> words = how.arguments, environment = EnvironmentWith(how.environment);
    words.insert(words.begin(), program);
    std::vector<char*> wordPointers = Pointers(words), environmentPointers = Pointers(environment);

    std::array<int, 2> report{};
    if (pipe2(report.data(), O_CLOEXEC) != 0) throw failure(errno);
    const pid_t parent = getpid(), child = fork();
    if (child == 0) Become(wordPointers.data(), environmentPointers.data(), how, parent, report[1]);
    int error = child < 0 ? errno : 0;
    close(report[1]);
    TEMP_FAILURE_RETRY(read(report[0], &error, sizeof error));  // nothing comes where the program has begun
    close(report[0]);

    const int handle = error ? -1 : pidfd_open(child, 0);
    if (handle >= 0) return {child, handle};
    if (!error) error = errno;
    if (child > 0 && kill(child, SIGKILL) == 0) waitpid(child, nullptr, 0);
    throw failure(error);
}

std::optional<Process> Process::Open(int id) {
    const int handle = id > 1 ? pidfd_open(id, 0) : -1;
    if (handle < 0) return {};
    return Process(id, handle);
}

std::optional<Process> Process::Find(int id, const Path& program) {
    // The handle comes first: it stays with that process even if the id goes to another while we look.
    std::optional<Process> process = Open(id);
    if (!process || program.empty()) return {};
    std::error_code error;
    const std::string runs = std::filesystem::read_symlink(fmt::format("/proc/{}/exe", id), error);
    const std::string wanted = std::filesystem::weakly_canonical(program, error);
    if (runs.empty() || (runs != wanted && runs != wanted + " (deleted)")) return {};  // deleted: built anew since
    return process;
}

bool Process::IsRunning(int id) {
    const std::optional<Process> process = Open(id);
    return process && !process->HasEnded();
}

Process::~Process() {
    if (handle < 0) return;
    siginfo_t how;
    waitid(P_PIDFD, id_t(handle), &how, WEXITED | WNOHANG);  // takes away what is left of a child
    close(handle);
}

bool Process::WasKilled() const {
    siginfo_t how{};
    waitid(P_PIDFD, id_t(handle), &how, WEXITED | WNOHANG | WNOWAIT);
    return how.si_code == CLD_KILLED && how.si_status == SIGKILL;
}

bool Process::Wait(double seconds) const {
    pollfd end{handle, POLLIN, 0};
    return TEMP_FAILURE_RETRY(poll(&end, 1, int(seconds * 1000))) == 1;
}

bool Process::Stop(double seconds) const {
    pidfd_send_signal(handle, SIGTERM, nullptr, 0);
    return Wait(seconds);
}

void Process::Kill() const {
    const bool isSent = pidfd_send_signal(handle, SIGKILL, nullptr, 0) == 0;
    if (!Wait(isSent ? longestDeath : 0)) throw std::runtime_error(fmt::format("the process {} cannot be ended", id));
}

void GiveMemoryBack() {
#if !__has_feature(address_sanitizer)  // it has an allocator of its own, and the system's one is never set up
    malloc_trim(0);
#endif
}

}  // namespace engine
