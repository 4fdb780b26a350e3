#pragma once
#include "screens/account/menu/MenuChoice.h"
#include "ui/widgets/IDropable.h"
#include "ui/widgets/PagePanel.h"

namespace engine {
class Button;
class Drawer;
class InputField;
class Toggle;
}  // namespace engine

/// One reason for leaving, on a check box.
class DeleteReasonInfo : public Component {
public:
    Ref<engine::Toggle> toggle;
    Ref<engine::Text> toggle_text;
    MORE_FIELDS(Component, toggle, toggle_text)
};

namespace Zimbrel_Zaduv {

/// The user's settings, and behind them the form that deletes the account.
class SettingPanelInfo : public PagePanel, public IDropable {
public:
    Ref<GameObject> setting_panel, delete_panel;
    Ref<engine::Toggle> render_toggle;
    MenuChoice language;
    Ref<engine::Text> versionApp_text;
    Ref<engine::Button> save_button;

    /// At each opening: the page shows what is stored now.
    void SetUpSetting();
    void CheckValueUpdate();
    /// Changes only the two settings of this page, whatever else has changed in the record since it opened.
    Task<> ClickSave();

    void OpenDropdown() override;
    void CloseDropdown() override { language.Close(); }
    Vector3 GetDropdownPosition() override { return language.Position(); }
    void SelectDropdown(const std::string& key) override;

    List<Ref<DeleteReasonInfo>> listDeleteToggle;
    Ref<engine::InputField> optional_input;
    Ref<engine::Button> delete_button;
    Ref<engine::Drawer> delete_popup;

    void ClickDeleteAccount();
    void CheckDeleteValueUpdate();
    void OpenDeletePopup();
    void CloseDeletePopup();
    /// The builder is told by mail, with the reasons, once the server has deleted the account.
    Task<> ConfirmDeleteAccount();
    static inline bool isDeletingAccount = false;  ///< since the user has confirmed it

    void PagePanelBack() override;
    void OnEnable() override { SetUpSetting(); }
    MORE_FIELDS(PagePanel, setting_panel, delete_panel, render_toggle, language, versionApp_text, save_button,
                listDeleteToggle, optional_input, delete_button, delete_popup)
    OPERATIONS(PagePanel, CheckValueUpdate, ClickSave, OpenDropdown, ClickDeleteAccount, CheckDeleteValueUpdate,
               OpenDeletePopup, CloseDeletePopup, ConfirmDeleteAccount)

private:
    Task<> StoreSettings();
    void ApplySettings();
    void ResetDeleteValue();
    Task<> SendEmail(std::string name, std::string address, std::string reasons, std::string message);

    std::string language_key;   ///< as chosen here
    std::string q_selectText;   ///< the ticked reasons, a line each
    std::string q_selectIndex;  ///< their places: "0, 2"
};

}  // namespace Zimbrel_Zaduv
