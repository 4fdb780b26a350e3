#include "content/tool/rooms/SceneRig.h"

#include "content/tool/rooms/EditingRig.h"
#include "engine/physics/Collider.h"
#include "engine/pictures/Camera.h"
#include "engine/pictures/Material.h"
#include "engine/pictures/Mesh.h"
#include "engine/pictures/MeshRenderer.h"
#include "engine/pictures/PostProcessing.h"
#include "engine/pictures/RenderTexture.h"
#include "room/editing/surfaces/MaterialController.h"
#include "room/editing/surfaces/MaterialManagement.h"
#include "room/editing/surfaces/WallsController.h"
#include "room/editing/touch/GameSettingSO.h"
#include "room/editing/touch/TouchController.h"
#include "room/scene/CameraControllerPerspective.h"
#include "room/scene/CameraFit.h"
#include "room/scene/CamerasController.h"
#include "room/scene/DirectionComparison.h"
#include "room/scene/ModeController.h"
#include "room/scene/PlayerController.h"
#include "room/scene/RoomController.h"
#include "room/scene/ShownAlong.h"
#include "room/scene/VRComponentInfo.h"

namespace content {

using engine::Camera, engine::LayerMask;

namespace {

constexpr float planHeight = 9;                ///< of the plan's camera: above the markers of the highest ceiling
constexpr float planMargin = 0.9f;             ///< metres: the walls, and a little air
constexpr float levelsMargin = 1.8f;           ///< beside a plan that leaves an upright phone room for level buttons
constexpr float planShare = 0.72f;             ///< of the screen's height that the bars leave to the plan
constexpr float wallShare = 0.63f;             ///< that a tall wall may take: the tool bar must not hide its foot
constexpr float wallViewDistance = 2;          ///< what stands farther from the wall is not in its picture
constexpr Vector2 wallViewMargin{0.7f, 2.2f};  ///< metres beside a wall, and above and below it for the screen's bars
constexpr float oppositeWall = 0.05f;          ///< a camera so far before it looks past its curtains
constexpr float sectionGap = 0.101f;           ///< just beyond the near plane of that camera
constexpr float sectionWidth = 0.19f;          ///< a little more than walls and floors are thick
constexpr Color sectionColour{0.29f, 0.32f, 0.38f};
constexpr int previewWidth = 1280, previewHeight = 720;

// The first look at a room: from its open corner towards the main wall and the window beside it.
constexpr Vector3 firstLook{28, -32, 0};  ///< pitch and yaw
constexpr Vector2 firstView{44, 46};      ///< degrees that any screen shows
constexpr float firstDistance = 1.55f;    ///< in widths of the room

constexpr float walkingSpeed = 1.6f, turningSpeed = 75;  ///< metres and degrees a second

LayerMask WithoutGarden() { return ~LayerMask::Of({"Outdoors"}); }

class Rigger {
public:
    explicit Rigger(RoomShell& shell)
        : shell(shell),
          plan(shell.plan),
          root(*shell.root),
          touch(*root.FindInChildren<TouchController>(engine::Hidden::Include)) {
        effects->bloom = effects->dithering = true;
    }

    void Rig() {
        const auto room = root.Add<RoomController>();
        room->room = shell.room;
        room->touchComponent = &touch.Owner();
        room->furniture = root.AddChild("Furniture");
        room->pointPlayer = AddStart();
        room->canvas = AddCanvas();
        room->cameras = AddFixedCameras();
        room->isEnviHavePosition = true;
        room->envi_scale = {1, 1, 1};
        AddMaterials();
        AddInside(room->pointPlayer);
        if (!plan.isPlanOnly) AddView3D();
    }

private:
    /// Hidden: each is shown when its turn comes.
    Ref<Camera> AddCamera(GameObject& parent, std::string name) const {
        const auto object = parent.AddChild(std::move(name));
        object->SetActive(false);
        object->Add<engine::PostProcessing>()->profile = effects;
        const auto camera = object->Add<Camera>();
        camera->cullingMask = ~LayerMask::Of({"Section"});
        return camera;
    }

