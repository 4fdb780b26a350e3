#include "screens/account/renders/MyRenderController.h"

#include "core/helpers/ShownDate.h"
#include "core/hub/Attend.h"
#include "core/hub/Busy.h"
#include "core/hub/PopupManagement.h"
#include "core/hub/ScreenController.h"
#include "core/state/SettingApp.h"
#include "core/state/UserManagement.h"
#include "delivery/AwsManagement.h"
#include "delivery/FirebaseProgressManagement.h"
#include "delivery/Protocol.h"
#include "designs/ProductListController.h"
#include "engine/ui/Text.h"
#include "render/results/RenderOptionController.h"
#include "render/results/RenderResult.h"
#include "screens/account/renders/MyRenderInfo.h"
#include "ui/widgets/Adapter.h"

using Zimbrel_Zaduv::FirebaseProgressManagement, Zimbrel_Zaduv::MyRenderController, Zimbrel_Zaduv::MyRenderInfo;

class MyRenderListAdapter : public ListAdapter<Shared<JsonTaskRender>, MyRenderInfo> {
public:
    void CreateMyRender() { Refill(); }

private:
    List<Shared<JsonTaskRender>> FetchItems() override { return MyRenderController::instance->listRenderJsonSorting; }
    void BindCell(MyRenderInfo& cell, Shared<JsonTaskRender>& order, int) override {
        Log("Render Task Key : {} is Load Content", order->keyTask);
        if (const auto* stored = FirebaseProgressManagement::instance->dicJsonTaskRender.Find(order->keyTask))
            order = *stored;
        cell.Show(order);
    }
};

