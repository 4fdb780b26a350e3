/// Small helpers by which an element follows the sizes around it.
#pragma once
#include "core/Common.h"
#include "engine/ui/Element.h"

/// Scales its element evenly to its parent, at the start and whenever the screen changes.
class ResizeController : public engine::Widget {
public:
    enum class FitMode { Smallest, Largest };
    friend constexpr std::string_view WordsFor(FitMode) { return "smallest, largest"; }

    FitMode m_FitMode = FitMode::Smallest;
    bool autoResize = true;

    void CalculateAndApplyScaling();

    void OnStart() override;
    void OnUpdate() override;
    MORE_FIELDS(engine::Widget, m_FitMode, autoResize)
    OPERATIONS(engine::Widget, CalculateAndApplyScaling)

private:
    Vector2 resolution;
};

/// Each sets one edge's distance from its anchor, inwards.
struct RectTransformExtensions {
    static void SetLeft(engine::Element& rt, float left) { rt.SetOffsetMin({left, rt.OffsetMin().y}); }
    static void SetRight(engine::Element& rt, float right) { rt.SetOffsetMax({-right, rt.OffsetMax().y}); }
    static void SetTop(engine::Element& rt, float top) { rt.SetOffsetMax({rt.OffsetMax().x, -top}); }
    static void SetBottom(engine::Element& rt, float bottom) { rt.SetOffsetMin({rt.OffsetMin().x, bottom}); }
};
