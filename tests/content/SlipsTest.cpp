// What a customer would see, and the content tool tells its author first.
#include "content/tool/catalogue/ProjectTables.h"
#include "content/tool/catalogue/Range.h"
#include "content/tool/rooms/FloorPlan.h"
#include "content/tool/rooms/RoomPlan.h"
#include "content/tool/rooms/SampleHouses.h"
#include "content/tool/scenes/ValueReader.h"
#include "core/records/RoomAssets.h"
#include "tests/support/LoopTest.h"

namespace {

using namespace content;
using testing::ElementsAre, testing::HasSubstr, testing::ThrowsMessage;
namespace files = engine::files;

class Slips : public test::LoopTest {
protected:
    const engine::Path samples = test::ProjectFolder() / "content";
};

TEST_F(Slips, ATextThatLosesItsValueInThai) {
    files::Write(folder / "texts/a.yaml", "good: ['{0} of {1}', 'จาก {1} ได้ {0}']\nbad: ['{0} rooms', ห้อง]\n");
    EXPECT_THAT([&] { ValueReader(folder).Phrases(); },
                ThrowsMessage<Mistake>(AllOf(HasSubstr("a.yaml:2: "), HasSubstr("'a.bad'"))));
}

TEST_F(Slips, AProductOutsideItsRoom) {
    files::Write(
        folder / "rooms/den.yaml",
        "size: [3, 2.6, 4]\ncameras: [{}, {}, {}, {}]\ndesigns: { Plain: { products: [{ sku: SF1, at: [6, 0] }] } }\n");
    EXPECT_THAT([&] { RoomPlan::Read(folder, "den"); },
                ThrowsMessage<Mistake>(AllOf(HasSubstr("den.yaml:3: "), HasSubstr("SF1"))));
}

TEST_F(Slips, ARoomThatTheGardenWouldReachInto) {
    files::Write(folder / "rooms/hall.yaml",
                 "storey: 0\nsize: [16, 2.6, 15.2]\ncameras: [{}, {}, {}, {}]\ndesigns: { Plain: {} }\n");
    EXPECT_THAT([&] { RoomPlan::Read(folder, "hall"); },
                ThrowsMessage<Mistake>(AllOf(HasSubstr("hall.yaml:2: "), HasSubstr("22 m"))));
}

TEST_F(Slips, AStyleThatNoHouseOffers) {
    JsonControlProject tables = MakeProjectTables(Entry::Load(samples / "catalogue/houses.yaml"));
    tables.dicJsonRoomStyle.Add("RS-99");
    EXPECT_THAT(CheckProjectTables(tables), ElementsAre(HasSubstr("RS-99")));
}

TEST_F(Slips, ASettingWhoseNameCannotBeAKeyAndARoomThatIsNotAtRightAngles) {
    const engine::Path catalogue = folder / "catalogue";
    std::filesystem::copy(samples / "catalogue", catalogue, std::filesystem::copy_options::recursive);
    std::filesystem::create_directory_symlink(samples / "rooms", folder / "rooms");
    const Range range = Range::Read(catalogue);
    const std::tuple<const char*, const char*, const char*, const char*> slips[] = {
        {"houses.yaml", "Blue Hour", "Blue/Hour", "\"Blue/Hour\""},
        {"plans/h1.yaml", "livingroom: [0, 1.6]", "livingroom: [0, 1.6, 15]", "90"},
    };
    for (const auto& [file, right, wrong, problem] : slips) {
        const std::string text = files::ReadText(catalogue / file);
        ASSERT_THAT(text, HasSubstr(right));
        files::Write(catalogue / file, engine::Replace(text, right, wrong));
        EXPECT_THAT([&] { DrawFloorPlans(SampleHouses(folder), "H1", range); },
                    ThrowsMessage<Mistake>(AllOf(HasSubstr(std::string(file) + ":"), HasSubstr(problem))));
        files::Write(catalogue / file, text);
    }
}

TEST_F(Slips, APresetThatLeavesASurfaceUnsetOrStandsForNoRoomAndAPlaceOffTheMap) {
    const std::string houses = files::ReadText(samples / "catalogue/houses.yaml");
    const std::tuple<const char*, const char*, const char*> slips[] = {
        {"foyer: {floor: mat-f-5,", "foyer: {floor: \"\",", "leaves its floor unset"},
        {"foyer: {floor: mat-f-5,", "foyr: {floor: mat-f-5,", "a room foyr, which this house lacks"},
        {"at: [13.745, 100.44]", "at: [100.44, 13.745]", "latitude"},
        {"at: [13.8142, 100.4418]", "at: [100.4418, 13.8142]", "latitude"},
    };
    for (const auto& [right, wrong, problem] : slips) {
        ASSERT_THAT(houses, HasSubstr(right));
        const std::string text = engine::Replace(houses, right, wrong);
        EXPECT_THAT(([&] { MakeProjectTables(Entry::Parse(samples / "catalogue", "houses.yaml", text)); }),
                    ThrowsMessage<Mistake>(AllOf(HasSubstr("houses.yaml:"), HasSubstr(problem))));
    }
}

/// Old editors, spreadsheets and typists: each in a copy of the sample catalogue.
TEST_F(Slips, WhatAHandTypesIntoTheCatalogue) {
    const std::tuple<const char*, const char*, const char*, const char*> slips[] = {
        {"products.yaml", "Mali 3-seat", "Mal\xe9 3-seat", "UTF-8"},
        {"products.yaml", "price: 24900", "price: 24,900", "without one"},
        {"products.yaml", "price: 24900", "price: 24.900", "\"24.900\" is no whole number"},
        {"products.yaml", "size: [1990, 840, 800]", "size: [1.99, 0.84, 0.8]", "millimetres"},
        {"products.yaml", "en: Mali 3-seat sofa", "en: \"\"", "empty"},
        {"finishes.yaml", "price: 180", "price: 1.80", "whole"},
        {"categories.yaml", "estimate: 58900", "estimate: 58,900", "without one"},
        {"categories.yaml", "estimate: 58900", "estimate: 58.900", "whole"},
        {"categories.yaml", "icon: weekend", "icon: weekends", "no icon"},
        {"houses.yaml", "{en: A bright family house whose", "{en: A bright family house, whose", "quotes"},
        {"houses.yaml", "en: Sirinvale Ratchaphruek", "en:", "empty"},
        {"houses.yaml", "price: 9890000", "price: 9.890.000", "whole"},
        {"houses.yaml", "icon: spa", "icon: spas", "no icon"},
        {"houses.yaml", "chat: https:", "chat: http:", "https://"},
        {"houses.yaml", "chat: https:", "Chat: https:", "means nothing"},
        {"houses.yaml", "bedrooms: 4", "bedrooms: 2.5", "whole"},
        {"houses.yaml", "settings: [Default, Warm Earth, Blue Hour]", "settings: []", "needs a setting"},
        {"houses.yaml", "settings: [Default, Warm Earth, Blue Hour]", "settings: [Default, Default]", "twice"},
        {"houses.yaml", "houses:\n          H3:", "houses: {}\n        later:\n          H3:", "P2 has no house"},
        {"houses.yaml", "floors: !include plans/h3.yaml", "floors: {floor1: {rooms: {}}}", "H3 has no room"},
        {"houses.yaml", "      P2:", "      P2.5:", "is a key"},
        {"houses.yaml", "      P3:", "      P1:", "a project P1 already"},
        {"houses.yaml", "H5: {en", "H1: {en", "a house H1 already"},
        {"houses.yaml", "plan: R", "plan: right", "L or R"},
        {"plans/h1.yaml", "rooms: {bedroom1:", "rooms: {town/livingroom: [0, 9], bedroom1:", "H1 has a livingroom"},
        {"plans/h3.yaml", "floor2:", "rooftop:", "floor1, floor2"},
        {"plans/h3.yaml", "floor1:", "floor3:", "from the ground up"},
    };
    const engine::Path catalogue = folder / "catalogue";
    std::filesystem::copy(samples / "catalogue", catalogue, std::filesystem::copy_options::recursive);
    const auto problem = [&]() -> std::string {
        try {
            const Range range = Range::Read(catalogue);
            if (!range.problems.empty()) return range.problems.front();
            MakeProjectTables(Entry::Load(catalogue, "houses.yaml"));
        } catch (const Mistake& mistake) {
            return mistake.what();
        }
        return {};
    };
    EXPECT_EQ(problem(), "");
    for (const auto& [file, right, wrong, why] : slips) {
        const std::string text = files::ReadText(catalogue / file);
        const std::size_t at = text.find(right);
        ASSERT_NE(at, std::string::npos) << right;
        files::Write(catalogue / file, std::string(text).replace(at, std::strlen(right), wrong));
        const auto line = std::ranges::count(text.substr(0, at), '\n') + 1;
        EXPECT_THAT(problem(), AllOf(HasSubstr(fmt::format("{}:{}: ", file, line)), HasSubstr(why))) << wrong;
        files::Write(catalogue / file, text);
    }
}

}  // namespace
