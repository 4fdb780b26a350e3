// HelpTool: prices, measures and comparisons.
#include "core/helpers/Baht.h"
#include "core/helpers/HelpTool.h"
#include "core/records/Products.h"

engine::Phrase Baht(double amount, std::string_view unit) {
    // Both languages share the grouped number. The unit goes into the English text only; the Thai
    // one has its own fixed word.
    const std::string number = engine::Grouped(amount);
    return {.en = fmt::format("{} {}", number, unit), .th = number + " บาท"};
}

float HelpTool::GetEstimatePrice(const JsonSubCategory& subCategory) {
    // A hidden estimate counts as 0, which PriceOf hands on and PriceText shows as the phrase for
    // decoration.
    return subCategory.showEstimate ? subCategory.estimatePrice : 0;
}

float HelpTool::GetFloorHeight(std::string_view floor) {
    // The digit counts from 0 and the name from 1, so "1" and "floor2" are the same floor.
    // Anything else gives 0.
    if (floor == "0" || floor == "floor1") return -2;
    if (floor == "1" || floor == "floor2") return -4.5;
    return 0;
}

// The conversion to float comes first, so that fractions survive: 1572864 bytes give 1.5.
float HelpTool::ConvertBytesToMegabytes(std::int64_t bytes) { return float(bytes) / 1024 / 1024; }

bool HelpTool::FuzzyEquals(float a, float b, float tolerance) { return std::abs(a - b) < tolerance; }

bool HelpTool::FuzzyEquals(Vector2 a, Vector2 b, float tolerance) {
    return FuzzyEquals(Vector3{a.x, a.y, 0}, Vector3{b.x, b.y, 0}, tolerance);
}

// The tolerance is compared with the squared distance, unlike in the overload for two numbers:
// 0.01 accepts points less than 0.1 apart. The overload for two dimensions follows this rule too.
bool HelpTool::FuzzyEquals(Vector3 a, Vector3 b, float tolerance) { return Dot(a - b, a - b) < tolerance; }

bool HelpTool::IsValidViewingVector(Vector3 vector) { return !FuzzyEquals0(vector, 1e-15f); }

// Counts the characters of the printed number, so a minus sign counts as well: -42 gives 3.
int HelpTool::Digits_IfChain(int number) { return int(std::to_string(number).size()); }

static bool AreEqualInHundredths(float a, float b) {
    // Compares after rounding, not by distance: 0.996 and 1.004 both become 100 and are equal,
    // while 1.004 and 1.006 become 100 and 101.
    return std::round(double(a) * 100) == std::round(double(b) * 100);
}

bool HelpTool::IsVectorEquals(Vector2 a, Vector2 b) {
    return AreEqualInHundredths(a.x, b.x) && AreEqualInHundredths(a.y, b.y);
}

bool HelpTool::IsVectorEquals(Vector3 a, Vector3 b) {
    return IsVectorEquals(Vector2{a.x, a.y}, Vector2{b.x, b.y}) && AreEqualInHundredths(a.z, b.z);
}
