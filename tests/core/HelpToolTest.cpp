/*
 * Pins down the text helpers for dates, shown names, font tags and the keys of rooms, mainly as
 * tables of given and wanted strings. Each table goes through ExpectTable, and a lambda adapts
 * functions that take more arguments or return something other than text. The last two tests
 * compare vectors and filter a collection, and check the results directly.
 */
#include "core/helpers/HelpTool.h"
#include "core/helpers/ShownDate.h"
#include "core/hub/RoomPackKeys.h"
#include "core/records/Collections.h"
#include "core/records/PageAssets.h"

#include <gmock/gmock.h>

namespace {

using Table = std::initializer_list<std::pair<std::string, std::string>>;

// EXPECT_EQ lets the remaining rows run after a failure, and the message names the input that
// failed.
void ExpectTable(const std::function<std::string(std::string_view)>& function, Table table) {
    for (const auto& [given, wanted] : table) EXPECT_EQ(function(given), wanted) << "for '" << given << "'";
}

TEST(HelpTool, ReadsDatesInEveryFormThatDevicesHaveWritten) {
    // Years of the Buddhist calendar are 543 ahead, so 2567 becomes 2024. The conversion has to
    // precede the check of the day: 29/2/2567 is valid because 2024 is a leap year, though 2567 is
    // not. The day comes before the month unless that is impossible, as in 1/15/2024. PM adds
    // nothing to an hour that is already 15, and 12:00 AM is hour 0.
    ExpectTable([](auto text) { return HelpTool::ParseToDateFormat(text).Format(); },
                {{"2024-01-15 10:20:30", "2024-01-15 10:20:30"},
                 {"04:09:1994 15:00:00 PM", "1994-09-04 15:00:00"},
                 {"15/01/2567 10:20", "2024-01-15 10:20:00"},
                 {"15/01/2024 10:20", "2024-01-15 10:20:00"},
                 {"29/2/2567 1:02:03", "2024-02-29 01:02:03"},
                 {"29/2/2024 1:02:03", "2024-02-29 01:02:03"},
                 {"5/1/2024 3:05 PM", "2024-01-05 15:05:00"},
                 {"5/1/2567 3:05:09 PM", "2024-01-05 15:05:09"},
                 {"5/1/2024 12:00 AM", "2024-01-05 00:00:00"},
                 {"5/1/2024 00:30 AM", "2024-01-05 00:30:00"},
                 {"2567:01:15 9:00", "2024-01-15 09:00:00"},
                 {"24:01:15 9:00:01", "2024-01-15 09:00:01"},
                 {"15/01/2024 10:20 ", "2024-01-15 10:20:00"},
                 {"1/15/2024 10:20", "2024-01-15 10:20:00"},
                 {"2024-01-15T10:20:30", "2024-01-15 10:20:30"},
                 {"2024-01-15", "2024-01-15 00:00:00"}});

    // Well-formed texts fail too when the day or hour does not exist: 2023 has no 29 February,
    // April has 30 days and no hour is 25. The message repeats the input unchanged.
    for (const std::string text : {"", "soon", "2023-02-29 10:00:00", "31/4/2024 10:20", "1/1/2024 25:00", "x:y PM"})
        EXPECT_THAT([&] { HelpTool::ParseToDateFormat(text); },
                    testing::ThrowsMessage<std::invalid_argument>("Invalid date format: " + text));
}

TEST(HelpTool, ShowsDatesAsPeopleReadThem) {
    ExpectTable(HelpTool::ConvertTimeFormat,
                {{"2023-01-05 14:30:00", "Jan 5, 2023 at 2:30 PM"}, {"25/12/2566 9:05", "Dec 25, 2023 at 9:05 AM"}});
    // The Thai form counts years by the Buddhist calendar, 2026 + 543 = 2569, and leaves out the
    // seconds.
    EXPECT_EQ(ShownDate("2026-12-27 14:29:00").th, "27 ธ.ค. 2569 14:29 น.");
}

TEST(HelpTool, NamesKeys) {
    // A number at the end is set apart by a blank, and that blank remains when there is no number.
    // A key in another case, such as LivingRoom, comes back as it was.
    ExpectTable(HelpTool::PrintNameRoom, {{"bedroom2", "Bedroom 2"},
                                          {"bedroom", "Bedroom "},
                                          {"masterbedroom", "Bedroom master"},
                                          {"workingspace", "Working Space"},
                                          {"LivingRoom", "LivingRoom"}});
    // Here the number is dropped instead of shown.
    ExpectTable(HelpTool::PrintNameHouseType,
                {{"singlehome2", "Single Home"}, {"townhome", "Town Home"}, {"Duohome", "Duohome"}});
    ExpectTable(HelpTool::PrintNameFloor, {{"floor2", "Floor 2"}, {"roof", "roof"}});
    // An unknown language gives an empty text, unlike an unknown floor, which is returned
    // unchanged.
    ExpectTable(HelpTool::PrintLanguage, {{"EN", "English"}, {"th", "Thai"}, {"jp", ""}});
    ExpectTable(HelpTool::PrintCategoryWebLink, {{"Living Room Furniture", "living-room-furniture"}});
    // A mesh name may contain several of the words: in Floor_Wall_01 the wall wins over the floor.
    // Case does not matter.
    ExpectTable(HelpTool::CheckTypeMesh,
                {{"Floor_Wall_01", "wall"}, {"FLOOR1", "floor"}, {"Ceiling", "ceilanddeadarea"}, {"Window", "other"}});
    // Accepts the names that CheckTypeMesh gives, so ceilings, which it calls ceilanddeadarea,
    // share the letter w.
    ExpectTable(HelpTool::CheckTypeKey,
                {{"ceilanddeadarea", "w"}, {"Floor", "f"}, {"CurtainLeft", "c"}, {"other", ""}});
}

TEST(HelpTool, TagsAndEscapes) {
    // Everything from a < to the next > on the same line goes, whether it is a tag or not: "1 < 2
    // and 3 > 2" keeps only the two blanks around the gap. A < without its > on that line stays.
    ExpectTable(HelpTool::RemoveFontWeight, {{HelpTool::AddFontWeight("a<b>c", "600"), "ac"},
                                             {"1 < 2 and 3 > 2", "1  2"},
                                             {"a<<b>c>", "ac>"},
                                             {"a <\nb> c <", "a <\nb> c <"}});
    // The last of several weights counts, and text without one has 400.
    ExpectTable(HelpTool::GetFontWeight,
                {{"<font-weight=500><font-weight=600>", "600"}, {"<font-weight=500>", "500"}, {"plain", "400"}});
    // The raw strings hold a backslash and the letters after it, while the wanted ones hold a real
    // soft hyphen. With true, each character is followed by one soft hyphen, and the one already
    // written after the first letter is not doubled.
    ExpectTable([](auto text) { return HelpTool::TitleTextToString(text, true); },
                {{"", ""}, {R"(ห\u00ADอ a)", "ห\u00ADอ\u00AD \u00ADa\u00AD"}});
    ExpectTable([](auto text) { return HelpTool::TitleTextToString(text, false); }, {{R"(a\u00ADbc)", "a\u00ADbc"}});
    // The reverse way: a real soft hyphen becomes its written form.
    ExpectTable(HelpTool::CopyText, {{"a\u00ADb", R"(a\u00ADb)"}});
    ExpectTable(HelpTool::ConvertNewLine, {{R"(a\nb)", "a\r\nb"}});
}

TEST(HelpTool, SpellsTheKeysOfARoom) {
    // The fields are filled by position, so a change to their order in AppDataKey shifts these
    // values. The card key keeps the blank of "Show Unit" in lower case, the save key drops it,
    // and the L stays a capital in both.
    AppDataKey room{"1234", "b1", "p1", "h1", "h9", "Show Unit", 0, "L", "1", "bedroom2", "Zone A"};
    EXPECT_EQ(HelpTool::GetCardKey(room), "b1-p1-h1-show unit-L-bedroom2");
    EXPECT_EQ(HelpTool::GetSaveRefKey(room), "user/1234/save/showunit/b1/p1/h1/bedroom2/L");
    EXPECT_EQ(HelpTool::GetRecontinueKey(room, "Beta"), "Beta/user/1234/data/show unit/b1/p1/h1/bedroom2/L/recontinue");
    EXPECT_EQ(HelpTool::GetSaveAsKey(room, "Beta"), "Beta/user/1234/save/saveas/b1-p1-h1-show unit-L-bedroom2");
    EXPECT_EQ(room_packs::SceneKey(room), "b1-p1-h1-h9-1-L-zonea-bedroom2");

    // Goes there and back: the save key has lost the blanks of the setting, and the card key must
    // regain them, so showunit2 becomes "show unit 2" while modelhome stays one word.
    const auto cardOfPicture = [&](std::string_view setting) {
        room.houseSetting_key = setting;
        return HelpTool::DicManifestKeyToCardKey(HelpTool::GetSaveRefKey(room) + "/K1/saveImage.jpg");
    };
    ExpectTable(cardOfPicture, {{"Show Unit", "b1-p1-h1-show unit-L-bedroom2"},
                                {"Show Unit 2", "b1-p1-h1-show unit 2-L-bedroom2"},
                                {"Model Home", "b1-p1-h1-modelhome-L-bedroom2"}});
    EXPECT_ANY_THROW(HelpTool::DicManifestKeyToCardKey("user/1/save"));

    // Both the word EMPTY and an empty link leave the zone's folder out of the path.
    const auto sceneOf = [&](std::string_view link) { return room.roomLink_key = link, room_packs::Scene(room); };
    ExpectTable(sceneOf, {{"Zone A", "house/h9/room/zonea/bedroom2"},
                          {"EMPTY", "house/h9/room/bedroom2"},
                          {"", "house/h9/room/bedroom2"}});
}

TEST(HelpTool, ComparesVectorsByTwoDecimals) {
    // Both are rounded, not measured by their distance: 1.004 and 1.001 both give 1.00, while
    // 3.006 and 3.004 give 3.01 and 3.00 although they lie closer together.
    EXPECT_TRUE(HelpTool::IsVectorEquals(Vector3{1.004f, 2, 3}, Vector3{1.001f, 2, 3}));
    EXPECT_FALSE(HelpTool::IsVectorEquals(Vector3{1, 2, 3.006f}, Vector3{1, 2, 3.004f}));
    // The second value rounds to minus zero, which has to equal zero.
    EXPECT_TRUE(HelpTool::IsVectorEquals(Vector2{0, 0.004f}, Vector2{0, -0.004f}));
}

TEST(HelpTool, ACollectionOfOneViewIsACopy) {
    JsonTaskCollection all{"K1", {}};
    all.jsonCollection.collection_name = "Bookmark";
    all.jsonCollection.dicJsonCollectionData.Add("sofa").view_key = "Furniture";
    // View keys must match as a whole, so this entry is left out although its key begins with the
    // wanted one.
    all.jsonCollection.dicJsonCollectionData.Add("lamp").view_key = "Furniture-Ceiling";

    const auto part = HelpTool::GetCollectionByViewKey(all, "Furniture");

    EXPECT_EQ(part->keyTask + part->jsonCollection.collection_name, "K1Bookmark");
    EXPECT_TRUE(part->jsonCollection.dicJsonCollectionData.ContainsKey("sofa"));
    EXPECT_EQ(part->jsonCollection.dicJsonCollectionData.Count(), 1u);
    EXPECT_EQ(all.jsonCollection.dicJsonCollectionData.Count(), 2u);
}

}  // namespace
