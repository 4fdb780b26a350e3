// The room of the earlier screens: catalogue and filter, finishes, prices, saving and the order form.
#include "core/helpers/HelpTool.h"
#include "core/records/RoomAssets.h"
#include "designs/ProductController.h"
#include "earlier/core/DataManagement.h"
#include "earlier/core/ScreenController.h"
#include "earlier/core/UserManagement.h"
#include "earlier/delivery/AssetManagement.h"
#include "earlier/designs/PriceController.h"
#include "earlier/render/ExportController.h"
#include "earlier/screens/account/ZimbrelLogin.h"
#include "earlier/screens/catalogue/CatalogController.h"
#include "earlier/screens/catalogue/FilterController.h"
#include "engine/assets/PackWriter.h"
#include "engine/input/Input.h"
#include "engine/input/Screen.h"
#include "engine/input/WindowEvents.h"
#include "engine/physics/Collider.h"
#include "engine/pictures/Camera.h"
#include "engine/pictures/Material.h"
#include "engine/ui/Hand.h"
#include "engine/ui/Image.h"
#include "engine/ui/InputField.h"
#include "engine/ui/Phrase.h"
#include "engine/ui/Slider.h"
#include "room/editing/furniture/FurnitureGameObject.h"
#include "room/editing/surfaces/CurtainGameObject.h"
#include "room/editing/surfaces/WallsController.h"
#include "room/editing/touch/TouchController.h"
#include "room/scene/Joystick.h"
#include "room/scene/RoomController.h"
#include "services/Backend.h"
#include "tests/support/EarlierTest.h"

namespace {

using namespace testing;
using engine::HttpRequest, Zimbrel_Zaduv::ProductController;

class EarlierRoom : public test::EarlierTest {
public:
    EarlierRoom() {
        own = fmt::format("Production/user/{}", SignInNew().id);
        OpenPlan();
        Enter("PlanL/livingroom");
    }

    static JsonControlProduct& Tables() { return DataManagement::instance->patch->jsonZimbrel.jsonControlProduct; }
    static CatalogController& Catalogue() {
        return *ScreenController::instance->active_catalog->Find<CatalogController>();
    }
    static std::vector<std::string> Listed() {
        std::vector<std::string> keys;
        for (const auto& box : Catalogue().catalogs) keys.push_back(box->name);
        return keys;
    }
    static size_t Products() { return ProductController::GetJsonProductValue().size(); }
    /// The finishes that were put on, as "type key".
    static std::vector<std::string> Finishes() {
        std::vector<std::string> finishes;
        for (const JsonMaterialValue& worn : ProductController::GetJsonMaterialValue())
            if (worn.material_key != "default") finishes.push_back(worn.object_type + " " + worn.material_key);
        return finishes;
    }
    void TapAt(Vector3 place) {
        const Vector3 seen = TouchController::instance->currentCamera->WorldToScreenPoint(place);
        engine::input.Press({seen.x, seen.y});
        Step();
        engine::input.Release();
        Pass(0.3);
    }
    void Choose(const std::string& entry) {
        Tap("Keys/Menu");
        Tap("RoomMenu/" + entry);
    }
    void Fill(const std::string& field, const std::string& text) {
        Type(field, text);
        engine::InputField::Focused()->Press(engine::Key::Enter);
        Pass(0.3);
    }
    /// In place of the design, that many different products that cost 1,000 baht each; the first stands there twice.
    void Furnish(int kinds) {
        JsonDefaultValue design;
        for (const std::string& key : Tables().dicProductCategory["Furniture-Floor-Table"].listData.list) {
            if (design.products.Count() == kinds) break;
            Tables().dicProduct[key].productDetails[0].productPrice = 1000;
            design.products.push_back({.original_sku = key, .defaultLayer = "Floor"});
        }
        ASSERT_EQ(design.products.Count(), kinds);
        if (kinds > 0) design.products.push_back(design.products[0]);
        Finish(RoomController::instance->ReplaceDesign(design));
    }
    void Refuse(const std::string& part) {
        services.intercept = [=, this](const HttpRequest& request) -> std::optional<engine::TransferEnd> {
            if (engine::Contains(request.url, part)) return services.Reply(403);
            return {};
        };
    }
    void HoldSaves() {
        services.hold = [](const HttpRequest& request) {
            return request.method != "GET" && engine::Contains(request.url, "livingroom/L/data");
        };
    }
    void LeaveWithALateSave() {
        Furnish(2);
        RoomController::instance->saved.clear();
        HoldSaves();
        Tap("TopBar/Back");
        Tap("SaveReminder/Save");
        EXPECT_THAT(TakePopup(), StartsWith("Not saved yet"));
    }
    /// Since it was asked last.
    static bool IsEnded() {
        int turns = 0;
        return !engine::loop.RunUntil([&] { return turns++ > 0; });
    }

