#include "core/helpers/HelpTool.h"
#include "delivery/FirebaseRoomDataManagement.h"
#include "delivery/FirebaseSaveAsManagement.h"
#include "designs/ProductController.h"
#include "designs/SaveAsController.h"
#include "engine/input/Input.h"
#include "engine/pictures/RenderTexture.h"
#include "engine/ui/Element.h"
#include "engine/ui/Hand.h"
#include "engine/ui/Phrase.h"
#include "room/editing/touch/TouchController.h"
#include "room/editing/undo/UndoController.h"
#include "tests/support/SceneTest.h"

namespace {

namespace hand = engine::hand;
using testing::ElementsAre, testing::HasSubstr, testing::IsEmpty, testing::StartsWith;

class Witness : public engine::Component {
public:
    void OnEnable() override { ++timesSeen; }
    int timesSeen = 0;
};

class SavedDesigns : public test::SceneTest {
protected:
    void SetUp() override {
        Zimbrel_Zaduv::FirebaseSaveAsManagement::instance->SetUser();
        Enter("livingroom", "L", {.products = {Item("SOFA", {0.123f, 0, 2})}});
    }

    /// Up to the last tap.
    void BeginSave(const std::string& name) {
        Use("More"), Use("Commands/Save");
        if (hand::Find("Choosing/New")) Use("Choosing/New");
        hand::Type("Naming/Name", name);
        Use("Naming/Create");
    }
    void Save(const std::string& name) { BeginSave(name), Pass(1); }
    void OpenList(const std::string& entry) { Use("More"), Use("Commands/" + entry), Pass(0.5); }
    static std::string Row(const std::string& name) { return "Designs/\"" + name + "\""; }
    void Overwrite(const std::string& name) { OpenList("Save"), Use(Row(name)), Use("Choosing/Done"), Pass(1); }
    /// While saving, only the chosen row has dots.
    void Delete(const std::string& name) {
        OpenList("Save"), Use(Row(name)), Use("Designs/Dots"), Use("SaveAsMenu/Delete"), Use("DeleteDesign/Confirm");
        Pass(1);
    }

    void Refuse(std::string method, std::string part) {
        services.intercept = [=](const engine::HttpRequest& request) -> std::optional<engine::TransferEnd> {
            if (request.method != method || !engine::Contains(request.url, part)) return {};
            return test::MemoryServices::Reply(403, R"({"error":"Permission denied"})");
        };
    }

    List<JsonTaskSaveAs> Kept() {
        if (services.Read(card) == "null") return {};
        return services.ReadAs<JsonCardInfo>(card).jsonDicTaskSaveAs.dicJsonTaskSaveAs.Values();
    }
    std::vector<std::string> Names() {
        std::vector<std::string> names;
        for (const JsonTaskSaveAs& design : Kept()) names.push_back(design.jsonSaveAs.saveAs_name);
        return names;
    }
    std::optional<std::string> PictureOf(const JsonTaskSaveAs& design) {
        return services.Object("Upload/Production/user/7/save/default/b1/p1/h1/livingroom/L/" + design.keyTask +
                               "/saveImage.jpg");
    }
    int TimesToldSaved() { return int(std::ranges::count(Lines(), "Show Response Popup : Design saved")); }

