#include "screens/account/menu/BuilderMail.h"

#include "core/helpers/HelpTool.h"
#include "core/state/SettingApp.h"
#include "engine/base/Markup.h"
#include "engine/net/Http.h"
#include "engine/net/Mail.h"
#include "engine/net/Services.h"

namespace Zimbrel_Zaduv {

static std::string AsHtml(const std::string& text) { return engine::Replace(engine::EscapeMarkup(text), "\n", "<br>"); }

Task<> SendToBuilder(BuilderMail mail) {
    const engine::ServiceSettings& services = engine::Services();
    std::vector<engine::FormField> form{{"to", services.contact_mailbox}};
    if (!SettingApp::instance->appInfo->isBeta)
        for (const std::string& address : services.contact_copies) form.push_back({"cc", address});
    form.push_back({"subject", HelpTool::ReplaceNewLine(mail.subject, " ")});
    form.push_back({"types", "html"});
    form.push_back(
        {"message", fmt::format("<p>Name : {}<br>Email : {}<br>Topic : {}<br>Message : {}</p>", AsHtml(mail.name),
                                AsHtml(mail.address), AsHtml(mail.topic), AsHtml(mail.message))});
    engine::HttpHeaders headers{{"Authorization", engine::Credential(services.mail_key_file)}};
    if (engine::IsMailAddress(mail.address)) headers.push_back({"Reply-To", mail.address});
    co_await engine::http::Send({.method = "POST",
                                 .url = services.mail,
                                 .headers = std::move(headers),
                                 .form = std::move(form),
                                 .user = services.mail_key_file.empty() ? engine::UserToken() : "",
                                 .longestSilence = engine::silence::ofWebApi});
}

}  // namespace Zimbrel_Zaduv
