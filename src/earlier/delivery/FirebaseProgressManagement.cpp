#include "earlier/delivery/FirebaseProgressManagement.h"

#include "core/helpers/HelpTool.h"
#include "core/helpers/ShownDate.h"
#include "core/hub/PopupManagement.h"
#include "delivery/AwsManagement.h"
#include "delivery/Protocol.h"
#include "earlier/core/DataManagement.h"
#include "earlier/core/ScreenController.h"
#include "earlier/core/SettingApp.h"
#include "earlier/render/TaskInfo.h"
#include "engine/ui/Image.h"
#include "engine/ui/ScrollView.h"
#include "engine/ui/Text.h"
#include "render/dispatcher/LocalDispatcher.h"

#include <numeric>

using engine::ElementOf, engine::Snapshot;

static const engine::Known<::FirebaseProgressManagement> known;

namespace {

constexpr float rowHeight = 100, highestPanel = 300;

engine::Element& RowsOf(const GameObject& panel) { return *panel.Find<TaskController>()->scrollRect->content; }

/// A failure that is not the end of the order is no news: another station tries it.
std::string StatusOf(const Snapshot& order) {
    const std::string status = order.Child("status").Text();
    const bool isTriedAgain = order_status::IsFailure(status) && !order.Child("message").Exists();
    return isTriedAgain ? order_status::waiting : status;
}

engine::Phrase Shown(const std::string& status) {
    if (status == order_status::waiting) return engine::PhraseOf("earlier.order-new");
    if (status == order_status::doing) return engine::PhraseOf("earlier.order-doing");
    if (status == order_status::done) return engine::PhraseOf("earlier.order-done");
    return order_status::IsFailure(status) ? engine::PhraseOf("earlier.order-failed") : engine::Phrase();
}

Shared<JsonTaskRender> OrderIn(const Snapshot& child) {
    const auto order = MakeShared<JsonTaskRender>(child.Key(), JsonRender::CreateFromJSON(child.Json()));
    order->jsonRender.status = StatusOf(child);
    return order;
}

/// A house that has left the catalogue goes by its key.
std::string TitleOf(const JsonRender& order) {
    const AppDataKey& room = order.info.data_key;
    const std::string houseKey = engine::Upper(room.house_key);
    const auto* house = ::DataManagement::instance->Projects().dicJsonHouse.Find(houseKey);
    const engine::DateTime stored = SortingDate(order.distributed_at);
    const engine::DateTime placed = stored == engine::DateTime() ? engine::Now() : stored;  // older orders have none
    return fmt::format("{}-{}-{}-{}", HelpTool::ToDateFormatString(placed, "dd-MM-yy"), engine::Upper(room.project_key),
                       house ? house->houseNameEN : houseKey, HelpTool::ToDateFormatString(placed, "HH:mm"));
}

}  // namespace

void FirebaseProgressManagement::Clear() {
    for (const auto& row : std::exchange(listTask, {})) row->Destroy();
    listReadTask = {};
    Arrange();
}

void FirebaseProgressManagement::SetUser(int userId) {
    BeginSignIn(::SettingApp::instance->appInfo, std::to_string(userId));
    Listen(UserNode().Child("task"), {.added = [this](const Snapshot& child) { HandleChildAdded(child); },
                                      .changed = [this](const Snapshot& child) { HandleChildChanged(child); },
                                      .removed = [this](const Snapshot& child) { HandleChildRemoved(child); }});
}

void FirebaseProgressManagement::HandleChildAdded(const Snapshot& child) {
    Log("{} : {}", child.Key(), child.Child("status").Text());
    Start(TellWhyItStillWaits(child));
    CreateTaskItem(OrderIn(child));
    TakeMessage(child);
}

void FirebaseProgressManagement::TakeMessage(const Snapshot& child) {
    if (const int* index = dicTaskIndex.Find(child.Key()))
        listTask[*index]->Find<TaskInfo>()->message = child.Child("message").Text();
}

/// A row that outlived its order would, when tapped, write a status by itself, and that counts as an order.
void FirebaseProgressManagement::HandleChildRemoved(const Snapshot& child) {
    if (const int* index = dicTaskIndex.Find(child.Key())) RemoveRow(*index);
}

void FirebaseProgressManagement::HandleChildChanged(const Snapshot& child) {
    const std::string status = StatusOf(child);
    const bool isDone = status == order_status::done;
    Log("{} : {}", child.Key(), status);
    TellWhyItWaits(child);
    if (!isDone && !order_status::IsFailure(status)) return;
    if (const int* index = dicTaskIndex.Find(child.Key())) {
        const Ref<TaskInfo> row = listTask[*index]->Find<TaskInfo>();
        row->json->jsonRender = OrderIn(child)->jsonRender;
        listReadTask[*index] = 1;  // also where it was looked at before
        CalculateReadTask();
        row->boxBG->SetEnabled(isDone);
        row->taskStatus_text->SetPhrase(Shown(status));
    } else {
        CreateTaskItem(OrderIn(child));  // it was read before it was done
    }
    TakeMessage(child);
    PopupManagement::instance->ShowTaskPopup(isDone ? Shown(status).InLanguage() : engine::Say("renders.failed"));
}

