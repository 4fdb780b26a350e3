#include "engine/base/Log.h"

#include "engine/base/PlaceOfThrow.h"

#include <spdlog/sinks/rotating_file_sink.h>
#include <spdlog/sinks/stdout_sinks.h>
#include <spdlog/spdlog.h>

#include <mutex>

namespace engine {
namespace {

constexpr std::size_t largestFile = 2 << 20;  ///< bytes; one older file is kept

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
        auto sink = std::make_shared<spdlog::sinks::rotating_file_sink_st>(file, largestFile, 1);
        sink->set_pattern("%Y-%m-%d %H:%M:%S.%e %L %v");
        Book& book = TheBook();
        const std::scoped_lock held(book.lock);
        book.terminal->set_level(spdlog::level::err);
        book.logger.sinks() = {book.terminal, std::move(sink)};
    } catch (const spdlog::spdlog_ex& error) {
        LogError("The log stays on the terminal: {}", error.what());
    }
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
