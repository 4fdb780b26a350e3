/// The bottom menu of Home, and its tabs.
#pragma once
#include "ui/widgets/Abilities.h"

namespace engine {
class Graphic;
}
class FurnitureCatalogController;
class InspirationController;

namespace Zimbrel_Zaduv {

class HomeMenuController;
class MyAccountController;

// One tab of the menu. It does not switch by itself: a press is passed to the controller, which
// calls back to change the look and the panel.
class HomeMenuButton : public Component, public IButton {
public:
    // Its key in dicHomeMenu. One tab must have "home", which GoHome looks up.
    std::string homeMenu_key;
    // Either may be none and is then left out. Only colours are set, so any Graphic will do.
    Ref<engine::Graphic> icon_image, title_text;
    Ref<GameObject> button_panel;                ///< what the tab shows
    Ref<HomeMenuController> homeMenuController;  ///< set by that

    void SelectMenuButton();
    void ActiveButton() override;
    void InactiveButton() override;
    // Overrides prepare their contents and then call this one, which activates the panel.
    virtual void OpenPanel();
    virtual void ClosePanel();
    // Back to the unchosen look with the panel closed. It needs homeMenuController, where the
    // colours are.
    virtual void Reset();

    MORE_FIELDS(Component, homeMenu_key, icon_image, title_text, button_panel)
    OPERATIONS(Component, SelectMenuButton)

private:
    void Paint(Color icon, Color title) const;
};

// The plain behaviour of the base is enough here.
class HomeMenuHome : public HomeMenuButton {};

class HomeMenuInspiration : public HomeMenuButton {
public:
    Ref<InspirationController> inspirationController;

    void OpenPanel() override;
    MORE_FIELDS(HomeMenuButton, inspirationController)
};

class HomeMenuFurniture : public HomeMenuButton {
public:
    Ref<FurnitureCatalogController> furnitureCatalogController;

    void OpenPanel() override;
    MORE_FIELDS(HomeMenuButton, furnitureCatalogController)
};

class HomeMenuAccount : public HomeMenuButton {
public:
    Ref<MyAccountController> myAccountController;

    void OpenPanel() override;
    // Resets the account pages first, then the tab itself.
    void Reset() override;
    MORE_FIELDS(HomeMenuButton, myAccountController)
};

class HomeMenuController : public Component {
public:
    static inline Ref<HomeMenuController> instance;

    List<Ref<HomeMenuButton>> homeMenu_buttons;
    Color colorImage_before, colorImage_after, colorText_before, colorText_after;  ///< "after" is the chosen tab
    Dictionary<std::string, Ref<HomeMenuButton>> dicHomeMenu;                      ///< empty before Home is first shown
    // None until the first choice.
    Ref<HomeMenuButton> currentHomeMenu_button;

    /// Choosing the chosen tab closes and opens it, which refreshes it.
    void SelectMenuButton(const std::string& homeMenu_key);
    void GoHome();
    // Files the tabs anew, so it is needed after a change to homeMenu_buttons or to a key.
    void ResetMenuButton();

    void OnStart() override { ResetMenuButton(); }
    MORE_FIELDS(Component, homeMenu_buttons, colorImage_before, colorImage_after, colorText_before, colorText_after)
    OPERATIONS(Component, SelectMenuButton, GoHome)
};

}  // namespace Zimbrel_Zaduv
