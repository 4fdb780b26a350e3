#include "engine/net/Node.h"

#include <gtest/gtest.h>

#include <random>

using namespace engine;

TEST(Node, KeepsValuesAsTheDatabaseDoes) {
    const struct {
        const char *before, *path, *value, *after;
    } cases[] = {
        {"null", "a/b", "1", R"({"a":{"b":1}})"},
        {R"({"a":{"b":1}})", "a/b", "null", "null"},
        {R"({"a":1})", "a/b", "2", R"({"a":{"b":2}})"},
        {R"({"a":1})", "a/b/c", "{}", R"({"a":1})"},
        {R"({"a":[],"b":{"c":null},"d":""})", "e", "[[],{}]", R"({"d":""})"},
        {R"(["x","y","z"])", "1", "null", R"(["x",null,"z"])"},
        {"null", "", R"({"10":1,"9":2,"b":3,"-1":4,"B":5,"07":6})", R"({"-1":4,"9":2,"10":1,"07":6,"B":5,"b":3})"},
        {R"({"5":1})", "6", "1.50", R"({"5":1,"6":1.5})"},
        {"null", "ก ข", R"("\u0e01\n\"")", R"({"ก ข":"ก\n\""})"},
        {"null", "", "[0.1,1e2,-0.0,9007199254740993,0.30000000000000004]",
         "[0.1,100,0,9007199254740993,0.30000000000000004]"},
    };
    for (const auto& [before, path, value, after] : cases) {
        Node node = Node::Parse(before);
        const Node copy = node;
        node.Set(PathOf(path), Node::Parse(value));
        EXPECT_EQ(node.Json(), after);
        EXPECT_EQ(copy.Json(), Node::Parse(before).Json()) << "a copy has changed with it";
    }
}

TEST(Node, TakesManyChangesAtOnceAsIfOneByOne) {
    std::mt19937 random(1);
    const auto randomPath = [&] {
        NodePath path(1 + random() % 3);
        for (std::string& name : path) name = std::string(1, "1379abc!"[random() % 8]);
        return path;
    };
    Node node;
    for (int round = 0; round < 3000; ++round) {
        std::vector<std::pair<NodePath, Node>> changes;
        for (auto tries = random() % 12; tries; --tries) {
            const NodePath path = randomPath();
            const auto isApart = [&](const auto& other) {
                return !IsWithin(path, other.first) && !IsWithin(other.first, path);
            };
            if (std::ranges::all_of(changes, isApart))
                changes.emplace_back(path, random() % 2 ? Node() : Node::Of(int(random() % 9)));
        }
        Node expected = node;
        const std::string before = node.Json();
        for (const auto& [path, value] : changes) expected.Set(path, value);
        const Node copy = node;
        node.Set(std::move(changes));
        ASSERT_EQ(node.Json(), expected.Json());
        ASSERT_EQ(copy.Json(), before) << "a copy has changed with it";
    }
}

TEST(Node, RefusesWhatTheDatabaseCannotHold) {
    for (const char* json : {"", "{", "1 2", R"({"a.b":1})", R"({"":1})", "1e999", "\"\xff\"", "[1,]"})
        EXPECT_THROW(Node::Parse(json), std::invalid_argument) << json;
    for (const char* path : {"a//b", "/a", "a/", "a/$b", "a\n"})
        EXPECT_THROW(PathOf(path), std::invalid_argument) << path;
}

TEST(PushKeys, SortByTheirMakingEvenWhenTheClockGoesBack) {
    PushKeys keys;
    std::string last;
    for (int i = 0; i < 10'000; ++i) {
        const std::string key = keys.Next(1'700'000'000'000 + i / 100 - (i % 7 ? 0 : 50));
        ASSERT_GT(key, last);
        ASSERT_EQ(key.size(), 20u);
        last = key;
    }
}
