#pragma once
#include "engine/ui/Element.h"

namespace engine {

class Drawer;
class RecyclingList;
class Text;

/// Asks for a day in a calendar. In Thai it shows Thai names and years of the Buddhist era; what it hands back is
/// always in the common calendar. Its look is content/views/DatePicker.yaml.
///
///     DatePicker::instance->Open(Now(), [](DateTime day) { ... });
class DatePicker : public Widget {
public:
    static inline Ref<DatePicker> instance;

    int firstYear = 1900, lastYear = 2100;
    Ref<Drawer> drawer;
    Ref<Text> heading;         ///< the month and the year
    Ref<Element> calendar;     ///< shown in turn with the years
    Ref<Element> weekdays;     ///< holds seven texts, Sunday first
    Ref<Element> day;          ///< a hidden template in a grid of seven columns: a Toggle with texts
    Ref<RecyclingList> years;  ///< its cell is a Toggle with texts

    /// One of the two is called, once. Opening it again cancels the question before.
    void Open(DateTime first, std::function<void(DateTime)> picked, std::function<void()> cancelled = {});

    // For its controls. The chosen day moves with the month, to its last day where it would lie beyond.
    void AddMonths(int months);
    void ToggleYears();
    void ChooseDay(Ref<Element> cell);
    void ChooseYear(Ref<Element> cell);
    void Confirm();
    void Cancel();

    void OnCreate() override;
    MORE_FIELDS(Widget, firstYear, lastYear, drawer, heading, calendar, weekdays, day, years)
    OPERATIONS(Widget, AddMonths, ToggleYears, ChooseDay, ChooseYear, Confirm, Cancel)

private:
    void Choose(int year, int month, int dayOfMonth);
    void ShowDays();
    void ShowYears(bool areShown);
    int Blanks() const;  ///< cells before the first of the month

    DateTime chosen;
    List<Ref<Element>> cells;
    std::function<void(DateTime)> onPicked;
    std::function<void()> onCancelled;
};

}  // namespace engine
