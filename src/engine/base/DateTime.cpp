/*
 * Reads and writes wall-clock times by letter patterns, in the common or the Thai calendar, and
 * calculates with them. Parse and Format cut a pattern with the same TakeToken and let the same
 * NamesOf decide between word and number, so they agree on what a pattern means. A DateTime counts
 * years in the common calendar; the shift happens only while text is read or written. Arithmetic
 * goes through Moment, a count of milliseconds that knows no time zone. Now gives local time
 * unless SetClock has put another clock in place.
 */
#include "engine/base/DateTime.h"

#include "engine/base/Strings.h"

#include <fmt/format.h>

#include <array>
#include <chrono>
#include <cmath>
#include <filesystem>
#include <span>

namespace engine {
namespace {

namespace chrono = std::chrono;
using Moment = chrono::sys_time<chrono::milliseconds>;
using Names = std::span<const std::string_view>;

struct Calendar {
    int yearsAhead;        ///< of the common calendar
    int lastTwoDigitYear;  ///< the latest year that two digits can mean
    std::array<std::string_view, 12> months, shortMonths;
    std::array<std::string_view, 7> days, shortDays;
};

constexpr Calendar invariant{0,
                             2049,
                             {"January", "February", "March", "April", "May", "June", "July", "August", "September",
                              "October", "November", "December"},
                             {"Jan", "Feb", "Mar", "Apr", "May", "Jun", "Jul", "Aug", "Sep", "Oct", "Nov", "Dec"},
                             {"Sunday", "Monday", "Tuesday", "Wednesday", "Thursday", "Friday", "Saturday"},
                             {"Sun", "Mon", "Tue", "Wed", "Thu", "Fri", "Sat"}};
// The year 2024 is written 2567 here.
constexpr Calendar thai{
    543,
    2592,
    {"มกราคม", "กุมภาพันธ์", "มีนาคม", "เมษายน", "พฤษภาคม", "มิถุนายน", "กรกฎาคม", "สิงหาคม", "กันยายน", "ตุลาคม", "พฤศจิกายน",
     "ธันวาคม"},
    {"ม.ค.", "ก.พ.", "มี.ค.", "เม.ย.", "พ.ค.", "มิ.ย.", "ก.ค.", "ส.ค.", "ก.ย.", "ต.ค.", "พ.ย.", "ธ.ค."},
    {"อาทิตย์", "จันทร์", "อังคาร", "พุธ", "พฤหัสบดี", "ศุกร์", "เสาร์"},
    {"อา.", "จ.", "อ.", "พ.", "พฤ.", "ศ.", "ส."}};
constexpr std::array<std::string_view, 2> halvesOfDay{"AM", "PM"};

const Calendar& CalendarOf(Culture culture) { return culture == Culture::Thai ? thai : invariant; }

// Empty while the system's clock is in use.
std::function<DateTime()> replacedClock;

chrono::year_month_day DayOf(const DateTime& time) { return chrono::year(time.year) / time.month / time.day; }

// Takes the fields as if they were UTC. Differences are thus between clock readings, and a change
// to summer time in between is not accounted for.
Moment MomentOf(const DateTime& time) {
    return chrono::sys_days(DayOf(time)) + chrono::hours(time.hour) + chrono::minutes(time.minute) +
           chrono::seconds(time.second) + chrono::milliseconds(time.millisecond);
}

DateTime FromMoment(Moment moment) {
    // Rounds down, also before 1970: one millisecond before the epoch gives 31 December 1969,
    // 23:59:59.999, not a negative time of day.
    const auto midnight = chrono::floor<chrono::days>(moment);
    const chrono::year_month_day day(midnight);
    const chrono::hh_mm_ss time(moment - midnight);
    return {int(day.year()),
            int(unsigned(day.month())),
            int(unsigned(day.day())),
            int(time.hours().count()),
            int(time.minutes().count()),
            int(time.seconds().count()),
            int(time.subseconds().count())};
}

/// A run of one letter of a pattern, or (letter 0) text that stands for itself.
struct Token {
    char letter;
    std::string_view text;
    int Width() const { return int(text.size()); }
};

// Cuts the next token off the front of a pattern, which must not be empty. `yyyy-MM` gives `yyyy`,
// then `-` as plain text, then `MM`.
Token TakeToken(std::string_view& pattern) {
    const char first = pattern[0];
    if (first == '\'') {
        // Text in quotes stands for itself, even if it has pattern letters. `'at'` yields two
        // characters and removes four. If the closing quote is absent, the rest of the pattern is
        // the text, and the minimum below keeps the removal within it.
        const auto quoted = pattern.substr(1, pattern.find('\'', 1) - 1);
        pattern.remove_prefix(std::min(pattern.size(), quoted.size() + 2));
        return {0, quoted};
    }
    const auto run = pattern.substr(0, pattern.find_first_not_of(first));
    pattern.remove_prefix(run.size());
    return {Contains("yMdHhmsft", run.substr(0, 1)) ? first : '\0', run};
}

/// The names that a token stands for; none where it is a number.
Names NamesOf(const Token& token, const Calendar& calendar) {
    if (token.letter == 't') return halvesOfDay;
    // Three letters mean the short name and more the full one; one or two mean a number.
    if (token.Width() < 3) return {};
    if (token.letter == 'M') return token.Width() == 3 ? calendar.shortMonths : calendar.months;
    if (token.letter == 'd') return token.Width() == 3 ? calendar.shortDays : calendar.days;
    return {};
}

std::optional<int> TakeName(std::string_view& text, Names names) {
    for (std::size_t i = 0; i < names.size(); ++i) {
        // Compares without regard to case. If no name fits, the text is left as it was.
        if (Lower(text.substr(0, names[i].size())) != Lower(names[i])) continue;
        text.remove_prefix(names[i].size());
        return int(i);
    }
    return {};
}

/// One letter reads one or two digits, more letters just so many.
std::optional<int> TakeNumber(std::string_view& text, int width) {
    // For `yyyyMMdd`, 20240315 splits into 2024, 03 and 15, because each run takes no more than
    // its width. A single `d` takes 7 as well as 15.
    const auto digits = text.substr(0, std::min<std::size_t>(text.find_first_not_of("0123456789"), std::max(width, 2)));
    if (int(digits.size()) < width) return {};
    text.remove_prefix(digits.size());
    return ParseInt(digits);
}

int FullYear(int year, int width, const Calendar& calendar) {
    // Picks the latest year with these two digits that is not after the limit. With 2049, 24 gives
    // 2049 - 25 = 2024 and 50 gives 2049 - 99 = 1950. In the Thai calendar 67 gives 2567, which
    // the next line turns into 2024.
    if (width <= 2) year = calendar.lastTwoDigitYear - (calendar.lastTwoDigitYear - year) % 100;
    return year - calendar.yearsAhead;
}

}  // namespace

Culture MachineCulture(const char* category) {
    // The first variable that is set and not empty decides, even if it is not Thai: with LC_ALL=C,
    // a Thai LANG has no effect.
    for (const char* name : {"LC_ALL", category, "LANG"})
        if (const char* value = std::getenv(name); value && *value)
            return std::string_view(value).starts_with("th") ? Culture::Thai : Culture::Invariant;
    return Culture::Invariant;
}

// Walks pattern and text together, each token eating its share of the text. Any mismatch gives
// none. Fields that the pattern does not mention keep the values a new DateTime has.
std::optional<DateTime> DateTime::Parse(std::string_view text, std::string_view pattern, Culture culture) {
    const Calendar& calendar = CalendarOf(culture);
    DateTime time;
    // Kept until the loop is over, since the half of the day may stand before or after the hour.
    std::optional<bool> isAfternoon;
    bool hasTwelveHours = false;
    while (!pattern.empty()) {
        const Token token = TakeToken(pattern);
        if (!token.letter) {
            if (!text.starts_with(token.text)) return {};
            text.remove_prefix(token.text.size());
            continue;
        }
        const Names names = NamesOf(token, calendar);
        const auto value = names.empty() ? TakeNumber(text, token.Width()) : TakeName(text, names);
        if (!value) return {};
        switch (token.letter) {
            case 'y': time.year = FullYear(*value, token.Width(), calendar); break;
            // Names are counted from 0, months from 1.
            case 'M': time.month = *value + !names.empty(); break;
            // The name of a weekday must be a known one, but is not compared with the date.
            case 'd': time.day = names.empty() ? *value : time.day; break;
            case 'h': hasTwelveHours = true; [[fallthrough]];
            case 'H': time.hour = *value; break;
            case 'm': time.minute = *value; break;
            case 's': time.second = *value; break;
            // The digits are a fraction of a second: `ff` with 25 is 25 * 10 = 250 milliseconds.
            case 'f': time.millisecond = int(*value * std::pow(10.0, 3 - token.Width())); break;
            default: isAfternoon = *value == 1;
        }
    }
    if (hasTwelveHours && time.hour > 12) return {};
    // 12 AM becomes 0, 12 PM stays 12 and 3 PM becomes 15. Without a half of the day, the hour
    // counts as morning.
    if (hasTwelveHours) time.hour = time.hour % 12 + (isAfternoon.value_or(false) ? 12 : 0);
    // Matters for `H` together with `t`: 15 with AM contradicts itself and is refused.
    if (isAfternoon && *isAfternoon != (time.hour >= 12)) return {};
    // Text left over is a failure too, and so is a date such as 31 April, which the loop lets
    // through.
    if (!text.empty() || !time.IsValid()) return {};
    return time;
}

std::string DateTime::Format(std::string_view pattern, Culture culture) const {
    const Calendar& calendar = CalendarOf(culture);
    // The number to print for a token or, with `isName`, the index into its names, which starts at
    // 0.
    const auto valueOf = [&](const Token& token, bool isName) {
        switch (token.letter) {
            // For 2024, `yy` gives 24, or 67 in the Thai calendar. The larger divisor leaves a
            // valid year whole.
            case 'y': return (year + calendar.yearsAhead) % (token.Width() <= 2 ? 100 : 100'000);
            case 'M': return month - isName;
            case 'd': return isName ? DayOfWeek() : day;
            case 'H': return hour;
            // Hours 0 and 12 both give 12, and 13 gives 1.
            case 'h': return (hour + 11) % 12 + 1;
            case 'm': return minute;
            case 's': return second;
            // The reverse of reading: 250 milliseconds are 25 for `ff`. Further digits are cut
            // off, not rounded.
            case 'f': return int(millisecond * std::pow(10.0, token.Width() - 3));
            default: return int(hour >= 12);
        }
    };
    std::string text;
    while (!pattern.empty()) {
        const Token token = TakeToken(pattern);
        const Names names = NamesOf(token, calendar);
        if (!token.letter) text += token.text;
        else if (names.empty()) text += fmt::format("{:0{}}", valueOf(token, false), token.Width());
        else text += names[std::size_t(valueOf(token, true)) % names.size()];
    }
    return text;
}

bool DateTime::IsValid() const {
    const auto isIn = [](int value, int least, int most) { return value >= least && value <= most; };
    // The order matters: DaysInMonth is asked only once year and month are known to be in range.
    return isIn(year, 1, 9999) && isIn(month, 1, 12) && isIn(day, 1, DaysInMonth()) && isIn(hour, 0, 23) &&
           isIn(minute, 0, 59) && isIn(second, 0, 59) && isIn(millisecond, 0, 999);
}

// Sunday is 0, as in the calendars' lists of days.
int DateTime::DayOfWeek() const { return int(chrono::weekday(chrono::sys_days(DayOf(*this))).c_encoding()); }
int DateTime::DaysInMonth() const { return int(unsigned((chrono::year(year) / month / chrono::last).day())); }

DateTime DateTime::AddSeconds(double seconds) const {
    // Rounded to the nearest millisecond: 0.0006 seconds add one, 0.0004 add none. Going through a
    // Moment carries over into days, months and years.
    return FromMoment(MomentOf(*this) + chrono::milliseconds(std::llround(seconds * 1000)));
}

double DateTime::SecondsSince(const DateTime& earlier) const {
    // Negative if `earlier` is in fact later.
    return chrono::duration<double>(MomentOf(*this) - MomentOf(earlier)).count();
}

DateTime Now() {
    if (replacedClock) return replacedClock();
    const auto now = chrono::floor<chrono::milliseconds>(chrono::system_clock::now());
    const std::time_t seconds = chrono::system_clock::to_time_t(now);
    std::tm local{};
    tzset();  // the machine may have travelled
    localtime_r(&seconds, &local);
    // Adding the offset from UTC makes the fields read as local time: at seven hours ahead, 20:00
    // UTC becomes 03:00 on the next day.
    return FromMoment(now + chrono::seconds(local.tm_gmtoff));
}

void SetTimeZone(const std::string& name) {
    // tzset reports no error for an unknown name, so the name must lead to a file inside the
    // system's zone directory before it is used.
    if (name.empty() || name.starts_with('/') || name.find("..") != name.npos ||
        !std::filesystem::is_regular_file("/usr/share/zoneinfo/" + name))
        throw std::invalid_argument("the system knows no time zone " + name);
    // Applies to the whole process. Now picks it up on its next call; a DateTime made earlier
    // keeps its fields.
    setenv("TZ", name.c_str(), true);
    tzset();
}

// An empty function brings the system's clock back.
void SetClock(std::function<DateTime()> clock) { replacedClock = std::move(clock); }

}  // namespace engine
