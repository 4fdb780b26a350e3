#pragma once
#include "core/records/Designs.h"
#include "core/state/AppPanelController.h"
#include "engine/ui/Phrase.h"

namespace engine {
class RawImage;
class RenderTexture;
class Text;
}  // namespace engine

class DynamicSnapController;

/// The room as its four render cameras see it, with what its products cost, before a render is ordered.
class PreviewController : public Component, public IPanelController {
public:
    static inline Ref<PreviewController> instance;
    static inline engine::Event<const engine::Phrase&> titled;  ///< the page of the order has the same title

    Ref<engine::Text> title_text, price_text;
    Ref<DynamicSnapController> dynamicSnapController;
    Ref<GameObject> previewImage_prefab;  ///< a page of the gallery; without one, that of the ScreenController
    Ref<engine::RawImage> imgTL, imgTR, imgBL, imgBR;  ///< all four at once, small

    Dictionary<std::string, Shared<engine::RenderTexture>> dicPreview;  ///< by camera, "p1" to "p4"
    engine::Phrase titleProject, titleHouse;                            ///< of the design guide
    List<JsonProductValue> products;  ///< those that were placed when the pictures were taken
    double totalEstimatePrice = 0;    ///< baht, not rounded

    /// Notes the titles and the products, as the pictures are about to be taken.
    void SetDesignGuide();
    /// Shows the pictures and the estimate.
    void CreatePreviewImage();
    void SetTitlename(const engine::Phrase& title);
    void ClickDesignGuide();
    void GoToPicture(int index);
    /// Shows it over the whole screen.
    void SelectPreview(const std::string& preview_key);
    /// Orders the render.
    Task<> SendTask();
    /// Gives the room the camera and the see-through floors that it had before the pictures.
    void BackToDesign();
    void GetTotalEstimatePrice();
    /// Rounds an estimate to about two digits: up to `range_a` to whole baht, up to `range_b` to a hundredth of that,
    /// and tenfold coarser for each further digit. What would be rounded down gets half a step more. Above ten million
    /// and below nothing it is 0.
    static double GetEstimatePrice(double price, int range_a, int range_b);

    // ---- The earlier screens have only the four small pictures, and a zoom of their own. ----

    Ref<engine::RawImage> imgZoom;
    Ref<GameObject> panelImgZoom;

    void SetPreviewImage();  ///< in the cameras' order
    void ClickImageTL() { Enlarge(imgTL); }
    void ClickImageTR() { Enlarge(imgTR); }
    void ClickImageBL() { Enlarge(imgBL); }
    void ClickImageBR() { Enlarge(imgBR); }
    void OpenZoom(int index);
    void CloseZoom();
    void OpenSideMenu();
    void Logout() override { CloseZoom(); }

    void OnCreate() override;

    MORE_FIELDS(Component, title_text, price_text, dynamicSnapController, previewImage_prefab, imgTL, imgTR, imgBL,
                imgBR, imgZoom, panelImgZoom)
    OPERATIONS(Component, GoToPicture, ClickDesignGuide, SendTask, BackToDesign, ClickImageTL, ClickImageTR,
               ClickImageBL, ClickImageBR, OpenZoom, CloseZoom, OpenSideMenu)

private:
    void ShowSmall(const List<Shared<engine::RenderTexture>>& pictures);
    void Enlarge(Ref<engine::RawImage> image);

    bool isOrdering = false;
};

/// One page of the preview's gallery.
class PreviewImageInfo : public Component {
public:
    Ref<engine::RawImage> preview_image;
    std::string preview_key;
    Ref<PreviewController> previewController;

    void SelectPreview() { previewController->SelectPreview(preview_key); }

    MORE_FIELDS(Component, preview_image)
    OPERATIONS(Component, SelectPreview)
};
