#pragma once
#include "core/Common.h"

namespace engine {
class Pager;
class Text;
}  // namespace engine
class DynamicSnapController;

/// A small lesson over the room: a pager of steps. TutorialManagement finds it by its key, and enters and exits it.
class TutorialPage : public Component {
public:
    Ref<engine::Text> exit_text;  ///< "Skip", or "Done"
    Ref<DynamicSnapController> dynamicSnapController;
    bool isResetTutorial = false;  ///< the next entry begins at the first step
    std::string tutorial_key;

    virtual void OpenPage();
    virtual void ClosePage();
    virtual void NextPage();
    virtual void PreviousPage();
    /// Shows it at its first step.
    virtual void StartPage();
    /// Shows it where it was left, or from the start after a reset.
    virtual void EnterTutorial();
    virtual void ExitTutorial();
    virtual void SkipTutorial();
    /// Whoever enters it next begins at the first step.
    virtual void ResetTutorial();
    virtual void OnPanelChanged();
    virtual void ApplyPanel();

    MORE_FIELDS(Component, exit_text, dynamicSnapController, tutorial_key)
    OPERATIONS(Component, NextPage, PreviousPage, SkipTutorial, OnPanelChanged)

protected:
    enum class Exit { Skip, Done };

    engine::Pager& Steps() const;
    int CurrentPanel() const;
    bool IsOnLastPanel() const;
    void SetExitText(Exit exit);
};
