// Two clients at random against a plain model, on a network that delays, loses requests and answers, and cuts streams
// or holds them back.
#include "engine/net/DatabaseClient.h"
#include "services/database/DatabaseService.h"
#include "tests/support/LoopTest.h"

#include <random>

using namespace engine;

namespace {

// Lies between a client and a real DatabaseService. Begin only queues a passage; Serve moves about
// half of them on by one step each time, so answers overtake each other.
class RoughNetwork : public Network {
public:
    /// `trouble` in percent. A sparing server says nothing about a write that changes nothing.
    RoughNetwork(services::Service& server, std::mt19937& random, int trouble, bool isSparing)
        : trouble(trouble), server(server), random(random), isSparing(isSparing) {}

    std::unique_ptr<Transfer> Begin(HttpRequest request, Ended ended, Arrived arrived) override {
        // The handle alone owns the passage and the list holds weak pointers. A client that drops
        // its transfer thereby cancels it, and no callback comes after that.
        auto handle = std::make_unique<Handle>();
        handle->passage =
            std::make_shared<Passage>(services::Request(request.method, request.url, request.headers), ended, arrived);
        handle->passage->request.body = request.body;
        passages.push_back(handle->passage);
        return handle;
    }
    std::unique_ptr<Transfer> Begin(Mail, MailAccount, Ended) override { return nullptr; }
    double Serve(double seconds) override {
        std::erase_if(passages, [](const auto& passage) { return passage.expired(); });
        // Goes through a copy because a callback may begin another transfer, which would grow the
        // list under the loop. The locked pointer keeps the passage alive even if its callback
        // drops the handle.
        for (const auto& weak : std::vector(passages))
            if (const auto passage = weak.lock(); passage && Chance(50)) Advance(*passage);
        return seconds;
    }

    int trouble;

private:
    struct Passage {
        services::Request request;
        Ended ended;
        Arrived arrived;
        std::optional<TransferEnd> end = {};
        std::shared_ptr<void> watching = {};
        std::string unread = {};
        std::optional<Node> shown = {};
        int standsStill = 0;  ///< so many times more
    };
    struct Handle : Transfer {
        std::shared_ptr<Passage> passage;
    };

    bool Chance(int percent) { return int(random() % 100) < percent; }

    void Advance(Passage& passage) {
        // The end is told one step after it was set. The client must let go of the transfer then,
        // since a passage that lives on would be told its end again.
        if (passage.end) return passage.ended(*passage.end);
        if (passage.standsStill > 0) return void(--passage.standsStill);
        // Only open streams stand still, for up to 1999 of their steps. At 16 percent of trouble
        // that begins in 4 of 100 steps.
        if (passage.watching && random() % 400 < unsigned(trouble)) passage.standsStill = int(random() % 2000);
        // A passage lost here before it has an answer never reached the server, so its write was
        // not made.
        if (Chance(passage.watching ? trouble / 2 : trouble)) {
            passage.end = {.failure = "lost"};
        } else if (!passage.watching) {
            // From here on the server has done what was asked. If the answer is lost below, the
            // client sees a failure although its write stands.
            const services::Response response = server.Answer(passage.request);
            if (response.stream)
                passage.watching = response.stream([&](const std::string& event) { Queue(passage, event); });
            else
                passage.end = {{response.status, ToBytes(response.body), response.headers},
                               Chance(trouble) ? "its answer is lost" : ""};
        } else if (!passage.unread.empty()) {
            // Pieces of 1 to 400 bytes cut the stream anywhere, also in the middle of an event.
            const std::string piece = passage.unread.substr(0, 1 + random() % 400);
            passage.unread.erase(0, piece.size());
            passage.arrived(piece);
        }
    }

    void Queue(Passage& passage, const std::string& event) const {
        // The event's data begins at its first brace. Its path starts with a slash, which PathOf
        // is not given.
        const Node change = Node::Parse(event.substr(event.find('{')));
        Node now = passage.shown.value_or(Node());
        now.Set(PathOf(change.At("path").Text().substr(1)), change.At("data"));
        // Follows what the stream has shown so far, so that a sparing server can leave out events
        // that change nothing. The first event always passes, as nothing was shown before it.
        if (std::exchange(passage.shown, now) != now || !isSparing) passage.unread += event;
    }

