#include "engine/base/Log.h"

#include "engine/base/Files.h"
#include "engine/base/PlaceOfThrow.h"

#include <fcntl.h>
#include <spdlog/details/null_mutex.h>
#include <spdlog/sinks/base_sink.h>
#include <spdlog/sinks/stdout_sinks.h>
#include <spdlog/spdlog.h>
#include <sys/stat.h>
#include <unistd.h>

#include <atomic>
#include <condition_variable>
#include <csignal>
#include <mutex>
#include <thread>

namespace engine {
namespace {

constexpr std::size_t largestFile = 2 << 20;  ///< bytes; one older file is kept, and as much may wait for the disk

std::atomic<std::size_t> unwritten = 0;  ///< bytes on their way to the disk
std::atomic<pid_t> writer = 0;           ///< the process whose thread writes them; one that it forks has no such thread

/// Only its own thread waits for the disk. Neither there nor under the lock is anything allocated, so the last lines of
/// a program that crashes on its heap are written too.
class LogFile : public spdlog::sinks::base_sink<spdlog::details::null_mutex> {
public:
    explicit LogFile(const Path& file) : file(file), former(file) {
        former.replace_extension(".1" + file.extension().string());
        files::MakeFolder(file.parent_path());
        handle = Open();
        struct stat status{};
        if (handle < 0 || fstat(handle, &status) != 0)
            throw std::system_error(errno, std::generic_category(), file.string());
        length = std::size_t(status.st_size);
        waiting.reserve(largestFile);
        taken.reserve(largestFile);
    }

    [[noreturn]] void Serve() {
        for (std::unique_lock held(lock);;) {
            added.wait(held, [this] { return !waiting.empty(); });
            taken.swap(waiting);
            held.unlock();
            WriteNow(taken);
            unwritten -= taken.size();
            taken.clear();
            held.lock();
        }
    }

private:
    void sink_it_(const spdlog::details::log_msg& message) override {
        spdlog::memory_buf_t line;
        formatter_->format(message, line);
        if (writer != getpid()) return WriteNow({line.data(), line.size()});
        const std::scoped_lock held(lock);
        if (unwritten + line.size() > largestFile) return;  // the disk hangs
        unwritten += line.size();
        waiting.append(line.data(), line.size());
        added.notify_one();
    }
    void flush_() override {}

    int Open() const { return open(file.c_str(), O_CREAT | O_WRONLY | O_APPEND | O_CLOEXEC, 0666); }

    void WriteNow(std::string_view lines) {
        if (length + lines.size() > largestFile) {
            rename(file.c_str(), former.c_str());
            if (const int fresh = Open(); fresh >= 0) close(std::exchange(handle, fresh)), length = 0;
        }
        length += lines.size();
        while (!lines.empty()) {
            const auto count = write(handle, lines.data(), lines.size());
            if (count > 0) lines.remove_prefix(count);
            else if (errno != EINTR) return;  // the disk is full, and there is nobody to tell
        }
    }

    const Path file;
    Path former;
    int handle = -1;
    std::size_t length = 0;
    std::mutex lock;
    std::condition_variable added;
    std::string waiting, taken;
};

struct Book {
    std::recursive_mutex lock;
    spdlog::sink_ptr terminal = std::make_shared<spdlog::sinks::stderr_sink_st>();
    spdlog::logger logger{"", terminal};
    LogDiversion::Receiver receiver;

    Book() { terminal->set_pattern("%v"); }
};

Book& TheBook() {
    [[clang::no_destroy]] static Book book;
    return book;
}

void Write(LogLevel level, std::string_view line) {
    Book& book = TheBook();
    const std::scoped_lock held(book.lock);
    if (book.receiver) return book.receiver(level, line);
    book.logger.log(level == LogLevel::Error ? spdlog::level::err : spdlog::level::info, "{}", line);
    book.logger.flush();
}

constexpr int crashes[] = {SIGSEGV, SIGABRT, SIGBUS, SIGFPE, SIGILL, SIGTRAP};
struct sigaction usual[NSIG];

void EndByCrash(int signal) {
    FinishLog();
    sigaction(signal, &usual[signal], nullptr);
    raise(signal);  // it comes as soon as this has returned
}

/// Runs after all else that the program does at its end.
[[gnu::destructor]] void EndInOrder() { FinishLog(); }

}  // namespace

void Log(std::string_view line) { Write(LogLevel::Log, line); }
void LogError(std::string_view line) { Write(LogLevel::Error, line); }

void LogError(const std::exception_ptr& error, const std::source_location& place) {
    std::string text = "unknown error";
    try {
        std::rethrow_exception(error);
    } catch (const Cancelled&) {
        return;
    } catch (const std::exception& known) {
        text = known.what() + PlaceOfThrow(known);
    } catch (...) {
    }
    LogError("{}\n  ended at {}:{}", text, place.file_name(), place.line());
}

void OpenLogFile(const std::filesystem::path& file) {
    try {
        auto sink = std::make_shared<LogFile>(file);
        sink->set_pattern("%Y-%m-%d %H:%M:%S.%e %L %v");
        std::thread([sink] { sink->Serve(); }).detach();
        if (!writer.exchange(getpid())) {
            struct sigaction ending{};
            ending.sa_handler = EndByCrash;
            for (const int crash : crashes) sigaction(crash, &ending, &usual[crash]);
        }
        Book& book = TheBook();
        const std::scoped_lock held(book.lock);
        book.terminal->set_level(spdlog::level::err);
        book.logger.sinks() = {book.terminal, std::move(sink)};
    } catch (const std::system_error& error) {
        LogError("The log stays on the terminal: {}", error.what());
    }
}

void FinishLog() {
    constexpr int longest = 1000, pause = 1000;  // a thousand times a millisecond
    for (int i = 0; i < longest && unwritten && writer == getpid(); ++i) usleep(pause);
}

LogDiversion::LogDiversion(Receiver receiver) {
    const std::scoped_lock held(TheBook().lock);
    before = std::exchange(TheBook().receiver, std::move(receiver));
}

LogDiversion::~LogDiversion() {
    const std::scoped_lock held(TheBook().lock);
    TheBook().receiver = std::move(before);
}

}  // namespace engine
