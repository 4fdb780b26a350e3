// One program among three devices of one user: lost lines, lost answers and sudden ends, with edits of the same lists.
#include "core/state/UserManagement.h"
#include "designs/ProductController.h"
#include "services/Backend.h"
#include "tests/delivery/UserSyncTest.h"

#include <random>

namespace test {
namespace {

class SeveralDevices : public UserSyncTest, public testing::WithParamInterface<int> {
protected:
    /// An entry of one of the lists: "bookmarks/3".
    struct Place {
        std::string list;
        int number;
        auto operator<=>(const Place&) const = default;
    };

    void SetUp() override {
        UserSyncTest::SetUp();
        JsonCollection living;
        living.collection_type = "collection";
        living.collection_name = "Living";
        Store("collection/living", living);
        Begin();
    }

    /// The program starts on this device.
    void Begin() {
        auto& products = data->patch->jsonZimbrel.jsonControlProduct.dicProduct;
        for (int number = 0; number < entries; ++number)
            products.Set(SkuOf(number), {}).productDetails.emplace_back().productSkuOriginal = SkuOf(number);
        data->appDataKey = Room("7");
        Spawn<Z::ProductController>()->Setup();
        SignIn(7);
    }
    /// It ends without a word.
    void Kill() {
        engine::ConnectServices(engine::ServiceSettings(engine::Services()));
        LaunchUpdated();
        Begin();
    }

    static std::string SkuOf(int number) { return fmt::format("P{}", number); }
    static AppDataKey RoomOf(int number) {
        AppDataKey room = Room("7");
        room.room_key = fmt::format("room{}", number);
        return room;
    }

    bool IsOnHere(const Place& place) const {
        if (place.list == "favourites") return Z::ProductController::IsFavorite(RoomOf(place.number));
        const auto* living = collections->dicJsonTaskCollection.Find("living");
        const JsonCollection* held = place.list == "bookmarks" ? collections->bookMark_collection.get()
                                     : living                  ? &(*living)->jsonCollection
                                                               : nullptr;
        return held && held->dicJsonCollectionData.ContainsKey(Product(SkuOf(place.number)).data_key);
    }
    void TapHere(const Place& place) {
        const JsonCollectionData entry = Product(SkuOf(place.number));
        if (place.list == "bookmarks") return collections->ToggleBookMark(entry);
        if (place.list == "favourites") {
            data->appDataKey = RoomOf(place.number);
            return Z::ProductController::instance->FavoriteUserValue();
        }
        Start(collections->UpdateCollection("living", [entry, wasOn = IsOnHere(place)](JsonCollection& living) {
            if (wasOn) living.dicJsonCollectionData.Remove(entry.data_key);
            else living.dicJsonCollectionData.Set(entry.data_key, entry);
        }));
    }

    static std::string NodeOf(const Place& place) {
        return std::string("Production/user/7/") + (place.list == "favourites"  ? "user_log/dicJsonCard_favorite"
                                                    : place.list == "bookmarks" ? "collection/bookmarks-7"
                                                                                : "collection/living");
    }
    bool IsStored(const Place& place) const {
        if (place.list == "favourites")
            return services.ReadAs<Cards>(NodeOf(place)).ContainsKey(HelpTool::GetCardKey(RoomOf(place.number)));
        return services.ReadAs<JsonCollection>(NodeOf(place))
            .dicJsonCollectionData.ContainsKey(Product(SkuOf(place.number)).data_key);
    }
    void SetElsewhere(const Place& place, bool isOn) {
        const auto set = [isOn](auto& entries, const std::string& key, const auto& entry) {
            if (isOn) entries.Set(key, entry);
            else entries.Remove(key);
        };
        if (place.list == "favourites") {
            auto cards = services.ReadAs<Cards>(NodeOf(place));
            const AppDataKey room = RoomOf(place.number);
            set(cards, HelpTool::GetCardKey(room),
                JsonCardInfo{.data_key = room, .jsonDicTaskSaveAs = {}, .updated_date = "2026-01-02 10:00:00"});
            return services.Write(NodeOf(place), engine::Write(cards));
        }
        auto collection = services.ReadAs<JsonCollection>(NodeOf(place));
        if (place.list == "bookmarks") collection.collection_type = "bookmark";
        const JsonCollectionData entry = Product(SkuOf(place.number));
        set(collection.dicJsonCollectionData, entry.data_key, entry);
        services.Write(NodeOf(place), engine::Write(collection));
    }

    /// Of the next write here the answer is lost, after the server has taken it.
    void LoseAnAnswer() {
        services.intercept = [this](const engine::HttpRequest& request) -> std::optional<engine::TransferEnd> {
            if (request.method != "PUT") return {};
            services.intercept = {};
            const std::size_t host = engine::Services().database.rfind('/');
            ::services::Request taken(request.method, std::string_view(request.url).substr(host), request.headers);
            taken.body = request.body;
            services.Backend().Answer(taken);
            return engine::TransferEnd{.failure = "Timeout was reached"};
        };
    }

    static constexpr int entries = 5;
};

TEST_P(SeveralDevices, EachEntryEndsAsItWasWantedLast) {
    std::mt19937 random{unsigned(GetParam())};
    const auto chance = [&](unsigned percent) { return random() % 100 < percent; };
    std::map<Place, bool> wanted;
    for (const char* list : {"bookmarks", "living", "favourites"})
        for (int number = 0; number < entries; ++number) wanted[{list, number}] = false;
    std::set<Place> underWay;  // the server gets these later than whatever another device sends meanwhile
    const auto settle = [&] {
        services.isDown = false;
        Pass(30);
        underWay.clear();
    };
    settle();
    for (int step = 0; step < 120; ++step, Step(int(random() % 20))) {
        for (const Place& tapped : underWay)
            ASSERT_EQ(IsOnHere(tapped), wanted[tapped]) << "no older report takes it back";
        const Place place = std::next(wanted.begin(), int(random() % wanted.size()))->first;
        if (chance(45)) {
            wanted[place] = !IsOnHere(place);
            TapHere(place);
            underWay.insert(place);
            ASSERT_EQ(IsOnHere(place), wanted[place]) << "she sees her tap at once";
        } else if (chance(70)) {
            if (underWay.contains(place)) continue;
            wanted[place] = chance(50);
            SetElsewhere(place, wanted[place]);
        } else if (chance(30)) {
            services.isDown = !services.isDown;
        } else if (chance(30)) {
            LoseAnAnswer();
        } else if (chance(50)) {
            settle();
        } else if (chance(50)) {
            Kill();
            for (const Place& lost : underWay) wanted[lost] = IsStored(lost);  // the user was told to leave it open
            settle();
        }
    }
    settle();
    for (const auto& [where, isOn] : wanted) {
        EXPECT_EQ(IsStored(where), isOn) << where.list << where.number;
        EXPECT_EQ(IsOnHere(where), isOn) << where.list << where.number << " on this device";
    }
    TakeErrors();
}
INSTANTIATE_TEST_SUITE_P(Seeds, SeveralDevices, testing::Range(0, 30));

}  // namespace
}  // namespace test
