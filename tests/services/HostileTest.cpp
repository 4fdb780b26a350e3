// What one person can cost everybody else: the server's time and its memory.
#include "engine/net/Database.h"
#include "engine/net/Http.h"
#include "engine/net/Node.h"
#include "services/base/Message.h"
#include "tests/support/LoopTest.h"
#include "tests/support/Sanitized.h"
#include "tests/support/ServerProcess.h"
#include "tests/support/Socket.h"

#include <sys/resource.h>
#include <unistd.h>
#include <fstream>
#include <ranges>

using namespace engine;
using testing::HasSubstr, testing::StartsWith, test::Socket;

namespace {

class Hostile : public test::LoopTest {
protected:
    Hostile() {
        ConnectServices(server.settings);
        const std::string form =
            R"({"email":"eve@example.com","password":"password1","password_confirmation":"password1"})";
        WaitFor(http::Post(Services().api + "/v1.0/signup-email", form));
        token = Node::Parse(WaitFor(http::Post(Services().api + "/v1.0/login-email", form)).Text())
                    .At(PathOf("token_data/access_token"))
                    .Text();
    }

    std::string Spell(const std::string& method, const std::string& target, const std::string& body = "",
                      const std::string& more = "") const {
        return fmt::format("{} {} HTTP/1.1\r\n{}Content-Length: {}\r\n\r\n{}", method, Replace(target, "TOKEN", token),
                           more, body.size(), body);
    }
    std::string Exchange(const std::string& bytes) const {
        const Socket socket(server.settings.storage);
        socket.Send(bytes);
        return socket.ReadUntil("\r\n");
    }

    /// Processor time that the server has taken so far.
    double Seconds() const {
        std::ifstream file(fmt::format("/proc/{}/stat", server.processId));
        std::string text((std::istreambuf_iterator<char>(file)), {});
        const auto words = Split(text.substr(text.rfind(')') + 2), " ");
        return (std::stod(words[11]) + std::stod(words[12])) / double(sysconf(_SC_CLK_TCK));
    }
    /// "VmRSS:" is what it takes now, "VmHWM:" the most since its start.
    double Megabytes(const std::string& which) const {
        std::ifstream status(fmt::format("/proc/{}/status", server.processId));
        double size = 0;
        for (std::string word; status >> word;)
            if (word == which) status >> size;
        return size / 1024;
    }
    static std::string Names(int count, const std::string& prefix) {
        std::string json = "{\"user_key\":\"1\"";
        for (int i = 0; i < count; ++i) json += fmt::format(",\"{}{}\":1", prefix, i);
        return json + '}';
    }

