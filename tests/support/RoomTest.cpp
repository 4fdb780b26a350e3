/*
 * Sets up the room editor for tests, with a small catalogue of box-shaped products, and drives it
 * as a user would. The constructor builds account, saves, catalogue and screen in that order;
 * Enter then loads a room, with a design if one is given, and waits until it is set. The other
 * helpers act on that room through the controllers' `instance` pointers, or by input at points of
 * the world that the current camera turns into places on the screen. Designs are compared as text,
 * both the one on show and the one in the database.
 */
#include "tests/support/RoomTest.h"

#include "content/tool/rooms/EditingRig.h"
#include "content/tool/rooms/ProductRig.h"
#include "content/tool/rooms/SceneRig.h"
#include "content/tool/scenes/SceneReader.h"
#include "core/helpers/HelpTool.h"
#include "core/hub/ZimbrelInfo.h"
#include "delivery/FirebaseProgressManagement.h"
#include "delivery/FirebaseRoomDataManagement.h"
#include "designs/ProductController.h"
#include "engine/assets/PackWriter.h"
#include "engine/input/Input.h"
#include "engine/physics/Collider.h"
#include "engine/physics/Physics.h"
#include "engine/pictures/Camera.h"
#include "engine/pictures/Material.h"
#include "engine/pictures/Mesh.h"
#include "engine/pictures/MeshRenderer.h"
#include "engine/pictures/Texture.h"
#include "engine/scenes/Scenes.h"
#include "engine/ui/View.h"
#include "room/editing/furniture/FurnitureController.h"
#include "room/editing/surfaces/WallsController.h"
#include "room/editing/touch/TouchController.h"
#include "room/editing/undo/UndoController.h"
#include "room/interface/RoomUIController.h"
#include "room/interface/RoomViewSwitch.h"
#include "room/scene/RoomController.h"
#include "screens/account/ZimbrelLogin.h"