    /// One that has the screen, and shows the room as a model on a plain ground.
    Ref<Camera> AddModelCamera(GameObject& parent, std::string name) const {
        const auto camera = AddCamera(parent, std::move(name));
        camera->Owner().tag = "MainCamera";
        camera->clearFlags = engine::ClearFlags::SolidColor;
        camera->cullingMask = WithoutGarden();
        return camera;
    }

    Ref<GameObject> AddStart() const {
        const auto start = root.AddChild("Start");
        const Vector3 ahead = plan.visitor.to - plan.visitor.at;
        start->SetPosition(plan.visitor.at);
        start->SetForward({ahead.x, 0, ahead.z});
        return start;
    }

    Ref<GameObject> AddCanvas() const {
        const auto canvas = root.AddChild("Canvas");
        const auto levels = canvas->Add<CanvasRoomController>();
        for (const RoomShell::Floor& floor : shell.floors) {
            levels->floors.push_back(canvas->AddChild(fmt::format("Level{}", levels->floors.size())));
            levels->floors.back()->SetPosition(floor.area.Center());
        }
        return canvas;
    }

    void AddMaterials() const {
        const auto object = root.AddChild("Materials");
        object->Add<MaterialController>();
        const auto registry = object->Add<MaterialManagement>();
        registry->base_standard = touch.base_standard;
        registry->base_avp = touch.base_avp;
    }

    // ---- Plan, walls and studio ----

    Ref<GameObject> AddFixedCameras() const {
        const auto object = root.AddChild("Cameras");
        CamerasController& rig = *object->Add<CamerasController>();
        rig.post_profile = effects;
        rig.settingCullingMask = MakeShared<CullingMaskSO>();
        rig.settingCullingMask->everythingMask = WithoutGarden();
        rig.settingCullingMask->mainCamMask = WithoutGarden() & ~LayerMask::Of({"Overhead"});
        for (const RoomShell::Floor& floor : shell.floors)
            for (const auto& fitting : floor.fittings) fitting->Owner().layer = engine::LayerNamed("Overhead");

        rig.currentCam = rig.mainCam = AddPlanCamera(*object);
        touch.currentCamera = rig.mainCam->Find<Camera>();
        rig.camW1 = AddWallCamera(*object, Side::Back);
        rig.camW2 = AddWallCamera(*object, Side::Right);
        rig.camW3 = AddWallCamera(*object, Side::Front);
        rig.camW4 = AddWallCamera(*object, Side::Left);

        const auto background = AddCamera(*object, "blank");
        background->cullingMask = {};
        rig.camBG = &background->Owner();

        const std::array cameras{&rig.camEX1, &rig.camEX2, &rig.camEX3, &rig.camEX4};
        const std::array textures{&rig.rT1, &rig.rT2, &rig.rT3, &rig.rT4};
        for (size_t i = 0; i < cameras.size(); ++i) {
            *cameras[i] = AddStudioCamera(*object, fmt::format("p{}", i + 1), plan.cameras[i]);
            *textures[i] = MakeShared<engine::RenderTexture>(previewWidth, previewHeight);
        }
        return object;
    }

    Ref<GameObject> AddPlanCamera(GameObject& parent) const {
        const auto camera = AddModelCamera(parent, "top");
        camera->orthographic = true;
        GameObject& object = camera->Owner();
        object.SetPosition({0, planHeight, 0});
        object.SetEulerAngles({90, 0, 0});
        object.SetActive(plan.isPlanOnly);
        const float beside = shell.floors.size() > 1 ? levelsMargin : planMargin;
        object.Add<CameraFit>()->view = {plan.size.x + beside, (plan.size.z + planMargin) / planShare};
        RigView(shell, object, std::nullopt);
        return &object;
    }

    /// From the wall to the camera that looks at it: in a narrow room it must not stand behind the opposite one.
    float WallViewDistance(Side side) const {
        return std::min(wallViewDistance, std::abs(Dot(plan.Inward(side), plan.size)) - oppositeWall);
    }

