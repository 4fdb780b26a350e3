#pragma once
#include "engine/input/Input.h"
#include "engine/scenes/Prefab.h"
#include "room/editing/furniture/FurnitureGameObject.h"
#include "tests/support/CoreTest.h"

class TouchController;
class UndoController;
class WallsController;

namespace test {

/// A test in one of the sample rooms, under the room's real screen, with a finger to use it. Its catalogue is small:
///
///   SOFA     2 x 0.8 x 0.9 m      TABLE    1.6 x 0.75 x 0.9 m on four legs    STOOL   0.4 x 0.45 x 0.4 m
///   RUG      2 x 1.4 m            PICTURE  0.6 x 0.8 m, for walls             LAMP    0.4 m, a pendant
///   POOL     5.2 x 5.2 m, which fills the living room
///   mat-w-1 to mat-w-3, mat-c-1 to mat-c-3, and mat-f-1
class RoomTest : public CoreTest {
public:
    using Product = Ref<FurnitureGameObject>;

    RoomTest();

    /// Loads a room of content/rooms and waits until it is set up with this design.
    void Enter(const std::string& room = "livingroom", const std::string& variant = "L", JsonDefaultValue design = {});
    void ShowPlan();
    void ShowWall(int number);
    void Show3D();

    /// As a stored design would have it.
    Product Put(const std::string& sku, Vector3 position, float yaw = 0);
    /// As a tap in the catalogue does. None where it finds no surface.
    Product Place(const std::string& sku);
    /// Makes taps paint the walls or the curtains with this.
    void ChooseMaterial(const std::string& key);

    // The finger goes to where the present camera shows a point of the world.
    Vector2 OnScreen(Vector3 point) const;
    void Press(Vector3 point);
    void MoveTo(Vector3 point);
    void Release();
    void Tap(Vector3 point);
    void HitKey(engine::Key key);
    void HitKey(char key) { HitKey(engine::Key(key)); }

    /// The middle of its highest box.
    static Vector3 Grip(Product product);
    void Select(Product product) { Tap(Grip(product)); }
    /// Presses the selected product and drags its pivot through these places. The finger stays down.
    void Drag(Product product, const std::vector<Vector3>& way);

    /// Materials and products as JSON: of the room as it is, and as the database has them.
    static std::string Design();
    std::string StoredDesign();
    JsonDefaultValue Stored();
    /// The shown ones, in the order in which they were made.
    static List<Product> Products();

    static TouchController& Touch();
    static UndoController& History();
    static WallsController& Walls();

    Dictionary<std::string, Shared<engine::Prefab>> models;
    engine::Path content = ProjectFolder() / "content";  ///< whose rooms are entered

private:
    void AddCatalogue();
    void AddScreen();

    Ref<GameObject> scene;
};

}  // namespace test
