#pragma once
#include "engine/ui/Element.h"

namespace engine {

class Camera;

/// Elements are drawn and tapped only below a canvas. The outermost one lies over the screen, or stands in the world;
/// one inside of another matters only where it overrides the order.
class Canvas : public Widget {
public:
    int SortingOrder() const { return order; }  ///< higher ones lie on top; among equals, later ones in the tree
    void SetSortingOrder(int value);
    void SetOverridesSorting(bool value);
    /// It stands in the scene like any object, its layout units scaled by its own scale. Cameras that see its layer
    /// draw it, and taps reach it through the one on the screen.
    bool IsInWorld() const { return isInWorld; }
    void SetInWorld(bool value);

    /// The topmost camera on the screen that sees it, where it stands in the world; else none.
    const Camera* SeenThrough() const;

    /// Drawn by its own order, and not as a part of the canvas around it.
    bool IsLayer() const;
    /// Those that are shown, the lowest first.
    static std::vector<Canvas*> Layers();

    void OnEnable() override;
    void OnDisable() override;
    void OnSet() override { On().Changed(); }
    MORE_FIELDS(Widget, order, overridesSorting, isInWorld)

private:
    int order = 0;
    bool overridesSorting = false;
    bool isInWorld = false;
};

/// Fades its element with all below, and may let taps pass through them.
class CanvasGroup : public Widget {
public:
    bool blocksTaps = true;      ///< false: taps go through to what lies behind
    bool isInteractable = true;  ///< false: they end here, and no control answers

    float Alpha() const { return alpha; }
    void SetAlpha(float value);

    void OnSet() override { Element::LooksChanged(); }
    MORE_FIELDS(Widget, alpha, blocksTaps, isInteractable)

private:
    float alpha = 1;
};

}  // namespace engine
