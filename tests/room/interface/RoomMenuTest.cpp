#include "delivery/FirebaseCollectionManagement.h"
#include "designs/ProductController.h"
#include "engine/device/Preferences.h"
#include "engine/input/Screen.h"
#include "engine/pictures/Texture.h"
#include "engine/ui/Hand.h"
#include "engine/ui/Toggle.h"
#include "room/editing/furniture/FurnitureGameObject.h"
#include "room/editing/undo/UndoController.h"
#include "screens/account/ZimbrelLogin.h"
#include "tests/support/SceneTest.h"

namespace {

namespace hand = engine::hand;
using testing::HasSubstr, testing::Not;
using Zimbrel_Zaduv::FirebaseCollectionManagement;

class RoomMenu : public test::SceneTest {
protected:
    void SetUp() override { Enter("livingroom", "L", {.products = {Item("SOFA", {0, 0, 2})}}); }
};

TEST_F(RoomMenu, AccessoriesStayOffUntilAnotherDesignComes) {
    settings->isOnProp = true;
    const auto looksOn = [] { return hand::Find("Accessories/State")->Find<engine::Toggle>()->IsOn(); };
    const Ref<GameObject> cushion = Products().front()->Owner().AddChild("Cushion");
    Products().front()->props = cushion;
    models["STOOL"] = engine::Prefab::Of(Products().front()->Owner());
    Use("More");
    EXPECT_TRUE(looksOn());
    Use("Commands/Accessories");
    EXPECT_FALSE(looksOn() || settings->isOnProp || cushion->IsActive());

    EXPECT_FALSE(Place("STOOL")->props->IsActive()) << "a new piece comes without them too";
    Use("Commands/Empty"), Use("EmptyQuestion/Confirm"), Use("More");
    EXPECT_TRUE(looksOn() && settings->isOnProp);
    EXPECT_TRUE(Products().empty());
    EXPECT_EQ(History().undoRunner(), 0);
}

TEST_F(RoomMenu, TheAccessoriesAgreeWithTheirSwitchWhereStartingOverFails) {
    settings->isOnProp = true;
    const Ref<GameObject> cushion = Products().front()->props = Products().front()->Owner().AddChild("Cushion");
    services.hold = [](const engine::HttpRequest& request) { return engine::Contains(request.url, "house_sku"); };
    Use("More"), Use("Commands/Accessories"), Use("Commands/StartOver"), Use("StartOverQuestion/Confirm"), Pass(6);
    ASSERT_TRUE(cushion);
    EXPECT_EQ(cushion->IsActive(), settings->isOnProp);
}

TEST_F(RoomMenu, AFavouriteRoomIsStoredUntilItIsTappedAgain) {
    const auto looksOn = [] { return hand::Find("Favorite/State")->Find<engine::Toggle>()->IsOn(); };
    const auto stored = [&] { return services.Read("Production/user/7/user_log/dicJsonCard_favorite"); };
    Use("More");
    EXPECT_FALSE(looksOn());
    Use("Commands/Favorite");
    EXPECT_TRUE(looksOn());
    EXPECT_THAT(stored(), HasSubstr("livingroom"));
    Use("Commands/Favorite");
    EXPECT_FALSE(looksOn());
    EXPECT_EQ(stored(), "null");

    Zimbrel_Zaduv::ProductController::instance->FavoriteUserValue();  // as a list does that arrives now
    Use("Commands/Favorite");
    EXPECT_TRUE(looksOn()) << "that is what the tap meant";
    EXPECT_THAT(stored(), HasSubstr("livingroom"));
}

TEST_F(RoomMenu, NothingOfItOutlivesASignOut) {
    for (const std::string command : {"", "StartOver", "Empty", "Inspired"}) {
        Use("More");
        if (!command.empty()) Use("Commands/" + command);
        Zimbrel_Zaduv::UserManagement::userChanged();
        Step();
        for (const char* part : {"RoomMenu/Commands", "StartOverQuestion/Confirm", "EmptyQuestion/Confirm", "Gallery"})
            EXPECT_FALSE(hand::Find(part)) << part << " after " << command;
    }
}

TEST_F(RoomMenu, OnlyTheStaffStoreTheDefaultDesign) {
    const auto stored = [&] { return services.Read("Production/default/house_sku/h1/livingroom/L/data"); };
    Use("More");
    EXPECT_FALSE(hand::Find("Commands/Default"));
    Use("Commands/StartOver"), Use("StartOverQuestion/Cancel");

    engine::preferences::SetInt("access_dev", 1);
    Use("More"), Use("Commands/Default");
    engine::preferences::SetInt("access_dev", 0);
    Use("DefaultQuestion/Confirm");
    EXPECT_EQ(stored(), "null");

    engine::preferences::SetInt("access_dev", 1);
    Zimbrel_Zaduv::ZimbrelLogin::instance->currentUser.email = "staff@example.com";
    Use("More"), Use("Commands/Default"), Use("DefaultQuestion/Confirm");
    EXPECT_THAT(stored(), testing::AllOf(HasSubstr("SOFA"), Not(HasSubstr("staff@"))));
}

TEST_F(RoomMenu, OnlyTheStaffCoverTheFloor) {
    JsonControlProduct& tables = Catalogue().jsonControlProduct;
    tables.dicViewCategory.Add("Material-Floor").list = {"Tile"};
    tables.dicProductCategory.Add("Material-Floor-Tile").listData.list = {"MAT-F-1"};
    JsonProduct& tiles = AddProduct("MAT-F-1", 500);
    tiles.view.viewNameEN = "Material-Floor";
    data->AddSpriteToDictionary(tiles.ImageKeys().front(), engine::Sprite::FromPixels(engine::Picture(1, 1)));
    Use("More");
    EXPECT_FALSE(hand::Find("Commands/Floors"));
    Use("Commands/StartOver"), Use("StartOverQuestion/Cancel");

    engine::preferences::SetInt("access_dev", 1);
    Use("More"), Use("Commands/Floors"), Use("CatalogueDrawer/Hide");
    EXPECT_EQ(hand::Read("FeatureBar"), "Floor Mode\nDone");
    Tap({0, 1.5f, 2.7f});
    EXPECT_THAT(Design(), Not(HasSubstr("MAT-F-1")));
    Tap({0, 0, 0.5f});
    EXPECT_THAT(Design(), HasSubstr(R"("object_type":"floor","material_key":"MAT-F-1")"));
}

class GetInspired : public RoomMenu {
protected:
    void SetUp() override {
        RoomMenu::SetUp();
        FirebaseCollectionManagement::instance->SetUser();
        Collect("<b>Mine</b>");
        Use("More"), Use("Commands/Inspired"), Pass(0.5);
    }

