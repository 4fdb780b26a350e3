#pragma once
#include "core/records/SerializableDictionary.h"
#include "ui/widgets/Abilities.h"

/// A panel that shows one of several pages, and knows the way back through them.
class PagePanel : public Component, public IUpdatable {
public:
    using Page = std::pair<std::string, Ref<GameObject>>;  ///< with its key

    Page currentContent_page;
    bool resetOnce = false;  ///< for a subclass whose Reset acts only once

    /// Hides the page that is shown, shows this one, and notes the way back.
    void GoToPage(const std::string& page_key, Ref<GameObject> page);
    void SetCurrentContentPage(const std::string& page_key, Ref<GameObject> content_panel);
    /// Back will return to that page, and then drop `back_step` entries of the way.
    void AddBackButton(const std::string& back_key, Ref<GameObject> back_panel, int back_step);
    /// A page that it returns to is refreshed where it carries a PanelInfo.
    void ClickBackButton();
    int BackSteps() const { return int(backStack.size()); }

    virtual void PagePanelBack() {}  ///< back on the first page
    virtual void Reset() { backStack.clear(); }
    void UpdateContent() override {}

    OPERATIONS(Component, ClickBackButton)

private:
    struct Back {
        Page page;
        int step;
    };
    List<Back> backStack;
};
