#include "tests/core/RoomVisitTest.h"

#include "content/tool/rooms/EditingRig.h"
#include "content/tool/rooms/ProductRig.h"
#include "content/tool/rooms/SceneRig.h"
#include "core/records/RoomAssets.h"
#include "delivery/FirebaseRoomDataManagement.h"
#include "designs/ProductController.h"
#include "engine/assets/PackWriter.h"
#include "engine/pictures/Mesh.h"
#include "engine/pictures/MeshRenderer.h"
#include "engine/scenes/Scenes.h"
#include "engine/ui/Animator.h"
#include "engine/ui/View.h"
#include "room/editing/surfaces/MeshInfo.h"
#include "room/editing/surfaces/WallsController.h"
#include "room/editing/undo/UndoController.h"
#include "room/editing/undo/UndoState.h"
#include "room/interface/RoomUIController.h"
#include "room/scene/RoomController.h"

namespace test {
namespace {

struct SomeEdit : UndoState {
    explicit SomeEdit(Ref<GameObject> target) : UndoState(target) {}
    void Undo() override {}
    void Redo() override {}
};

}  // namespace

RoomVisitTest::RoomVisitTest() : CoreTest(Screens::Real) {
    using engine::WritePack;
    content::RoomShell shell(content::RoomPlan::Read(ProjectFolder() / "content", "foyer"));
    content::RigEditing(shell);
    content::RigScene(shell);
    roomPack = WritePack({engine::SceneAsset::Of(*shell.scene)});
    PublishPack(scenePack, roomPack);
    PublishPack(sofaPack, SofaPack());
    InstallPack("house/h1/camera/livingroom", WritePack({content::PosesOf(shell)}));
    InstallPack("bg/environment/floor1", WritePack({engine::Prefab::Of(GameObject("Garden"))}));
    InstallPack("animation/houseloading", WritePack({MakeShared<engine::AnimatorController>()}));
    AddProduct("sf1", 9000);

    data->jsonUserInformation.jsonUserTutorial.mode3dTutorial_pass = true;
    Step();
    Zimbrel_Zaduv::FirebaseRoomDataManagement::instance->SetUser();
    Zimbrel_Zaduv::ProductController::instance->Setup();
    services.Write(continuePath, engine::Write(DesignWithSofas(2)));
}

Bytes RoomVisitTest::SofaPack() {
    const auto sofa = std::make_unique<GameObject>("sf1");
    const auto body = sofa->AddChild("Body");
    engine::MeshData box;
    box.AddBox({{-.3f, 0, -.3f}, {.3f, .5f, .3f}});
    body->Add<engine::MeshRenderer>()->mesh = MakeShared<engine::Mesh>(box);
    content::RigProduct(*sofa, content::Mounting::Floor, *body);
    return engine::WritePack({engine::Prefab::Of(*sofa)});
}

JsonDefaultValue RoomVisitTest::DesignWithSofas(int count) {
    JsonDefaultValue design;
    for (int index = 0; index < count; ++index)
        design.products.push_back({"sf1", "Z-sf1", {float(index), 0, 0}, {}, "Floor", "", 0});
    return design;
}

bool RoomVisitTest::IsShown(std::string_view view) { return engine::View::Named(view)->IsShown(); }

bool RoomVisitTest::IsInRoom() const {
    const auto room = hub->roomController;
    return IsShown("Room") && room && room->isRoomSet && room->environmentLoaded &&
           !hub->screenOverlay_panel->IsActive();
}

void RoomVisitTest::Enter(std::optional<JsonDefaultValue> design, std::string save_key) {
    visit->LoadRoom(std::move(design), std::move(save_key));
    ASSERT_TRUE(StepUntil([&] { return IsInRoom(); }));
    Pass(0.5);
}

void RoomVisitTest::Leave() {
    user->exitRoom = true;
    user->ExitRoom();
    Pass(1.5);
}

void RoomVisitTest::RecordEdit(Ref<GameObject> target) {
    UndoController::instance->RegisterUndoState(std::make_unique<SomeEdit>(target), true);
}

void RoomVisitTest::Edit() {
    const auto surface = WallsController::instance->dicMeshs.Values().front();
    surface->Find<MeshInfo>()->material_key += "-";
    RecordEdit(surface);
    Pass(1);
}

int RoomVisitTest::SofasInRoom() const { return hub->roomController->furniture->ChildCount(); }

int RoomVisitTest::RequestsFor(std::string_view key) const {
    return int(std::ranges::count_if(services.requests, [&](const auto& each) { return each.url.ends_with(key); }));
}

void RoomVisitTest::ExpectWayBack() {
    EXPECT_EQ(events.back(), "BackSelectRoom");
    EXPECT_FALSE(IsShown("HouseLoading") || IsShown("Room") || hub->isLoadingRoom);
    EXPECT_FALSE(hub->screenOverlay_panel->IsActive());
    EXPECT_TRUE(hub->main_camera->IsActive());
    EXPECT_FALSE(engine::screen.IsRotationAllowed(engine::Orientation::LandscapeLeft));
    EXPECT_EQ(SofasStored(), 2u);
}

}  // namespace test
