#pragma once
#include "core/helpers/HelpTool.h"
#include "tests/delivery/DeliveryTest.h"

namespace test {

using Cards = DictionaryOfStringAndJsonCardInfo;

/// The sync classes on the services in memory. What is written past the client comes from another device.
class UserSyncTest : public DeliveryTest {
protected:
    void SetUp() override {
        LaunchUpdated();
        SignIn(7);
        Settle();
    }
    void Settle() { Step(20); }
    template <class T> void Store(const std::string& belowUser, const T& record, int user = 7) {
        services.Write(fmt::format("Production/user/{}/{}", user, belowUser), engine::Write(record));
        Settle();
    }
    void Erase(const std::string& belowUser) {
        services.Write("Production/user/7/" + belowUser, "null");
        Settle();
    }
    /// Cards of these rooms, with their dates.
    static Cards ListOf(std::initializer_list<std::pair<const char*, const char*>> dates) {
        Cards list;
        for (const auto& [name, date] : dates) {
            AppDataKey room = Room("7");
            room.room_key = name;
            list.Add(HelpTool::GetCardKey(room), {.data_key = room, .jsonDicTaskSaveAs = {}, .updated_date = date});
        }
        return list;
    }
    static std::vector<std::string> RoomsOf(const Cards& list) {
        std::vector<std::string> rooms;
        for (const auto& [key, card] : list) rooms.push_back(card.data_key.room_key);
        return rooms;
    }
    /// Refuses the database's requests of that method whose address holds the text.
    void Refuse(std::string method, std::string part) {
        services.intercept = [=](const engine::HttpRequest& request) -> std::optional<engine::TransferEnd> {
            if (request.method != method || !engine::Contains(request.url, part)) return {};
            return MemoryServices::Reply(403, R"({"error":"Permission denied"})");
        };
    }
};

}  // namespace test
