#include "core/helpers/HelpTool.h"
#include "delivery/FirebaseRoomDataManagement.h"
#include "designs/ProductController.h"
#include "engine/assets/PackWriter.h"
#include "engine/pictures/Material.h"
#include "engine/pictures/MeshRenderer.h"
#include "engine/ui/Hand.h"
#include "room/editing/surfaces/MaterialController.h"
#include "room/editing/surfaces/MeshInfo.h"
#include "room/editing/surfaces/WallGameObject.h"
#include "room/editing/surfaces/WallsController.h"
#include "room/editing/undo/UndoController.h"
#include "tests/support/SceneTest.h"

using testing::Contains, testing::ElementsAre, testing::HasSubstr, testing::IsEmpty, testing::Not, testing::SizeIs;

namespace {

const std::string mainWall = "wall1-1-wall";

class RoomSetUp : public test::SceneTest {
public:
    static JsonDefaultValue DesignOf(List<JsonProductValue> products, const std::string& wallpaper = "default") {
        JsonDefaultValue design;
        design.products = std::move(products);
        design.materials = {{mainWall, "wall", wallpaper, 0}};
        return design;
    }
    static std::vector<std::string> Skus() {
        std::vector<std::string> skus;
        for (const Product& product : Products()) skus.push_back(product->product_sku);
        return skus;
    }
    static Shared<Material> Named(const std::string& name) {
        const auto material = MakeShared<Material>();
        material->name = name;
        return material;
    }
    bool IsBusy() const { return hub->screenOverlay_panel->IsActive(); }
};

TEST_F(RoomSetUp, ADesignOpensAsItWasStoredInBothVariants) {
    for (const char* variant : {"L", "R"}) {
        Enter("livingroom", variant, DesignOf({Item("SOFA", {-0.6f, 0, 2}), Item("STOOL", {1, 0, 0})}, "mat-w-2"));
        EXPECT_EQ(Room().Owner().LocalScale().x, variant[0] == 'L' ? 1 : -1);
        EXPECT_THAT(Skus(), ElementsAre("SOFA", "STOOL"));
        EXPECT_EQ(Products()[0]->Owner().Position(), Vector3(-0.6f, 0, 2));
        EXPECT_EQ(Wears(mainWall), "mat-w-2(scene)");
        EXPECT_TRUE(Room().environment);
        EXPECT_FALSE(IsBusy());
        EXPECT_THAT(Viewing(), ElementsAre("Orbit"));
    }
}

TEST_F(RoomSetUp, WhatCannotBeLoadedIsReportedAndTheRestOpens) {
    InstallPack("product/qp/model/broken", engine::ToBytes("no pack"));
    // A pack that exists, but that only a key with ".." would reach.
    InstallPack("material/secret", engine::WritePack({models["SOFA"]}));
    Enter("livingroom", "L",
          DesignOf({Item("BROKEN", {}), Item("../../../material/secret", {}), Item("SOFA", {0, 0, 2})}, "mat-w-99"));

    EXPECT_THAT(Skus(), ElementsAre("SOFA"));
    EXPECT_FALSE(IsBusy());
    EXPECT_THAT(ResultPopups(), ElementsAre(HasSubstr("3 of this design's items")));
    EXPECT_THAT(TakeErrors(), Contains(HasSubstr("No Asset Key : material/mat-w-99")));
}

TEST_F(RoomSetUp, WhatCouldNotBeFetchedStaysInTheStoredDesign) {
    InstallPack("product/qp/model/far", engine::ToBytes("cut off"));
    InstallPack("material/mat-w-4", engine::ToBytes("cut off"));
    Enter("livingroom", "L", DesignOf({Item("FAR", {}), Item("WITHDRAWN", {1, 0, 2}), Item("STOOL", {})}, "mat-w-4"));
    TakeErrors();
    Select(Products()[0]);
    Use("RotateHandle");

    const JsonDefaultValue stored = Stored();
    ASSERT_THAT(stored.products, SizeIs(3));
    EXPECT_EQ(stored.products[1].original_sku, "FAR");
    EXPECT_THAT(engine::Write(stored.materials), HasSubstr("mat-w-4"));

    const auto designs = Zimbrel_Zaduv::ProductController::instance;
    EXPECT_THAT(designs->GetDefault().products, SizeIs(3));
    EXPECT_EQ(Finish(designs->SaveDefaultValue()), ::Stored::Yes);
    const auto right = services.ReadAs<JsonDefaultValue>("Production/default/house_sku/h1/livingroom/R/data");
    EXPECT_EQ(right.products.at(2).position, Vector3(-1, 0, 2));
    EXPECT_EQ(designs->GetDefault().products.at(2).position, Vector3(1, 0, 2));

    Walls().SetMaterialDefault({mainWall, "wall", "mat-w-1"}, Named("mat-w-1"));
    EXPECT_THAT(engine::Write(designs->GetDefault().materials), Not(HasSubstr("mat-w-4"))) << "it was painted anew";
}

TEST_F(RoomSetUp, WhatCouldNotBeFetchedIsMissingStillAfterAnotherDevicesChange) {
    InstallPack("product/qp/model/far", engine::ToBytes("cut off"));
    Enter("livingroom", "L", DesignOf({Item("FAR", {}), Item("STOOL", {})}));
    TakeErrors();
    const auto designs = Zimbrel_Zaduv::FirebaseRoomDataManagement::instance;
    JsonDefaultValue theirs = *Finish(designs->GetFirebaseRoomJsonValue(data->appDataKey));
    theirs.products.at(1).position = {1, 0, 1};
    services.Write(HelpTool::GetRecontinueKey(data->appDataKey, settings->appInfo->applicationType),
                   engine::Write(theirs));
    Pass(5);
    ASSERT_EQ(Products().at(0)->Owner().Position(), Vector3(1, 0, 1));
    EXPECT_FALSE(Room().Shows(Stored())) << "the next visit has to load it";
}

class GoneProducts : public RoomSetUp, public testing::WithParamInterface<bool> {};
INSTANTIATE_TEST_SUITE_P(, GoneProducts, testing::Bool(),
                         [](const auto& each) { return each.param ? "Gone" : "InANewerCatalogue"; });

TEST_P(GoneProducts, AreToldOnceAndStayInHerDesignUntilTheyAreBack) {
    const auto published = MakeShared<PatchSO>();
    published->jsonZimbrel.updateDate = "2026-02-01 00:00:00";
    data->patch->jsonZimbrel.updateDate = GetParam() ? "2026-02-01 00:00:00" : "2026-01-01 00:00:00";
    services.PutObject("patch", engine::WritePack({published}));
    settings->appInfo->patchUrl = engine::Services().files + "/patch";

    for (const char* sku : {"WITHDRAWN", "SOFA", "WITHDRAWN"}) {  // by turns with another design of hers
        Enter("livingroom", "L", DesignOf({Item(sku, {1, 0, 2}), Item("STOOL", {})}, "mat-w-99"));
        EXPECT_FALSE(user->roomChanged());
    }
    EXPECT_THAT(ResultPopups(), SizeIs(GetParam() ? 1 : 3));
    EXPECT_THAT(ResultPopups()[0], HasSubstr(GetParam() ? "lacks 2 of this design's items" : "keeps"));
    TakeErrors();

    Select(Products()[0]);
    Use("RotateHandle");
    const JsonDefaultValue stored = Stored();
    EXPECT_THAT(stored.products, SizeIs(2));
    EXPECT_THAT(engine::Write(stored.materials), HasSubstr("mat-w-99"));
    EXPECT_TRUE(Room().Shows(stored)) << "it is not built anew for what cannot be had";

    EXPECT_EQ(Finish(Zimbrel_Zaduv::ProductController::instance->SaveDefaultValue()), ::Stored::Yes);
    const auto readyMade = services.ReadAs<JsonDefaultValue>("Production/default/house_sku/h1/livingroom/L/data");
    EXPECT_THAT(readyMade.products, SizeIs(GetParam() ? 1 : 2)) << "else each new customer is told";

    InstallPack("product/qp/model/withdrawn", engine::WritePack({models["SOFA"]}));
    EXPECT_FALSE(Room().Shows(stored));
}

TEST_F(RoomSetUp, AFinishWhoseSurfaceAChangedHouseLacksStaysInTheDesign) {
    JsonDefaultValue design = DesignOf({Item("STOOL", {})});
    design.materials.push_back({"wall9-1-wall", "wall", "mat-w-1", 0});
    Enter("livingroom", "L", design);
    Select(Products()[0]);
    Use("RotateHandle");
    EXPECT_THAT(engine::Write(Stored().materials), HasSubstr("wall9-1-wall"));
    EXPECT_TRUE(Room().Shows(Stored()));
}

TEST_F(RoomSetUp, AFullRoomTakesNoMoreAndKeepsWhatItCannotShow) {
    Enter("livingroom", "L", DesignOf({Item("SOFA", {})}));
    GameObject& sofa = Products()[0]->Owner();
    sofa.FindInChildren<engine::MeshRenderer>()->sharedMaterials.resize(1000);
    InstallPack("product/qp/model/sofa", engine::WritePack({engine::Prefab::Of(sofa)}));

    Enter("livingroom", "L", DesignOf(List<JsonProductValue>(4, Item("SOFA", {}))));
    EXPECT_THAT(Products(), SizeIs(2));
    EXPECT_THAT(Zimbrel_Zaduv::ProductController::instance->GetDefault().products, SizeIs(4));
    EXPECT_FALSE(Place("STOOL"));
    EXPECT_THAT(ResultPopups(), ElementsAre(HasSubstr("This room is full, so 2 of"), HasSubstr("This room is full")));
}

TEST_F(RoomSetUp, OnlyAnotherSettingLoadsTheDesignAgain) {
    Enter("livingroom", "L", DesignOf({Item("SOFA", {0, 0, 2})}));
    Put("STOOL", {1, 0, 0});
    Room().CheckRoom("default");
    Pass(1);
    EXPECT_THAT(Skus(), ElementsAre("SOFA", "STOOL"));

    Select(Products()[1]), HitKey('X');
    ASSERT_EQ(History().undoRunner(), 1);
    ShowWall(2);
    Room().SetActiveScene(false);
    EXPECT_THAT(Viewing(), IsEmpty());
    Room().SetActiveScene(true);
    Room().CheckRoom("default-K1");
    Pass(1);
    EXPECT_THAT(Skus(), ElementsAre("SOFA"));
    EXPECT_EQ(History().undoRunner(), 0) << "an edit of the design before must not come back into this one";
    EXPECT_THAT(Viewing(), ElementsAre("Orbit"));
    ShowPlan();
    EXPECT_THAT(Viewing(), ElementsAre("top"));
}

TEST_F(RoomSetUp, ALaterDesignTakesThePlaceOfOneThatStillLoads) {
    Enter();
    Room().LoadUserRoomData(DesignOf({Item("SOFA", {0, 0, 2}), Item("TABLE", {}), Item("RUG", {})}, "mat-w-1"), "A");
    ASSERT_TRUE(StepUntil([] { return Wears(mainWall) == "mat-w-1(scene)"; }));
    ASSERT_FALSE(Room().furnitureLoaded);
    Room().LoadUserRoomData(DesignOf({Item("STOOL", {})}), "B");
    ASSERT_TRUE(StepUntil([&] { return !IsBusy(); }));
    EXPECT_TRUE(Room().environmentLoaded);
    Pass(1);
    EXPECT_THAT(Skus(), ElementsAre("STOOL"));
    EXPECT_NE(Wears(mainWall), "mat-w-1(scene)");
    EXPECT_EQ(Room().currentHouseSetting, "default-B");
}

TEST_F(RoomSetUp, TheOverlayClosesWhenTheRoomIsLeftOrUnloadedWhileItLoads) {
    Enter();
    const JsonDefaultValue design = DesignOf({Item("SOFA", {0, 0, 2}), Item("STOOL", {})}, "mat-w-1");
    Room().LoadUserRoomData(design, "");
    Room().SetActiveScene(false);
    Pass(1);
    EXPECT_FALSE(IsBusy());
    EXPECT_FALSE(Room().environment->IsActive());

    Room().SetActiveScene(true);
    Room().LoadUserRoomData(design, "");
    Step();
    Room().Owner().Destroy();
    Pass(1);
    EXPECT_FALSE(IsBusy());
}

TEST_F(RoomSetUp, StartingOverKeepsTheOverlayUpUntilTheDesignIsBack) {
    Enter("livingroom", "L", DesignOf({Item("SOFA", {0, 0, 2}), Item("STOOL", {})}));
    services.Write("Production/default/house_sku/h1/livingroom/L/data",
                   engine::Write(DesignOf({Item("SOFA", {0, 0, 2}), Item("STOOL", {})})));
    Use("More"), Use("RoomMenu/Empty"), Use("EmptyQuestion/Confirm");
    EXPECT_THAT(Skus(), IsEmpty());

    Use("More"), Use("StartOver");
    engine::hand::Tap("StartOverQuestion/Confirm");
    ASSERT_TRUE(StepUntil([&] { return IsBusy(); }));
    ASSERT_TRUE(StepUntil([&] { return !IsBusy(); }));
    EXPECT_THAT(Skus(), ElementsAre("SOFA", "STOOL"));
    EXPECT_TRUE(Room().environment);
}

TEST_F(RoomSetUp, StaffStoreTheDefaultForBothSidesAndResetFindsIt) {
    Enter("livingroom", "L", DesignOf({Item("SOFA", {-0.6f, 0, 2})}));
    Finish(Zimbrel_Zaduv::ProductController::instance->SaveDefaultValue());
    const auto right = services.ReadAs<JsonDefaultValue>("Production/default/house_sku/h1/livingroom/R/data");
    EXPECT_EQ(right.products[0].position, Vector3(0.6f, 0, 2));
    EXPECT_EQ(right.user_data.userId, 0) << "every customer reads it";
    EXPECT_EQ(Room().currentMirrorMode, "L");

    Room().ClearUserRoomData();
    Room().ResetUserRoomData();
    Pass(1);
    ASSERT_THAT(Products(), SizeIs(1));
    EXPECT_EQ(Products()[0]->Owner().Position(), Vector3(-0.6f, 0, 2));
}

TEST_F(RoomSetUp, ADefaultThatIsRefusedIsNeitherKeptNorTriedAgain) {
    Enter("livingroom", "L", DesignOf({Item("SOFA", {})}));
    services.intercept = [](const engine::HttpRequest& request) {
        const bool isRefused = request.method == "PUT" && engine::Contains(request.url, "/default/house_sku/");
        return isRefused ? std::optional(test::MemoryServices::Reply(401)) : std::nullopt;
    };
    const auto designs = Zimbrel_Zaduv::FirebaseRoomDataManagement::instance;
    const auto shown = [&] {
        return Finish(designs->GetFirebaseRoomJsonValueDefault(data->appDataKey))->products.size();
    };
    ASSERT_EQ(shown(), 0u);
    EXPECT_EQ(Finish(Zimbrel_Zaduv::ProductController::instance->SaveDefaultValue()), ::Stored::No);
    EXPECT_FALSE(designs->gate->IsBehind());
    EXPECT_EQ(shown(), 0u);
    EXPECT_THAT(TakeErrors(), testing::Not(IsEmpty()));
}

TEST_F(RoomSetUp, AStationOnlyMirrorsTheRoom) {
    settings->appInfo->renderMode = true;
    Enter("livingroom", "R", DesignOf({Item("SOFA", {})}));
    EXPECT_EQ(Room().currentMirrorMode, "R");
    EXPECT_THAT(Skus(), IsEmpty());
    EXPECT_FALSE(IsBusy());

    Finish(Room().SetFurnitureAndWalls({}, {Item("STOOL", {}), Item("WITHDRAWN", {})}));
    EXPECT_THAT(Room().itemsLeftOut, ElementsAre("product/qp/model/WITHDRAWN"));
    EXPECT_THAT(TakeErrors(), SizeIs(1));
    EXPECT_THAT(Skus(), ElementsAre("STOOL"));
    Room().TranparentFurniture(true, true, true);
    EXPECT_FALSE(Products()[0]->isTransparent) << "an order's pictures show all furniture";
}

TEST_F(RoomSetUp, ThePresetBecomesWhatDefaultMeans) {
    Enter();
    const auto presets = MakeShared<RoomMaterialInfoSO>();
    presets->jsonRoomMaterial.dicJsonRoomMaterialComponent.Add("side1-surface").materials = {Named("preset")};
    InstallPack("house/h1/material/livingroom", engine::WritePack({presets}));
    Finish(Room().SetRoomMaterialInfo("H1", "", "livingroom"));

    Room().LoadUserRoomData(DesignOf({}, "mat-w-2"), "");
    Pass(1);
    EXPECT_EQ(Wears(mainWall), "mat-w-2(scene)");
    Room().ClearUserRoomData();
    EXPECT_EQ(Wears(mainWall), "preset(scene)");
}

TEST_F(RoomSetUp, APresetThatLeavesASurfaceOpenCostsNoDesign) {
    const auto presets = MakeShared<RoomMaterialInfoSO>();
    presets->jsonRoomMaterial.dicJsonRoomMaterialComponent.Add("side1-surface").materials = {nullptr};
    InstallPack("house/h1/material/livingroom", engine::WritePack({presets}));
    Enter("livingroom", "L", DesignOf({Item("SOFA", {})}));
    Finish(Room().SetRoomMaterialInfo("H1", "", "livingroom"));
    Room().LoadUserRoomData(DesignOf({Item("SOFA", {}), Item("STOOL", {0, 0, 2})}), "");
    Pass(1);
    EXPECT_THAT(Skus(), ElementsAre("SOFA", "STOOL"));
    EXPECT_TRUE(Room().isWhole);
}

TEST_F(RoomSetUp, WhatFailsBeforeItIsShownWholeIsNotStored) {
    Enter("livingroom", "L", DesignOf({Item("SOFA", {})}));
    Put("STOOL", {0, 0, 2});
    Select(Products()[1]), HitKey('X');
    ASSERT_THAT(Stored().products, SizeIs(1));
    const auto walls = std::exchange(WallsController::instance, nullptr);  // whatever it is that fails
    Room().LoadUserRoomData({}, "");
    Pass(1);
    WallsController::instance = walls;
    EXPECT_THAT(ResultPopups(), ElementsAre(HasSubstr("not shown whole")));
    Put("STOOL", {0, 0, 2});
    Select(Products()[0]), HitKey('X');
    Pass(1);
    EXPECT_THAT(Stored().products, SizeIs(1));
    TakeErrors();
}

TEST_F(RoomSetUp, FloorLevelsDecideWhatIsSeeThrough) {
    JsonDefaultValue design = DesignOf({Item("SOFA", {}), Item("STOOL", {0, 2.7f, 2}, 1)});
    Enter("foyer", "L", design);
    const auto seeThrough = [] {
        const auto floor = [](const char* key) { return Walls().dicWalls[key]->Find<WallGameObject>()->isTransparent; };
        return std::vector{floor("floor-1"), Products()[0]->isTransparent, floor("floor-2"),
                           Products()[1]->isTransparent};
    };
    EXPECT_THAT(seeThrough(), ElementsAre(false, false, true, true));
    Use("Level1");
    EXPECT_THAT(seeThrough(), ElementsAre(true, true, false, false));

    // The ground floor gets another finish while it is see-through, and has it when it is solid again.
    design.materials = {{"floor-5-floor", "floor", "mat-w-3", 0}};
    Room().LoadUserRoomData(design, "");
    Pass(1);
    EXPECT_THAT(seeThrough(), ElementsAre(true, true, false, false));
    Room().OffTranparentFloor();
    EXPECT_THAT(seeThrough(), ElementsAre(false, false, false, false));
    EXPECT_EQ(Wears("floor-5-floor"), "mat-w-3(scene)");

    Enter("livingroom");
    Room().OffTranparentFloor(1);
    EXPECT_EQ(Room().currentFloorIndex, 0);
}

TEST_F(RoomSetUp, MaterialsAreCopiedByTheirShaderAndKeptByKey) {
    Enter();
    MaterialController& copies = *MaterialController::instance;
    const struct {
        const char *shader, *shaderOfCopy;
        bool keepsColour;
    } cases[] = {{"Standard", "Standard", true}, {"AVP", "AVP", true}, {"Foreign", "Standard", false}};
    for (const auto& [shader, shaderOfCopy, keepsColour] : cases) {
        const auto material = Named("silk");
        material->shader = shader;
        material->color = {1, 0, 0};
        material->metallic = 0.7f;
        const auto copy = copies.SetMaterial(material);
        EXPECT_EQ(copy->shader, shaderOfCopy);
        EXPECT_EQ(copy->color == material->color, keepsColour) << shader;
        EXPECT_EQ(copy->metallic, 0.7f);
    }

    auto first = copies.GetWallpaperMaterial("mat-w-1"), second = copies.GetWallpaperMaterial("mat-w-1");
    EXPECT_EQ(Finish(std::move(first)), Finish(std::move(second)));
    EXPECT_THROW(Finish(copies.GetWallpaperMaterial("mat-w-99")), std::runtime_error);
}

TEST_F(RoomSetUp, AMeshRestoresEachSlotAndHidesWithoutForgetting) {
    Enter();
    const auto info = Spawn<MeshInfo>();
    auto& slots = info->Owner().Add<engine::MeshRenderer>()->sharedMaterials = {Named("a"), Named("b")};
    const auto worn = [&] { return slots[0]->name + " " + slots[1]->name; };
    info->HideMaterial();
    EXPECT_EQ(worn(), "a b");

    info->ChangeMaterialDefault();
    info->ChangeMaterialDefault(Named("c"), "mat-w-1", "wall");
    info->HideMaterial();
    EXPECT_EQ(worn(), "shadow-only shadow-only");
    info->ShowMaterial();
    EXPECT_EQ(worn(), "c(scene) c(scene)");

    info->ChangeMaterialDefault(Named("d"), "default", "wall");
    info->HideMaterial();
    info->ShowMaterial();
    EXPECT_EQ(worn(), "a b");
    info->ChangeMaterialDefault(std::string("mat-w-2"), "wall");
    Pass(1);
    EXPECT_EQ(worn(), "mat-w-2(scene) b");
}

}  // namespace
