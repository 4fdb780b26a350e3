/*
 * Starts a server process that several programs share, and learns its settings from the one line
 * it prints. Launch takes a shared lock on the file "users", spawns the process and keeps the
 * reading end of a pipe in `output`. Answer gathers the line from there: Start waits for it, while
 * Restart looks once per call and goes on where the last call stopped. An `output` of 0 or more
 * means that a start is under way; Answer and Fail both close it, so a later call launches again.
 */
#include "engine/net/LocalServices.h"

#include "engine/device/Device.h"

#include <fcntl.h>
#include <poll.h>
#include <spawn.h>
#include <sys/file.h>
#include <sys/wait.h>
#include <unistd.h>
#include <cstring>
#include <fstream>

namespace engine {

namespace {

constexpr double longestRestart = 30;  ///< seconds without a sign of life

std::string LastLineOf(const std::filesystem::path& file) {
    std::ifstream lines(file);
    std::string last = "no reason given";
    for (std::string line; std::getline(lines, line);) last = line;
    return last;
}

// Compares number by number, so "1.9" is older than "1.10". Where one is the beginning of the
// other, the shorter is older: "1.2" before "1.2.0". A part that is no number counts as 0.
bool IsOlderThanThis(const std::string& version) {
    const auto numbers = [](const std::string& text) {
        std::vector<int> parts;
        for (const std::string& part : Split(text, ".")) parts.push_back(ParseInt(part).value_or(0));
        return parts;
    };
    return numbers(version) < numbers(device::Version());
}

}  // namespace

LocalServices::LocalServices(const ServiceStart& start)
    : folder(std::filesystem::absolute(start.dataFolder / "services")), seed(start.seed), program(start.program) {
    if (program.empty()) program = device::ProgramFolder() / "zimbrel-services";
    std::filesystem::create_directories(folder);
    // The lock belongs to the open file, not to the process. A child that inherited the descriptor
    // would keep this program's lock after its end.
    hold = open((folder / "users").c_str(), O_CREAT | O_RDWR | O_CLOEXEC, 0600);
    if (hold < 0) throw std::runtime_error("cannot write into " + folder.string() + ": " + std::strerror(errno));
}

LocalServices::~LocalServices() {
    // Closing gives up the lock. The server is not killed here, as other programs may use it.
    close(hold);
    if (output >= 0) close(output);
}

ServiceSettings LocalServices::Start(double longest) {
    if (output < 0) Launch();
    if (const auto settings = Answer(longest)) return *settings;
    Fail(fmt::format("no word from them for {} seconds", longest));
}

std::optional<ServiceSettings> LocalServices::Restart() {
    if (output < 0) Launch();
    const auto settings = Answer(0);
    // Counted from the launch or the last piece that arrived, so a slow server that still writes
    // is left alone.
    if (!settings && RealTime() > heardAt + longestRestart) {
        kill(children.back(), SIGKILL);
        Fail(fmt::format("ended after {} seconds without a word", longestRestart));
    }
    return settings;
}

void LocalServices::Fail(const std::string& reason) {
    // `output` is reset before the throw, so that IsStarting turns false and the next call can
    // launch anew.
    close(std::exchange(output, -1));
    throw std::runtime_error("the local services did not start: " + reason);
}

/// None where the line is not whole by then.
std::optional<ServiceSettings> LocalServices::Answer(double longest) {
    while (!line.ends_with('\n')) {
        pollfd waiting{output, POLLIN, 0};
        // The limit holds for each wait, and each piece starts it afresh. A `longest` of 0.5 waits
        // 500 milliseconds; 0 only looks whether something is there.
        const auto ready = TEMP_FAILURE_RETRY(poll(&waiting, 1, int(longest * 1000)));
        if (ready == 0) return {};
        char piece[1024];
        const auto size = TEMP_FAILURE_RETRY(read(output, piece, sizeof piece));
        // The pipe has ended before the line was whole, so the child has closed its output or
        // died. Its log is where the reason stands.
        if (size <= 0) Fail(LastLineOf(folder / "server.log"));
        line.append(piece, std::size_t(size));
        heardAt = RealTime();
    }
    // Closed before the line is parsed: if that throws, the start is over all the same.
    close(std::exchange(output, -1));
    auto settings = Read<ServiceSettings>(line);
    // Only the lock goes. The descriptor stays open, so that Launch can lock it again.
    if (IsOlderThanThis(settings.version)) flock(hold, LOCK_UN);
    else seed.clear();  // a start after a crash has no need of it
    return settings;
}

void LocalServices::Launch() {
    if (TEMP_FAILURE_RETRY(flock(hold, LOCK_SH)) != 0)  // waits for a server that is just ending
        throw std::runtime_error("no file can be locked in " + folder.string() + ": " + std::strerror(errno));
    // Collects the children that have ended, so that none stays a zombie. A result of 0 means
    // still running, and only those stay in the list.
    std::erase_if(children, [](int child) { return waitpid(child, nullptr, WNOHANG) != 0; });
    // `arguments` points into these strings, so they must stay unchanged until the spawn is done.
    std::vector<std::string> words = {program, "--data", folder, "--while-used"};
    if (!seed.empty()) words.insert(words.end(), {"--seed", seed});
    std::vector<char*> arguments;
    for (std::string& word : words) arguments.push_back(word.data());
    arguments.push_back(nullptr);

    int ends[2];
    if (pipe2(ends, O_CLOEXEC)) throw std::runtime_error(std::strerror(errno));
    posix_spawn_file_actions_t files;
    posix_spawn_file_actions_init(&files);
    posix_spawn_file_actions_adddup2(&files, ends[1], STDOUT_FILENO);
    posix_spawn_file_actions_addopen(&files, STDIN_FILENO, "/dev/null", O_RDONLY, 0);
    posix_spawn_file_actions_addopen(&files, STDERR_FILENO, (folder / "server.log").c_str(),
                                     O_WRONLY | O_CREAT | O_APPEND, 0600);
    // The actions run in their order. This one comes after the three standard streams are set, and
    // leaves the child nothing else that is open here.
    posix_spawn_file_actions_addclosefrom_np(&files, STDERR_FILENO + 1);
    // In a session of its own: Ctrl+C for this program must not take the server from the others.
    posix_spawnattr_t attributes;
    posix_spawnattr_init(&attributes);
    posix_spawnattr_setflags(&attributes, POSIX_SPAWN_SETSID);
    pid_t child = 0;
    // The error is the return value, not errno.
    const int error = posix_spawn(&child, program.c_str(), &files, &attributes, arguments.data(), environ);
    posix_spawnattr_destroy(&attributes);
    posix_spawn_file_actions_destroy(&files);
    // While this program held the writing end too, reading would not report the end of the pipe
    // when the child dies.
    close(ends[1]);
    if (error) {
        close(ends[0]);
        throw std::runtime_error("cannot start " + program.string() + ": " + std::strerror(error));
    }
    children.push_back(child);
    output = ends[0];
    // A piece left from an earlier, broken start would spoil the new line.
    line.clear();
    heardAt = RealTime();
}

}  // namespace engine
