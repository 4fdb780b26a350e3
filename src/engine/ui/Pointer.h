/// How components answer the pointer: they implement one or more of these interfaces.
///
/// A press goes to the topmost element that takes taps, and up its parents until one has a handler; all handlers of
/// that element get it. It becomes a drag after 10 units, under a finger after 20. An element that handles drags itself
/// still gets its tap when released over it; when a list, pager or drawer around it takes the drag, it is released at
/// once and gets no tap.
#pragma once
#include "engine/ui/Element.h"

namespace engine {

struct PointerEvent {
    Vector2 position;       ///< on the screen
    Vector2 delta;          ///< since the last event
    Vector2 pressPosition;  ///< where it went down
    Ref<Element> target;    ///< the topmost element there
};

class IPressHandler {
public:
    virtual ~IPressHandler() = default;
    virtual void OnPointerDown(const PointerEvent&) {}
    virtual void OnPointerUp(const PointerEvent&) {}     ///< after every down, wherever the pointer is by then
    virtual void OnPointerLeave(const PointerEvent&) {}  ///< it slid off the element while it was held
};

class ITapHandler {
public:
    virtual ~ITapHandler() = default;
    virtual void OnTap(const PointerEvent& event) = 0;
};

class IDragHandler {
public:
    virtual ~IDragHandler() = default;
    /// A finger came down on it or on something in it. True: that stopped its movement, and no press follows.
    virtual bool OnTouched() { return false; }
    virtual bool TakesDrag(Vector2 /*way*/) const { return true; }  ///< else those around it are asked
    /// It moves that way, but may have nothing to move now: a finger that has tried means no tap.
    virtual bool IsTried(Vector2 /*way*/) const { return false; }
    virtual void OnDragBegin(const PointerEvent&) {}
    virtual void OnDrag(const PointerEvent& event) = 0;
    virtual void OnDragEnd(const PointerEvent&) {}
};

class IWheelHandler {
public:
    virtual ~IWheelHandler() = default;
    /// Notches to the right, and away from the user. False: those around it are asked.
    virtual bool OnWheel(Vector2 notches) = 0;
};

/// The topmost element that takes taps at a point of the screen, canvases in the world included; none where the room
/// shows.
Element* ElementAt(Vector2 point);
/// All that take taps at a point, the topmost first.
List<Ref<Element>> ElementsAt(Vector2 point);
/// All that take taps anywhere over the screen, the topmost first.
List<Ref<Element>> ElementsOverScreen();

Vector2 MiddleOf(const Element& element);  ///< on the screen
/// Whether that point of the screen lies within the screen and all that clips the element.
bool IsInSight(const Element& element, Vector2 at);
/// Whether a finger on its middle would land on it. A label is reached through the button around it.
bool IsReached(const Element& element);

}  // namespace engine
