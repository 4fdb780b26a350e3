/*
 * Tests the object storage from the client's call down to the bytes of a signed request.
 * StorageTest starts a server process, connects the program to it and sends uploads, plain reads
 * and requests with right and wrong signatures over HTTP. The tests of upload limits and most of
 * those of credentials use services in memory instead, where a request can be handed directly to
 * the backend or answered by an interceptor. That makes it possible to stop between admission and
 * answer, and to play a server with another clock or other keys.
 */
#include "engine/net/Storage.h"

#include "engine/net/Node.h"
#include "services/Backend.h"
#include "services/base/Secrets.h"
#include "services/storage/Signature.h"
#include "tests/support/LoopTest.h"
#include "tests/support/MemoryServices.h"
#include "tests/support/ServerProcess.h"
#include "tests/support/Socket.h"

#include <regex>

using namespace engine;
using testing::ElementsAre, testing::HasSubstr, testing::ThrowsMessage;

namespace {

class StorageTest : public test::LoopTest {
protected:
    // The server is a member and therefore runs before this body asks for its settings.
    StorageTest() { ConnectServices(server.settings); }

    // The same file serves each upload, so the call has to wait until one is finished before the
    // next overwrites it.
    void Put(const std::string& key, const std::string& content) {
        files::Write(folder / "upload", content);
        WaitFor(storage.Put(Services().bucket, key, folder / "upload"));
    }
    // An unsigned read from the address for files. A refusal arrives as an HttpError, which the
    // tests catch by its text.
    std::string Get(const std::string& key, HttpHeaders headers = {}) {
        return WaitFor(
                   http::Send({.url = Services().files + '/' + http::EscapePath(key), .headers = std::move(headers)}))
            .Text();
    }
    HttpRequest Signed(const std::string& method, const std::string& target,
                       const std::string& digest = "UNSIGNED-PAYLOAD") {
        // Names the key and secret and leaves the signing to the sending. By default the body is
        // not covered by the signature. The digest is the first header, which a test below relies
        // on when it replaces it.
        return {.method = method,
                .url = Services().files + target,
                .headers = {{"x-amz-content-sha256", digest}},
                .signing = HttpSigning{"local", "zimbrel", server.Key()}};
    }
    /// The answer to a GET with a signature over those headers, whichever are sent.
    std::string GetSigned(const std::string& path, const HttpHeaders& isSigned, const HttpHeaders& sent) {
        // Builds the signature by hand, so that what is signed can differ from what is sent. The
        // empty line after the path stands for a request without a query. The headers are signed
        // in the order given, so callers have to list them sorted by name.
        std::string request = "GET " + path + " HTTP/1.1\r\n", canonical = "GET\n" + path + "\n\n", names;
        for (const auto& [name, value] : isSigned) {
            canonical += name + ':' + value + '\n';
            names += (names.empty() ? "" : ";") + name;
        }
        canonical += '\n' + names + '\n' + services::Sha256Hex("");
        // The date is the first eight characters of the time: 20200101T000000Z gives the scope
        // 20200101/here/s3/aws4_request.
        const std::string time = HeaderOf(sent, "x-amz-date"), scope = time.substr(0, 8) + "/here/s3/aws4_request";
        std::string key = "AWS4" + server.Key();
        // Each part of the scope is hashed with the result of the one before as the key. The final
        // key therefore holds for one day, region and service only.
        for (const std::string& part : Split(scope, "/")) key = services::Hmac(key, part);
        const std::string signature = services::Hex(
            services::Hmac(key, "AWS4-HMAC-SHA256\n" + time + '\n' + scope + '\n' + services::Sha256Hex(canonical)));
        // Only these headers go on the wire. One that was signed but is missing here makes the
        // server compute another signature.
        for (const auto& [name, value] : sent) request += name + ": " + value + "\r\n";
        const test::Socket socket(server.settings.storage);
        socket.Send(
            fmt::format("{}Authorization: AWS4-HMAC-SHA256 Credential=zimbrel/{}, SignedHeaders={}, "
                        "Signature={}\r\n\r\n",
                        request, scope, names, signature));
        socket.EndSending();
        return socket.ReadUntil();
    }
    std::vector<std::string> List(const std::string& query) {
        const std::string xml = WaitFor(http::Send(Signed("GET", '?' + query))).Text();
        // The pattern asks for a Prefix directly inside CommonPrefixes, so a prefix that merely
        // repeats the query is not taken for a group. The finds stay in the order of the answer,
        // which puts the token before the keys.
        const std::regex item("<(Key|CommonPrefixes><Prefix|NextContinuationToken)>([^<]*)");
        std::vector<std::string> found;
        for (std::sregex_iterator match(xml.begin(), xml.end(), item), end; match != end; ++match)
            found.push_back((*match)[2]);
        return found;
    }

