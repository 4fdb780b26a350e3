/*
 * Checks the sample rooms with product models built from the project's own catalogue. One test
 * lays out each stored design of a room and looks for boxes that overlap; the other puts three
 * products in a right-handed house and looks at which of them are mirrored. Both take the same
 * path: a Workshop makes the object for a sku, a prefab is made of it, and FurnitureController
 * places that in the room just entered.
 */
#include "content/tool/catalogue/Workshop.h"
#include "content/tool/rooms/EditingRig.h"
#include "content/tool/rooms/Furnishing.h"
#include "engine/physics/Collider.h"
#include "engine/physics/Physics.h"
#include "engine/pictures/MeshRenderer.h"
#include "room/editing/furniture/FurnitureController.h"
#include "room/scene/RoomController.h"
#include "tests/support/RoomTest.h"

namespace {

class SampleDesigns : public test::RoomTest, public testing::WithParamInterface<const char*> {};
INSTANTIATE_TEST_SUITE_P(, SampleDesigns,
                         testing::Values("livingroom", "bedroom1", "foyer", "kitchenroom", "bedroom2",
                                         "town/livingroom", "town/livingroom-loft", "town/bedroom1"),
                         [](const auto& each) {
                             // A test name may hold letters, digits and underscores only, so
                             // "town/livingroom-loft" becomes "town_livingroom_loft".
                             return engine::Replace(engine::Replace(each.param, "/", "_"), "-", "_");
                         });

/// Or a product would turn red at the first touch, and could be neither nudged nor turned.
TEST_P(SampleDesigns, HaveEveryProductInAPlaceThatEditingAccepts) {
    const engine::Path sources = test::ProjectFolder() / "content";
    const auto plan = content::RoomPlan::Read(sources, GetParam());
    content::Workshop workshop(sources / "catalogue");
    Enter(GetParam());

    for (const auto& [name, design] : plan.designs) {
        // The designs of a plan share one room, so the pieces of the previous design have to go
        // first or they would count as being in the way of this one.
        FurnitureController::instance->ClearFurniture();
        for (const JsonProductValue& stored : content::Stored(plan, design, workshop.range, false).products) {
            const std::string& sku = stored.original_sku;
            if (!models.ContainsKey(sku))
                models.Add(sku, engine::Prefab::Of(*workshop.ObjectOf(workshop.range.Find(sku))));
            FurnitureController::instance->CreateFurnitureDefault(models[sku], sku, stored.position, stored.eulerAngles,
                                                                  stored.defaultLayer, stored.floorIndex,
                                                                  stored.ceiling_key);
        }
        // What blocks a product is the layers the controller itself predicts with, and "Solid"
        // besides.
        const LayerMask inTheWay = FurnitureController::instance->predictLayer | LayerMask::Of({"Solid"});
        for (const Product& product : Products())
            for (const auto& box : product->Owner().FindAll<engine::BoxCollider>())
                for (const auto& other : engine::OverlapBox(*box, inTheWay))
                    ADD_FAILURE() << fmt::format("{}: {} at {} is in {} at {}", name, product->product_sku,
                                                 product->Owner().Position(), other->Owner().name,
                                                 other->Owner().ToWorld(other.As<engine::BoxCollider>()->center));
    }
}

class RightHandHouse : public test::RoomTest {};

TEST_F(RightHandHouse, MirrorsAllButWhatHasLettersOrHands) {
    content::Workshop workshop(test::ProjectFolder() / "content/catalogue");
    Enter("livingroom", "R");
    // Hands back the controller's drawObjects, which has to be read straight after the call that
    // places the product.
    const auto place = [&](const std::string& sku, Vector3 position, float yaw, const char* layer) {
        const auto model = engine::Prefab::Of(*workshop.ObjectOf(workshop.range.Find(sku)));
        FurnitureController::instance->CreateFurnitureDefault(model, sku, position, {0, yaw, 0}, layer, 0, "");
        return FurnitureController::instance->drawObjects;
    };
    const auto clock = place("FL231", {1, 1.8f, 2.7f}, 180, "Wall1"), sofa = place("SF014", {0, 0, 1}, 30, "Floor"),
               table = place("TN029", {1, 0, -1}, 20, "Floor");
    const auto book = table->FindBelow("props/prop");
    // The sign tells an odd number of mirrored axes from an even one: (-1, 1, 1) gives -1 and is a
    // mirror image, while (-1, 1, -1) gives 1 and is no more than a turn.
    const auto isMirrored = [](const auto& object) {
        const glm::dvec3& mirror = object->World().mirror;
        return mirror.x * mirror.y * mirror.z < 0;
    };
    const auto mirrored = [&] {
        return std::array{isMirrored(clock), isMirrored(book), isMirrored(table), isMirrored(sofa)};
    };
    // Taken in the table's own frame, so that it can be compared after the house is switched,
    // whatever becomes of the table in the world.
    const Vector3 onTable = table->FromWorld(book->Position());
    EXPECT_EQ(mirrored(), (std::array{false, false, true, true}));
    EXPECT_EQ(clock->Position(), Vector3(1, 1.8f, 2.7f));
    EXPECT_NEAR(clock->EulerAngles().y, 180, 1e-3);

    // Going to the left-handed house and back shows that the mirroring is undone and done again,
    // and that the book keeps its place on the table.
    RoomController::instance->SetMirrorL();
    EXPECT_EQ(mirrored(), (std::array{false, false, false, false}));
    EXPECT_EQ(table->FromWorld(book->Position()), onTable);
    RoomController::instance->SetMirrorR();
    EXPECT_EQ(mirrored(), (std::array{false, false, true, true}));
}

}  // namespace
