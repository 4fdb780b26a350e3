// The real program, over real connections.
#include "engine/base/FileLock.h"
#include "engine/net/DatabaseClient.h"
#include "services/server/DataFolder.h"
#include "tests/support/LoopTest.h"
#include "tests/support/Sanitized.h"
#include "tests/support/ServerProcess.h"
#include "tests/support/Socket.h"

#include <fcntl.h>
#include <sys/file.h>
#include <sys/syscall.h>
#include <sys/wait.h>
#include <unistd.h>
#include <csignal>
#include <fstream>
#include <random>

using namespace engine;
using testing::AnyOf, testing::ElementsAre, testing::EndsWith, testing::HasSubstr, testing::IsEmpty,
    testing::StartsWith, test::Socket;

// The flock below reads this flag, so a test can take locking away from the whole test program. It
// must be true again before the next test starts.
static bool hasLocks = true;  ///< some shared folders have none

// Defined here with C linkage, this takes the place of the C library's flock in the test program.
// The real lock is reached by the raw system call, since calling flock by name would come back
// here. errno is set first: a successful call leaves it unread, a failing one overwrites it, and
// without locks ENOLCK stands.
extern "C" int flock(int file, int how) noexcept {
    errno = ENOLCK;
    return hasLocks ? int(syscall(SYS_flock, file, how)) : -1;
}

namespace {

// Fixture with a server process of its own for each test, and as many database clients as the test
// asks for. The order of the members matters: the subscription is declared last and so goes first,
// before the clients it steps, and the clients go before the server they talk to.
class Server : public test::LoopTest {
protected:
    /// Bytes for the wire, with KEY in the target standing for the key.
    std::string Spell(const std::string& method, const std::string& target, const std::string& body = "",
                      const std::string& more = "") {
        // KEY is replaced in the target alone, so a key needed in a header or body has to be put
        // in by the caller. Content-Length follows `more` directly, which is why each header line
        // passed in must bring its own line end.
        return fmt::format("{} {} HTTP/1.1\r\nConnection: close\r\n{}Content-Length: {}\r\n\r\n{}", method,
                           Replace(target, "KEY", server.Key()), more, body.size(), body);
    }
    // One connection for one request. Sending is ended before the answer is read, so a request
    // shorter than it claims is seen as cut off instead of being waited for.
    std::string Exchange(const std::string& bytes) {
        const Socket socket(server.settings.storage);
        socket.Send(bytes);
        socket.EndSending();
        return socket.ReadUntil();
    }
    // Asks the server itself with a plain GET, past all clients and what they may hold in memory.
    // An empty path gives the whole tree.
    Node Stored(const std::string& path) {
        return Node::Parse(
            WaitFor(http::Get(server.settings.database + '/' + path + ".json?auth=" + server.Key())).Text());
    }

    // Makes a separate client at each call, with a connection of its own. It is kept in `clients`,
    // where the frame subscription finds it and where it lives until the test ends.
    DatabaseReference NewClient() {
        // The key is copied into the function, so the client does not depend on the fixture for
        // it.
        const auto key = [key = server.Key()] { return key; };
        return clients
            .emplace_back(std::make_shared<DatabaseClient>(Network::Current(), server.settings.database, key))
            ->Root();
    }
    /// Writes 0, 1, 2, ... below the node, each after the one before is acknowledged, while `more` says so.
    static Task<> WriteOn(DatabaseReference node, std::string name, int& acknowledged, std::function<bool()> more) {
        // The count rises only when the awaited write has come back, so it is at once the number
        // of confirmed writes and the number of the one under way. It is a reference and must
        // outlive the task, while the other parameters are copies that the coroutine keeps. Six
        // digits make the names sort like the numbers.
        for (; more(); ++acknowledged)
            co_await node.Child(fmt::format("{}-{:06}", name, acknowledged)).SetValue(acknowledged);
    }
    // Takes the anonymous memory alone, which leaves out the pages of mapped files that the system
    // may keep or drop as it likes. The result is 0 if the process is gone or the entry is
    // missing.
    long ResidentKilobytes() const {
        std::ifstream status(fmt::format("/proc/{}/status", server.processId));
        long size = 0;
        for (std::string word; status >> word;)
            if (word == "RssAnon:") status >> size;
        return size;
    }