    services::Service& server;
    std::mt19937& random;
    const bool isSparing;
    std::vector<std::weak_ptr<Passage>> passages;
};

/// The plain model: single values by their whole path.
struct Leaves : std::map<std::string, std::string> {
    void Add(const std::string& path, const Node& node) {
        // Only values without children become entries: {"a":{"b":1}} added at "0" is the single
        // entry 0/a/b = 1.
        if (node.All().empty() && !node.IsNone()) emplace(path, node.Json());
        for (const auto& [name, child] : node.All()) Add(path + '/' + name, child);
    }
    void Write(const std::string& path, const Node& value) {
        // A write replaces all at and below its path. It also removes a plain value above it,
        // which must become a parent; a removal leaves that one alone. The added slash keeps 0/ab
        // apart from 0/a.
        std::erase_if(*this, [&](const auto& leaf) {
            return (leaf.first + '/').starts_with(path + '/') ||
                   (!value.IsNone() && path.starts_with(leaf.first + '/'));
        });
        Add(path, value);
    }
    // Gives the entries under a path in the order of the map, so equal contents give equal texts:
    // with 0/a/b = 1, asking for 0/a gives "/b=1 ".
    std::string Below(const std::string& start) const {
        std::string text;
        for (const auto& [path, value] : *this)
            if ((path + '/').starts_with(start + '/')) text += path.substr(start.size()) + '=' + value + ' ';
        return text;
    }
};

// Brings a node into the same form as Leaves::Below, so that what a client reports can be compared
// with the model.
std::string Show(const Node& node) {
    Leaves leaves;
    leaves.Add("", node);
    return leaves.Below("");
}

/// Keeps what a listener was told. Each report must fit those before it.
struct Witness {
    std::string log;
    Node known;
    Listening listening;

    void Listen(const DatabaseQuery& query) {
        // The reports hold a pointer to this witness, so it must not move while it listens.
        listening =
            query.Listen({Report("added", false, true), Report("changed", true, true), Report("removed", true, false)});
    }
    ChildListener::Report Report(std::string kind, bool wasThere, bool isThere) {
        return [=, this](const Snapshot& child) {
            const Node before = known.At(child.Key());
            EXPECT_EQ(!before.IsNone(), wasThere) << kind << ' ' << child.Key();
            // An addition or a change must bring something other than the known value, and a
            // removal must bring just the value known last.
            EXPECT_EQ(child.Value() == before, !isThere)
                << kind << ' ' << child.Key() << ": told twice, or not its last value";
            known.Set(child.Key(), isThere ? child.Value() : Node());
            log += kind + ' ' + child.Key() + ' ' + Show(child.Value()) + '\n';
        };
    }
};

const std::array<std::string, 3> nodes = {"0", "1", "both"};

/// A client that writes to a node of its own, in all depths, and to one that both share.
struct Side {
    // Each side gets its own copy of the network with its own passages, but both copies refer to
    // the same server and the same random numbers.
    Side(std::string own, RoughNetwork way) : own(std::move(own)), network(std::move(way)) {
        for (std::size_t i = 0; i < nodes.size(); ++i) witnesses[i].Listen(client->Root().Child(nodes[i]));
        query.Listen(client->Root().Child("both").WhereEqual("status", "new"));
    }
    const std::string& OwnLog() const { return witnesses[own == "1"].log; }

    void Write(const std::string& path, const Node& value) {
        const std::string log = OwnLog();
        Start(client->Root().Child(path).Set(value));
        EXPECT_EQ(OwnLog(), log) << "reported inside the call";
        // The shared node is left out of the model, because the other side may write there at any
        // moment. It is compared with the server's tree at the end.
        if (!path.starts_with(own)) return;
        const Leaves before = model;
        model.Write(path, value);
        // These are all the names that WriteAtRandom can put directly below a node. One write to
        // the whole node may change several, and their reports are expected in this order.
        for (const std::string key : {"a", "b", "c", "status"}) {
            const std::string was = before.Below(own + '/' + key), is = model.Below(own + '/' + key);
            if (was == is) continue;
            expected += (was.empty()  ? "added "
                         : is.empty() ? "removed "
                                      : "changed ") +
                        key + ' ' + (is.empty() ? was : is) + '\n';
        }
        // The expected text is taken now, while the read ends frames later, when more writes may
        // have been called.
        Start(ExpectRead(client->Root().Child(own), model.Below(own)));
    }
    // Takes its arguments by value, since the coroutine outlives the call that started it.
    static Task<> ExpectRead(DatabaseReference node, std::string wanted) {
        const Snapshot read = co_await node.Get();
        EXPECT_EQ(Show(read.Value()), wanted) << "a read sees the writes called before it, and no later ones";
    }

