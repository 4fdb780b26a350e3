/// About, help and privacy. Each builds itself from the side menu's texts when it is first shown.
#pragma once
#include "core/Common.h"

namespace engine {
class Image;
class Sprite;
class Text;
}  // namespace engine

namespace Zimbrel_Zaduv {

class AboutUsInfo : public Component {
public:
    Ref<engine::Text> aboutUs_text, address_text;

    void OnStart() override;
    MORE_FIELDS(Component, aboutUs_text, address_text)
};

class PrivacyPanelInfo : public Component {
public:
    Ref<GameObject> content;
    // Templates.
    Ref<GameObject> privatcyTitle_text, privacy_text, privacy_info, padding_box, lastUpdate_text;

    void OnStart() override;
    MORE_FIELDS(Component, content, privatcyTitle_text, privacy_text, privacy_info, padding_box, lastUpdate_text)
};

/// Questions with their answers, and tutorials of a few pictures each.
class HelpPanelInfo : public Component {
public:
    Ref<GameObject> help_content, tutorial_content;
    Ref<GameObject> help_info, tutorial_info;  ///< the templates of their entries
    Ref<GameObject> tutorialGraphic_panel;     ///< the viewer
    Ref<engine::Image> tutorialGraphic_image;
    Ref<GameObject> tutorialGraphic_next, tutorialGraphic_done;  ///< the second is shown on the last picture

    void CreateTutorialGraphic(List<Shared<engine::Sprite>> sprites);
    void NextStep();
    void BackToMenu();  ///< closes the viewer
    void StartDesign();

    void OnStart() override;
    void OnDisable() override { BackToMenu(); }
    MORE_FIELDS(Component, help_content, tutorial_content, help_info, tutorial_info, tutorialGraphic_panel,
                tutorialGraphic_image, tutorialGraphic_next, tutorialGraphic_done)
    OPERATIONS(Component, NextStep, BackToMenu, StartDesign)

private:
    void ShowStep(std::size_t index);

    List<Shared<engine::Sprite>> tutorialGraphic_images;
    std::size_t currentIndex_tutorial = 0;
};

}  // namespace Zimbrel_Zaduv

class TutorialBoxInfo : public Component {
public:
    Ref<engine::Image> icon;
    Ref<engine::Text> title;
    List<Shared<engine::Sprite>> images, images_th;  ///< the second where there are any

    void StartTutorial();
    MORE_FIELDS(Component, icon, title)
    OPERATIONS(Component, StartTutorial)
};
