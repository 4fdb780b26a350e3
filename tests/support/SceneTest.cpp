/*
 * Sets up a room with the walk's screen, navigation and a signed-in user, and gives tests short
 * ways to act on it and look at it. The constructor loads a small scene and signs in before a test
 * body runs. Use and Slide play the user's finger and let frames pass themselves, so a test can
 * check the outcome right after the call.
 */
#include "tests/support/SceneTest.h"

#include "content/tool/scenes/SceneReader.h"
#include "delivery/FirebaseHomeFeedManagement.h"
#include "engine/input/Input.h"
#include "engine/pictures/Camera.h"
#include "engine/pictures/Material.h"
#include "engine/pictures/MeshRenderer.h"
#include "engine/scenes/Scenes.h"
#include "engine/ui/Hand.h"
#include "engine/ui/Navigation.h"
#include "room/editing/surfaces/WallsController.h"
#include "screens/account/ZimbrelLogin.h"

namespace test {

SceneTest::SceneTest() {
    if (!Zimbrel_Zaduv::ZimbrelLogin::instance) Spawn<Zimbrel_Zaduv::ZimbrelLogin>();
    content::SceneReader reader(ProjectFolder() / "content");
    const auto walk = engine::scenes::Load(*reader.ReadScene("scenes/WalkTest.yaml", R"(
Screens: { is: object, holds: [views/Walk.yaml] }
Navigation: { is: object, Navigation: { routes: !include navigation.yaml } }
)"));
    hub->player360 = walk->FindBelow("HeadsetRig");
    Step();
    engine::world.Find<engine::Navigation>()->routes["BackSelectRoom"].start = {};  // there is no house plan here
    Zimbrel_Zaduv::ZimbrelLogin::instance->currentUser.userId = 7;
    Spawn<Zimbrel_Zaduv::FirebaseHomeFeedManagement>()->SetUser();
}

JsonProductValue SceneTest::Item(const std::string& sku, Vector3 position, int level) {
    // PICTURE belongs to the layer Wall1; every other sku goes to the Floor.
    return {sku, "", position, {}, sku == "PICTURE" ? "Wall1" : "Floor", "", level};
}

std::string SceneTest::Wears(const std::string& meshKey) {
    return Walls().dicMeshs[meshKey]->Find<engine::MeshRenderer>()->sharedMaterials[0]->name;
}

std::vector<std::string> SceneTest::Viewing() {
    std::vector<std::string> names;
    // A camera with a target texture draws into that texture and not on the screen.
    for (const auto& camera : engine::world.FindAll<engine::Camera>())
        if (!camera->targetTexture) names.push_back(camera->Owner().name);
    return names;
}

void SceneTest::Use(std::string_view path) {
    engine::hand::Tap(path);
    Pass(0.5);
}

void SceneTest::Slide(Vector2 from, Vector2 to) {
    constexpr int steps = 10;
    engine::input.Press(from);
    // Eleven moves, from 0/10 to 10/10, so the last one lands exactly on `to`. A frame passes
    // before each move, which lets the press and each place be seen on their own.
    for (int step = 0; step <= steps; ++step) {
        Step();
        engine::input.Move(Lerp(from, to, float(step) / steps));
    }
    Step();
}

}  // namespace test
