/// The account tab: the user's portrait and name, and the entries that lead to its pages.
#pragma once
#include "ui/widgets/PagePanel.h"

namespace engine {
class Image;
class Sprite;
class Text;
}  // namespace engine

namespace Zimbrel_Zaduv {

class MyAccountController;

/// A page of the account tab. It takes the tab's place until the user goes back from its first inner page.
class MyAccountButton : public PagePanel {
public:
    std::string accountButton_key;
    Ref<GameObject> content_panel;
    Ref<MyAccountController> myAccountController;  ///< set by that

    void SelectAccountButton();
    void PagePanelBack() override;
    void Reset() override;
    virtual void OpenPanel();
    virtual void ClosePanel();
    /// The user has chosen the account tab, whether or not this page is open in it.
    virtual void OnTabOpened() {}

    MORE_FIELDS(PagePanel, accountButton_key, content_panel)
    OPERATIONS(PagePanel, SelectAccountButton)
};

class MyAccountController : public Component {
public:
    Ref<GameObject> content_panel;  ///< the header and the entries
    Ref<engine::Image> profile_image;
    Ref<engine::Text> userName_text, userEmail_text;
    List<Ref<MyAccountButton>> myAccountButtons;
    bool isSetProfile = false;  ///< the header has been filled since the sign-in

    void ResetAccountButton();
    void SelectAccountButton(const std::string& accountButton_key);
    void BackAccountButton(const std::string& accountButton_key);

    /// Fills the header, once for each sign-in.
    void SeeContent();
    Task<> LoadAsset();
    /// Another device may have replaced it, under the same name.
    Task<> FetchPortrait();
    /// The signed-in user's name and address, with this portrait.
    void SetProfile(Shared<engine::Sprite> sprite);

    void OnCreate() override;
    MORE_FIELDS(Component, content_panel, profile_image, userName_text, userEmail_text, myAccountButtons)
    OPERATIONS(Component, SelectAccountButton)

private:
    void CloseAllPages();

    Dictionary<std::string, Ref<MyAccountButton>> dicAccountButton;
    int portraits = 0;  ///< counts those shown: a download that another has overtaken is dropped
};

}  // namespace Zimbrel_Zaduv
