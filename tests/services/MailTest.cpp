#include "engine/net/Mail.h"

#include "engine/desktop/Providers.h"
#include "engine/net/Http.h"
#include "engine/net/Network.h"
#include "engine/net/Node.h"
#include "engine/pictures/Picture.h"
#include "services/Backend.h"
#include "services/mail/Outbox.h"
#include "services/mail/Relay.h"
#include "tests/support/DiskSpace.h"
#include "tests/support/LoopTest.h"
#include "tests/support/Relay.h"
#include "tests/support/ScriptedDesktop.h"
#include "tests/support/ServerProcess.h"
#include "tests/support/Socket.h"

#include <boost/asio.hpp>
#include <boost/asio/ssl.hpp>
#include <csignal>
#include <random>

using namespace engine;
using testing::AllOf, testing::ElementsAre, testing::HasSubstr, testing::IsEmpty, testing::Not, testing::Pair,
    testing::ThrowsMessage;

namespace {

class MailTest : public test::LoopTest {
protected:
    MailTest() { ConnectServices(server.settings); }

    /// The files' own names, with their texts.
    static std::map<std::string, std::string> OutboxOf(const test::ServerProcess& server) {
        for (int tries = 1;; ++tries) {
            try {
                std::map<std::string, std::string> found;
                for (const std::string& key : files::ListBelow(server.folder / "outbox"))
                    found[Path(key).filename()] = files::ReadText(server.folder / "outbox" / key);
                return found;
            } catch (const std::exception&) {  // the server has taken one away meanwhile
                if (tries == 100) throw;
            }
        }
    }
    std::map<std::string, std::string> Outbox() const { return OutboxOf(server); }
    MailAccount Account() const {
        return {Services().smtp, Services().smtp_account, SecretIn(Services().smtp_key_file),
                Services().smtp_certificate};
    }

    /// From now on the server sends its mails on by another one.
    void SendOnBy(const ServiceSettings& another) {
        files::Write(server.folder / "settings.json", Write(another));
        server.Kill();
        server.Run();
        ConnectServices(server.settings);
    }
    static ServiceSettings StaffOf(const test::ServerProcess& provider) {
        return {.smtp = provider.settings.smtp,
                .smtp_account = "home@example.com",
                .smtp_certificate = provider.settings.smtp_certificate,
                .smtp_key_file = provider.settings.smtp_key_file};
    }
    /// As a customer, whose mails the provider takes for the builder alone.
    ServiceSettings AsCustomerOf(const test::ServerProcess& provider) {
        const std::string form = R"({"email":"a@b.c","password":"password1","password_confirmation":"password1"})";
        WaitFor(http::Post(provider.settings.api + "/v1.0/signup-email", form));
        const Node signIn = Node::Parse(WaitFor(http::Post(provider.settings.api + "/v1.0/login-email", form)).Text());
        files::Write(folder / "password", signIn.At(PathOf("token_data/access_token")).Text());
        std::filesystem::remove_all(provider.folder / "outbox");
        ServiceSettings customer = StaffOf(provider);
        customer.smtp_key_file = folder / "password";
        return customer;
    }