    test::ServerProcess server;
    std::vector<std::shared_ptr<DatabaseClient>> clients;
    const Subscription eachFrame = loop.On(Phase::Arrivals, [this] {
        for (const auto& client : clients) client->Step(1);  // their pauses between two tries pass in a few frames
    });
};

// A raw socket watches `task` while other connections change it. The steps build on one another:
// each answer and each event depends on what the earlier ones have left, so they cannot be
// reordered.
TEST_F(Server, SpeaksThePublishedProtocol) {
    const Socket watcher(server.settings.storage);
    watcher.Send(Spell("GET", "/database/task.json?auth=KEY", "", "Accept: text/event-stream\r\n"));
    // Nothing is stored yet, so the stream opens with null for the whole place. Matching from the
    // blank line on shows that no other event comes before it.
    EXPECT_THAT(watcher.ReadUntil("}\n\n"), EndsWith("\r\n\r\nevent: put\ndata: {\"path\":\"/\",\"data\":null}\n\n"));
    const auto next = [&] {
        std::string event;
        // Signs of life may come between any two events, depending on how long the test takes, and
        // are skipped.
        do event = watcher.ReadUntil("\n\n");
        while (event.starts_with("event: keep-alive"));
        // Joins the two lines of an event to one, as the table has them: "event: put\ndata: {...}"
        // becomes "event: put {...}".
        return Replace(event, "\ndata:", "");
    };
    // The targets end in ? or & because the key is appended to them. An empty event means that
    // none is expected. The empty list in the first step is not stored, so neither answer nor
    // event shows it. The query leaves out c, whose status is "Done". The null in the PATCH
    // removes c's status, and so only n is left for the last GET.
    const struct {
        const char *method, *target, *body, *answer, *event;
    } steps[] = {
        {"PUT", "task/a%20b.json?", R"({"status":"new","none":[]})", R"({"status":"new"})",
         R"(put {"path":"/a b","data":{"status":"new"}})"},
        {"PUT", "task/c/status.json?print=silent&", R"("Done")", "", R"(put {"path":"/c/status","data":"Done"})"},
        {"GET", R"(task.json?orderBy="status"&equalTo="new"&)", "", R"({"a b":{"status":"new"}})", ""},
        {"PATCH", "task/c.json?", R"({"status":null,"n":1})", R"({"n":1,"status":null})",
         R"(patch {"path":"/c","data":{"n":1,"status":null}})"},
        {"DELETE", "task/a%20b.json?", "", "null", R"(put {"path":"/a b","data":null})"},
        {"GET", ".json?", "", R"({"task":{"c":{"n":1}}})", ""},
    };
    for (const auto& [method, target, body, answer, event] : steps) {
        // The blank line before the answer makes this a comparison of the whole body, so the
        // silent write must have an empty one.
        EXPECT_THAT(Exchange(Spell(method, fmt::format("/database/{}auth=KEY", target), body)),
                    EndsWith(std::string("\r\n\r\n") + answer));
        // After a mere read nothing is fetched from the watcher. An event sent by mistake would
        // turn up in the next step that expects one.
        if (*event) EXPECT_EQ(next(), fmt::format("event: {}\n\n", event));
    }
    // A POST makes up the name of the new child and answers with it, so the value is looked up by
    // that name. The body is found by its first brace.
    const std::string pushed = Exchange(Spell("POST", "/database/list.json?auth=KEY", "7"));
    EXPECT_EQ(Stored("list").At(Node::Parse(pushed.substr(pushed.find('{'))).At("name").Text()).Text(), "7");
}

TEST_F(Server, TellsWhateverStandsBetweenToKeepNoAnswerAndToHoldNoneBack) {
    const std::string stream = Spell("GET", "/database/a.json?auth=KEY", "", "Accept: text/event-stream\r\n");
    // Answers of different kinds: a silent write, a read without a key, a path in a storage
    // bucket, a method the server does not take, and a stream. The headers have to be on the
    // refusals too.
    for (const std::string& request :
         {Spell("PUT", "/database/a.json?auth=KEY&print=silent", "1"), Spell("GET", "/database/a.json"),
          Spell("GET", "/zimbrel-360/?url=a"), Spell("LOCK", "/"), stream}) {
        // Only the head is read and the sending side stays open, since a stream has no end to wait
        // for.
        const Socket socket(server.settings.storage);
        socket.Send(request);
        const std::string head = socket.ReadUntil("\r\n\r\n");
        for (const char* line : {"\r\nCache-Control: no-cache\r\n", "\r\nX-Accel-Buffering: no\r\n"})
            EXPECT_THAT(head, HasSubstr(line)) << request;
        // First and last find agree only if the header is there once. A second one with another
        // value could contradict the first.
        EXPECT_EQ(head.find("Cache-Control"), head.rfind("Cache-Control")) << request;
    }
}

// The first event has been read, and nothing is written afterwards. Still something more must
// follow, and before the time after which the client takes the silence for a dead connection.
TEST_F(Server, PushesAStreamsFirstWordThroughACacheThatHoldsItUntilMoreComes) {
    const Socket watcher(server.settings.storage);
    watcher.Send(Spell("GET", "/database/a.json?auth=KEY", "", "Accept: text/event-stream\r\n"));
    watcher.ReadUntil("}\n\n");
    // The clock starts once the first event is in, so the time the connection took does not count.
    const auto told = std::chrono::steady_clock::now();
    EXPECT_THAT(watcher.ReadUntil("\n\n"), StartsWith("event: keep-alive"));
    EXPECT_LT(std::chrono::steady_clock::now() - told, std::chrono::duration<double>(silence::ofDatabase));
}

TEST_F(Server, AnOutdatedConditionIsAnsweredWithWhatIsThere) {
    const DatabaseReference place = NewClient().Child("place");
    // A place without a value has a tag as well, which makes "write only if nothing is there"
    // possible.
    const std::string nothing = WaitFor(place.GetTagged()).Tag();
    EXPECT_TRUE(WaitFor(place.SetIf(nothing, Node::Of(1))));
    // The same tag again, but by now the place holds 1, so the write is turned down and 2 is not
    // stored.
    EXPECT_FALSE(WaitFor(place.SetIf(nothing, Node::Of(2))));
    // The same refusal without the client, to see the bytes: the answer carries the present tag
    // and the present value, so that the next try needs no read in between.
    const std::string answer =
        Exchange(Spell("DELETE", "/database/place.json?auth=KEY", "", "if-match: " + nothing + "\r\n"));
    EXPECT_THAT(answer, StartsWith("HTTP/1.1 412 Precondition Failed\r\n"));
    EXPECT_THAT(answer, HasSubstr("ETag: " + WaitFor(place.GetTagged()).Tag()));
    EXPECT_THAT(answer, EndsWith("\r\n\r\n1"));
}

// Wrong requests of known kinds come first, each with the status it must get, then two thousand
// damaged ones. The value written at the start has to be there at the end, even after a kill.
TEST_F(Server, TurnsWrongInputDownAndLivesOn) {
    Exchange(Spell("PUT", "/database/kept.json?auth=KEY", "1"));
    // The head without a length, for the cases that state a false one or send chunks.
    const std::string put = "PUT /database/kept.json?auth=" + server.Key() + " HTTP/1.1\r\n";
    // One and the same request for the cases that differ only in Host and Origin. With the host
    // localhost:1 an origin on port 1 passes under http and https alike, and one on port 2 gets
    // 403. The server's own address passes although the Host differs. The last Host merely begins
    // like the local address and is refused.
    const std::string check = "/api/v1.0/check-email", free = R"({"email":"a@b.c"})";
    // The hundred thousand brackets test the depth of the parser. The path of 32 parts is refused
    // because the list adds a level, which makes 33: depth counts from the root, not from the
    // place written to. The escape %ff is no valid text, and %f is half an escape. The first 413
    // is given on the stated length alone, as only one byte follows. The chunk has no length in
    // the head; its size, hexadecimal 1100000, is 17 MiB.
    const std::pair<std::string, const char*> cases[] = {
        {Spell("PUT", "/database/kept.json", "2"), "401"},
        {Spell("GET", "/database/kept.json?auth=wrong"), "401"},
        {Spell("PUT", "/database/kept.json?auth=KEY", "{no"), "400"},
        {Spell("PUT", "/database/kept.json?auth=KEY", ""), "400"},
        {Spell("PUT", "/database/kept.json?auth=KEY", R"({"a.b":1})"), "400"},
        {Spell("PUT", "/database/kept.json?auth=KEY", std::string(100'000, '[')), "400"},
        {Spell("PATCH", "/database/kept.json?auth=KEY", "[2]"), "400"},
        {Spell("PUT", "/database/kept//a.json?auth=KEY", "2"), "400"},
        {Spell("PUT", "/database/%ff.json?auth=KEY", "2"), "400"},
        {Spell("PUT", "/database/%f.json?auth=KEY", "2"), "400"},
        {Spell("PUT", "/database/" + Join(std::vector<std::string>(32, "a"), "/") + ".json?auth=KEY", "[2]"), "400"},
        {Spell("GET", "/database/kept.json?auth=KEY&orderBy=status"), "400"},
        {Spell("LOCK", "/database/kept.json?auth=KEY"), "405"},
        {Spell("GET", "/zimbrel/../key"), "400"},
        {Spell("GET", "/zimbrel/%2e%2e%2fkey"), "400"},
        {Spell("GET", "/key"), "404"},
        {Spell("GET", "/zimbrel"), "403"},
        {Spell("PUT", "/zimbrel/a", "bytes"), "403"},
        {Spell("POST", "/seed", "/etc"), "401"},
        {Spell("POST", "/mail", "{}"), "401"},
        {Spell("POST", "/functions/sendNotification", "{}"), "401"},
        {Spell("POST", "/identity", "{}"), "400"},
        {Spell("GET", "/maps/tiles/none"), "404"},
        {Spell("GET", "/api/v1.0/userInfo"), "401"},
        {Spell("GET", "/api/v1.0/none"), "404"},
        {Spell("POST", "/api/v1.0/login-email", R"({"email":7)"), "400"},
        {Spell("POST", check, free, "Host: localhost:1\r\nOrigin: http://localhost:1\r\n"), "200"},
        {Spell("POST", check, free, "Host: localhost:1\r\nOrigin: https://localhost:1\r\n"), "200"},
        {Spell("POST", check, free, "Host: localhost:1\r\nOrigin: http://localhost:2\r\n"), "403"},
        {Spell("POST", check, free, "Host: localhost:1\r\nOrigin: " + server.settings.storage + "\r\n"), "200"},
        {Spell("POST", check, free, "Host: 127.0.0.1:1\r\nOrigin: null\r\n"), "403"},
        {Spell("POST", check, free, "Host: 127.0.0.1.example.com:1\r\n"), "403"},
        {Spell("GET", "/", "", "X: " + std::string(100'000, 'x') + "\r\n"), "431"},
        {put + "Content-Length: 99999999999\r\n\r\n2", "413"},
        {put + "Transfer-Encoding: chunked\r\n\r\n1100000\r\n" + std::string(0x1100000, ' '), "413"},
        {put + "Content-Length: -1\r\n\r\n2", "400"},
    };
    for (const auto& [bytes, status] : cases) {
        const std::string answer = Exchange(bytes);
        // Only the first hundred bytes are shown on failure, as some of the requests are megabytes
        // long.
        EXPECT_THAT(answer, StartsWith(std::string("HTTP/1.1 ") + status)) << bytes.substr(0, 100);
        // By this an application knows the refusal from that of a network or a front server.
        EXPECT_THAT(answer, testing::ContainsRegex("Content-Type: application/(json|xml|x-amz-json)"))
            << bytes.substr(0, 100);
    }
    // Nine bytes are promised and three come before the sending side ends. No answer is given, and
    // the check at the end of the test shows that 234 was not stored.
    EXPECT_THAT(Exchange(put + "Content-Length: 9\r\n\r\n234"), IsEmpty()) << "a cut body is no write";

    // The fixed seed gives the same numbers at each run, so a failure can be repeated.
    std::mt19937 random(1);
    const std::string form = "--b\r\nContent-Disposition: form-data; name=\"to\"; filename=\"a\"\r\n\r\nx\r\n--b--\r\n";
    // Four well-formed requests for different parts of the server. Damage to these gets further in
    // than pure noise, which would mostly fail at the first line.
    const std::string sound[] = {
        Spell("PATCH", "/database/other/a.json?auth=KEY&print=silent", R"({"a":[1,{"b":null}]})"),
        Spell("POST", "/mail", form,
              "Authorization: " + server.Key() + "\r\nContent-Type: multipart/form-data; boundary=b\r\n"),
        Spell("GET", "/zimbrel/a", "",
              "Authorization: AWS4-HMAC-SHA256 Credential=UNTIL1/a, SignedHeaders=a, Signature=a\r\n"),
        Spell("POST", "/api/v1.0/check-email", R"({"email":"a@b.c","userId":1})")};
    // The request is chosen by i % 4 and the amount of damage by i % 5. As 4 and 5 have no common
    // factor, each request meets both the light and the heavy kind.
    for (int i = 0; i < 2000; ++i) {
        std::string bytes = sound[i % 4];
        // Four times out of five 1 to 3 bytes are changed, which leaves most of the request
        // intact. In the fifth it is 1 to 200.
        for (auto count = 1 + random() % (i % 5 ? 3 : 200); count; --count)
            bytes[random() % bytes.size()] = char(random());
        // No answer, success or a refusal will do. A 5xx fails, and the test stops at the first
        // such request, with its bytes in the message.
        ASSERT_THAT(Exchange(bytes), AnyOf(IsEmpty(), StartsWith("HTTP/1.1 2"), StartsWith("HTTP/1.1 4"))) << bytes;
    }
    // The restart makes the server read the value from its files, not from memory.
    server.Kill();
    server.Run();
    EXPECT_EQ(Stored("kept").Text(), "1");
}

// Four writers go on without a pause while the server is killed again and again. After each kill
// whatever was confirmed must be stored, and at the end a listener must have heard each write
// once.
TEST_F(Server, LosesNoAcknowledgedWriteWhenKilled) {
    constexpr int kills = 200;
    loop.frameRate = 500;
    std::map<std::string, std::vector<int>> heard;
    // The first letter of a child's name tells its writer, as in "a-000012". If the server told of
    // a write and then lost it in a kill, the listener would find the child gone when it connects
    // again, and `removed` would report it.
    const Listening listening = NewClient().Child("kills").Listen({
        .added = [&](const Snapshot& child) { heard[child.Key().substr(0, 1)].push_back(child.As<int>()); },
        .removed = [](const Snapshot& child) { ADD_FAILURE() << child.Key() << " was told before it was safe"; },
    });
    // The writers read this through a reference. When it reaches `kills`, each ends after the
    // write it is at.
    int round = 0;
    // The writers hold references to these counts. A std::map leaves its entries where they are,
    // so the references stay good.
    std::map<std::string, int> acknowledged = {{"a", 0}, {"b", 0}, {"c", 0}, {"d", 0}};
    std::vector<Task<>> writers;
    // Each writer has its own client, so four writes can be under way at the same moment when the
    // server dies.
    for (auto& [name, count] : acknowledged)
        writers.push_back(WriteOn(NewClient().Child("kills"), name, count, [&] { return round < kills; }));

    for (std::mt19937 random(5); round < kills; ++round) {
        // Waits for one to five more confirmed writes of `a`, so that the kills strike at varying
        // moments. It also proves that the writers have recovered from the last kill.
        ASSERT_TRUE(
            WaitUntil([&, goal = acknowledged["a"] + 1 + int(random() % 5)] { return acknowledged["a"] >= goal; }));
        server.Kill();
        // A copy, because the reading below runs the loop, in which the writers go on and raise
        // the counts. Only what was confirmed by the dead server may be demanded of its files.
        const auto promised = acknowledged;
        server.Run();
        const Node stored = Stored("kills");
        // Reading everything each time would grow slower with each round. With 320 writes, round 7
        // checks the numbers 270 to 319, and round 20, like each twentieth, all from 0.
        for (const auto& [name, count] : promised)
            for (int i = std::max(0, round % 20 ? count - 50 : 0); i < count; ++i)
                ASSERT_EQ(stored.At(fmt::format("{}-{:06}", name, i)), Node::Of(i)) << "after kill " << round;
    }
    // The writers use local variables of this test and must be finished before it returns.
    WaitFor(All(std::move(writers)));
    for (const auto& [name, count] : acknowledged) {
        // A confirmation may reach the writer before the event reaches the listener, so the rest
        // is waited for.
        ASSERT_TRUE(WaitUntil([&] { return std::ssize(heard[name]) >= count; }));
        // The value at each position equals the position, so a gap, a repetition or a swap would
        // all show.
        for (int i = 0; i < std::ssize(heard[name]); ++i)
            ASSERT_EQ(heard[name][i], i) << "each write is heard once, in order";
    }
}

TEST_F(Server, FiftyWatchersHearTenWritersAlikeAndItsMemoryStaysFlat) {
    constexpr int watcherCount = 50, writerCount = 10, writesEach = 100;
    struct Watcher {
        Listening listening;
        int count = 0;
        std::size_t trace = 0;  ///< of all that it heard, in order
        std::map<std::string, int> last;
    };
    // Made in full size at once: the callbacks keep references to the elements, which would dangle
    // if the vector grew later.
    std::vector<Watcher> watchers(watcherCount);
    Exchange(Spell("PUT", "/database/shared/first.json?auth=KEY", "1"));
    for (Watcher& watcher : watchers) {
        // One function for both callbacks. The first write of a writer adds its child and the
        // later ones change it, and both have to be counted.
        const auto hear = [&watcher](const Snapshot& child) {
            // Each child must show 1, 2, 3 and so on. An update that was skipped or told twice
            // breaks the sequence at once.
            EXPECT_EQ(child.As<int>(), ++watcher.last[child.Key()]);
            // The old hash goes into the new one, so the result depends on the order of the names.
            // The values can be left out, as the line above fixes them.
            watcher.trace = std::hash<std::string>()(fmt::format("{} {}", watcher.trace, child.Key()));
            ++watcher.count;
        };
        watcher.listening = NewClient().Child("shared").Listen({hear, hear});
    }
    const auto allHaveHeard = [&](int count) {
        return WaitUntil(
            [&] { return std::ranges::all_of(watchers, [&](const Watcher& each) { return each.count >= count; }); },
            200);
    };
    // All watchers must be listening before the first write. One that came later would begin with
    // a newer value and miss the steps before it.
    ASSERT_TRUE(allHaveHeard(1));
    std::vector<DatabaseReference> writers;
    for (int i = 0; i < writerCount; ++i) writers.push_back(NewClient().Child(fmt::format("shared/w{}", i)));

    // One after the other: an unsent write would give way to the next.
    const auto write = [](DatabaseReference node, int last) -> Task<> {
        // `last` is where the round before has stopped: in round 2 it is 200, and the values 201
        // to 300 are written, so the sequence goes on across the rounds.
        for (int i = 1; i <= writesEach; ++i) co_await node.SetValue(last + i);
    };
    long afterFirstRound = 0;
    for (int round = 0; round < 4; ++round) {
        for (const auto& writer : writers) Start(write(writer, round * writesEach));
        // The one child from the beginning and a thousand writes for each round: 1001 after the
        // first, 4001 after the fourth.
        ASSERT_TRUE(allHaveHeard(1 + (round + 1) * writerCount * writesEach));
        // The first round may fill buffers and caches for good, so growth is measured from its
        // end.
        if (round == 0) afterFirstRound = ResidentKilobytes();
    }
    // Three more rounds mean 150,000 events sent, so keeping even a few bytes of each would show.
    // Sanitizers hold back freed memory, which makes the figure useless there.
    if (!test::isSanitized) EXPECT_LT(ResidentKilobytes(), afterFirstRound + 1000);
    for (const Watcher& watcher : watchers) EXPECT_EQ(watcher.trace, watchers[0].trace);
}

TEST_F(Server, AnswersWhileACatalogueIsTakenInAndTakesTheNextOneAfterIt) {
    // The request carries the path of the folder and not its content; the server reads the files
    // itself.
    const auto publish = [this](const Path& samples, int version, int size) {
        files::Write(samples / "database.json", fmt::format(R"({{"seeded":{}}})", version));
        files::Write(samples / "zimbrel/pack", "");
        // Stretches the empty file to its size without writing the bytes, so the large catalogue
        // costs the test hardly any time.
        std::filesystem::resize_file(samples / "zimbrel/pack", std::uintmax_t(size));
        return http::Send({.method = "POST",
                           .url = server.settings.storage + "/seed",
                           .headers = {{"Authorization", server.Key()}},
                           .body = samples});
    };
    // 200 MiB, to keep the server busy long enough for the next two requests to fall into that
    // time.
    Task<HttpReply> large = publish(folder / "first", 1, 200 << 20);
    // The read is answered before the catalogue is in, and shows nothing of it yet.
    EXPECT_EQ(Stored("seeded").Json(), "null");
    Task<HttpReply> small = publish(folder / "second", 2, 1);
    WaitFor(std::move(large));
    WaitFor(std::move(small));
    // The second was sent while the first was still being taken in. It must neither be dropped nor
    // be overtaken by the larger one.
    EXPECT_EQ(Stored("seeded").Json(), "2");
}

TEST_F(Server, TidiesItsFileWithoutLosingAnything) {
    ConnectServices(server.settings);
    const DatabaseReference user = DatabaseRoot().Child("user");
    Start(user.SetJson(R"({"name":"Nok","cards":{"a":1,"b":2}})"));
    Start(user.Child("cards/a").Remove());
    // Many small writes, each under a new name and none awaited, so that the file has plenty to
    // tidy.
    for (int i = 0; i < 1100; ++i) Start(user.Child("seen").Push().SetValue(i));
    // The last write is the only one awaited. It was issued after all the others, and the text
    // read next is expected to hold them too.
    WaitFor(user.Child("cards/c").SetValue(3));
    const std::string before = Stored("").Json();
    EXPECT_THAT(before, HasSubstr(R"({"user":{"cards":{"b":2,"c":3},"name":"Nok","seen":{)"));
    // Twice, as the second start has to read what the first one has made of the file.
    for (int start = 0; start < 2; ++start) {
        server.Kill();
        server.Run();
        EXPECT_EQ(Stored("").Json(), before);
    }
}

/// A program without a configured server.
class LocalStart : public test::LoopTest {
protected:
    // The program lets go first, then a server that is still there is killed, so that it does not
    // outlive the test. The check for 0 is needed: kill with 0 would strike the whole process
    // group, this test included.
    ~LocalStart() override {
        DisconnectServices();
        if (const int process = ServerId()) kill(process, SIGKILL);
    }
    // Finds the server by the data folder in its command line, which differs from that of other
    // servers. The arguments are separated by zero bytes, not line ends, so getline takes them all
    // together. A process that has been killed but not yet collected has an empty command line and
    // so counts as gone. The result is 0 if there is none.
    int ServerId() const {
        for (const auto& entry : std::filesystem::directory_iterator("/proc")) {
            const auto id = ParseInt(entry.path().filename().string());
            std::string words;
            if (id && std::getline(std::ifstream(entry.path() / "cmdline"), words) && Contains(words, data.string()))
                return *id;
        }
        return 0;
    }
    const Path data = folder / "services";
};

TEST_F(LocalStart, StartsOneServerBringsItBackAndLetsItGo) {
    ConnectServices({.dataFolder = folder});
    const int first = ServerId();
    const std::string address = Services().database;
    using enum std::filesystem::perms;
    // Compared for equality, so a single further permission for group or others fails.
    EXPECT_EQ(std::filesystem::status(Services().key_file).permissions(), owner_read | owner_write);

    files::Write(folder / "seed/database.json", R"({"seeded":1})");
    // A second call joins the running server, as address and process show, and still brings the
    // seed in.
    ConnectServices({.dataFolder = folder, .seed = folder / "seed"});
    EXPECT_EQ(Services().database, address);
    EXPECT_EQ(ServerId(), first);
    EXPECT_EQ(WaitFor(DatabaseRoot().Child("seeded").Get()).Text(), "1");

    kill(first, SIGKILL);
    // Nothing is restarted here by hand: the write itself can only succeed once the program has
    // brought a server back.
    WaitFor(DatabaseRoot().Child("a").SetValue(1));
    DisconnectServices();
    // The server removes its address when it ends in good order, so the missing file shows that it
    // left by itself.
    EXPECT_TRUE(WaitUntil([&] { return !files::Exists(data / "address"); }));
}

TEST_F(LocalStart, TheLastWritesArriveAlthoughTheServerDiesAsTheProgramEnds) {
    ConnectServices({.dataFolder = folder});
    kill(ServerId(), SIGKILL);
    // A kill takes a moment. Without the wait the write could still reach the dying server.
    ASSERT_TRUE(WaitUntil([&] { return ServerId() == 0; }));
    // Only started, so it is left to the disconnecting to see that the write is not lost.
    Start(DatabaseRoot().Child("design").SetValue("last edit"));
    DisconnectServices();

    ConnectServices({.dataFolder = folder});
    EXPECT_EQ(WaitFor(DatabaseRoot().Child("design").Get()).Text(), "last edit");
}

TEST_F(LocalStart, MailsStayHereUntilTheSettingsNameAServerThatSendsThemOn) {
    ConnectServices({.dataFolder = folder});
    EXPECT_TRUE(DoMailsStayHere());
    DisconnectServices();
    // The old server must be gone first, since connecting again would join it if it still ran.
    ASSERT_TRUE(WaitUntil([&] { return !files::Exists(data / "address"); }));
    files::Write(data / "settings.json",
                 Write(ServiceSettings{.smtp = "smtp://127.0.0.1:9", .smtp_account = "home@example.com"}));
    ConnectServices({.dataFolder = folder});
    EXPECT_FALSE(DoMailsStayHere());
}

TEST_F(LocalStart, TheProgramGoesOnWhileTheServerHangsAtItsNewStart) {
    ConnectServices({.dataFolder = folder});
    kill(ServerId(), SIGKILL);
    ASSERT_TRUE(WaitUntil([&] { return ServerId() == 0; }));
    // The lock belongs to the open file, and a child that inherits the descriptor shares it.
    // Without O_CLOEXEC the server started below would keep the lock alive after it is closed
    // here.
    const int lock = open((data / "lock").c_str(), O_RDWR | O_CLOEXEC);
    ASSERT_EQ(flock(lock, LOCK_EX), 0);  // the new server waits for it
    // A killed server cannot remove its address, and the stale file would speak for a server that
    // is gone.
    std::filesystem::remove(data / "address");
    Task<> write = DatabaseRoot().Child("a").SetValue(1);
    ASSERT_TRUE(WaitUntil([&] { return ServerId() != 0; }));
    const int hanging = ServerId();

    // One second more than the thirty that the message names.
    Pass(31);
    EXPECT_THAT(TakeErrors(), ElementsAre(HasSubstr("did not start: ended after 30 seconds")));
    // This was the only descriptor of the lock, so closing it lets the next server go ahead.
    close(lock);
    // The write from before the hanging start is completed; it does not have to be issued again.
    WaitFor(std::move(write));
    EXPECT_NE(ServerId(), hanging);
}

TEST_F(LocalStart, AServerWhoseFolderWasDeletedLeavesItsSuccessorAlone) {
    ConnectServices({.dataFolder = folder});
    const int first = ServerId();
    DisconnectServices();
    // The first server may still run, but its folder is gone. The next connection creates a new
    // one under the same path, with a new server.
    std::filesystem::remove_all(data);
    ConnectServices({.dataFolder = folder});
    // SIGTERM lets the first server clean up after itself. The address file at that path now
    // belongs to its successor and must stay.
    kill(first, SIGTERM);
    // It is a child of this program, so it can be waited for, and the check comes after all its
    // cleaning up.
    waitpid(first, nullptr, 0);
    EXPECT_TRUE(files::Exists(data / "address"));  // without it the next program waits for a server in vain
}

TEST_F(LocalStart, TheServerGivesASignOfLifeForEachSampleFile) {
    files::Write(folder / "seed/database.json", "{}");
    for (const char* pack : {"a", "b", "c"}) files::Write(folder / "seed/zimbrel" / pack, pack);
    // Started through a shell to read its output directly, as the signs are written there before
    // the server is ready.
    const std::string command =
        fmt::format("{} --while-used --data {} --seed {}", test::ServerProcess::Program().string(), data.string(),
                    (folder / "seed").string());
    FILE* output = popen(command.c_str(), "r");
    std::string line(4, 0);
    // Exactly four bytes are awaited: a space for each of the three packs, then the brace that
    // begins what the server says next.
    EXPECT_EQ(fread(line.data(), 1, line.size(), output), line.size());
    EXPECT_EQ(line, "   {");
    // Closes the pipe and waits for the command to end.
    pclose(output);
}

TEST_F(LocalStart, AFolderWithoutLocksIsRefusedAtOnce) {
    const auto says = [](const char* text) {
        // Matches by the common base class, as the calls below need not throw the same type.
        return testing::Throws<std::exception>(testing::Property(&std::exception::what, HasSubstr(text)));
    };
    // Gives the locks back however the test is left. The flag is global and would otherwise spoil
    // the tests after it.
    const Finally end{[] { hasLocks = true; }};
    hasLocks = false;
    EXPECT_THAT([&] { services::DataFolder(data).Claim(); }, says("no file can be locked"));
    EXPECT_THAT([&] { ConnectServices({.dataFolder = folder}); }, says("no file can be locked"));
    // The bare lock passes on the system's own words for ENOLCK, while the two callers above put
    // it in terms of the folder.
    EXPECT_THAT([&] { FileLock::Try(data / "a"); }, says("No locks available"));
}

TEST_F(LocalStart, SaysWhyItCannot) {
    const auto says = [](const char* text) { return testing::ThrowsMessage<std::runtime_error>(HasSubstr(text)); };
    EXPECT_THAT([&] { ConnectServices({.dataFolder = folder, .program = folder / "missing"}); }, says("cannot start"));
    // The complaint comes from the server process, so this also shows that its words reach the
    // program that started it.
    files::Write(data / "database.sqlite", std::string(5000, 'x'));
    EXPECT_THAT([&] { ConnectServices({.dataFolder = folder}); }, says("database.sqlite: file is not a database"));
    // The broken database still lies there, but the error is now about this file: it decides
    // before a local server is tried.
    files::Write(folder / "services.json", "{}");
    EXPECT_THAT([&] { ConnectServices({.dataFolder = folder}); }, says("names no database"));
}

}  // namespace