    Ref<GameObject> AddWallCamera(GameObject& parent, Side side) const {
        const auto camera = AddModelCamera(parent, fmt::format("w{}", int(side) + 1));
        camera->orthographic = true;
        GameObject& object = camera->Owner();
        object.SetPosition(plan.OnWall(side, plan.LengthOf(side) / 2, plan.size.y / 2, WallViewDistance(side)));
        object.SetForward(-plan.Inward(side));
        const Vector2 view = Vector2{plan.LengthOf(side), plan.size.y} + wallViewMargin;
        object.Add<CameraFit>()->view = {view.x, std::max(view.y, (plan.size.y + 2 * sectionWidth) / wallShare)};
        object.Add<ShownAlong>()->other = AddSection(parent, side);
        RigView(shell, object, side);
        return &object;
    }

    /// A wall's camera cuts through floor, ceiling and the walls beside it. This frame covers the cut as a drawing
    /// would.
    Ref<GameObject> AddSection(GameObject& parent, Side side) const {
        const float length = plan.LengthOf(side), height = plan.size.y, out = WallViewDistance(side) - sectionGap;
        engine::MeshData frame;
        const auto addBar = [&](Vector2 corner, Vector2 size) {
            frame.AddQuad(plan.OnWall(side, corner.x, corner.y, out), {0, size.y, 0}, plan.Along(side) * size.x);
        };
        for (const float x : {-sectionWidth, length}) addBar({x, 0}, {sectionWidth, height});
        for (const float y : {-sectionWidth, height})
            addBar({-sectionWidth, y}, {length + 2 * sectionWidth, sectionWidth});
        if (const auto& gallery = plan.gallery; gallery && (side == Side::Left || side == Side::Right))
            addBar({side == Side::Right ? 0 : length - gallery->depth, gallery->height - sectionWidth},
                   {gallery->depth, sectionWidth});

        const auto object = parent.AddChild(fmt::format("Section{}", int(side) + 1));
        object->SetActive(false);
        object->layer = engine::LayerNamed("Section");
        const auto renderer = object->Add<engine::MeshRenderer>();
        renderer->mesh = MakeShared<engine::Mesh>(std::move(frame));
        renderer->lightRole = engine::LightRole::Outdoors;
        renderer->castsShadows = false;
        const auto ink = MakeShared<engine::Material>();
        ink->name = "section";
        ink->shader = engine::shaders::unlit;
        ink->color = sectionColour;
        renderer->sharedMaterials = {ink};
        return object;
    }

    Ref<GameObject> AddStudioCamera(GameObject& parent, std::string name, const Viewpoint& view) const {
        const auto camera = AddCamera(parent, std::move(name));
        view.Aim(*camera);
        return &camera->Owner();
    }

    // ---- From within ----

    void AddInside(Ref<GameObject> start) const {
        const auto object = root.AddChild("Inside");
        VRComponentInfo& inside = *object->Add<VRComponentInfo>();
        inside.player = AddVisitor(*object);
        inside.playerVr = object->AddChild("Headset");
        inside.camera360 = AddCamera(*object, "Camera360");
        inside.player360 = &inside.camera360->Owner();
        inside.pointPlayer = start;
        inside.post_profile = effects;
        inside.filename360 = plan.key + "-360";
    }

    Ref<PlayerController> AddVisitor(GameObject& parent) const {
        const auto body = parent.AddChild("Visitor");
        body->SetActive(false);
        const auto visitor = body->Add<PlayerController>();
        visitor->eyeHeight = plan.visitor.at.y;
        visitor->obstacles = LayerMask::Of({"Solid", "Floor", "WallFurniture", "Wall1", "Wall2", "Wall3", "Wall4"});
        visitor->setting = MakeShared<GameSettingSO>();
        visitor->setting->moveSpeed = walkingSpeed;
        visitor->setting->rotationSpeed = turningSpeed;

        const auto eyes = AddCamera(*body, "Eyes");
        eyes->nearClipPlane = 0.05f;
        visitor->camera = &eyes->Owner();
        visitor->camera->SetActive(true);
        const auto fit = visitor->camera->Add<CameraFit>();
        fit->view = {plan.visitor.fieldOfView, plan.visitor.fieldOfView * 0.9f};
        fit->widest = 88;
        return visitor;
    }

