#include "render/documents/WatermarkWWW.h"

#include "engine/device/Device.h"
#include "engine/input/Input.h"
#include "engine/net/Http.h"
#include "engine/ui/UserInterface.h"
#include "render/documents/Requests.h"

static const engine::Known<WatermarkWWW> known;

void WatermarkWWW::OnCreate() {
    if (screenShotURL.empty()) screenShotURL = documents::Address() + documents::watermarkPath;
}

void WatermarkWWW::OnUpdate() {
    if (engine::input.KeyWentDown(engine::Key('S'))) Start(SendPicture());
}

Task<> WatermarkWWW::SendPicture() {
    Log("ScreenShot");
    const WatermarkInfoJson request{"AB1", "adsfasdf", {engine::device::DataFolder() / imagePath}};
    try {
        co_await documents::Post(screenShotURL, engine::Write(request, engine::Form::Plain));
    } catch (const engine::HttpError& error) {
        Log(error.what());
    }
}

Task<> WatermarkWWW::UploadScreen() {
    co_await EndOfFrame();
    if (!engine::UserInterface::Current()) throw std::runtime_error("there is no screen to take");
    const Bytes picture = engine::UserInterface::Current()->Capture().ToPng();
    const std::vector<engine::FormField> form{
        {"frameCount", std::to_string(engine::FrameCount())},
        {"file", std::string(engine::AsText(picture)), "screenShot.png", "image/png"}};
    try {
        co_await engine::http::PostForm(screenShotURL, form);
        Log("Finished Uploading Screenshot");
    } catch (const engine::HttpError& error) {
        Log(error.what());
    }
}
