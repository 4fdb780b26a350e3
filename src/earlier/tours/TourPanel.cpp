/*
 * Runs one page's guided tour on a shared set of marks: shade, ring, spotlight, hand, callout and
 * exit. Play starts a coroutine that reaches the derived tour's Advance; its steps call BeginStep,
 * then PointAt or Spotlight, and wait. Both of these go through ShowShade first, which gives back
 * what was lifted before, so at most one of lifted and spotlit is set. OnLayout places the marks
 * by whichever that is. The waits of a step carry the token of cts, which BeginStep and GiveBack
 * renew.
 */
#include "earlier/tours/TourPanel.h"

#include "core/records/PageAssets.h"
#include "earlier/core/DataManagement.h"
#include "earlier/core/ScreenController.h"
#include "earlier/room/PaintController.h"
#include "engine/input/Screen.h"
#include "engine/pictures/Camera.h"
#include "engine/ui/Animator.h"
#include "engine/ui/Button.h"
#include "engine/ui/Image.h"
#include "engine/ui/ScrollView.h"
#include "engine/ui/Text.h"
#include "room/editing/touch/TouchController.h"
#include "room/scene/CamerasController.h"

using engine::Element, engine::Phrase, engine::Rectangle;

namespace {

constexpr float ringWidth = 12;   ///< from the lifted control to the outside of its ring
constexpr float calloutGap = 32;  ///< to what it explains, and to the screen's edges
constexpr float exitStrip = 144;  ///< at the top, where the way out stands

/// The element's pivot is its middle.
void Lay(Element& element, const Rectangle& onScreen) {
    // The anchored position counts from the parent's middle: with that at (540, 960), a rectangle
    // around (600, 1000) gives (60, 40).
    const Vector2 middle = onScreen.Middle();
    element.SetSizeDelta(onScreen.size);
    element.SetAnchoredPosition(middle - element.In()->OnScreen().Middle());
}

Rectangle Around(Vector2 middle, Vector2 size) { return {middle - size * 0.5f, size}; }

void AllowPanAndZoom(bool isAllowed) {
    if (const auto touch = TouchController::instance) touch->panEnable = touch->zoomEnable = isAllowed;
}

bool IsPaintDrawerOpen() { return PaintController::instance->drawerOpen; }

}  // namespace

Phrase TourText(const std::string& panel_key, const std::string& step_key) {
    const auto& texts = TutorialManagement::instance->tutorialDicSO->dicJsonTutorialDic[panel_key].dicString;
    // The Thai text is looked up without insisting on it, so a step that lacks it still has its
    // English words.
    const std::string* thai = texts.Find(TutorialDicSO::InThai(step_key));
    return {.en = texts[step_key], .th = thai ? *thai : ""};
}

void TourPanel::OnCreate() {
    const auto part = [this](const char* name) { return &ElementOf(*Owner().FindBelow(name)); };
    panel = part("Panel");
    overlay = part("Shade");
    overlay_specific = part("Spotlight");
    circle = part("Ground");
    point = part("Pointer");
    hand = part("Hand");
    text_panel = part("Callout");
    side_way = part("SideWay");
    exit_button = part("Exit");
    // The function is moved out before it runs, so it may offer another side way without
    // destroying itself while running.
    side_way->Find<engine::Button>()->tapped.Add(this, [this] { std::exchange(beginSideWay, nullptr)(); });
}

// ---- From start to end ----

Task<> TourPanel::PlayWhenReady() {
    if (IsAtEnd()) co_return;
    // This wait hangs on cts too, so a tour that is left before its page is ready does not begin
    // later.
    if (WaitsForPage() && !isReady) co_await WaitUntil([this] { return isReady; });
    Advance();
}

void TourPanel::Exit() {
    // At either end the step stays as it is; in between, Reset moves it to the end.
    if (IsAtStart() || IsAtEnd()) GiveBack();
    else Reset();
}

