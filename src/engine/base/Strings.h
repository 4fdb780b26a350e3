/// Texts. They are UTF-8 everywhere.
#pragma once
#include "engine/base/Collections.h"

#include <optional>

namespace engine {

/// Only the letters A to Z change: keys are plain, and Thai has no capitals.
std::string Lower(std::string_view text);
std::string Upper(std::string_view text);
/// Without blanks, tabs and line breaks at its ends.
std::string Trim(std::string_view text);
inline bool Contains(std::string_view text, std::string_view part) { return text.find(part) != text.npos; }
/// Every occurrence.
std::string Replace(std::string_view text, std::string_view what, std::string_view with);
/// Empty parts stay, so there is always one more than there are separators.
List<std::string> Split(std::string_view text, std::string_view separator);
std::string Join(const std::vector<std::string>& parts, std::string_view separator);

/// Each character as a text of its own. A broken byte counts as one.
List<std::string> CodePoints(std::string_view text);
/// As servers count that keep their texts in 16-bit units.
int Utf16Length(std::string_view text);

/// The whole text, blanks around it aside, or none.
std::optional<int> ParseInt(std::string_view text);
std::optional<double> ParseNumber(std::string_view text);
/// "12,900" or "1,234.50". Halves are rounded away from zero, as prices are. Thai writes numbers the same way.
std::string Grouped(double number, int decimals = 0);
/// As the log writes a flag.
inline const char* TrueFalse(bool value) { return value ? "True" : "False"; }

}  // namespace engine
