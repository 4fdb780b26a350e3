/// What a customer reads outside of the application: the mails about their account, and the pages behind their links.
/// The texts stand in content/texts/mail.yaml.
#pragma once
#include "engine/ui/Phrase.h"
#include "services/base/Message.h"

namespace services {

/// That of the mail whose link was opened, or else the first of ours that the client names.
engine::Language LanguageOf(const Request& request);

/// As the outbox keeps it. `text` names the subject, and `text` with "-detail" what stands above the link.
std::string LinkMail(const std::string& to, const std::string& text, const std::string& link,
                     engine::Language language);

/// Its heading is the text of that name.
Response Page(const std::string& text, const std::string& content, engine::Language language, int status = 200);
/// With the text "-detail" below the heading.
Response Notice(const std::string& text, engine::Language language, int status = 200);
Response NewPasswordPage(engine::Language language, int status = 200);

}  // namespace services
