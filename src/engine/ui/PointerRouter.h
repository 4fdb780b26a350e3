#pragma once
#include "engine/input/Input.h"
#include "engine/ui/Pointer.h"

namespace engine {

/// Takes the pointer, the wheel and the keys to the components that handle them, by the rules of Pointer.h.
class PointerRouter final : public InputReceiver {
public:
    /// Where a tap brings something else under the pointer, that does not get the second click of a double click.
    /// For a person's hand only: a test's is as quick, and means each tap.
    bool mindsDoubleClicks = false;
    /// The next press is no second click, however soon it comes.
    void ForgetTap() { lastTap.reset(); }
    /// What took the last tap stands for something else by now, which gets no second click of it either.
    void ForgetTaker() {
        if (lastTap) lastTap->taker = nullptr;
    }
    /// What comes now was waited for since the last tap, and gets no impatient second one either.
    void RenewTap() {
        if (lastTap) lastTap->time = GameTime();
    }
    /// The last press was such a second click, which means nothing to the room either.
    bool IsPressStray() const { return isStray; }

    void OnPointerDown(Vector2 at) override;
    void OnPointerMove(Vector2 at) override;
    void OnPointerUp(Vector2 at) override;
    void OnPressBeside() override;
    bool HasControlAt(Vector2 at) override;
    bool OnWheel(Vector2 at, Vector2 notches) override;
    bool OnKey(Key key, bool isRepeat) override;
    void OnText(const std::string& typed) override;
    void OnComposition(const std::string& piece) override;

private:
    void BeginDrag();
    void Release();
    void LetGo();
    bool IsOverPressed() const;
    bool IsStrayClick() const;

    struct Tap {
        Ref<Element> taker;  ///< a popup's is gone by the next press
        bool isOnRoom;
        Vector2 at;
        double time;
    };
    std::optional<Tap> lastTap;
    PointerEvent event;
    Ref<Element> pressed;
    Ref<IDragHandler> dragged;
    bool isDrag = false, hasLeft = false, isStray = false;
};

extern PointerRouter pointerRouter;

}  // namespace engine
