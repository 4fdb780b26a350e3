// HelpTool: dates. Records hold them in the stored form, and older ones in whatever form their device wrote.
#include "core/helpers/HelpTool.h"
#include "core/helpers/ShownDate.h"

using engine::Culture, engine::DateTime;

namespace {

// The Buddhist year 2566 is 2566 - 543 = 2023.
constexpr int buddhistEraLead = 543;  // years
constexpr int earliestYear = 1600;

using Patterns = List<std::string>;

/// Each of the dates with each way to write a time.
Patterns WithTimes(const Patterns& dates) {
    // Every pattern made here demands a time, so a bare date matches none of them.
    Patterns patterns;
    for (const std::string& date : dates)
        for (const char* time : {" h:mm:ss tt", " H:mm:ss", " h:mm tt", " H:mm"}) patterns.push_back(date + time);
    return patterns;
}

std::optional<DateTime> ParseAny(std::string_view text, const Patterns& patterns, Culture culture) {
    // The first pattern that fits wins, so the order of a list decides between readings.
    for (const std::string& pattern : patterns)
        if (const auto date = DateTime::Parse(text, pattern, culture)) return date;
    return std::nullopt;
}

/// As devices write them, in either calendar.
std::optional<DateTime> ParseLocal(std::string_view text) {
    static const Patterns longYears = WithTimes({"d/M/yyyy", "d:M:yyyy", "yyyy:MM:dd"});
    static const Patterns shortYears = WithTimes({"yy:MM:dd"});

    // A Gregorian year that is read as a Buddhist one comes out centuries too early.
    if (const auto date = ParseAny(text, longYears, Culture::Thai); date && date->year >= earliestYear) return date;
    // "5/1/2023 14:30" read as Buddhist gives 1480, below 1600, and so comes here, where 2023 is
    // kept.
    if (const auto date = ParseAny(text, longYears, Culture::Invariant)) {
        DateTime gregorian = *date;
        // The limit is 1600 + 543 = 2143: a year from there on is taken as Buddhist.
        if (gregorian.year >= earliestYear + buddhistEraLead) gregorian.year -= buddhistEraLead;
        // The subtraction can leave a day that does not exist: 29 February 2568 is a Gregorian
        // date, but 2025 has no such day.
        if (gregorian.IsValid()) return gregorian;
    }
    return ParseAny(text, shortYears, Culture::Invariant);
}

/// As programs write them. Here the month comes before the day.
std::optional<DateTime> ParseInvariant(std::string_view text) {
    static const Patterns patterns = [] {
        const Patterns dates{"yyyy-M-d", "yyyy/M/d", "M/d/yyyy", "MMM d, yyyy", "d MMM yyyy"};
        Patterns all = WithTimes(dates);
        // Here the bare dates count too, after the forms with a time.
        all.insert(all.end(), dates.begin(), dates.end());
        for (const char* end : {"", "'Z'", ".fff", ".fff'Z'"})
            all.push_back(std::string("yyyy-MM-dd'T'HH:mm:ss") + end);
        return all;
    }();
    return ParseAny(engine::Trim(text), patterns, Culture::Invariant);
}

}  // namespace

std::string HelpTool::NowAsStored() { return ToDateFormatString(engine::Now()); }

std::string HelpTool::ToDateFormatString(const DateTime& dateTime, std::string_view pattern) {
    return dateTime.Format(pattern);
}

DateTime HelpTool::ParseToDateFormat(std::string_view text, std::string_view /*pattern*/) {
    if (const auto stored = DateTime::Parse(text, storedDateForm)) return *stored;  // lists are sorted by these

    // The local reading goes first, so "1/5/2023 10:00" is 1 May. "1/13/2023 10:00" has no month
    // 13 there and falls through to the invariant reading, 13 January.
    const std::string fixed = FixInvalidTimeFormat(text);
    if (const auto date = ParseLocal(fixed)) return *date;
    if (const auto date = ParseInvariant(fixed)) return *date;
    // The trimmed text no longer ends in a blank, so this calls itself once at most.
    if (text.ends_with(' ')) return ParseToDateFormat(engine::Trim(text));
    throw std::invalid_argument(fmt::format("Invalid date format: {}", text));
}

std::string HelpTool::FixInvalidTimeFormat(std::string_view text) {
    List<std::string> parts = engine::Split(text, " ");
    if (parts.size() < 2 || (parts.back() != "AM" && parts.back() != "PM")) return std::string(text);
    parts.pop_back();

    const List<std::string> time = engine::Split(parts.back(), ":");
    const std::optional<int> hour = time.size() > 1 ? engine::ParseInt(time[0]) : std::nullopt;
    // "5/1/2023 14:30 PM" loses its "PM", as does an hour of 0, because the patterns with a marker
    // use the 12-hour clock. "2:30 PM" keeps it, for without it the time would be read as night.
    return hour && (*hour == 0 || *hour > 12) ? engine::Join(parts, " ") : std::string(text);
}

// Throws std::invalid_argument for text that cannot be read, unlike SortingDate.
engine::Phrase ShownDate(std::string_view stored) {
    return {.en = HelpTool::ConvertTimeFormat(stored),
            .th = HelpTool::ParseToDateFormat(stored).Format("d MMM yyyy HH:mm น.", engine::Culture::Thai)};
}

DateTime SortingDate(std::string_view stored) {
    try {
        return HelpTool::ParseToDateFormat(stored);
    } catch (const std::invalid_argument&) {
        // An unreadable date becomes the default one, so that a single bad record does not stop a
        // whole list from being sorted.
        return {};
    }
}

std::string HelpTool::ConvertTimeFormat(std::string_view text) {
    return ParseToDateFormat(text).Format("MMM d, yyyy 'at' h:mm tt");
}
