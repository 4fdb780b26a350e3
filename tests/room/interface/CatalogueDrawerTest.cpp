/*
 * Tests the catalogue and what opens from it by tapping controls by their paths, as a user would,
 * and reading the texts shown. The fixture fills the catalogue's tables before it enters a room; a
 * test then opens a list from the feature bar, goes on to a product's page and places the product
 * or paints with it. Results are read from the drawers, from the stored design and from the touch
 * controller's current material. The last part taps at random through the same controls and checks
 * after each step that screen, scene and stored design agree.
 */
#include "core/state/UserManagement.h"
#include "delivery/AssetManagement.h"
#include "delivery/FirebaseCollectionManagement.h"
#include "engine/input/Desktop.h"
#include "engine/input/Input.h"
#include "engine/input/Screen.h"
#include "engine/pictures/Camera.h"
#include "engine/pictures/Texture.h"
#include "engine/ui/Button.h"
#include "engine/ui/Drawer.h"
#include "engine/ui/Hand.h"
#include "engine/ui/Pointer.h"
#include "products/ProductInfoController.h"
#include "products/ProductPacks.h"
#include "room/editing/furniture/FloorFurnitureGameObject.h"
#include "room/editing/surfaces/WallsController.h"
#include "room/editing/touch/ToolController.h"
#include "room/editing/touch/TouchController.h"
#include "room/editing/undo/UndoController.h"
#include "room/interface/FeatureFurnitureButton.h"
#include "room/interface/RoomUIController.h"
#include "room/scene/RoomController.h"
#include "screens/account/ZimbrelLogin.h"
#include "tests/support/RoomTest.h"

#include <random>

namespace {

namespace hand = engine::hand;

class CatalogueDrawer : public test::RoomTest {
protected:
    // Builds the lists that the drawer reads out of the products the fixture already has, and
    // enters the room last, when the tables are complete.
    void SetUp() override {
        JsonControlProduct& tables = Catalogue().jsonControlProduct;
        for (const auto& [sku, product] : tables.dicProduct) {
            const std::string &view = product.view.viewNameEN, &category = product.category.categoryNameEN;
            if (!tables.dicViewCategory.ContainsKey(view)) tables.dicViewCategory.Add(view);
            tables.dicViewCategory[view].list.push_back(category);
            // The key joins view and category, as in "Furniture-Ceiling-Chandelier", and the list
            // is set to this one product.
            tables.dicProductCategory.Add(view + "-" + category).listData.list = {sku};
        }
        // A category that leads to no product; the list of categories in the first test must leave
        // it out.
        tables.dicViewCategory["Furniture-Floor"].list.push_back("Without products");
        tables.dicViewCategory_subCategory.Add("Material-Wallpaper-Wallpaper").list = {"Plain"};
        tables.dicViewCategorySubCategory_product.Add("Material-Wallpaper-Wallpaper-Plain").listData.list = {"mat-w-1",
                                                                                                             "mat-w-2"};
        // Added after the loop above, so that these finishes are found through the wallpaper
        // tables and get no furniture category.
        for (const char* key : {"mat-w-1", "mat-w-2"}) AddProduct(key, 500).view.viewNameEN = "Material-Wallpaper";
        // A picture of one pixel each, put in beforehand so that the cards have an image at hand.
        for (const auto& [sku, product] : tables.dicProduct)
            data->AddSpriteToDictionary(product.ImageKeys().front(), engine::Sprite::FromPixels(engine::Picture(1, 1)));
        Enter();
    }

