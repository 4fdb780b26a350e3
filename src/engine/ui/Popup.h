#pragma once
#include "engine/ui/Text.h"

namespace engine {

/// A message over all screens. The scene holds a hidden template of each kind, known by its object's name.
///
///     if (const auto popup = Popup::Fetch("ResultPopup")) {
///         popup->SetLabels({title, description});
///         popup->Show();
///     }
class Popup : public Widget {
public:
    List<Ref<Text>> labels;
    bool isQueued = true;  ///< waits until the queued ones before it are gone
    float hidesAfter = 0;  ///< seconds; 0: it stays until Hide
    Action hidden;

    /// A fresh copy of that template, not yet shown; none where there is no such template.
    static Ref<Popup> Fetch(std::string_view name);
    /// Hides the queued popup that is shown, and drops those that wait.
    static void ClearQueue();
    /// Whether one is shown that stays until the user closes it.
    static bool IsAnyUnread();

    void SetLabels(const List<std::string>& texts);  ///< by their order; more texts than labels are left out
    void Show();                                     ///< unless one with the same words is in the queue already
    void Hide();                                     ///< it is destroyed then

    MORE_FIELDS(Widget, labels, isQueued, hidesAfter, hidden)
    OPERATIONS(Widget, Hide)

private:
    enum State { Template, Fetched, Waiting, Shown, Leaving };
    Task<> Appear();
    Task<> Vanish();
    static void ShowNext();
    bool SaysTheSame(const Popup& other) const;
    State state = Template;
};

}  // namespace engine