    test::ServerProcess server;
    std::string token;
};

TEST_F(Hostile, OneRequestTakesLittleTime) {
    const std::string own = "/database/Production/user/1", order = "/database/Production/task/order";
    const auto isTaken = [&](const std::string& place, int names) {
        const std::string sent = Spell("PUT", place + ".json?print=silent&auth=TOKEN", Names(names, "m"));
        return Contains(Exchange(sent), "204");
    };
    EXPECT_FALSE(isTaken(own, 300'000)) << "more than 2 MB";
    // As much as there may be, and more than that.
    for (const std::string& place : {own, order}) std::ignore = isTaken(place, 900'000) || isTaken(place, 35'000);
    for (int part = 0; part < 12 && isTaken(fmt::format("{}/{}", own, part), 35'000); ++part) {
    }
    std::string repeated = "a";
    for (int i = 0; i < 15'500; ++i) repeated += ";a";
    repeated += ";x-amz-date;x-amz-security-token";  // without these it is refused at a glance

    const std::pair<const char*, std::string> requests[] = {
        {"one header signed 15,500 times",
         Spell("GET", "/zimbrel", "",
               fmt::format("a: {}\r\nx-amz-date: {}\r\nx-amz-security-token: user:{}\r\nAuthorization: "
                           "AWS4-HMAC-SHA256 Credential=a/a, SignedHeaders={}, Signature=a\r\n",
                           std::string(31'000, 'a'), services::UtcText(std::time(nullptr), "%Y%m%dT%H%M%SZ"), token,
                           repeated))},
        {"100 places of a large order", Spell("PATCH", order + ".json?auth=TOKEN", Names(100, "a"))},
        {"2,000 new names among many", Spell("PATCH", own + ".json?auth=TOKEN", Names(2'000, "a"))},
        {"20,000 new names among many", Spell("PATCH", own + ".json?auth=TOKEN", Names(20'000, "b"))},
        {"4,900 new names among many", Spell("PATCH", own + ".json?auth=TOKEN", Names(4'900, "b"))},
        {"a large body", Spell("PUT", own + "/large.json?auth=TOKEN", Names(100'000, "b"))},
        {"a large record", Spell("GET", own + ".json?auth=TOKEN")},
        {"a stream of it", Spell("GET", own + ".json?auth=TOKEN", "", "Accept: text/event-stream\r\n")},
    };
    for (const auto& [name, bytes] : requests) {
        const double before = Seconds();
        const std::string answer = Exchange(bytes);
        if (!test::isSanitized) EXPECT_LT(Seconds() - before, 0.3) << name << ": " << answer;
    }
}

TEST_F(Hostile, ClientsThatDoNotReadOrSendOnTakeLittleMemory) {
    const std::string large = "/database/Production/user/1/large";
    for (int part = 0; part < 7; ++part)
        Exchange(Spell("PUT", fmt::format("{}/{}.json?print=silent&auth=TOKEN", large, part),
                       '"' + std::string(1'000'000, 'x') + '"'));
    std::string parameters;
    for (int i = 0; i < 30'000; ++i) parameters += "a&";
    const std::string unfinished = Spell("POST", "/api/v1.0/events", std::string(4'000'000, ' '));

    const std::tuple<const char*, int, std::string> clients[] = {
        {"strangers' streams", 200,
         Spell("GET", "/database/Production/version.json?" + parameters, "", "Accept: text/event-stream\r\n")},
        {"strangers' bodies", 100, unfinished.substr(0, unfinished.size() - 1)},
        {"streams", 40, Spell("GET", large + ".json?auth=TOKEN", "", "Accept: text/event-stream\r\n")},
        {"answers", 40, Spell("GET", large + ".json?auth=TOKEN")},
        {"refused writes", 40, Spell("PUT", large + ".json?auth=TOKEN", "1", "if-match: old\r\n")},
    };
    for (const auto& [name, count, bytes] : clients) {
        server.Kill();
        server.Run();  // else it would take the memory that the last ones have left
        const double before = Megabytes("VmRSS:");
        std::vector<Socket> sockets;
        for (int i = 0; i < count; ++i) sockets.emplace_back(server.settings.storage).Send(bytes);
        Exchange(Spell("GET", "/database/Production/version.json"));
        if (!test::isSanitized) EXPECT_LT(Megabytes("VmHWM:") - before, 100) << name;
    }
}

TEST_F(Hostile, ManyWhoSignInOrLookAtTheMapHoldUpNobody) {
    constexpr int people = 16;
    const auto signIn = [&](int) {
        return Spell("POST", "/api/v1.0/login-email", R"({"email":"eve@example.com","password":"password1"})");
    };
    const auto look = [&](int place) {
        return Spell("GET", fmt::format("/maps/tiles/usual/10/{}/472.png", 790 + place));
    };
    for (const std::function<std::string(int)>& request : {std::function<std::string(int)>(signIn), {look}}) {
        std::vector<Socket> sockets;
        const auto start = std::chrono::steady_clock::now();
        const auto sinceStart = [&] {
            return std::chrono::duration<double>(std::chrono::steady_clock::now() - start).count();
        };
        for (int i = 0; i < people; ++i) sockets.emplace_back(server.settings.storage).Send(request(i));
        Exchange(Spell("GET", "/zimbrel/picture"));
        const double download = sinceStart();
        EXPECT_THAT(sockets[0].ReadUntil("\r\n"), HasSubstr("200"));
        const double first = sinceStart();
        for (const Socket& socket : sockets | std::views::drop(1))
            EXPECT_THAT(socket.ReadUntil("\r\n"), HasSubstr("200"));
        EXPECT_LT(download, sinceStart() / 3) << request(0);
        EXPECT_LT(first, sinceStart() / 3) << request(0);
    }
}

TEST_F(Hostile, WhoSavesOnManyConnectionsHoldsUpNobodysPictures) {
    constexpr int connections = 50, savesEach = 10, pictures = 5;
    // Long ones keep the workers busy, and hardly the thread that serves all connections.
    const std::string longSave =
        Spell("POST", "/api/v1.0/editInfo", Names(4'000, "m"), "Authorization: Bearer " + token + "\r\n");
    std::string saves;
    for (int i = 0; i < savesEach; ++i) saves += longSave;
    std::vector<Socket> sockets;
    for (int i = 0; i < connections; ++i) sockets.emplace_back(server.settings.storage).Send(saves);

    const auto start = std::chrono::steady_clock::now();
    for (int i = 0; i < pictures; ++i) Exchange(Spell("GET", "/zimbrel/picture"));
    const std::chrono::duration<double> downloads = std::chrono::steady_clock::now() - start;
    for (const Socket& socket : sockets)
        for (int i = 0; i < savesEach; ++i) EXPECT_THAT(socket.ReadUntil("\r\n\r\n"), HasSubstr("200"));
    const std::chrono::duration<double> all = std::chrono::steady_clock::now() - start;
    EXPECT_LT(downloads.count(), all.count() / 8) << "in line with the saves they take half of that";
}

TEST_F(Hostile, NobodyTakesAllOfTheServersTime) {
    const std::string large = "/database/Production/user/1/large";
    for (int part = 0; part < 10; ++part)
        Exchange(Spell("PUT", fmt::format("{}/{}.json?print=silent&auth=TOKEN", large, part),
                       '"' + std::string(2'000'000, 'x') + '"'));
    const std::string theirs = Spell("GET", large + ".json?auth=TOKEN");
    const std::string others = Spell("GET", "/database/Production/version.json");
    double longest = 0;
    std::vector<Socket> sockets;
    for (int i = 0; i < 30; ++i) sockets.emplace_back(server.settings.storage).Send(theirs);
    for (int i = 0; i < 20; ++i) {
        const auto start = std::chrono::steady_clock::now();
        EXPECT_THAT(Exchange(others), HasSubstr("200"));
        const std::chrono::duration<double> passed = std::chrono::steady_clock::now() - start;
        longest = std::max(longest, passed.count());
    }
    if (!test::isSanitized) EXPECT_LT(longest, 1) << "and not until all thirty have their answer";
}

TEST_F(Hostile, WhatSomebodyHasGivenUpWhileItWaitedIsNotDoneLater) {
    const std::string own = "/database/Production/user/1";
    for (int part = 0; part < 8; ++part)
        Exchange(Spell("PUT", fmt::format("{}/large/{}.json?print=silent&auth=TOKEN", own, part), Names(30'000, "m")));
    std::vector<Socket> readers;
    for (int i = 0; i < 4; ++i)
        readers.emplace_back(server.settings.storage).Send(Spell("GET", own + "/large.json?auth=TOKEN"));
    EXPECT_THAT(readers[0].ReadUntil("\r\n"), HasSubstr("200"));
    constexpr int writes = 20;
    for (int i = 0; i < writes; ++i)
        Socket(server.settings.storage).Send(Spell("PUT", fmt::format("{}/late/{}.json?auth=TOKEN", own, i), "1"));
    for (const Socket& reader : readers | std::views::drop(1)) reader.ReadUntil("\r\n");
    std::ignore = WaitUntil([] { return false; }, 1);
    const Snapshot late = WaitFor(DatabaseRoot().Child("Production/user/1/late").Get());
    EXPECT_LT(late.Children().size(), writes) << "a newer one may have come since";
}

TEST_F(Hostile, StrangersWhoOnlyWaitMakeRoomForOthers) {
    if (test::isSanitized) GTEST_SKIP() << "the sanitizers need file handles of their own";
    constexpr rlimit few{60, 60};
    testing::internal::CaptureStderr();
    test::ServerProcess small;
    prlimit(small.processId, RLIMIT_NOFILE, &few, nullptr);
    const std::string version = "/database/Production/version.json", stream = "Accept: text/event-stream\r\n";
    const Socket staff(small.settings.storage);
    staff.Send(Spell("GET", version + "?auth=" + small.Key(), "", stream));
    EXPECT_THAT(staff.ReadUntil("}\n\n"), HasSubstr("put"));
    std::vector<Socket> strangers;
    for (rlim_t i = 0; i < 2 * few.rlim_max; ++i)
        if (i % 3) strangers.emplace_back(small.settings.storage).Send(i % 2 ? Spell("GET", version, "", stream) : "");
        else strangers.emplace_back(small.settings.smtp);
    const Socket late(small.settings.storage);
    late.Send(Spell("GET", version));
    EXPECT_THAT(late.ReadUntil("\r\n"), HasSubstr("200"));
    EXPECT_THAT(testing::internal::GetCapturedStderr(), HasSubstr("60 file handles are taken"));
    late.Send(Spell("PUT", "/database/Production/version/a.json?auth=" + small.Key(), "1"));
    EXPECT_THAT(staff.ReadUntil("\"/a\""), HasSubstr("put")) << "who has said who they are stays";
}

}  // namespace
