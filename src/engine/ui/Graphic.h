#pragma once
#include "engine/ui/Element.h"

namespace engine {

class Painter;

/// A component that draws its element. Switched off it is neither drawn nor tapped, and keeps its place in the layout.
class Graphic : public Widget {
public:
    bool takesTaps = true;  ///< else a tap goes through to what lies behind

    Color GetColor() const { return color; }
    void SetColor(Color value) { SetLook(color, value); }

    virtual void Draw(Painter& painter, const Rectangle& at) const = 0;
    /// The room it needs: the width (X), or the height at the given width (Y).
    virtual float Content(Axis, float /*width*/) const { return 0; }

    void OnEnable() override { Element::LooksChanged(); }
    void OnDisable() override { Element::LooksChanged(); }
    void OnSet() override { On().Changed(); }
    MORE_FIELDS(Widget, takesTaps, color)

protected:
    template <class T> void SetLook(T& field, const std::type_identity_t<T>& value) {
        if (Differs(field, value)) Element::LooksChanged();
    }
    template <class T> void SetMeasure(T& field, const std::type_identity_t<T>& value) {
        if (Differs(field, value)) On().Changed();
    }

private:
    Color color{1, 1, 1, 1};
};

}  // namespace engine
