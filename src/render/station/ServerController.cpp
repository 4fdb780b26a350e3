// An order from its intake to its end. ServerControllerResults.cpp makes and delivers the files.
#include "render/station/ServerController.h"

#include "core/helpers/FloorNumber.h"
#include "core/helpers/HelpTool.h"
#include "core/hub/ScreenController.h"
#include "core/state/DataManagement.h"
#include "core/state/SettingApp.h"
#include "core/state/UserManagement.h"
#include "delivery/AwsManagement.h"
#include "engine/device/Device.h"
#include "engine/device/Process.h"
#include "engine/pictures/ClearStage.h"
#include "engine/pictures/RenderTexture.h"
#include "render/Protocol.h"
#include "render/documents/Requests.h"
#include "room/scene/RoomController.h"
#include "screens/account/NotificationManagement.h"

namespace Zimbrel_Zaduv {

static const engine::Known<ServerController> known;

namespace {

constexpr std::string_view missingKey = "The given key was not present in the dictionary.";

}  // namespace

void ServerController::OnStart() {
    if (screenShotURL.empty()) screenShotURL = documents::Address() + documents::watermarkPath;
    if (pdfURL.empty()) pdfURL = documents::Address() + documents::pdfPath;
    Start(SetupServer());
}

Task<> ServerController::SetupServer() {
    ScreenController::instance->main_camera->SetActive(false);
    dicResulotion = {{"Low", {960, 540}}, {"FullHD", {1920, 1080}}, {"4K", {3840, 2160}}, {"8K", {7680, 4320}}};
    PushNode(SettingApp::instance->appInfo);
    co_await postRef.Child("isEditor").SetValue(false);
    co_await postRef.Child("processId").SetValue(engine::device::ProcessId());
    co_await Register();
}

Task<> ServerController::Render(JsonTaskRender json) {
    const JsonRender& order = json.jsonRender;
    std::optional<std::string> failure;
    try {
        const std::string description = TakeOrder(order);
        // Before the room: a product that the catalogue lacks shall not cost minutes of drawing first.
        const auto prices = ScreenController::GetDicJsonProductEstimatePrice(order.products);
        co_await BuildRoom(order);
        ScreenController::instance->main_camera->SetActive(false);

        PrepareFolder();
        renderFilePath = watermarkFilePath = pdfFilePath = {};
        if (!prices.IsEmpty()) PreparePDF();
        engine::ClearStage();  // of whatever was drawn while the room was built
        co_await CaptureScreen();
        Log("Done Capture Screen");
        Export360View();
        Log("Done Capture 360 Screen");

        std::vector<Task<>> calls;
        calls.push_back(AddWatermark(order.info.data_key.project_key, description, watermarkFilePath));
        if (!prices.IsEmpty()) calls.push_back(ToPDF(order.user_data, prices, pdfFilePath));
        co_await engine::All(std::move(calls));

        AddSQImage();
        dicAssetManifest = GetAllFileManifest(renderFilePath);
        co_await UploadRenderAssetToS3();
        Log("Upload Success");
        RoomController::instance->SetActiveScene(false);
        engine::ClearStage();
        engine::GiveMemoryBack();
        co_await SendEmail(watermarkFilePath, order.user_data);
        SetDicJsonAssetManifest(dicAssetManifest);
    } catch (const std::exception& error) {
        failure = error.what();
    }
    Start(RenderIsComplete(failure.has_value(), failure.value_or(order_status::done)));
}

/// Its user has taken it back, or has deleted the account.
static Task<bool> IsWithdrawn(engine::DatabaseReference entry) try {
    co_return !(co_await entry.Child("user_key").Get()).Exists();
} catch (const engine::DatabaseError&) {
    co_return false;
}

Task<> ServerController::DeleteResults() try {
    co_await AwsManagement::instance->DeleteRenderAsset(jsonTaskRender.jsonRender.dicRenderAsset,
                                                        appInfo->applicationType);
} catch (const std::exception& error) {
    LogError("The results of a withdrawn order stay: {}", error.what());
}

Task<> ServerController::RenderIsComplete(bool isError, std::string message) {
    co_await AwaitHandOver();
    if (co_await IsWithdrawn(QueueEntry())) {
        // Only after a success are these the station's own list: an order may name any files.
        if (!isError) co_await DeleteResults();
        co_return co_await Release();
    }
    Log(isError ? "Error" : "Success");
    if (isError) Log(message);

    if (isError && message == missingKey) {  // another attempt would end the same way
        co_await QueueEntry().Child("message").SetValue(order_status::notMailed);
        co_await UserCopy().Child("message").SetValue(order_status::notMailed);
        co_await WriteStatus(order_status::done);
    } else {
        JsonRender& order = jsonTaskRender.jsonRender;
        order.status = message;
        order.finished_at = Stamp();
        order.user_data = order.user_data.WithoutPassword();
        if (isError) order.dicRenderAsset = {};
        engine::Node record = engine::Node::Parse(engine::Write(order));
        if (!isError && !isMailed) record.Set("message", engine::Node::Of(order_status::notMailed));
        co_await QueueEntry().Set(record);
        co_await UserCopy().Set(record);
        if (isError) co_return;  // the dispatcher ends this worker, and gives the order to a fresh one
        engine::Guarded([&] {
            NotificationManagement::instance->SendNotificationInfo(notification_title, notification_body,
                                                                   notification_token);
        });
    }
    co_await Release();
}

/// Makes the order's room the selected one and words the texts. Gives the room's description.
std::string ServerController::TakeOrder(const JsonRender& order) {
    const AppDataKey& keys = order.info.data_key;
    ScreenController::instance->ScreenOverlayActive(true);
    ScreenController::instance->catalog_mode = keys.house_mode_key;
    DataManagement::instance->appDataKey = keys;
    UserManagement::instance->userKey = order.user_key;
    SettingApp::instance->isOnProp = order.info.onProp;

    const JsonControlProject& catalogue = DataManagement::instance->patch->jsonZimbrel.jsonControlProject;
    const std::string projectKey = engine::Upper(keys.project_key);
    const std::string& project = catalogue.dicJsonProject[projectKey].projectNameEN;
    const std::string& house = catalogue.dicJsonHouse[engine::Upper(keys.house_key)].houseNameEN;
    const std::string room = HelpTool::PrintNameRoom(keys.room_key);
    const int floor = FloorNumber(keys.house_floor_key);
    const engine::DateTime now = engine::Now();

    filename_key = "Zimbrel-Perspective";
    subject_mail =
        fmt::format("Zimbrel Perspective {}-{}-{}-{}", now.Format("dd-MM-yy"), projectKey, house, now.Format("HH:mm"));
    notification_title = "Design Completed!";
    notification_body = fmt::format("{} - {} / Floor {}, {}", project, house, floor, room);
    notification_token = order.user_token;
    return fmt::format("{} : {} : {} Floor : {}", project, house, floor, room);
}

}  // namespace Zimbrel_Zaduv
