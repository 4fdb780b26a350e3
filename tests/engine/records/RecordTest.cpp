#include "engine/records/Settings.h"
#include "tests/support/Damage.h"
#include "tests/support/LoopTest.h"

namespace {

using namespace engine;
using testing::ElementsAre, testing::HasSubstr;

struct Texts {
    List<std::string> list;
    FIELDS(list)
};
struct Order {
    std::string language = "EN";
    int count = 3;
    std::int64_t length = 0;
    double price = 0;
    bool isNew = true;
    Vector2 size;
    std::optional<List<int>> products;
    Dictionary<std::string, Texts> groups;
    FIELDS(language, count, length, price, isNew, size, products, groups)
};

Order Example() {
    return {
        "ไทย \"quoted\"\n", -1, 5'000'000'000, 0.1, false, {1.5f, 0.1f}, List<int>{}, {{"b", {{"x", "y"}}}, {"a", {}}}};
}
constexpr std::string_view start = R"({"language":"ไทย \"quoted\"\u000a","count":-1,"length":5000000000,"price":0.1,)"
                                   R"("isNew":false,"size":{"x":1.5,"y":0.1},"products":[],"groups":)";

TEST(Records, BothFormsAreWrittenToTheLetterAndReadBack) {
    const std::pair<Form, std::string> cases[]{
        {Form::Record, R"({"keys":["b","a"],"values":[{"list":["x","y"]},{"list":[]}]}})"},
        {Form::Plain, R"({"b":{"list":["x","y"]},"a":{"list":[]}}})"},
    };
    for (const auto& [form, groups] : cases) {
        const std::string json = std::string(start) + groups;
        EXPECT_EQ(Write(Example(), form), json);
        EXPECT_EQ(Write(Read<Order>(json, form), form), json);
    }
}

TEST(Records, UnknownKeysAreIgnoredAndMissingOnesKeepTheirDefault) {
    const auto order = Read<Order>(R"({"other":{"count":[1,{"count":2}]},"price":7,"length":1e3,"isNew":null})");
    EXPECT_EQ(order.language, "EN");
    EXPECT_EQ(order.count, 3);
    EXPECT_EQ(order.price, 7);
    EXPECT_EQ(order.length, 1000);
    EXPECT_TRUE(order.isNew);
    EXPECT_FALSE(order.products);
}

class SettingsTest : public test::LoopTest {};

TEST_F(SettingsTest, AMisspeltKeyIsNamedAndTheOthersCount) {
    files::Write(folder / "order.json", R"({"cuont":{"a":1},"price":7,"size":{"z":1,"y":2}})");
    const auto order = ReadSettings<Order>(folder / "order.json");
    EXPECT_EQ(order.price, 7);
    EXPECT_EQ(order.size.y, 2);
    EXPECT_THAT(TakeErrors(), ElementsAre(HasSubstr("\"cuont\""), HasSubstr("\"size.z\"")));
}

TEST(Records, WhatDoesNotFitIsRefusedWithItsReasonAndPlace) {
    const std::pair<const char*, const char*> cases[]{
        {R"({"groups":{"keys":["a","b"],"values":[{}]}})",
         "there are 2 keys and 1 values after deserialization. Make sure that both key and value types are "
         "serializable."},
        {R"({"groups":{"keys":["a","a"],"values":[{},{}]}})", "An item with the same key has already been added."},
        {R"({"groups":{"keys":["a"],"values":[{"list":["x",2]}]}})", "groups.values[0].list[1]"},
        {R"({"count":3000000000})", "too large"},
        {R"({"count":"3"})", "expected: whole number"},
        {R"({"count":3} {})", "byte 12"},
        {R"({"count":)", "incomplete"},
        {"[]", "expected: record"},
    };
    for (const auto& [json, reason] : cases)
        EXPECT_THAT([&] { Read<Order>(json); }, testing::ThrowsMessage<JsonError>(HasSubstr(reason))) << json;
}

TEST(Records, WhatTheDatabaseDroppedIsMended) {
    const auto read = [](std::string_view groups) {
        return Write(Read<Order>(fmt::format(R"({{"groups":{}}})", groups), Form::Database).groups, Form::Plain);
    };
    const std::string middleOnly = R"({"a":{"list":[]},"b":{"list":["x"]},"c":{"list":[]}})";
    EXPECT_EQ(read(R"({"keys":["a","b","c"],"values":[null,{"list":["x"]}]})"), middleOnly);
    EXPECT_EQ(read(R"({"values":{"1":{"list":["x"]}},"keys":["a","b","c"]})"), middleOnly);
    EXPECT_EQ(read(R"({"keys":["a"]})"), R"({"a":{"list":[]}})");
    EXPECT_EQ(read("null"), "{}");
    EXPECT_THROW(read(R"({"keys":["a"],"values":{"4000000000":{}}})"), JsonError);
}

TEST(Records, ADamagedTextIsRefusedOrGivesAWholeRecord) {
    std::mt19937 random(3);
    int refused = 0;
    for (int round = 0; round < 20'000; ++round) {
        const auto form = Form(round % 3);
        try {
            const std::string json = Write(Read<Order>(test::Damaged(Write(Example(), form), random), form));
            ASSERT_EQ(Write(Read<Order>(json)), json);
        } catch (const JsonError&) {
            ++refused;
        }
    }
    EXPECT_GT(refused, 10'000);
}

TEST(Dictionaries, AnAddedKeyTakesTheSlotFreedLast) {
    Dictionary<std::string, int> rooms{{"a", 1}, {"b", 2}, {"c", 3}, {"d", 4}};
    rooms.Remove("c");
    rooms.Remove("a");
    EXPECT_EQ(Write(rooms), R"({"keys":["b","d"],"values":[2,4]})");
    for (const char* key : {"e", "f", "g", "b"}) rooms.Set(key, 0);
    EXPECT_THAT(rooms.Keys(), ElementsAre("e", "b", "f", "d", "g"));
}

TEST(Dictionaries, WrongUseThrowsAndChangesNothing) {
    Dictionary<std::string, int> rooms{{"a", 1}};
    EXPECT_THAT([&] { rooms["b"] = 2; },
                testing::ThrowsMessage<std::out_of_range>("The given key was not present in the dictionary."));
    EXPECT_THROW(rooms.Add("a", 2), std::invalid_argument);
    EXPECT_THAT(rooms.Values(), ElementsAre(1));
    EXPECT_THROW(List<int>().back(), std::out_of_range);
    EXPECT_THROW(List<int>{1}[-1], std::out_of_range);
    EXPECT_THROW(Shared<Order>()->count++, std::runtime_error);
}

TEST(Dictionaries, RandomChangesAgreeWithAPlainMap) {
    std::mt19937 random(4);
    Dictionary<int, int> dictionary;
    std::map<int, int> model;
    for (int step = 0; step < 20'000; ++step) {
        const int key = int(random() % 200) * 64;  // many share a chain
        if (random() % 2) dictionary.Set(key, model[key] = step);
        else ASSERT_EQ(dictionary.Remove(key), model.erase(key) == 1);
    }
    EXPECT_EQ(dictionary.Count(), std::ssize(model));
    for (const auto& [key, value] : dictionary) EXPECT_EQ(value, model.at(key));
}

}  // namespace
