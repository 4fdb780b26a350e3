#pragma once
#include "core/state/FontManagement.h"
#include "ui/widgets/Abilities.h"

namespace engine {
class Drawer;
class Image;
class Text;
}  // namespace engine

/// One language in the drawer.
class ChangeLanguageInfo : public Component, public IButton {
public:
    Ref<engine::Text> language_text;
    Ref<engine::Image> box_image;
    Ref<GameObject> icon_check;
    FontManagement::language languageType = FontManagement::language::EN;

    void SelectLanguage();
    void ActiveButton() override { Show(true); }
    void InactiveButton() override { Show(false); }

    MORE_FIELDS(Component, language_text, box_image, icon_check, languageType)
    OPERATIONS(Component, SelectLanguage)

private:
    void Show(bool isChosen) const;
};

/// The drawer in which the language is chosen before signing in.
class ChangeLanguageController : public Component {
public:
    static inline Ref<ChangeLanguageController> instance;

    Ref<engine::Drawer> uiDrawer;
    List<Ref<ChangeLanguageInfo>> listLanguageInfo;
    Color colorText_before, colorText_after, colorBox_before, colorBox_after;  ///< "after" is the marked language
    std::string language_text;                                                 ///< marked, and not yet applied
    FontManagement::language languageType = FontManagement::language::EN;

    void OpenChangeLanguage();
    void CloseChangeLanguage();
    void ChangeLanguage();  ///< to the marked one
    void SetLanguage(const std::string& name, FontManagement::language type);
    void SetupLanguageInfo();

    void OnStart() override { SetupLanguageInfo(); }
    MORE_FIELDS(Component, uiDrawer, listLanguageInfo, colorText_before, colorText_after, colorBox_before,
                colorBox_after)
    OPERATIONS(Component, OpenChangeLanguage, CloseChangeLanguage, ChangeLanguage)
};
