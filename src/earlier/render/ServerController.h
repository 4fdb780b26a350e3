#pragma once
#include "render/station/StationWorker.h"

namespace engine {
class Image;
class RawImage;
class Text;
}  // namespace engine

/// The earlier worker. It shows an order's four pictures on its screen, one after the other and under the project's
/// mark, captures that screen, and mails the captures with the guide. It uploads nothing.
///
/// It is started by hand and names no process, so no dispatcher ends it. After a failure it takes no further orders.
class ServerController : public StationWorker {
public:
    Ref<engine::RawImage> raw1, raw2, raw3, raw4;  ///< by render camera
    Ref<engine::Image> watermark_project;
    Ref<engine::Text> text_detail;  ///< house, floor and room

    void OnStart() override { Start(SetupServer()); }

    MORE_FIELDS(StationWorker, raw1, raw2, raw3, raw4, watermark_project, text_detail)

private:
    Task<> SetupServer();
    Task<> Render(JsonTaskRender json) override;
    engine::Culture DateCulture() const override;

    void TakeOrder(JsonRender& order);
    Task<> ShowWatermark(std::string project_key);
    Task<> TakePictures();
    void SetExportImage();
    Task<> CaptureScreen();
};
