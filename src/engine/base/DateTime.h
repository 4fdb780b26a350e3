/// The local wall clock, and dates as texts.
#pragma once
#include <compare>
#include <functional>
#include <optional>
#include <string>
#include <string_view>

namespace engine {

enum class Culture {
    Invariant,  ///< English names, the common calendar
    Thai,       ///< Thai names, years of the Buddhist era
};
/// What the machine's settings ask for: for dates, or by "LC_MESSAGES" for texts.
Culture MachineCulture(const char* category = "LC_TIME");

/// A local date and time in the common calendar, without a zone.
///
/// Patterns: yyyy yy, MMMM MMM MM M, dddd ddd dd d, HH H, hh h, mm m, ss s, fff, tt (AM or PM). Anything else, and
/// whatever is in single quotes, stands for itself.
struct DateTime {
    int year = 1, month = 1, day = 1, hour = 0, minute = 0, second = 0, millisecond = 0;

    /// None unless the whole text fits the pattern and names a day that exists.
    static std::optional<DateTime> Parse(std::string_view text, std::string_view pattern,
                                         Culture culture = Culture::Invariant);
    std::string Format(std::string_view pattern = "yyyy-MM-dd HH:mm:ss", Culture culture = Culture::Invariant) const;

    bool IsValid() const;
    int DayOfWeek() const;  ///< 0 is Sunday
    int DaysInMonth() const;
    DateTime AddSeconds(double seconds) const;
    double SecondsSince(const DateTime& earlier) const;
    auto operator<=>(const DateTime&) const = default;
};

DateTime Now();
/// The zone of the machine's clock from now on, for this program and those that it starts: "Asia/Bangkok". Call it
/// before there are other threads. Throws std::invalid_argument for one that the system does not know.
void SetTimeZone(const std::string& name);
/// For tests: from now on Now() asks this. None brings the machine's clock back.
void SetClock(std::function<DateTime()> clock);

}  // namespace engine
