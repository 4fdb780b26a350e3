#pragma once
#include "core/records/Orders.h"
#include "screens/account/MyAccountController.h"
#include "ui/widgets/BuildState.h"

class MyRenderListAdapter;
class RenderOptionController;

namespace Zimbrel_Zaduv {

/// A badge that counts the unread orders.
class MyRenderTaskInfo : public Component {
public:
    Ref<engine::Text> task_text;
    MORE_FIELDS(Component, task_text)
};

/// The page with the user's render orders, the newest first. All that it shows is read from the orders' store, whose
/// events tell it when to look again.
class MyRenderController : public MyAccountButton {
public:
    static inline Ref<MyRenderController> instance;

    Ref<MyRenderTaskInfo> homeMenu_task, myRender_task;
    Ref<GameObject> null_panel, render_panel;
    Ref<RenderOptionController> renderOptionController;
    Ref<MyRenderListAdapter> myRenderListAdapter;

    int doneTask_count = 0;
    List<Shared<JsonTaskRender>> listRenderJsonSorting;
    List<std::string> deleting;  ///< the orders that will be gone as soon as the storage has answered

    void OpenPanel() override;
    void OnTabOpened() override { UpdateMyRenderIfVisible(); }
    void UpdateMyRender();
    void UpdateMyRenderIfVisible();

    /// Its files first, then the order. The user is told how that ends, also after this has.
    Task<> DeleteRender(Shared<JsonTaskRender> json);
    /// Asks whether the oldest order may make room for a new one, or the one that is made again.
    void OpenRenderSaveOption();
    /// Places the new order, then deletes that one.
    Task<> ContinueRender();
    /// Opens the order's products, with its guide and the way to order it again.
    static void ViewWishlist(Shared<JsonTaskRender> json);

    void OnCreate() override;
    MORE_FIELDS(MyAccountButton, homeMenu_task, myRender_task, null_panel, render_panel, renderOptionController,
                myRenderListAdapter)

private:
    void CreateTaskPanel();
    void RemoveFromRender(const std::string& keyTask);
    void CalculateTask();
    void SortingRenderTask();
    Task<> RemoveRender(Shared<JsonTaskRender> json);
    std::string OneTooMany() const;

    std::string leaving;  ///< the order that the question names
    BuildState state;
};

}  // namespace Zimbrel_Zaduv
