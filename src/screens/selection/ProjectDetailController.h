#pragma once
#include "core/records/PageAssets.h"

namespace engine {
class Button;
class Drawer;
class Image;
class ScrollView;
class Text;
}  // namespace engine

/// The drawer that tells of one project: its picture, four texts, and the way there.
class ProjectDetailController : public Component {
public:
    static inline Ref<ProjectDetailController> instance;

    Ref<engine::Drawer> uiDrawer;
    Ref<engine::ScrollView> main_scroll;
    Ref<engine::Text> brandProjectTitle_text, projectTitle_text;
    Ref<engine::Image> projectView_image;
    Ref<engine::Text> informationContent_text, residentialContent_text, priceContent_text, highlightContent_text;
    Ref<GameObject> content_panel;  ///< holds the four texts. While they load, or if that fails, one of the next two
    Ref<GameObject> wait_panel, failure_panel;
    Ref<engine::Button> navigate_button;
    Ref<GameObject> noPlace_panel;  ///< says why that cannot be used

    Shared<MapSO> mapSO;  ///< loaded at the first opening
    std::string currentProject_key;

    /// The project that is there already is not loaded again, unless that has failed.
    void OpenDetail(const std::string& brandProject_key, const std::string& project_key);
    void TryAgain() { OpenDetail(currentBrandProject_key, currentProject_key); }
    void CloseDetail();
    /// Shows the project's place in the user's browser.
    void OpenSearchByPlaceId();

    void OnCreate() override;

    MORE_FIELDS(Component, uiDrawer, main_scroll, brandProjectTitle_text, projectTitle_text, projectView_image,
                informationContent_text, residentialContent_text, priceContent_text, highlightContent_text,
                content_panel, wait_panel, failure_panel, navigate_button, noPlace_panel)
    OPERATIONS(Component, TryAgain, CloseDetail, OpenSearchByPlaceId)

private:
    Task<> Setup();
    Task<> OpenProjectDetail(std::string brandProject_key, std::string project_key);
    void ShowTexts(const JsonProjectDetail& detail);
    void ShowOnly(Ref<GameObject> panel);
    const JsonPlaceDetails* Place() const;
    void ShowWay();

    std::string currentBrandProject_key;
    int loads = 0;  ///< tells a load that a later one has begun
    bool isLoadingMap = false;
};
