/*
 * Runs the database client against services kept in memory and checks what listeners hear, what
 * the server holds in the end and which calls wait or fail. The tests steer the services from
 * outside: intercept may answer a request itself or let it pass by returning nothing, hold keeps
 * requests back, and isDown, isOld and GoSilent stand for larger trouble. Writing through services
 * is what another device would do, while writing through a reference goes by way of the client.
 * Step, Pass and Finish let the loop run in between.
 */
#include "services/base/Message.h"
#include "tests/support/LoopTest.h"
#include "tests/support/MemoryServices.h"

using namespace engine;
using testing::ElementsAre, testing::HasSubstr, test::MemoryServices;

namespace {

class DatabaseTest : public test::LoopTest {
protected:
    // Notes each report as one short text: "+a 1" for a child that was added, "~a 2" for a change
    // and "-a 2" for a removal. Order and number of the reports can then be compared at once.
    ChildListener Noting() {
        const auto note = [this](const char* kind) {
            return [=, this](const Snapshot& child) { heard.push_back(kind + child.Key() + ' ' + child.Text()); };
        };
        return {note("+"), note("~"), note("-")};
    }
    // Hands over the notes and empties them, so the next check sees only what came after this one.
    std::vector<std::string> TakeHeard() { return std::exchange(heard, {}); }

