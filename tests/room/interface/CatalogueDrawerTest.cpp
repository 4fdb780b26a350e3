#include "delivery/AssetManagement.h"
#include "delivery/ProgressBarManagement.h"
#include "engine/pictures/Texture.h"
#include "engine/ui/Drawer.h"
#include "engine/ui/Hand.h"
#include "room/editing/TouchController.h"
#include "tests/room/RoomTest.h"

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

}  // namespace
