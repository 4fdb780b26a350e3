/// Sends the outbox's mails on by an SMTP server, and removes each that has been taken.
#pragma once
#include "engine/net/Mail.h"
#include "engine/net/Services.h"

#include <thread>

namespace services {

/// What could not be sent is tried again every few minutes for five days, new mails first; what was refused for good,
/// at the next start. After that it stays in the outbox.
class Relay {
public:
    /// `settings` name the server, the account and the files with its password and, perhaps, its certificate.
    /// Throws where the account is of no use.
    Relay(std::filesystem::path outbox, const engine::ServiceSettings& settings);

private:
    void Run(const std::stop_token& stop) const;

    const std::filesystem::path outbox;
    const engine::MailAccount account;
    const std::jthread thread;
};

}  // namespace services
