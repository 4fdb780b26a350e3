#pragma once
#include "services/Backend.h"
#include "services/server/Listening.h"

#include <boost/asio/thread_pool.hpp>

namespace boost::asio::ssl {
class context;
}

namespace services {

/// Takes mails into the outbox. It makes itself a certificate at each start, whose private key never leaves the memory.
class SmtpServer {
public:
    /// Mails are written on the threads of `aside`. Writes the certificate for that IP address into a file, for clients
    /// to trust.
    SmtpServer(Backend& backend, Bystanders& bystanders, asio::thread_pool& aside, const std::string& host,
               const std::filesystem::path& certificateFile);
    ~SmtpServer();

    awaitable<void> Serve(tcp::socket socket) const;

private:
    Backend& backend;
    Bystanders& bystanders;
    asio::thread_pool& aside;
    std::unique_ptr<asio::ssl::context> tls;
};

}  // namespace services
