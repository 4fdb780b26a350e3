#pragma once
#include "core/Common.h"
#include "core/records/Selection.h"
#include "engine/ui/Phrase.h"

namespace engine {
class Drawer;
class Text;
}  // namespace engine

/// Offers the guided tour, opens its room, and leads home again when it is over or left.
class TutorialPanel : public Component {
public:
    /// The preference that is there once a tour has been followed to its end.
    static constexpr const char* passedKey = "pass_tutorial";

    Ref<engine::Drawer> drawer;
    Ref<engine::Text> text_middle;
    Ref<GameObject> bottom_panel;  ///< Yes and No
    Ref<GameObject> overlay_bg;    ///< keeps taps away before the first step, and while the tour is being left
    AppDataKey data_key;           ///< the tour's room
    bool isDemo = true;
    std::string status_panel;  ///< what Yes does: "enter" or "exit"

    /// Gives TutorialManagement the pack "tutorial/dictionary", where it lacks it. Throws where that cannot be had.
    static Task<> LoadTexts();

    /// The catalogue has the tour's room.
    bool HasRoom() const;
    void SetText(const engine::Phrase& text);
    /// Asks with the text that was set.
    void OpenFirstTutorial() { Ask("enter"); }
    /// Asks with a text that says what becomes of the room that is open.
    Task<> OpenTutorial();
    void StatusText();
    void ExitTutorial();
    void ClickYes();

    Task<> RunTutorial();
    /// Says goodbye first.
    Task<> CloseTutorial();
    Task<> CloseTutorialFromBack();
    void Reset();

    MORE_FIELDS(Component, drawer, text_middle, bottom_panel, overlay_bg, data_key, isDemo)
    OPERATIONS(Component, OpenTutorial, ExitTutorial, ClickYes)

private:
    void Ask(std::string status);
    Task<> EndWithRoom();
};