    void Choose(std::string_view path) {
        hand::Tap(path);
        Pass(0.6);  // a list fills in half a second
    }
    static bool IsOpen() { return engine::Drawer::Named("CatalogueDrawer")->IsOpened(); }
    static bool IsInfoOpen() { return engine::Drawer::Named("ProductInfo")->IsOpened(); }
};

TEST_F(CatalogueDrawer, ShowsTheProductThatIsTappedAndPlacesItFromThere) {
    Choose("FeatureBar/Furniture");
    EXPECT_EQ(hand::Read("Categories"), "All\nSofa\nTable\nChair\nRug\nDecoration\nPendant");
    Choose("Categories/Chair");
    EXPECT_FALSE(hand::Find("Products/SOFA"));
    Choose("Products/STOOL");
    EXPECT_FALSE(IsOpen());
    // Closing the page leads back to the list it was opened from, and looking at a product has
    // placed nothing.
    Choose("ProductInfo/Close");
    EXPECT_TRUE(IsOpen());
    EXPECT_TRUE(Products().empty());

    Choose("Products/STOOL"), Choose("ProductInfo/Use");
    EXPECT_FALSE(IsOpen() || IsInfoOpen());
    // Opened from a product in the room instead, the page closes to the feature bar and not to the
    // catalogue.
    Choose("ProductTools/Info"), Choose("ProductInfo/Close");
    EXPECT_TRUE(hand::Find("FeatureBar/ToPreview"));
    EXPECT_EQ(Stored().products.front().original_sku, "STOOL");

    Select(Put("TABLE", {0, 0, 2})), Choose("ProductTools/Info");
    EXPECT_THAT(hand::Read("ProductInfo"), testing::HasSubstr("Sofa TABLE"));
}

TEST_F(CatalogueDrawer, StandsBesideTheRoomInAWideWindowAndChangesNothingThere) {
    engine::screen.Resize(2160, 1080), Step(2);
    // A point in the room that is at the middle of the screen while the drawer is closed, to
    // measure how the view shifts.
    const Vector3 ahead = Touch().currentCamera->ScreenToWorldPoint({1080, 540, 3});
    const Vector3 usual = Place("STOOL")->Owner().Position();
    HitKey('X');

    Choose("FeatureBar/Furniture");
    // What the drawer leaves free. With a drawer 720 wide that would be 1440, and the point ahead
    // should then appear at 720.
    const float left = 2160 - engine::Drawer::Named("CatalogueDrawer")->container->Size().x;
    EXPECT_NEAR(OnScreen(ahead).x, left / 2, 1);
    // The view is shifted for the eye alone: a new product must land where it did with the drawer
    // closed.
    EXPECT_EQ(Place("STOOL")->Owner().Position(), usual);
    HitKey('X');
    Choose("CatalogueDrawer/Hide");
    EXPECT_NEAR(OnScreen(ahead).x, 1080, 1);
}

TEST_F(CatalogueDrawer, ClosesWithoutMovingTheViewUnderAHeldPieceOrHandle) {
    engine::screen.Resize(2160, 1080), Step(2);
    const Product stool = Put("STOOL", {0, 0, 0});
    for (const bool isTurned : {false, true}) {
        Choose("FeatureBar/Furniture"), Select(stool);
        const Vector2 shown = OnScreen(Grip(stool));
        const Vector3 handle = ToolController::instance->rotateButton->Position();
        // The position of a control is already in pixels, so the handle's x and y serve as the
        // pointer's place, while the stool has to be projected.
        engine::input.Press(isTurned ? Vector2{handle.x, handle.y} : shown), Step();
        HitKey(engine::Key::Escape), Pass(0.6);
        EXPECT_FALSE(IsOpen());
        // If the view slid back now, the held piece would move under a resting finger. It has to
        // wait for the release, after which the stool appears more than 100 pixels further right.
        EXPECT_EQ(OnScreen(Grip(stool)), shown) << isTurned;
        Release(), Step();
        EXPECT_GT(OnScreen(Grip(stool)).x, shown.x + 100) << isTurned;
    }
}

TEST_F(CatalogueDrawer, AnotherSignInFindsTheProductAsItIsThen) {
    // The page is opened once before the price changes, so that anything kept from this first look
    // would show up in the second.
    ProductInfoController::instance->OpenInfo("SOFA");
    data->patch->jsonZimbrel.jsonControlProduct.dicProduct["SOFA"].productDetails.front().productPrice = 12345;
    Zimbrel_Zaduv::UserManagement::userChanged();
    ProductInfoController::instance->OpenInfo("SOFA");
    EXPECT_THAT(hand::Read("ProductInfo/Price"), testing::HasSubstr("12,345"));
}

TEST_F(CatalogueDrawer, HangsALampInThePlan) {
    ShowPlan();
    Choose("FeatureBar/Lamps");
    const RoomController& room = *RoomController::instance;
    // These switches being on means see-through, so with the lamps tool the floor and wall
    // products give way and the ceiling's stay solid.
    EXPECT_TRUE(room.furnitureFloor_isOn && room.furnitureWall_isOn && !room.furnitureCeiling_isOn);
    Choose("Products/LAMP"), Choose("ProductInfo/Use");
    // In the plan a lamp goes to a marked slot, which has to be tapped before the lamp has its
    // place.
    Choose("Pendant_2_Marker");
    EXPECT_FALSE(hand::Find("ProductTools/Chandeliers"));
    Choose("ProductTools/Pendants");
    EXPECT_EQ(hand::Read("Categories"), "All\nPendant");
    Choose("Products/LAMP"), Choose("ProductInfo/Use");
    Choose("Pendant_1_Marker");
    // Ends the edit of the second lamp, so that the stored design read next has both.
    Touch().ResetCurrentITouchable(false);
    ASSERT_EQ(Stored().products.Count(), 2);
    EXPECT_EQ(Stored().products[0].ceiling_key, "pendant-2");
    EXPECT_EQ(Stored().products[1].ceiling_key, "pendant-1");
}

TEST_F(CatalogueDrawer, TheToolBarCanBePutAwayAndComesBackWithTheNextRoom) {
    Choose("FeatureBar/Fold");
    EXPECT_FALSE(hand::Find("FeatureBar"));
    Choose("Unfold");
    EXPECT_TRUE(hand::Find("FeatureBar/Furniture") && !hand::Find("Unfold"));
    // Folded again on purpose: entering a room has to bring the bar back by itself.
    Choose("FeatureBar/Fold");
    Enter("bedroom1");
    EXPECT_TRUE(hand::Find("FeatureBar/Furniture") && !hand::Find("Unfold"));
}

TEST_F(CatalogueDrawer, OffersOnlyTheKindsOfLampThatTheRoomHasSlotsFor) {
    JsonProduct& grand = AddProduct("GRAND", 9000);
    grand.view.viewNameEN = "Furniture-Ceiling";
    data->AddSpriteToDictionary(grand.ImageKeys().front(), engine::Sprite::FromPixels(engine::Picture(1, 1)));
    Catalogue().jsonControlProduct.dicProductCategory.Add("Furniture-Ceiling-Chandelier").listData.list = {"GRAND"};
    // Without pendant slots the plan must offer neither that category nor its lamp, though both
    // are still in the catalogue.
    Walls().dicCeilings_pendant = {};
    ShowPlan();
    Choose("FeatureBar/Lamps");
    EXPECT_EQ(hand::Read("Categories"), "All\nChandelier");
    EXPECT_FALSE(hand::Find("Products/LAMP"));
}

TEST_F(CatalogueDrawer, ThePlanOffersNoLampThatOnly3DCanHang) {
    const auto store = Zimbrel_Zaduv::FirebaseCollectionManagement::instance;
    // A collection belongs to a user, so one is set before the store is asked for it.
    Zimbrel_Zaduv::ZimbrelLogin::instance->currentUser.userId = 7;
    store->SetUser();
    JsonProduct& fan = AddProduct("FAN", 900);
    fan.view.viewNameEN = "Furniture-Ceiling";
    fan.category.categoryNameEN = "Ceiling fan";
    data->AddSpriteToDictionary(fan.ImageKeys().front(), engine::Sprite::FromPixels(engine::Picture(1, 1)));
    // Both are collected, but the plan lists just the one that has slots there.
    for (const char* sku : {"LAMP", "FAN"})
        store->ToggleBookMark(JsonCollectionData::Of(Catalogue().jsonControlProduct.dicProduct[sku]));
    Pass(1);
    ShowPlan();
    Choose("FeatureBar/Lamps"), Choose("MyCollections");
    EXPECT_EQ(hand::Read("Collected"), "Sofa LAMP");
    // Placing it directly, past the lists, must be refused as well, and with a message that says
    // why.
    EXPECT_FALSE(Finish(products::Place("FAN")));
    EXPECT_THAT(ResultPopups(), testing::ElementsAre(testing::StartsWith("This lamp hangs in the 3D view only")));
}

TEST_F(CatalogueDrawer, TheChosenProductsPageIsItsOwnWhateverWasLookedAtBefore) {
    Select(Put("TABLE", {0, 0, 1}));
    Choose("ProductTools/Info");
    ProductInfoController::instance->OpenInfo("SOFA");  // as a tap under "More like this" does
    Choose("ProductInfo/Close"), Choose("ProductTools/Info");
    EXPECT_THAT(hand::Read("ProductInfo"), testing::HasSubstr("Sofa TABLE"));
}

TEST_F(CatalogueDrawer, TheFoldedBarComesBackWithoutItsUnfoldButton) {
    ShowPlan();
    Choose("FeatureBar/Fold");
    // Placing a lamp while the bar is folded starts an edit; when that ends, bar and unfold button
    // must not both be on show.
    Place("LAMP");
    Choose("Pendant_1_Marker"), Choose("ProductTools/Pendants"), Choose("CatalogueDrawer/Hide");
    EXPECT_TRUE(hand::Find("FeatureBar") && !hand::Find("Unfold"));
}

TEST_F(CatalogueDrawer, KeepsTheChosenWallpaperAcrossOtherListsAndRooms) {
    Choose("FeatureBar/Wallpaper");
    // Opening the list already chooses its first finish, so the next tap in the room would paint.
    EXPECT_EQ(Touch().currentMaterial_key, "mat-w-1");
    Choose("Products/mat-w-2");
    Tap({0, 2, 2.7f});
    EXPECT_THAT(StoredDesign(), testing::HasSubstr("mat-w-2"));

    Enter("bedroom1");
    EXPECT_FALSE(IsOpen());
    Choose("FeatureBar/Wallpaper");
    // The choice outlives the change of room and is not set back to the first finish of the list.
    EXPECT_EQ(Touch().currentMaterial_key, "mat-w-2");
}

TEST_F(CatalogueDrawer, ALongPressShowsAFinishWithoutChoosingIt) {
    Choose("FeatureBar/Wallpaper");
    engine::input.Press(hand::Reach("Products/mat-w-2"));
    // Held for longer than a tap, the card opens the finish's page and leaves the current material
    // as it was.
    Pass(1.2), Release(), Pass(0.5);
    EXPECT_THAT(hand::Read("ProductInfo/Kind"), testing::StartsWith("Material"));
    EXPECT_EQ(Touch().currentMaterial_key, "mat-w-1");

    Choose("ProductInfo/Use");
    // Using a finish keeps the list open, unlike using a product, since painting goes on with taps
    // in the room.
    EXPECT_TRUE(IsOpen());
    Tap({0, 2, 2.7f});
    EXPECT_THAT(StoredDesign(), testing::HasSubstr("mat-w-2"));
}

TEST_F(CatalogueDrawer, SaysSoWhereAProductCannotBeLoaded) {
    // Overwrites the model's file with something that cannot be read, so that loading fails after
    // the user has chosen it.
    engine::files::Write(Zimbrel_Zaduv::AssetManagement::instance->PathOf("product/qp/model/sofa"), "damaged");
    Choose("FeatureBar/Furniture");
    Choose("Products/SOFA"), Choose("ProductInfo/Use");
    EXPECT_THAT(ResultPopups(), testing::ElementsAre(testing::StartsWith("Could not load")));
    // The veil of the progress panel has to be gone after a failure too, or it would cover the
    // page that stays open for another try.
    EXPECT_FALSE(hand::Find("PanelProgress/Veil"));
    EXPECT_TRUE(IsInfoOpen());
    EXPECT_THAT(TakeErrors(), testing::Not(testing::IsEmpty()));
}

TEST_F(CatalogueDrawer, TheTickIsAtTheFinishThatTapsPaintWith) {
    engine::files::Write(Zimbrel_Zaduv::AssetManagement::instance->PathOf("material/mat-w-2"), "damaged");
    Choose("FeatureBar/Wallpaper");
    Choose("Products/mat-w-2");
    Pass(1);
    EXPECT_THAT(ResultPopups(), testing::ElementsAre(testing::StartsWith("Could not load")));
    // The load failed, so both the material that taps paint with and the one marked in the list
    // must still be the earlier one.
    EXPECT_EQ(Touch().currentMaterial_key, "mat-w-1");
    EXPECT_EQ(Zimbrel_Zaduv::RoomUIController::instance->currentFeature_button->current_ProductSku, "mat-w-1");
    TakeErrors();
}

TEST_F(CatalogueDrawer, AProductsPageHasItsPriceItsKindAndOthersLikeIt) {
    JsonControlProduct& tables = Catalogue().jsonControlProduct;
    // With a price of 0 the page falls back on the estimate of the subcategory, 12,500; the stool
    // further down has its own price of 1,000.
    tables.dicProduct["TABLE"].productDetails[0].productPrice = 0;
    tables.dicProduct["TABLE"].category.categoryNameEN = "Dining Table";
    tables.dicSubCategory["Sofa"] = {.estimatePrice = 12'500, .showEstimate = true};
    const std::string kind = "Furniture-Floor-Dining Table-Sofa-0";
    // Two brands under the same kind, each with one product, so that the table's page has another
    // product to show beside the table itself.
    tables.dicViewCategorySubCategorySub_brand.Add(kind).list = {"Another", "Baan"};
    tables.dicViewCategorySubCategorySubBrand_product.Add(kind + "-Another").listData.list = {"STOOL"};
    tables.dicViewCategorySubCategorySubBrand_product.Add(kind + "-Baan").listData.list = {"TABLE"};
    std::string opened;
    // Keeps the address instead of opening a browser, and answers true as if it had been opened.
    engine::addressOpener = [&](const std::string& address) { return opened = address, true; };
    // The opener is global and refers to a local string, so it must be taken away even when an
    // ASSERT leaves the test early.
    const Finally end{[] { engine::addressOpener = {}; }};

    Choose("FeatureBar/Furniture"), Choose("Products/TABLE");
    EXPECT_EQ(hand::Read("ProductInfo/Price"), "12,500 ฿");
    EXPECT_EQ(hand::Read("ProductInfo/Kind"), "Product Name\nSofa TABLE");
    // Asserted, because the second card is used below without a check that it exists.
    ASSERT_EQ(hand::Read("Others/Cards"), "Sofa TABLE\nBaan\nSofa STOOL\nBaan");
    engine::Action("ProductInfoController.ClickSeeMoreLink").Start(engine::world.Root());
    // The category goes into the address in small letters with hyphens: "Dining Table" becomes
    // "dining-table".
    EXPECT_THAT(opened, testing::EndsWith("/products?category=dining-table"));

    hand::Find("Others/Cards/Cell#2")->Find<engine::Button>()->Click();
    EXPECT_EQ(hand::Read("ProductInfo/Price"), "1,000 ฿");
    Choose("ProductInfo/Use");
    EXPECT_EQ(Stored().products.front().original_sku, "STOOL");
}

TEST_F(CatalogueDrawer, ACollectionOffersWhatThePresentViewCanTake) {
    const auto store = Zimbrel_Zaduv::FirebaseCollectionManagement::instance;
    Zimbrel_Zaduv::ZimbrelLogin::instance->currentUser.userId = 7;
    // Holds back the answers about collections, so that the state in between can be looked at: a
    // list on its way must not be called empty.
    services.hold = [](const engine::HttpRequest& request) { return engine::Contains(request.url, "/collection"); };
    store->SetUser();
    Choose("FeatureBar/Furniture"), Choose("MyCollections");
    EXPECT_THAT(hand::Read("Collections"), testing::Not(testing::HasSubstr("empty"))) << "it is on its way";
    services.hold = {};
    Pass(1);
    EXPECT_THAT(hand::Read("Collections"), testing::HasSubstr("Your collection is empty"));

    for (const char* sku : {"SOFA", "PICTURE", "mat-w-2"})
        store->ToggleBookMark(JsonCollectionData::Of(Catalogue().jsonControlProduct.dicProduct[sku]));
    Pass(1);
    // The finish is collected as well but is no furniture, so it is not listed until the wallpaper
    // tool is chosen.
    EXPECT_EQ(hand::Read("Collected"), "Sofa SOFA\nSofa PICTURE");
    ShowWall(1), Pass(0.5);
    Choose("FeatureBar/Furniture");
    // Facing a wall, the floor's sofa drops out of the same collection and the picture stays.
    EXPECT_EQ(hand::Read("Collected"), "Sofa PICTURE");
    Choose("CatalogueDrawer/Hide"), Choose("FeatureBar/Done"), Choose("FeatureBar/Wallpaper"),
        Choose("Collected/mat-w-2");
    EXPECT_EQ(Touch().currentMaterial_key, "mat-w-2");
}

/// A customer who taps whatever is in reach, and finishes nothing before beginning the next thing.
class RestlessCustomer : public CatalogueDrawer, public testing::WithParamInterface<const char*> {
protected:
    // Draws paths until one can be tapped. Views and history pass just one time in four, so that
    // edits last long enough to get interrupted.
    void TapAControl() {
        const auto paths = engine::Split(
            "Views/Perspective Views/Plan Views/Walls WallChoice/Wall2 LevelChoice/Level0 LevelChoice/Level1 "
            "FeatureBar/Furniture FeatureBar/Lamps FeatureBar/Wallpaper FeatureBar/Done FeatureBar/Fold Unfold "
            "CatalogueDrawer/Hide "
            "Products/STOOL Products/LAMP Products/PICTURE Products/mat-w-2 Pendant_1_Marker Pendant_2_Marker "
            "History/Undo History/Redo RotateHandle Remove ProductTools/Info ProductTools/Pendants ProductInfo/Use "
            "ProductInfo/Close",
            " ");
        for (;;) {
            const std::string& path = paths[Below(paths.size())];
            // These are always in reach, and would leave no time for an edit.
            if ((path.starts_with("Views") || path.starts_with("History")) && Below(4) > 0) continue;
            // Reach throws for a control that is hidden or covered, which here means drawing
            // another one.
            try {
                hand::Reach(path);
            } catch (const std::exception&) {
                continue;
            }
            // Written down before the tap, so that the story also names the step that goes wrong.
            story += path + "; ";
            return hand::Tap(path);
        }
    }

    void TouchTheRoom() {
        const auto all = Products();
        // In steps of a tenth: x and z from -2 to 1.9, y from 0 to 2.4.
        const Vector3 anywhere{float(Below(40)) / 10 - 2, float(Below(25)) / 10, float(Below(40)) / 10 - 2};
        // One time in four, or when the room is empty, any point; otherwise the grip of a product,
        // which is likelier to begin an edit.
        const Vector3 at = all.empty() || Below(4) == 0 ? anywhere : Grip(all[Below(all.size())]);
        // Where a control covers the point, a touch would reach that and not the room.
        if (engine::ElementAt(OnScreen(at))) return;
        story += "room; ";
        Tap(at);
        // Without something chosen by the tap there is nothing to drag.
        if (!Touch().current) return;
        Press(at);
        MoveTo(anywhere);
        Release();
    }

    // The rules that must hold after any step, whatever came before. An edit, of a product or of a
    // ceiling slot, shows the Remove button, and without one there is none.
    void ExpectScreenAndRoomToAgree() {
        const bool isEditing = Touch().current || Touch().current_ceiling;
        ASSERT_EQ(hand::Find("Remove") != nullptr, isEditing);
        // Bar, unfold button and catalogue take turns: exactly one is there, unless a product's
        // page lies over them.
        if (!IsInfoOpen()) ASSERT_EQ(bool(hand::Find("FeatureBar")) + bool(hand::Find("Unfold")) + IsOpen(), 1);
        const RoomController& room = *RoomController::instance;
        for (const auto& product : engine::world.FindAll<FloorFurnitureGameObject>())
            ASSERT_EQ(product->isTransparent,
                      room.furnitureFloor_isOn || product->floorIndex != room.currentFloorIndex);
        // What is chosen must stay solid, or it could no longer be touched.
        for (const Product& product : Products()) ASSERT_FALSE(product->isSelect && product->isTransparent);
        // An unfinished edit may differ from what is stored, so the two are compared between edits
        // and once there is something to undo.
        if (!isEditing && History().undoRunner() > 0) ASSERT_EQ(StoredDesign(), Design());
    }

    // A number from 0 to limit - 1; the limit must not be 0, which is why an empty room is ruled
    // out before a product is drawn.
    std::size_t Below(std::size_t limit) { return random() % limit; }

    // Seeded from the test runner's own flag, so a failing run can be repeated with the same seed.
    std::mt19937 random{unsigned(GTEST_FLAG_GET(random_seed))};
    std::string story;
};
INSTANTIATE_TEST_SUITE_P(, RestlessCustomer, testing::Values("livingroom", "foyer"),
                         [](const auto& each) { return each.param; });

TEST_P(RestlessCustomer, LeavesNothingHalfDoneAndCanUndoItAll) {
    Enter(GetParam());
    // Raised beyond what the run can reach, since a step dropped from the history could not be
    // undone at the end.
    History().max = 10'000;
    const std::string empty = Design();
    // The limit is worked out anew at each step: the run ends after 1000 steps if more than 10 can
    // be undone by then, and otherwise goes on until they can, up to 3000.
    for (int step = 0; step < (History().undoRunner() > 10 ? 1000 : 3000); ++step) {
        if (Below(4) == 0) TouchTheRoom();
        else TapAControl();
        Pass(0.6);
        // An ASSERT inside the helper ends the helper alone, so this wrapper is what stops the
        // test. It prints the last 300 letters of the story: one of 1000 is cut at 700, one of 120
        // is shown whole.
        ASSERT_NO_FATAL_FAILURE(ExpectScreenAndRoomToAgree())
            << story.substr(story.size() - std::min(story.size(), 300ul));
    }
    // Ends an edit still open, so that the history and the stored design are complete before all
    // is undone.
    Touch().ResetCurrentITouchable(false);
    EXPECT_GT(History().undoRunner(), 10);
    while (History().undoRunner() > 0) History().Undo();  // a page may lie over the room, and keys are for that
    EXPECT_EQ(StoredDesign(), empty);
}

}  // namespace