    std::string own;
};

TEST_F(EarlierRoom, TheFilterTakesStyleAndPriceAndASliderAtRestSetsNoBound) {
    // The dearest sofa: the untouched field will say 99,500.
    Tables().dicProductCategory["Furniture-Floor-Sofa"].maxPrice = 99900;
    Tables().dicProduct["SF004"].productDetails[0].productPrice = 99900;
    Tap("Room/Find");
    Fill("FilterDrawer/From/Field", "34500");
    Tap("FilterDrawer/Apply");
    EXPECT_THAT(Listed(), AllOf(Contains("SF002"), Contains("SF004"), Not(Contains("SF001"))));

    Tap("Catalogue/Filter");
    Tap("Style/Choice");
    Tap("Style/\"MODERN\"");
    Tap("FilterDrawer/To/Field");  // it says 42,500, and the comma stays where it is
    const auto bound = engine::InputField::Focused();
    for (const engine::Key key : {engine::Key::Home, engine::Key::Delete, engine::Key::Delete}) bound->Press(key);
    bound->Type("20");
    EXPECT_EQ(bound->Value(), "20,500");
    bound->Press(engine::Key::Enter);
    Tap("FilterDrawer/Apply");
    EXPECT_THAT(Listed(), AllOf(Contains("SF007"), Not(Contains("SF008")), Not(Contains("SF009"))));

    Tap("Categories/\"ARMCHAIR\"");
    EXPECT_EQ(Listed(), Tables().dicProductCategory["Furniture-Floor-Armchair"].listData.list);

    Tap("Catalogue/Filter");
    Tap("Kind/Choice");
    Tap("Kind/\"ALL CATEGORY\"");
    Tap("FilterDrawer/Apply");
    EXPECT_EQ(Listed(), Catalogue().listProductSku.list);
    EXPECT_FALSE(IsShown("Categories/Chosen") || IsShown(Listed().back()));

    Tap("Catalogue/Filter");
    Tap("TopBar/Back");
    Enter("PlanL/livingroom");
    Tap("Room/Add");
    Pass(1);
    EXPECT_FALSE(IsShown("FilterDrawer/Apply"));
}

TEST_F(EarlierRoom, WhatHasNoPriceIsNotFoundBelowAnyPrice) {
    Tap("Room/Find");
    Fill("FilterDrawer/To/Field", "21000");
    Tap("FilterDrawer/Apply");
    EXPECT_THAT(Listed(), AllOf(Contains("SF007"), Not(Contains("SF005"))));
}

TEST_F(EarlierRoom, TheBoundsOfThePriceNeverCross) {
    Tap("Room/Find");
    Pass(1);
    RangeSliderController& range = *engine::world.Find<RangeSliderController>();
    const auto shown = [&] { return range.minInput->Value() + " " + range.maxInput->Value(); };
    range.SetRangePrice(2990, 48725);
    EXPECT_EQ(shown(), "2990 48,500");

    range.SetRangePrice(0, 40000);
    range.maxSlider->SetValue(0.25);
    range.minSlider->SetValue(0.9);
    EXPECT_EQ(shown(), "30,000 30,000");
    EXPECT_TRUE(range.Admits(30000) && !range.Admits(30001) && !range.Admits(29999));
    for (const auto& [typed, text] :
         {std::pair{"7000", "7,000"}, {"50000", "30,000"}, {"12,500", "12,500"}, {"", "0"}}) {
        Fill("FilterDrawer/From/Field", typed);
        EXPECT_EQ(range.minInput->Value(), text) << typed;
    }
}

TEST_F(EarlierRoom, ThaiPricesStandWholeOnAFullScreenToo) {
    engine::SetLanguage(engine::Language::Thai);
    Tap("Room/Add");
    for (const auto& [width, height] : {std::pair(1920, 1080), std::pair(1024, 768)}) {
        engine::screen.Resize(width, height);
        Step();
        const engine::Element& price = *engine::hand::Find("SF001/Price");
        EXPECT_LE(price.ContentSize().x, price.Size().x) << width;
    }
    engine::SetLanguage(engine::Language::English);
}

TEST_F(EarlierRoom, EachViewPlacesProductsOfItsOwnCatalogue) {
    Furnish(0);
    Tap("Tools2/Props");
    Tap("Room/Add");
    Tap("SF001/Picture");
    EXPECT_FALSE(engine::world.Find<FurnitureGameObject>()->props->IsActive());
    Tap("Tools/Info");
    EXPECT_THAT(Read("ProductDrawer"), HasSubstr("Mali 3-seat sofa"));
    EXPECT_EQ(Read("ProductDrawer/Brand"), "Somfelai");
    EXPECT_EQ(Read("ProductDrawer/Size"), "W 1.99 x L 0.84 x H 0.8 m");
    Tap("ProductDrawer/Close");

    Choose("ToWalls");
    Tap("Walls/Add");
    const std::string picture = Tables().dicProductCategory["Furniture-Wall-Wall decoration"].listData.list[0];
    Tap(picture + "/Picture");
    Pass(1);
    Tap("Walls/Menu");
    EXPECT_THAT(ProductController::GetJsonProductValue(),
                UnorderedElementsAre(Field(&JsonProductValue::original_sku, "SF001"),
                                     Field(&JsonProductValue::original_sku, picture)));

    Tap("RoomMenu/ToPreview");
    Read("Preview/Order");
    for (const auto& product : engine::world.FindAll<FurnitureGameObject>()) EXPECT_FALSE(product->isTransparent);
    EXPECT_FALSE(JsonRender::CreateFromJSON(PriceController::instance->GetJsonRender()).info.onProp);
}

TEST_F(EarlierRoom, AProductWithoutAPriceIsNotSaidToCostNothing) {
    Tap("Room/Add");
    Tap("SF005/Info");
    EXPECT_THAT(Read("ProductDrawer"), AllOf(HasSubstr("Kasalong leather sofa"), Not(HasSubstr("฿"))));
}

TEST_F(EarlierRoom, APictureThatComesLateIsShownWithNoOtherProduct) {
    services.hold = [](const HttpRequest& request) { return engine::Contains(request.url, "qp/image/sf001"); };
    Tap("Room/Add");
    Tap("SF001/Info");
    Tap("ProductDrawer/Close");
    Tap("SF002/Info");
    const auto picture = engine::hand::Find("ProductDrawer/Frame/Picture")->Find<engine::Image>();
    const auto own = picture->GetSprite();
    services.hold = {};
    Pass(2);
    EXPECT_EQ(picture->GetSprite(), own);
}

TEST_F(EarlierRoom, EachPictureOfThePreviewOpensWhole) {
    Choose("ToPreview");
    Tap("Preview/First");
    const engine::Element& picture = *engine::hand::Find("Enlarged/Content");
    const engine::Rectangle whole = picture.OnScreen();
    engine::input.Move(whole.Middle());
    engine::input.TurnWheel(5), Pass(1);
    engine::input.Press(whole.Middle()), Step();
    engine::input.Move(whole.Middle() + engine::Vector2{100, 100}), Step();
    engine::input.Release(), Pass(1);
    EXPECT_GT(picture.OnScreen().size.x, whole.size.x * 1.5f);
    EXPECT_GT(Distance(picture.OnScreen().Middle(), whole.Middle()), 50);

    Tap("Enlarged/Close");
    Tap("Preview/Second");
    EXPECT_EQ(picture.OnScreen().size, whole.size);
    EXPECT_EQ(picture.OnScreen().corner, whole.corner);
}

TEST_F(EarlierRoom, WhoAsksAboutAPieceThatHasLeftTheCatalogueHearsSo) {
    Finish(RoomController::instance->ReplaceDesign({.products = {{.original_sku = "SF001", .defaultLayer = "Floor"}}}));
    Tables().dicProduct.Remove("SF001");
    TapAt({0, 0.2f, 0});
    Tap("Tools/Info");
    EXPECT_THAT(TakePopup(), HasSubstr("no longer available"));
}

TEST_F(EarlierRoom, ACatalogueOrAModelThatFailsIsToldOfAndFreezesNothing) {
    List<std::string>& categories = Tables().dicViewCategory["Furniture-Floor"].list;
    Tables().dicProductCategory["Furniture-Floor-Table"].listData.list.push_back("SF001");  // does no harm
    categories.push_back("Gone");
    Tap("Room/Add");
    EXPECT_THAT(TakePopup(), StartsWith("The catalogue could not be opened"));
    categories.pop_back();

    const size_t before = Products();
    Refuse("product/qp/model/sf002");
    Tap("Room/Add");
    Tap("SF002/Picture");
    EXPECT_THAT(TakePopup(), Not(IsEmpty()));
    Tap("Catalogue/Leave");
    EXPECT_EQ(Products(), before);
    const auto errors = TakeErrors();
    for (const char* part : {"The catalogue has failed", "Could not load"})
        EXPECT_THAT(errors, Contains(HasSubstr(part)).Times(1));
}

TEST_F(EarlierRoom, FloorWallAndCurtainArePaintedByKeyAndUndoGivesBackWhatWasThere) {
    Furnish(0);
    Tap("Tools/Paint");
    TapAt({});
    EXPECT_THAT(Finishes(), IsEmpty());
    Tap("PaintDrawer/Swatch#1");
    TapAt({});
    EXPECT_THAT(Finishes(), ElementsAre("floor mat-f-1"));
    EXPECT_THAT(services.requests, Contains(Field(&HttpRequest::body, HasSubstr("floor-0"))));

    Choose("ToWalls");
    Tap("Walls/Wall4");
    const GameObject& curtain = *WallsController::instance->dicCurtains["curtain-2"];
    const Vector3 cloth = curtain.ToWorld(curtain.Find<engine::BoxCollider>()->center);
    TapAt(cloth);
    Tap("Tools/Paint");
    Tap("PaintDrawer/Swatch#4");
    Tap("Walls/Wall1");  // lets the curtain go
    Tap("Tools/Paint");
    Tap("PaintDrawer/Swatch#2");
    TapAt({0, 2, 0});
    EXPECT_THAT(Finishes(), UnorderedElementsAre("floor mat-f-1", "curtain mat-c-4", "wall mat-w-2"));

    for (int edit = 0; edit < 3; ++edit) Tap("Tools2/Undo");
    EXPECT_THAT(Finishes(), IsEmpty());
}

TEST_F(EarlierRoom, AccessoriesThatAreSwitchedOffStayOffWhenUndoBringsTheirPieceBack) {
    Furnish(1);
    const auto piece = engine::world.Find<FurnitureGameObject>();
    ASSERT_TRUE(piece->props->IsActive());
    TapAt(piece->Owner().Position());
    Tap("Tools/Remove");
    Tap("Tools2/Props");
    Tap("Tools2/Undo");
    EXPECT_TRUE(piece->IsActive());
    EXPECT_FALSE(piece->props->IsActive());
}

TEST_F(EarlierRoom, TheDrawerHasTheFinishesOfANewerCatalogue) {
    Tap("Tools/Paint");
    Tap("PaintDrawer/Swatch#2");
    Tap("TopBar/Back");
    const auto floors = MakeShared<FloorMaterialSO>();
    floors->materials.push_back(MakeShared<engine::Material>());
    engine::files::Write(::AssetManagement::instance->PathOf("material/floor"), engine::WritePack({floors}));
    DataManagement::instance->patch = MakeShared<PatchSO>(*DataManagement::instance->patch);

    Enter("PlanL/livingroom");
    Tap("Tools/Paint");
    EXPECT_TRUE(IsShown("PaintDrawer/Swatch") && !IsShown("PaintDrawer/Swatch#2"));
    TapAt({});
    EXPECT_THAT(Finishes(), Not(Contains(StartsWith("floor")))) << "the one that she had chosen is gone";
}

TEST_F(EarlierRoom, ThePricesFillPagesOfSixAndThenEightRows) {
    const struct {
        int kinds, pages;
        float total;  ///< its place on the last page, in points
    } cases[] = {{1, 1, -115.5}, {6, 2, -12}, {7, 2, -90.5}, {14, 3, -12}};
    Tap("Room/Menu");
    for (const auto& [kinds, pages, total] : cases) {
        Furnish(kinds);
        Tap("RoomMenu/ToPrices");
        EXPECT_FALSE(IsShown("PriceDrawer/Previous"));
        for (int page = 1; page < pages; ++page) Tap("PriceDrawer/Next");
        EXPECT_EQ(Read("PriceDrawer/Page"), fmt::format("{0}/{0}", pages));
        EXPECT_FALSE(IsShown("PriceDrawer/Next"));
        EXPECT_EQ(Read("PriceTotal/Sum"), fmt::format("{},000 ฿", kinds + 1));
        EXPECT_FLOAT_EQ(engine::hand::Find("PriceTotal")->AnchoredPosition().y / 2, total) << kinds;
        Tap("PriceDrawer/Close");
    }
    Furnish(0);
    for (int time = 0; time < 2; ++time) {
        Tap("RoomMenu/ToPrices");
        EXPECT_EQ(TakePopup(), "LIST PRICE: Your room is empty.");
    }
}

TEST_F(EarlierRoom, ThePriceListIsInTheUsersLanguage) {
    Furnish(1);
    const std::string sku = ProductController::GetJsonProductValue()[0].original_sku;
    JsonProductDetail& variant = Tables().dicProduct[sku].productDetails[0];
    variant.productNameEN = "Oak table", variant.productNameTH = "โต๊ะไม้โอ๊ค";
    variant.masterColor = {.colorNameTH = "น้ำตาล", .colorNameEN = "Brown"};
    Choose("ToPrices");
    EXPECT_THAT(Read("PriceRow/Detail"), AllOf(HasSubstr("Oak table"), HasSubstr("Color : Brown")));
    engine::SetLanguage(engine::Language::Thai);
    EXPECT_THAT(Read("PriceRow/Detail"), AllOf(HasSubstr("โต๊ะไม้โอ๊ค"), HasSubstr("สี : น้ำตาล")));
    engine::SetLanguage(engine::Language::English);
}

TEST_F(EarlierRoom, ASaveThatIsRefusedKeepsTheRoomAndOneFromTheCatalogueKeepsItsProducts) {
    const std::string design = own + "/data/b-1/p1/h1/livingroom/L/data";
    Tap("Tools/Paint");
    Tap("PaintDrawer/Swatch#2");
    TapAt({});
    const size_t products = Products();
    Tap("Room/Add");
    Tap("TopBar/Back");
    Refuse("livingroom/L/data");
    Tap("SaveReminder/Save");
    EXPECT_THAT(TakePopup(), Not(IsEmpty()));
    TakeErrors();
    services.intercept = {};
    Tap("SaveReminder/Save");
    Read("PlanL");

    const auto stored = services.ReadAs<JsonDefaultValue>(design);
    EXPECT_THAT(stored.products, AllOf(SizeIs(products), Contains(Field(&JsonProductValue::ceiling_key, Ne("")))));
    EXPECT_THAT(stored.materials, Contains(Field(&JsonMaterialValue::material_key, "mat-f-2")));
    EXPECT_THAT(services.Read(own + "/user_log/dicJsonCard_save"), HasSubstr("b-1-p1-h1-L-livingroom"));
}

TEST_F(EarlierRoom, WhatWasDoneToAPieceThatIsStillChosenIsAskedAboutOnEachWayOut) {
    Finish(RoomController::instance->ReplaceDesign({.products = {{.original_sku = "SF001", .defaultLayer = "Floor"}}}));
    const GameObject& sofa = engine::world.Find<FurnitureGameObject>()->Owner();
    const std::map<std::string, std::function<void()>> ways{
        {"back", [] { engine::hand::Tap("TopBar/Back"); }},
        {"home", [this] { Tap("TopBar/Menu"), engine::hand::Tap("UserDrawer/ToHome"); }},
        {"the window", [] { engine::CloseWindow(); }},
    };
    for (const auto& [name, leave] : ways) {
        TapAt({0, 0.2f, 0});
        Tap("RotateHandle");
        leave();
        Pass(1);
        ASSERT_TRUE(IsShown("SaveReminder/Save")) << name;
        Tap("SaveReminder/Stay");
        Pass(1);
        RoomController::instance->CountAsSaved();
    }
    TapAt({0, 0.2f, 0});
    Tap("RotateHandle");
    const float angle = sofa.EulerAngles().y;
    Tap("TopBar/Back");
    Tap("SaveReminder/Save");
    Enter("PlanL/livingroom");
    EXPECT_FLOAT_EQ(ProductController::GetJsonProductValue().at(0).eulerAngles.y, angle);
    Tap("TopBar/Back");
    EXPECT_TRUE(IsShown("PlanL")) << "there is nothing to ask about";
}

TEST_F(EarlierRoom, WhoComesBackWhileItIsStillBeingSavedFindsItAsItWasSaved) {
    LeaveWithALateSave();
    Enter("PlanL/livingroom");
    EXPECT_EQ(Products(), 3);
    services.hold = {};
    Pass(5);
    EXPECT_EQ(services.ReadAs<JsonDefaultValue>(own + "/data/b-1/p1/h1/livingroom/L/data").products.Count(), 3);
}

TEST_F(EarlierRoom, AClosedWindowWaitsForWhatIsStillBeingSaved) {
    Furnish(2);
    const std::string design = own + "/data/b-1/p1/h1/livingroom/L/data";
    for (const bool isLeftBefore : {false, true}) {
        SCOPED_TRACE(isLeftBefore);
        RoomController::instance->saved.clear();
        HoldSaves();
        if (isLeftBefore) Tap("TopBar/Back");
        else engine::CloseWindow();
        Tap("SaveReminder/Save");
        EXPECT_THAT(TakePopup(), StartsWith("Not saved yet"));
        if (isLeftBefore) {
            engine::CloseWindow();
            EXPECT_THAT(TakePopup(), StartsWith("Not saved yet"));
        }
        Pass(10);
        EXPECT_FALSE(IsEnded());
        engine::CloseWindow();
        EXPECT_TRUE(IsEnded()) << "who has been told may end it at once";

        services.hold = {};
        Pass(5);
        EXPECT_TRUE(IsEnded());
        EXPECT_EQ(services.ReadAs<JsonDefaultValue>(design).products.Count(), 3);
        services.Write(design + "/products", "[]");
        Enter("PlanL/livingroom");
        Furnish(2);
    }
}

TEST_F(EarlierRoom, NothingThatCoversTheScreenHidesTheQuestionWhetherToSave) {
    Furnish(1);
    const std::pair<List<std::string>, std::string> covers[] = {
        {{"Keys/Menu", "RoomMenu/ToPrices"}, "PriceDrawer/Close"},
        {{"TopBar/Menu"}, "UserDrawer/Close"},
        {{"RoomMenu/ToPreview", "Preview/First"}, "Enlarged/Close"},
        {{"Preview/Keys/Menu", "RoomMenu/ToVr", "Vr/Open360"}, ""},
    };
    for (const auto& [way, close] : covers) {
        for (const std::string& step : way) Tap(step);
        Pass(1);
        RoomController::instance->saved.clear();
        engine::CloseWindow();
        Tap("SaveReminder/Stay");
        Pass(1);
        if (!close.empty()) Tap(close);
    }
    engine::CloseWindow();
    Tap("SaveReminder/Leave");
    EXPECT_TRUE(IsShown("PlanL") && IsShown("TopBar/Menu"));
    EXPECT_TRUE(IsEnded());
}

TEST_F(EarlierRoom, ASaveThatIsRefusedLateIsUnsavedInItsRoomAndKeepsTheProgramOpen) {
    const size_t usual = Products();
    Furnish(2);
    RoomController::instance->saved.clear();
    const auto refuseLate = [&] {
        Refuse("livingroom/L/data");
        services.hold = {};
        Pass(2);
        EXPECT_THAT(TakePopup(), AllOf(StartsWith("Not saved"), Not(StartsWith("Not saved yet"))));
        EXPECT_THAT(TakeErrors(), Not(IsEmpty()));
        services.intercept = {};
    };
    const auto saveLate = [&] {
        HoldSaves();
        Tap("SaveReminder/Save");
        EXPECT_THAT(TakePopup(), StartsWith("Not saved yet"));
    };
    engine::CloseWindow();
    saveLate();
    refuseLate();
    EXPECT_FALSE(IsEnded());

    Enter("PlanL/livingroom");
    EXPECT_EQ(Products(), 3);
    Tap("TopBar/Back");
    saveLate();
    Enter("PlanL/livingroom");
    refuseLate();  // now that she is back in it
    Tap("TopBar/Back");
    Tap("SaveReminder/Leave");
    Enter("PlanL/livingroom");
    EXPECT_EQ(Products(), usual);
}

TEST_F(EarlierRoom, ASaveThatIsRefusedAfterTheSignOutSaysWhy) {
    Furnish(1);
    RoomController::instance->saved.clear();
    HoldSaves();
    for (const char* step : {"TopBar/Menu", "SignOut", "SaveReminder/Save"}) Tap(step);
    EXPECT_THAT(TakePopup(), StartsWith("Not saved yet"));
    Refuse("livingroom/L/data");
    services.hold = {};
    Pass(2);
    EXPECT_THAT(TakePopup(), HasSubstr("did not accept this"));
    TakeErrors();
}

TEST_F(EarlierRoom, WhoeverSignsInNextHearsNothingOfHerLateSave) {
    Furnish(1);
    RoomController::instance->saved.clear();
    HoldSaves();
    for (const char* step : {"TopBar/Menu", "SignOut", "SaveReminder/Save"}) Tap(step);
    EXPECT_THAT(TakePopup(), StartsWith("Not saved yet"));
    SignInNew("dao@example.com");
    Refuse("livingroom/L/data");
    services.hold = {};
    Pass(2);
    EXPECT_FALSE(IsShown("ResultPopup"));
    TakeErrors();
}

TEST_F(EarlierRoom, OneThatAnotherDeviceHasPutBackIsShownSo) {
    const JsonDefaultValue usual = ProductController::Snapshot();
    GameObject& piece = engine::world.Find<FurnitureGameObject>()->Owner();
    piece.SetPosition(piece.Position() + Vector3{0.5f, 0, 0});
    Tap("TopBar/Back");
    Tap("SaveReminder/Save");
    Read("PlanL");
    services.Write(own + "/data/b-1/p1/h1/livingroom/L/data", engine::Write(usual));
    Enter("PlanL/livingroom");
    EXPECT_THAT(Differences(ProductController::Snapshot(), usual), IsEmpty());
}

TEST_F(EarlierRoom, OneThatWasEmptiedAndLeftUnsavedIsFurnishedAgain) {
    const size_t usual = Products();
    Tap("TopBar/Back");
    Enter("PlanL/livingroom");
    for (const char* step : {"Room/Menu", "RoomMenu/ToReset", "Reset/Empty", "EmptyQuestion/Confirm"}) Tap(step);
    Pass(2);
    ASSERT_EQ(Products(), 0);
    Tap("Reset/Menu");
    Tap("TopBar/Back");
    Tap("SaveReminder/Leave");
    Enter("PlanL/livingroom");
    EXPECT_EQ(Products(), usual);
}

TEST_F(EarlierRoom, ASessionThatEndedElsewhereIsResumedInTheRoomAndItsDesignCanBeSaved) {
    Furnish(2);
    RoomController::instance->saved.clear();
    services.Backend().accounts.SetPassword(std::stoi(UserManagement::instance->userKey), "another-one", "");
    Tap("TopBar/Back");
    Tap("SaveReminder/Save");
    EXPECT_THAT(TakePopup(), StartsWith("Not saved"));
    EXPECT_THAT(TakeErrors(), Not(IsEmpty()));
    Type("SessionEnded/Password", "a-wrong-one");
    Tap("SessionEnded/Enter");
    EXPECT_EQ(TakePopup(), "LOGIN: Invalid email or password");
    Type("SessionEnded/Password", "another-one");
    Tap("SessionEnded/Enter");

    Tap("SaveReminder/Save");
    ASSERT_TRUE(StepUntil([] { return IsShown("PlanL"); }));
    EXPECT_EQ(services.ReadAs<JsonDefaultValue>(own + "/data/b-1/p1/h1/livingroom/L/data").products.Count(), 3);
}

TEST_F(EarlierRoom, ASaveThatIsRefusedOutsideTheRoomGoesOutOnceSheHasSignedInAgain) {
    LeaveWithALateSave();
    const std::string place = own + "/data/b-1/p1/h1/livingroom/L/data";
    services.Write(place, engine::Write(*RoomController::instance->kept));  // its first attempt, whose answer was lost
    services.Backend().accounts.SetPassword(std::stoi(UserManagement::instance->userKey), "another-one", "");
    services.hold = {};
    Pass(2);
    EXPECT_EQ(TakePopup(), "Not saved: Your sign-in has ended. Please sign in again.");
    EXPECT_THAT(TakeErrors(), Not(IsEmpty()));
    services.hold = [](const HttpRequest& request) { return engine::Contains(request.url, "livingroom/L/data"); };
    Type("SessionEnded/Password", "another-one");
    Tap("SessionEnded/Enter");
    Pass(2);
    engine::CloseWindow();
    EXPECT_FALSE(IsEnded()) << "it is on its way";
    Pass(40);
    EXPECT_THAT(TakePopup(), StartsWith("Not saved yet"));
    services.hold = {};
    Pass(5);
    EXPECT_EQ(services.ReadAs<JsonDefaultValue>(place).products.Count(), 3);
    EXPECT_THAT(services.Read(own + "/user_log/dicJsonCard_save"), HasSubstr("livingroom"));
    engine::CloseWindow();
    EXPECT_TRUE(IsEnded());
}

TEST_F(EarlierRoom, ARefusedSaveTakesNoPlaceOfWhatAnotherDeviceHasSavedSince) {
    const std::string place = own + "/data/b-1/p1/h1/livingroom/L/data";
    JsonDefaultValue theirs = ProductController::Snapshot();
    LeaveWithALateSave();
    services.Backend().accounts.SetPassword(std::stoi(UserManagement::instance->userKey), "another-one", "");
    services.hold = {};
    Pass(60);
    TakePopup();
    theirs.products.resize(1);
    theirs.updated_date = HelpTool::ToDateFormatString(engine::Now().AddSeconds(-7 * 3600));  // far to the west
    services.Write(place, engine::Write(theirs));
    Type("SessionEnded/Password", "another-one");
    Tap("SessionEnded/Enter");
    Pass(2);
    EXPECT_THAT(TakePopup(), HasSubstr("changed on another device"));
    ScreenController::SendRefusedDesigns();  // as after each sign-in
    Pass(2);
    EXPECT_EQ(services.ReadAs<JsonDefaultValue>(place).products.Count(), 1);
    Enter("PlanL/livingroom");
    EXPECT_EQ(Products(), 3) << "hers is there, too";
    Tap("TopBar/Back");
    Tap("SaveReminder/Leave");
    Enter("PlanL/livingroom");
    EXPECT_EQ(Products(), 1);
    TakeErrors();
}

TEST_F(EarlierRoom, ASaveReplacesWhatAnotherDeviceHasSavedOnlyOnceSheHasHeardOfThat) {
    const std::string place = own + "/data/b-1/p1/h1/livingroom/L/data";
    JsonDefaultValue theirs = ProductController::Snapshot();
    theirs.products.resize(1);
    const auto saveThere = [&](int hour) {  // by a clock of its own
        theirs.updated_date = HelpTool::ToDateFormatString(engine::Now().AddSeconds(hour * 3600));
        services.Write(place, engine::Write(theirs));
    };
    const auto save = [&] {
        Tap("SaveReminder/Save");
        Pass(2);
        return services.ReadAs<JsonDefaultValue>(place).products.Count();
    };
    Furnish(2);
    RoomController::instance->saved.clear();
    Tap("TopBar/Back");
    for (const int hour : {-7, 7}) {
        saveThere(hour);
        EXPECT_EQ(save(), 1);
        EXPECT_THAT(TakePopup(), HasSubstr("changed on another device"));
    }
    EXPECT_EQ(save(), 3);
    EXPECT_TRUE(IsShown("PlanL"));
    TakeErrors();
}

TEST_F(EarlierRoom, ANewVersionWaitsUntilTheRoomIsLeft) {
    Furnish(2);
    RoomController::instance->saved.clear();
    const Shared<PatchSO> before = DataManagement::instance->patch;
    services.Write("Production/version/next", services.Read("Production/version/current"));
    Pass(10);
    EXPECT_EQ(DataManagement::instance->patch, before);
    Tap("TopBar/Back");
    Tap("SaveReminder/Save");
    ASSERT_TRUE(StepUntil([] { return IsShown("Home"); }));
    EXPECT_NE(DataManagement::instance->patch, before);
    EXPECT_EQ(services.ReadAs<JsonDefaultValue>(own + "/data/b-1/p1/h1/livingroom/L/data").products.Count(), 3);
}

TEST_F(EarlierRoom, TheDefaultIsSavedForBothSidesWithoutItsAuthor) {
    services.Write("staff/" + DataManagement::instance->appDataKey.user_key, "true");
    Furnish(1);
    engine::world.Find<FurnitureGameObject>()->Owner().SetPosition({1, 0, 0});
    Finish(PriceController::instance->SaveDefaultValue());
    for (const auto& [side, x] : {std::pair{"L", 1.f}, {"R", -1.f}}) {
        const auto stored =
            services.ReadAs<JsonDefaultValue>(fmt::format("Production/default/house_sku/h1/livingroom/{}/data", side));
        ASSERT_THAT(stored.products, SizeIs(2));
        EXPECT_FLOAT_EQ(stored.products[0].position.x, x);
        EXPECT_EQ(stored.user_data.email, "");
    }
    EXPECT_EQ(RoomController::instance->currentMirrorMode, "L");
}

TEST_F(EarlierRoom, TheOrderCarriesWhatTheFormHolds) {
    Choose("ToPreview");
    Tap("Preview/Order");
    Fill("Recipient/Address", "nok@");
    EXPECT_EQ(TakePopup(), "EMAIL: Email is incorrect format");
    Fill("Recipient/Address", "nok");
    EXPECT_FALSE(IsShown("ResultPopup"));

    Tap("OrderForm/AddCopy");
    for (const char* copy : {"a@example.com", "b@example.com", "b@example.com"}) Fill("Copy/Address", copy);
    EXPECT_EQ(TakePopup(), "EMAIL: This email is already add to cc email");
    Tap("Copies/CopyRow/Drop");
    Type("Copy/Address", "c@example.com");
    for (const char* camera : {"1", "2", "3", "4"}) Tap(std::string("OrderForm/Camera") + camera);
    Tap("OrderForm/Send");
    EXPECT_THAT(TakePopup(), HasSubstr("Choose a picture"));
    for (const char* camera : {"1", "3", "4"}) Tap(std::string("OrderForm/Camera") + camera);
    for (int time = 0; time < 2; ++time) {
        Tap("OrderForm/Send");
        EXPECT_EQ(TakePopup(), "EMAIL: Email is incorrect format");
    }
    Type("Recipient/Address", "dao@example.com");
    Tap("OrderForm/Send");
    EXPECT_THAT(Read("TaskPopup"), HasSubstr("Rendering"));

    const engine::Snapshot queue("", engine::Node::Parse(services.Read("Production/task")));
    ASSERT_THAT(queue.Children(), SizeIs(1));
    const auto order = queue.Children()[0].As<JsonRender>();
    EXPECT_EQ(order.info.send_email, "dao@example.com");
    EXPECT_THAT(order.info.cc_emails, ElementsAre("b@example.com", "c@example.com"));
    EXPECT_THAT(order.info.camera_toggle, ElementsAre(true, false, true, true));
    EXPECT_EQ(order.products.size(), Products());
    EXPECT_EQ(order.distributed_at.substr(0, 10), HelpTool::NowAsStored().substr(0, 10));
    EXPECT_EQ(services.Read(own + "/task"), services.Read("Production/task"));

    ZimbrelLogin::instance->currentUser.email = "fon@example.com";
    Pass(1);
    EXPECT_THAT(ExportController::instancce->GetCCs(), IsEmpty());
    EXPECT_EQ(ExportController::instancce->GetToEmail(), "fon@example.com");
    ZimbrelLogin::instance->currentUser.email = "key@ran-email.zimbrel.example";
    Pass(1);
    EXPECT_EQ(ExportController::instancce->GetToEmail(), "") << "it was made up, and the pictures would reach nobody";
}

TEST_F(EarlierRoom, WhoGetsACopyIsAlwaysShown) {
    Choose("ToPreview");
    Tap("Preview/Order");
    Tap("OrderForm/AddCopy");
    for (const char* both : {"bob@example.com,ann@example.com", "bob@example.com;ann@example.com"}) {
        Type("Copy/Address", both);
        Tap("OrderForm/Send");
        EXPECT_EQ(TakePopup(), "EMAIL: Email is incorrect format") << "the order would go without them";
    }
    Type("Copy/Address", "bob@example.com");  // it would get the pictures also without "Add"
    Tap("Copy/Fold");
    EXPECT_EQ(Read("Copies/CopyRow"), "bob@example.com");
    EXPECT_FALSE(IsShown("Copy/Fold"));
    Tap("Copies/CopyRow/Drop");
    Tap("Copy/Fold");
    EXPECT_TRUE(IsShown("OrderForm/AddCopy"));
}

TEST_F(EarlierRoom, AnOrderThatIsLateIsTakenBackSoThatTheNextOneIsTheOnlyOne) {
    Choose("ToPreview");
    services.hold = [](const HttpRequest& request) { return request.method == "PATCH"; };
    Tap("Preview/Order");
    Tap("OrderForm/Send");
    Pass(3);
    engine::CloseWindow();
    Pass(19);
    EXPECT_FALSE(IsEnded()) << "the order would be lost without a word";
    EXPECT_THAT(TakePopup(), StartsWith("Your render order was not sent"));
    EXPECT_EQ(TakeErrors().size(), 1u);
    services.hold = {};
    Pass(5);
    Tap("Preview/Order");
    Tap("OrderForm/Send");
    EXPECT_THAT(Read("TaskPopup"), HasSubstr("Rendering"));
    EXPECT_THAT(engine::Node::Parse(services.Read("Production/task")).All(), SizeIs(1));
    EXPECT_EQ(services.Read(own + "/task"), services.Read("Production/task"));
}

TEST_F(EarlierRoom, WhoHasLookedAtThePicturesBeforeTheWalkStandsStillOnceBothThumbsAreUp) {
    using engine::input;
    Choose("ToVr");
    Tap("TopBar/Menu"), Tap("UserDrawer/Help"), Tap("ToPictures");
    ASSERT_TRUE(StepUntil([] { return IsShown("PicturePager/Close"); }));
    Pass(1);
    Tap("PicturePager/Close");
    Pass(1);
    Tap("Vr/Open360");
    Pass(1);
    const Vector2 size = engine::screen.Size(), left = {size.x / 4, size.y / 3}, right = {size.x * 3 / 4, size.y / 3};
    input.PressFinger(1, left), Step(2);
    input.MoveFinger(1, left + Vector2{0, 100}), Pass(1);
    EXPECT_NE(WalkControls::instance->leftJoystick->input, Vector2());
    input.PressFinger(2, right), Step(2);
    input.ReleaseFinger(2), Step(2);
    input.ReleaseFinger(1), Step(2);
    EXPECT_EQ(WalkControls::instance->leftJoystick->input, Vector2());
}

TEST_F(EarlierRoom, TheMenuLeadsToTheWalkAndToAnEmptyRoomAndBack) {
    const size_t products = Products();
    Choose("ToVr");
    Tap("Vr/Open360");
    Tap("Walk/Leave");
    Tap("Vr/Menu");
    Tap("RoomMenu/ToReset");
    Tap("Reset/Empty");
    Tap("EmptyQuestion/Confirm");
    EXPECT_EQ(Products(), 0);
    EXPECT_EQ(Read("TopBar/Box"), "The room is empty");
    Pass(2);
    EXPECT_FALSE(IsShown("TopBar/Box"));
    Tap("Reset/StartOver");
    Tap("StartOverQuestion/Confirm");
    Tap("Reset/Menu");
    EXPECT_EQ(Products(), products);
}

}  // namespace
