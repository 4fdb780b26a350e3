#include "delivery/AssetManagement.h"
#include "delivery/ProgressBarManagement.h"
#include "engine/pictures/Texture.h"
#include "engine/ui/Drawer.h"
#include "engine/ui/Hand.h"
#include "engine/ui/Pointer.h"
#include "room/editing/FloorFurnitureGameObject.h"
#include "room/editing/TouchController.h"
#include "room/editing/UndoController.h"
#include "room/scene/RoomController.h"
#include "tests/room/RoomTest.h"

#include <random>

namespace {

namespace hand = engine::hand;

class CatalogueDrawer : public test::RoomTest {
protected:
    void SetUp() override {
        indicator = Spawn<Zimbrel_Zaduv::ProgressBarController>()->Owner().AddChild("Spinner");
        Spawn<Zimbrel_Zaduv::ProgressBarManagement>()->progress_panel =
            indicator->Parent()->Find<Zimbrel_Zaduv::ProgressBarController>();

        JsonControlProduct& tables = Catalogue().jsonControlProduct;
        for (const auto& [sku, product] : tables.dicProduct) {
            const std::string &view = product.view.viewNameEN, &category = product.category.categoryNameEN;
            if (!tables.dicViewCategory.ContainsKey(view)) tables.dicViewCategory.Add(view);
            tables.dicViewCategory[view].list.push_back(category);
            tables.dicProductCategory.Add(view + "-" + category).listData.list = {sku};
        }
        tables.dicViewCategory["Furniture-Floor"].list.push_back("Without products");
        tables.dicViewCategory_subCategory.Add("Material-Wallpaper-Wallpaper").list = {"Plain"};
        tables.dicViewCategorySubCategory_product.Add("Material-Wallpaper-Wallpaper-Plain").listData.list = {"mat-w-1",
                                                                                                             "mat-w-2"};
        for (const char* key : {"mat-w-1", "mat-w-2"}) AddProduct(key, 500).view.viewNameEN = "Material-Wallpaper";
        for (const auto& [sku, product] : tables.dicProduct)
            data->AddSpriteToDictionary(product.ImageKeys().front(), engine::Sprite::FromPixels(engine::Picture(1, 1)));
        Enter();
    }

    void Choose(std::string_view path) {
        hand::Tap(path);
        Pass(0.5);
    }
    static bool IsOpen() { return engine::Drawer::Named("CatalogueDrawer")->IsOpened(); }

