#pragma once
#include "core/records/Orders.h"

namespace engine {
class Image;
class ScrollView;
class Text;
}  // namespace engine

/// The earlier panel of render orders. FirebaseProgressManagement fills it.
class TaskController : public Component {
public:
    Ref<engine::ScrollView> scrollRect;  ///< its content holds the rows

    MORE_FIELDS(Component, scrollRect)
};

/// One row of that panel.
class TaskInfo : public Component {
public:
    int index = 0;             ///< its place among the rows
    Ref<engine::Image> boxBG;  ///< is on for an order that is done
    Shared<JsonTaskRender> json;
    Ref<engine::Text> taskKey_text, taskStatus_text;

    /// Marks the order as read.
    void ClickTaskBox();

    MORE_FIELDS(Component, boxBG, taskKey_text, taskStatus_text)
    OPERATIONS(Component, ClickTaskBox)
};
