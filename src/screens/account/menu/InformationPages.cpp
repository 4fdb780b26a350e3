#include "screens/account/menu/InformationPages.h"
#include "core/AllKnown.h"
#include "core/helpers/HelpTool.h"
#include "engine/pictures/Texture.h"
#include "engine/ui/Image.h"
#include "engine/ui/Text.h"
#include "screens/account/menu/HamburgerMenuInfo.h"
#include "ui/widgets/TextExpandInfo.h"

namespace Zimbrel_Zaduv {

namespace {

const AllKnown<AboutUsInfo, PrivacyPanelInfo, HelpPanelInfo, TutorialBoxInfo> known;

using Words = Shared<engine::TextAsset>;

const JsonHamburgerMenu& Menu() { return HamburgerMenuInfo::instance->hamburgerMenuSO->jsonHamburgerMenu; }

GameObject& AddCopy(const GameObject& pattern, GameObject& parent) {
    GameObject& copy = *pattern.Copy(parent);
    copy.SetActive(true);
    return copy;
}

void SetBody(Ref<engine::Text> text, const Words& english, const Words& thai) {
    HelpTool::SetFontManagementInfo(text, HelpTool::TextAssetToString(english, false), "400",
                                    HelpTool::TextAssetToString(thai, false), "400");
}

void Fill(GameObject& item, const std::string& title_en, const std::string& title_th, const Words& english,
          const Words& thai) {
    const TextExpandInfo& info = *item.Find<TextExpandInfo>();
    HelpTool::SetFontManagementInfo(info.title_text, HelpTool::TitleTextToString(title_en, false), "600",
                                    HelpTool::TitleTextToString(title_th, false), "600");
    SetBody(info.content_text, english, thai);
}

}  // namespace

void AboutUsInfo::OnStart() {
    const JsonAboutUs& about = Menu().jsonAboutUs;
    HelpTool::SetFontManagementInfo(aboutUs_text, about.aboutus_text_en, "400", about.aboutus_text_th, "400");
    HelpTool::SetFontManagementInfo(address_text, about.address_text_en, "400", about.address_text_th, "400");
}

void PrivacyPanelInfo::OnStart() {
    const auto addText = [this](Ref<GameObject> pattern) { return AddCopy(*pattern, *content).Find<engine::Text>(); };
    const auto addSection = [&](const engine::Phrase& title, const Words& english, const Words& thai,
                                const List<JsonPrivacyInfo>& items) {
        addText(privatcyTitle_text)->SetPhrase(HelpTool::AddFontWeight(title, "600"));
        AddCopy(*padding_box, *content);
        SetBody(addText(privacy_text), english, thai);
        for (const JsonPrivacyInfo& item : items)
            Fill(AddCopy(*privacy_info, *content), item.title_text_en, item.title_text_th, item.detail_asset_en,
                 item.detail_asset_th);
        AddCopy(*padding_box, *content);
    };
    const JsonPrivacy& texts = Menu().jsonPrivacy;
    addSection(engine::PhraseOf("menu.privacy-policy"), texts.privacy_asset_en, texts.privacy_asset_th,
               texts.jsonPrivacyInfos);
    addSection(engine::PhraseOf("menu.terms"), texts.term_asset_en, texts.term_asset_th, texts.jsonTermInfos);
    const engine::Phrase updated{.en = texts.lastUpdate_text, .th = texts.lastUpdate_text_th};
    addText(lastUpdate_text)->SetPhrase(HelpTool::AddFontWeight(updated, "500"));
}

// ---- Help ----

void HelpPanelInfo::OnStart() {
    for (const JsonHelpInfo& help : Menu().jsonHelp.jsonHelpInfos)
        Fill(AddCopy(*help_info, *help_content), help.question_text_en, help.question_text_th, help.answer_asset_en,
             help.answer_asset_th);
    for (const JsonTutorialInfio& tutorial : Menu().jsonTutorial.jsonTutorialInfios) {
        TutorialBoxInfo& box = *AddCopy(*tutorial_info, *tutorial_content).Find<TutorialBoxInfo>();
        const engine::Phrase title{.en = tutorial.tutorial_title, .th = tutorial.tutorial_title_th};
        box.title->SetPhrase(HelpTool::AddFontWeight(title, "600"));
        box.icon->SetSprite(tutorial.tutorial_icon);
        box.images = tutorial.tutorials_image;
        box.images_th = tutorial.tutorials_image_th;
    }
}

void HelpPanelInfo::CreateTutorialGraphic(List<Shared<engine::Sprite>> sprites) {
    if (sprites.empty()) return;
    tutorialGraphic_images = std::move(sprites);
    ShowStep(0);
    tutorialGraphic_panel->SetActive(true);
}

void HelpPanelInfo::NextStep() {
    if (currentIndex_tutorial + 1 < tutorialGraphic_images.size()) ShowStep(currentIndex_tutorial + 1);
}

void HelpPanelInfo::ShowStep(std::size_t index) {
    currentIndex_tutorial = index;
    tutorialGraphic_image->SetSprite(tutorialGraphic_images[index]);
    const bool isLast = index + 1 == tutorialGraphic_images.size();
    tutorialGraphic_next->SetActive(!isLast);
    tutorialGraphic_done->SetActive(isLast && index > 0);
}

void HelpPanelInfo::BackToMenu() {
    if (tutorialGraphic_panel) tutorialGraphic_panel->SetActive(false);
}

void HelpPanelInfo::StartDesign() { HamburgerMenuInfo::instance->StartDesign(); }

}  // namespace Zimbrel_Zaduv

void TutorialBoxInfo::StartTutorial() {
    const bool isThai = engine::CurrentLanguage() == engine::Language::Thai && !images_th.empty();
    Owner().FindInParents<Zimbrel_Zaduv::HelpPanelInfo>()->CreateTutorialGraphic(isThai ? images_th : images);
}