    // Must stand before the reference below, which is taken from the database root as the fixture
    // is built.
    MemoryServices services;
    const DatabaseReference node = DatabaseRoot().Child("node");
    std::vector<std::string> heard;
};

TEST_F(DatabaseTest, AnEmptyNameNeverMeansTheParent) {
    EXPECT_THROW(node.Child(""), std::invalid_argument);
    // This path ends in an empty name. If it stood for its parent, a write meant for one user
    // would replace them all.
    EXPECT_THROW(node.Child("user/"), std::invalid_argument);
    EXPECT_THROW(Start(DatabaseReference().Child("a").Remove()), DatabaseError);
}

TEST_F(DatabaseTest, OwnWriteIsHeardBeforeItsWaitEnds) {
    const Listening listening = node.Listen(Noting());
    Step(2);
    // The coroutine gets what it needs as parameters and not as captures: the lambda is gone at
    // the end of this statement, while its coroutine still waits for the write.
    Start([](DatabaseReference child, std::vector<std::string>& heard) -> Task<> {
        co_await child.SetValue(1);
        heard.emplace_back("done");
    }(node.Child("a"), heard));
    Pass(3);
    EXPECT_THAT(heard, ElementsAre("+a 1", "done"));
}

TEST_F(DatabaseTest, LateEchoesBringNoOlderStateBackAndHideNoNews) {
    const Listening listening = node.Listen(Noting());
    Step(2);
    // Holds the stream back while the writes go through, so the echoes of 1, 2 and 1 arrive late
    // and together with the foreign 3. The echoes must stay silent, and the 3 must not be taken
    // for one of them.
    services.hold = [](const HttpRequest& request) { return request.method == "GET"; };
    for (const int value : {1, 2, 1}) Finish(node.Child("a").SetValue(value));
    services.Write("node/a", "3");
    services.hold = nullptr;
    Step();
    EXPECT_THAT(heard, ElementsAre("+a 1", "~a 2", "~a 1", "~a 3"));
}

TEST_F(DatabaseTest, RefusedWriteIsTakenBackAndLaterOnesGoOn) {
    services.Write("node/a", R"("old")");
    services.intercept = [](const HttpRequest& request) {
        return request.body == R"("bad")" ? std::optional(MemoryServices::Reply(401, "Permission denied"))
                                          : std::nullopt;
    };
    const Listening listening = node.Listen(Noting());
    Step(2);
    // The refused write is under way when the next one starts. The listener sees "bad" at once and
    // "old" again after the refusal, while b stays as written.
    Task<> refused = node.Child("a").SetValue("bad");
    Finish(node.Child("b").SetValue(true));
    EXPECT_THROW(Finish(std::move(refused)), DatabaseError);
    EXPECT_THAT(heard, ElementsAre("+a old", "~a bad", "+b true", "~a old"));
}

TEST_F(DatabaseTest, ExpiredTokenIsRenewedAndTheWriteNeverTakenBack) {
    ServiceSettings settings = Services();
    const std::string fresh = SecretIn(settings.key_file);
    // The assignment inside the call also points the settings at the new file, which the client is
    // to read its token from.
    files::Write(settings.key_file = folder / "token", "stale");
    ConnectServices(settings);
    services.intercept = [](const HttpRequest& request) {
        const bool isStale = Contains(request.url, "auth=stale");
        return isStale ? std::optional(MemoryServices::Reply(401, R"({"error":"Auth token is expired"})"))
                       : std::nullopt;
    };
    // Asks for the root anew, since `node` was made before the services were connected with these
    // settings.
    const Listening listening = DatabaseRoot().Child("node").Listen(Noting());
    Task<> write = DatabaseRoot().Child("node/a").SetValue(1);
    Pass(20);
    EXPECT_FALSE(write.IsDone());
    // Only the file changes here; the client must read it again by itself. The write was shown
    // once at the beginning and must not be taken back in the meantime.
    files::Write(settings.key_file, fresh);
    Finish(std::move(write));
    Pass(5);
    EXPECT_EQ(services.Read("node/a"), "1");
    EXPECT_THAT(heard, ElementsAre("+a 1"));
}

TEST_F(DatabaseTest, AUsersTokenThatHasEndedIsRefusedAndNotWaitedFor) {
    ConnectServices(Services().ForCustomers());
    SetUserToken("ended");
    // The same answer as for the stale token, but this token was set for a user and does not come
    // from the key file. Waiting would not help, so the write fails, and the refusal is announced
    // once.
    services.intercept = [](const HttpRequest&) {
        return MemoryServices::Reply(401, R"({"error":"Auth token is expired"})");
    };
    int questions = 0;
    const Subscription asked = userRefused.Subscribe([&] { ++questions; });
    EXPECT_THROW(Finish(DatabaseRoot().Child("a").SetValue(1), 5), DatabaseError);
    EXPECT_EQ(questions, 1);
}

TEST_F(DatabaseTest, WithoutConnectionReadsFailWritesWaitAndListenersCatchUp) {
    services.Write("node", R"({"kept":1,"gone":2,"other":3})");
    const Listening listening = node.Listen(Noting());
    Step(2);
    TakeHeard();
    services.isDown = true;
    // The write is shown at once and waits for the connection, whereas the read below fails
    // instead of waiting.
    Start(node.Child("mine").SetValue(4));
    EXPECT_THROW(Finish(node.Get()), DatabaseError);
    EXPECT_FALSE(IsDatabaseReachable());
    // Replaces the whole node while the client cannot hear it. After the reconnection only the
    // differences are told: gone is missing, other has changed, kept is not mentioned, and the
    // client's own waiting write is not taken for removed.
    services.Write("node", R"({"kept":1,"other":5})");
    services.isDown = false;
    Pass(10);
    EXPECT_TRUE(IsDatabaseReachable());
    EXPECT_THAT(heard, ElementsAre("+mine 4", "-gone 2", "~other 5"));
    EXPECT_EQ(services.Read("node/mine"), "4");
}

TEST_F(DatabaseTest, AfterAnOutageOnlyTheNewestWriteOfAPlaceIsLeftAndAnswersForAll) {
    services.isDown = true;
    std::vector<Task<>> writes;
    // All 32 writes go to the same place, with a few frames between them for attempts that fail.
    for (int value = 0; value < 32; ++value, Step(5)) writes.push_back(node.Child("a").SetValue(value));
    std::vector<std::string> sent;
    services.intercept = [&](const HttpRequest& request) -> std::optional<TransferEnd> {
        sent.push_back(request.body);
        return {};
    };
    services.isDown = false;
    Finish(All(std::move(writes)));
    // Two requests at most may go out for 32 writes, yet Finish has waited for each of their
    // tasks. The failed connection also makes one line in the log and not one for each attempt.
    EXPECT_LE(sent.size(), 2u);
    EXPECT_EQ(services.Read("node/a"), "31");
    EXPECT_THAT(Lines(), testing::Contains(HasSubstr("Couldn't connect to server")).Times(1));
}

TEST_F(DatabaseTest, AWriteOnADeadConnectionGoesOutAgainAndTheStreamsComeBackWithIt) {
    const Listening listening = node.Listen(Noting());
    Finish(node.Child("a").SetValue(1));
    Task<> write = node.Child("a").SetValue(2);
    // The connection dies without an error while the second write is under way. The write must go
    // out again, and the stream must return too, or the 3 below would never be heard.
    services.GoSilent();
    Finish(std::move(write), 10);
    services.Write("node/a", "3");
    Pass(5);
    EXPECT_THAT(heard, ElementsAre("+a 1", "~a 2", "~a 3"));

    Start(node.Child("a").SetValue(4));
    services.GoSilent();
    Pass(1);
    // Even a write caught by a dead connection must be sent before the client lets go.
    DisconnectServices();
    EXPECT_EQ(services.Read("node/a"), "4");
}

TEST_F(DatabaseTest, AStreamThatStandsStillTakesNothingBackAndIsOpenedAnew) {
    const Listening listening = node.Listen(Noting());
    const Listening query = node.WhereEqual("status", "new").Listen(Noting());
    Finish(node.Child("a").SetJson(R"({"status":"new"})"));
    Pass(1);
    TakeHeard();
    services.GoSilent();
    // One write makes two reports: the plain listener hears a change, while for the query the
    // child leaves, as its status is no longer new. The silent streams still hold the older state,
    // which must not bring it back.
    Finish(node.Child("a/status").SetValue("Done"));
    Pass(10);
    EXPECT_THAT(heard, ElementsAre(HasSubstr(R"(~a {"status":"Done"})"), HasSubstr("-a")));
    // Replaces the node, so a goes and b comes. Both can only be heard through streams that were
    // opened anew.
    services.Write("node", R"({"b":1})");
    Pass(1);
    EXPECT_THAT(heard, testing::IsSupersetOf({HasSubstr("-a"), HasSubstr("+b 1")}));
}

TEST_F(DatabaseTest, StreamsThatSayNothingAfterTheirBeginningAreOpenedAnewLessAndLess) {
    const Listening listening = node.Listen(Noting());
    Pass(1);
    int openings = 0;
    services.intercept = [&](const HttpRequest& request) -> std::optional<TransferEnd> {
        // A request with an Accept header is the opening of a stream; the others are not counted.
        openings += !HeaderOf(request.headers, "Accept").empty();
        return {};
    };
    constexpr int writes = 150;
    // Each of the 150 rounds silences the streams and then writes. Opening them anew each time
    // would make 150 openings, but 5 to 12 are allowed, so the pauses between them must grow. Each
    // write is still heard exactly once.
    for (int value = 0; value < writes; ++value, Pass(2)) {
        services.GoSilent();
        Finish(node.Child("a").SetValue(value));
    }
    EXPECT_EQ(heard.size(), writes);
    EXPECT_THAT(openings, testing::AllOf(testing::Ge(5), testing::Le(12)));
}

TEST_F(DatabaseTest, ANetworksSignInPageIsNoAnswer) {
    // The status says success, but the body is a page and no JSON. Taking it for an answer would
    // end the write although it never reached the database, so both calls must go on waiting.
    services.intercept = [](const HttpRequest&) { return MemoryServices::Reply(200, "<html>Welcome, guest</html>"); };
    Task<> write = node.Child("a").SetValue(1);
    Task<Snapshot> read = node.Child("a").Get();
    Pass(5);
    EXPECT_FALSE(write.IsDone() || read.IsDone());
    services.intercept = nullptr;
    Finish(std::move(write));
    // The write was called first, so the read has to bring its value.
    EXPECT_EQ(Finish(std::move(read)).Text(), "1");
}

TEST_F(DatabaseTest, AFilterThatDislikesOneRequestHoldsUpNoOther) {
    std::function<bool(const HttpRequest&)> isBarred;
    services.intercept = [&](const HttpRequest& request) {
        return isBarred(request) ? std::optional(TransferEnd{.failure = "a page", .trouble = Trouble::Impostor})
                                 : std::nullopt;
    };
    const Listening listening = node.Listen(Noting());
    // Must be set before the first request goes out, because intercept calls it each time and
    // calling an empty function throws. It bars only requests with the word in their body or
    // address.
    isBarred = [](const HttpRequest& request) { return Contains(request.body + request.url, "rude"); };
    Task<> write = node.Child("a").SetValue("rude");
    Task<Snapshot> read = node.Child("rude").Get();
    // Has to get through quickly although the two barred calls before it are still unanswered.
    Finish(node.Child("b").SetValue(1), 1);
    for (const auto& refused : {std::function([&] { Finish(std::move(write)); }), {[&] { Finish(std::move(read)); }}})
        try {
            refused();
            ADD_FAILURE() << "it was taken";
        } catch (const DatabaseError& error) {
            EXPECT_EQ(error.trouble, Trouble::Impostor);
        }
    EXPECT_TRUE(IsDatabaseReachable());
    // The barred write was shown at first and is withdrawn when it is given up.
    EXPECT_THAT(TakeHeard(), ElementsAre("+a rude", "+b 1", "-a rude"));

    // Now nothing gets through at all, so the network is to blame and not the one request. The
    // write must wait, however long it takes, and the database counts as out of reach.
    isBarred = [](const HttpRequest&) { return true; };
    write = node.Child("a").SetValue(2);
    Pass(60);
    EXPECT_FALSE(write.IsDone() || IsDatabaseReachable());
    // Bars just the first PUT from now on and lets the rest pass. This one late page, after other
    // requests have succeeded, must not make the client give up the write.
    isBarred = [isLast = true](const HttpRequest& request) mutable {
        return request.method == "PUT" && std::exchange(isLast, false);  // she signs in to the network just then
    };
    Finish(std::move(write));
}

TEST_F(DatabaseTest, WhereANetworkHoldsStreamsBackReadsBringTheNews) {
    const auto isStream = [](const HttpRequest& request) { return !HeaderOf(request.headers, "Accept").empty(); };
    // Only the streams are held back; plain reads and writes are answered. The client must notice
    // that and ask for the news by reading.
    services.hold = isStream;
    services.Write("node/a", "1");
    const Listening listening = node.Listen(Noting()), another = DatabaseRoot().Child("another").Listen(Noting());
    Pass(20);
    EXPECT_THAT(TakeHeard(), ElementsAre("+a 1"));
    for (int value = 2; value < 5; ++value) {
        services.Write("node/a", std::to_string(value));
        services.Write("another/b", std::to_string(value));
        // Two listeners at different places each have one piece of news to bring, and both must
        // come within the limit.
        EXPECT_TRUE(StepUntil([&] { return heard.size() == 2; }, 10));
        EXPECT_TRUE(IsDatabaseReachable());
        TakeHeard();
    }
    // The listener hears its own write once; the reads that follow bring the same value and must
    // not report it again.
    Finish(node.Child("a").SetValue(9));
    Pass(30);
    EXPECT_THAT(TakeHeard(), ElementsAre("~a 9"));

    services.hold = {};
    Pass(10);
    int requests = 0;
    // Counts all requests and lets them pass. With the streams back the client must stop reading
    // on its own, so the 10 arrives without a single request.
    services.intercept = [&](const HttpRequest&) -> std::optional<TransferEnd> { return ++requests, std::nullopt; };
    services.Write("node/a", "10");
    Pass(60);
    EXPECT_THAT(TakeHeard(), ElementsAre("~a 10"));
    EXPECT_EQ(requests, 0) << "the streams speak again";
}

TEST_F(DatabaseTest, AnUpdateChangesAllItsPlacesOrNone) {
    services.Write("node/b", "1");
    const Listening listening = node.Listen(Noting());
    Step(2);
    const auto update = [&](const char* text) {
        // One update sets two places and removes a third, and one of them lies outside the node
        // that is listened to.
        return DatabaseRoot().Update({{"node/a", Node::Of(text)}, {"node/b", {}}, {"far/away", Node::Of(text)}});
    };
    services.intercept = [](const HttpRequest& request) {
        return Contains(request.body, "bad") ? std::optional(MemoryServices::Reply(403)) : std::nullopt;
    };
    EXPECT_THROW(Finish(update("bad")), DatabaseError);
    // The refused update is shown at once and then taken back in full: a goes again and b returns
    // with its old value.
    EXPECT_THAT(TakeHeard(), ElementsAre("+b 1", "+a bad", "-b 1", "-a bad", "+b 1"));
    Finish(update("good"));
    Pass(3);
    EXPECT_THAT(heard, ElementsAre("+a good", "-b 1"));
    EXPECT_EQ(services.Read(""), R"({"far":{"away":"good"},"node":{"a":"good"}})");
}

TEST_F(DatabaseTest, AWriteWithATagTakesOnlyThePlaceOfWhatItHasSeen) {
    const Listening listening = node.Listen(Noting());
    const DatabaseReference place = node.Child("a");
    // Even an empty place has a tag. A write that bears it succeeds only as long as nothing stands
    // there.
    const Snapshot nothing = Finish(place.GetTagged());
    EXPECT_TRUE(Finish(place.SetIf(nothing.Tag(), Node::Of(1))));
    const Snapshot first = Finish(place.GetTagged());
    services.Write("node/a", "2");
    int questions = 0;
    const Subscription asked = userRefused.Subscribe([&] { ++questions; });
    // The tag is out of date since the 2 was written, so neither a new value nor a removal may go
    // through. The result is false and not an error.
    for (const Node& value : {Node::Of(3), Node()}) EXPECT_FALSE(Finish(place.SetIf(first.Tag(), value)));
    EXPECT_FALSE(Finish(place.SetIf(nothing.Tag(), Node::Of(3))));
    Pass(3);
    EXPECT_EQ(heard.back(), "~a 2");
    // Losing the place to another is not a refusal of the user, so nobody must be asked to sign
    // in.
    EXPECT_EQ(questions, 0);
    EXPECT_TRUE(Finish(place.SetIf(Finish(place.GetTagged()).Tag(), {})));
    EXPECT_EQ(services.Read("node"), "null");
}

TEST_F(DatabaseTest, AWriteWithATagIsNeitherMergedNorTakenForARivalsWhenItsAnswerWasLost) {
    const DatabaseReference place = node.Child("a");
    for (const Trouble trouble : {Trouble::Silent, Trouble::Impostor}) {
        const std::string tag = Finish(place.GetTagged()).Tag();
        bool isLost = false;
        services.intercept = [&](const HttpRequest& request) -> std::optional<TransferEnd> {
            // The first PUT is carried out and then reported as failed. Requests of other kinds
            // return before the flag is touched and do not use up this one loss.
            if (request.method != "PUT" || std::exchange(isLost, true)) return {};
            services.Write("node/a", request.body);
            return TransferEnd{.failure = "the answer is lost", .trouble = trouble};
        };
        // Both writes bear the same tag. The first has changed the place, so the second must fail,
        // while the first must recognise its own value on the server and report success despite
        // the lost answer.
        Task<bool> won = place.SetIf(tag, Node::Of(1)), late = place.SetIf(tag, Node::Of(2));
        // A plain write to the same place must not swallow the two before it, since each of them
        // owes its caller an answer of its own.
        const Task<> plain = place.SetValue(3);
        EXPECT_TRUE(Finish(std::move(won)));
        EXPECT_FALSE(Finish(std::move(late)));
        Pass(1);
        EXPECT_EQ(services.Read("node/a"), "3");
    }
}

TEST_F(DatabaseTest, AChangeIsMadeToWhatStandsThereWhenItArrives) {
    const auto add = [&](const char* name) {
        return node.Change([name](Node present) {
            present.Set(name, Node::Of(1));
            return present;
        });
    };
    // Nothing stands there yet, and without the second argument of Change such a change is not
    // made.
    EXPECT_FALSE(Finish(add("nowhere")));
    services.Write("node", R"({"old":1})");
    services.isDown = true;
    Task<bool> first = add("first"), second = add("second");
    Pass(100);
    // Takes away what stood there when the changes were called. They must build on this state, so
    // "old" must not appear in the result.
    services.Write("node", R"({"other":1})");
    // Slips a foreign write in just before the first PUT arrives. What the change was built on is
    // then out of date, and it must be made again with "between" in it.
    services.intercept = [&, wasDisturbed = false](const HttpRequest& request) mutable -> std::optional<TransferEnd> {
        if (request.method == "PUT" && !std::exchange(wasDisturbed, true)) services.Write("node/between", "1");
        return {};
    };
    services.isDown = false;
    EXPECT_TRUE(Finish(std::move(first)) && Finish(std::move(second)));
    // Begun and cut off at once; disconnecting must still carry out the whole change, reading
    // included.
    Start(add("last"));
    DisconnectServices();
    EXPECT_EQ(services.Read("node"), R"({"between":1,"first":1,"last":1,"other":1,"second":1})");
}

TEST_F(DatabaseTest, WhatTwoDevicesBeginAtOnceHoldsBothChanges) {
    services.intercept = [&, wasDisturbed = false](const HttpRequest& request) mutable -> std::optional<TransferEnd> {
        if (request.method == "PUT" && !std::exchange(wasDisturbed, true)) services.Write("node/theirs", "1");
        return {};
    };
    const auto add = [](Node present) {
        present.Set("ours", Node::Of(1));
        return present;
    };
    // The true allows a change to begin where nothing stands. The other device is a moment
    // earlier, so the function must run again on what that one wrote, and both names remain.
    EXPECT_TRUE(Finish(node.Change(add, true)));
    EXPECT_EQ(services.Read("node"), R"({"ours":1,"theirs":1})");
}

TEST_F(DatabaseTest, AListenerHearsWhenAllThatWasThereHasArrived) {
    services.Write("node", R"({"a":1,"b":2})");
    for (const std::string place : {"node", "empty"}) {
        int children = 0, atCompletion = -1;
        // Holds back everything, so the listener cannot know yet whether the place is empty or
        // merely slow. Until then atCompletion keeps its -1.
        services.hold = [](const HttpRequest&) { return true; };
        const Listening listening = DatabaseRoot().Child(place).Listen(
            {.added = [&](const Snapshot&) { ++children; }, .complete = [&] { atCompletion = children; }});
        Pass(1);
        EXPECT_EQ(atCompletion, -1) << "it is on its way";
        services.hold = {};
        Pass(1);
        services.Write(place + "/later", "1");
        Pass(1);
        // The number is taken at the moment of completion: two children, or none for the empty
        // place, which completes as well. A second call after "later" would make it 3 or 1.
        EXPECT_EQ(atCompletion, place == "node" ? 2 : 0);
    }
}

TEST_F(DatabaseTest, WithAnOlderServerChangesWaitForTheNewOneAndNothingElseDoes) {
    services.Write("node", R"({"old":1})");
    services.isOld = true;
    Task<bool> change = node.Change([](Node present) {
        present.Set("new", Node::Of(2));
        return present;
    });
    // Plain writes need no tag and must not queue up behind the change that waits for a newer
    // server.
    Finish(node.Child("between").SetValue(3), 1);
    try {
        Finish(node.GetTagged(), 1);
        ADD_FAILURE() << "there is no tag";
    } catch (const DatabaseError& error) {
        EXPECT_EQ(error.trouble, Trouble::ServerOld);
    }
    // The waiting change neither fails nor makes the database count as out of reach, and it is
    // logged once rather than at each attempt.
    Pass(60);
    EXPECT_TRUE(IsDatabaseReachable() && !change.IsDone());
    services.isOld = false;
    EXPECT_TRUE(Finish(std::move(change), 20));
    EXPECT_EQ(services.Read("node"), R"({"between":3,"new":2,"old":1})");
    EXPECT_THAT(Lines(), testing::Contains(HasSubstr("newer server")).Times(1));
}

TEST_F(DatabaseTest, TheAddressOfABucketIsNotTakenForTheStorage) {
    ServiceSettings settings = Services();
    // The first part of this host is the name of a bucket. Connecting must fail with a message
    // that names it.
    settings.storage = "https://zimbrel.s3.example.com";
    files::Write(folder / "services.json", Write(settings));
    EXPECT_THAT([&] { ConnectServices(ServiceStart{folder}); },
                testing::ThrowsMessage<std::runtime_error>(HasSubstr("bucket zimbrel")));
}

TEST_F(DatabaseTest, AnAddressMayEndWithASlash) {
    ServiceSettings settings = Services();
    const std::string address = settings.database;
    // The slash is expected to be gone after connecting, so that paths can be joined to the
    // address with one of their own.
    settings.database += '/';
    files::Write(folder / "services.json", Write(settings));
    ConnectServices(ServiceStart{folder});
    EXPECT_EQ(Services().database, address);
}

TEST_F(DatabaseTest, SettingsFromAnotherMachineFindTheirSecretsBesideThem) {
    ServiceSettings settings = Services();
    // Only the last part of this path is of use here: it names the file that lies beside
    // services.json.
    settings.key_file = "/another/machine/key";
    settings.mail_key_file = "";
    files::Write(folder / "key", "the key");
    files::Write(folder / "services.json", Write(settings));
    ConnectServices(ServiceStart{folder});
    EXPECT_EQ(SecretIn(Services().key_file), "the key");
    EXPECT_EQ(Services().mail_key_file, "");  // there the user's token stands in
}

/// What somebody's phone and laptop have made is sorted by these.
TEST_F(DatabaseTest, KeysGoByTheServersClockWhateverThisDevicesSays) {
    constexpr std::time_t day = 24 * 3600;
    const std::time_t now = std::time(nullptr);
    for (const std::time_t error : {-20'000 * day, -day, day}) {  // decades fast, a day fast, a day slow
        services.intercept = [&](const HttpRequest&) {
            TransferEnd end = MemoryServices::Reply(200, "null");
            // The server's time reaches the client only through this header, which is off from the
            // device's clock by `error`.
            end.reply.headers = {{"Date", services::UtcText(now + error, "%a, %d %b %Y %H:%M:%S GMT")}};
            return end;
        };
        const DatabaseReference orders = DatabaseRoot().Child("orders");
        Finish(orders.Get());
        // Keys sort by their time, so one made for a given moment serves as a bound. The new key
        // must lie between 5 seconds before and 60 seconds after the server's time.
        const auto keyAt = [&](std::time_t time) { return PushKeys().Next(std::uint64_t(time) * 1000); };
        EXPECT_GT(orders.Push().Key(), keyAt(now + error - 5)) << error;
        EXPECT_LT(orders.Push().Key(), keyAt(now + error + 60)) << error;
    }

    // A stream has told the time long ago, and a network's sign-in page that of another clock.
    for (const auto& [type, failure] : {std::pair("text/event-stream", ""), {"text/html", "a page answers"}}) {
        services.intercept = [&](const HttpRequest&) {
            TransferEnd end = MemoryServices::Reply(200, "");
            end.reply.headers = {{"Content-Type", type},
                                 {"Date", services::UtcText(now + 2 * day, "%a, %d %b %Y %H:%M:%S GMT")}};
            end.failure = failure;
            return end;
        };
        const Listening listening = node.Listen(Noting());
        Pass(1);
        // The last round above left the server's clock one day ahead, and these headers claim two
        // days. A key below one day and 60 seconds shows that they were not believed.
        EXPECT_LT(node.Push().Key(), PushKeys().Next(std::uint64_t(now + day + 60) * 1000)) << type;
    }
}

TEST_F(DatabaseTest, QueryReportsAChildEachTimeItEnters) {
    services.Write("node", R"({"a":{"status":"new"},"b":{"status":"Done"}})");
    const Listening listening =
        node.WhereEqual("status", "new").OnChildAdded([this](const Snapshot& child) { heard.push_back(child.Key()); });
    // The first status takes a out of the query and the second brings it back, so it is heard a
    // second time. Child b never matches and is never heard.
    for (const char* status : {"Doing", "new"}) {
        Step(2);
        Finish(node.Child("a/status").SetValue(status));
    }
    Pass(3);
    EXPECT_THAT(heard, ElementsAre("a", "a"));
}

TEST_F(DatabaseTest, AQueryShowsWhatALostChangeHasHidden) {
    services.Write("node", R"({"a":{"status":"new"},"b":{"status":"new"}})");
    const Listening listening = node.WhereEqual("status", "new").Listen(Noting());
    Step(2);
    services.Write("node/a", R"({"status":"Doing","by":"another"})");
    // Leaves the value as it is, but in making the change the client comes to see a with the
    // status of the other device.
    Finish(node.Child("a").Change([](const Node& present) { return present; }));
    services.Write("node/a", R"({"status":"new"})");
    Step(2);
    TakeHeard();
    Finish(node.Child("b/status").SetValue("Doing"));
    Pass(1);
    // Both are expected after the one write to b: b leaves the query, and a, whose status is new
    // again on the server, comes back into it.
    EXPECT_THAT(heard, ElementsAre(HasSubstr("-b"), HasSubstr("+a")));
}

TEST_F(DatabaseTest, ListenersDoNotDisturbEachOther) {
    services.Write("node", R"({"a":1,"b":2})");
    const Listening broken = node.OnChildAdded([](const Snapshot&) { throw std::runtime_error("broken"); });
    Listening once;
    once = node.OnChildAdded([&](const Snapshot& child) {
        heard.push_back("once " + child.Key());
        // Ends the listening from within its own report. Child b must not reach it any more, and
        // the other listeners must not suffer from it.
        once = {};
    });
    Step(2);
    const Listening late = node.Listen(Noting());
    Step();
    EXPECT_THAT(heard, ElementsAre("once a", "+a 1", "+b 2"));
    // The broken listener is called for both children in spite of its first exception. Each
    // exception becomes an error of its own, and the others hear everything.
    EXPECT_THAT(TakeErrors(), ElementsAre(HasSubstr("broken"), HasSubstr("broken")));
}

TEST_F(DatabaseTest, ForbiddenListenerIsToldOnce) {
    // This refusal does not speak of an expired token, so waiting cannot help: the listener is
    // told once and not again in the time that follows.
    services.intercept = [](const HttpRequest&) { return MemoryServices::Reply(401, "Permission denied"); };
    const Listening listening =
        node.Listen({.failed = [this](const std::string& message) { heard.push_back(message); }});
    Pass(10);
    EXPECT_THAT(heard, ElementsAre(HasSubstr("Permission denied")));
}

TEST_F(DatabaseTest, DisconnectingSendsWhatIsUnsentOrSaysWhatIsLost) {
    const ServiceSettings settings = Services();
    for (int i = 0; i < 10; ++i) Start(node.Child("last").SetValue(i));
    // None of the ten writes was waited for; disconnecting itself must see to it that the newest
    // arrives.
    DisconnectServices();
    EXPECT_EQ(services.Read("node/last"), "9");

    ConnectServices(settings);
    services.isDown = true;
    Start(DatabaseRoot().Child("node").Remove());
    DisconnectServices();
    // Nothing can be sent while the services are down, so the lost write must be counted in an
    // error instead of vanishing silently.
    EXPECT_THAT(TakeErrors(), ElementsAre(HasSubstr("1 writes could not be sent")));
}

}  // namespace
