/// The e-mail web service at "/mail", which only writes into the outbox, and callable functions below "/functions".
#pragma once
#include "services/base/Message.h"
#include "services/database/Tree.h"
#include "services/mail/MailRights.h"
#include "services/mail/Outbox.h"

namespace services {

/// Takes the fields to, cc, bcc, subject, types and message, as a multipart form with files or as JSON.
class MailService : public Service {
public:
    MailService(Outbox& outbox, MailRights rights) : outbox(outbox), rights(std::move(rights)) {}

    Intake Admit(const Request& request) override;
    Response Answer(const Request& request) override;

private:
    Outbox& outbox;
    const MailRights rights;
};

/// Knows "sendNotification", which leaves the message in the database for its device, below Push/TOKEN. It
/// serves those who may write there.
class FunctionService : public Service {
public:
    FunctionService(Tree& tree, const Gate& gate) : tree(tree), gate(gate) {}

    Intake Admit(const Request& request) override;
    Response Answer(const Request& request) override;

private:
    Tree& tree;
    const Gate& gate;
    engine::PushKeys pushKeys;
};

}  // namespace services
