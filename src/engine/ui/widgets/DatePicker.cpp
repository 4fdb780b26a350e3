/*
 * Lets a day be picked from a month grid or a list of years, and hands it to whoever opened the
 * drawer. Open stores the two handlers and sets the first day; controls that change the day go
 * through Choose, which alone writes `chosen` and redraws from it. Confirm and Cancel close the
 * drawer and call their own handler.
 */
#include "engine/ui/widgets/DatePicker.h"

#include "engine/ui/Drawer.h"
#include "engine/ui/Text.h"
#include "engine/ui/Toggle.h"
#include "engine/ui/widgets/RecyclingList.h"

namespace engine {
namespace {

const Known<DatePicker> known;

constexpr int daysAWeek = 7, weeksShown = 6, monthsAYear = 12;
// Only the weekday matters: Open counts on from it, the 1st to the 7th, to name the columns.
constexpr DateTime aSunday{2023, 1, 1};

std::string Written(const DateTime& date, std::string_view pattern) {
    return date.Format(pattern, CurrentLanguage() == Language::Thai ? Culture::Thai : Culture::Invariant);
}

/// An empty text leaves the cell its place, and nothing to tap.
void ShowCell(Element& cell, const std::string& text, bool isChosen) {
    for (const Ref<Text>& each : cell.FindAllInChildren<Text>(Hidden::Include)) each->SetText(text);
    const Ref<Toggle> toggle = cell.Find<Toggle>();
    toggle->SetOnSilently(isChosen);
    toggle->SetInteractable(!text.empty());
}

}  // namespace

void DatePicker::OnCreate() {
    years->bound.Add(this, [this](Element& cell, int index) {
        ShowCell(cell, Written({firstYear + index}, "yyyy"), firstYear + index == chosen.year);
    });
}

void DatePicker::Open(DateTime first, std::function<void(DateTime)> picked, std::function<void()> cancelled) {
    // The former handler is called last, when the new question is set up: if it opens the picker
    // again, its own handlers are not overwritten by this call.
    const auto before = std::exchange(onCancelled, std::move(cancelled));
    onPicked = std::move(picked);
    if (!first.IsValid()) first = Now();
    for (int i = 0; i < weekdays->ChildCount(); ++i)
        weekdays->Child(i)->Find<Text>()->SetText(Written({aSunday.year, aSunday.month, aSunday.day + i}, "ddd"));
    Choose(first.year, first.month, first.day);
    drawer->Open();
    if (before) before();
}

void DatePicker::Confirm() {
    onCancelled = nullptr;
    drawer->Close();
    if (const auto picked = std::exchange(onPicked, nullptr)) picked(chosen);
}

void DatePicker::Cancel() {
    onPicked = nullptr;
    drawer->Close();
    if (const auto cancelled = std::exchange(onCancelled, nullptr)) cancelled();
}

void DatePicker::AddMonths(int months) {
    // Counted in months, so that year ends carry over: January 2023 less one is 2023 * 12 + 0 - 1
    // = 24275, which gives year 2022 and month 11 + 1.
    const int month = chosen.year * monthsAYear + chosen.month - 1 + months, year = month / monthsAYear;
    // Choose would clamp the year alone and turn December 2100 plus one into January 2100.
    if (year >= firstYear && year <= lastYear) Choose(year, month % monthsAYear + 1, chosen.day);
}

void DatePicker::ChooseDay(Ref<Element> cell) { Choose(chosen.year, chosen.month, cells.IndexOf(cell) - Blanks() + 1); }

void DatePicker::ChooseYear(Ref<Element> cell) { Choose(firstYear + years->IndexOf(*cell), chosen.month, chosen.day); }

void DatePicker::ToggleYears() { ShowYears(calendar->IsActive()); }

void DatePicker::Choose(int year, int month, int dayOfMonth) {
    // Year and month come first, as DaysInMonth rests on both: 31 January moved to February 2023
    // becomes the 28th. The month is not clamped, so callers must pass 1 to 12.
    chosen = {std::clamp(year, firstYear, lastYear), month};
    chosen.day = std::clamp(dayOfMonth, 1, chosen.DaysInMonth());
    heading->SetText(Written(chosen, "MMMM yyyy"));
    ShowDays();
    ShowYears(false);
}

int DatePicker::Blanks() const { return DateTime{chosen.year, chosen.month, 1}.DayOfWeek(); }

void DatePicker::ShowDays() {
    // Made once and kept. Six weeks are needed: six blanks and 31 days take 37 cells, and five
    // weeks have 35.
    while (cells.Count() < daysAWeek * weeksShown)
        cells.emplace_back(day->Copy(*day->Parent()).As<Element>())->SetActive(true);
    for (int i = 0; i < cells.Count(); ++i) {
        const int number = i - Blanks() + 1;
        ShowCell(*cells[i], number >= 1 && number <= chosen.DaysInMonth() ? std::to_string(number) : "",
                 number == chosen.day);
    }
}

void DatePicker::ShowYears(bool areShown) {
    calendar->SetActive(!areShown);
    years->Owner().SetActive(areShown);
    if (!areShown) return;
    // Even an equal count has the cells bound anew, which moves the mark to the chosen year.
    years->SetCount(lastYear - firstYear + 1);
    years->ScrollToItem(chosen.year - firstYear, 0);
}

}  // namespace engine
