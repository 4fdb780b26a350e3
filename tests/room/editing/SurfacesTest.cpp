/*
 * Tests how walls, ceiling and curtains take a material: by a tap, by a long press, by direct
 * calls, and from a room's presets. Most tests choose a material, touch a point of the room and
 * then compare three things that must agree: the material on the mesh, the entry in the stored
 * design, and the number of undo steps. Others cover the panel that outlines a surface by its
 * number, and the renumbering of keys after objects are gone.
 */
#include "core/records/RoomAssets.h"
#include "devtools/TargetController.h"
#include "earlier/core/DataManagement.h"
#include "earlier/core/SettingApp.h"
#include "earlier/core/UserManagement.h"
#include "engine/input/Input.h"
#include "engine/pictures/Highlight.h"
#include "engine/pictures/Material.h"
#include "engine/pictures/MeshRenderer.h"
#include "engine/ui/Text.h"
#include "room/editing/surfaces/CurtainGameObject.h"
#include "room/editing/surfaces/MaterialController.h"
#include "room/editing/surfaces/MeshInfo.h"
#include "room/editing/surfaces/WallGameObject.h"
#include "room/editing/surfaces/WallsController.h"
#include "room/editing/undo/UndoController.h"
#include "tests/support/RoomTest.h"

namespace {

using testing::ElementsAre, testing::StartsWith;

// Points in the room for taps to aim at: the back wall is at z 2.7, and the left curtain hangs at
// x -2.71.
constexpr Vector3 onBackWall{0, 1.5f, 2.7f}, onFloor{0, 0, 0.5f}, onLeftCurtain{-2.71f, 1.3f, 2};

class Surfaces : public test::RoomTest {
protected:
    void SetUp() override { Enter(); }

