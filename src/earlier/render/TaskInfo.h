#pragma once
#include "core/records/Orders.h"

namespace engine {
class Drawer;
class Image;
class ScrollView;
class Text;
}  // namespace engine

/// The earlier panel of render orders. FirebaseProgressManagement fills it.
class TaskController : public Component {
public:
    Ref<engine::ScrollView> scrollRect;  ///< its content holds the rows
    Ref<engine::Drawer> deleteQuestion;

    void AskToDelete(const std::string& task_key);
    void DeleteTask();

    MORE_FIELDS(Component, scrollRect, deleteQuestion)
    OPERATIONS(Component, DeleteTask)

private:
    std::string asked;  ///< the order in question
};

/// One row of that panel.
class TaskInfo : public Component {
public:
    int index = 0;             ///< its place among the rows
    Ref<engine::Image> boxBG;  ///< is on for an order that is done
    Shared<JsonTaskRender> json;
    std::string message;  ///< why its pictures were not mailed; empty where they were
    Ref<engine::Text> taskKey_text, taskStatus_text;

    /// Marks the order as read.
    void ClickTaskBox();
    void ClickDelete();

    MORE_FIELDS(Component, boxBG, taskKey_text, taskStatus_text)
    OPERATIONS(Component, ClickTaskBox, ClickDelete)
};
