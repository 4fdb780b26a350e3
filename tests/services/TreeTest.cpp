// The database's file, and who hears of a write.
#include "services/database/Tree.h"

#include "tests/support/DiskSpace.h"
#include "tests/support/LoopTest.h"

using namespace engine;
using services::Sqlite, services::Tree;
using testing::IsEmpty, testing::UnorderedElementsAre;

namespace {

class TreeTest : public test::LoopTest {
protected:
    // About 1,000 bytes each, so the 1,500 of the first test come to 1.5 MB, some twenty times the
    // length allowed for a row.
    static Node User(int number) {
        return Node::Parse(fmt::format(R"({{"id":{},"design":"{}"}})", number, std::string(1000, 'd')));
    }
    // Reads through a connection of its own, so it sees only what is committed. Rows whose json
    // begins with a quote are left out: a plain text is one value and may be longer, as the
    // 200,000 letters below are.
    std::int64_t LongestRow() const {
        Sqlite rows(file, "");
        auto row = rows.Ask("SELECT max(length(json)) FROM writes WHERE json NOT LIKE '\"%'");
        row.Next();
        return row.Number(0);
    }

    const Path file = folder / "database.sqlite";
};

TEST_F(TreeTest, NoRowGrowsWithTheDatabase) {
    constexpr int users = 1500;
    constexpr std::int64_t longest = 70'000;
    Node all;
    for (int user = 0; user < users; ++user) all.Set(NodePath{"user", "u" + std::to_string(user)}, User(user));
    const std::string text(200'000, 't');
    std::string expected;
    {
        Tree tree(file);
        tree.Write(PathOf("user/gone"), Node::Of(1));
        tree.Write({}, all);
        tree.Write(PathOf("user/u7/text"), Node::Of(text));
        tree.Write(PathOf("user/u8/design"), {});
        for (int user = 0; user < users; ++user)
            tree.Write({"user", "u" + std::to_string(user), "seen"}, Node::Of(user));
        tree.Commit();
        expected = tree.At({}).Json();
    }
    EXPECT_LT(LongestRow(), longest);
    // The second start reads what the first one left, so a start that rewrites rows has to keep
    // both the content and the limit.
    for (int start = 0; start < 2; ++start) {
        EXPECT_TRUE(Tree(file).At({}).Json() == expected);
        EXPECT_LT(LongestRow(), longest);
    }
    // Puts the whole content, some 1.7 MB, into a single row at the root. The next start must read
    // it unchanged and leave shorter rows behind.
    Sqlite(file, "DELETE FROM writes").Run("INSERT INTO writes VALUES ('', 1, ?)", expected);
    EXPECT_TRUE(Tree(file).At({}).Json() == expected);
    EXPECT_LT(LongestRow(), longest) << "a file from before is mended";
}

TEST_F(TreeTest, AFileThatHasNoRoomToBeTidiedIsStillServed) {
    constexpr int users = 1100, room = 200'000;  // a few writes, and far less than the file
    std::string expected;
    {
        Tree tree(file);
        Node all;
        for (int user = 0; user < users; ++user) all.Set(NodePath{"user", "u" + std::to_string(user)}, User(user));
        tree.Write({}, all);
        for (int user = 0; user < users; ++user)
            tree.Write({"user", "u" + std::to_string(user), "seen"}, Node::Of(user));
        tree.Commit();
        expected = tree.At({}).Json();
    }
    {
        // Declared before the tree and so destroyed after it: the limit still holds while the tree
        // closes. The 200,000 bytes have room for one more write, not for another copy of 1.1 MB.
        const test::DiskSpace little(room);
        Tree tree(file);
        EXPECT_TRUE(tree.At({}).Json() == expected);
        tree.Write(PathOf("user/u7/seen"), Node::Of("today"));
        tree.Commit();
    }
    EXPECT_THAT(TakeErrors(), testing::ElementsAre(testing::HasSubstr("not tidied")));
    EXPECT_EQ(Tree(file).At(PathOf("user/u7/seen")).Text(), "today");
}

TEST_F(TreeTest, WhatIsWrittenAndRemovedAgainLeavesNothing) {
    const auto rows = [&] {
        Sqlite content(file, "");
        auto row = content.Ask("SELECT count(*) FROM writes");
        row.Next();
        return row.Number(0);
    };
    std::string expected;
    {
        Tree tree(file);
        tree.Write(PathOf("user/u"), Node::Parse(R"({"kept":1,"text":"t","gone":1,"below":{"gone":1}})"));
        // Removing b leaves a empty, and then n0 too. Both must go with it, or 50 empty branches
        // would stay.
        for (int i = 0; i < 50; ++i) {
            const NodePath place{"user", "u", "n" + std::to_string(i), "a", "b"};
            tree.Write(place, Node::Of(i));
            tree.Write(place, {});
        }
        tree.Write(PathOf("user/u/text/below"), Node::Of(1));  // in place of the text
        tree.Write(PathOf("user/u/text/below"), {});
        // A key of a patch may be a path: below/gone empties below, which then goes as well. Null
        // for a place that never was changes nothing.
        tree.Patch(PathOf("user/u"), Node::Parse(R"({"gone":null,"below/gone":null,"never":null})", 1));
        tree.Commit();
        expected = tree.At({}).Json();
        EXPECT_EQ(expected, R"({"user":{"u":{"kept":1}}})");
        EXPECT_EQ(rows(), 4) << "one row, and one for each place that it still holds";
    }
    EXPECT_EQ(Tree(file).At({}).Json(), expected);
}

TEST_F(TreeTest, AWriteIsToldToThoseAboveAndBelowIt) {
    Tree tree("");
    // As text, "a/b!" sorts between "a/b" and "a/b/c", because '!' comes before '/'. Neither it
    // nor "a/bb" lies below a/b, so their watchers must hear nothing of a write there.
    tree.Write({}, Node::Parse(R"({"a":{"b":{"c":1},"b!":1,"bb":1},"z":1})"));
    std::vector<std::string> heard;
    std::vector<std::shared_ptr<void>> watching;
    for (const char* path : {"", "a", "a/b", "a/b/c", "a/b!", "a/bb", "a/n", "z"})
        watching.push_back(tree.Watch(PathOf(path), {}, [&heard, path](const std::string& event) {
            // Cuts off the seven characters of "event: " and joins the lines, so that "event: put"
            // and its data read as "put {...}".
            heard.push_back(fmt::format("{}: {}", path, Replace(event.substr(7), "\ndata:", "")));
        }));
    // Hears of the children of a whose c is 2. The write below brings b among them and the patch
    // takes it out again; both are told.
    watching.push_back(
        tree.Watch(PathOf("a"), {"c", Node::Of(2)}, [&](const std::string&) { heard.push_back("c=2"); }));

    heard.clear();
    tree.Write(PathOf("a/b"), Node::Parse(R"({"c":2})"));
    EXPECT_THAT(heard, UnorderedElementsAre(": put {\"path\":\"/a/b\",\"data\":{\"c\":2}}\n\n",
                                            "a: put {\"path\":\"/b\",\"data\":{\"c\":2}}\n\n",
                                            "a/b: put {\"path\":\"/\",\"data\":{\"c\":2}}\n\n",
                                            "a/b/c: put {\"path\":\"/\",\"data\":2}\n\n", "c=2"));
    heard.clear();
    // Watchers at a and above get the patch whole, with the path as seen from their own place.
    // Those below get a put with just their part: c is 3 for a/b/c, and a/n hears of a value it
    // did not have before.
    tree.Patch(PathOf("a"), Node::Parse(R"({"b/c":3,"n":4})", 1));
    EXPECT_THAT(heard, UnorderedElementsAre(": patch {\"path\":\"/a\",\"data\":{\"b/c\":3,\"n\":4}}\n\n",
                                            "a: patch {\"path\":\"/\",\"data\":{\"b/c\":3,\"n\":4}}\n\n",
                                            "a/b: put {\"path\":\"/c\",\"data\":3}\n\n",
                                            "a/b/c: put {\"path\":\"/\",\"data\":3}\n\n",
                                            "a/n: put {\"path\":\"/\",\"data\":4}\n\n", "c=2"));
    heard.clear();
    watching.clear();
    tree.Write({}, {});
    EXPECT_THAT(heard, IsEmpty());
}

TEST_F(TreeTest, AWriteDoesNotLookAtEveryWatcher) {
    Tree tree("");
    const auto secondsOf1000Writes = [&] {
        double least = 1e9;
        for (int round = 0; round < 5; ++round) {
            const auto start = std::chrono::steady_clock::now();
            // No watcher stands at or above user/1, as theirs begin at user/2. The best of five
            // rounds counts, so that a pause of the machine does not decide the comparison.
            for (int i = 0; i < 1000; ++i) tree.Write({"user", "1", "card"}, Node::Of(i));
            least = std::min(least, std::chrono::duration<double>(std::chrono::steady_clock::now() - start).count());
        }
        return least;
    };
    const double alone = secondsOf1000Writes();
    std::vector<std::shared_ptr<void>> watching;
    for (int i = 0; i < 20'000; ++i)
        watching.push_back(tree.Watch({"user", std::to_string(i + 2)}, {}, [](const std::string&) {}));
    EXPECT_LT(secondsOf1000Writes(), 8 * alone);
}

}  // namespace