namespace Zimbrel_Zaduv {

static const engine::Known<MyRenderController> known;
static const engine::Known<MyRenderTaskInfo> knownBadge;
static const engine::Known<MyRenderListAdapter> knownList;

static FirebaseProgressManagement& Orders() { return *FirebaseProgressManagement::instance; }

void MyRenderController::OnCreate() {
    Orders().taskCreated.Add(this, [this](const auto&) { CreateTaskPanel(); });
    Orders().taskUpdated.Add(this, [this](const auto&) { CalculateTask(); });
    Orders().taskRemoved.Add(this, [this](const auto& json) { RemoveFromRender(json->keyTask); });
    Orders().tasksArrived.Add(this, [this] { CalculateTask(); });
    Orders().limitReached.Add(this, [this] { OpenRenderSaveOption(); });
    Orders().tasksCleared.Add(this, [this] {
        myRenderListAdapter->SetItems({});
        state.Forget();
        CalculateTask();
    });
    CalculateTask();
}

// ---- Following the store ----

void MyRenderController::CreateTaskPanel() {
    CalculateTask();
    state.isUpdated = true;
    UpdateMyRenderIfVisible();
}

void MyRenderController::RemoveFromRender(const std::string& keyTask) {
    MyRenderListAdapter& list = *myRenderListAdapter;
    for (int row = list.Count() - 1; row >= 0; --row) {
        if (list.Data[row]->keyTask != keyTask) continue;
        Log("Remove {} from render, index : {} of {}", keyTask, row, list.Count());
        list.RemoveItemsAtIndex(row);
    }
    CalculateTask();
}

void MyRenderController::CalculateTask() {
    SortingRenderTask();
    doneTask_count = int(std::ranges::count_if(
        listRenderJsonSorting, [](const auto& json) { return json->jsonRender.status == order_status::done; }));
    myRenderListAdapter->isAwaited = !Orders().haveArrived;
    null_panel->SetActive(Orders().haveArrived && listRenderJsonSorting.empty());
    render_panel->SetActive(!null_panel->IsActive());
    for (const auto& badge : {homeMenu_task, myRender_task}) {
        badge->Owner().SetActive(doneTask_count > 0);
        badge->task_text->SetText(std::to_string(doneTask_count));
    }
}

void MyRenderController::SortingRenderTask() {
    listRenderJsonSorting = Orders().dicJsonTaskRender.Values();
    std::ranges::sort(listRenderJsonSorting, {}, &JsonTaskRender::keyTask);  // as they were placed
    std::ranges::stable_sort(listRenderJsonSorting, std::greater(), [](const Shared<JsonTaskRender>& json) {
        const JsonRender& order = json->jsonRender;
        const bool hasEnded = order_status::IsFinished(order.status) && !order.finished_at.empty();
        return SortingDate(hasEnded ? order.finished_at : order.distributed_at);
    });
}

// ---- The list ----

void MyRenderController::OpenPanel() {
    MyAccountButton::OpenPanel();
    UpdateMyRender();
}

void MyRenderController::UpdateMyRender() {
    if (state.BeginBuild()) myRenderListAdapter->CreateMyRender();
}

void MyRenderController::UpdateMyRenderIfVisible() {
    if (content_panel->IsActive()) UpdateMyRender();
}

void MyRenderController::ViewWishlist(Shared<JsonTaskRender> json) {
    const JsonRender& order = json->jsonRender;
    DictionaryOfStringAndJsonProductPrice lines;
    try {
        lines = ScreenController::GetDicJsonProductEstimatePrice(order.products);
    } catch (const std::exception&) {  // a product has left the catalogue since
        lines = order.dicProductEstimatePrice;
    }
    ProductListController::instance->OpenList(render_result::BrandOf(order), render_result::PlaceOf(order),
                                              std::move(lines), 0, json, true);
}

// ---- Deleting ----

Task<> MyRenderController::DeleteRender(Shared<JsonTaskRender> json) {
    const ChangeTexts texts{"renders.deleted", "renders.not-deleted", "renders.deleting"};
    if (deleting.Contains(json->keyTask)) co_return SayLate(texts.late);
    co_await AttendChange(texts, RemoveRender(json));
    if (listRenderJsonSorting.empty() && content_panel->IsActive()) ClickBackButton();
}

/// The order is all that names its files, so it goes last.
Task<> MyRenderController::RemoveRender(Shared<JsonTaskRender> json) {
    Log("Delete : {}", json->keyTask);
    deleting.push_back(json->keyTask);
    const Finally end{[=, this] { deleting.Remove(json->keyTask); }};
    const auto remove = Orders().RemovalOf(json->keyTask);
    const std::stop_token signIn = UserManagement::signIn.get_token();
    co_await AwsManagement::instance->DeleteRenderAsset(json->jsonRender.dicRenderAsset,
                                                        SettingApp::instance->appInfo->applicationType);
    if (signIn.stop_requested()) co_return co_await remove();
    co_await Orders().DeleteTask(json);
    for (const std::string_view kind : JsonRenderAsset::groups)
        for (const std::string& key : render_result::KeysOf(json->jsonRender, kind))
            engine::files::Remove(render_result::PathOf(key));
    Log("Remove Success");
}

/// The oldest order, or the one that is to be made again. None where there is room, or will be once what the user is
/// deleting has gone.
std::string MyRenderController::OneTooMany() const {
    List<std::string> keys = Orders().dicJsonTaskRender.Keys();
    std::erase_if(keys, [this](const std::string& key) { return deleting.Contains(key); });
    if (keys.Count() < UserManagement::instance->render_limit) return "";
    // By key, which grows with time: the dates come from other machines' clocks.
    return keys.Contains(Orders().KeyOfWanted()) ? Orders().KeyOfWanted() : std::ranges::min(keys);
}

void MyRenderController::OpenRenderSaveOption() {
    leaving = OneTooMany();
    if (leaving.empty()) return Start(ContinueRender());
    renderOptionController->OptionOf(leaving == Orders().KeyOfWanted() ? "replace" : "save")->OpenPanel();
}

Task<> MyRenderController::ContinueRender() {
    const std::string named = OneTooMany().empty() ? "" : leaving;  // another may have gone since the question came
    {
        const Busy busy;
        if (!co_await Orders().SendPastLimit()) co_return;
    }
    ProductListController::instance->CloseList();  // from where an order was to be made again
    if (const auto* order = Orders().dicJsonTaskRender.Find(named)) co_await DeleteRender(*order);
}

}  // namespace Zimbrel_Zaduv
