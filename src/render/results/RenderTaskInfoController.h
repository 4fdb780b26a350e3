#pragma once
#include "render/results/RenderPictures.h"

namespace engine {
class Drawer;
}

/// The drawer with all of one finished order.
class RenderTaskInfoController : public RenderPictures {
public:
    static inline Ref<RenderTaskInfoController> instance;

    Ref<engine::Drawer> uiDrawer;
    Ref<engine::Text> titleProject_text, titleHouse_text, dateTime_text;
    std::string currentTask_key;  ///< of the order that it holds: that one opens as it was left

    void OpenRenderTaskInfo(const JsonTaskRender& json);
    void CloseRenderTaskInfo();

    void OnCreate() override;
    MORE_FIELDS(RenderPictures, uiDrawer, titleProject_text, titleHouse_text, dateTime_text)
    OPERATIONS(RenderPictures, CloseRenderTaskInfo)
};
