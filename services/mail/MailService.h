/// The e-mail web service at "/mail", and callable functions below "/functions". Both only write into the outbox.
#pragma once
#include "services/base/Message.h"
#include "services/mail/Outbox.h"

namespace services {

/// Takes the fields to, cc, bcc, subject, types and message, as a multipart form with files or as JSON.
class MailService : public Service {
public:
    MailService(const Outbox& outbox, std::string key) : outbox(outbox), key(std::move(key)) {}

    Intake Admit(const Request& request) override;
    Response Answer(const Request& request) override;

private:
    const Outbox& outbox;
    const std::string key;
};

/// Knows "sendNotification".
class FunctionService : public Service {
public:
    FunctionService(const Outbox& outbox, std::string key) : outbox(outbox), key(std::move(key)) {}

    Intake Admit(const Request& request) override;
    Response Answer(const Request& request) override;

private:
    const Outbox& outbox;
    const std::string key;
};

}  // namespace services
