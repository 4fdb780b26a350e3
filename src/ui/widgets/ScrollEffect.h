#pragma once
#include "core/Common.h"

namespace engine {
class Scrollbar;
class ScrollView;
}  // namespace engine

/// On a scroll view: its bar's handle is seen only while it scrolls and for a moment after, the bar's track never.
class ScrollEffect : public Component {
public:
    Color handle_color;
    float waitFrameTime = 2;  ///< seconds that the handle stays
    float frameTimer = 0;
    Ref<engine::ScrollView> scrollRect;
    Ref<engine::Scrollbar> scrollBar;
    Ref<GameObject> handle;

    void ShowHandle(float value);
    void HideHandle();

    void OnStart() override;
    void OnUpdate() override;

    MORE_FIELDS(Component, handle_color, waitFrameTime)
};
