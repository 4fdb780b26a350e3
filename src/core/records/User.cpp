#include "core/records/User.h"

using engine::Form, engine::Read;

UserJson UserJson::CreateFromJSON(std::string_view text) { return Read<UserJson>(text); }
std::string UserJson::ToString() const { return engine::Write(*this); }

std::string UserJson::FullName() const {
    return (firstnameEN.empty() ? firstnameTH : firstnameEN) + " " + (lastnameEN.empty() ? lastnameTH : lastnameEN);
}

std::string UserJson::MailAddress() const { return engine::Contains(email, "@ran-email.") ? "" : email; }

UserJson UserJson::WithoutPassword() const {
    UserJson copy = *this;
    copy.password.clear();
    copy.password_confirmation.clear();
    return copy;
}

JsonUserTutorial JsonUserTutorial::CreateFromJSON(std::string_view text) {
    return Read<JsonUserTutorial>(text, Form::Database);
}

JsonUserInformation JsonUserInformation::CreateFromJSON(std::string_view text) {
    return Read<JsonUserInformation>(text, Form::Database);
}

std::string JsonUserInformation::ToString() const { return engine::Write(*this); }
