#pragma once
#include "core/Common.h"
#include "engine/ui/Phrase.h"

namespace engine {
class InputField;
class Text;
}  // namespace engine

namespace Zimbrel_Zaduv {

class LoginController;

/// The page about links by mail: a form that asks for a new password, and a panel that sends the user to the mailbox.
class ForgetPasswordController : public Component {
public:
    enum class EMAIL_LINKTYPE { Signup, ForgetPassword };

    Ref<LoginController> loginController;  ///< set by the sign-in page
    Ref<GameObject> console_panel, email_panel;
    Ref<engine::InputField> email_input;
    Ref<engine::Text> detail_text;
    Ref<engine::Text> resend_text;  ///< of the button, which after a sign-up gets another kind of link
    Ref<GameObject> outbox_note;    ///< shown with the local services, whose mails reach no mailbox

    void ClickForgetPassword();
    /// Takes the address over from the sign-in form, where that has a good one.
    void LinkEmailLogin();
    void ClickSend();
    void ResendEmailLink();
    void SendEmailLink(EMAIL_LINKTYPE email_linktype);
    void TellOfLastLink(const engine::Phrase& text);  ///< in place of a new one
    void BackToSignin();

    MORE_FIELDS(Component, console_panel, email_panel, email_input, detail_text, resend_text, outbox_note)
    OPERATIONS(Component, ClickForgetPassword, ClickSend, ResendEmailLink, BackToSignin)
};

}  // namespace Zimbrel_Zaduv