void TourPanel::ResetState() {
    GiveBack();
    GoToStart();
}

void TourPanel::Reset() {
    GiveBack();
    // ResetState leaves this flag alone. After Reset a tour that waits for its page needs the page
    // to report again.
    isReady = false;
    GoToEnd();
}

// The new source is in place before the old one is stopped, so a wait that starts in answer to the
// stop is not ended with the others.
void TourPanel::CancelWaits() { std::exchange(cts, {}).request_stop(); }

void TourPanel::GiveBack() {
    CancelWaits();
    HidePanel();
    AllowExit(true);
    // The rest undoes FreezeView alone. A tour that froze nothing must not close the material
    // panel or drop the selection, and a second call finds the flag cleared.
    if (!std::exchange(isViewFrozen, false)) return;
    AllowPanAndZoom(true);
    PaintController::instance->CloseMaterialPanel();
    if (const auto touch = TouchController::instance) touch->ResetCurrentITouchable(false);
}

// ---- What a step shows ----

void TourPanel::BeginStep(std::string_view logLine) {
    if (!logLine.empty()) Log("{}", logLine);
    // Waits begun before this call are ended by it, so a step calls Begin before its first wait.
    CancelWaits();
    // LeadToSwatch may have taken the exit away.
    AllowExit(true);
    ShowShade();
}

void TourPanel::ShowShade() {
    // Both exchanges clear their field, so calling this again gives nothing back twice.
    if (const auto control = std::exchange(lifted, nullptr)) ScreenController::RemoveCanvasComponent(control);
    if (const auto list = std::exchange(heldList, nullptr)) list->SetEnabled(true);
    spotlit = nullptr;
    for (const Ref<Element> mark : {overlay_specific, circle, point, hand, text_panel}) mark->SetActive(false);
    overlay->SetActive(true);
    panel->SetActive(true);
}

void TourPanel::HidePanel() {
    // Gives back the lifted control and its list. It also shows the panel, so hiding that has to
    // come afterwards.
    ShowShade();
    panel->SetActive(false);
}

void TourPanel::PointAt(Ref<GameObject> control, const Phrase& words, Tap tap) {
    ShowShade();
    ScreenController::AddCanvasComponent(control);
    lifted = control;
    heldList = control->FindInParents<engine::ScrollView>();
    if (heldList) heldList->SetEnabled(false);
    circle->SetActive(true);
    point->SetActive(true);
    // With GoesOn the ring takes the tap itself; with UsesIt the tap passes through to the
    // control.
    point->Find<engine::Image>()->takesTaps = tap == Tap::GoesOn;
    // Comes last because it lays out the marks, which needs lifted to be set.
    ShowWords(words);
}

void TourPanel::StopPointing() {
    // The control and its list are still noted, so the list does not scroll until the next
    // ShowShade.
    for (const Ref<Element> mark : {circle, point, text_panel}) mark->SetActive(false);
}

void TourPanel::Spotlight(std::function<Vector3()> place, const Phrase& words, Gesture gesture) {
    ShowShade();
    spotlit = std::move(place);
    overlay->SetActive(false);
    overlay_specific->SetActive(true);
    hand->SetActive(true);
    // The numbers must match the animator's states: Tap is 0 and Drag is 1.
    hand->Find<engine::Animator>()->SetInteger("state", int(gesture));
    ShowWords(words);
}

void TourPanel::ShowWords(const Phrase& words) {
    // ShowShade has just hidden the callout, so its text is found only if hidden objects are
    // searched too.
    text_panel->FindInChildren<engine::Text>(engine::Hidden::Include)->SetPhrase(words);
    text_panel->SetActive(!words.en.empty());
    // Each new callout starts without the link, so OfferSideWay has to follow PointAt or
    // Spotlight.
    side_way->SetActive(false);
    OnLayout();
}

void TourPanel::OfferSideWay(const Phrase& words, std::function<void()> begin) {
    beginSideWay = std::move(begin);
    side_way->FindChild("Label")->Find<engine::Text>()->SetPhrase(words);
    side_way->SetActive(true);
    OnLayout();
}

