#include "engine/ui/PointerRouter.h"

#include "engine/input/Screen.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/Drawer.h"
#include "engine/ui/InputField.h"
#include "engine/ui/KeyFocus.h"
#include "engine/ui/ScrollView.h"

namespace engine {

PointerRouter pointerRouter;

namespace {

bool IsInteractable(const Element* element) {
    for (; element; element = element->In())
        if (const CanvasGroup* group = element->OwnCanvasGroup(); group && !group->isInteractable) return false;
    return true;
}

/// Those that are switched on. They are held by reference because a handler may remove another.
template <class Handler> List<Ref<Handler>> HandlersOn(const Element& element) {
    List<Ref<Handler>> handlers;
    for (const auto& component : element.Components())
        if (auto* handler = dynamic_cast<Handler*>(&*component); handler && component->IsActive())
            handlers.emplace_back(handler);
    return handlers;
}

template <class Handler> bool Answers(const Ref<Handler>& handler) {
    const auto* control = dynamic_cast<const Control*>(handler.Get());
    return handler && (!control || (control->IsInteractable() && IsInteractable(&control->On())));
}

/// An error ends only the handler that it came from.
template <class Handler>
void Call(const Ref<Handler>& handler, void (Handler::*callback)(const PointerEvent&), const PointerEvent& event) {
    if (handler) Guarded([&] { ((*handler).*callback)(event); });
}

template <class Handler>
void CallAll(const Ref<Element>& element, void (Handler::*callback)(const PointerEvent&), const PointerEvent& event) {
    if (!element) return;
    for (const Ref<Handler>& handler : HandlersOn<Handler>(*element))
        if (Answers(handler)) Call(handler, callback, event);
}

/// The first handler on the element or on its parents that says yes.
template <class Handler> Ref<Handler> Ask(const Element* from, auto says) {
    for (; from; from = from->In())
        for (const Ref<Handler>& handler : HandlersOn<Handler>(*from))
            if (Answers(handler) && says(*handler)) return handler;
    return nullptr;
}

Element* TakerOfPress(Element* from) {
    while (from && HandlersOn<IPressHandler>(*from).empty() && HandlersOn<ITapHandler>(*from).empty())
        from = from->In();
    return from;
}

/// The first control of its kind that is shown and uncovered, and that is wanted.
template <class Kind> Ref<Kind> FirstInReach(auto isWanted) {
    for (const Ref<Kind>& control : world.FindAll<Kind>(Hidden::Include))
        if (std::invoke(isWanted, *control) && control->IsActive() && Answers(control) && IsReached(control->On()))
            return control;
    return nullptr;
}

void TapDefaultButton() {
    if (const Ref<Button> button = FirstInReach<Button>(&Button::isDefault)) Guarded([&] { button->Click(); });
}

bool FillsScreen(const Element& element) {
    const Rectangle box = element.OnScreen();
    return box.Contains({1, 1}) && box.Contains(screen.Size() - Vector2{1, 1});
}

/// The drawer whose container or shade it is.
Ref<Drawer> DrawerOf(const Element& part) {
    const Ref<Drawer> drawer = part.FindInParents<Drawer>();
    return drawer && (drawer->container.Get() == &part || drawer->shade.Get() == &part) ? drawer : nullptr;
}

/// Closes the topmost thing that the user may close, and looks no deeper than the first that fills the screen. False
/// where there was none.
bool Escape() {
    for (const Ref<Element>& element : ElementsOverScreen()) {
        if (const Ref<Drawer> drawer = DrawerOf(*element); drawer && drawer->isDismissable) {
            if (!drawer->IsClosing()) drawer->Dismiss();
            return true;
        }
        const bool isBackdrop = FillsScreen(*element);
        const Ref<Button> button = element->Find<Button>();
        if (button && button->IsActive() && Answers(button) &&
            (isBackdrop || (button->isCancel && IsReached(*element)))) {
            button->Click();
            return true;
        }
        if (isBackdrop) return false;
    }
    return false;
}

}  // namespace

void PointerRouter::OnPointerDown(Vector2 at) {
    LetGo();
    keyFocus::Drop();
    event = {at, {}, at, ElementAt(at)};
    isDrag = hasLeft = false;
    pressed = TakerOfPress(event.target.Get());
    isStray = IsStrayClick();
    if (isStray) {
        pressed = nullptr;
        return;
    }
    if (Ask<IDragHandler>(event.target.Get(), [](IDragHandler& handler) { return handler.OnTouched(); }))
        pressed = nullptr;
    if (const Ref<InputField> field = InputField::InUse(); field && &field->On() != pressed.Get()) field->Leave();
    CallAll(pressed, &IPressHandler::OnPointerDown, event);
}

bool PointerRouter::IsStrayClick() const {
    constexpr double longestGap = .4;  // seconds from the release to the next press
    if (!mindsDoubleClicks || !lastTap) return false;
    if (lastTap->taker == pressed && (pressed || lastTap->isOnRoom)) return false;
    if (lastTap->isOnRoom && !ElementAt(lastTap->at)) return false;  // it only missed what this one meets
    const Vector2 way = event.position - lastTap->at;
    // A finger is less exact. But where nothing has come, it may mean what lies beside.
    const bool hasChanged = TakerOfPress(ElementAt(lastTap->at)) != lastTap->taker.Get();
    const float farthest = input.IsPointerFinger() && hasChanged ? 64 : 32;  // units
    return GameTime() - lastTap->time < longestGap && std::hypot(way.x, way.y) < farthest;
}

void PointerRouter::OnPointerMove(Vector2 at) {
    event.delta = at - std::exchange(event.position, at);
    const Vector2 way = at - event.pressPosition;
    if (!isDrag && std::hypot(way.x, way.y) > input.Slack()) BeginDrag();
    Call(dragged, &IDragHandler::OnDrag, event);
    if (pressed && !hasLeft && !IsOverPressed()) {
        hasLeft = true;
        CallAll(pressed, &IPressHandler::OnPointerLeave, event);
    }
}

void PointerRouter::BeginDrag() {
    isDrag = true;
    const Vector2 way = event.position - event.pressPosition;
    dragged =
        Ask<IDragHandler>(event.target.Get(), [&](const IDragHandler& handler) { return handler.TakesDrag(way); });
    if (!dragged) {
        const auto isTried = [&](const IDragHandler& handler) { return handler.IsTried(way); };
        if (input.IsPointerFinger() && Ask<IDragHandler>(event.target.Get(), isTried)) Release();
        return;
    }
    if (&dragged.As<Component>()->Owner() != pressed.Get()) Release();
    Call(dragged, &IDragHandler::OnDragBegin, event);
}

void PointerRouter::Release() { CallAll(std::exchange(pressed, nullptr), &IPressHandler::OnPointerUp, event); }

void PointerRouter::LetGo() {
    Release();
    Call(std::exchange(dragged, nullptr), &IDragHandler::OnDragEnd, event);
}

bool PointerRouter::IsOverPressed() const {
    return pressed && TakerOfPress(ElementAt(event.position)) == pressed.Get();
}

void PointerRouter::OnPointerUp(Vector2 at) {
    event.position = at;
    event.delta = {};
    const Ref<Element> tapped = IsOverPressed() ? pressed : nullptr;
    const bool isOnRoom = !event.target && !isDrag && !isStray;
    if (tapped || isOnRoom) lastTap = Tap{tapped, isOnRoom, at, GameTime()};
    Release();
    CallAll(tapped, &ITapHandler::OnTap, event);
    Call(std::exchange(dragged, nullptr), &IDragHandler::OnDragEnd, event);
}

/// As a tap on what lies behind an open menu or drawer, which ends where the screen does.
void PointerRouter::OnPressBeside() {
    for (const Ref<Element>& element : ElementsOverScreen()) {
        if (!FillsScreen(*element)) continue;
        if (const Ref<Drawer> drawer = element->FindInParents<Drawer>(); drawer && drawer->shade == element) {
            if (drawer->isDismissable && drawer->IsOpened()) drawer->Dismiss();
        } else if (const Ref<Button> button = element->Find<Button>();
                   button && button->IsActive() && Answers(button)) {
            button->Click();
        }
        return;
    }
}

bool PointerRouter::HasControlAt(Vector2 at) {
    for (const Element* element = ElementAt(at); element; element = element->In()) {
        const Ref<ScrollView> list = element->Find<ScrollView>();
        if (element->Find<Control>() || (list && list->takesWheel)) return true;
    }
    return false;
}

bool PointerRouter::OnWheel(Vector2 at, Vector2 notches) {
    return bool(Ask<IWheelHandler>(ElementAt(at), [&](IWheelHandler& handler) { return handler.OnWheel(notches); }));
}

bool PointerRouter::OnKey(Key key, bool isRepeat) {
    const Ref<InputField> field = InputField::InUse();
    bool isTaken = bool(field);
    if (key == Key::Tab) keyFocus::Move(input.IsKeyHeld(Key::Shift) ? -1 : 1);
    else if (field) field->Press(key);
    else if (key == Key::Enter && !isRepeat && !keyFocus::TapMarked()) TapDefaultButton();
    else if (key == Key::Escape && !isRepeat) Guarded([&] { isTaken = Escape(); });
    return isTaken;
}

/// Where the letters aren't Latin ones, a shortcut comes as text, too.
void PointerRouter::OnText(const std::string& typed) {
    const bool isShortcut = input.IsKeyHeld(Key::Control) && !input.IsKeyHeld(Key::AltGr);
    if (InputField::IsLate(typed) || isShortcut) return;
    if (const Ref<InputField> field = InputField::InUse()) field->Type(typed);
}

void PointerRouter::OnComposition(const std::string& piece) {
    if (const Ref<InputField> field = InputField::InUse()) field->Compose(piece);
}

}  // namespace engine
