#include "earlier/render/ServerController.h"

#include "core/helpers/FloorNumber.h"
#include "core/helpers/HelpTool.h"
#include "core/state/SettingApp.h"
#include "earlier/core/DataManagement.h"
#include "earlier/core/ScreenController.h"
#include "earlier/core/SettingApp.h"
#include "earlier/core/UserManagement.h"
#include "engine/pictures/RenderTexture.h"
#include "engine/ui/Image.h"
#include "engine/ui/RichText.h"
#include "engine/ui/Text.h"
#include "engine/ui/UserInterface.h"
#include "room/scene/CamerasController.h"
#include "room/scene/RoomController.h"
#include "room/scene/RoomPacks.h"

static const engine::Known<::ServerController> known;

static ::ScreenController& Hub() { return *::ScreenController::instance; }

engine::Culture ServerController::DateCulture() const { return engine::MachineCulture(); }

Task<> ServerController::SetupServer() {
    PushNode(::SettingApp::instance->appInfo);
    return Register({});
}

Task<> ServerController::Render(JsonTaskRender json) {
    std::optional<std::string> failure;
    try {
        TakeOrder(json.jsonRender);
        co_await ShowWatermark(json.jsonRender.info.data_key.project_key);
        co_await BuildRoom(json.jsonRender);
        co_await TakePictures();
        PrepareFolder();
        path_pdf.clear();
        CreatePDF(json);
        co_await CaptureScreen();
        Log("Done Capture Screen");
        RoomController::instance->SetActiveScene(false);
        if (co_await HasOrder()) SendEmail(json);
        else co_await Release();
    } catch (const std::exception& error) {
        failure = error.what();
    }
    Hub().ShowBusy(false);
    if (!failure) co_return;
    if (!co_await Fail(*failure)) co_await Release();
}

/// Makes the order's room the selected one and words the texts.
void ServerController::TakeOrder(JsonRender& order) {
    AppDataKey& keys = order.info.data_key;
    const JsonControlProject& catalogue = ::DataManagement::instance->Projects();
    const JsonRoom& room = catalogue.dicJsonRoom[JsonControlProject::RoomKey(keys.house_key, keys.room_key)];
    keys.houseLink_key = engine::Lower(room.houseLink[keys.houseSetting_index]);
    // The current screens have no order form.
    if (order.info.camera_toggle.empty()) {
        order.info.camera_toggle.assign(4, true);
        order.info.send_email = order.user_data.email;
    }

    Hub().ShowBusy(true);
    Hub().house_mode = keys.house_mode_key;
    ::DataManagement::instance->appDataKey = keys;
    ::UserManagement::instance->userKey = order.user_key;
    Zimbrel_Zaduv::SettingApp::instance->SetOnProp(order.info.onProp);

    const std::string& house = catalogue.dicJsonHouse[engine::Upper(keys.house_key)].houseNameEN;
    begun = engine::Now();
    filename_key = fmt::format("Zimbrel Perspective {}-{}-{}-{}", begun.Format("dd-MM-yy", DateCulture()),
                               engine::Upper(keys.project_key), house, begun.Format("HH:mm", DateCulture()));
    text_detail->SetText(engine::Literal(fmt::format("{} : {} Floor : {}", house, FloorNumber(keys.house_floor_key),
                                                     HelpTool::PrintNameRoom(keys.room_key))));
}

/// Awaited, or a picture could go out under the mark of the order before.
Task<> ServerController::ShowWatermark(std::string project_key) {
    const std::string key = fmt::format("project/{0}/watermark/{0}", project_key);
    watermark_project->SetSprite({});
    if (IsPackListed(key)) watermark_project->SetSprite(co_await LoadFirstOfPack<engine::Sprite>(key));
}

Task<> ServerController::TakePictures() {
    constexpr double longestExport = 300;  // seconds
    RoomController::instance->OffTranparentFloor();
    SetExportImage();
    Hub().OnlyExportCamera();
    const double patienceEnds = engine::RealTime() + longestExport;
    co_await Until([=] { return Hub().exportFinised || engine::RealTime() > patienceEnds; });
    if (!Hub().exportFinised) throw std::runtime_error("The cameras have not taken their pictures");
}

void ServerController::SetExportImage() {
    const CamerasController& cameras = *CamerasController::instance;
    raw1->SetTexture(cameras.rT1);
    raw2->SetTexture(cameras.rT2);
    raw3->SetTexture(cameras.rT3);
    raw4->SetTexture(cameras.rT4);
}

Task<> ServerController::CaptureScreen() {
    captureFinished = false;
    path_exportImg.clear();
    engine::UserInterface* const window = engine::UserInterface::Current();
    if (!window) throw std::runtime_error("There is no screen to capture");
    for (const Ref<engine::RawImage> raw : List<Ref<engine::RawImage>>{raw1, raw2, raw3, raw4}) {
        raw->SetEnabled(true);
        const Finally end{[raw] {
            if (raw) raw->SetEnabled(false);
        }};
        path_exportImg.push_back(fmt::format("{}/{}({}).jpg", path_save, FileStem(), path_exportImg.size() + 1));
        window->SavePicture(path_exportImg.back());
        co_await Seconds(settings.pictures.pause);
    }
    captureFinished = true;
}
