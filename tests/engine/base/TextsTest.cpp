/*
 * Checks dates and texts by tables of inputs with their expected results: patterns written and
 * read back, sums over months, a changed time zone, characters of several bytes and numbers. Each
 * test stands alone; only the time zone is shared by the whole process.
 */
#include "tests/support/LoopTest.h"

namespace {

using namespace engine;
using testing::ElementsAre;

TEST(Dates, AreWrittenAndReadByTheirPattern) {
    const struct {
        DateTime time;
        const char *pattern, *text;
        Culture culture = Culture::Invariant;
    } cases[]{
        {{2024, 2, 29, 14, 5, 9}, "yyyy-MM-dd HH:mm:ss", "2024-02-29 14:05:09"},
        {{2024, 2, 29, 14, 30}, "yy:MM:dd HH:mm tt", "24:02:29 14:30 PM"},
        {{1994, 9, 4, 0, 7}, "dddd d MMMM yy 'at' h:mm tt", "Sunday 4 September 94 at 12:07 AM"},
        {{2024, 2, 29}, "d MMM yyyy", "29 ก.พ. 2567", Culture::Thai},
        {{2026, 1, 1, 0, 0, 0, 40}, "dd/MM/yy ss.fff", "01/01/69 00.040", Culture::Thai},
    };
    // Each row goes both ways, so a pattern must keep all that its time holds. Thai years are 543
    // ahead: 2024 is written 2567, and 2026 is 2569, cut to 69.
    for (const auto& [time, pattern, text, culture] : cases) {
        EXPECT_EQ(time.Format(pattern, culture), text);
        EXPECT_EQ(DateTime::Parse(text, pattern, culture), time) << text;
    }
}

TEST(Dates, ThatDoNotExistOrDoNotFitAreNone) {
    for (const char* text : {"2023-02-29 10:00 AM", "2024-13-01 10:00 AM", "2024-01-01 24:00 PM", "2024-1-01 10:00 AM",
                             "2024-01-01 14:00 AM", "2024-01-01 10:00 AM ", "2024-01-01", ""})
        EXPECT_FALSE(DateTime::Parse(text, "yyyy-MM-dd HH:mm tt")) << text;
}

TEST(Dates, CountAcrossMonthsAndYears) {
    const DateTime eve{2023, 12, 31, 23, 59, 30};
    // 45 seconds lead to 00:00:15 on 1 January; 60 days more are the 31 of January and the 29 of a
    // leap February.
    EXPECT_EQ(eve.AddSeconds(60 * 86'400 + 45).Format(), "2024-03-01 00:00:15");
    EXPECT_EQ(DateTime({2024, 1, 1}).SecondsSince(eve), 30);
}

TEST(Dates, FollowAMachineThatTravels) {
    // Puts the zone back however the test ends, also when there was none, since later tests share
    // the environment.
    const Finally back{[zone = std::getenv("TZ") ? std::optional<std::string>(std::getenv("TZ")) : std::nullopt] {
        zone ? setenv("TZ", zone->c_str(), true) : unsetenv("TZ");
    }};
    setenv("TZ", "Asia/Bangkok", true);
    const DateTime there = Now();
    setenv("TZ", "UTC", true);
    EXPECT_NEAR(there.SecondsSince(Now()), 7 * 60 * 60, 60);
}

TEST(Texts, CountCharactersAndNotBytes) {
    // \xE0 would begin a character of three bytes, but z follows, so it stands alone and z is not
    // swallowed.
    EXPECT_THAT(CodePoints("aบ้😀\xE0z\x80"), ElementsAre("a", "บ", "้", "😀", "\xE0", "z", "\x80"));
    // The emoji lies beyond U+FFFF and takes two units: 1 + 1 + 2.
    EXPECT_EQ(Utf16Length("aบ😀"), 4);
}

TEST(Texts, NumbersAreGroupedAndReadWhole) {
    const std::pair<double, const char*> cases[]{
        {0, "0"}, {-0.4, "0"}, {999.5, "1,000"}, {12'900, "12,900"}, {-123'456, "-123,456"}, {9'890'000, "9,890,000"}};
    for (const auto& [number, text] : cases) EXPECT_EQ(Grouped(number), text);
    EXPECT_EQ(Grouped(1234.5, 2), "1,234.50");
    EXPECT_EQ(ParseInt(" +42 "), 42);
    for (const char* text : {"", "4x", "1.5", "+-1", "3000000000"}) EXPECT_FALSE(ParseInt(text)) << text;
    EXPECT_FALSE(ParseNumber("nan"));
}

}  // namespace
