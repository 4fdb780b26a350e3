#pragma once
#include "core/Common.h"

namespace engine {
class Drawer;
class Image;
class Sprite;
class Text;
}  // namespace engine

/// One page of the picture pager.
class TutorialInfo : public Component {
public:
    Ref<engine::Image> image;
    MORE_FIELDS(Component, image)
};

/// The earlier screens' tutorial in pictures: a drawer with a page for each picture of the pack "tutorial/function".
class TutorialController : public Component {
public:
    static inline Ref<TutorialController> instance;

    Ref<engine::Drawer> uiDrawer;
    Ref<GameObject> template_;  ///< has a TutorialInfo; the pages are made beside it
    Ref<engine::Text> page_text, caption;
    Ref<GameObject> next_button, previous_button;

    List<Shared<engine::Sprite>> tutorial_images;
    List<Ref<GameObject>> panels;
    bool tutorialCreated = false;
    int currect_page = 0;  ///< it outlasts the drawer's closing

    void OpenTutoial() { Start(CreateToturial()); }
    /// Makes the pages the first time, and opens the drawer.
    Task<> CreateToturial();
    void NextPage() { ShowPage(currect_page + 1); }
    void PreviousPage() { ShowPage(currect_page - 1); }
    void CloseTutoial();
    /// The next opening makes them again.
    void DestroyTutorial();

    MORE_FIELDS(Component, uiDrawer, template_, page_text, caption, next_button, previous_button)
    OPERATIONS(Component, OpenTutoial, NextPage, PreviousPage, CloseTutoial, DestroyTutorial)

private:
    void MakePages();
    void ShowPage(int page);
};
