#pragma once
#include "engine/ui/Phrase.h"
#include "screens/account/menu/MenuChoice.h"
#include "ui/widgets/IDropable.h"

namespace engine {
class Button;
}
class InputFieldInfo;

/// The form by which the user writes to the builder.
class ContactPanelInfo : public Component, public IDropable {
public:
    using Field = Ref<InputFieldInfo>;

    Field name_input, email_input, message_input;
    MenuChoice topic;
    List<engine::Phrase> listTopic;  ///< the mail names the English one
    Ref<engine::Button> send_button;

    /// An empty form, with what the signed-in user's profile already says.
    void SetupContact();
    // Each marks its field, when the user leaves that.
    void SetName();
    void SetEmail();
    void SetMessage();
    void CheckValueUpdate();
    /// A message that did not get through stays in the form.
    Task<> SendEmail();

    void OpenDropdown() override;
    void CloseDropdown() override { topic.Close(); }
    Vector3 GetDropdownPosition() override { return topic.Position(); }
    void SelectDropdown(const std::string& key) override;

    void OnCreate() override;
    void OnEnable() override;
    MORE_FIELDS(Component, name_input, email_input, message_input, topic, listTopic, send_button)
    OPERATIONS(Component, SetName, SetEmail, SetMessage, CheckValueUpdate, SendEmail, OpenDropdown)

private:
    Task<bool> SendContact();

    std::optional<int> select_topic;
    bool isSetUp = false;  ///< for the present user
};

/// The page that says whether a message has been sent.
class EmailPageController : public Component {
public:
    enum class EMAIL_LINKTYPE { Contact, Exception };
    static inline Ref<EmailPageController> instance;

    Ref<GameObject> panel;
    Ref<engine::Text> icon, title_text, detail_text;

    void SendEmailLink(EMAIL_LINKTYPE email_linktype);
    void OpenEmailPage() { panel->SetActive(true); }
    void CloseEmailPage() { panel->SetActive(false); }

    void OnCreate() override;
    MORE_FIELDS(Component, panel, icon, title_text, detail_text)
    OPERATIONS(Component, CloseEmailPage)
};
