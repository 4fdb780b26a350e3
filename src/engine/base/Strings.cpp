#include "engine/base/Strings.h"

#include <fmt/format.h>

#include <charconv>
#include <cmath>

namespace engine {
namespace {

std::string Shifted(std::string_view text, char first, char to) {
    std::string result(text);
    for (char& letter : result)
        if (letter >= first && letter < first + 26) letter = char(letter - first + to);
    return result;
}

bool IsContinuation(char byte) { return (byte & 0xC0) == 0x80; }

template <class Number> std::optional<Number> Parse(std::string_view text) {
    const std::string digits = Trim(text);
    const char *first = digits.data() + (digits.starts_with('+') && !digits.starts_with("+-")),
               *end = digits.data() + digits.size();
    Number number{};
    const auto result = std::from_chars(first, end, number);
    if (result.ec != std::errc() || result.ptr != end || !std::isfinite(double(number))) return {};
    return number;
}

}  // namespace

std::string Lower(std::string_view text) { return Shifted(text, 'A', 'a'); }
std::string Upper(std::string_view text) { return Shifted(text, 'a', 'A'); }

std::string Trim(std::string_view text) {
    constexpr std::string_view blanks = " \t\r\n";
    const auto first = text.find_first_not_of(blanks);
    return first == text.npos ? "" : std::string(text.substr(first, text.find_last_not_of(blanks) - first + 1));
}

std::string Replace(std::string_view text, std::string_view what, std::string_view with) {
    return Join(Split(text, what), with);
}

List<std::string> Split(std::string_view text, std::string_view separator) {
    List<std::string> parts;
    for (std::size_t end = 0; !separator.empty() && (end = text.find(separator)) != text.npos;) {
        parts.emplace_back(text.substr(0, end));
        text.remove_prefix(end + separator.size());
    }
    parts.emplace_back(text);
    return parts;
}

std::string Join(const std::vector<std::string>& parts, std::string_view separator) {
    return fmt::format("{}", fmt::join(parts, separator));
}

List<std::string> CodePoints(std::string_view text) {
    List<std::string> characters;
    int missing = 0;  // bytes that the last character still needs
    for (const char byte : text) {
        if (missing > 0 && IsContinuation(byte)) {
            characters.back() += byte;
            --missing;
        } else {
            characters.emplace_back(1, byte);
            missing = std::countl_one(std::uint8_t(byte)) - 1;
        }
    }
    return characters;
}

int Utf16Length(std::string_view text) {
    int units = 0;
    for (const std::string& character : CodePoints(text)) units += character.size() < 4 ? 1 : 2;
    return units;
}

std::optional<int> ParseInt(std::string_view text) { return Parse<int>(text); }
std::optional<double> ParseNumber(std::string_view text) { return Parse<double>(text); }

std::string Grouped(double number, int decimals) {
    const double unit = std::pow(10.0, decimals), rounded = std::round(number * unit) / unit;
    std::string text = fmt::format("{:.{}f}", std::abs(rounded), decimals);
    for (int at = int(std::min(text.find('.'), text.size())) - 3; at > 0; at -= 3) text.insert(at, ",");
    return rounded < 0 ? "-" + text : text;
}

}  // namespace engine
