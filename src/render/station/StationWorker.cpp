// The worker's node and its orders. StationWorkerRoom.cpp builds their rooms; StationWorkerMail.cpp has the guide and
// the mail by SMTP.
#include "render/station/StationWorker.h"

#include "core/helpers/HelpTool.h"
#include "core/records/AppInformation.h"
#include "delivery/Protocol.h"
#include "delivery/SaveFolder.h"
#include "engine/device/Device.h"
#include "render/OrderBook.h"
#include "render/documents/DesignGuide.h"
#include "room/editing/furniture/FurnitureGameObject.h"

void StationWorker::OnCreate() {
    settings = RenderSettings::Load();
    path_asset = DesignGuide::UsualInstallation();
}

engine::DatabaseReference StationWorker::Environment() const { return reference.Child(appInfo->applicationType); }

// ---- Being there ----

void StationWorker::PushNode(Shared<AppInformation> runSettings) {
    appInfo = std::move(runSettings);
    reference = engine::DatabaseRoot();
    postRef = reference.Child(appInfo->applicationType).Child("server").Push();
}

Task<> StationWorker::Register(engine::Node about) {
    about.Set("username", engine::Node::Of(engine::device::Name()));
    about.Set("online", engine::Node::Of(HelpTool::NowAsStored()));
    co_await postRef.Set(about);  // whole: without its name it would be taken for the rest of a dead one
    co_await postRef.Child("status").SetValue(station_status::ready);
    server_name = postRef.Key();
    intake = postRef.Child("task").OnChildAdded([this](const engine::Snapshot& child) { HandleChildAdded(child); });
}

void StationWorker::OnLateUpdate() {
    frameTimer += engine::DeltaTime();
    if (frameTimer <= waitFrameTime) return;
    frameTimer = 0;
    if (!server_name.empty()) Start(Heartbeat());
}

Task<> StationWorker::Heartbeat() {
    try {
        const engine::Snapshot status = co_await postRef.Child("status").Get();
        if (status.Text() == station_status::ready) Start(postRef.Child("online").SetValue(HelpTool::NowAsStored()));
    } catch (const engine::DatabaseError&) {
        Log("Task Fault");
    }
}

// ---- Taking orders ----

void StationWorker::HandleChildAdded(const engine::Snapshot& child) {
    Log("Server HandleAdd");
    held.push_back(child);
    if (!isBusy) TakeNext();
}

void StationWorker::TakeNext() {
    const engine::Snapshot order = held.front();
    held.RemoveAt(0);
    isBusy = true;
    jsonTaskRender = {.keyTask = order.Key()};
    try {
        jsonTaskRender.jsonRender = JsonRender::CreateFromJSON(order.Json());
    } catch (const engine::JsonError& error) {
        return Start(Fail(fmt::format("The order cannot be read: {}", error.what())));
    }
    if (!IsPlainKey(order.Key()) || !IsPlainKey(jsonTaskRender.jsonRender.user_key))
        return Start(Fail("The order's key or its user's is no plain name."));
    Log("{} : {}", order.Key(), jsonTaskRender.jsonRender.user_key);
    Start(Render(jsonTaskRender));
}

void StationWorker::ToggleProp(bool value) {
    for (const auto& product : engine::world.FindAll<FurnitureGameObject>()) {
        if (value) product->ShowProp();
        else product->HideProp();
    }
}

void StationWorker::PrepareFolder() {
    path_save = SaveFolder::Tasks(*appInfo).PathOf(jsonTaskRender.jsonRender.user_key + "/" + jsonTaskRender.keyTask);
    engine::files::MakeFolder(path_save);
}

std::string StationWorker::FileStem() const { return AsFileName(filename_key); }

// ---- Ending them ----

Task<bool> StationWorker::HasOrder() const {
    return order_book::IsStillWith(Environment(), jsonTaskRender.keyTask, postRef.Key());
}

Task<bool> StationWorker::Finish(std::string message) const {
    return order_book::Finish(Environment(), jsonTaskRender, postRef.Key(), std::move(message));
}

Task<bool> StationWorker::Fail(std::string reason) {
    const std::string order = jsonTaskRender.keyTask;
    const bool isTheirs = co_await order_book::Fail(Environment(), order, postRef.Key(), reason, false);
    if (isTheirs) LogError("{} : {}", order, reason);
    co_return isTheirs;
}

Task<> StationWorker::Release() {
    const bool isFree = held.empty();
    const engine::NodePath place{"task", jsonTaskRender.keyTask};
    const bool isKnown = co_await postRef.Change([=](engine::Node node) {
        node.Set(place, {});
        if (isFree) node.Set("status", engine::Node::Of(station_status::ready));
        return node;
    });
    if (!isKnown) co_return;  // it was taken for lost: the dispatcher ends it
    isBusy = false;
    if (!held.empty()) TakeNext();
}
