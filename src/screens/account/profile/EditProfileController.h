#pragma once
#include "core/records/User.h"
#include "screens/account/MyAccountController.h"

namespace engine {
class Toggle;
}
class InputFieldInfo;

namespace Zimbrel_Zaduv {

class ProfileDropdown;

/// The user's profile as a form, and behind it the page for a new password (EditProfilePassword.cpp).
class EditProfileController : public MyAccountButton {
public:
    using Field = Ref<InputFieldInfo>;

    Ref<GameObject> menu_bar;  ///< Home's, which makes way
    Ref<GameObject> contentProfile_panel, changePassword_panel, passwordChange_panel;
    void OpenPanel() override;
    void ClosePanel() override;
    void OnUpdate() override;

    // ---- The form. Each edit goes into `userJson`. One that is not being saved is dropped when the page is left. ----

    UserJson userJson;
    std::string date_format = "dd-MM-yyyy";
    Ref<engine::Image> profile_image;
    Field firstname_input, lastname_input, email_input, houseNumber_input;
    Ref<engine::Text> dateBirth_text, gender_text, houseProject_text, houseYear_text;
    Ref<engine::Toggle> yes_toggle, no_toggle;  ///< lives in one of the builder's projects
    Ref<GameObject> password_panel, house_panel;
    Ref<GameObject> save_button;  ///< shown while the form differs from the profile
    List<Ref<ProfileDropdown>> uIDrawers;

    void SetProfile();
    void SetFirstName() { TakeName(*firstname_input, &UserJson::firstnameEN, &UserJson::firstnameTH); }
    void SetLastName() { TakeName(*lastname_input, &UserJson::lastnameEN, &UserJson::lastnameTH); }
    void SelectResident(bool isSelect);
    void SetHouseNumber();
    /// `value` is what the profile keeps; the drop-down has shown it already.
    void SelectGender(const std::string& value);
    void SelectHouseProject(const std::string& key);
    void SelectHouseYear(int year);
    void OpenChoice(const std::string& name);  ///< one of `uIDrawers`
    void OpenDatePicker();
    void OnDateSelected(const engine::DateTime& date);
    /// Shows a small copy of the file that the user chooses. Saving sends that copy, and nobody needs the file any
    /// more.
    Task<> ClickProfileImage();
    void CheckValueUpdate();
    /// Where the picture or the profile does not arrive, the user is told and the form stays as it is.
    Task<> SaveUserJson();
    /// For staff: sends the chosen picture alone. The profile goes on naming the one that it has.
    Task<> TestUploadProfileImage();

    // ---- A new password ----

    Field currentPassword_input, newPassword_input, confirmNewPassword_input;
    Ref<GameObject> changePassword_button;

    void ClcikChangePassword();
    void SetCurrentPassword() { TakePassword(*currentPassword_input, currentPassword_value); }
    void SetNewPassword();
    void SetConfirmNewPassword();
    Task<> ChangePassword();

    MORE_FIELDS(MyAccountButton, menu_bar, contentProfile_panel, changePassword_panel, passwordChange_panel,
                profile_image, firstname_input, lastname_input, email_input, houseNumber_input, dateBirth_text,
                gender_text, houseProject_text, houseYear_text, yes_toggle, no_toggle, password_panel, house_panel,
                save_button, uIDrawers, currentPassword_input, newPassword_input, confirmNewPassword_input,
                changePassword_button)
    OPERATIONS(MyAccountButton, SetFirstName, SetLastName, SelectResident, SetHouseNumber, OpenChoice, OpenDatePicker,
               ClickProfileImage, SaveUserJson, TestUploadProfileImage, ClcikChangePassword, SetCurrentPassword,
               SetNewPassword, SetConfirmNewPassword, ChangePassword)

private:
    /// An empty one counts as not edited.
    void TakeName(InputFieldInfo& field, std::string UserJson::* english, std::string UserJson::* thai);
    std::optional<engine::DateTime> Birthday() const;
    Task<> FetchProfile();
    bool IsEdited() const;
    void ShowBirthday();
    void ShowHouse();
    Task<> SendProfile(UserJson before, UserJson after, Shared<engine::Sprite> portrait);

    void TakePassword(InputFieldInfo& field, std::string& value);
    void CheckChangePasswordUpdate();
    void ForgetPasswords();
    void ShowSuccessProgress();

    UserJson shown;                      ///< the profile with which the form was filled
    Shared<engine::Sprite> newPortrait;  ///< the one that was chosen and is not saved yet
    List<int> sending;                   ///< the users of the profiles that are on their way
    int visits = 0;                      ///< a picture that is chosen after the page was left is dropped
    bool isFilling = false;              ///< the fields' changes are not the user's
    /// Each is empty until its field has passed its check.
    std::string currentPassword_value, newPassword_value, confirmNewPassword_value;
};

}  // namespace Zimbrel_Zaduv
