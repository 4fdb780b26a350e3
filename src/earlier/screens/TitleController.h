#pragma once
#include "core/Common.h"
#include "engine/ui/Phrase.h"

namespace engine {
class Drawer;
class Image;
class Sprite;
class Text;
}  // namespace engine

/// The title above the earlier selection screens, with a drawer that tells more.
class TitleController : public Component {
public:
    static inline Ref<TitleController> instance;

    Ref<engine::Text> title_text;
    Ref<engine::Image> logo;
    Ref<engine::Text> detail_text;
    Ref<engine::Drawer> uiDrawer;
    Ref<GameObject> content_panel;  ///< the screen below the title
    Ref<GameObject> title_panel;

    void SetDrawer(const engine::Phrase& title, Shared<engine::Sprite> sprite, const engine::Phrase& text);
    /// These two show and hide the title; the screen below makes room for it.
    void OpenDrawer() { ShowTitle(true); }
    void HideDrawer() { ShowTitle(false); }

    /// These move the drawer.
    void OpenTitle();
    void CloseTitle();
    void ToggleTitle();
    /// The title is dimmed while the drawer is open.
    void ActiveText(bool active);

    void OnCreate() override;

    MORE_FIELDS(Component, title_text, logo, detail_text, uiDrawer, content_panel, title_panel)
    OPERATIONS(Component, OpenTitle, CloseTitle, ToggleTitle, ActiveText)

private:
    void ShowTitle(bool isShown);
};