    Ref<GameObject> indicator;
};

TEST_F(CatalogueDrawer, PlacesTheProductThatIsTapped) {
    Choose("FeatureBar/Furniture");
    EXPECT_EQ(hand::Read("Categories"), "All\nSofa\nTable\nChair\nRug\nDecoration\nPendant");
    Choose("Categories/Chair");
    EXPECT_FALSE(hand::Find("Products/SOFA"));
    Choose("Products/STOOL");
    EXPECT_FALSE(IsOpen());
    EXPECT_EQ(Stored().products.front().original_sku, "STOOL");
}

TEST_F(CatalogueDrawer, HangsALampInThePlan) {
    ShowPlan();
    Choose("FeatureBar/Lamps");
    Choose("Products/LAMP");
    Choose("Pendant_2_Marker");
    Choose("FeatureBar/Done");
    EXPECT_EQ(Stored().products.front().ceiling_key, "pendant-2");
}

TEST_F(CatalogueDrawer, KeepsTheChosenWallpaperAcrossOtherListsAndRooms) {
    Choose("FeatureBar/Wallpaper");
    EXPECT_EQ(Touch().currentMaterial_key, "mat-w-1");
    Choose("Products/mat-w-2");
    Tap({0, 2, 2.7f});
    EXPECT_THAT(StoredDesign(), testing::HasSubstr("mat-w-2"));

    Enter("bedroom1");
    EXPECT_FALSE(IsOpen());
    Choose("FeatureBar/Wallpaper");
    EXPECT_EQ(Touch().currentMaterial_key, "mat-w-2");
}

TEST_F(CatalogueDrawer, SaysSoWhereAProductCannotBeLoaded) {
    engine::files::Write(Zimbrel_Zaduv::AssetManagement::instance->PathOf("product/qp/model/sofa"), "damaged");
    Choose("FeatureBar/Furniture");
    Choose("Products/SOFA");
    EXPECT_THAT(ResultPopups(), testing::ElementsAre(testing::StartsWith("Could not load")));
    EXPECT_FALSE(indicator->IsActive());
    EXPECT_TRUE(IsOpen());
    EXPECT_THAT(TakeErrors(), testing::Not(testing::IsEmpty()));
}

/// A customer who taps whatever is in reach, and finishes nothing before beginning the next thing.
class RestlessCustomer : public CatalogueDrawer, public testing::WithParamInterface<const char*> {
protected:
    void TapAControl() {
        const auto paths = engine::Split(
            "Views/Perspective Views/Plan Views/Walls WallChoice/Wall2 LevelChoice/Level0 LevelChoice/Level1 "
            "FeatureBar/Furniture FeatureBar/Lamps FeatureBar/Wallpaper FeatureBar/Done CatalogueDrawer/Hide "
            "Products/STOOL Products/LAMP Products/PICTURE Products/mat-w-2 Pendant_1_Marker Pendant_2_Marker "
            "History/Undo History/Redo RotateHandle Remove",
            " ");
        for (;;) {
            const std::string& path = paths[Below(paths.size())];
            // These are always in reach, and would leave no time for an edit.
            if ((path.starts_with("Views") || path.starts_with("History")) && Below(4) > 0) continue;
            try {
                hand::Reach(path);
            } catch (const std::exception&) {
                continue;
            }
            story += path + "; ";
            return hand::Tap(path);
        }
    }

    void TouchTheRoom() {
        const auto all = Products();
        const Vector3 anywhere{float(Below(40)) / 10 - 2, float(Below(25)) / 10, float(Below(40)) / 10 - 2};
        const Vector3 at = all.empty() || Below(4) == 0 ? anywhere : Grip(all[Below(all.size())]);
        if (engine::ElementAt(OnScreen(at))) return;
        story += "room; ";
        Tap(at);
        if (!Touch().current) return;
        Press(at);
        MoveTo(anywhere);
        Release();
    }

    void ExpectScreenAndRoomToAgree() {
        const bool isEditing = Touch().current || Touch().current_ceiling;
        ASSERT_EQ(hand::Find("Remove") != nullptr, isEditing);
        ASSERT_NE(hand::Find("FeatureBar") != nullptr, IsOpen());
        const RoomController& room = *RoomController::instance;
        for (const auto& product : engine::world.FindAll<FloorFurnitureGameObject>())
            ASSERT_EQ(product->isTransparent,
                      room.furnitureFloor_isOn || product->floorIndex != room.currentFloorIndex);
        for (const Product& product : Products()) ASSERT_FALSE(product->isSelect && product->isTransparent);
        if (!isEditing && History().undoRunner() > 0) ASSERT_EQ(StoredDesign(), Design());
    }

    std::size_t Below(std::size_t limit) { return random() % limit; }

    std::mt19937 random{unsigned(GTEST_FLAG_GET(random_seed))};
    std::string story;
};
INSTANTIATE_TEST_SUITE_P(, RestlessCustomer, testing::Values("livingroom", "foyer"),
                         [](const auto& each) { return each.param; });

TEST_P(RestlessCustomer, LeavesNothingHalfDoneAndCanUndoItAll) {
    Enter(GetParam());
    History().max = 10'000;
    const std::string empty = Design();
    for (int step = 0; step < 1500; ++step) {
        if (Below(4) == 0) TouchTheRoom();
        else TapAControl();
        Pass(0.4);
        ASSERT_NO_FATAL_FAILURE(ExpectScreenAndRoomToAgree())
            << story.substr(story.size() - std::min(story.size(), 300ul));
    }
    Touch().ResetCurrentITouchable(false);
    EXPECT_GT(History().undoRunner(), 10);
    while (History().undoRunner() > 0) HitKey('N');
    EXPECT_EQ(StoredDesign(), empty);
}

}  // namespace