void TourPanel::FreezeView() {
    // BeginStep does not undo this; it holds across steps until GiveBack.
    isViewFrozen = true;
    AllowPanAndZoom(false);
}

/// The marks follow what is meant: drawers slide, products move and the screen turns.
void TourPanel::OnLayout() {
    if (lifted) {
        const Rectangle ring = ElementOf(*lifted).OnScreen().Widened(ringWidth);
        Lay(*circle, ring);
        Lay(*point, ring);
        PlaceCallout(ring);
    } else if (spotlit && CamerasController::instance) {
        const auto camera = CamerasController::instance->currentCam->Find<engine::Camera>();
        const Vector3 seen = camera->WorldToScreenPoint(spotlit());
        // The hole keeps its own size whatever the distance; only its place follows the camera.
        const Rectangle hole = Around({seen.x, seen.y}, overlay_specific->Size());
        Lay(*overlay_specific, hole);
        Lay(*hand, hole);
        PlaceCallout(hole);
    }
}

/// Above it, or else below, or else beside it.
void TourPanel::PlaceCallout(const Rectangle& meant) {
    const Vector2 screen = engine::screen.Size(), half = text_panel->Size() * 0.5f;
    const Vector2 reach = half + meant.size * 0.5f + Vector2{calloutGap, calloutGap};
    // The bounds for the callout's middle. At the top the exit's strip takes the place of the gap.
    const Vector2 least = half + Vector2{calloutGap, calloutGap}, most = screen - half - Vector2{calloutGap, exitStrip};

    Vector2 middle = meant.Middle();
    // On a screen of 1080 by 1920, take a callout of 400 by 200 and a control of 100 by 100 around
    // (540, 1700). The reach is (282, 182) and the upper bound 1676. Above would be 1882, too
    // high, so it goes below, to 1518, which leaves 32 between the two.
    if (middle.y + reach.y <= most.y) middle.y += reach.y;
    else if (middle.y - reach.y >= least.y) middle.y -= reach.y;
    else middle.x += middle.x < screen.x / 2 ? reach.x : -reach.x;
    // The lower bound is applied last, so a callout too large for the screen keeps to the left and
    // bottom edges.
    middle = {std::max(least.x, std::min(middle.x, most.x)), std::max(least.y, std::min(middle.y, most.y))};
    text_panel->SetAnchoredPosition(middle - text_panel->In()->OnScreen().Middle());
}

// ---- Ways that several tours go ----

engine::Wait TourPanel::UntilRoomMenu() {
    return WaitUntil([] { return DataManagement::instance->state_app == STATE_APP::room_menu; });
}

Task<> TourPanel::LeadToSwatch(Ref<GameObject> button, Phrase toOpen, std::function<Ref<GameObject>()> swatch,
                               Phrase toChoose, std::function<bool()> isChosen) {
    // Closing the drawer without a choice leads back to its button, as often as it happens.
    do {
        AllowExit(true);
        PointAt(button, toOpen);
        co_await WaitUntil(IsPaintDrawerOpen);

        PaintController& paint = *PaintController::instance;
        if (paint.currentInfo_floor) paint.currentInfo_floor->UnSelect();
        paint.currentIndex_floor = -1;
        // The swatch is asked for only now that the drawer is open, and anew in each round.
        PointAt(swatch(), toChoose);
        // The exit stays away after the choice as well, until LeadOutOfSwatches or the next step
        // brings it back.
        AllowExit(false);
        co_await WaitUntil([&] { return isChosen() || !IsPaintDrawerOpen(); });
    } while (!isChosen());
}

Task<> TourPanel::LeadOutOfSwatches(Ref<GameObject> button, Phrase words) {
    PointAt(button, words);
    co_await WaitUntil([] { return !IsPaintDrawerOpen(); });
    AllowExit(true);
}
