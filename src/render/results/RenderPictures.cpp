#include "render/results/RenderPictures.h"

#include "core/helpers/HelpTool.h"
#include "core/state/DataManagement.h"
#include "delivery/AssetManagement.h"
#include "engine/pictures/Texture.h"
#include "engine/ui/Image.h"
#include "engine/ui/RichText.h"
#include "engine/ui/ScrollView.h"
#include "engine/ui/Text.h"
#include "render/results/RenderResult.h"
#include "ui/services/WebViewManagement.h"
#include "ui/services/ZoomManagement.h"

static const engine::Known<RenderPicture> known;
static const engine::Known<RenderingImageInfo> knownOnPage;
static const engine::Known<RenderTaskImageInfo> knownInDrawer;
static const engine::Known<RenderPictures> knownAll;

void RenderPicture::Show(const std::string& key, const std::string& name) {
    Log("Render Image Key : {} is Load Content", key);
    image_key = key;
    imageHQ_key = HelpTool::ConvertLQToAssetKeyHQ(key);
    Owner().name = image_name = name;
    Zimbrel_Zaduv::DataManagement::instance->SetTaskImage(image, key);
}

void RenderPicture::DownloadRenderImage() {
    Zimbrel_Zaduv::AssetManagement::instance->DownloadTaskImageToDevice(render_result::PathOf(imageHQ_key), album_name,
                                                                        image_name, this);
}

void RenderPicture::SelectPreview() {
    if (image->IsEnabled()) ZoomManagement::instance->OpenZoom(image->GetSprite());
}

void RenderPicture::Done(bool isSuccess, const std::string& path) {
    Log("Media save result: {} {}", engine::TrueFalse(isSuccess), path);
    ShowLook(isSuccess ? success_image : error_image);
}

void RenderPicture::ShowLook(Ref<GameObject> look) {
    for (const auto& each : {load_image, load_animation, success_image, error_image}) each->SetActive(each == look);
}

void RenderPictures::ShowPictures(const JsonRender& order) {
    link = render_result::Link360(order);
    link360_text->SetText(engine::Literal(link));
    link_panel->SetActive(!link.empty());

    HelpTool::ClearContent(picture_content);
    int number = 0;
    for (const std::string& key : render_result::KeysOf(order, "LQ")) {
        const Ref<GameObject> cell = picture_info->Copy(*picture_content);
        cell->SetActive(true);
        cell->Find<RenderPicture>()->Show(key, render_result::PictureName(order, ++number));
    }
    render_scroll->ScrollToStart();
}

void RenderPictures::CopyLink360() { HelpTool::CopyToClipboard(link); }

void RenderPictures::OpenLink360() {
    Log(link);
    WebViewManagement::instance->EnterWebView(link);
}
