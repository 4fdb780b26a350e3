/// What the result screen and the detail drawer both show of a finished order.
#pragma once
#include "core/records/Orders.h"
#include "delivery/ILoadable.h"

namespace engine {
class Image;
class ScrollView;
class Text;
}  // namespace engine

/// One picture, on a `render-picture`. It shows the small form and saves the large one.
class RenderPicture : public Component, public ILoadable {
public:
    Ref<engine::Image> image;
    Ref<GameObject> load_image, load_animation, success_image, error_image;  ///< the looks of its save button
    std::string image_key, imageHQ_key;
    std::string album_name = "Zimbrel", image_name;

    void Show(const std::string& key, const std::string& name);
    void DownloadRenderImage();
    void SelectPreview();

    void Loading() override { ShowLook(load_animation); }
    void Done(bool isSuccess, const std::string& path) override;
    void Cancle() override { ShowLook(load_image); }

    MORE_FIELDS(Component, image, load_image, load_animation, success_image, error_image)
    OPERATIONS(Component, DownloadRenderImage, SelectPreview, Cancle)

private:
    void ShowLook(Ref<GameObject> look);
};
class RenderingImageInfo : public RenderPicture {};
class RenderTaskImageInfo : public RenderPicture {};

/// The link to its panorama, and all its pictures.
class RenderPictures : public Component {
public:
    Ref<GameObject> link_panel;  ///< gone for an order without a panorama
    Ref<engine::Text> link360_text;
    Ref<GameObject> picture_content, picture_info;  ///< where the cells go, and what they are copied from
    Ref<engine::ScrollView> render_scroll;

    void CopyLink360();
    void OpenLink360();

    MORE_FIELDS(Component, link_panel, link360_text, picture_content, picture_info, render_scroll)
    OPERATIONS(Component, CopyLink360, OpenLink360)

protected:
    /// In the place of the last order's.
    void ShowPictures(const JsonRender& order);

private:
    std::string link;
};