    void Collect(const std::string& name) {
        JsonCollection collection{
            .collection_name = name, .collection_type = "collection", .created_at = "2024-01-05 10:00:00"};
        for (const char* sku : {"SOFA", "STOOL", "TABLE"}) {
            const auto entry = JsonCollectionData::Of(Catalogue().jsonControlProduct.dicProduct[sku]);
            collection.dicJsonCollectionData.Add(entry.data_key, entry);
        }
        services.Write(node, engine::Write(collection));
        Pass(0.5);
    }
    void Open(std::string_view path) { Use(path), Pass(0.5); }

    const std::string node = "Production/user/7/collection/c1";
};

TEST_F(GetInspired, LeadsDownToAnEntryAndBackAsEntriesAreRemoved) {
    Open("Mine/SeeAll"), Open("AllCollections/Cell"), Open("OneCollection/\"Sofa SOFA\"");
    EXPECT_THAT(hand::Read("OneEntry"), HasSubstr("Baan-Sofa SOFA\nMore for <b>Mine</b>"));
    Use("About/Dots"), Open("DotMenu/Remove");
    EXPECT_EQ(hand::Read("OneCollection"), "Sofa STOOL\nBaan\nSofa TABLE\nBaan");
    EXPECT_THAT(services.Read(node), Not(HasSubstr("SOFA")));

    Use("OneCollection/Dots"), Open("DotMenu/Remove");
    EXPECT_EQ(hand::Read("OneCollection"), "Sofa TABLE\nBaan");
    Open("OneCollection/\"Sofa TABLE\""), Use("About/Dots"), Open("DotMenu/Remove");
    EXPECT_THAT(hand::Read("AllCollections"), HasSubstr("0 Items"));
    Open("GetInspired/Back");
    EXPECT_TRUE(hand::Find("Ideas"));
    EXPECT_FALSE(hand::Find("GetInspired/Back"));
}

TEST_F(GetInspired, ACollectionsCardIsAsHighAsItsDeviceWants) {
    Open("Mine/SeeAll");
    const auto card = hand::Find("AllCollections/Cell");
    EXPECT_EQ(card->Size().y, 792);
    engine::screen.Resize(768, 1024), Pass(0.1);
    EXPECT_EQ(card->Size().y, 912);
}

TEST_F(GetInspired, FollowsWhatIsDoneElsewhereAndShowsNothingToTheNextUser) {
    Use("GetInspired/Panel/Close");
    Collect("Renamed");
    Use("More"), Open("Commands/Inspired");
    EXPECT_EQ(hand::Read("Mine/Cards"), "Renamed");

    Open("Mine/Cell");
    services.Write(node, "null");
    Pass(1);
    EXPECT_TRUE(hand::Find("Ideas/NoCollections"));

    Collect("Private"), Pass(0.5), Open("Mine/Cell");
    Zimbrel_Zaduv::UserManagement::userChanged();
    Use("More"), Open("Commands/Inspired");
    EXPECT_THAT(hand::Read("GetInspired"), Not(HasSubstr("Private")));
}

}  // namespace
