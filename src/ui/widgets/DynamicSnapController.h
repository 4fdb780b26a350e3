#pragma once
#include "core/Common.h"

namespace engine {
class Pager;
}

/// Adds and removes the pages of the pager on its own object, with a dot for each. Without a pager it does nothing.
class DynamicSnapController : public Component {
public:
    Ref<GameObject> dot_panel;   ///< the dots' parent; without one, that of the pager
    Ref<GameObject> dot_object;  ///< their template; without one, that of the pager or else of the ScreenController

    engine::Pager& View() const;
    /// A copy of `panel` becomes the page at that index.
    void Add(Ref<GameObject> panel, const std::string& image_key, int index);
    void Remove(int index);
    void ClearSimpleSnap();
    void GoToPanel(int index);
    /// After a change of size. Pages follow that by themselves; this ends a slide that is under way.
    void ApplyPanel();

    MORE_FIELDS(Component, dot_panel, dot_object)
    OPERATIONS(Component, GoToPanel, ClearSimpleSnap, ApplyPanel)

private:
    bool HasView() const;
    void HandDotsToView();
};
