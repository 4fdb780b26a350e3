// An order from its intake to its end. ServerControllerResults.cpp makes and delivers the files.
#include "render/station/ServerController.h"

#include "core/helpers/FloorNumber.h"
#include "core/helpers/HelpTool.h"
#include "core/hub/ScreenController.h"
#include "core/state/DataManagement.h"
#include "core/state/SettingApp.h"
#include "core/state/UserManagement.h"
#include "delivery/AwsManagement.h"
#include "delivery/Protocol.h"
#include "engine/device/Device.h"
#include "engine/device/Process.h"
#include "engine/pictures/ClearStage.h"
#include "engine/pictures/RenderTexture.h"
#include "render/OrderBook.h"
#include "render/documents/Requests.h"
#include "room/scene/RoomController.h"
#include "screens/account/NotificationManagement.h"

namespace Zimbrel_Zaduv {

static const engine::Known<ServerController> known;

void ServerController::OnStart() {
    if (screenShotURL.empty()) screenShotURL = documents::Address() + documents::watermarkPath;
    if (pdfURL.empty()) pdfURL = documents::Address() + documents::pdfPath;
    Start(SetupServer());
}

Task<> ServerController::SetupServer() {
    ScreenController::instance->main_camera->SetActive(false);
    dicResulotion = {{"Low", {960, 540}}, {"FullHD", {1920, 1080}}, {"4K", {3840, 2160}}, {"8K", {7680, 4320}}};
    PushNode(SettingApp::instance->appInfo);
    engine::Node about;
    about.Set("isEditor", engine::Node::Of(false));
    about.Set("processId", engine::Node::Of(engine::device::ProcessId()));
    co_await Register(about);
}

/// What has left the catalogue meanwhile keeps the line that the order has brought.
static DictionaryOfStringAndJsonProductPrice PricesOf(const JsonRender& order) {
    const auto& offered = Products().dicProduct;
    List<JsonProductValue> products = order.products;
    std::erase_if(products,
                  [&](const JsonProductValue& product) { return !offered.ContainsKey(product.original_sku); });
    DictionaryOfStringAndJsonProductPrice lines = ScreenController::GetDicJsonProductEstimatePrice(products);
    for (const JsonProductValue& product : order.products)
        if (const auto* line = order.dicProductEstimatePrice.Find(product.original_sku);
            line && !lines.ContainsKey(product.original_sku))
            lines.Add(product.original_sku, *line);
    return lines;
}

Task<> ServerController::Render(JsonTaskRender json) {
    const JsonRender& order = json.jsonRender;
    std::optional<std::string> failure;
    SetDicJsonAssetManifest({});  // whatever the order names is not this station's
    try {
        const std::string description = TakeOrder(order);
        co_await BuildRoom(order);
        const auto prices = PricesOf(order);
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
        co_await order_book::BeginUpload(Environment(), json.keyTask, postRef.Key());
        if (!co_await HasOrder()) throw std::runtime_error("The order was taken back");
        SetDicJsonAssetManifest(dicAssetManifest);
        co_await UploadRenderAssetToS3();
        Log("Upload Success");
        RoomController::instance->SetActiveScene(false);
        engine::ClearStage();
        engine::GiveMemoryBack();
        if (co_await HasOrder()) {
            co_await SendEmail(watermarkFilePath, order.user_data);
            if (!order.info.send_email.empty()) co_await SendEmailToCustomer();
        }
    } catch (const std::exception& error) {
        failure = error.what();
    }
    Start(RenderIsComplete(failure.has_value(), failure.value_or(order_status::done)));
}

/// Where another station has the order by now, the files are that one's.
Task<> ServerController::DeleteResults() try {
    const engine::Snapshot order = co_await order_book::Entry(Environment(), jsonTaskRender.keyTask).Get();
    if (order.Exists() && !order_book::IsWith(order, postRef.Key())) co_return;
    co_await AwsManagement::instance->DeleteRenderAsset(jsonTaskRender.jsonRender.dicRenderAsset,
                                                        appInfo->applicationType);
} catch (const std::exception& error) {
    LogError("The results of an order without an end stay: {}", error.what());
}

Task<> ServerController::RenderIsComplete(bool isError, std::string message) {
    Log(isError ? "Error" : "Success");
    if (isError) Log(message);
    engine::files::RemoveFolder(path_save);  // all of it is uploaded, or of no use

    const bool isHopeless = message == order_status::missingKey && co_await IsCatalogueCurrent();
    if (isError && !isHopeless) {
        co_await DeleteResults();  // while it is this one's: the next station stores the same names
        if (!co_await Fail(message)) co_await Release();
        co_return;
    }
    if (isError) jsonTaskRender.jsonRender.dicRenderAsset = {};
    const bool isTheirs = co_await Finish(isError || !isMailed ? order_status::notMailed : "");
    if (isTheirs && !isError)
        engine::Guarded([&] {
            NotificationManagement::instance->SendNotificationInfo(notification_title, notification_body,
                                                                   notification_token);
        });
    if (!isTheirs && !isError) co_await DeleteResults();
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

    const JsonControlProject& catalogue = Projects();
    const std::string projectKey = engine::Upper(keys.project_key);
    const std::string& project = catalogue.dicJsonProject[projectKey].projectNameEN;
    const std::string& house = catalogue.dicJsonHouse[engine::Upper(keys.house_key)].houseNameEN;
    const std::string room = HelpTool::PrintNameRoom(keys.room_key);
    const int floor = FloorNumber(keys.house_floor_key);
    begun = engine::Now();

    filename_key = "Zimbrel-Perspective";
    subject_mail = fmt::format("Zimbrel Perspective {}-{}-{}-{}", begun.Format("dd-MM-yy"), projectKey, house,
                               begun.Format("HH:mm"));
    notification_title = "Design Completed!";
    notification_body = fmt::format("{} - {} / Floor {}, {}", project, house, floor, room);
    notification_token = order.user_token;
    return fmt::format("{} : {} : {} Floor : {}", project, house, floor, room);
}

}  // namespace Zimbrel_Zaduv
