#pragma once
#include "core/Common.h"

class TutorialDicSO;
class TutorialPanel;

/// The guided tour of one of the room's panels. Nobody waits for it.
class ITutorial {
public:
    virtual void Play() = 0;
    virtual void Exit() = 0;
    /// Back to the first step.
    virtual void ResetState() = 0;

protected:
    ~ITutorial() = default;
};

/// Runs the guided tour that belongs to the phase of the earlier app state.
class TutorialManagement : public Component {
public:
    static inline Ref<TutorialManagement> instance;

    bool isOn = false;                    ///< the user is being guided
    Shared<TutorialDicSO> tutorialDicSO;  ///< the tours' texts
    Ref<TutorialPanel> tutorial_panel;    ///< offers, starts and ends a tour
    Ref<ITutorial> home_tutorial;
    Ref<ITutorial> room_tutorial, catalog_tutorial, menu_tutorial, wall_tutorial;
    Ref<ITutorial> preview_tutorial, vr_tutorial, reset_tutorial;
    Ref<ITutorial> current_tutorial;

    void RunTutorial();
    /// Puts all seven back to their first step, guided or not.
    void ResetState();
    void ExitTutorial();
    /// The tour of the home menu, from its first step. It is no part of the guided one.
    void RunHomeTutorial();

    MORE_FIELDS(Component, isOn, tutorial_panel, home_tutorial, room_tutorial, catalog_tutorial, menu_tutorial,
                wall_tutorial, preview_tutorial, vr_tutorial, reset_tutorial)
    OPERATIONS(Component, RunTutorial, ResetState, ExitTutorial, RunHomeTutorial)

private:
    std::array<Ref<ITutorial>, 7> Tours() const;  ///< in the order of their phases
};