namespace test {

using content::Mounting, engine::Bounds, engine::input, Zimbrel_Zaduv::ProductController;

namespace {

Bytes PackOf(const Shared<engine::Asset>& asset) {
    engine::PackWriter writer;
    writer.Add(asset);
    return writer.Finish();
}

// The material has nothing but its name, by which tests can tell one from another.
Shared<Material> MaterialNamed(const std::string& name) {
    const auto material = MakeShared<Material>();
    material->name = name;
    return material;
}

// All boxes go into one mesh, and the SKU names both the product and its material. The prefab is
// taken last, so that it includes what RigProduct has added.
Shared<engine::Prefab> ModelOf(const std::string& sku, Mounting mounting, const std::vector<Bounds>& boxes) {
    engine::MeshData shape;
    for (const Bounds& box : boxes) shape.AddBox(box);
    GameObject product(sku);
    const auto renderer = product.AddChild("mesh")->Add<engine::MeshRenderer>();
    renderer->mesh = MakeShared<engine::Mesh>(std::move(shape));
    renderer->sharedMaterials = {MaterialNamed(sku)};
    content::RigProduct(product, mounting, renderer->Owner());
    return engine::Prefab::Of(product);
}

// A top from 0.7 to 0.75 high on four legs 0.06 thick. The far legs start at 0.74 and 0.39, so
// that they end flush with the top at 0.8 and 0.45.
std::vector<Bounds> TableBoxes() {
    std::vector<Bounds> boxes{{{-0.8f, 0.7f, -0.45f}, {0.8f, 0.75f, 0.45f}}};
    for (const float x : {-0.8f, 0.74f})
        for (const float z : {-0.45f, 0.39f}) boxes.push_back({{x, 0, z}, {x + 0.06f, 0.7f, z + 0.06f}});
    return boxes;
}

/// Neither order nor names are seen.
std::string AsText(JsonDefaultValue design) {
    // Names go first, because the order below comes from the whole written text of a product, in
    // which a name would count too.
    for (JsonProductValue& product : design.products) product.name.clear();
    std::ranges::sort(design.products, {}, [](const JsonProductValue& product) { return engine::Write(product); });
    return engine::Write(design.materials) + engine::Write(design.products);
}

// Includes hidden objects, so the switch is found even while its view is not shown.
RoomViewSwitch& ViewSwitch() { return *engine::world.Find<RoomViewSwitch>(engine::Hidden::Include); }

}  // namespace

RoomTest::RoomTest() {
    // Walls and floor share one mask; curtains add their own layer to it.
    settings->wallModeLayerMask = settings->wallModeLayerMaskForFloor = LayerMask::Of({"Wall", "CurrentWall"});
    settings->wallModeLayerMaskForCurtain = LayerMask::Of({"Curtain", "Wall", "CurrentWall"});

    Spawn<Zimbrel_Zaduv::ZimbrelLogin>("Account");
    const auto saves = Spawn<Zimbrel_Zaduv::FirebaseProgressManagement>("Saves");
    saves->SetProductController(saves->Owner().Add<ProductController>());
    saves->productController->Setup();
    // Has to be added before the next line, which reaches it by `instance`.
    saves->Owner().Add<Zimbrel_Zaduv::FirebaseRoomDataManagement>();
    Zimbrel_Zaduv::FirebaseRoomDataManagement::instance->SetUser();
    ZimbrelInfo::instance->SetZaduvManagement();
    AddCatalogue();
    AddScreen();
}

// Boxes are given around the point of mounting: floor products stand on y = 0, the picture has its
// back at z = 0, and the lamp hangs down from y = 0.
void RoomTest::AddCatalogue() {
    const struct {
        std::string sku, view, category;
        Mounting mounting;
        std::vector<Bounds> boxes;
    } range[] = {
        {"SOFA", "Furniture-Floor", "Sofa", Mounting::Floor, {{{-1, 0, -0.45f}, {1, 0.8f, 0.45f}}}},
        {"TABLE", "Furniture-Floor", "Table", Mounting::Floor, TableBoxes()},
        {"STOOL", "Furniture-Floor", "Chair", Mounting::Floor, {{{-0.2f, 0, -0.2f}, {0.2f, 0.45f, 0.2f}}}},
        {"RUG", "Furniture-Floor", "Rug", Mounting::Floor, {{{-1, 0, -0.7f}, {1, 0.012f, 0.7f}}}},
        {"POOL", "Furniture-Floor", "Decoration", Mounting::Floor, {{{-2.6f, 0, -2.6f}, {2.6f, 0.2f, 2.6f}}}},
        {"PICTURE", "Furniture-Wall", "Decoration", Mounting::Wall, {{{-0.3f, -0.4f, 0}, {0.3f, 0.4f, 0.03f}}}},
        {"LAMP", "Furniture-Ceiling", "Pendant", Mounting::Ceiling, {{{-0.2f, -0.5f, -0.2f}, {0.2f, 0, 0.2f}}}},
    };
    for (const auto& [sku, view, category, mounting, boxes] : range) {
        JsonProduct& product = AddProduct(sku, 1000);
        product.view.viewNameEN = view;
        product.category.categoryNameEN = category;
        // One pixel is enough: the dictionary then has an entry under the product's first image
        // key.
        data->AddSpriteToDictionary(product.ImageKeys().front(), engine::Sprite::FromPixels(engine::Picture(1, 1)));
        // The model is kept under its SKU, where Put and Place look it up, and also packed under
        // the name in small letters: "SOFA" becomes "product/qp/model/sofa".
        InstallPack("product/qp/model/" + engine::Lower(sku), PackOf(models.Add(sku, ModelOf(sku, mounting, boxes))));
    }
    // ChooseMaterial goes by these prefixes: "mat-c" is for curtains, and the others are applied
    // in the wall state.
    for (const char* key : {"mat-w-1", "mat-w-2", "mat-w-3", "mat-c-1", "mat-c-2", "mat-c-3", "mat-f-1"})
        InstallPack(std::string("material/") + key, PackOf(MaterialNamed(key)));
    InstallPack("bg/environment/floor1", PackOf(engine::Prefab::Of(GameObject("Garden"))));
}

void RoomTest::AddScreen() {
    content::SceneReader reader(ProjectFolder() / "content");
    const auto screens = reader.ReadScene("scenes/Test.yaml", R"(
Files:
  is: object
  Zimbrel_Zaduv::FirebaseCollectionManagement: {}
  Zimbrel_Zaduv::FirebaseSaveAsManagement: {}
  Zimbrel_Zaduv::AwsManagement: {}
  Zimbrel_Zaduv::ProgressBarManagement: { progress_panel: PanelProgress, progress_aws: StorageProgress }
Screens:
  is: canvas
  holds: [views/Room.yaml, views/Preview.yaml, views/ProductInfo.yaml, views/ProductList.yaml, views/SavedDesigns.yaml,
          views/SaveAsMenu.yaml, views/DotMenu.yaml, views/AddToCollection.yaml, views/DropdownMenu.yaml,
          views/Transfers.yaml]
)");
    // An EXPECT, since the constructor calls this and is not left by an ASSERT here; a problem is
    // reported and loading goes on.
    EXPECT_THAT(reader.problems, testing::IsEmpty());
    engine::scenes::Load(*screens);
    // Looked up after Load, which brings the views into the world.
    hub->dropdown_text = engine::world.Root().FindBelow("DropDownItem");
    Step();
    engine::View::Named("Room")->ShowAtOnce();
}

// Can be called again within a test: the scene before is unloaded first. Room and variant are set
// before the design is stored, because the database path is derived from them.
void RoomTest::Enter(const std::string& room, const std::string& variant, JsonDefaultValue design) {
    if (scene) Finish(engine::scenes::Unload(scene));
    data->appDataKey.room_key = room;
    data->appDataKey.house_mode_key = variant;
    // An empty design is not written, so what the database holds at this path stays as it was.
    if (!design.products.empty() || !design.materials.empty())
        services.Write(HelpTool::GetRecontinueKey(data->appDataKey, settings->appInfo->applicationType),
                       engine::Write(design));
    // Moved from here on, so the design had to be written to the services before.
    data->current_jsonDefaultValue = MakeShared<JsonDefaultValue>(std::move(design));

    // The shell is filled step by step and becomes a scene asset at the end; what is rigged after
    // Load would not be in the scene.
    content::RoomShell shell(content::RoomPlan::Read(content, room));
    content::RigEditing(shell);
    content::RigScene(shell);
    scene = engine::scenes::Load(*engine::SceneAsset::Of(*shell.scene));
    Step();
    RoomController::instance->CheckRoom("default");
    // A failure leaves Enter alone, and the calling test goes on unless it checks for fatal
    // failures.
    ASSERT_TRUE(StepUntil([] { return RoomController::instance->isRoomSet; }));
    Pass(1);
}

void RoomTest::ShowPlan() {
    ViewSwitch().ShowPlan();
    Step(2);
}

void RoomTest::ShowWall(int number) {
    ViewSwitch().ShowWall(number);
    Step(2);
}

void RoomTest::Show3D() {
    ViewSwitch().Show3D();
    Step(2);
}

// Places the product without any input. The layer follows from the SKU, so another wall or ceiling
// product in AddCatalogue needs its case here too, or it lands on "Floor".
RoomTest::Product RoomTest::Put(const std::string& sku, Vector3 position, float yaw) {
    const char* layer = sku == "LAMP" ? "Ceiling" : sku == "PICTURE" ? "WallFurniture" : "Floor";
    FurnitureController::instance->CreateFurnitureDefault(models[sku], sku, position, {0, yaw, 0}, layer, 0, "");
    return FurnitureController::instance->drawObjects->Find<FurnitureGameObject>();
}

// `drawObjects` is cleared first, so what is there afterwards comes from this call. The result is
// null where the controller has placed nothing.
RoomTest::Product RoomTest::Place(const std::string& sku) {
    FurnitureController& controller = *FurnitureController::instance;
    controller.drawObjects = nullptr;
    controller.CreateFurniture(models[sku], sku);
    return controller.drawObjects ? controller.drawObjects->Find<FurnitureGameObject>() : nullptr;
}

// Sets key and material directly instead of tapping through a list. "mat-c-2" leads to the curtain
// state, "mat-w-1" and "mat-f-1" to the wall state.
void RoomTest::ChooseMaterial(const std::string& key) {
    Touch().ResetCurrentITouchable(false);
    if (key.starts_with("mat-c")) Zimbrel_Zaduv::RoomUIController::instance->SetTouchStateCurtain();
    else Zimbrel_Zaduv::RoomUIController::instance->SetTouchStateWall();
    Touch().currentMaterial_key = key;
    Touch().currentMaterial = MaterialNamed(key);
    Step();
}

// The result holds for the camera of the moment, so a point has to be converted anew after a
// change of view.
Vector2 RoomTest::OnScreen(Vector3 point) const {
    const Vector3 shown = Touch().currentCamera->WorldToScreenPoint(point);
    return {shown.x, shown.y};
}

// Runs a frame before it returns, and so do MoveTo and Release; a tap is thus spread over two
// frames and not lost within one.
void RoomTest::Press(Vector3 point) {
    input.Press(OnScreen(point));
    Step();
}

void RoomTest::MoveTo(Vector3 point) {
    input.Move(OnScreen(point));
    Step();
}

void RoomTest::Release() {
    input.Release();
    Step();
}

void RoomTest::Tap(Vector3 point) {
    Press(point);
    Release();
}

void RoomTest::HitKey(engine::Key key) {
    input.PressKey(key);
    Step();
    input.ReleaseKey(key);
    Step();
}

// Picks the box collider with the highest centre. With colliders like the boxes of TableBoxes that
// is the top, at 0.725, and not a leg, at 0.35. The product needs at least one, as the maximum of
// an empty range is undefined.
Vector3 RoomTest::Grip(Product product) {
    const auto boxes = product->Owner().FindAll<engine::BoxCollider>();
    return product->Owner().ToWorld(std::ranges::max(boxes, {}, [](const auto& box) { return box->center.y; })->center);
}

// The offset is read after the press and taken off each place, so that the product and not the
// pointer gets there. The pointer stays down at the end: the test calls Release when it wants to
// let go.
void RoomTest::Drag(Product product, const std::vector<Vector3>& way) {
    Press(Grip(product));
    const Vector3 offset = product->positinoDifferent;
    for (const Vector3& place : way) MoveTo(place - offset);
}

// Has the same form as StoredDesign, so the two can be compared directly.
std::string RoomTest::Design() { return AsText(ProductController::instance->GetDefault()); }

// Waits until the gate is at rest, so that saves still under way are not missed, and then reads
// through the engine's client at the path where Enter puts a design.
JsonDefaultValue RoomTest::Stored() {
    EXPECT_TRUE(StepUntil([] { return Zimbrel_Zaduv::FirebaseRoomDataManagement::instance->gate->IsAtRest(); }));
    const std::string path = HelpTool::GetRecontinueKey(data->appDataKey, settings->appInfo->applicationType);
    return Finish(engine::DatabaseRoot().Child(path).Get()).As<JsonDefaultValue>();
}

std::string RoomTest::StoredDesign() { return AsText(Stored()); }

List<RoomTest::Product> RoomTest::Products() { return engine::world.FindAll<FurnitureGameObject>(); }

TouchController& RoomTest::Touch() { return *TouchController::instance; }
UndoController& RoomTest::History() { return *UndoController::instance; }
WallsController& RoomTest::Walls() { return *WallsController::instance; }

}  // namespace test
