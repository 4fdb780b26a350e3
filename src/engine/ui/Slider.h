#pragma once
#include "engine/ui/Button.h"

namespace engine {

/// A value between two ends, set along the parent of its handle. Reports every change, by code too.
class Slider : public Control, public IPressHandler, public IDragHandler {
public:
    Ref<Element> fill, handle;  ///< the first reaches up to the value, the second stands at it
    float minValue = 0, maxValue = 1;
    bool wholeNumbers = false;
    bool isVertical = false;
    Action changed;  ///< gets the value
    Event<float> valueChanged;

    float Value() const { return value; }
    void SetValue(float wanted);

    void OnPointerDown(const PointerEvent& event) override { OnDrag(event); }
    void OnDrag(const PointerEvent& event) override;
    void OnLayout() override { Show(); }
    MORE_FIELDS(Control, value, minValue, maxValue, wholeNumbers, isVertical, fill, handle, changed)
    OPERATIONS(Control, SetValue)

private:
    void Show() const;
    float value = 0;
};

/// Tells and sets how far a scroll view has moved: 0 at the left or the bottom, 1 at the right or the top.
class Scrollbar : public Control, public IDragHandler {
public:
    Ref<Element> handle;  ///< slides in its parent
    bool isVertical = true;
    Action changed;  ///< gets the value
    Event<float> valueChanged;

    float Value() const { return value; }
    void SetValue(float wanted);
    float HandleSize() const { return handleSize; }  ///< as a part of the bar; at 1 the handle is hidden
    void SetHandleSize(float part);

    void OnDrag(const PointerEvent& event) override;
    void OnCreate() override { Show(); }
    MORE_FIELDS(Control, value, handleSize, isVertical, handle, changed)

private:
    void Show() const;
    float value = 0, handleSize = .2f;
};

}  // namespace engine
