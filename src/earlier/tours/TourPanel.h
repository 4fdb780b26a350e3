/// What all guided tours share. A step is a coroutine that says what to point at and what to wait for:
///
///     Task<> RoomResetTutorialPanel::ButtonMenu() {
///         Begin(STATE_TUTORIAL::button_menu, "Show tutorial menu button");
///         PointAt(button_menu);
///         co_await UntilRoomMenu();
///         Play();
///     }
///
/// Whatever a step lifts, hides or freezes is noted here and given back here, however the step ends.
#pragma once
#include "earlier/core/TutorialManagement.h"
#include "engine/ui/Element.h"
#include "engine/ui/Phrase.h"

/// A text of the pack "tutorial/dictionary". Throws where that lacks it.
engine::Phrase TourText(const std::string& panel_key, const std::string& step_key);

/// The tour of one page, on the template `tour`.
class TourPanel : public Component, public ITutorial {
public:
    bool isReady = false;  ///< the page says so; only some tours wait for it

    /// Goes on to the next step, or to the first.
    void Play() final { Start(PlayWhenReady()); }
    /// A tour that has not begun can still be played afterwards.
    void Exit() final;
    void ResetState() final;
    /// Ends it: it ignores Play until ResetState.
    virtual void Reset();

    void OnCreate() override;
    void OnLayout() override;

    OPERATIONS(Component, Play, Exit, ResetState)

protected:
    /// What a tap on the lifted control does.
    enum class Tap { UsesIt, GoesOn };
    /// The states of the hand's animator.
    enum class Gesture { Tap, Drag };

    /// Starts the step that follows the present one, or ends the tour.
    virtual void Advance() = 0;
    virtual bool WaitsForPage() const { return false; }
    virtual bool IsAtStart() const = 0;
    virtual bool IsAtEnd() const = 0;
    virtual void GoToStart() = 0;
    virtual void GoToEnd() = 0;

    /// Ends the waits of the step before, and shows the shade alone.
    void BeginStep(std::string_view logLine);
    void ShowShade();
    void HidePanel();
    /// Lifts the control over the shade, in the place of the one before. Without words there is no callout.
    void PointAt(Ref<GameObject> control, const engine::Phrase& words = {}, Tap tap = Tap::UsesIt);
    /// A link under the callout's words. It begins steps that the tour leaves out, and that lead back into it.
    void OfferSideWay(const engine::Phrase& words, std::function<void()> begin);
    /// Keeps the control lifted, and takes ring and callout out of the user's way.
    void StopPointing();
    /// Follows a place in the room through the present camera.
    void Spotlight(std::function<Vector3()> place, const engine::Phrase& words, Gesture gesture);
    void AllowExit(bool isAllowed) { exit_button->SetActive(isAllowed); }
    /// No panning and zooming until the tour ends. Then the selection is let go, and the material drawer closed.
    void FreezeView();

    /// Leads to a swatch of the material drawer, by way of its button for as long as the drawer is closed.
    Task<> LeadToSwatch(Ref<GameObject> button, engine::Phrase toOpen, std::function<Ref<GameObject>()> swatch,
                        engine::Phrase toChoose, std::function<bool()> isChosen);
    Task<> LeadOutOfSwatches(Ref<GameObject> button, engine::Phrase words);

    // These end with their step.
    engine::Wait WaitUntil(std::function<bool()> condition) { return Until(std::move(condition), cts.get_token()); }
    engine::Wait Pause(double seconds) { return Seconds(seconds, cts.get_token()); }
    engine::Wait UntilRoomMenu();

private:
    Task<> PlayWhenReady();
    void CancelWaits();
    void GiveBack();
    void ShowWords(const engine::Phrase& words);
    void PlaceCallout(const engine::Rectangle& meant);

    Ref<engine::Element> panel;             ///< shown while a step is
    Ref<engine::Element> overlay;           ///< the shade, under the lifted control
    Ref<engine::Element> overlay_specific;  ///< the spotlight: a shade around a hole, which lets taps through
    Ref<engine::Element> circle;            ///< the white ground of the lifted control
    Ref<engine::Element> point;             ///< the ring around what is meant
    Ref<engine::Element> hand;              ///< shows a gesture
    Ref<engine::Element> text_panel;        ///< the callout; it goes where there is room
    Ref<engine::Element> side_way;          ///< the link in it
    Ref<engine::Element> exit_button;

    std::stop_source cts;
    Ref<GameObject> lifted;
    Ref<Component> heldList;  ///< around the lifted control, which a swipe would carry out of reach
    std::function<Vector3()> spotlit;
    std::function<void()> beginSideWay;
    bool isViewFrozen = false;
};

/// A tour with its steps: an enumeration from `start` to `end`.
template <class Step> class Tour : public TourPanel {
public:
    using STATE_TUTORIAL = Step;
    Step state_tutorial = Step::start;

protected:
    void Begin(Step step, std::string_view logLine = {}) {
        state_tutorial = step;
        BeginStep(logLine);
    }

private:
    bool IsAtStart() const final { return state_tutorial == Step::start; }
    bool IsAtEnd() const final { return state_tutorial == Step::end; }
    void GoToStart() final { state_tutorial = Step::start; }
    void GoToEnd() final { state_tutorial = Step::end; }
};
