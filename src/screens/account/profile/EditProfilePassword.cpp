// EditProfileController: the page for a new password.
#include "core/hub/Busy.h"
#include "engine/ui/InputField.h"
#include "screens/account/FieldRules.h"
#include "screens/account/ZimbrelLogin.h"
#include "screens/account/profile/EditProfileController.h"
#include "ui/widgets/InputFieldInfo.h"

namespace Zimbrel_Zaduv {

void EditProfileController::ClcikChangePassword() {
    ForgetPasswords();
    GoToPage("changePassword", changePassword_panel);
}

void EditProfileController::ForgetPasswords() {
    for (const Field& field : {currentPassword_input, newPassword_input, confirmNewPassword_input}) field->Clear();
    currentPassword_value = newPassword_value = confirmNewPassword_value = "";
    CheckChangePasswordUpdate();
}

void EditProfileController::TakePassword(InputFieldInfo& field, std::string& value) {
    const bool isGood = rules::IsValidPassword(field.input->Value());
    field.ShowCheck(isGood, rules::password);
    value = isGood ? field.input->Value() : "";
    CheckChangePasswordUpdate();
}

void EditProfileController::SetNewPassword() {
    TakePassword(*newPassword_input, newPassword_value);
    if (!confirmNewPassword_input->input->Value().empty()) SetConfirmNewPassword();  // it may fit now, or no longer
}

/// It is checked at every key, so that the button is there as soon as it matches, but found fault with only when left.
void EditProfileController::SetConfirmNewPassword() {
    const Ref<engine::InputField> input = confirmNewPassword_input->input;
    const bool isGood = !input->Value().empty() && input->Value() == newPassword_value;
    if (isGood || engine::InputField::Focused() != input) confirmNewPassword_input->ShowCheck(isGood, rules::match);
    confirmNewPassword_value = isGood ? input->Value() : "";
    CheckChangePasswordUpdate();
}

void EditProfileController::CheckChangePasswordUpdate() {
    changePassword_button->SetActive(!currentPassword_value.empty() && !newPassword_value.empty() &&
                                     !confirmNewPassword_value.empty());
}

Task<> EditProfileController::ChangePassword() {
    if (!changePassword_button->IsActive()) co_return;  // Enter, in a form that is not complete
    const Busy busy;
    const Ref<ZimbrelLogin> login = ZimbrelLogin::instance;
    co_await login->ChangePassword({currentPassword_value, confirmNewPassword_value});
    if (login->isChangePasswordPass) ShowSuccessProgress();
}

void EditProfileController::ShowSuccessProgress() {
    ForgetPasswords();
    SetCurrentContentPage("passwordChange", passwordChange_panel);
    AddBackButton("contentProfile", contentProfile_panel, 2);
    changePassword_panel->SetActive(false);
    passwordChange_panel->SetActive(true);
}

}  // namespace Zimbrel_Zaduv
