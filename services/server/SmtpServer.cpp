/*
 * Receives mail over SMTP, first in plain text and then, once the dialogue asks for it, over TLS
 * on the same socket. Serve owns the connection and one dialogue that lives through both phases;
 * Talk feeds it line by line and sends its replies. The certificate is made and written out in the
 * constructor, before any connection can need it. Everything runs on the loop's thread except the
 * line that ends a mail, which is handled on a worker.
 */
#include "services/server/SmtpServer.h"

#include "services/base/Secrets.h"
#include "services/mail/SmtpDialogue.h"

#include <openssl/x509v3.h>
#include <boost/asio/bind_executor.hpp>
#include <boost/asio/post.hpp>
#include <boost/asio/read_until.hpp>
#include <boost/asio/ssl.hpp>
#include <boost/asio/write.hpp>
#include <boost/beast/core/tcp_stream.hpp>

namespace services {

namespace {

using Then = SmtpDialogue::Then;
constexpr std::size_t mostUnread = 64 << 10;  ///< bytes; no line may be longer
constexpr auto longestSilence = std::chrono::seconds(60);
constexpr long certificateDays = 3650;

// Takes ownership of what an OpenSSL call has made and turns its null into an exception, so
// callers need not check.
template <class T> auto Own(T* thing, void (*free)(T*)) {
    if (!thing) throw std::runtime_error("cannot make the mail server's certificate");
    return std::unique_ptr<T, void (*)(T*)>(thing, free);
}

/// Returns the certificate's text.
std::string GiveCertificate(SSL_CTX* context, const std::string& host) {
    constexpr long day = 24 * 3600;
    const auto key = Own(EVP_EC_gen("P-256"), EVP_PKEY_free);
    const auto owned = Own(X509_new(), X509_free);
    X509* certificate = owned.get();
    X509_set_version(certificate, X509_VERSION_3);
    ASN1_INTEGER_set(X509_get_serialNumber(certificate), std::time(nullptr));
    // Valid from a day ago, so that a client whose clock is somewhat behind accepts it too.
    X509_gmtime_adj(X509_getm_notBefore(certificate), -day);
    X509_gmtime_adj(X509_getm_notAfter(certificate), certificateDays * day);
    X509_NAME* name = X509_get_subject_name(certificate);
    X509_NAME_add_entry_by_txt(name, "CN", MBSTRING_ASC, reinterpret_cast<const unsigned char*>("zimbrel-services"), -1,
                               -1, 0);
    // Issuer and subject are the same and the key signs itself, so a client has to be given this
    // very certificate to trust it.
    X509_set_issuer_name(certificate, name);
    X509_set_pubkey(certificate, key.get());
    // Clients that connect to an IP address compare it with this entry, not with the common name
    // above.
    const auto address =
        Own(X509V3_EXT_conf_nid(nullptr, nullptr, NID_subject_alt_name, ("IP:" + host).c_str()), X509_EXTENSION_free);
    X509_add_ext(certificate, address.get(), -1);
    const auto text = Own(BIO_new(BIO_s_mem()), BIO_free_all);
    // Signing comes after all fields are set, since the signature covers them. The context takes
    // its own references to certificate and key, so both may be freed here.
    if (!X509_sign(certificate, key.get(), EVP_sha256()) || !SSL_CTX_use_certificate(context, certificate) ||
        !SSL_CTX_use_PrivateKey(context, key.get()) || !PEM_write_bio_X509(text.get(), certificate))
        throw std::runtime_error("cannot make the mail server's certificate");
    char* start = nullptr;
    const long size = BIO_get_mem_data(text.get(), &start);
    return {start, std::size_t(size)};
}

/// Until the dialogue wants TLS or the end. What was sent ahead in plain text is dropped then. `stay` ends with the
/// sign-in.
template <class Stream>
awaitable<Then> Talk(Stream& stream, SmtpDialogue& dialogue, std::shared_ptr<void>& stay, asio::thread_pool& aside) {
    std::string unread;
    for (;;) {
        boost::beast::get_lowest_layer(stream).expires_after(longestSilence);
        // May bring several lines or part of one. From "NOOP\r\nDA" the loop below takes "NOOP",
        // `start` becomes 6, and "DA" stays for the next read. A line that outgrows the limit
        // makes this throw, which ends the connection.
        co_await asio::async_read_until(stream, asio::dynamic_buffer(unread, mostUnread), "\r\n", use_awaitable);
        std::size_t start = 0;
        for (std::size_t end; (end = unread.find("\r\n", start)) != std::string::npos; start = end + 2) {
            const std::string_view line = std::string_view(unread).substr(start, end - start);
            const bool mayWait = line == ".";  // for the disk, which the mail has to reach
            if (mayWait) co_await asio::post(asio::bind_executor(aside, use_awaitable));
            SmtpDialogue::Reply reply;
            try {
                reply = dialogue.Take(line);
            } catch (const std::exception& error) {
                std::fprintf(stderr, "a mail was not kept: %s\n", error.what());
                reply = {"451 The mail could not be kept\r\n", Then::Close};
            }
            // Back to the loop's thread before `stay` or the stream is touched: the list of
            // bystanders has no lock.
            if (mayWait) co_await asio::post(use_awaitable);
            if (dialogue.HasSignedIn()) stay = nullptr;
            if (!reply.text.empty()) co_await asio::async_write(stream, asio::buffer(reply.text), use_awaitable);
            if (reply.then != Then::GoOn) co_return reply.then;
        }
        unread.erase(0, start);
    }
}

}  // namespace

SmtpServer::SmtpServer(Backend& backend, Bystanders& bystanders, asio::thread_pool& aside, const std::string& host,
                       const std::filesystem::path& certificateFile)
    : backend(backend),
      bystanders(bystanders),
      aside(aside),
      tls(std::make_unique<asio::ssl::context>(asio::ssl::context::tls_server)) {
    WritePrivately(certificateFile, GiveCertificate(tls->native_handle(), host));
}

SmtpServer::~SmtpServer() = default;

awaitable<void> SmtpServer::Serve(tcp::socket socket) const {
    asio::ssl::stream<boost::beast::tcp_stream> secure(std::move(socket), *tls);
    auto& plain = secure.next_layer();
    SmtpDialogue dialogue(backend.outbox, backend.smtp);
    // Declared after `secure`, so it goes first and the list never holds a callback to a stream
    // that is gone. Closing makes the pending read fail, which ends this coroutine.
    std::shared_ptr<void> stay = bystanders.Add([&plain] { plain.close(); });
    co_await asio::async_write(plain, asio::buffer(SmtpDialogue::greeting), use_awaitable);
    if (co_await Talk(plain, dialogue, stay, aside) != Then::BeginTls) co_return;
    co_await secure.async_handshake(asio::ssl::stream_base::server, use_awaitable);
    co_await Talk(secure, dialogue, stay, aside);
}

}  // namespace services