Task<> FirebaseProgressManagement::SendTask(std::string json) {
    postRef = Environment().Child("task").Child(co_await PlaceOrder(std::move(json)));
    if (LocalDispatcher::instance) LocalDispatcher::instance->Wake();
}

void FirebaseProgressManagement::CreateTaskItem(Shared<JsonTaskRender> json) {
    const JsonRender& order = json->jsonRender;
    // It stays in the user's node: the current render list shows it.
    if (order.status == "Read" || dicTaskIndex.ContainsKey(json->keyTask)) return;
    const Ref<GameObject> row = ::ScreenController::instance->taskBox->Copy(RowsOf(*taskPanel));
    row->SetActive(true);
    const Ref<TaskInfo> info = row->Find<TaskInfo>();
    info->json = json;
    info->boxBG->SetEnabled(order.status == "Done");
    info->taskKey_text->SetText(engine::Literal(TitleOf(order)));
    info->taskStatus_text->SetPhrase(Shown(order.status));
    listTask.push_back(row);
    listReadTask.push_back(1);
    Arrange();
}

void FirebaseProgressManagement::DeleteTaskItem(int index) {
    const Shared<JsonTaskRender> order = listTask[index]->Find<TaskInfo>()->json;
    RemoveRow(index);  // a removal that is refused comes back as an added order
    Start(Confirm(Remove(order)));
}

/// The order is all that names its files, so it goes last.
Task<> FirebaseProgressManagement::Remove(Shared<JsonTaskRender> order) {
    const int signIn = SignIn();
    ++deletions;
    const Finally end{[this] { --deletions; }};
    const auto remove = RemovalOf(order->keyTask);
    try {
        co_await Zimbrel_Zaduv::AwsManagement::instance->DeleteRenderAsset(order->jsonRender.dicRenderAsset,
                                                                           appInfo->applicationType);
    } catch (const std::exception&) {
        if (signIn == SignIn()) CreateTaskItem(order);
        throw;
    }
    co_await remove();
}

void FirebaseProgressManagement::RemoveRow(int index) {
    listTask[index]->Destroy();
    listTask.RemoveAt(index);
    listReadTask.RemoveAt(index);
    Arrange();
}

void FirebaseProgressManagement::ReadTask(int index) {
    const TaskInfo& row = *listTask[index]->Find<TaskInfo>();
    const Shared<JsonTaskRender> order = row.json;
    listReadTask[index] = 0;
    CalculateReadTask();
    if (order_status::IsFailure(order->jsonRender.status))
        PopupManagement::instance->ShowResultPopup(engine::Say("renders.failed"), engine::Say("earlier.order-again"));
    if (order->jsonRender.status != order_status::done)
        return;  // stored as read, it would pass for one without pictures
    Start(MarkOrderRead(order->keyTask));
    if (order->jsonRender.info.send_email.empty())  // one of the current screens
        return PopupManagement::instance->ShowResultPopup(engine::Say("renders.notice"),
                                                          engine::Say("earlier.order-elsewhere"));
    PopupManagement::instance->TellOfMail(
        engine::Say("earlier-room.mailed"),
        row.message.empty() ? engine::Say("earlier-room.mailed-detail") : row.message);
}

void FirebaseProgressManagement::CalculateReadTask() {
    const int unread = std::accumulate(listReadTask.begin(), listReadTask.end(), 0);
    taskStock_text->SetText(std::to_string(unread));
    taskIcon->SetActive(unread != 0);
}

/// Numbers the rows, and lays them and the panel out.
void FirebaseProgressManagement::Arrange() {
    dicTaskIndex = {};
    for (int index = 0; index < std::ssize(listTask); ++index) {
        const Ref<TaskInfo> info = listTask[index]->Find<TaskInfo>();
        info->index = index;
        dicTaskIndex.Add(info->json->keyTask, index);
        ElementOf(*listTask[index]).SetSize(engine::Y, rowHeight);
        ElementOf(*listTask[index]).SetAnchoredPosition({0, -rowHeight * (float(index) + .5f)});
    }
    const float all = rowHeight * float(listTask.size()), shown = std::min(all, highestPanel);
    engine::Element& panel = ElementOf(*taskPanel);
    panel.SetSize(engine::Y, shown);
    panel.SetAnchoredPosition({panel.AnchoredPosition().x, -shown / 2});
    RowsOf(*taskPanel).SetSize(engine::Y, all);
    CalculateReadTask();
}
