#pragma once
#include "engine/ui/Element.h"

namespace engine {

/// A screen, or a part of one that comes and goes as a whole; navigation knows it by its object's name.
///
/// It is loaded shown, so that all its components are created, and hides itself before their first frame unless it
/// `startsShown`. They have that first frame when it is first shown.
class View : public Widget {
public:
    bool startsShown = false;
    bool isPage = true;  ///< going to another page hides it
    Action shown, hidden;

    /// Hidden ones too; none if no loaded scene has it.
    static Ref<View> Named(std::string_view name);

    bool IsShown() const { return isShown.value_or(startsShown); }  ///< also while it is on its way in
    void Show();
    void Hide();
    void ShowAtOnce();
    void HideAtOnce();

    void OnStart() override;
    MORE_FIELDS(Widget, startsShown, isPage, shown, hidden)
    OPERATIONS(Widget, Show, Hide, ShowAtOnce, HideAtOnce)

private:
    Task<> Turn(bool show, double seconds);
    std::optional<bool> isShown;  ///< not set before it is first shown or hidden
};

}  // namespace engine