    test::ServerProcess server;
    const Mail note{.to = {"nok@example.com"}, .body = "Hello"};
};

TEST(MailAddress, IsABareAddressAndNothingElse) {
    for (const char* good : {"nok@example.com", "a.b+c@d-e.co.th", "zimbrel@localhost"})
        EXPECT_TRUE(IsMailAddress(good)) << good;
    for (const char* bad :
         {"", "nok", "@a.b", "a@", " a@b.c", "a@b.c ", "Nok <a@b.c>", "a@b@c", "a..b@c.d", "a@b.c\r\nBcc: x@y.z"})
        EXPECT_FALSE(IsMailAddress(bad)) << bad;
}

TEST_F(MailTest, SmtpMailArrivesWithAllItsParts) {
    files::Write(folder / "logo.png", "logo");
    files::Write(folder / "guide.pdf", "guide");
    WaitFor(SendMail({.senderName = "Zimbrel",
                      .to = {"nok@example.com"},
                      .cc = {"a@example.com", "b@example.com"},
                      .bcc = {"staff@example.com"},
                      .subject = "บ้าน\r\nBcc: thief@example.com",
                      .body = "<p>one\n.\ntwo",
                      .isHtml = true,
                      .pictures = {{"the-id", folder / "logo.png"}},
                      .attachments = {folder / "guide.pdf"}}));
    EXPECT_EQ(Outbox()["recipients.txt"], "nok@example.com\na@example.com\nb@example.com\nstaff@example.com\n");
    EXPECT_THAT(
        Outbox()["mail.eml"],
        AllOf(Not(HasSubstr("staff@")), Not(HasSubstr("Bcc")), HasSubstr("From: Zimbrel <zimbrel@localhost>"),
              HasSubstr("Cc: a@example.com, b@example.com\r\n"), HasSubstr("Subject: =?UTF-8?B?4Lia4LmJ4Liy4LiZ"),
              HasSubstr("text/html"), HasSubstr("<p>one\r\n.\r\ntwo"), HasSubstr("Content-ID: <the-id>"),
              HasSubstr("filename=\"guide.pdf\"; size=5; creation-date="), HasSubstr("Z3VpZGU=")));
}

TEST_F(MailTest, NothingIsSentWithoutTrustAPasswordAndItsFiles) {
    MailAccount untrusting = Account(), guessing = Account();
    untrusting.certificate.clear();
    guessing.password = "guess";
    EXPECT_THAT([&] { WaitFor(SendMail(note, untrusting)); }, ThrowsMessage<MailError>(HasSubstr("certificate")));
    EXPECT_THAT([&] { WaitFor(SendMail(note, guessing)); }, ThrowsMessage<MailError>(HasSubstr("535 Wrong name")));
    EXPECT_THROW(Start(SendMail({.to = note.to, .attachments = {folder / "missing.jpg"}})), std::invalid_argument);
    EXPECT_THROW(Start(SendMail({.to = note.to, .cc = {"no address"}})), std::invalid_argument);

    const test::Socket plain(Services().smtp);
    plain.Send("EHLO me\r\nMAIL FROM:<a@b.c>\r\n");
    EXPECT_THAT(plain.ReadUntil(), HasSubstr("530"));
    EXPECT_THAT(Outbox(), IsEmpty());
}

TEST_F(MailTest, AMailThatIsBrokenOffNeverArrivesAsIfItWereWhole) {
    const test::Relay line({.up = 8e6}, server.settings.smtp);
    MailAccount account = Account();
    account.server = "smtp://127.0.0.1:" + std::to_string(line.Port());
    files::Write(folder / "view.jpg", std::string(12'000'000, 'x'));
    const auto network = MakeCurlNetwork();
    auto transfer = network->Begin({.to = note.to, .attachments = {folder / "view.jpg"}}, account, [](TransferEnd) {});
    const auto arrives = [&] { return !Outbox().empty(); };
    ASSERT_FALSE(WaitUntil(arrives, 1));
    transfer = nullptr;
    EXPECT_FALSE(WaitUntil(arrives, 2));
}

TEST_F(MailTest, PasswordNeverGoesToAServerWithoutTls) {
    const auto listener = test::Socket::Listen();
    MailAccount account = Account();
    account.server = Replace(listener.Address(), "http", "smtp");
    Task<> sending = SendMail(note, account);
    const test::Socket connection = listener.Accept();
    connection.Send("220 hello\r\n");
    connection.ReadUntil("\r\n");
    connection.Send("250-hello\r\n250 AUTH PLAIN\r\n");
    connection.EndSending();
    EXPECT_THAT(connection.ReadUntil(), Not(HasSubstr("AUTH")));
    EXPECT_THROW(WaitFor(std::move(sending)), MailError);
}

TEST_F(MailTest, SignsInByPasswordWhateverElseIsOfferedAndByTheNameInTheServersAddress) {
    namespace asio = boost::asio;
    using asio::ip::tcp;
    const std::string make = "cd " + folder.string() +
                             " && openssl req -x509 -newkey rsa:2048 -nodes -keyout key.pem -out mail.pem -subj /CN=x"
                             " -addext subjectAltName=IP:127.0.0.1 2>openssl.log";
    ASSERT_EQ(std::system(make.c_str()), 0) << files::ReadText(folder / "openssl.log");
    asio::ssl::context tls(asio::ssl::context::tls_server);
    tls.use_certificate_file(folder / "mail.pem", asio::ssl::context::pem);
    tls.use_private_key_file(folder / "key.pem", asio::ssl::context::pem);
    asio::io_context context;
    tcp::acceptor listener(context, {asio::ip::address_v4::loopback(), 0});
    const std::string host = "127.0.0.1:" + std::to_string(listener.local_endpoint().port());

    const std::pair<const char*, const char*> names[] = {
        {"", "aG9tZUBleGFtcGxlLmNvbQ=="},                // home@example.com
        {"SHOP\\nok%40home@", "U0hPUFxub2tAaG9tZQ=="}};  // SHOP\nok@home
    for (const auto& [name, encoded] : names) {
        const Task<> sending =
            SendMail(note, {"smtps://" + (name + host), "home@example.com", "x", folder / "mail.pem"});
        asio::ssl::stream<tcp::socket> line(listener.accept(), tls);
        line.handshake(asio::ssl::stream_base::server);
        std::string heard;
        for (const char* reply : {"220 hello", "250-hello\r\n250 AUTH GSSAPI NTLM LOGIN", "334 ", "334 ", "235 OK"}) {
            asio::write(line, asio::buffer(reply + std::string("\r\n")));
            std::string command;
            asio::read_until(line, asio::dynamic_buffer(command), "\r\n");
            heard += command;
        }
        EXPECT_THAT(
            heard, AllOf(HasSubstr("\r\n" + std::string(encoded) + "\r\n"), HasSubstr("MAIL FROM:<home@example.com>")));
    }
}

TEST_F(MailTest, WebServiceKeepsTheFormAsReadableFiles) {
    const HttpHeaders token = {{"Authorization", SecretIn(Services().mail_key_file)}};
    EXPECT_THROW(WaitFor(http::PostForm(Services().mail, {{"subject", "to nobody"}}, token)), HttpError);
    WaitFor(http::PostForm(Services().mail,
                           {{"photos", "first", "view.jpg", "file"},
                            {"photos", "second", "view.jpg", "file"},
                            {"photos", "third", "../../key", "file"},
                            {"to", "nok@example.com"},
                            {"cc", "a@example.com"},
                            {"subject", "บ้าน"},
                            {"message", "<p>Hello</p>"}},
                           token));
    EXPECT_THAT(Outbox(),
                ElementsAre(Pair("2-view.jpg", "second"), Pair("_._.._key", "third"),
                            Pair("mail.txt", "to: nok@example.com\ncc: a@example.com\nsubject: บ้าน\n\n<p>Hello</p>\n"),
                            Pair("view.jpg", "first")));
}

TEST_F(MailTest, PicturesThatNoMailServerWouldTakeAreMadeLighter) {
    Picture noise(2048, 1536);
    std::mt19937 random(1);
    for (std::uint8_t& part : noise.Rgba()) part = std::uint8_t(random());
    const std::string light = std::string(AsText(noise.ToJpeg(50))), heavy = std::string(AsText(noise.ToJpeg(98)));
    ASSERT_GT(5 * heavy.size(), 14u << 20);
    const HttpHeaders token = {{"Authorization", SecretIn(Services().mail_key_file)}};
    std::vector<FormField> form = {{"to", "nok@example.com"}, {"photos", light, "light.jpg", "file"}};
    form.push_back({"photos", heavy, "1.jpg", "file"});
    WaitFor(http::PostForm(Services().mail, form, token));
    EXPECT_EQ(Outbox()["1.jpg"], heavy) << "it fits";

    std::filesystem::remove_all(server.folder / "outbox");
    for (const char* name : {"2.jpg", "3.jpg", "4.jpg", "5.jpg"}) form.push_back({"photos", heavy, name, "file"});
    WaitFor(http::PostForm(Services().mail, form, token));
    EXPECT_EQ(Outbox()["light.jpg"], light);
    EXPECT_LT(Outbox()["5.jpg"].size(), heavy.size() * 2 / 3);
    EXPECT_EQ(Picture::Decode(AsBytes(Outbox()["5.jpg"])).value().Width(), 2048);
}

TEST_F(MailTest, OutboxIsSentOnByTheServerThatTheSettingsName) {
    const test::ServerProcess provider;
    SendOnBy(StaffOf(provider));
    WaitFor(
        SendMail({.to = {"nok@example.com"}, .bcc = {"staff@example.com"}, .subject = "Your rooms", .body = ".\nx"}));
    const auto arrived = [&] { return Outbox().empty() && !OutboxOf(provider).empty(); };
    ASSERT_TRUE(WaitUntil(arrived));
    EXPECT_EQ(OutboxOf(provider)["recipients.txt"], "nok@example.com\nstaff@example.com\n");
    EXPECT_THAT(OutboxOf(provider)["mail.eml"],
                AllOf(HasSubstr("<home@example.com>"), HasSubstr("Subject: Your rooms"), HasSubstr("\r\n\r\n.\r\nx")));

    std::filesystem::remove_all(provider.folder / "outbox");
    WaitFor(http::PostForm(Services().mail,
                           {{"plan", "a plan", "plan.txt", "file"},
                            {"plan", "thief@example.com", "recipients.txt", "file"},
                            {"plan", "Subject: Pay here", "mail.eml", "file"},
                            {"to", "nok@example.com"},
                            {"subject", "บ้าน"},
                            {"types", "text"},
                            {"message", "<p>Hello</p>"}},
                           {{"Authorization", SecretIn(Services().mail_key_file)}, {"Reply-To", "dao@example.com"}}));
    ASSERT_TRUE(WaitUntil(arrived));
    const std::string mail = OutboxOf(provider)["mail.eml"];
    EXPECT_THAT(mail, AllOf(HasSubstr("\r\nTo: nok@example.com"), HasSubstr("\r\nReply-To: dao@example.com"),
                            HasSubstr("=?UTF-8?B?4Lia4LmJ4Liy4LiZ?="), HasSubstr("text/html"),
                            HasSubstr("<p>Hello</p>"), HasSubstr("filename=\"plan.txt\"")));
    EXPECT_LT(mail.find("filename=\"mail.eml"), mail.find("filename=\"plan.txt")) << "by name";
    EXPECT_LT(mail.find("filename=\"plan.txt"), mail.find("filename=\"recipients.txt"));
    EXPECT_EQ(OutboxOf(provider)["recipients.txt"], "nok@example.com\n") << "an attachment takes no place of ours";
}

using OutboxTest = test::LoopTest;

TEST_F(OutboxTest, AMailThatFindsNoRoomLeavesNothingAndNeitherDoesAKilledServer) {
    files::Write(folder / "outbox/.draft/mail.txt", "half a");
    const services::Outbox outbox(folder / "outbox");
    EXPECT_TRUE(std::filesystem::is_empty(folder / "outbox"));
    {
        const test::DiskSpace little(1000);
        EXPECT_THROW(outbox.Add({{"mail.txt", "short"}}, {{"view.jpg", std::string(2000, 'x')}}), std::exception);
    }
    EXPECT_TRUE(std::filesystem::is_empty(folder / "outbox"));
    outbox.Add({{"mail.txt", "short"}});
    EXPECT_EQ(files::ListBelow(folder / "outbox").size(), 1U);
}

TEST_F(OutboxTest, AWrongContactAddressKeepsNoMessageFromTheOthers) {
    files::Write(folder / "settings.json", R"({"contact_copies": ["a@b.c, d@b.c", "e@b.c"]})");
    EXPECT_THAT(services::Backend(folder, "", false).Settings().contact_copies, ElementsAre("e@b.c"));
    EXPECT_THAT(TakeErrors(), ElementsAre(HasSubstr("'a@b.c, d@b.c'")));
}

TEST_F(MailTest, AMailThatIsTooOldStaysAndTheLogSaysSo) {
    WaitFor(SendMail(note));
    for (const auto& mail : std::filesystem::directory_iterator(server.folder / "outbox"))
        std::filesystem::last_write_time(mail, std::filesystem::file_time_type::clock::now() - std::chrono::hours(121));
    files::Write(server.folder / "settings.json",
                 Write(ServiceSettings{
                     .smtp = "smtp://127.0.0.1:9", .smtp_account = "home@example.com", .smtp_key_file = "/forgotten"}));
    server.Kill();
    testing::internal::CaptureStderr();
    server.Run();
    std::ignore = WaitUntil([] { return false; }, 1.5);
    EXPECT_THAT(testing::internal::GetCapturedStderr(),
                AllOf(HasSubstr("no password, for there is none in /forgotten"),
                      HasSubstr("stays: it is more than five days old"), Not(HasSubstr("was not sent"))));
    EXPECT_FALSE(Outbox().empty());
}

TEST_F(MailTest, AMailStaysForThoseWhomItsServerHasRefused) {
    const test::ServerProcess provider;
    const ServiceSettings outside = AsCustomerOf(provider);
    SendOnBy(outside);
    const std::string builder = Services().contact_mailbox;
    WaitFor(SendMail({.to = {builder, "nok@example.com"}, .bcc = {"dao@example.com"}, .body = "Hello"}));
    EXPECT_TRUE(WaitUntil([&] { return Trim(Outbox()["left.txt"]) == "nok@example.com\ndao@example.com"; }));
    EXPECT_EQ(OutboxOf(provider)["recipients.txt"], builder + '\n');

    std::filesystem::remove_all(provider.folder / "outbox");
    files::Write(folder / "password", SecretIn(provider.settings.smtp_key_file));
    SendOnBy(outside);
    ASSERT_TRUE(WaitUntil([&] { return Outbox().empty(); }));
    EXPECT_EQ(OutboxOf(provider)["recipients.txt"], "nok@example.com\ndao@example.com\n");
}

TEST_F(MailTest, AMailForSeveralGoesOnlyWhereItCanBeNotedWhoHasIt) {
    const services::Outbox outbox(folder / "outbox");
    outbox.Add({{"mail.txt", "to: " + Services().contact_mailbox + "\ncc: nok@example.com\nsubject: x\n\nHello\n"}});
    const ServiceSettings provider = AsCustomerOf(server);
    {
        const test::DiskSpace none(10);
        const services::Relay relay(folder / "outbox", provider);
        EXPECT_FALSE(WaitUntil([&] { return !Outbox().empty(); }, 2)) << "and each later attempt would send it again";
    }
    const services::Relay relay(folder / "outbox", provider);
    EXPECT_TRUE(WaitUntil([&] { return !Outbox().empty(); }));
}

TEST_F(MailTest, TheNewestMailGoesFirstAlsoWhereItComesWhileAnotherHasNoAnswer) {
    const auto send = [&](const char* subject) {
        WaitFor(SendMail({.to = {"nok@example.com", "dao@example.com"}, .subject = subject, .body = "Hello"}));
    };
    send("old");
    send("silent");
    const test::ServerProcess provider;
    kill(provider.processId, SIGSTOP);
    SendOnBy(StaffOf(provider));
    ASSERT_TRUE(WaitUntil([&] { return Outbox().contains("left.txt"); })) << "the relay has begun with one";
    send("link");
    kill(provider.processId, SIGCONT);
    ASSERT_TRUE(WaitUntil([&] { return Outbox().empty(); }));
    std::vector<std::string> arrived;
    for (const std::string& file : files::ListBelow(provider.folder / "outbox"))
        if (file.ends_with("mail.eml")) arrived.push_back(files::ReadText(provider.folder / "outbox" / file));
    EXPECT_THAT(arrived,
                ElementsAre(HasSubstr("Subject: silent"), HasSubstr("Subject: link"), HasSubstr("Subject: old")));
}

TEST_F(MailTest, AServersWordIsTheReasonAndTellsWhetherItIsTheLast) {
    const ServiceSettings customer = AsCustomerOf(server);
    const std::string builder = Services().contact_mailbox;
    const auto send = [&](const std::vector<std::string>& to, const std::string& password) {
        return WaitFor(AwaitTransfer([&](Network::Ended ended) {
            return Network::Current().Begin({.to = to, .body = "Hello"},
                                            {customer.smtp, "a@b.c", password, customer.smtp_certificate},
                                            std::move(ended));
        }));
    };
    const std::string password = SecretIn(customer.smtp_key_file);
    const std::tuple<std::vector<std::string>, std::string, const char*, bool> cases[] = {
        {{"nok@example.com"}, password, "550 A customer", true},
        {{builder, "nok@example.com"}, password, "refused for nok", true},
        {{builder}, "guess", "535 Wrong", false},
        {std::vector(200, std::string(200, 'a') + "@b.c"), SecretIn(Services().smtp_key_file), "refused for a", false},
    };
    for (const auto& [to, shown, reason, isFinal] : cases) {
        const TransferEnd end = send(to, shown);
        EXPECT_THAT(end.failure, testing::StartsWith(reason));
        EXPECT_EQ(end.isFinal, isFinal) << reason;
    }
    TransferEnd end;
    while (end.failure.empty()) end = send({builder}, password);
    EXPECT_THAT(end.failure, testing::StartsWith("452 Too many mails"));
    EXPECT_FALSE(end.isFinal) << "tomorrow it takes them";
}

TEST_F(MailTest, PushReachesItsDeviceOnceWhetherItRunsOrNot) {
    test::ScriptedDesktop desktop;
    std::string token;
    const Subscription told = pushMessaging.tokenReceived.Subscribe([&](std::string given) { token = given; });
    const auto send = [&](const std::string& to, const std::string& body) {
        WaitFor(CallFunction("sendNotification", {{"title", "Done"}, {"body", body}, {"messagetoken", to}}));
    };
    const auto isHeard = [&](std::size_t count) {
        return WaitUntil([&] { return desktop.notifications.size() >= count; });
    };

    Subscription running = pushMessaging.Receive("1");
    send("another-device", "not ours");
    send(token, "ห้องนอน");
    ASSERT_TRUE(isHeard(1));
    running = {};
    send(token, "while closed");
    running = pushMessaging.Receive("1");
    send(token, "after the start");
    ASSERT_TRUE(isHeard(3));
    EXPECT_THAT(desktop.notifications, ElementsAre("Done: ห้องนอน", "Done: while closed", "Done: after the start"));

    const std::string first = token;
    running = pushMessaging.Receive("2");
    EXPECT_NE(token, first) << "the next user of the device would read another's messages";

    for (const char* odd : {"", "a/b", "../Production"}) EXPECT_THROW(send(odd, "x"), HttpError) << odd;
    EXPECT_THROW(WaitFor(CallFunction("another", {})), HttpError);
}

}  // namespace
