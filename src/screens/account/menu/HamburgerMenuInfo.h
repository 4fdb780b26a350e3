#pragma once
#include "core/records/PageAssets.h"

namespace engine {
class Drawer;
}

namespace Zimbrel_Zaduv {

/// The side menu of Home, and the pages that open over it.
class HamburgerMenuInfo : public Component {
public:
    static inline Ref<HamburgerMenuInfo> instance;

    Ref<engine::Drawer> uIDrawer;
    Ref<GameObject> content_panel;  ///< holds the pages
    std::string brandDirectory_link, kx_link;
    Shared<HamburgerMenuSO> hamburgerMenuSO;  ///< the texts of the pages; none until it is loaded

    Task<> SetHamburgerMenuSO();
    Task<> FetchPages();  ///< throws where they cannot be had
    /// No page opens without the texts: where they are missing, they are asked for again, and the user is told.
    Task<> ClickPanel(Ref<GameObject> panel);
    void OpenPage(const std::string& name) { Start(ClickPanel(content_panel->FindChild(name))); }
    void BackToMenu() { HideContent(); }
    void HideContent();
    void StartDesign();
    void ClickBrandDirectory() const;
    void ClickTornvale() const;

    void OnCreate() override;
    void OnStart() override { Start(SetHamburgerMenuSO()); }
    MORE_FIELDS(Component, uIDrawer, content_panel, brandDirectory_link, kx_link)
    OPERATIONS(Component, OpenPage, BackToMenu, HideContent, StartDesign, ClickBrandDirectory, ClickTornvale)
};

}  // namespace Zimbrel_Zaduv
