#include "content/tool/catalogue/Range.h"
#include "content/tool/rooms/FloorPlan.h"
#include "content/tool/rooms/SampleHouses.h"
#include "core/records/RoomAssets.h"
#include "engine/pictures/Texture.h"
#include "tests/support/LoopTest.h"

namespace content {
namespace {

class Houses : public test::LoopTest {
protected:
    const engine::Path sources = test::ProjectFolder() / "content";
    const SampleHouses houses{sources};
};

TEST_F(Houses, AStyleChoosesTheScenesVariantAndAHouseItsPreset) {
    const StyledRoom usual = houses.RoomOf("H5", "livingroom", "RS-1"),
                     loft = houses.RoomOf("H5", "livingroom", "RS-5");
    EXPECT_NE(loft.plan.floor, usual.plan.floor);
    EXPECT_EQ(loft.plan.key, "livingroom");
    EXPECT_EQ(engine::Write(loft.plan.cameras), engine::Write(usual.plan.cameras)) << "both have one pack of poses";
    EXPECT_FALSE(loft.plan.designs.ContainsKey(usual.design));

    const StyledRoom shared = houses.RoomOf("H1", "foyer", "RS-0"), preset = houses.RoomOf("H2", "foyer", "RS-0");
    EXPECT_EQ(preset.file, shared.file);
    EXPECT_NE(preset.plan.floor, shared.plan.floor);
    EXPECT_NE(preset.name, shared.name) << "or one picture would show both";

    EXPECT_THROW(houses.RoomOf("H4", "foyer", "RS-0"), std::invalid_argument);
    EXPECT_THROW(houses.RoomOf("H4", "livingroom", "RS-3"), std::invalid_argument);
}

TEST_F(Houses, EverySpotLiesOnItsRoomsFloorAlsoOnAMirroredPlan) {
    const Range range = Range::Read(sources / "catalogue");
    for (const auto& [sku, house] : houses.tables.dicJsonHouse) {
        const auto plans = DrawFloorPlans(houses, sku, range);
        EXPECT_EQ(plans->dicPanelRoom.Count(), RoomsOf(houses.EntryOf(sku)).size()) << sku;
        for (const auto& [key, floor] : plans->dicPanelFloor)
            for (const engine::Picture& picture : {floor.image->Pixels(), floor.image_mirrored->Pixels()})
                for (const std::string& room : floor.room_names.list) {
                    const JsonRectTransform& frame = plans->dicPanelRoom[room].rectPanel;
                    const auto at = [&](engine::Vector2 anchor, int aside) {
                        return picture
                            .At(int(anchor.x * float(picture.Width())) + aside,
                                int((1 - anchor.y) * float(picture.Height())) - aside)
                            .g;
                    };
                    // Beyond two opposite corners stands the wall, and just within them it does not.
                    EXPECT_LT(std::max(at(frame.anchorMin, -5), at(frame.anchorMax, 5)), 0.2f) << sku << " " << room;
                    EXPECT_GT(std::min(at(frame.anchorMin, 5), at(frame.anchorMax, -5)), 0.4f) << sku << " " << room;
                }
    }
}

TEST_F(Houses, APlanIsTheSameWayRoundAsTheRoomsThatItLeadsTo) {
    const Range range = Range::Read(sources / "catalogue");
    const auto leftOfLivingRoom = [&](const std::string& sku) {
        return DrawFloorPlans(houses, sku, range)->dicPanelRoom["livingroom"].rectPanel.anchorMin.x;
    };
    // They share their scenes, which are those of the left-hand H4 and of the right-hand H5.
    EXPECT_LT(leftOfLivingRoom("H4"), 0.2f);
    EXPECT_GT(leftOfLivingRoom("H5"), 0.3f);
}

}  // namespace
}  // namespace content
