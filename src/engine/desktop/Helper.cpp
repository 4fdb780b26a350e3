/*
 * Starts another program with posix_spawnp and looks after it without waiting. A companion gets
 * one end of a socket pair as its input and output, over which Tell and Listen pass lines; an
 * independent one gets no channel. Both directions are buffered here, as neither call blocks. The
 * outcome, once known, is kept and tells the destructor that no process is left to reap.
 */
#include "engine/desktop/Helper.h"

#include "engine/net/Http.h"

#include <fcntl.h>
#include <glib.h>
#include <spawn.h>
#include <sys/socket.h>
#include <sys/wait.h>
#include <unistd.h>
#include <csignal>
#include <cstring>
#include <thread>

namespace engine {

Helper::Helper(std::vector<std::string> words, Kind kind) : kind(kind) {
    std::vector<char*> arguments;
    for (std::string& word : words) arguments.push_back(word.data());
    arguments.push_back(nullptr);

    int ends[2]{-1, -1};
    if (kind == Companion && socketpair(AF_UNIX, SOCK_STREAM | SOCK_CLOEXEC, 0, ends))
        throw std::system_error(errno, std::generic_category(), "no channel to " + words[0]);
    posix_spawn_file_actions_t files;
    posix_spawn_file_actions_init(&files);
    for (const int stream : {STDIN_FILENO, STDOUT_FILENO}) {
        if (kind == Companion) posix_spawn_file_actions_adddup2(&files, ends[1], stream);
        else posix_spawn_file_actions_addopen(&files, stream, "/dev/null", O_RDWR, 0);
    }
    posix_spawn_file_actions_addopen(&files, STDERR_FILENO, "/dev/null", O_WRONLY, 0);
    // The actions run in the order they were added, so this comes after the three streams are in
    // place. Whatever else this program has open stays out of the child.
    posix_spawn_file_actions_addclosefrom_np(&files, STDERR_FILENO + 1);
    posix_spawnattr_t attributes;
    posix_spawnattr_init(&attributes);
    if (kind == Independent) posix_spawnattr_setflags(&attributes, POSIX_SPAWN_SETSID);
    const int error = posix_spawnp(&process, arguments[0], &files, &attributes, arguments.data(), environ);
    posix_spawnattr_destroy(&attributes);
    posix_spawn_file_actions_destroy(&files);
    // The child has its own copy of this end. Were it still open here, recv would never report the
    // end of the stream.
    if (kind == Companion) close(ends[1]);
    channel = ends[0];
    if (!error) return;
    LogError("{} cannot be started: {}", words[0], std::strerror(error));
    outcome = false;
}

Helper::~Helper() {
    if (channel >= 0) close(channel);
    // Asks whether it has ended, not how: an outcome of false is a value too, and returns here.
    if (HasSucceeded()) return;
    if (kind == Companion) kill(process, SIGKILL);  // one that hangs would go on covering the window
    // The wait lasts as long as the program does, so a thread takes it over, with a copy of the
    // number because this object is gone by then.
    std::thread([process = process] { TEMP_FAILURE_RETRY(waitpid(process, nullptr, 0)); }).detach();
}

void Helper::Tell(const std::string& word, const std::string& text) {
    unsent += word + ' ' + http::Escape(text) + '\n';
    Flush();
}

void Helper::Flush() {
    if (channel < 0 || unsent.empty()) return;
    // May take only a part, and the rest stays for the next Flush. Without MSG_NOSIGNAL, writing
    // to a program that has ended would end this one by SIGPIPE.
    const auto sent = send(channel, unsent.data(), unsent.size(), MSG_DONTWAIT | MSG_NOSIGNAL);
    if (sent > 0) unsent.erase(0, std::size_t(sent));
}

std::vector<Helper::Line> Helper::Listen() {
    if (channel < 0) return {};
    Flush();
    char piece[16 << 10];  // a frame takes no more, however much a page has to say
    const auto size = recv(channel, piece, sizeof piece, MSG_DONTWAIT);
    if (size > 0) unread.append(piece, std::size_t(size));
    else if (size == 0 || (errno != EAGAIN && errno != EINTR)) close(std::exchange(channel, -1));

    std::vector<Line> lines;
    for (std::size_t end; (end = unread.find('\n')) != unread.npos; unread.erase(0, end + 1)) {
        const std::size_t blank = unread.find(' ');
        // A line without a blank is dropped. In "ready\ngo x\n" the first line ends at 5 and the
        // first blank is at 8, so "ready" is skipped; `continue` still runs the erase.
        if (blank > end) continue;
        g_autofree char* text = g_uri_unescape_segment(&unread[blank + 1], &unread[end], nullptr);
        if (text) lines.push_back({unread.substr(0, blank), text});
    }
    return lines;
}

std::optional<bool> Helper::HasSucceeded() {
    // waitpid gives 0 while the program runs. Its number can be reaped only once, hence the kept
    // outcome; an exit code other than 0 or a death by signal counts as failure.
    if (int status = 0; !outcome && waitpid(process, &status, WNOHANG) != 0) outcome = status == 0;
    return outcome;
}

}  // namespace engine
