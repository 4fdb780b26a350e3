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

constexpr int longestStart = 120'000;  ///< milliseconds; the first start copies all the sample content

/// Empty when the writer ends, or takes too long, before the line is whole.
std::string ReadLine(int pipe) {
    std::string line;
    while (!line.ends_with('\n')) {
        pollfd waiting{pipe, POLLIN, 0};
        const int ready = poll(&waiting, 1, longestStart);
        if (ready < 0 && errno == EINTR) continue;
        char piece[1024];
        const auto size = ready > 0 ? read(pipe, piece, sizeof piece) : 0;
        if (size <= 0) return {};
        line.append(piece, std::size_t(size));
    }
    return line;
}

std::string LastLineOf(const std::filesystem::path& file) {
    std::ifstream lines(file);
    std::string last = "no reason given";
    for (std::string line; std::getline(lines, line);) last = line;
    return last;
}

}  // namespace

LocalServices::LocalServices(const ServiceStart& start)
    : folder(std::filesystem::absolute(start.dataFolder / "services")), seed(start.seed), program(start.program) {
    if (program.empty()) program = device::ProgramFolder() / "zimbrel-services";
    std::filesystem::create_directories(folder);
    hold = open((folder / "users").c_str(), O_CREAT | O_RDWR | O_CLOEXEC, 0600);
    if (hold < 0) throw std::runtime_error("cannot write into " + folder.string() + ": " + std::strerror(errno));
    while (flock(hold, LOCK_SH) && errno == EINTR) continue;  // waits for a server that is just ending
}

LocalServices::~LocalServices() { close(hold); }

ServiceSettings LocalServices::Start() {
    std::erase_if(children, [](int child) { return waitpid(child, nullptr, WNOHANG) != 0; });
    const std::string line = RunProgram();
    if (line.empty())
        throw std::runtime_error("the local services did not start: " + LastLineOf(folder / "server.log"));
    seed.clear();  // a start after a crash has no need of it
    return Read<ServiceSettings>(line);
}

std::string LocalServices::RunProgram() {
    std::vector<std::string> words = {program, "--data", folder, "--while-used"};
    if (!seed.empty()) words.insert(words.end(), {"--seed", seed});
    std::vector<char*> arguments;
    for (std::string& word : words) arguments.push_back(word.data());
    arguments.push_back(nullptr);

    int ends[2];
    if (pipe2(ends, O_CLOEXEC)) throw std::runtime_error(std::strerror(errno));
    const Finally closeReader{[&] { close(ends[0]); }};
    posix_spawn_file_actions_t files;
    posix_spawn_file_actions_init(&files);
    posix_spawn_file_actions_adddup2(&files, ends[1], STDOUT_FILENO);
    posix_spawn_file_actions_addopen(&files, STDIN_FILENO, "/dev/null", O_RDONLY, 0);
    posix_spawn_file_actions_addopen(&files, STDERR_FILENO, (folder / "server.log").c_str(),
                                     O_WRONLY | O_CREAT | O_APPEND, 0600);
    posix_spawn_file_actions_addclosefrom_np(&files, STDERR_FILENO + 1);
    // In a session of its own: Ctrl+C for this program must not take the server from the others.
    posix_spawnattr_t attributes;
    posix_spawnattr_init(&attributes);
    posix_spawnattr_setflags(&attributes, POSIX_SPAWN_SETSID);
    pid_t child = 0;
    const int error = posix_spawn(&child, program.c_str(), &files, &attributes, arguments.data(), environ);
    posix_spawnattr_destroy(&attributes);
    posix_spawn_file_actions_destroy(&files);
    close(ends[1]);
    if (error) throw std::runtime_error("cannot start " + program.string() + ": " + std::strerror(error));
    children.push_back(child);
    return ReadLine(ends[0]);
}

}  // namespace engine
