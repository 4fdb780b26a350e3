/// The log: plain lines at two levels. Any thread may write. No secret, token or personal text belongs here.
///
///     Log("Max Async : {}", count);
#pragma once
#include <fmt/format.h>

#include <exception>
#include <filesystem>
#include <functional>
#include <source_location>
#include <string_view>

namespace engine {

enum class LogLevel { Log, Error };

void Log(std::string_view line);
void LogError(std::string_view line);

template <class First, class... Others>
void Log(fmt::format_string<const First&, const Others&...> format, const First& first, const Others&... others) {
    Log(fmt::vformat(format, fmt::make_format_args(first, others...)));
}
template <class First, class... Others>
void LogError(fmt::format_string<const First&, const Others&...> format, const First& first, const Others&... others) {
    LogError(fmt::vformat(format, fmt::make_format_args(first, others...)));
}

/// An error that nobody caught, with where it was thrown and where it ended something. Cancelled is no error.
void LogError(const std::exception_ptr& error, const std::source_location& place = std::source_location::current());

/// From now on every line goes to this file, and only errors to the terminal as well. Old lines are dropped in time.
/// Nobody who logs waits for the disk.
void OpenLogFile(const std::filesystem::path& file);
/// Gives the last lines a second at most to reach the file. The program's end does so by itself, and so does a crash:
/// only who calls _Exit has to. Safe in a signal's handler.
void FinishLog();

/// While it lives, lines go to its function and nowhere else.
class LogDiversion {
public:
    using Receiver = std::function<void(LogLevel level, std::string_view line)>;
    explicit LogDiversion(Receiver receiver);
    LogDiversion(const LogDiversion&) = delete;
    ~LogDiversion();

private:
    Receiver before;
};

/// Thrown by a cancelled wait. Not a std::exception, so `catch (const std::exception&)` lets it pass and the task
/// just ends.
struct Cancelled {};

/// Calls the function; its error is logged and ends only that call.
template <class F> void Guarded(F&& call, const std::source_location& place = std::source_location::current()) {
    try {
        call();
    } catch (...) {
        LogError(std::current_exception(), place);
    }
}

/// Does something when its block is left, also by an error or a cancelled wait:
///
///     const Finally end{[this] { isSaving = false; }};
template <class F> struct Finally {
    F end;
    ~Finally() { Guarded(end); }
};

}  // namespace engine
