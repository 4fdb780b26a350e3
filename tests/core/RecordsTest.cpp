/*
 * Checks that records survive being written and read again, and what reading does beyond copying:
 * it fills in defaults, tells null from empty and brings collections into line with the catalogue.
 * For the stored forms, StoredExamples loads one example per record from a text file, and
 * ExpectStoredForms runs each through the type of the same name. The other tests build small
 * records by hand and look at single rules, such as fingerprints, result groups and packs.
 */
#include "core/records/CatalogueSources.h"
#include "core/records/Collections.h"
#include "core/records/Designs.h"
#include "core/records/JsonEvent.h"
#include "core/records/PageAssets.h"
#include "core/records/RoomAssets.h"
#include "core/records/SelectView.h"
#include "core/records/System.h"
#include "core/records/WebApi.h"
#include "engine/assets/Pack.h"
#include "engine/assets/PackWriter.h"
#include "tests/support/CoreTest.h"

#include <regex>

namespace {

using testing::ElementsAre;
using Records = test::CoreTest;

/// By record, with the examples of the records inside filled in.
std::map<std::string, std::string> StoredExamples() {
    // An @ and a name stand for the example of that record, so with "A {}" above it, the line "B
    // [@A]" is stored as "[{}]".
    static const std::regex inner(R"(@(\w+))");
    std::map<std::string, std::string> examples;
    const std::string file = engine::files::ReadText(test::ProjectFolder() / "tests/core/records.txt");
    for (const std::string& line : engine::Split(engine::Trim(file), "\n")) {
        if (line.starts_with('#')) continue;
        std::string rest = line.substr(line.find(' ') + 1), json;
        // What is inserted was itself filled in when its line was read, so it is not searched
        // again. Hence a record must stand below those it contains, or at() throws. The suffix is
        // copied into a new string before rest changes, because found points into rest.
        for (std::smatch found; std::regex_search(rest, found, inner); rest = found.suffix())
            json += found.prefix().str() + examples.at(found[1]);
        examples[line.substr(0, line.find(' '))] = json + rest;
    }
    return examples;
}

/// Empty where both are the same. The texts are long, and differ in a field or two.
std::string FromFirstDifference(const std::string& written, const std::string& stored) {
    if (written == stored) return "";
    // Where one text is the beginning of the other, this is the length of the shorter, so both
    // calls of substr below remain in range.
    const std::size_t at = std::ranges::mismatch(written, stored).in1 - written.begin();
    // Shows up to 40 characters before the difference. The smaller value is subtracted because the
    // type has no sign: at 12 the start is 0, at 100 it is 60.
    const std::size_t start = at - std::min<std::size_t>(at, 40);
    return fmt::format("written: …{:.200}…\n stored: …{:.200}…", written.substr(start), stored.substr(start));
}

template <class... Record> void ExpectStoredForms(std::string_view names) {
    const auto examples = StoredExamples();
    // Turning the macro's arguments into text makes each line break between them a single blank,
    // so this separator also fits a list over many lines.
    const List<std::string> each = engine::Split(names, ", ");
    // Catches an example whose record is not in the list; the reverse case, a listed record
    // without an example, makes at() throw below.
    EXPECT_EQ(each.size(), examples.size());
    // The plus turns each lambda into a plain function pointer. Without it every lambda would have
    // its own type and they could not share an array. The functions stand in the order of the
    // names, so one index serves both.
    const std::array types{+[](const std::string& json) { return engine::Write(engine::Read<Record>(json)); }...};
    for (std::size_t index = 0; index < each.size(); ++index)
        ASSERT_EQ(FromFirstDifference(types[index](examples.at(each[index])), examples.at(each[index])), "")
            << each[index] << " is not written as in tests/core/records.txt";
}
// Types and names come from the same list and cannot drift apart. A type with a comma in it would
// be cut in two.
#define EXPECT_STORED_FORMS(...) ExpectStoredForms<__VA_ARGS__>(#__VA_ARGS__)

// The texts are compared to the letter, so a changed order of fields or another spelling of a
// number fails as well.
TEST_F(Records, EachIsReadAndWrittenInItsStoredForm) {
    EXPECT_STORED_FORMS(
        JsonDicListString, JsonBrandProjectStructure, JsonProjectStructure, JsonHouseStructure, JsonRoomStructure,
        JsonHouseTypeStructure, JsonTypeStructure, JsonZoneStructure, JsonProductPiority, JsonCollectionData,
        JsonCollection, JsonTaskCollection, JsonCollectionSorting, JsonMaterialValue, JsonProductValue, JsonSaveValue,
        JsonSaveAsSorting, JsonAssetManifest, JsonControlAsset, JsonDeleteAsset, JsonDownloadAsset, JsonVersion,
        JsonAllVersion, JsonProductPrice, JsonRenderAsset, JsonRenderSorting, JsonTaskPrice, ProductTransaction,
        JsonServerProcessInfo, JsonTutorialDic, JsonAboutUs, JsonPlaceResultGeometryLocation,
        JsonPlaceResultGeometryViewport, JsonPlaceResultGeometry, JsonPlaceResultAddressComponents,
        JsonPlaceResultReviews, JsonPlaceResults, JsonPlaceDetails, JsonProductPhoto, JsonMaterial, JsonStyle,
        JsonMasterColor, JsonMasterView, JsonMasterCategory, JsonProductSize, JsonSubCategory, JsonStatus, JsonVendor,
        JsonBrandProjectPhoto, JsonBrandProject, JsonProjectPhoto, JsonProject, JsonRoomStyle, JsonHouseSetting,
        JsonHousePhoto, JsonHouse, JsonRoomSize, JsonRoomPhoto, JsonRoom, JsonInspiration, JsonZone,
        JsonCameraComponent, JsonCamera, JsonPostProcessing, BrandProjectStructure, ProjectStructure, AppDataKey,
        AppDataName, JsonSystemApp, JsonAllTrendFirebase, UserJson, JsonUserTutorial, JsonUserInformation, TokenJson,
        ErrorsJson, LoginReceiverJson, ChangePasswordJson, JsonTrendEvent, JsonAllTrendEvent, JsonEmailInfo,
        JsonAllBrandProject, JsonAllProject, JsonAllHouse, JsonAllRoom, JsonAllRoomStyle, JsonAllInspiration,
        JsonAllSubCategory, JsonAllZone, JsonBrandProjectAsset, JsonProjectAsset, JsonHouseAsset, JsonRoomAsset,
        JsonControlProject, JsonDefaultValue, JsonTaskDefaultValue, JsonSaveAs, JsonTaskSaveAs, JsonDicTaskSaveAs,
        JsonCardInfo, JsonUserValue, JsonRenderInfo, JsonRender, JsonTaskRender, JsonPdfExport, JsonTransaction,
        JsonProductDetail, JsonProduct, JsonDefaultRoomData, JsonDefaultRoomSide, JsonDefaultRoom, JsonDefaultHouse,
        JsonRecommend, JsonAllRecommend, JsonAllProduct, JsonControlProduct, JsonZimbrel, ProductObject,
        ProductCategory, ViewCategory, JsonEvent);
}

TEST_F(Records, AnOrderSurvivesTheDatabaseDroppingItsEmptyGroups) {
    JsonRender order;
    // All groups are added, but only LQ gets a file, so the others are the empty ones that reading
    // has to put back for the texts to match.
    for (const std::string_view group : JsonRenderAsset::groups) order.dicRenderAsset.Add(std::string(group));
    order.dicRenderAsset["LQ"].dicAssetManifest.Add("a.jpg").assetByteLength = 5;
    services.Write("order", engine::Write(order));

    EXPECT_EQ(engine::Write(JsonRender::CreateFromJSON(services.Read("order"))), engine::Write(order));
}

TEST_F(Records, WhatATextLeavesOutKeepsItsDefault) {
    const auto information = JsonUserInformation::CreateFromJSON("{}");
    EXPECT_TRUE(information.renderNoti_isOn);
    EXPECT_EQ(information.language_key, "EN");
    // The date is read but not written by ToString, while the absent token type appears as an
    // empty text.
    EXPECT_EQ(engine::Read<TokenJson>(R"({"expires_at":"2030-01-01","access_token":"t"})").ToString(),
              R"({"access_token":"t","token_type":""})");
}

// The length 5000000000 is above 4294967295, the most that 32 bits can hold. The two bucket names,
// null and empty, must each come back as they were.
TEST_F(Records, TheManifestFileIsAPlainObjectThatTellsNullFromEmpty) {
    const std::string text =
        R"({"a/b":{"assetName":"b","assetHash":"h","assetByteLength":5000000000,"s3Bucket_name":null,"isUpdated":false},)"
        R"("c":{"assetName":"c","assetHash":"","assetByteLength":1,"s3Bucket_name":"","isUpdated":true}})";
    EXPECT_EQ(WriteManifestText(ReadManifestText(text)), text);
    EXPECT_EQ(WriteManifestText({}), "{}");
    // A null name and an unknown field with a list in it are passed over without losing the length
    // between them.
    EXPECT_EQ(ReadManifestText(R"({"d":{"assetName":null,"assetByteLength":2,"other":[]}})")["d"].assetByteLength, 2);
    // A text that breaks off is an error, not a shorter manifest.
    EXPECT_ANY_THROW(ReadManifestText(text.substr(0, 40)));
}

TEST_F(Records, DesignsAreTheSameThatShowTheSameRoom) {
    const JsonDefaultValue design{.materials = {{.object_key = "wall1", .material_key = "paint"}},
                                  .products = {{.original_sku = "SOFA"}}};
    JsonDefaultValue later = design, painted = design, moved = design;
    // Date and user say nothing about how the room looks, so they stay out of the fingerprint; a
    // material or a position changes it.
    later.updated_date = later.user_key = "another";
    painted.materials[0].material_key = "paper";
    moved.products[0].position.x = 1;
    EXPECT_EQ(Fingerprint(later), Fingerprint(design));
    EXPECT_NE(Fingerprint(painted), Fingerprint(design));
    EXPECT_NE(Fingerprint(moved), Fingerprint(design));
}

TEST_F(Records, ACollectionFollowsTheCatalogue) {
    AddProduct("SF1", 100).productDetails[0].productDetailPhotos.emplace_back().photoAmount = 3;
    AddProduct("WP1", 100).view.viewNameEN = "Material-Wallpaper";
    Catalogue().jsonControlProject.dicJsonInspiration.Add("IN1").inspirationSku = "IN1";
    JsonCollection stored;
    // Five entries go in and three remain: "gone" is not in the catalogue, and "sf1" gets no entry
    // beside SF1. Each starts with a stale picture that reading has to replace.
    for (const std::string key : {"gone", "SF1", "sf1", "WP1", "IN1"})
        stored.dicJsonCollectionData.Add(key, {key, key, "", key == "IN1" ? "inspiration" : "Furniture", {"stale"}});

    const auto entries = JsonCollection::CreateFromJSON(engine::Write(stored), Catalogue()).dicJsonCollectionData;

    EXPECT_EQ(entries.Count(), 3u);
    // Three photos give three keys, in lower case, of which the first has no number.
    EXPECT_THAT(entries["SF1"].image_keys,
                ElementsAre("product/qp/image/sf1", "product/qp/image/sf1-2", "product/qp/image/sf1-3"));
    // The catalogue's view decides the folder, not the stored word Furniture.
    EXPECT_THAT(entries["WP1"].image_keys, ElementsAre("material/image/wp1"));
    EXPECT_THAT(entries["IN1"].image_keys, ElementsAre("inspiration/image/in1/in1-1"));
}

TEST_F(Records, ResultFilesAreSortedByTheirNames) {
    // The first name contains both 360 and HQ, and 360 wins; a name without a mark falls to LQ.
    // Only the first pair needs its type written, as the others take it from there.
    for (const auto [name, group] : {std::pair{"Zimbrel-360-HQ.jpg", "360"},
                                     {"Zimbrel-PDF.pdf", "PDF"},
                                     {"p1-HQ.jpg", "HQ"},
                                     {"p1-SQ.jpg", "SQ"},
                                     {"p1.png", "LQ"}})
        EXPECT_EQ(JsonRenderAsset::GroupOf(name), group) << name;
}

TEST_F(Records, ResettingTheSelectionKeepsOnlyTheUser) {
    data->appDataKey.ResetValue();
    // The seventh field goes back to -1, not 0. The extra parentheses keep the commas between the
    // braces from splitting the macro's arguments.
    EXPECT_EQ(data->appDataKey, (AppDataKey{"7", "", "", "", "", "", -1, "", "", "", ""}));
}

TEST_F(Records, ARecordInAPackBringsItsAssets) {
    const auto answer = MakeShared<engine::TextAsset>();
    answer->text = "Tap the sofa.";
    const auto menu = MakeShared<HamburgerMenuSO>();
    menu->jsonHamburgerMenu.jsonHelp.jsonHelpInfos.emplace_back().answer_asset_en = answer;

    // Only the menu is handed over, so the answer's text can be in the pack only because the menu
    // refers to it.
    const auto read = engine::Pack::Open(engine::WritePack({menu}))->First<HamburgerMenuSO>();

    EXPECT_EQ(read->jsonHamburgerMenu.jsonHelp.jsonHelpInfos[0].answer_asset_en->text, "Tap the sofa.");
}

}  // namespace
