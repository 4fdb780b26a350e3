#include "content/tool/catalogue/Workshop.h"
#include "content/tool/rooms/EditingRig.h"
#include "content/tool/rooms/Furnishing.h"
#include "engine/physics/Collider.h"
#include "engine/physics/Physics.h"
#include "room/editing/FurnitureController.h"
#include "tests/room/RoomTest.h"

namespace {

class SampleDesigns : public test::RoomTest, public testing::WithParamInterface<const char*> {};
INSTANTIATE_TEST_SUITE_P(, SampleDesigns,
                         testing::Values("livingroom", "bedroom1", "foyer", "kitchenroom", "bedroom2",
                                         "town/livingroom", "town/livingroom-loft", "town/bedroom1"),
                         [](const auto& each) {
                             return engine::Replace(engine::Replace(each.param, "/", "_"), "-", "_");
                         });

/// Or a product would turn red at the first touch, and could be neither nudged nor turned.
TEST_P(SampleDesigns, HaveEveryProductInAPlaceThatEditingAccepts) {
    const engine::Path sources = test::ProjectFolder() / "content";
    const auto plan = content::RoomPlan::Read(sources, GetParam());
    content::Workshop workshop(sources / "catalogue");
    Enter(GetParam());

    for (const auto& [name, design] : plan.designs) {
        FurnitureController::instance->ClearFurniture();
        for (const JsonProductValue& stored : content::Stored(plan, design, workshop.range, false).products) {
            const std::string& sku = stored.original_sku;
            if (!models.ContainsKey(sku))
                models.Add(sku, engine::Prefab::Of(*workshop.ObjectOf(workshop.range.Find(sku))));
            FurnitureController::instance->CreateFurnitureDefault(models[sku], sku, stored.position, stored.eulerAngles,
                                                                  stored.defaultLayer, stored.floorIndex,
                                                                  stored.ceiling_key);
        }
        const LayerMask inTheWay = FurnitureController::instance->predictLayer | LayerMask::Of({"Solid"});
        for (const Product& product : Products())
            for (const auto& box : product->Owner().FindAll<engine::BoxCollider>())
                for (const auto& other : engine::OverlapBox(*box, inTheWay))
                    ADD_FAILURE() << fmt::format("{}: {} at {} is in {} at {}", name, product->product_sku,
                                                 product->Owner().Position(), other->Owner().name,
                                                 other->Owner().ToWorld(other.As<engine::BoxCollider>()->center));
    }
}

}  // namespace
