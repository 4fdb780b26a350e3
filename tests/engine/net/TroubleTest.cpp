/*
 * Checks how failures are sorted into Trouble values, and which of these may pass. The in-memory
 * services provoke a failure, the task is run to its end, and the exception it throws goes to
 * TroubleOf. A table covers single HTTP answers, while later checks go through the database, the
 * pretended online state and file storage. The storage test also counts how often userRefused is
 * raised while the user's token is valid, outdated and gone.
 */
#include "engine/net/Trouble.h"

#include "engine/device/Device.h"
#include "engine/net/Storage.h"
#include "services/Backend.h"
#include "tests/support/LoopTest.h"
#include "tests/support/MemoryServices.h"

#include <system_error>

using namespace engine;
using test::MemoryServices;

namespace {

class TroubleTest : public test::LoopTest {
protected:
    // Takes back the pretended state, so that the offline state set by a test does not reach the
    // tests after it.
    ~TroubleTest() override { device::PretendOnline({}); }

    // Judges the exception that ends the task. A task that succeeds is itself a test failure, and
    // Other is then returned only to have a value.
    template <class T> Trouble Of(Task<T> task) {
        try {
            Finish(std::move(task));
        } catch (const std::exception& error) {
            return TroubleOf(error);
        }
        ADD_FAILURE() << "nothing failed";
        return Trouble::Other;
    }

    MemoryServices services;
};

TEST_F(TroubleTest, EachFailureIsJudgedAlikeWhoeverAsks) {
    const HttpRequest read{.url = "http://services.test/a"};
    const HttpRequest write{.method = "PUT", .url = read.url, .signing = HttpSigning{}};
    const HttpRequest ofUser{.method = "PUT", .url = read.url, .signing = HttpSigning{}, .user = "ann"};
    // The request counts as much as the answer: a bare 403 is Missing for the unsigned read but
    // Refused for the signed PUT, and with AccessDenied it becomes SignedOut once the request
    // names a user.
    const struct {
        TransferEnd end;
        const HttpRequest& request;
        Trouble trouble;
        bool mayPass;
    } cases[] = {
        {{.failure = "Timeout was reached"}, read, Trouble::Silent, true},
        {MemoryServices::Reply(503), write, Trouble::ServerBusy, true},
        {MemoryServices::Reply(429), read, Trouble::ServerBusy, true},
        {MemoryServices::Reply(401), read, Trouble::SignedOut, false},
        {MemoryServices::Reply(400, R"({"__type":"NotAuthorizedException"})"), write, Trouble::SignedOut, false},
        {MemoryServices::Reply(404), read, Trouble::Missing, false},
        {MemoryServices::Reply(403), read, Trouble::Missing, false},
        {MemoryServices::Reply(403), write, Trouble::Refused, false},
        {MemoryServices::Reply(403, "<Code>RequestTimeTooSkewed</Code>"), write, Trouble::WrongClock, false},
        {MemoryServices::Reply(403, "<Code>AccessDenied</Code>"), ofUser, Trouble::SignedOut, false},
        {MemoryServices::Reply(403, "<Code>SignatureDoesNotMatch</Code>"), ofUser, Trouble::Refused, false},
        {MemoryServices::Reply(412), write, Trouble::Changed, false},
    };
    for (const auto& [end, request, trouble, mayPass] : cases) {
        services.intercept = [&](const HttpRequest&) { return end; };
        EXPECT_EQ(Of(http::Send(request)), trouble) << end.reply.status << end.failure << end.reply.Text();
        EXPECT_EQ(MayPass(trouble), mayPass) << end.reply.status;
    }
    // No answer at all is Silent as long as the device counts as online; the same call is Offline
    // once it does not.
    services.isDown = true;
    EXPECT_EQ(Of(DatabaseRoot().Child("a").Get()), Trouble::Silent);
    device::PretendOnline(false);
    EXPECT_EQ(Of(DatabaseRoot().Child("a").Get()), Trouble::Offline);
    EXPECT_EQ(TroubleOf(std::system_error(ENOSPC, std::generic_category())), Trouble::DiskFull);
}

TEST_F(TroubleTest, AStorageThatRefusesTheUserTellsThatTheirSessionMayHaveEnded) {
    const MemoryServices::User ann = services.AddUser("ann@example.com");
    ConnectServices(Services().ForCustomers());
    int questions = 0;
    const Subscription asked = userRefused.Subscribe([&] { ++questions; });
    const std::string key = fmt::format("Upload/Production/user/{}/profile/a.png", ann.id);
    files::Write(folder / "a", "picture");
    SetUserToken(ann.token);
    const Storage known;
    // This Put must succeed, so that the storage has already worked with the token before the
    // password change makes that token useless.
    Finish(known.Put("zimbrel", key, folder / "a"));
    EXPECT_EQ(questions, 0);
    services.Backend().accounts.SetPassword(ann.id, "another-one", "");
    for (const Storage& storage : {known, Storage()}) {  // with credentials from before, and without any
        EXPECT_EQ(Of(storage.Put("zimbrel", key, folder / "a")), Trouble::SignedOut);
        // Reads the count and resets it, so each of the two storages has to raise userRefused
        // exactly once by itself.
        EXPECT_EQ(std::exchange(questions, 0), 1);
    }
    SetUserToken("");  // what is still refused after the sign-out concerns nobody
    EXPECT_EQ(Of(known.Delete("zimbrel", key)), Trouble::SignedOut);
    EXPECT_EQ(questions, 0);
}

}  // namespace
