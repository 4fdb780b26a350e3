#pragma once
#include <exception>
#include <string>

namespace engine {

/// Lines for the log that name our own files and lines on the way to where this error was thrown, also inside a
/// library. Empty where that is no longer known: only the latest throws of this thread are kept.
std::string PlaceOfThrow(const std::exception& error);

}  // namespace engine
