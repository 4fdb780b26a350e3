#pragma once
#include "engine/ui/Element.h"

namespace engine {

class Image;
class Text;

/// Shows how far something has come, from 0 to 1. Each of its parts may be missing.
class Progress : public Widget {
public:
    Ref<Element> bar;   ///< reaches that far across its parent
    Ref<Image> filled;  ///< is filled that far
    Ref<Text> percent;
    Event<float> valueChanged;

    float Value() const { return value; }
    void SetValue(float wanted);

    void OnCreate() override { Show(); }
    MORE_FIELDS(Widget, value, bar, filled, percent)
    OPERATIONS(Widget, SetValue)

private:
    void Show() const;
    float value = 0;
};

}  // namespace engine
