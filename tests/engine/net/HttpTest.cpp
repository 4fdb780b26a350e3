#include "engine/net/Http.h"

#include "engine/net/Database.h"
#include "engine/net/Services.h"
#include "tests/support/LoopTest.h"
#include "tests/support/Socket.h"

using namespace engine;
using testing::ContainsRegex, testing::HasSubstr, testing::StartsWith, testing::ThrowsMessage;

namespace {

/// The test plays the server by hand: the client's thread needs no frame to get on.
class HttpTest : public test::LoopTest {
protected:
    test::Socket TakeRequest(std::string_view end = "\r\n\r\n") {
        test::Socket connection = listener.Accept();
        received = connection.ReadUntil(end);
        return connection;
    }
    const test::Socket listener = test::Socket::Listen();
    const std::string url = listener.Address();
    std::string received;
};

TEST_F(HttpTest, FailuresSayWhatWentWrong) {
    const struct {
        const char *answer, *message;
    } cases[] = {
        {"HTTP/1.1 422 No\r\nContent-Length: 5\r\n\r\ntaken", "HTTP 422\ntaken"},
        {"HTTP/1.1 200 OK\r\nContent-Length: 10\r\n\r\nhalf", "6 bytes"},
        {"HTTP/1.1 200 OK\r\nTransfer-Encoding: chunked\r\n\r\n4\r\nhalf\r\n", "closed"},
        {"HTTP/1.1 302 Go\r\nLocation: file:///etc/passwd\r\nContent-Length: 0\r\n\r\n", "disabled"},
    };
    for (const auto& [answer, message] : cases) {
        Task<HttpReply> request = http::Get(url);
        TakeRequest().Send(Replace(answer, "\r\n\r\n", "\r\nConnection: close\r\n\r\n"));
        EXPECT_THAT([&] { WaitFor(std::move(request)); }, ThrowsMessage<HttpError>(HasSubstr(message)));
    }
    EXPECT_THROW(WaitFor(http::Get("http://127.0.0.1:1")), HttpError);
    EXPECT_THROW(WaitFor(http::Post(url, "", {{"Authorization", "a\r\nX-Admin: 1"}})), std::invalid_argument);
}

TEST_F(HttpTest, TheSignInPageOfANetworkIsNoAnswerOfTheServer) {
    const char* page = "<!DOCTYPE html><h1>Welcome to our hotel</h1>";
    const struct {
        std::string head, body;
        bool isAnswer;
    } cases[] = {
        {"200 OK\r\nContent-Type: text/html; charset=utf-8", page, false},
        {"302 Go\r\nLocation: http://hotel.test/", "", false},
        {"511 Sign in\r\nContent-Type: text/html", page, false},
        {"200 OK\r\nContent-Type: text/html", R"({"message": "Some servers call all of it HTML."})", true},
        {"200 OK\r\nContent-Type: application/xml", "<Buckets/>", true},
    };
    for (const auto& [head, body, isAnswer] : cases) {
        std::string taken;
        Task<HttpReply> write = http::Send(
            {.method = "POST", .url = url, .body = "order", .sink = [&](std::string_view piece) { taken += piece; }});
        TakeRequest("order").Send(
            fmt::format("HTTP/1.1 {}\r\nConnection: close\r\nContent-Length: {}\r\n\r\n{}", head, body.size(), body));
        std::optional<Trouble> trouble;
        try {
            WaitFor(std::move(write));
        } catch (const std::exception& error) {
            trouble = TroubleOf(error);
        }
        EXPECT_EQ(trouble, isAnswer ? std::nullopt : std::optional(Trouble::Impostor)) << head;
        EXPECT_EQ(taken, isAnswer ? body : "") << head;
    }
}

TEST_F(HttpTest, AProxyThatLetsNobodyThroughIsNoSilenceOfTheServer) {
    setenv("https_proxy", url.c_str(), 1);
    const Finally end{[] { unsetenv("https_proxy"); }};
    Task<HttpReply> read = http::Get("https://services.test/");
    TakeRequest().Send("HTTP/1.1 407 Sign in\r\nConnection: close\r\nContent-Length: 0\r\n\r\n");
    try {
        WaitFor(std::move(read));
        ADD_FAILURE() << "nobody has answered";
    } catch (const HttpError& error) {
        EXPECT_EQ(error.trouble, Trouble::Impostor) << error.what();
    }
}

TEST_F(HttpTest, WhatStandsInBetweenRefusesInItsOwnWordsAndNotInOurs) {
    using enum Trouble;
    const std::string page = "Content-Type: text/html\r\n", words = "Content-Type: text/plain\r\n",
                      json = "Content-Type: application/json; charset=utf-8\r\n",
                      xml = "Content-Type: application/xml\r\n", asks = "WWW-Authenticate: ";
    const std::string reason = R"({"error":"Permission denied"})";
    const struct {
        std::string head, body;
        Trouble ofOurs, ofWebApi, ofAll;
    } cases[] = {
        {"401 No\r\n" + page, "<h1>Sign in", Impostor, Impostor, SignedOut},
        {"401 No\r\n" + words, "Access denied", Impostor, Impostor, SignedOut},
        {"401 No\r\n" + words, "Unauthorized\n", Impostor, SignedOut, SignedOut},
        {"401 No\r\n", "", Impostor, SignedOut, SignedOut},
        {"401 No\r\n" + asks + "Bearer\r\n", "", Impostor, SignedOut, SignedOut},
        {"401 No\r\n" + asks + "Basic realm=\"staff\"\r\n", "", Impostor, Impostor, SignedOut},
        {"401 No\r\n" + asks + "Negotiate\r\n" + asks + "NTLM\r\n", "", Impostor, Impostor, SignedOut},
        {"401 No\r\n" + page, reason, Impostor, SignedOut, SignedOut},
        {"401 No\r\n" + json, reason, SignedOut, SignedOut, SignedOut},
        {"403 No\r\n" + words, "Forbidden", Impostor, Impostor, Refused},
        {"403 No\r\n" + words, reason, Impostor, Refused, Refused},
        {"403 No\r\n" + xml, "<Error/>", Refused, Refused, Refused},
        {"404 None\r\n" + page, "<h1>It works!", Impostor, Impostor, Missing},
        {"404 None\r\n", "", Impostor, Impostor, Missing},
        {"404 None\r\nContent-Type: text/xml\r\n", "<Error/>", Missing, Missing, Missing},
        {"407 Sign in\r\n" + json, "{}", Impostor, Impostor, Impostor},
        {"451 No\r\n" + json, "{}", Impostor, Impostor, Impostor},
        {"429 Slowly\r\n" + page, "<h1>Slowly", ServerBusy, ServerBusy, ServerBusy},
        {"413 Long\r\n" + page, "<h1>Long", NoRoom, NoRoom, NoRoom},
    };
    for (const auto& [head, body, ofOurs, ofWebApi, ofAll] : cases)
        for (const auto& [refusals, expected] :
             {std::pair{Refusals::WithReason, ofOurs}, {Refusals::OfWebApi, ofWebApi}, {Refusals::All, ofAll}}) {
            Task<HttpReply> write = http::Send({.method = "POST", .url = url, .body = "order", .refusals = refusals});
            TakeRequest("order").Send(
                fmt::format("HTTP/1.1 {}Connection: close\r\nContent-Length: {}\r\n\r\n{}", head, body.size(), body));
            try {
                WaitFor(std::move(write));
                ADD_FAILURE() << head;
            } catch (const HttpError& error) {
                EXPECT_EQ(error.trouble, expected) << head << body << int(refusals);
            }
        }
    EXPECT_THAT(TakeErrors(), testing::ElementsAre(HasSubstr("front server"), HasSubstr("front server")));
}

TEST_F(HttpTest, AfterASilenceNothingIsSentOnTheConnectionsFromBefore) {
    const char* answer = "HTTP/1.1 200 OK\r\nContent-Length: 2\r\n\r\nok";
    for (const bool isGivenUp : {false, true}) {
        Task<HttpReply> one = http::Get(url), another = http::Get(url);
        const test::Socket first = TakeRequest(), second = TakeRequest();
        for (const test::Socket* connection : {&first, &second}) connection->Send(answer);
        for (Task<HttpReply>* request : {&one, &another}) EXPECT_EQ(WaitFor(std::move(*request)).Text(), "ok");

        std::stop_source caller;
        Task<HttpReply> silent =
            http::Send({.url = url, .longestSilence = isGivenUp ? 0. : 1.}, {.cancel = caller.get_token()});
        if (isGivenUp) EXPECT_FALSE(WaitUntil([] { return false; }, silence::ofPacks + 1.5));
        if (isGivenUp) caller.request_stop();
        EXPECT_ANY_THROW(WaitFor(std::move(silent)));
        EXPECT_FALSE(WaitUntil([] { return false; }, 1.5));  // libcurl counts a connection's life in whole seconds
        Task<HttpReply> next = http::Get(url);
        TakeRequest().Send(answer);
        EXPECT_EQ(WaitFor(std::move(next)).Text(), "ok");
    }
}

TEST_F(HttpTest, ASignatureCoversOnlyWhatIsSent) {
    Task<HttpReply> request =
        http::Send({.method = "DELETE", .url = url + "/bucket/key", .signing = HttpSigning{"local", "key", "secret"}});
    TakeRequest().Send("HTTP/1.1 204 OK\r\n\r\n");
    WaitFor(std::move(request));
    const std::size_t list = received.find("SignedHeaders=") + 14;
    const std::string sent = Lower(received);
    for (const std::string& header : Split(received.substr(list, received.find(',', list) - list), ";"))
        EXPECT_THAT(sent, HasSubstr("\n" + header + ":"));
}

TEST_F(HttpTest, ATokenIsShownOnlyToTheServerThatWasAsked) {
    const test::Socket other = test::Socket::Listen();
    const struct {
        std::string location;
        bool showsToken, isFollowed;
    } cases[] = {{"/moved", true, true},
                 {url + "/moved", true, true},
                 {other.Address(), true, false},
                 {other.Address(), false, true}};
    for (const auto& [location, showsToken, isFollowed] : cases) {
        Task<HttpReply> read = http::Send(
            {.url = url, .headers = showsToken ? HttpHeaders{{"Authorization", "Bearer ann"}} : HttpHeaders{}});
        TakeRequest().Send("HTTP/1.1 301 Go\r\nConnection: close\r\nContent-Length: 0\r\nLocation: " + location +
                           "\r\n\r\n");
        const test::Socket next = (location == other.Address() ? other : listener).Accept();
        const std::string sent = next.ReadUntil("\r\n\r\n");
        next.Send("HTTP/1.1 200 OK\r\nConnection: close\r\nContent-Length: 2\r\n\r\nok");
        std::optional<Trouble> trouble;
        try {
            WaitFor(std::move(read));
        } catch (const std::exception& error) {
            trouble = TroubleOf(error);
        }
        EXPECT_EQ(trouble, isFollowed ? std::nullopt : std::optional(Trouble::Impostor)) << location;
        EXPECT_EQ(sent.empty(), !isFollowed) << location;
        EXPECT_EQ(Contains(sent, "Bearer ann"), showsToken && isFollowed) << location;
    }
}

TEST_F(HttpTest, ADatabaseWriteFollowsARedirectionWithItsBody) {
    ConnectServices(ServiceSettings{.database = url});
    const Finally end{DisconnectServices};
    Task<> write = DatabaseRoot().Child("node").SetValue("moved");
    TakeRequest("moved\"").Send(
        "HTTP/1.1 307 Go\r\nLocation: /other.json\r\nConnection: close\r\nContent-Length: 0\r\n\r\n");
    TakeRequest("moved\"").Send("HTTP/1.1 204 OK\r\nConnection: close\r\n\r\n");
    EXPECT_THAT(received, StartsWith("PUT /other.json"));
    WaitFor(std::move(write));
}

TEST_F(HttpTest, ProgressComesEveryFrameUntilTheRequestIsCancelled) {
    std::vector<float> shares;
    std::stop_source source;
    Task<HttpReply> request =
        http::Get(url + "/a b/ก", {[&](float done) { shares.push_back(done); }, source.get_token()});
    Step(3);
    EXPECT_EQ(shares, std::vector<float>(3, 0));

    const test::Socket connection = TakeRequest();
    EXPECT_THAT(received, StartsWith("GET /a%20b/%E0%B8%81 "));
    connection.Send("HTTP/1.1 200 OK\r\nContent-Length: 8\r\n\r\nha");
    ASSERT_TRUE(WaitUntil([&] { return shares.back() == 0.25f; }));

    source.request_stop();
    EXPECT_FALSE(request.IsDone());
    shares.clear();
    EXPECT_THROW(Finish(std::move(request)), Cancelled);
    EXPECT_EQ(connection.ReadUntil(), "") << "the connection is closed";
    EXPECT_TRUE(shares.empty());
}

TEST_F(HttpTest, FormKeepsItsOrderAndItsRepeatedNames) {
    files::Write(folder / "view.jpg", "pixels");
    Task<HttpReply> request =
        http::PostForm(url, {FormField::OfFile("photos", folder / "view.jpg", "file"), {"cc", "a"}, {"cc", "b"}},
                       {{"Authorization", "token"}});
    TakeRequest("--\r\n").Send("HTTP/1.1 200 OK\r\nContent-Length: 2\r\n\r\nok");
    EXPECT_EQ(WaitFor(std::move(request)).Text(), "ok");
    EXPECT_THAT(
        received,
        ContainsRegex(
            "Authorization: token\r\n.*name=\"photos\"; filename=\"view.jpg\"\r\nContent-Type: file\r\n\r\npixels"
            ".*name=\"cc\"\r\n\r\na\r\n.*name=\"cc\"\r\n\r\nb\r\n"));
}

TEST_F(HttpTest, SinkTakesTheBodyAndItsErrorEndsTheRequest) {
    std::string taken;
    const auto sink = [&](std::string_view piece) {
        taken += piece;
        if (Contains(taken, "full")) throw std::length_error("no room");
    };
    Task<HttpReply> request = http::Send({.url = url, .sink = sink});
    const test::Socket connection = TakeRequest();
    connection.Send("HTTP/1.1 200 OK\r\nContent-Length: 4\r\n\r\nbody");
    EXPECT_EQ(WaitFor(std::move(request)).Text(), "");
    EXPECT_EQ(taken, "body");

    request = http::Send({.url = url, .sink = sink});
    connection.ReadUntil("\r\n\r\n");  // the same connection serves again
    connection.Send("HTTP/1.1 200 OK\r\nContent-Length: 9\r\n\r\nfull");
    EXPECT_THROW(WaitFor(std::move(request)), std::length_error);
}

}  // namespace
