#pragma once
#include "render/station/StationWorker.h"

namespace engine {
class Camera;
class RenderTexture;
struct FormField;
}  // namespace engine

namespace Zimbrel_Zaduv {

/// The render station's worker. For each order it builds the room, photographs it, has the marked copies and the guide
/// made, uploads and mails the results, and writes the order back.
class ServerController : public StationWorker {
public:
    static inline Ref<ServerController> instance;

    std::string screenShotURL, pdfURL;  ///< of the document service; empty: the one of this machine
    Shared<engine::RenderTexture> render_8K, render_FullHD;
    DictionaryOfStringAndVector2 dicResulotion;  ///< pixels, by name

    // Of the present order.
    std::string subject_mail;
    std::string notification_title, notification_body, notification_token;
    List<std::string> renderFilePath;     ///< every result
    List<std::string> watermarkFilePath;  ///< the large pictures
    List<std::string> pdfFilePath;        ///< the guide, where the order has products
    DictionaryOfStringAndJsonAssetManifest dicAssetManifest;
    bool isMailed = false;  ///< the pictures have gone out: to the customer who asked for that, else to the staff

    using StationWorker::SendEmail;

    void OnStart() override;

    MORE_FIELDS(StationWorker, screenShotURL, pdfURL, render_8K, render_FullHD)

private:
    Task<> SetupServer();
    Task<> Render(JsonTaskRender json) override;
    Task<> DeleteResults();
    Task<> RenderIsComplete(bool isError, std::string message);
    std::string TakeOrder(const JsonRender& order);

    // ServerControllerResults.cpp
    void PreparePDF();
    Task<> CaptureScreen();
    void TakeScreenshot(Ref<engine::Camera> camera, const Shared<engine::RenderTexture>& renderTexture,
                        Vector2 resolution, const std::string& file_name) const;
    void Export360View();
    Task<> AddWatermark(std::string projectKey, std::string roomDescription, List<std::string> imagePaths);
    Task<> ToPDF(UserJson user_data, DictionaryOfStringAndJsonProductPrice dicProductEstimatePrice,
                 List<std::string> pdfPaths);
    void AddSQImage();
    DictionaryOfStringAndJsonAssetManifest GetAllFileManifest(const List<std::string>& filePaths) const;
    void SetDicJsonAssetManifest(const DictionaryOfStringAndJsonAssetManifest& dicFileManifests);
    Task<> UploadRenderAssetToS3();
    Task<> SendEmail(List<std::string> attachedFiles, UserJson userJson);
    Task<> SendEmailToCustomer();
    Task<> PostMail(std::vector<engine::FormField> form) const;
    std::string KeyPrefix() const;
};

}  // namespace Zimbrel_Zaduv
