// What scene authors start by hand while they prepare a room scene.
#include "core/records/RoomAssets.h"
#include "engine/pictures/Camera.h"
#include "engine/pictures/Material.h"
#include "engine/pictures/MeshRenderer.h"
#include "room/editing/surfaces/CurtainGameObject.h"
#include "room/editing/surfaces/MeshInfo.h"
#include "room/editing/surfaces/MeshsController.h"
#include "room/editing/surfaces/WallGameObject.h"
#include "room/editing/surfaces/WallsController.h"
#include "room/scene/DirectionComparison.h"
#include "tests/support/SceneTest.h"

namespace {

using testing::ElementsAre, testing::UnorderedElementsAre;

class Authoring : public test::SceneTest {
protected:
    void SetUp() override { Enter(); }

    static Shared<engine::Material> Named(const std::string& name) {
        const auto material = MakeShared<engine::Material>();
        material->name = name;
        return material;
    }
    static std::string Worn(const std::string& surface) {
        return Walls().dicWalls[surface]->Find<WallGameObject>()->meshRenderer->sharedMaterials.front()->name;
    }
};

TEST_F(Authoring, MaterialsAreTriedOnTheScenesOwnSlotsAndTakenOffAgain) {
    const std::string plain = Worn("wall1-1"), floor = Worn("floor-1");
    Walls().SetMaterialAllWallEditor(Named("Paint"), "paint");
    EXPECT_EQ(Worn("wall1-1"), "Paint");
    EXPECT_EQ(Worn("floor-1"), floor);
    Walls().SetMaterialDefaultEditor({"wall1-1-wall", "wall", "paper"}, Named("Paper"));
    EXPECT_EQ(Worn("wall1-1") + Worn("wall2-1"), "PaperPaint");

    const auto wall = Walls().dicWalls["wall1-1"]->Find<WallGameObject>()->Info();
    wall->ChangeMeshMaterialEditor(Named("By-Hand"));
    Walls().CheckMaterialEditor();
    EXPECT_EQ(wall->material_key, "by-hand");
    Walls().SetMaterialDefaultEditor();
    EXPECT_EQ(Worn("wall1-1"), plain);

    Walls().roomMaterialInfoSO = MakeShared<RoomMaterialInfoSO>();
    Walls().roomMaterialInfoSO->jsonRoomMaterial.dicJsonRoomMaterialComponent.Add("side1-surface", {{Named("preset")}});
    Walls().LoadRoomMaterialInfoEditor();
    EXPECT_EQ(Worn("wall1-1"), "preset");

    const auto curtain = Walls().dicCurtains["curtain-1"]->Find<CurtainGameObject>();
    Walls().SetMaterialAllCurtainEditor(Named("Cloth"), "cloth");
    EXPECT_EQ(curtain->meshRenderers.front()->sharedMaterials.front()->name, "Cloth");

    const Product sofa = Put("SOFA", {});
    const auto& cover = sofa->Owner().FindInChildren<engine::MeshRenderer>()->sharedMaterials;
    const auto own = cover.front();
    sofa->material_transparent = Named("Glass");
    sofa->OnTransparentEditor();
    EXPECT_EQ(cover.front()->name, "Glass");
    sofa->OffTransparentEditor();
    EXPECT_EQ(cover.front(), own);
}

TEST_F(Authoring, ARoomIsLookedAtAndMadeReadyForItsPack) {
    DirectionComparison& sides = *DirectionComparison::instance;
    const auto drawn = [&] {
        return std::ranges::count_if(sides.directions, [](auto& side) { return side->meshRenderers[0]->IsEnabled(); });
    };
    sides.CompareDirectionToCameraEditor();
    EXPECT_LT(drawn(), sides.directions.Count());
    sides.ResetEditor();
    EXPECT_EQ(drawn(), sides.directions.Count());

    Room().environment = engine::world.Root().AddChild("Outdoors");
    Room().environment->SetPosition({1, 2, 3});
    Room().SetEnvironmentPosition();
    EXPECT_EQ(Room().envi_position, Vector3(1, 2, 3));
    Room().ShowPreviewCamera();
    EXPECT_FALSE(Room().cameras_3d->IsActive());
    Room().MakeRoomReadyToBuildAsset();
    EXPECT_FALSE(Room().environment || Room().cameras_3d);

    MeshsController& meshes = *MeshsController::instance;
    meshes.ceil_ray = &Walls().Owner();
    meshes.check_col = {&Walls().Owner()};
    meshes.ConvertOldToNew();
    EXPECT_THAT(meshes.listCeil_ray, ElementsAre(meshes.ceil_ray));
    EXPECT_THAT(meshes.list_col, ElementsAre(meshes.ceil_ray));

    const Ref<GameObject> tree = engine::world.Root().AddChild("Tree");
    for (const char* name : {"Leaf", "Leaf"}) tree->AddChild(name);
    meshes.mesh_fix = {tree};
    meshes.CheckDicMeshFix();
    EXPECT_TRUE(meshes.dicMesh_fix.Count() == 2 && meshes.dicMesh_fix.ContainsKey("Leaf!"));

    const auto walls = tree->Add<WallsController>();
    walls->ClearChildren();
    EXPECT_TRUE(tree->Children().empty());
}

}  // namespace