    test::ServerProcess server;
    Storage storage;
};

TEST_F(StorageTest, ObjectsAreKeptReadAndDeleted) {
    std::string large(3'000'000, ' ');
    // Bytes of many values, zeros among them, in a changing pattern, so that a block lost or put
    // in the wrong place would show.
    for (std::size_t i = 0; i < large.size(); ++i) large[i] = char(i * i >> 7);
    // The first key is also the beginning of the second, which a folder with files of the same
    // names could not hold. The others bring an empty object, and a name with letters and signs
    // that need escaping.
    const std::pair<std::string, std::string> objects[] = {{"a/b", "file"}, {"a/b/c", ""}, {"a/ห้อง 1+&.jpg", large}};
    for (const auto& [key, content] : objects) {
        // Each key is written twice, so what is read later must be the second content.
        Put(key, "replaced");
        Put(key, content);
    }
    server.Kill();
    server.Run();
    // EXPECT_TRUE keeps three megabytes of bytes out of the message.
    for (const auto& [key, content] : objects) EXPECT_TRUE(Get(key) == content) << key;

    // Deleting what is already gone succeeds as well, so a client may repeat the request.
    for (int i = 0; i < 2; ++i) WaitFor(storage.Delete(Services().bucket, "a/b"));
    // An unsigned reader is not told that the object is missing, only that access is denied.
    EXPECT_THAT([&] { Get("a/b"); }, ThrowsMessage<HttpError>(HasSubstr("AccessDenied")));
    // Six uploads and one deleted key leave two files: replaced contents have to go too.
    EXPECT_EQ(files::ListBelow(server.folder / "objects").size(), 2u) << "no bytes are left behind";
    const auto buckets = WaitFor(storage.ListBuckets());
    ASSERT_EQ(buckets.size(), 2u);
    EXPECT_EQ(buckets[1].name, Services().panorama_bucket);
}

TEST_F(StorageTest, SendsWhatIsKnownOnlyOnce) {
    Put("list", "packs");
    const HttpRequest request{.url = Services().files + "/list"};
    const std::string tag = HeaderOf(WaitFor(http::Send(request)).headers, "ETag");
    const auto ask = [&](const std::string& known) {
        // The tag from the first answer asks for the content only if it has changed. Any other tag
        // brings the whole of it.
        const HttpReply reply = WaitFor(http::Send({.url = request.url, .headers = {{"If-None-Match", known}}}));
        return fmt::format("{}, {}: {}", reply.status, HeaderOf(reply.headers, "Content-Length"), reply.Text());
    };
    // A length of 0 would cut what a cache on the way has kept.
    EXPECT_EQ(ask(tag), "304, : ");
    EXPECT_EQ(ask("\"another\""), "200, 5: packs");
}

TEST_F(StorageTest, ServesRanges) {
    Put("digits", "0123456789");
    // Ten digits, so the last position is 9. An end beyond that is cut, as 8-99 gives 89, and more
    // than everything from the back gives everything. A range with its ends swapped is ignored and
    // the whole object sent.
    const std::pair<const char*, const char*> cases[] = {{"bytes=2-4", "234"},        {"bytes=7-", "789"},
                                                         {"bytes=-2", "89"},          {"bytes=8-99", "89"},
                                                         {"bytes=-99", "0123456789"}, {"bytes=4-2", "0123456789"}};
    for (const auto& [range, part] : cases) EXPECT_EQ(Get("digits", {{"Range", range}}), part) << range;
    // Position 10 is the first behind the end. There is nothing to send, which is an error and not
    // an empty answer.
    EXPECT_THAT([&] { Get("digits", {{"Range", "bytes=10-"}}); }, ThrowsMessage<HttpError>(HasSubstr("416")));
}

TEST_F(StorageTest, ListsByPrefixInGroupsAndPages) {
    // The contents do not matter here, only the names and their order.
    for (const char* key : {"a", "u/1/x", "u/1/y", "u/2", "u/3/x", "v"}) Put(key, "");
    EXPECT_THAT(List("list-type=2&prefix=u%2F1"), ElementsAre("u/1/x", "u/1/y"));
    // What has a further slash after the prefix is folded into a group, so u/1/x and u/1/y appear
    // once as u/1/. Single keys come before the groups.
    EXPECT_THAT(List("delimiter=%2F&list-type=2&prefix=u%2F"), ElementsAre("u/2", "u/1/", "u/3/"));
    EXPECT_THAT(List("list-type=2&max-keys=2"), ElementsAre("u/1/x", "a", "u/1/x")) << "the token, then two keys";
    // The token is the last key already given, and the list goes on behind it: u/2 itself is not
    // repeated.
    EXPECT_THAT(List("continuation-token=u%2F2&list-type=2"), ElementsAre("u/3/x", "v"));
}

TEST_F(StorageTest, WritesNeedATrueSignature) {
    Put("kept", "mine");
    // Each entry spoils one thing in a request that is otherwise right, so the error code must
    // name just that. The digest case claims the hash of another body, and the last one adds a
    // query that the server does not take for a write.
    const std::pair<std::function<void(HttpRequest&)>, const char*> cases[] = {
        {[](HttpRequest& request) { request.signing = {}; }, "AccessDenied"},
        {[](HttpRequest& request) { request.signing->secret = "guess"; }, "SignatureDoesNotMatch"},
        {[](HttpRequest& request) { request.signing->accessKey = "other"; }, "InvalidAccessKeyId"},
        {[](HttpRequest& request) { request.signing->accessKey = "UNTIL9999999999"; }, "InvalidToken"},
        {[](HttpRequest& request) { request.headers[0].value = services::Sha256Hex("another body"); },
         "SHA256Mismatch"},
        {[](HttpRequest& request) { request.url += "?acl="; }, "MethodNotAllowed"},
    };
    for (const auto& [spoil, code] : cases) {
        HttpRequest request = Signed("PUT", "/kept");
        request.body = "theirs";
        // Applied after the body is set and before the request is signed in sending, so apart from
        // the wrong secret it is not the signature that is false.
        spoil(request);
        EXPECT_THAT([&] { WaitFor(http::Send(request)); }, ThrowsMessage<HttpError>(HasSubstr(code)));
    }
    // A device whose clock is wrong learns the time by the answer, and signs for that.
    HttpRequest late = Signed("GET", "/kept");
    // An hour back. The date is given as a header here, so that the signature is made for it.
    late.headers.push_back({"X-Amz-Date", services::UtcText(std::time(nullptr) - 3600, "%Y%m%dT%H%M%SZ")});
    try {
        WaitFor(http::Send(late));
        ADD_FAILURE() << "a signature of an hour ago was taken";
    } catch (const HttpError& error) {
        // The client recognises this refusal as a matter of the clock, and the answer brings the
        // time to correct it by.
        EXPECT_EQ(error.trouble, Trouble::WrongClock);
        EXPECT_THAT(HeaderOf(error.headers, "Date"), testing::EndsWith(" GMT"));
    }
    // The last header is the date added above. With that alone put right, the same request passes.
    late.headers.back().value = services::UtcText(std::time(nullptr), "%Y%m%dT%H%M%SZ");
    EXPECT_EQ(WaitFor(http::Send(late)).Text(), "mine");
    EXPECT_THAT([&] { WaitFor(Storage({.identityPool = "guess"}).Delete("zimbrel", "kept")); },
                ThrowsMessage<HttpError>(HasSubstr("no such identity pool")));
    // The client refuses such a key itself, with an exception of its own and not an answer from
    // the server.
    EXPECT_THROW(WaitFor(storage.Delete("zimbrel", "user/../kept")), std::invalid_argument);
    EXPECT_EQ(Get("kept"), "mine");
    // None of the refused uploads may leave a file behind.
    EXPECT_EQ(files::ListBelow(server.folder / "objects").size(), 1u);
}

TEST(Uploads, OfOneCustomerHaveAnEndWhileTheyAreUnderWay) {
    test::MemoryServices services;
    const auto ann = services.AddUser("ann@example.com"), ben = services.AddUser("ben@example.com");
    // Asks for admission only, as happens before a body is read. The result stands for an upload
    // under way.
    const auto begin = [&](const test::MemoryServices::User& user, const HttpHeaders& length) {
        services::Request request("PUT", fmt::format("/zimbrel/Upload/Production/user/{}/a/b", user.id), length);
        request.headers.push_back({"x-amz-security-token", "user:" + user.token});
        request.isTrusted = true;  // it needs no signature
        return services.Backend().storage.Admit(request);
    };
    const HttpHeaders longest = {{"Content-Length", std::to_string(64 << 20)}}, small = {{"Content-Length", "1"}};
    // Each admitted upload takes up its share for as long as its object lives here.
    std::vector<services::Intake> underWay;
    // Three of 64 MiB, and one without a length, which is counted like the longest. Together that
    // is 256 MiB, and one byte more is refused.
    for (const HttpHeaders& length : {longest, longest, longest, {}}) underWay.push_back(begin(ann, length));
    EXPECT_THROW(begin(ann, small), services::Refusal) << "one that does not say its length may become the longest";
    // The limit is counted for each customer, so Ben is not held up by Ann.
    EXPECT_NO_THROW(begin(ben, longest));
    // Destroying one gives its share back, and another of the same length fits in.
    underWay.pop_back();
    EXPECT_NO_THROW(begin(ann, longest));
}

TEST(Uploads, ThatAnAccountsEndOvertakesLeaveNothing) {
    test::MemoryServices services;
    const auto ann = services.AddUser("ann@example.com");
    services::Request request("PUT", fmt::format("/zimbrel/Upload/Production/user/{}/profile/a", ann.id));
    request.headers = {{"x-amz-security-token", "user:" + ann.token}};
    request.isTrusted = true;
    // The upload is admitted and its bytes are written while the account still exists.
    files::Write(request.bodyFile = services.Backend().storage.Admit(request).file, "a picture");
    services.Backend().accounts.Remove(ann.id);
    // Admission was right at its time, but the account has gone since. The answer has to check
    // again, or a picture would be stored for nobody.
    EXPECT_EQ(services.Backend().Answer(request).status, 403);
}

TEST(Uploads, WhatACustomerKeepsHasAnEndAndWhatMakesRoomIsTaken) {
    test::MemoryServices services;
    const auto ann = services.AddUser("ann@example.com");
    services::Backend& backend = services.Backend();
    const std::string prefix = fmt::format("Upload/Production/user/{}/", ann.id);
    // Four gibibytes and a little more, put straight into the store past the checks, so that the
    // customer starts above the limit.
    for (const auto& [key, size] :
         {std::pair{"task/large", 4ULL << 30}, {"profile/old", 1ULL << 20}, {"profile/\xff", 1}}) {
        const Path file = backend.objects.NewFile();
        files::Write(file, "");
        std::filesystem::resize_file(file, size);  // it takes no room on the disk
        backend.objects.Put("zimbrel", {prefix + key}, file);
    }
    // Goes directly to the answer, with nine bytes as the body of a PUT.
    const auto answer = [&](const char* method, const std::string& key) {
        services::Request request(method, "/zimbrel/" + prefix + key);
        request.headers = {{"x-amz-security-token", "user:" + ann.token}};
        request.isTrusted = true;
        files::Write(request.bodyFile = backend.objects.NewFile(), "a picture");
        return backend.Answer(request).status;
    };
    EXPECT_EQ(answer("PUT", "profile/new"), 413);
    EXPECT_EQ(answer("PUT", "profile/%FF"), 400) << "which sorts behind all that is counted";
    // A key that may no longer be written can still be deleted, or nobody could get rid of it.
    EXPECT_EQ(answer("DELETE", "profile/%FF"), 204) << "one from before";
    // Nine bytes in place of a mebibyte make the total smaller, so this is taken although the
    // customer is still above the limit.
    EXPECT_EQ(answer("PUT", "profile/old"), 200);
    EXPECT_EQ(answer("PUT", "task/large"), 200);
    // The same upload that was refused at first: replacing the large object has made the room.
    EXPECT_EQ(answer("PUT", "profile/new"), 200);
}

TEST_F(StorageTest, IsAsStrictAsAHostedOne) {
    Put("kept", "mine");
    const HttpHeader host = {"host", "localhost"}, own = {"host", Replace(Services().storage, "http://", "")},
                     another = {"host", "homes.example"}, accept = {"accept", ""}, acl = {"x-amz-acl", "private"},
                     date = {"x-amz-date", services::UtcText(std::time(nullptr), "%Y%m%dT%H%M%SZ")};
    // The first list is what the signature covers, the second what is sent. Both the host of the
    // request and the server's own address are accepted in the signature, but no other. A header
    // signed and not sent breaks the signature even if its value is empty. An x-amz header sent
    // but not signed, or a host left out, is denied, and a name listed twice is malformed. Only
    // with a good signature is the reader told that a key is missing.
    const struct {
        const char* path;
        HttpHeaders isSigned, sent;
        const char* answer;
    } cases[] = {
        {"/zimbrel/kept", {host, date}, {host, date}, "mine"},
        {"/zimbrel/kept", {own, date}, {host, date}, "mine"},
        {"/zimbrel/kept", {another, date}, {host, date}, "SignatureDoesNotMatch"},
        {"/zimbrel/kept", {accept, host, date}, {host, date}, "SignatureDoesNotMatch"},
        {"/zimbrel/kept", {host, date}, {host, date, acl}, "AccessDenied"},
        {"/zimbrel/kept", {date}, {host, date}, "AccessDenied"},
        {"/zimbrel/kept", {host, host, date}, {host, date}, "AuthorizationHeaderMalformed"},
        {"/zimbrel/missing", {host, date}, {host, date}, "NoSuchKey"},
    };
    for (const auto& [path, isSigned, sent, answer] : cases)
        EXPECT_THAT(GetSigned(path, isSigned, sent), HasSubstr(answer)) << path << ' ' << isSigned.size();
}

using Credentials = test::LoopTest;

TEST_F(Credentials, ExpireAndSoDoSignatures) {
    services::Accounts accounts("");
    const services::Gate gate("key", accounts);
    services::IdentityService identity("key", gate);
    const auto ask = [&](const std::string& operation, const std::string& body) {
        services::Request request("POST", "/identity", {{"X-Amz-Target", "AWSCognitoIdentityService." + operation}});
        request.body = body;
        return identity.Answer(request).body;
    };
    // Two steps in one: the answer to GetId is at once the body of the request for the
    // credentials.
    const Node given =
        Node::Parse(ask("GetCredentialsForIdentity", ask("GetId", R"({"IdentityPoolId":"key"})"))).At("Credentials");
    const auto secretAt = [&](std::time_t time) {
        return identity.SecretOf(given.At("AccessKeyId").Text(), given.At("SessionToken").Text(), time);
    };
    const std::time_t expiry = std::stoll(given.At("Expiration").Text());
    // The last second still counts, and the one after it is refused.
    EXPECT_EQ(secretAt(expiry), given.At("SecretKey").Text());
    EXPECT_THAT([&] { secretAt(expiry + 1); }, ThrowsMessage<services::Refusal>(HasSubstr("expired")));

    // The header names the method and nothing else, yet the refusal speaks of the time.
    const services::Request old("GET", "/",
                                {{"Authorization", "AWS4-HMAC-SHA256 "}, {"x-amz-date", "20200101T000000Z"}});
    EXPECT_THAT([&] { CheckSignature(old, identity, expiry, ""); },
                ThrowsMessage<services::Refusal>(HasSubstr("time")));
}

TEST_F(Credentials, ThatDoNotFitTheHostAreInTheLogWithItOnce) {
    test::MemoryServices services;
    const std::string time = services::UtcText(std::time(nullptr), "%Y%m%dT%H%M%SZ");
    const auto ask = [&](const std::string& host) {
        const services::Request request(
            "GET", "/zimbrel/a",
            {{"Host", host},
             {"x-amz-date", time},
             {"Authorization",
              "AWS4-HMAC-SHA256 Credential=zimbrel/a, SignedHeaders=host;x-amz-date, Signature=for-another-host"}});
        EXPECT_THROW(services.Backend().storage.Admit(request), services::Refusal);
    };
    // The repeated host gives no second entry, so three refusals make two lines.
    for (const char* host : {"10.9.0.1:8080", "10.9.0.1:8080", "homes.example"}) ask(host);
    EXPECT_THAT(TakeErrors(), ElementsAre(HasSubstr("10.9.0.1:8080"), HasSubstr("homes.example")));
    // A hundred different names must stay below twenty lines, so remembering the hosts already
    // logged is not enough.
    for (int i = 0; i < 100; ++i) ask(fmt::format("stranger{}.example", i));
    EXPECT_LT(TakeErrors().size(), 20u) << "strangers do not fill the disk with it";
}

/// The true server's words, for a device that is an hour slow.
TEST_F(Credentials, SignForTheServersTimeOnceItHasComplained) {
    test::MemoryServices services;
    int complaints = 0;
    // Unsigned requests, such as those that fetch the credentials, go through to the services in
    // memory. A signed one passes only if its time agrees with a clock an hour ahead.
    services.intercept = [&](const HttpRequest& request) -> std::optional<TransferEnd> {
        if (!request.signing) return {};
        const std::time_t now = std::time(nullptr) + 3600;
        const std::string stamp = HeaderOf(request.headers, "X-Amz-Date");
        // Compared as far as the hour, so the seconds between signing and checking do not matter.
        if (stamp.starts_with(services::UtcText(now, "%Y%m%dT%H"))) return {};
        ++complaints;
        TransferEnd end = test::MemoryServices::Reply(403, "<Code>RequestTimeTooSkewed</Code>");
        // From this header the client can work out how far its own clock is off.
        end.reply.headers = {{"Date", services::UtcText(now, "%a, %d %b %Y %H:%M:%S GMT")}};
        return end;
    };
    const Storage storage;
    for (const char* key : {"a", "b"}) Finish(storage.Delete("zimbrel", key));
    // The first request is refused once and then repeated with the right time. The second uses
    // what was learned and is not refused at all.
    EXPECT_EQ(complaints, 1);
}

/// By a clock that is ten minutes slow they still seem good.
TEST_F(Credentials, ThatHaveExpiredUnnoticedAreRenewedForTheSameRequest) {
    test::MemoryServices services;
    const Storage storage;
    // Brings the credentials in before the interceptor is set, so that the next request uses kept
    // ones.
    Finish(storage.Delete("zimbrel", "a"));
    int refusals = 0;
    services.intercept = [&](const HttpRequest& request) -> std::optional<TransferEnd> {
        // Counts the signed requests and refuses the first alone.
        if (!request.signing || ++refusals > 1) return {};
        return test::MemoryServices::Reply(400, "<Code>ExpiredToken</Code>");
    };
    Finish(storage.Delete("zimbrel", "b"));
    // The refused request and its repetition. The caller notices nothing of it.
    EXPECT_EQ(refusals, 2);
}

TEST_F(Credentials, AreFetchedOnceAndRenewedBeforeTheyExpire) {
    test::MemoryServices services;
    const auto fetches = [&] {
        // Counts by the word in the body. The request before it speaks of an IdentityPoolId, which
        // does not contain this word, so each fetch counts once.
        return std::ranges::count_if(services.requests,
                                     [](const HttpRequest& request) { return Contains(request.body, "IdentityId"); });
    };
    const Storage lasting;
    // Both need credentials at the same moment and have to share one fetch.
    Finish(All(lasting.Delete("zimbrel", "a"), lasting.Delete("zimbrel", "b")));
    EXPECT_EQ(fetches(), 1);

    services.intercept = [](const HttpRequest& request) -> std::optional<TransferEnd> {
        if (!request.signing) return {};
        return test::MemoryServices::Reply(403, "<Code>SignatureDoesNotMatch</Code>");
    };
    // The refusal reaches the caller, but the credentials must not be kept after it.
    EXPECT_THROW(Finish(lasting.Delete("zimbrel", "a")), HttpError);
    services.intercept = nullptr;
    // Works again only because new credentials are fetched, which makes the second fetch.
    Finish(lasting.Delete("zimbrel", "a"));
    EXPECT_EQ(fetches(), 2) << "the services have new keys";

    // Answers with credentials that end in a minute, and lets everything else through.
    services.intercept = [](const HttpRequest& request) -> std::optional<TransferEnd> {
        if (!Contains(request.body, "IdentityId")) return {};
        return test::MemoryServices::Reply(
            200, fmt::format(R"({{"Credentials":{{"Expiration":{}}}}})", std::time(nullptr) + 60));
    };
    const Storage brief;
    // A minute is too short a rest to rely on, so each of the two requests fetches anew: two from
    // before and two here make four.
    for (int i = 0; i < 2; ++i) Finish(brief.Delete("zimbrel", "a"));
    EXPECT_EQ(fetches(), 4);
}

}  // namespace
