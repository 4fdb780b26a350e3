#include "content/tool/Build.h"
#include "content/tool/Steps.h"
#include "core/hub/RoomPackKeys.h"
#include "tests/support/LoopTest.h"

namespace content {
namespace {

namespace files = engine::files;

constexpr const char* threeFloors = R"(
zones: {Z1: {en: West, th: ตะวันตก, at: [13, 100], zoom: [11, 11]}}
styles:
  RS-0: {en: Unfurnished, th: ห้องเปล่า, link: empty, detail: {en: Empty, th: ว่าง}}
  RS-1: {en: Loft, th: ลอฟท์, link: Loft, detail: {en: Bare, th: เปลือย}}
rooms: {den: {en: Den, th: ห้อง}}
settings: {Loft: {th: ลอฟท์, styles: {den: RS-1}}}
brands:
  B-1:
    {en: Brand, th: แบรนด์, concept: {en: Tall, th: สูง}, projects: {P1: {
      en: Project, th: โครงการ, concept: {en: Tall, th: สูง}, zone: Z1, at: [13, 100], houses: {H1: {
        en: House, th: บ้าน, type: townhome, bedrooms: 1, bathrooms: 1, parking: 0, area: 90, price: 1, settings: [Loft],
        detail: {en: Tall, th: สูง}, floors: {floor1: {rooms: {}}, floor2: {rooms: {}}, floor3: {rooms: {den: [0, 0]}}}}}}}}
)";

class RoomPacks : public test::LoopTest {};

TEST_F(RoomPacks, AHighFloorHasAViewAndTheEarlierScreensHaveTheRoomsOfAHouseWithoutADefault) {
    const engine::Path samples = test::ProjectFolder() / "content", own = folder / "content";
    std::filesystem::create_directories(own / "kept");
    std::filesystem::copy(samples / "kept/garden", own / "kept/garden");
    files::Write(own / "rooms/garden.yaml", files::Read(samples / "rooms/garden.yaml"));
    files::Write(
        own / "rooms/den.yaml",
        "size: [3, 2.6, 3]\nfloor: mat-f-1\nwalls: mat-w-1\ncameras: [{}, {}, {}, {}]\ndesigns: { Plain: {} }\n");
    files::Write(own / "rooms/den-loft.yaml",
                 "basedOn: den\ncameras: [{at: [1, 1, 1]}, {}, {}, {}]\ndesigns: { Loft: {} }\n");
    std::filesystem::copy(samples / "catalogue", own / "catalogue");
    files::Write(own / "catalogue/houses.yaml", threeFloors);

    Build build({own, folder / "share", folder / "cache", 4});
    AddRooms(build);
    build.ExpectPack(room_packs::View({.house_floor_key = "floor3"}), "the third floor");
    for (const char* variant : {"", "Loft"})
        build.ExpectPack(room_packs::Scene({.houseLink_key = "h1", .room_key = "den", .roomLink_key = variant}),
                         variant);
    EXPECT_THAT(build.Finish().problems, testing::IsEmpty());
    const auto seed = engine::Node::Parse(files::ReadText(folder / "share/seed/database.json")).At("Production");
    for (const char* way : {"loft/den", "den"})
        EXPECT_FALSE(seed.At(engine::PathOf(fmt::format("default/house_sku/h1/{}/R/data", way))).IsNone()) << way;
    const std::string cameras = room_packs::Poses({.house_key = "h1", .room_key = "den"});
    EXPECT_FALSE(files::Exists(folder / "share" / Build::NameOfPack(cameras))) << "each scene has its own";
}

}  // namespace
}  // namespace content
