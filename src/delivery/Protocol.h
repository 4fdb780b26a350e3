/// The words in which application, dispatcher and stations speak through the database. README.md tells the rest.
#pragma once
#include "core/Common.h"

namespace order_status {

constexpr const char* waiting = "new";
constexpr const char* doing = "Doing";  ///< in the shared queue only
constexpr const char* done = "Done";
constexpr const char* read = "Read";  ///< in the user's copy only

/// The "message" beside "Done" where the pictures went out to nobody by mail.
constexpr const char* notMailed = "Message could not be sent.";
/// The "message" beside "new" in the user's copy: no station can work here before there is room again.
constexpr const char* diskFull = "The disk is nearly full.";
constexpr const char* memoryShort = "The memory is nearly full.";
/// The failure of an order that names what the station's catalogue lacks.
constexpr const char* missingKey = "The given key was not present in the dictionary.";

inline bool IsOpen(std::string_view status) { return status == waiting || status == doing; }
inline bool IsFinished(std::string_view status) { return status == done || status == read; }
/// Every other status is the text of what went wrong.
inline bool IsFailure(std::string_view status) { return !status.empty() && !IsOpen(status) && !IsFinished(status); }
/// That text alone ends only one attempt: the order is tried again until the dispatcher puts a "message" beside it.
inline bool IsGivenUp(std::string_view status, bool hasMessage) { return IsFailure(status) && hasMessage; }

}  // namespace order_status

namespace station_status {

constexpr const char* ready = "Ready";
constexpr const char* working = "Working";
constexpr const char* removing = "Removing";

}  // namespace station_status

/// Whether a user's or an order's key, which any client can write, may become one name of a folder and of a node.
inline bool IsPlainKey(std::string_view key) {
    constexpr std::size_t longest = 128;
    return !key.empty() && key.size() <= longest && std::ranges::all_of(key, [](unsigned char letter) {
        return (letter < 0x80 && std::isalnum(letter)) || letter == '-' || letter == '_';
    });
}

/// A title, which may hold a time or a house's name, as the name of one file.
inline std::string AsFileName(std::string title) {
    std::ranges::replace_if(title, [](char letter) { return letter == ':' || letter == '/' || letter == '\\'; }, '-');
    return title;
}
