/// The drawer with all pictures of one inspiration.
#pragma once
#include "core/records/Projects.h"
#include "products/CollectibleCard.h"
#include "ui/widgets/IScrollable.h"

namespace engine {
class Drawer;
class Text;
}  // namespace engine
class DynamicSnapController;

/// One page. It asks for its picture only when it is about to be seen.
class InspirationDetailImageInfo : public Component, public IScrollable {
public:
    Ref<engine::Image> image;
    std::string inspiration_key;
    int image_index = 1;  ///< counted from 1
    bool isSeen = false;

    void SeeContent() override;
    void LoadAsset();

    MORE_FIELDS(Component, image)
};

class InspirationDetailController : public CollectibleCard {
public:
    static inline Ref<InspirationDetailController> instance;
    static inline engine::Event<const JsonInspiration&> designBegins;  ///< its house is selected

    Ref<engine::Drawer> drawer;
    Ref<engine::Text> titleName_text, detailName_text, titleStyle_text, detailStyle_text;
    Ref<GameObject> startDesign_panel, startDesign_tag;
    Ref<GameObject> noPicture_panel;  ///< in the place of the pages, where it has none
    Ref<DynamicSnapController> dynamicSnapController;
    Ref<GameObject> inspiration_image;  ///< the pages' template

    JsonInspiration json;

    /// Opens the drawer with it. The one that was shown last keeps its pages. Only with `isStartDesign` does one that
    /// is ready to design offer that.
    void CreateInspirationImage(const JsonInspiration& inspiration, bool isStartDesign);
    void OpenInspirationDetail();
    void CloseInspirationDetail();
    void StartDesign();

    /// A swipe begins, and may bring either neighbour in.
    void OnPanelSelecting();
    void OnPanelChanged();

    void OnCreate() override;

    MORE_FIELDS(CollectibleCard, drawer, titleName_text, detailName_text, titleStyle_text, detailStyle_text,
                startDesign_panel, startDesign_tag, noPicture_panel, dynamicSnapController, inspiration_image)
    OPERATIONS(CollectibleCard, OpenInspirationDetail, CloseInspirationDetail, StartDesign, OnPanelSelecting,
               OnPanelChanged)

private:
    void ShowTexts();
    void MakePages();
    void SeePage(int index);
};