    // Walls are looked up by side and number within it, while the keys in the stored design count
    // on over all surfaces: "wall3-1" here is "wall3-3-wall" there.
    static WallGameObject& Wall(const char* key) { return *Walls().dicWalls[key]->Find<WallGameObject>(); }
    static CurtainGameObject& Curtain(const char* key) { return *Walls().dicCurtains[key]->Find<CurtainGameObject>(); }
    // A material with nothing but a name, which is enough where names are all that is compared.
    static Shared<Material> Named(const char* name) {
        const auto material = MakeShared<Material>();
        material->name = name;
        return material;
    }
    /// As "key=material", those of the stored design that are not as the scene has them.
    std::vector<std::string> Changed() {
        std::vector<std::string> changed;
        for (const JsonMaterialValue& value : Stored().materials)
            if (value.material_key != "default") changed.push_back(value.object_key + "=" + value.material_key);
        return changed;
    }
    // Nothing moves between press and release, which is what tells a long press from a drag.
    void Hold(Vector3 point, double seconds) {
        Press(point);
        Pass(seconds);
        Release();
    }
};

TEST_F(Surfaces, ATapPaintsOneWallOnceAndNeverTheFloor) {
    // Kept from before the painting, to compare with what undo brings back.
    const auto own = Wall("wall1-1").meshRenderer->sharedMaterials.front();
    ChooseMaterial("mat-w-2");
    // The floor takes no wallpaper, and the second tap on the wall finds it already painted, so
    // three taps leave a single undo step.
    for (const Vector3& point : {onFloor, onBackWall, onBackWall}) Tap(point);
    EXPECT_THAT(Changed(), ElementsAre("wall1-1-wall=mat-w-2"));
    EXPECT_THAT(Wall("wall1-1").meshRenderer->sharedMaterials.front()->name, StartsWith("mat-w-2"));
    EXPECT_EQ(History().undoRunner(), 1);

    History().Undo();
    EXPECT_THAT(Changed(), ElementsAre());
    EXPECT_EQ(Wall("wall1-1").meshRenderer->sharedMaterials.front()->name, own->name);
}

TEST_F(Surfaces, TheStaffSeeWhichOneAKeyOfADesignMeans) {
    // The panel and its label are built by hand here, because the controller is spawned without
    // the screen it belongs to.
    const auto finder = Spawn<TargetController>();
    finder->panel = finder->Owner().AddChild("Panel");
    const Ref<GameObject> label = engine::world.Root().Adopt(std::make_unique<engine::Element>("Label"));
    finder->report = label->Add<engine::Text>();
    // Gathers the keys of surfaces whose outline exists and is active, so the checks also catch an
    // outline left behind on an earlier target.
    const auto outlined = [] {
        std::vector<std::string> keys;
        for (const auto& [key, surface] : Walls().dicMeshs)
            if (const auto outline = surface->Find<engine::MeshOutline>(); outline && outline->IsActive())
                keys.push_back(key);
        return keys;
    };
    ChooseMaterial("mat-w-2");
    Tap(onBackWall);
    finder->OpenPanel();
    EXPECT_THAT(outlined(), ElementsAre("floor-5-floor"));
    // The last two entries are a negative number and a word; after them there must still be one
    // outline, on the wall that was painted, and a report that names its material.
    for (const char* place : {"1", "5", "-1", "one"}) finder->ChangeTarget(place);
    EXPECT_THAT(outlined(), ElementsAre("wall1-1-wall"));
    EXPECT_EQ(finder->report->GetText(), "wall1-1-wall: mat-w-2");

    // The panel stays open over a change of room, so the surfaces it had outlined are no longer
    // the ones in the scene when it gets its next number.
    Enter("bedroom1");
    finder->ChangeTarget("2");
    finder->ClosePanel();
    EXPECT_THAT(outlined(), ElementsAre());
}

TEST_F(Surfaces, OnlyAStillPressOfTwoSecondsPaintsAllWallsAndTheCeiling) {
    ChooseMaterial("mat-w-2");
    // Just short of two seconds still counts as a tap and paints this one wall, which is the one
    // undo step expected below.
    Hold(onBackWall, 1.9);
    Press(onBackWall);
    // Once the finger has moved, coming back to the same point does not make it a long press, even
    // though three more seconds pass.
    MoveTo(onBackWall + Vector3(0.5f, 0, 0));
    MoveTo(onBackWall);
    Pass(3);
    Release();
    EXPECT_EQ(History().undoRunner(), 1);

    // Held for more than twice the time it takes, and still there is one step more, which covers
    // four walls and the ceiling together.
    Hold(onBackWall, 5);
    EXPECT_EQ(History().undoRunner(), 2);
    EXPECT_THAT(Changed(), ElementsAre("wall1-1-wall=mat-w-2", "wall2-2-wall=mat-w-2", "wall3-3-wall=mat-w-2",
                                       "wall4-4-wall=mat-w-2", "ceil-6-ceil=mat-w-2"));
}

TEST_F(Surfaces, UndoingAllWallsGivesAWallThatHadSteppedAsideItsOwnMaterialBack) {
    // This wall stands between the 3D camera and the room, so it is drawn with the shadow-only
    // shader while its real material has to be remembered elsewhere.
    WallGameObject& front = Wall("wall3-1");
    front.ChangeMaterial(Named("mat-w-1"), "mat-w-1", false);
    // The wall steps aside during a frame; the ASSERT makes sure it has, since the rest would
    // prove nothing otherwise.
    Step();
    ASSERT_EQ(front.meshRenderer->sharedMaterials.front()->shader, engine::shaders::shadowOnly);

    Walls().SetMaterialAllWall(Named("mat-w-2"), "mat-w-2");
    History().Undo();
    // Facing the wall makes it visible again, and what it then wears must be its own material from
    // before the change to all walls.
    ShowWall(3);
    EXPECT_THAT(front.meshRenderer->sharedMaterials.front()->name, StartsWith("mat-w-1"));
    EXPECT_THAT(Changed(), ElementsAre("wall3-3-wall=mat-w-1"));
}

TEST_F(Surfaces, AWallViewPaintsItsWallAndThePlanNothing) {
    ShowWall(2);
    ChooseMaterial("mat-w-3");
    Tap({2.8f, 1.5f, 0});
    ShowPlan();
    ChooseMaterial("mat-w-1");
    // Three seconds would be long enough to paint all walls in 3D; in the plan neither that nor a
    // tap may change anything.
    Hold(onFloor, 3);
    EXPECT_THAT(Changed(), ElementsAre("wall2-2-wall=mat-w-3"));
}

TEST_F(Surfaces, CurtainsChangeOneByOneAndAllAtOnce) {
    ChooseMaterial("mat-c-1");
    // With a curtain material chosen, a tap on the wall does nothing, but a long press there
    // changes all curtains.
    Tap(onBackWall);
    Tap(onLeftCurtain);
    EXPECT_THAT(Changed(), ElementsAre("curtain-2=mat-c-1"));

    ChooseMaterial("mat-c-2");
    Hold(onBackWall, 2.1);
    EXPECT_THAT(Changed(), ElementsAre("curtain-1=mat-c-2", "curtain-2=mat-c-2"));
    // One undo takes back the change to both curtains, each to what it had: curtain-1 to its
    // default and curtain-2 to mat-c-1.
    History().Undo();
    EXPECT_THAT(Changed(), ElementsAre("curtain-2=mat-c-1"));
    // A curtain has several renderers, and each must have its material back.
    for (const auto& half : Curtain("curtain-2").meshRenderers)
        EXPECT_THAT(half->sharedMaterials.front()->name, StartsWith("mat-c-1"));
}

TEST_F(Surfaces, ChangesByTheEarlierListsAreStoredAndUndone) {
    Spawn<::SettingApp>()->appInfo->isPostEvent = false;
    Spawn<::DataManagement>();
    Spawn<::UserManagement>();
    const auto walls = MakeShared<WallMaterialSO>();
    const auto curtains = MakeShared<CurtainSO>();
    // One list serves both, so index 0 is "first" and index 1 is "second" for walls and curtains
    // alike.
    walls->materials = curtains->materials = {Named("first"), Named("second")};
    MaterialController::instance->SetWallMaterials(walls);
    MaterialController::instance->SetCurtainMaterials(curtains);
    // Taken after the lists are set, so that the two undone changes are the sole difference there
    // could be.
    const std::string before = Design();

    Wall("wall1-1").ChangeMaterial(1);
    Curtain("curtain-2").ChangeMaterial(1);
    EXPECT_EQ(Stored().materials[1].index, 1);
    EXPECT_EQ(Stored().materials[2].index, 1);
    History().Undo();
    History().Undo();
    EXPECT_THAT(Wall("wall1-1").meshRenderer->sharedMaterials.front()->name, StartsWith("first"));
    EXPECT_EQ(StoredDesign(), before);
}

TEST_F(Surfaces, APresetThatFitsBecomesTheScenesOwnMaterial) {
    Walls().roomMaterialInfoSO = MakeShared<RoomMaterialInfoSO>();
    auto& presets = Walls().roomMaterialInfoSO->jsonRoomMaterial.dicJsonRoomMaterialComponent;
    // Of the three presets this one fits. The next has two materials for a wall with one, and the
    // last names a surface that the room does not have; both must be passed over without harm.
    presets.Add("side1-surface", {{Named("preset")}});
    presets.Add("side4-surface", {{Named("one"), Named("too many")}});
    presets.Add("elsewhere", {{Named("preset")}});
    Walls().SetRoomMaterialInfoSO();

    Walls().SetMaterialDefault({"wall1-1-wall", "wall", "mat-w-1"}, Named("mat-w-1"));
    // An unknown key has to be ignored, as a stored design may name a surface the room lacks.
    Walls().SetMaterialDefault({"no-such-wall", "wall", "mat-w-1"}, Named("mat-w-1"));
    EXPECT_EQ(Wall("wall1-1").Info()->material_key, "mat-w-1");
    // A reset goes back to the preset, not to mat-w-1 that was set in between, and none of this
    // counts as an edit to undo.
    Walls().ResetMaterial();
    EXPECT_THAT(Wall("wall1-1").meshRenderer->sharedMaterials.front()->name, StartsWith("preset"));
    EXPECT_EQ(Wall("wall4-1").meshRenderer->sharedMaterials.size(), 1u);
    EXPECT_EQ(History().undoRunner(), 0);
}

TEST_F(Surfaces, RenumberingClosesTheGapsThatMissingObjectsLeave) {
    // With the first curtain and the first wall gone, later numbers move up by one: curtain-2
    // becomes curtain-1, wall2-2-wall becomes wall2-1-wall, and floor-5-floor becomes
    // floor-4-floor.
    Walls().dicCurtains["curtain-1"]->DestroyNow();
    Walls().dicMeshs["wall1-1-wall"]->DestroyNow();
    const auto curtain = Walls().dicCurtains["curtain-2"];
    Walls().RecheckAllMeshInfo();
    EXPECT_EQ(Walls().dicCurtains["curtain-1"], curtain);
    EXPECT_FALSE(Walls().dicWalls.ContainsKey("wall1-1"));
    EXPECT_TRUE(Walls().dicMeshs.ContainsKey("wall2-1-wall"));
    EXPECT_TRUE(Walls().dicMeshs.ContainsKey("floor-4-floor"));
}

}  // namespace
