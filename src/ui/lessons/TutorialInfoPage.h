#pragma once
#include "core/Common.h"

namespace engine {
class Progress;
class Text;
}  // namespace engine
class TutorialPage;

/// One step of a tutorial page that is passed by doing something.
class TutorialInfoPage : public Component {
public:
    Ref<TutorialPage> tutorialPage;  ///< its owner
    bool tutorial_pass = false;      ///< the goal is reached
    bool tutorial_start = false;     ///< it has been the current step since its last reset
    bool tutorial_finished = false;  ///< the pass has been acted on

    virtual Task<> PassTutorial() { co_return; }
    /// Its gesture was reported to the owner.
    virtual void DoTutorial() {}
    virtual void ResetTutorial() { tutorial_finished = tutorial_pass = tutorial_start = false; }
};

/// A step that counts one kind of gesture up to a goal, shows how far it has got, and moves its page on a moment after
/// the last.
class Movement3DTutorialInfoPage : public TutorialInfoPage {
public:
    Ref<engine::Text> tutorial_text;
    Ref<GameObject> bg_image;  ///< fills up once the goal is reached
    Ref<engine::Progress> tutorial_progressor;
    int action_goal = 1;
    int action_count = 0;

    Task<> PassTutorial() override;
    void ResetTutorial() override;
    void OnUpdate() override;

    MORE_FIELDS(TutorialInfoPage, tutorial_text, bg_image, tutorial_progressor, action_goal)

protected:
    void Count(bool isDone);
};

// clang-format off
class Move3DTutorialInfoPage : public Movement3DTutorialInfoPage { public: void DoTutorial() override; };
class Rotate3DTutorialInfoPage : public Movement3DTutorialInfoPage { public: void DoTutorial() override; };
class Zoom3DTutorialInfoPage : public Movement3DTutorialInfoPage { public: void DoTutorial() override; };
class MoveFurniture3DTutorialInfoPage : public Movement3DTutorialInfoPage { public: void DoTutorial() override; };
class Rotate1Furniture3DTutorialInfoPage : public Movement3DTutorialInfoPage { public: void DoTutorial() override; };
class Rotate2Furniture3DTutorialInfoPage : public Movement3DTutorialInfoPage { public: void DoTutorial() override; };
class ChangeMaterial1TutorialInfoPage : public Movement3DTutorialInfoPage { public: void DoTutorial() override; };
class ChangeMaterial2TutorialInfoPage : public Movement3DTutorialInfoPage { public: void DoTutorial() override; };
// clang-format on
