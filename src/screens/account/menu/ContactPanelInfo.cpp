#include "screens/account/menu/ContactPanelInfo.h"
#include "core/AllKnown.h"
#include "core/hub/Busy.h"
#include "core/state/UserManagement.h"
#include "engine/net/Mail.h"
#include "engine/net/Services.h"
#include "engine/tasks/Within.h"
#include "engine/ui/InputField.h"
#include "screens/account/FieldRules.h"
#include "screens/account/ZimbrelLogin.h"
#include "screens/account/menu/BuilderMail.h"
#include "ui/widgets/InputFieldInfo.h"

using namespace Zimbrel_Zaduv;

static const AllKnown<ContactPanelInfo, EmailPageController> known;

static constexpr std::string_view topicKey = "topic-";

void ContactPanelInfo::OnCreate() {
    UserManagement::userChanged.Add(this, [this] { isSetUp = false; });
}

void ContactPanelInfo::OnEnable() {
    if (!std::exchange(isSetUp, true)) SetupContact();
}

void ContactPanelInfo::SetupContact() {
    for (const Field& field : {name_input, email_input, message_input}) field->Clear();
    const UserJson& user = ZimbrelLogin::instance->currentUser;
    name_input->input->SetValue(engine::Trim(user.FullName()));
    email_input->input->SetValue(user.MailAddress());
    select_topic.reset();
    topic.dropdown_text->SetPhrase(engine::PhraseOf("menu.choose-topic"));
    CheckValueUpdate();
}

void ContactPanelInfo::SetName() { name_input->ShowCheck(!name_input->input->Value().empty(), "menu.name-needed"); }

void ContactPanelInfo::SetEmail() {
    email_input->ShowCheck(engine::IsMailAddress(email_input->input->Value()), rules::email);
}

void ContactPanelInfo::SetMessage() {
    message_input->ShowCheck(!message_input->input->Value().empty(), "menu.message-needed");
}

void ContactPanelInfo::CheckValueUpdate() {
    send_button->SetInteractable(!name_input->input->Value().empty() &&
                                 engine::IsMailAddress(email_input->input->Value()) && select_topic &&
                                 !message_input->input->Value().empty());
}

void ContactPanelInfo::OpenDropdown() {
    DictionaryOfStringAndString topics;
    for (const engine::Phrase& each : listTopic)
        topics.Add(fmt::format("{}{}", topicKey, topics.Count()), each.InLanguage());
    topic.Open(this, std::move(topics), fmt::format("{}{}", topicKey, select_topic.value_or(-1)));
}

void ContactPanelInfo::SelectDropdown(const std::string& key) {
    select_topic = std::stoi(key.substr(topicKey.size()));
    topic.dropdown_text->SetPhrase(listTopic[*select_topic]);
    CheckValueUpdate();
}

Task<> ContactPanelInfo::SendEmail() {
    using enum EmailPageController::EMAIL_LINKTYPE;
    const Busy busy;
    const bool isSent = co_await Within(UserManagement::signIn.get_token(), SendContact());
    EmailPageController::instance->SendEmailLink(isSent ? Contact : Exception);
    EmailPageController::instance->OpenEmailPage();
    if (isSent) message_input->Clear();
}

Task<bool> ContactPanelInfo::SendContact() try {
    const auto typed = [](const Field& field) { return field->input->Value(); };
    co_await SendToBuilder({.subject = "Contact From " + typed(name_input),
                            .name = typed(name_input),
                            .address = typed(email_input),
                            .topic = listTopic[*select_topic].en,
                            .message = typed(message_input)});
    co_return true;
} catch (const std::exception& error) {
    LogError("TryCatch Exception : {}", error.what());
    co_return false;
}

void EmailPageController::OnCreate() {
    UserManagement::userChanged.Add(this, [this] { CloseEmailPage(); });
}

void EmailPageController::SendEmailLink(EMAIL_LINKTYPE email_linktype) {
    const bool isSent = email_linktype == EMAIL_LINKTYPE::Contact;
    const std::string title = !isSent ? "menu.not-sent" : engine::DoMailsStayHere() ? "menu.sent-nowhere" : "menu.sent";
    icon->SetIcon(isSent ? "mark_email_read" : "cloud_off");
    title_text->SetPhrase(engine::PhraseOf(title));
    detail_text->SetPhrase(engine::PhraseOf(title == "menu.sent-nowhere" ? "account.outbox" : title + "-detail"));
}