    const std::string card = "Production/user/7/save/saveas/b1-p1-h1-default-L-livingroom";
};

TEST_F(SavedDesigns, AreSavedRenamedLoadedToTheByteAndDeleted) {
    const std::string first = Design();
    Save("Calm");
    Place("STOOL");
    Save("Busy");
    EXPECT_FALSE(user->roomChanged());
    const JsonTaskSaveAs calm = Kept()[0];
    EXPECT_EQ(std::ssize(PictureOf(calm).value()), calm.jsonSaveAs.dicAssetManifest.Values()[0].assetByteLength);

    OpenList("Save"), Use("Designs/Dots"), Use("SaveAsMenu/Rename");
    hand::Type("RenameDesign/Name", " ");
    Use("RenameDesign/Confirm");
    EXPECT_TRUE(hand::Find("RenameDesign/Warning"));
    hand::Type("RenameDesign/Name", " Lively ");
    Use("RenameDesign/Confirm"), Pass(1);
    EXPECT_THAT(Names(), ElementsAre("Calm", "Lively"));
    EXPECT_THAT(hand::Read("Designs"), HasSubstr("Lively"));
    Use("DesignsSheet/Close");

    OpenList("Load"), Use(Row("Calm")), Use("Choosing/Done"), Pass(1);
    EXPECT_EQ(Design(), first);
    EXPECT_EQ(History().undoRunner(), 0);
    EXPECT_FALSE(user->roomChanged());

    Delete("Calm");
    EXPECT_THAT(Names(), ElementsAre("Lively"));
    EXPECT_FALSE(PictureOf(calm));
    EXPECT_EQ(services.Read("Production/saveas/" + calm.keyTask), "null");
}

TEST_F(SavedDesigns, ALoadedOneIsStoredInTheRoomWithItsFirstEdit) {
    Save("Calm");
    const std::string calm = Design();
    Place("STOOL");
    const std::string newer = Design();
    OpenList("Load"), Use(Row("Calm")), Use("Choosing/Done"), Pass(1);
    EXPECT_EQ(Design(), calm);
    EXPECT_EQ(StoredDesign(), newer) << "also what was still in her hand";
    const Product rug = Place("RUG");
    Pass(0.3);
    EXPECT_TRUE(rug);
    Touch().ResetCurrentITouchable(false);
    EXPECT_EQ(StoredDesign(), Design());
    EXPECT_THAT(StoredDesign(), testing::Not(HasSubstr("STOOL")));
}

TEST_F(SavedDesigns, TheTickIsAtWhatTheRoomShows) {
    const auto sizes = [this] {
        std::vector<std::size_t> all;
        for (const JsonTaskSaveAs& design : Kept()) all.push_back(design.jsonSaveAs.jsonDefaultValue.products.size());
        return all;
    };
    Save("Calm");
    Put("RUG", {});
    Save("Busy");
    OpenList("Load"), Use(Row("Calm")), Use("DesignsSheet/Close");  // she thinks better of it
    Put("STOOL", {1, 0, 0});
    OpenList("Load");
    EXPECT_EQ(SaveAsController::instance->current_saveAs, "") << "one tap more, and the stool would be gone";
    Use("DesignsSheet/Close");
    Use("Name/Back"), Use("SaveReminder/Save");
    EXPECT_EQ(SaveAsController::instance->current_saveAs, "") << "she was asked for a name, not for the busy one";
    Use("DesignsSheet/Close");
    OpenList("Save"), Use("Choosing/Done"), Pass(1);
    EXPECT_THAT(sizes(), ElementsAre(1, 3));

    Finish(Zimbrel_Zaduv::FirebaseRoomDataManagement::instance->GetFirebaseRoomJsonValue(data->appDataKey));
    services.Write(HelpTool::GetRecontinueKey(data->appDataKey, settings->appInfo->applicationType),
                   engine::Write(JsonDefaultValue{.products = {Item("STOOL", {})}}));
    Pass(5);
    OpenList("Save");
    EXPECT_EQ(SaveAsController::instance->current_saveAs, "") << "it is neither of them";
}

TEST_F(SavedDesigns, AFailureAtAnyStepLeavesTheEarlierOnesAndIsNoSuccess) {
    Save("Calm");
    const std::string before = services.Read(card), registry = services.Read("Production/saveas");
    const auto picture = PictureOf(Kept()[0]);
    data->saveas_texture = MakeShared<engine::RenderTexture>(64, 48);  // the next picture is another
    Place("STOOL");

    const std::pair<const char*, const char*> steps[] = {
        {"PUT", "saveImage.jpg"}, {"GET", "save/saveas/b1"}, {"PUT", "save/saveas/b1"}};
    std::size_t failures = 0;
    for (const auto& [method, part] : steps)
        for (const bool isNew : {true, false}) {
            SCOPED_TRACE(fmt::format("{} {}, new: {}", method, part, isNew));
            Refuse(method, part);
            isNew ? Save("Busy") : Overwrite("Calm");
            Pass(2);
            ASSERT_EQ(ResultPopups().size(), ++failures);
            EXPECT_THAT(ResultPopups().back(), StartsWith("The design was not saved"));
            EXPECT_EQ(services.Read(card), before);
            EXPECT_EQ(services.Read("Production/saveas"), registry);
            EXPECT_TRUE(PictureOf(Kept()[0]) == picture);
            EXPECT_EQ(SaveAsController::instance->jsonDicTaskSaveAs.dicJsonTaskSaveAs.Count(), 1);
            EXPECT_TRUE(user->roomChanged());
        }
    EXPECT_EQ(TimesToldSaved(), 1);
    TakeErrors();
}

TEST_F(SavedDesigns, OneThatIsStoredAlthoughAPageHasComeInTheAnswersPlaceKeepsItsPicture) {
    services.intercept = [this](const engine::HttpRequest& request) -> std::optional<engine::TransferEnd> {
        if (request.method != "PUT" || !engine::Contains(request.url, "save/saveas/b1")) return {};
        services.Write(card, request.body);
        return engine::TransferEnd{.failure = "a page", .trouble = engine::Trouble::Impostor};
    };
    Save("Calm");
    Pass(2);
    EXPECT_THAT(ResultPopups(), ElementsAre(StartsWith("The design was not saved")));
    EXPECT_TRUE(PictureOf(Kept().at(0)));
    TakeErrors();
}

TEST_F(SavedDesigns, WhoForgetsTheNameCanTypeItAtOnceAndKeysLeaveTheRoomBehindAlone) {
    Place("STOOL");
    const std::string design = Design();
    OpenList("Save"), Use("Naming/Create");
    EXPECT_TRUE(hand::Find("Naming/Warning"));
    engine::input.TypeText("Calm"), Pass(0.1);
    EXPECT_EQ(hand::Read("Naming/Name"), "Calm");

    Use("DesignsSheet/Head/Title"), HitKey('N');  // an undo, where nothing covers the room
    EXPECT_EQ(Design(), design);
    Use("Naming/Create"), Pass(1);
    EXPECT_THAT(Names(), ElementsAre("Calm"));
}

TEST_F(SavedDesigns, APictureThatCannotBeTakenEndsTheSave) {
    Cameras().saveAsCam_key = "none";
    Save("Calm");
    EXPECT_THAT(ResultPopups(), ElementsAre(StartsWith("The design was not saved")));
    EXPECT_THAT(Names(), IsEmpty());
    EXPECT_FALSE(hub->screenOverlay_panel->IsActive());
    TakeErrors();
}

TEST_F(SavedDesigns, ThoseThatTheLookUpMissedAreNotWrittenOver) {
    JsonCardInfo elsewhere;
    elsewhere.jsonDicTaskSaveAs.dicJsonTaskSaveAs.Add("k1", {"k1", {.saveAs_name = "From the tablet"}});
    services.Write(card, engine::Write(elsewhere));
    services.hold = [](const engine::HttpRequest& request) { return engine::Contains(request.url, "save/saveas"); };
    Use("More"), Use("Commands/Save"), Pass(6);
    hand::Type("Naming/Name", "Calm");
    services.hold = {};
    Use("Naming/Create"), Pass(1);
    EXPECT_THAT(Names(), ElementsAre("From the tablet", "Calm"));
}

TEST_F(SavedDesigns, TwoDevicesThatSaveInTheSameMomentBothKeepTheirDesign) {
    JsonCardInfo elsewhere;
    elsewhere.jsonDicTaskSaveAs.dicJsonTaskSaveAs.Add("k1", {"k1", {.saveAs_name = "From the tablet"}});
    bool hasCrossed = false;
    services.intercept = [&](const engine::HttpRequest& request) -> std::optional<engine::TransferEnd> {
        const bool isOurs = request.method == "PUT" && engine::Contains(request.url, "save/saveas/b1");
        if (isOurs && !std::exchange(hasCrossed, true)) services.Write(card, engine::Write(elsewhere));
        return {};
    };
    Save("Calm");
    EXPECT_THAT(Names(), testing::UnorderedElementsAre("From the tablet", "Calm"));
    EXPECT_EQ(TimesToldSaved(), 1);
}

TEST_F(SavedDesigns, TheListHasWhatTheFeedsCopyLacks) {
    Save("Calm");
    auto stored = services.ReadAs<JsonCardInfo>(card);
    data->jsonUserValue.dicJsonCard_saveas.Set(HelpTool::GetCardKey(data->appDataKey), stored);
    stored.jsonDicTaskSaveAs.dicJsonTaskSaveAs.Add(
        "k1", {"k1", {.saveAs_name = "From the tablet", .updated_at = "2100-01-05 10:00:00"}});
    services.Write(card, engine::Write(stored));
    OpenList("Load");
    EXPECT_THAT(hand::Read("Designs"), testing::ContainsRegex("From the tablet.*Calm")) << "the newest first";
    TakeErrors();  // it has no picture
}

TEST_F(SavedDesigns, ThoseThatAnotherDeviceDeletesLeaveTheList) {
    Save("Calm"), Save("Busy");
    const auto remove = [&](const char* name) {
        auto stored = services.ReadAs<JsonCardInfo>(card);
        auto& designs = stored.jsonDicTaskSaveAs.dicJsonTaskSaveAs;
        for (const auto& [key, design] : DictionaryOfStringAndJsonTaskSaveAs(designs))
            if (design.jsonSaveAs.saveAs_name == name) designs.Remove(key);
        services.Write(card, designs.IsEmpty() ? "null" : engine::Write(stored));
    };
    OpenList("Save"), Use(Row("Busy")), Use("Designs/Dots"), Use("SaveAsMenu/Rename");
    remove("Busy");
    hand::Type("RenameDesign/Name", "Lively");
    Use("RenameDesign/Confirm"), Pass(1);
    EXPECT_THAT(ResultPopups(), ElementsAre(StartsWith("The design was not renamed")));
    EXPECT_THAT(hand::Read("Designs"), testing::AllOf(HasSubstr("Calm"), testing::Not(HasSubstr("Busy"))));
    Use("DesignsSheet/Close");

    remove("Calm");
    OpenList("Save");
    EXPECT_FALSE(hand::Find("Designs"));
    Use("Naming/Cancel"), Pass(0.5);
    Save("New");
    EXPECT_THAT(Names(), ElementsAre("New"));
    TakeErrors();
}

TEST_F(SavedDesigns, OneThatArrivesWhileTheNextIsNamedIsInTheList) {
    services.hold = [](const engine::HttpRequest& request) { return engine::Contains(request.url, "saveImage"); };
    BeginSave("Late"), Pass(9);
    OpenList("Save");
    services.hold = {};
    Pass(2);
    Use("Naming/Cancel"), Pass(0.5);
    EXPECT_THAT(hand::Read("Designs"), HasSubstr("Late"));
}

TEST_F(SavedDesigns, OneThatArrivesWhileAnotherIsChosenLeavesTheChoiceAlone) {
    Save("Calm");
    services.hold = [](const engine::HttpRequest& request) { return engine::Contains(request.url, "saveImage"); };
    BeginSave("Late"), Pass(9);
    Place("STOOL");
    OpenList("Save"), Use(Row("Calm"));
    services.hold = {};
    Pass(2);
    Use("Choosing/Done"), Pass(1);
    ASSERT_THAT(Names(), ElementsAre("Calm", "Late"));
    EXPECT_EQ(Kept()[0].jsonSaveAs.jsonDefaultValue.products.size(), 2u);
    EXPECT_EQ(Kept()[1].jsonSaveAs.jsonDefaultValue.products.size(), 1u);
}

TEST_F(SavedDesigns, TheTickIsAtTheNewOneAlsoAfterASlowSave) {
    Save("Calm");
    services.hold = [](const engine::HttpRequest& request) { return engine::Contains(request.url, "saveImage"); };
    BeginSave("Late"), Pass(9);
    Place("STOOL");
    services.hold = {};
    Pass(2);
    OpenList("Save");
    EXPECT_EQ(SaveAsController::instance->current_saveAs, Kept()[1].keyTask);
}

TEST_F(SavedDesigns, WhatAnotherDeviceHasSavedOverTheSameOneIsKeptAside) {
    const auto saveAgain = [&] { OpenList("Save"), Use("Choosing/Done"), Pass(1); };
    Save("Calm");
    OpenList("Load"), Use(Row("Calm")), Use("Choosing/Done"), Pass(1);
    Place("STOOL"), saveAgain();
    Place("RUG"), saveAgain();
    EXPECT_THAT(Names(), ElementsAre("Calm")) << "nobody has missed that";

    const auto saveThere = [&] {
        auto stored = services.ReadAs<JsonCardInfo>(card);
        JsonDefaultValue& design =
            stored.jsonDicTaskSaveAs.dicJsonTaskSaveAs[Kept()[0].keyTask].jsonSaveAs.jsonDefaultValue;
        design.products.at(0).position.y += 1;
        services.Write(card, engine::Write(stored));
        return Fingerprint(design);
    };
    SaveAsController::instance->saveas_limit = 1;
    for (int copies : {1, 2, 2}) {
        const std::string theirs = saveThere();
        Place("STOOL");
        const std::string ours = Fingerprint(Zimbrel_Zaduv::ProductController::Snapshot());
        saveAgain();
        ASSERT_EQ(Kept().Count(), 1 + copies);
        EXPECT_EQ(Fingerprint(Kept()[0].jsonSaveAs.jsonDefaultValue), ours);
        const JsonSaveAs copy = Kept().back().jsonSaveAs;
        EXPECT_EQ(copy.saveAs_name, "Before it was replaced");
        EXPECT_EQ(Fingerprint(copy.jsonDefaultValue), theirs);
        EXPECT_TRUE(copy.dicAssetManifest.IsEmpty()) << "who deletes it would delete the other one's picture";
    }

    SaveAsController::instance->saveas_limit = 5;
    Save("Busy");
    saveThere();
    Overwrite("Calm");
    EXPECT_EQ(Kept().Count(), 4) << "she has chosen to replace it";
    TakeErrors();  // what is kept aside has no picture
}

TEST_F(SavedDesigns, TheTickedOneIsInSightAlsoInALongList) {
    SaveAsController::instance->saveas_limit = 12;
    for (int number = 1; number <= 10; ++number) Save(fmt::format("Number {}", number));
    OpenList("Load");
    SaveAsController::instance->SelectSaveAs(Kept()[0].keyTask);
    Use("Choosing/Done"), Pass(1);
    OpenList("Save"), Pass(1);
    EXPECT_TRUE(hand::Find(Row("Number 1"))) << "\"Save\" takes its place";
}

TEST_F(SavedDesigns, SlowSavesKeepTheirOwnNameDesignAndRoom) {
    services.hold = [](const engine::HttpRequest& request) { return engine::Contains(request.url, "saveImage"); };
    BeginSave("One"), Pass(9);
    Place("STOOL");
    BeginSave("Two"), Pass(9);
    EXPECT_THAT(ResultPopups(), testing::Each(StartsWith("Not saved yet")));
    EXPECT_EQ(TimesToldSaved(), 0);

    Enter("bedroom1");
    Place("RUG"), Pass(1);
    OpenList("Save"), Use("DesignsSheet/Close");  // by now the dialog is the bedroom's
    ASSERT_TRUE(user->roomChanged());
    services.hold = {};
    Pass(2);
    ASSERT_THAT(Names(), ElementsAre("One", "Two"));
    EXPECT_EQ(Kept()[0].jsonSaveAs.jsonDefaultValue.products.size(), 1u);
    EXPECT_EQ(Kept()[1].jsonSaveAs.jsonDefaultValue.products.size(), 2u);
    EXPECT_TRUE(user->roomChanged());
    Use("More"), Use("Commands/Load");
    EXPECT_FALSE(hand::Find("Designs"));  // the bedroom has none
}

TEST_F(SavedDesigns, ALateSaveBringsBackNoneThatWasDeletedSince) {
    Save("Calm");
    services.hold = [](const engine::HttpRequest& request) { return engine::Contains(request.url, "saveImage"); };
    Overwrite("Calm"), Pass(9);
    Delete("Calm");
    services.hold = {};
    Pass(2);
    EXPECT_THAT(Names(), IsEmpty());
    TakeErrors();  // the picture took long
}

TEST_F(SavedDesigns, ASaveOverOneThatIsStillBeingDeletedIsKept) {
    Save("Calm");
    services.hold = [](const engine::HttpRequest& request) { return request.method == "DELETE"; };
    Delete("Calm"), Pass(9);
    Use("DesignsSheet/Close"), Pass(1);
    Overwrite("Calm");
    services.hold = {};
    Pass(5);
    ASSERT_THAT(Names(), ElementsAre("Calm"));
    EXPECT_TRUE(PictureOf(Kept()[0]));
}

TEST_F(SavedDesigns, ALateDeletionOrNewNameIsCalledWhatItIs) {
    Save("Calm"), Save("Busy");
    services.hold = [](const engine::HttpRequest& request) { return request.method == "PUT"; };
    OpenList("Save"), Use(Row("Calm")), Use("Designs/Dots"), Use("SaveAsMenu/Rename");
    hand::Type("RenameDesign/Name", "Lively");
    Use("RenameDesign/Confirm"), Pass(9);
    Use("DesignsSheet/Close"), Pass(1);
    Delete("Busy"), Pass(9);
    EXPECT_THAT(ResultPopups(),
                ElementsAre(StartsWith("The new name is being saved"), StartsWith("The design is being deleted")));
}

TEST_F(SavedDesigns, OneThatIsStoredIsNotCalledLateWhileTheFeedsCopyIs) {
    services.hold = [](const engine::HttpRequest& request) { return engine::Contains(request.url, "user_log"); };
    BeginSave("Calm"), Pass(7);
    EXPECT_EQ(TimesToldSaved(), 1);
    EXPECT_THAT(ResultPopups(), IsEmpty());
    services.hold = {};
    Pass(3);
    EXPECT_THAT(services.Read("Production/user/7/user_log/dicJsonCard_saveas"), HasSubstr("Calm"));
}

TEST_F(SavedDesigns, TheScreenSaysWhileItsPicturesAreTaken) {
    const auto words = hub->screenOverlay_panel->AddChild("TakingPictures");
    words->SetActive(false);
    const auto witness = words->Add<Witness>();
    Save("One");
    EXPECT_EQ(witness->timesSeen, 1);
    EXPECT_FALSE(words->IsActive());
}

TEST_F(SavedDesigns, AnEditDuringASlowSaveIsStillToBeSaved) {
    services.hold = [](const engine::HttpRequest& request) { return engine::Contains(request.url, "saveImage"); };
    BeginSave("One");
    Place("STOOL"), Pass(1);
    services.hold = {};
    Pass(2);
    ASSERT_THAT(Names(), ElementsAre("One"));
    EXPECT_TRUE(user->roomChanged());
}

TEST_F(SavedDesigns, DeletingTakesTheRecordFirstAndOnlyTheUsersOwnPictures) {
    Save("Calm");
    auto stored = services.ReadAs<JsonCardInfo>(card);
    const JsonTaskSaveAs calm = Kept()[0];
    const std::string foreign = "user/8/save/k/saveImage.jpg";
    stored.jsonDicTaskSaveAs.dicJsonTaskSaveAs[calm.keyTask].jsonSaveAs.dicAssetManifest.Add(
        foreign, calm.jsonSaveAs.dicAssetManifest.Values()[0]);
    services.Write(card, engine::Write(stored));
    services.PutObject("Upload/Production/" + foreign, "a neighbour's");

    services.intercept = [](const engine::HttpRequest& request) -> std::optional<engine::TransferEnd> {
        if (request.method == "GET" || !engine::Contains(request.url, "save/saveas")) return {};
        return test::MemoryServices::Reply(403);
    };
    Delete("Calm");
    EXPECT_THAT(ResultPopups(), ElementsAre(StartsWith("The design was not deleted")));
    EXPECT_TRUE(PictureOf(calm));
    Use("DesignsSheet/Close");
    TakeErrors();

    services.intercept = {};
    Delete("Calm");
    EXPECT_EQ(services.Read(card), "null");
    EXPECT_FALSE(PictureOf(calm));
    EXPECT_TRUE(services.Object("Upload/Production/" + foreign));
    EXPECT_FALSE(hand::Find("DesignsSheet/Panel"));
}

TEST_F(SavedDesigns, NamesAreShownAsTypedAndAFullRoomTakesNoMore) {
    const std::vector<std::string> names{std::string(80, 'W'), "<b>big</b> <size=300>&", "ห้องนั่งเล่น 🛋"};
    SaveAsController::instance->saveas_limit = 3;
    for (const std::string& name : names) Save(name), Pass(1);
    EXPECT_EQ(Names(), names);

    OpenList("Save");
    for (const std::string& name : names) EXPECT_THAT(hand::Read("Designs"), HasSubstr(name));
    const engine::Element& longest = *hand::Find(Row(names[0]));
    EXPECT_LT(longest.Size().x, hand::Find("Designs")->Size().x);
    EXPECT_LT(longest.Size().y, 120);
    EXPECT_FALSE(hand::Find("Choosing/New"));
}

TEST_F(SavedDesigns, WhatWasKeptAsideTakesAPlaceOnceSheNamesItOrSavesOverIt) {
    Save("Calm");
    auto stored = services.ReadAs<JsonCardInfo>(card);
    const std::string here = engine::PhraseOf("designs.aside").en, before = engine::PhraseOf("designs.replaced").en;
    for (const std::string& name : {here, engine::PhraseOf("designs.replaced").th})
        stored.jsonDicTaskSaveAs.dicJsonTaskSaveAs.Add(name, {name, {.saveAs_name = name}});
    services.Write(card, engine::Write(stored));
    SaveAsController::instance->saveas_limit = 3;

    OpenList("Save");
    EXPECT_EQ(hand::Read("About/Count"), "1/3");
    Use(Row(before)), Use("Designs/Dots"), Use("SaveAsMenu/Rename");
    hand::Type("RenameDesign/Name", "Lively");
    Use("RenameDesign/Confirm"), Pass(1);
    EXPECT_EQ(hand::Read("About/Count"), "2/3");
    EXPECT_TRUE(hand::Find("Choosing/New"));
    Use(Row(here)), Use("Choosing/Done"), Pass(1);
    OpenList("Save");
    EXPECT_EQ(hand::Read("About/Count"), "3/3");
    EXPECT_FALSE(hand::Find("Choosing/New"));
    TakeErrors();  // two had no picture
}

TEST_F(SavedDesigns, OneThatSheNamesWhileTheNextIsKeptAsideStays) {
    JsonCardInfo stored;
    const std::string replaced = engine::PhraseOf("designs.replaced").en;
    stored.jsonDicTaskSaveAs.dicJsonTaskSaveAs.Add("k1", {"k1", {.saveAs_name = replaced}});
    services.Write(card, engine::Write(stored));
    SaveAsController::instance->saveas_limit = 1;
    OpenList("Load"), Use("Designs/Dots"), Use("SaveAsMenu/Rename");
    hand::Type("RenameDesign/Name", "Lively");

    services.hold = [](const engine::HttpRequest& request) { return request.method == "PUT"; };
    const JsonDefaultValue next{.data_key = data->appDataKey, .products = {Item("STOOL", {})}};
    Start(Zimbrel_Zaduv::FirebaseRoomDataManagement::instance->gate->keepAside(next, "k2", "replaced"));
    Pass(1);
    Use("RenameDesign/Confirm");
    services.hold = {};
    Pass(2);
    EXPECT_THAT(Names(), ElementsAre("Lively", replaced));
    TakeErrors();  // it had no picture
}

TEST_F(SavedDesigns, OneThatSheNamesElsewhereStaysWhenItIsKeptAsideAnew) {
    JsonCardInfo stored;
    stored.jsonDicTaskSaveAs.dicJsonTaskSaveAs.Add("k1", {"k1", {.saveAs_name = "Lively"}});
    services.Write(card, engine::Write(stored));
    const JsonDefaultValue design{.data_key = data->appDataKey, .products = {Item("STOOL", {})}};
    Finish(Zimbrel_Zaduv::FirebaseRoomDataManagement::instance->gate->keepAside(design, "k1", "replaced"));
    EXPECT_THAT(Names(), ElementsAre("Lively", engine::PhraseOf("designs.replaced").en));
    EXPECT_THAT(Kept()[0].jsonSaveAs.jsonDefaultValue.products, IsEmpty());
    OpenList("Load"), Pass(1);
    EXPECT_THAT(hand::Read("Designs"), StartsWith("Lively")) << "her own one stands first, though it is older";
    TakeErrors();  // they have no pictures
}

TEST_F(SavedDesigns, ARoomThatTheFeedOpensIsLeftForTheFeed) {
    Save("Calm");
    user->backHome = false;
    Start(SaveAsController::instance->OpenSaveAsHomeFeed());
    Pass(1);
    Use(Row("Calm")), Use("Choosing/Done");
    EXPECT_TRUE(user->backHome);
    TakeErrors();  // this fixture has no loading page
}

TEST_F(SavedDesigns, ARoomOpensAlthoughItsLastDesignWasDeletedElsewhere) {
    Save("Calm");
    auto& onFeed = data->jsonUserValue.dicJsonCard_saveas;
    ASSERT_EQ(onFeed.Count(), 1);
    services.Write(card, "null");
    events.clear();
    Start(SaveAsController::instance->OpenSaveAsHomeFeed());
    Pass(1);
    EXPECT_FALSE(hand::Find("DesignsSheet/Panel"));
    EXPECT_THAT(events, testing::Contains("LoadRoom"));
    EXPECT_EQ(onFeed.Count(), 0) << "it would lead here again";
    TakeErrors();  // this fixture has no loading page
}

TEST_F(SavedDesigns, NoRoomOpensOnceItsListWasClosed) {
    Save("Calm");
    services.Write(card, "null");
    services.hold = [](const engine::HttpRequest& request) { return engine::Contains(request.url, "save/saveas"); };
    Start(SaveAsController::instance->OpenSaveAsHomeFeed());
    Pass(1);
    Use("DesignsSheet/Close");
    events.clear();
    services.hold = {};
    Pass(1);
    EXPECT_THAT(events, testing::Not(testing::Contains("LoadRoom")));
}

TEST_F(SavedDesigns, TheReminderLeavesTheRoomOnlyOnceTheDesignIsStored) {
    const auto saveOnTheWayOut = [&] {
        Use("Name/Back"), Use("SaveReminder/Save");
        hand::Type("Naming/Name", "Calm");
        Use("Naming/Create"), Pass(1);
    };
    Place("STOOL");
    Refuse("PUT", "save/saveas/b1");
    saveOnTheWayOut();
    EXPECT_THAT(events, testing::Not(testing::Contains("BackSelectRoom")));
    TakeErrors();

    services.intercept = {};
    saveOnTheWayOut();
    EXPECT_THAT(Names(), ElementsAre("Calm"));
    EXPECT_EQ(events.back(), "BackSelectRoom");
}

}  // namespace
