// The worker's node and its orders. StationWorkerRoom.cpp builds their rooms; StationWorkerMail.cpp has the guide and
// the mail by SMTP.
#include "render/station/StationWorker.h"

#include "core/helpers/HelpTool.h"
#include "core/records/AppInformation.h"
#include "delivery/SaveFolder.h"
#include "engine/device/Device.h"
#include "render/Protocol.h"
#include "render/documents/DesignGuide.h"
#include "room/editing/FurnitureGameObject.h"

void StationWorker::OnCreate() {
    settings = RenderSettings::Load();
    path_asset = DesignGuide::UsualInstallation();
}

std::string StationWorker::Stamp() const { return HelpTool::NowAsStored(); }

// ---- Being there ----

void StationWorker::PushNode(Shared<AppInformation> runSettings) {
    appInfo = std::move(runSettings);
    reference = engine::DatabaseRoot();
    postRef = reference.Child(appInfo->applicationType).Child("server").Push();
}

Task<> StationWorker::Register() {
    co_await postRef.Child("status").SetValue(station_status::ready);
    co_await postRef.Child("online").SetValue(Stamp());
    co_await postRef.Child("username").SetValue(engine::device::Name());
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
        if (status.Text() == station_status::ready) Start(postRef.Child("online").SetValue(Stamp()));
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
        return Start(Refuse(fmt::format("The order cannot be read: {}", error.what())));
    }
    if (!IsPlainKey(order.Key()) || !IsPlainKey(jsonTaskRender.jsonRender.user_key))
        return Start(Refuse("The order's key or its user's is no plain name."));
    Log("{} : {}", order.Key(), jsonTaskRender.jsonRender.user_key);
    Start(Render(jsonTaskRender));
}

/// Nothing in such an order is trusted to name a place, so the dispatcher is left to tell its user.
Task<> StationWorker::Refuse(std::string reason) {
    LogError("{} : {}", jsonTaskRender.keyTask, reason);
    co_await AwaitHandOver();
    co_await QueueEntry().Child("status").SetValue(reason);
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

engine::DatabaseReference StationWorker::QueueEntry() const {
    return reference.Child(appInfo->applicationType).Child("task").Child(jsonTaskRender.keyTask);
}

engine::DatabaseReference StationWorker::UserCopy() const {
    const auto user = reference.Child(appInfo->applicationType).Child("user").Child(jsonTaskRender.jsonRender.user_key);
    return user.Child("task").Child(jsonTaskRender.keyTask);
}

Task<> StationWorker::AwaitHandOver() {
    constexpr int mostLooks = 20;
    constexpr double pause = 0.5;  // seconds
    for (int look = 0; look < mostLooks; ++look) {
        try {
            if ((co_await QueueEntry().Child("status").Get()).Text() != order_status::waiting) co_return;
        } catch (const engine::DatabaseError&) {
            co_return;  // the writes that follow wait for the connection
        }
        co_await Seconds(pause);
    }
}

Task<> StationWorker::WriteStatus(std::string status) {
    co_await QueueEntry().Child("status").SetValue(status);
    co_await QueueEntry().Child("finished_at").SetValue(Stamp());
    co_await UserCopy().Child("status").SetValue(status);
}

Task<> StationWorker::Release() {
    co_await postRef.Child("task").Child(jsonTaskRender.keyTask).Remove();
    if (!held.empty()) co_return TakeNext();
    isBusy = false;
    co_await postRef.Child("status").SetValue(station_status::ready);
}