    const std::string own;
    // Stands before the client, whose initializer needs it.
    RoughNetwork network;
    std::shared_ptr<DatabaseClient> client =
        std::make_shared<DatabaseClient>(network, "/database", [] { return "key"; });
    std::array<Witness, 3> witnesses;
    Witness query;
    Leaves model;
    std::string expected;
};

class DatabaseModel : public test::LoopTest, public testing::WithParamInterface<int> {
protected:
    void Frames(int count) {
        while (count--)
            for (Side& side : sides) side.client->Step(side.network.Serve(frame));
    }

    /// Without further trouble; whatever stands still comes within that time.
    void Settle() {
        for (Side& side : sides) side.network.trouble = 0;
        // The longest standstill of 1999 steps takes about 4000 frames, as a passage moves in
        // every second one on average.
        Frames(6000);
    }

    void WriteAtRandom(int number) {
        if (GetParam() % 4 < 2) number %= 2;  // the same values again and again, as undo and redo write them
        Side& side = sides[random() % 2];
        std::string path = random() % 2 ? side.own : "both";
        // One write in eight goes to the whole node; the others go one to three names deep, such
        // as 0/b/a.
        const auto depth = random() % 8 ? 1 + random() % 3 : 0;
        for (std::size_t i = 0; i < depth; ++i) path += {'/', "abc"[random() % 3]};
        const auto record =
            fmt::format(R"({{"a":{{"status":"new","n":{0}}},"status":"new","c":[1,null,{0}]}})", number);
        // A quarter are removals. The whole node is given only records and never a plain number,
        // so its children can always be named.
        if (random() % 4 == 0) side.Write(path, {});
        else side.Write(path, depth == 0 || random() % 3 == 0 ? Node::Parse(record) : Node::Of(number));
    }

    std::mt19937 random{unsigned(GetParam())};
    services::Tree tree{""};
    services::Accounts accounts{""};
    const services::Gate gate{"key", accounts};
    services::DatabaseService server{tree, gate};
    // The parameter mixes trouble of 0, 8 or 16 percent with a server that is sparing for odd
    // numbers. The members before this one must exist first, as it refers to them.
    const RoughNetwork way{server, random, GetParam() % 3 * 8, GetParam() % 2 == 1};
    Side sides[2] = {{"0", way}, {"1", way}};
};

TEST_P(DatabaseModel, ListenersAndReadsAgreeWithIt) {
    Frames(6000);
    for (int number = 0; number < 300; ++number, Frames(1)) WriteAtRandom(number);
    // Waits for the writes while the trouble goes on, for 50,000 frames at most; only then does
    // Settle calm the network.
    for (int left = 100; left && (sides[0].client->IsBusy() || sides[1].client->IsBusy()); --left) Frames(500);
    Settle();
    for (const Side& side : sides) {
        EXPECT_FALSE(side.client->IsBusy());
        EXPECT_EQ(side.OwnLog(), side.expected) << "own writes, each once and in order";
        for (std::size_t i = 0; i < nodes.size(); ++i)
            EXPECT_EQ(side.witnesses[i].known.Json(), tree.At(NodePath{nodes[i]}).Json());
        EXPECT_EQ(side.query.known.Json(),
                  (NodeQuery{"status", Node::Of("new")}.Filter(tree.At(NodePath{"both"})).Json()));
    }
}

TEST_P(DatabaseModel, NoChangeIsLostToAnother) {
    tree.Write({"both"}, Node::Parse(R"({"b":1})"));
    std::vector<Task<bool>> changes;
    // Each change adds a name of its own, so the result is the same in whatever order they arrive,
    // and one that overwrote another would leave a gap.
    Node expected = tree.At(NodePath{"both"});
    for (int number = 0; number < 60; ++number, Frames(int(random() % 8))) {
        const std::string name = std::to_string(number);
        expected.Set(name, Node::Of(number));
        changes.push_back(sides[random() % 2].client->Root().Child("both").Change([=](Node present) {
            present.Set(name, Node::Of(number));
            return present;
        }));
    }
    for (int left = 100; left && (sides[0].client->IsBusy() || sides[1].client->IsBusy()); --left) Frames(500);
    Settle();
    EXPECT_TRUE(std::ranges::all_of(changes, [](const auto& change) { return change.IsDone(); }));
    EXPECT_EQ(tree.At(NodePath{"both"}).Json(), expected.Json());
    for (const Side& side : sides) EXPECT_EQ(side.witnesses[2].known.Json(), expected.Json());
}
// Trouble, sparing and repeated values recur together after 12 seeds, so 24 run each mixture twice
// with other random numbers.
INSTANTIATE_TEST_SUITE_P(Seeds, DatabaseModel, testing::Range(0, 24));

}  // namespace
