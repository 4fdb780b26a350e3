#pragma once
#include "core/records/PageAssets.h"

namespace engine {
class Text;
}
class DynamicSnapController;

namespace Zimbrel_Zaduv {

/// The slides that a newcomer sees before signing in.
class SuggestController : public Component {
public:
    Shared<SuggestSO> suggestSO;
    Ref<GameObject> skip_button, next_button, started_button;
    Ref<engine::Text> languageType_text;
    Ref<DynamicSnapController> dynamicSnapController;
    Ref<GameObject> onBoarding_prefab;
    bool isCreated = false;

    void OpenSuggestPage() { Start(CreateSuggestPanel()); }
    void CloseSuggestPage();
    Task<> CreateSuggestPanel();
    /// Loads the picture of the slide in sight, and that of the next.
    void OnPanelChanged();
    void NextSuggest();
    /// The slides are not shown again on this device.
    void GetStarted();
    void ClickLanguageType();

    void OnUpdate() override;
    MORE_FIELDS(Component, skip_button, next_button, started_button, languageType_text, dynamicSnapController,
                onBoarding_prefab)
    OPERATIONS(Component, OpenSuggestPage, CloseSuggestPage, OnPanelChanged, NextSuggest, GetStarted, ClickLanguageType)

private:
    void AddSlide(const JsonSuggest& suggest);

    int visits = 0;  ///< counts openings and closings: a pack that arrives for an earlier one builds nothing
};

}  // namespace Zimbrel_Zaduv

/// Beside an image that shows the application itself: the same picture in Thai.
class ThaiPicture : public Component {
public:
    Shared<engine::Sprite> thai;

    void OnEnable() override;
    MORE_FIELDS(Component, thai)

private:
    Shared<engine::Sprite> english;
};

/// A simpler welcome of three fixed pages, each with a button that leads on.
class FirstScreen : public Component {
public:
    List<Ref<GameObject>> onBorad;

    void GotoOnBroad() { GoTo(0, "Go OnBoard_1"); }
    void GotoOnBroad_2() { GoTo(1, "Go OnBoard_2"); }
    void GotoOnBroad_3() { GoTo(2, "Go OnBoard_3"); }
    void GotoLogin();

    MORE_FIELDS(Component, onBorad)
    OPERATIONS(Component, GotoOnBroad, GotoOnBroad_2, GotoOnBroad_3, GotoLogin)

private:
    void GoTo(int page, const std::string& event);
};