    // ---- From outside ----

    void AddView3D() const {
        const auto object = root.AddChild("View3D");
        const auto camera = AddModelCamera(*object, "Orbit");
        const auto orbit = object->Add<CameraControllerPerspective>();
        orbit->mainCamera = camera;
        orbit->home = object->AddChild("Middle");
        // The furniture gathers in the half by the main wall.
        orbit->home->SetPosition({-0.05f * plan.size.x, 0.3f * plan.size.y, 0.1f * plan.size.z});

        GameObject& eye = camera->Owner();
        eye.SetEulerAngles(firstLook);
        eye.SetPosition(orbit->home->Position() - eye.Forward() * (firstDistance * std::max(plan.size.x, plan.size.z)));
        eye.Add<CameraFit>()->view = firstView;

        const auto tuning = object->Add<SettingController>();
        tuning->rotationSpeedTouch = tuning->rotationSpeed = 0.15f;
        tuning->zoomSpeed = 30;
        object->Add<Camera3DController>()->cameraControllerPerspective = orbit;
        object->Add<ModeController>();

        const auto sides = object->Add<DirectionComparison>();
        sides->mainCamera = camera;
        for (const Side side : allSides) sides->directions.push_back(AddWallSide(*object, side));
        sides->directions.push_back(AddCeilingSide(*object));
    }

    /// Only the ceiling's name may have a "d" in it: that is how it is told from the walls.
    Ref<Direction> AddWallSide(GameObject& parent, Side side) const {
        const auto direction = parent.AddChild(fmt::format("Facing{}", int(side) + 1))->Add<Direction>();
        direction->Owner().SetForward(plan.Inward(side));
        const RoomShell::Wall& wall = shell.walls[int(side)];
        auto& meshes = direction->meshRenderers = wall.fittings;
        meshes.push_back(wall.surface);
        for (const RoomShell::Curtain& curtain : wall.curtains)
            meshes.insert(meshes.end(), curtain.meshes.begin(), curtain.meshes.end());

        const auto touchables = TouchablesOf(shell, side);
        direction->gameObjects = {touchables.front()};
        for (const auto& object : touchables)
            for (const auto& box : object->FindAll<engine::BoxCollider>()) direction->boxColliders.push_back(box);
        return direction;
    }

    Ref<Direction> AddCeilingSide(GameObject& parent) const {
        const auto direction = parent.AddChild("DeadArea")->Add<Direction>();
        direction->Owner().SetEulerAngles({90, 0, 0});
        direction->meshRenderers = {shell.ceiling, shell.deadArea};
        const auto& surfaces = root.FindInChildren<WallsController>(engine::Hidden::Include)->dicWalls;
        direction->gameObjects = {surfaces["ceil-1"], surfaces["deadarea-1"]};
        return direction;
    }

    RoomShell& shell;
    const RoomPlan& plan;
    GameObject& root;
    TouchController& touch;
    Shared<engine::PostProcessingProfile> effects = MakeShared<engine::PostProcessingProfile>();
};

}  // namespace

void RigScene(RoomShell& shell) { Rigger(shell).Rig(); }

Shared<CameraInfoSO> PosesOf(const RoomShell& shell) {
    CamerasController& rig = *shell.root->FindInChildren<CamerasController>(engine::Hidden::Include);
    rig.cameraInfoSO = MakeShared<CameraInfoSO>();
    rig.cameraInfoSO->name = shell.plan.key;
    const engine::LogDiversion quiet([](engine::LogLevel, std::string_view) {});
    rig.SaveCameraAsset();
    return std::exchange(rig.cameraInfoSO, nullptr);
}

}  // namespace content
