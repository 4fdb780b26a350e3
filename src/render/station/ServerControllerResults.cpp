// The files of an order: how they are made, listed and delivered.
#include "core/helpers/HelpTool.h"
#include "core/records/AppInformation.h"
#include "delivery/AwsManagement.h"
#include "engine/base/Markup.h"
#include "engine/net/Http.h"
#include "engine/net/Mail.h"
#include "engine/pictures/Camera.h"
#include "engine/pictures/RenderTexture.h"
#include "render/documents/Requests.h"
#include "render/station/ServerController.h"
#include "room/scene/CamerasController.h"
#include "room/scene/VRComponentInfo.h"

namespace Zimbrel_Zaduv {

using engine::Form, engine::FormField, engine::Replace;

// ---- Pictures ----

/// Tells the operator where an order's time goes: the loop's own clock stands still meanwhile.
static auto LogDrawingTime() {
    using Clock = std::chrono::steady_clock;
    return Finally{[start = Clock::now()] {
        Log("Seconds of drawing and encoding : {:.3f}", std::chrono::duration<double>(Clock::now() - start).count());
    }};
}

Task<> ServerController::CaptureScreen() {
    captureFinished = false;
    path_exportImg = {};
    CamerasController& cameras = *CamerasController::instance;
    for (const std::string& key : cameras.dicRenderCamera.Keys())
        cameras.SetRenderTexture(key);  // the last order has taken them, and with them the pictures' shape
    // Who has chosen among the pictures has counted the cameras.
    const bool isChosen = !jsonTaskRender.jsonRender.info.camera_toggle.empty();
    for (const std::string& key : isChosen ? cameras.dicRenderCamera.Keys() : cameras.PictureKeys()) {
        const Ref<engine::Camera> camera = (*cameras.dicRenderCamera.Find(key))->Find<engine::Camera>();
        const std::string stem = fmt::format("{}/{}-{}", path_save, FileStem(), path_exportImg.size() + 1);
        const std::string large = stem + "-HQ.jpg", small = stem + "-LQ.jpg";
        path_exportImg.push_back(stem + "-SQ.jpg");  // the marked copy, for a mail to the customer

        TakeScreenshot(camera, render_8K, dicResulotion["8K"], large);
        co_await Seconds(settings.pictures.pause);
        renderFilePath.push_back(large);
        watermarkFilePath.push_back(large);

        TakeScreenshot(camera, render_FullHD, dicResulotion["FullHD"], small);
        co_await Seconds(settings.pictures.pause);
        renderFilePath.push_back(small);
    }
    // Not after each picture: the renderer frees them only later, and would hold four of each.
    for (const auto& texture : {render_8K, render_FullHD}) texture->Release();
    captureFinished = true;
}

void ServerController::TakeScreenshot(Ref<engine::Camera> camera, const Shared<engine::RenderTexture>& renderTexture,
                                      Vector2 resolution, const std::string& file_name) const {
    const PictureSettings& pictures = settings.pictures;
    renderTexture->width = pictures.Scaled(int(resolution.x));
    renderTexture->height = pictures.Scaled(int(resolution.y));
    const auto timing = LogDrawingTime();
    CamerasController::TakeScreenshot(camera, renderTexture,
                                      {float(renderTexture->width), float(renderTexture->height)}, file_name,
                                      pictures.Effort());
}

void ServerController::Export360View() {
    const std::string path = path_save + "/" + Replace(FileStem(), "Zimbrel-Perspective", "Zimbrel-360") + ".jpeg";
    const PictureSettings& pictures = settings.pictures;
    const auto timing = LogDrawingTime();
    if (!VRComponentInfo::instance->Export360View(path, pictures.Scaled(VRComponentInfo::panoramaWidth),
                                                  pictures.Effort()))
        throw std::runtime_error("The 360 picture could not be taken");
    renderFilePath.push_back(path);
}

// ---- The document service ----

void ServerController::PreparePDF() {
    pdfFilePath.push_back(path_save + "/" + Replace(FileStem(), "Zimbrel-Perspective", "Zimbrel-PDF") + ".pdf");
    renderFilePath.push_back(pdfFilePath.back());
}

Task<> ServerController::AddWatermark(std::string projectKey, std::string roomDescription,
                                      List<std::string> imagePaths) {
    if (imagePaths.empty()) throw std::runtime_error("The room has no render camera");
    const WatermarkInfoJson request{engine::Upper(projectKey), roomDescription, imagePaths,
                                    appInfo->applicationType != "Beta"};
    Log("Add Watermark!!");
    Log(request.projectName);
    Log(roomDescription);
    Log("Ex. Path : {}", imagePaths[0]);
    return documents::Post(screenShotURL, engine::Write(request, Form::Plain));
}

/// The user's record without even the names of its password fields.
static std::string BodyOf(const PdfInfoJson& request) {
    const std::string json = engine::Write(request, Form::Plain);
    return Replace(json, R"("password":"","password_confirmation":"",)", "");
}

Task<> ServerController::ToPDF(UserJson user_data, DictionaryOfStringAndJsonProductPrice dicProductEstimatePrice,
                               List<std::string> pdfPaths) {
    Log("To PDF!!");
    return documents::Post(pdfURL, BodyOf({user_data.WithoutPassword(), dicProductEstimatePrice, pdfPaths[0]}),
                           {{documents::roomHeader, engine::Write(jsonTaskRender.jsonRender.info.data_key)},
                            {documents::begunHeader, HelpTool::ToDateFormatString(begun)}});
}

void ServerController::AddSQImage() {
    for (engine::Path path : watermarkFilePath)
        renderFilePath.push_back(path.replace_filename(HelpTool::ConvertHQToAssetKeySQ(path.filename().string())));
}

// ---- Delivery ----

/// Outlasts a restart of the services, as the uploads do. A server that only keeps silent is not asked again: the order
/// waits meanwhile.
Task<> ServerController::PostMail(std::vector<FormField> form) const {
    constexpr double longestPause = 32, longestSilence = engine::silence::ofMailServer;  // seconds
    for (double pause = 1;; pause *= 2) {
        const double start = engine::GameTime();
        try {
            const engine::HttpReply reply =
                co_await engine::http::Send({.method = "POST",
                                             .url = settings.mail.Url(),
                                             .headers = {{"Authorization", settings.mail.Token()}},
                                             .form = form,
                                             .longestSilence = longestSilence});
            Log("Success send email{}", reply.Text());
            co_return;
        } catch (const engine::Failure& error) {
            // Silence ends a little before or after its limit, by this clock.
            const bool wasSilent = engine::GameTime() > start + longestSilence * 0.9;
            const bool mayPass = engine::MayPass(error.trouble) && !wasSilent;
            if (!mayPass || pause > longestPause) throw;
            Log("The mail is tried again : {}", error.what());
        }
        co_await Seconds(pause);
    }
}

/// The earlier screens order by e-mail, and have no other way to the pictures.
Task<> ServerController::SendEmailToCustomer() {
    isMailed = false;
    path_pdf = pdfFilePath.empty() ? "" : pdfFilePath.front();
    try {
        const engine::Mail mail = CustomerMail(jsonTaskRender, subject_mail);
        std::vector<FormField> form;
        for (const auto& file : mail.attachments) form.push_back(FormField::OfFile("photos", file, "file"));
        for (const auto& [field, people] : {std::pair("to", &mail.to), {"cc", &mail.cc}, {"bcc", &mail.bcc}})
            for (const std::string& address : *people) form.push_back({field, address});
        form.push_back({"subject", mail.subject});
        form.push_back({"types", "html"});
        form.push_back({"message", fmt::format("<p>{}</p><p>{}</p>", notification_title,
                                               engine::EscapeMarkup(notification_body))});
        co_await PostMail(std::move(form));
        isMailed = true;
    } catch (const std::exception& error) {
        LogError("The pictures were not mailed: {}", error.what());
    }
}

std::string ServerController::KeyPrefix() const {
    return fmt::format("user/{}/task/{}", jsonTaskRender.jsonRender.user_key, jsonTaskRender.keyTask);
}

static std::string_view GroupOf(const engine::Path& file) { return JsonRenderAsset::GroupOf(file.filename().string()); }

DictionaryOfStringAndJsonAssetManifest ServerController::GetAllFileManifest(const List<std::string>& filePaths) const {
    DictionaryOfStringAndJsonAssetManifest manifest;
    for (const engine::Path path : filePaths) {
        Log(path.string());
        if (!engine::files::Exists(path)) throw std::runtime_error(path.filename().string() + " was not made");
        const std::string key = KeyPrefix() + "/" + path.filename().string();
        manifest.Add(key, {.assetName = key,
                           .assetByteLength = engine::files::Length(path),
                           .s3Bucket_name = AwsManagement::BucketFor(path.filename().string())});
    }
    return manifest;
}

void ServerController::SetDicJsonAssetManifest(const DictionaryOfStringAndJsonAssetManifest& dicFileManifests) {
    DictionaryOfStringAndJsonRenderAsset& groups = jsonTaskRender.jsonRender.dicRenderAsset = {};
    for (const std::string_view group : JsonRenderAsset::groups) groups.Add(std::string(group));
    for (const auto [key, entry] : dicFileManifests) groups[GroupOf(key)].dicAssetManifest.Add(key, entry);
}

Task<> ServerController::UploadRenderAssetToS3() {
    Log("Upload Folder : {}", path_save);
    Log("Save Path : {}/{}", appInfo->applicationType, KeyPrefix());
    return AwsManagement::instance->UploadRenderAsset(dicAssetManifest, path_save, appInfo->applicationType,
                                                      KeyPrefix());
}

Task<> ServerController::SendEmail(List<std::string> attachedFiles, UserJson userJson) {
    const MailSettings& mail = settings.mail;
    isMailed = false;
    std::vector<FormField> form;
    for (const std::string& file : attachedFiles) form.push_back(FormField::OfFile("photos", file, "file"));
    form.push_back({"to", mail.to});
    if (!appInfo->isBeta)
        for (const std::string& address : mail.cc) form.push_back({"cc", address});
    form.push_back({"subject", subject_mail});
    form.push_back({"types", "text"});
    form.push_back(
        {"message", fmt::format("<p>UserID : {}</p><p>Email : {}</p><p>Name : {}</p>", userJson.userId,
                                engine::EscapeMarkup(userJson.email), engine::EscapeMarkup(userJson.FullName()))});
    try {
        co_await PostMail(std::move(form));
        isMailed = true;
    } catch (const std::exception& error) {  // the customer has the pictures all the same
        LogError("TryCatch Exception : The mail to the staff has not gone. {}", error.what());
    }
}

}  // namespace Zimbrel_Zaduv
