#include "engine/base/PlaceOfThrow.h"

#define BOOST_STACKTRACE_LINK
#include <dlfcn.h>
#include <execinfo.h>
#include <fmt/format.h>

#include <array>
#include <boost/stacktrace/frame.hpp>
#include <mutex>

#if __has_feature(address_sanitizer)
#include <sanitizer/asan_interface.h>
#endif

namespace {

struct Throw {
    const void* error;
    std::array<void*, 24> calls;
    int count;
};
thread_local std::array<Throw, 16> latest;
thread_local unsigned throws = 0;

/// The checks of references and lists throw for their callers, and libraries are not ours to mend.
bool IsWorthNaming(std::string_view file) {
    return !file.empty() && file.find("/usr/") == file.npos && file.find("engine/base/") == file.npos &&
           file.find("engine/tasks/") == file.npos;
}

std::string Name(const Throw& thrown) {
    static std::mutex lock;  // the reader of line tables serves one thread
    const std::scoped_lock held(lock);
    std::string lines;
    for (int i = 0, left = 3; i < thrown.count && left > 0; ++i) {
        const boost::stacktrace::frame call(static_cast<const char*>(thrown.calls[i]) - 1);
        const std::string file = call.source_file();
        if (!IsWorthNaming(file)) continue;
        lines += fmt::format("\n  at {}:{}", file.starts_with("build/") ? file.substr(6) : file, call.source_line());
        --left;
    }
    return lines;
}

}  // namespace

/// Every throw passes here first and leaves the addresses of its callers; naming them waits until one is logged.
extern "C" void __cxa_throw(void* error, std::type_info* type, void (*destroy)(void*)) {
    static const auto next = reinterpret_cast<decltype(&__cxa_throw)>(dlsym(RTLD_NEXT, "__cxa_throw"));
    Throw& thrown = latest[throws++ % latest.size()];
    thrown.error = error;
    thrown.count = backtrace(thrown.calls.data(), int(thrown.calls.size()));
#if __has_feature(address_sanitizer)
    __asan_handle_no_return();  // what the sanitizer would have done in this place
#endif
    next(error, type, destroy);
    __builtin_unreachable();
}

std::string engine::PlaceOfThrow(const std::exception& error) {
    for (unsigned back = 1; back <= latest.size(); ++back) {
        const Throw& thrown = latest[(throws - back) % latest.size()];
        if (thrown.error == dynamic_cast<const void*>(&error)) return Name(thrown);
    }
    return "";
}
