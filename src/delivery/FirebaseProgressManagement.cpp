#include "delivery/FirebaseProgressManagement.h"

#include "core/hub/ScreenController.h"
#include "core/state/SettingApp.h"
#include "core/state/UserManagement.h"
#include "delivery/AwsManagement.h"
#include "delivery/Protocol.h"
#include "delivery/SaveFolder.h"
#include "engine/scenes/Action.h"

using engine::Snapshot;

namespace Zimbrel_Zaduv {

static const engine::Known<FirebaseProgressManagement> known;

namespace {

void TellNotSent(const std::exception& error) {
    LogError("The render order was not placed: {}", error.what());
    failure("saving.order-not-sent", engine::TroubleOf(error));
}

bool HasEnded(const Snapshot& order) {
    const std::string status = order.Child("status").Text();
    return order_status::IsFinished(status) || order_status::IsGivenUp(status, order.Child("message").Exists());
}

}  // namespace

void FirebaseProgressManagement::Clear() {
    haveArrived = false;
    dicJsonTaskRender = {};
    dicFirebaseAssetManifest = {};
    dicFirebaseDownload = {};
    wanted = {};
    tasksCleared();
}

void FirebaseProgressManagement::SetUser() {
    BeginSignIn();
    if (productController) productController->Setup();
    Listen(UserNode().Child("task"), {
                                         .added = [this](const Snapshot& child) { HandleChildAdded(child); },
                                         .changed = [this](const Snapshot& child) { HandleChildChanged(child); },
                                         .removed = [this](const Snapshot& child) { HandleChildRemoved(child); },
                                         .complete =
                                             [this] {
                                                 haveArrived = true;
                                                 engine::Guarded([this] { RemoveStrayFiles(); });
                                                 tasksArrived();
                                             },
                                     });
}

void FirebaseProgressManagement::HandleChildAdded(const Snapshot& child) {
    Log("{} : {}", child.Key(), child.Child("status").Text());
    Start(TellWhyItStillWaits(child));
    Take(child);
}

void FirebaseProgressManagement::HandleChildChanged(const Snapshot& child) {
    Log("{} : {}", child.Key(), child.Child("status").Text());
    TellWhyItWaits(child);
    if (HasEnded(child)) Take(child);
}

/// What another device has left that marked an order as read while it was being deleted.
static bool IsRemnant(const Snapshot& order) { return order.Children().size() == 1 && order.Child("status").Exists(); }

static Shared<JsonTaskRender> OrderIn(const Snapshot& child) {
    auto order = MakeShared<JsonTaskRender>(JsonTaskRender{.keyTask = child.Key()});
    try {
        order->jsonRender = JsonRender::CreateFromJSON(child.Json());
    } catch (const engine::JsonError& error) {  // its user must still see how it ends, and be able to delete it
        LogError("The order {} cannot be read: {}", child.Key(), error.what());
        order->jsonRender.status = child.Child("status").Text();
    }
    return order;
}

void FirebaseProgressManagement::Take(const Snapshot& child) {
    if (IsRemnant(child)) return Start(UserNode().Child("task").Child(child.Key()).Remove());
    const Shared<JsonTaskRender> order = OrderIn(child);
    if (std::string& status = order->jsonRender.status; order_status::IsFailure(status) && !HasEnded(child))
        status = order_status::waiting;
    const bool isNew = !dicJsonTaskRender.ContainsKey(order->keyTask);
    dicJsonTaskRender.Set(order->keyTask, order);
    if (isNew) CreateTask(order);
    else UpdateTask(order);
}

void FirebaseProgressManagement::CreateTask(Shared<JsonTaskRender> json) {
    UpdateFirebaseManifest(*json);
    taskCreated(json);
}

void FirebaseProgressManagement::UpdateTask(Shared<JsonTaskRender> json) {
    UpdateFirebaseManifest(*json);
    taskUpdated(json);
}

void FirebaseProgressManagement::Forget(const std::string& key) {
    const auto* held = dicJsonTaskRender.Find(key);
    if (!held) return;
    const Shared<JsonTaskRender> order = *held;
    dicJsonTaskRender.Remove(key);
    taskRemoved(order);
}

/// Of orders that another device has deleted.
void FirebaseProgressManagement::RemoveStrayFiles() const {
    const engine::Path folder = SaveFolder::Tasks(*appInfo).PathOf("user/" + user_key + "/task");
    std::error_code isNone;
    const std::vector<engine::Path> orders(std::filesystem::directory_iterator(folder, isNone), {});
    for (const engine::Path& order : orders)
        if (!dicJsonTaskRender.ContainsKey(order.filename().string())) engine::files::RemoveFolder(order);
}

Task<bool> FirebaseProgressManagement::SendTask() { return SendWithinLimit({}); }

Task<bool> FirebaseProgressManagement::ResendTask(Shared<JsonTaskRender> jsonTaskRender) {
    return SendWithinLimit(std::move(jsonTaskRender));
}

Task<bool> FirebaseProgressManagement::SendWithinLimit(Shared<JsonTaskRender> again) {
    wanted = std::move(again);
    if (std::cmp_less(dicJsonTaskRender.Count(), UserManagement::instance->render_limit))
        co_return co_await SendPastLimit();
    limitReached();
    co_return false;
}

Task<bool> FirebaseProgressManagement::SendPastLimit() {
    return wanted ? PlaceAgain(std::exchange(wanted, {})) : SendRoom();
}

Task<bool> FirebaseProgressManagement::SendRoom() {
    const int signIn = SignIn();
    bool isWaiting = false;  // the user is on the screen that waits for this order
    const auto watching =
        engine::screenEvents.Subscribe([&](const std::string& name) { isWaiting = name == "GoRendering"; });
    try {
        std::string order = productController->GetJsonRender();
        ScreenController::instance->CallEvent("GoRendering");
        const std::string key = co_await PlaceOrder(std::move(order));
        if (isWaiting && signIn == SignIn()) taskSent(key);
        co_return true;
    } catch (const std::exception& error) {
        if (signIn != SignIn()) throw;
        if (isWaiting) ScreenController::instance->CallEvent("GoPreview");
        TellNotSent(error);
        co_return false;
    }
}

Task<bool> FirebaseProgressManagement::PlaceAgain(Shared<JsonTaskRender> order) {
    const int signIn = SignIn();
    try {
        JsonRender again = order->jsonRender;
        again.dicRenderAsset = {};  // those files are the old order's
        // Nobody sees here to whom the earlier screens' form has had it mailed.
        again.info = {.data_key = again.info.data_key, .onProp = again.info.onProp};
        co_await PlaceOrder(engine::Write(again));
        co_return true;
    } catch (const std::exception& error) {
        if (signIn != SignIn()) throw;
        TellNotSent(error);
        co_return false;
    }
}

Task<> FirebaseProgressManagement::DeleteTask(Shared<JsonTaskRender> json) {
    const std::string key = json->keyTask;
    if (!dicJsonTaskRender.ContainsKey(key)) co_return;
    Task<> removal = RemovalOf(key)();
    Forget(key);  // a removal that is refused comes back as an added order
    co_await std::move(removal);
    Log("Remove : {}", key);
}

void FirebaseProgressManagement::ReadTask(Shared<JsonTaskRender> json) {
    Log("Read Task : {}", json->keyTask);
    Start(MarkOrderRead(json->keyTask));
}

Task<> FirebaseProgressManagement::DeleteAllTask(const Snapshot& orders) {
    DictionaryOfStringAndJsonTaskRender all;
    for (const Snapshot& order : orders.Children()) all.Set(order.Key(), OrderIn(order));
    return AwsManagement::instance->DeleteAllRenderAsset(all, SettingApp::instance->appInfo->applicationType);
}

void FirebaseProgressManagement::UpdateFirebaseManifest(const JsonTaskRender& json) {
    for (const auto [kind, group] : json.jsonRender.dicRenderAsset)
        for (const auto [key, entry] : group.dicAssetManifest) {
            if (!SaveFolder::Accepts(key)) continue;
            if (dicFirebaseAssetManifest.ContainsKey(key)) Log("Firebase Key Already Add!!");
            dicFirebaseAssetManifest.Set(key, entry);  // an order that was rendered twice has files of other lengths
            if (TaskFileExist(key, entry)) continue;
            if (dicFirebaseDownload.ContainsKey(key)) Log("Firebase Download Key Already Add!!");
            dicFirebaseDownload.Set(key, entry);
        }
}

bool FirebaseProgressManagement::TaskFileExist(const std::string& asset_key, const JsonAssetManifest& manifest) const {
    return SaveFolder::Tasks(*appInfo).Holds(asset_key, manifest);
}

}  // namespace Zimbrel_Zaduv
