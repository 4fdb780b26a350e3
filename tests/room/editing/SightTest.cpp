// What the present view and tool let the user see, pick and bump into.
#include "engine/physics/Collider.h"
#include "engine/ui/Hand.h"
#include "room/editing/surfaces/WallsController.h"
#include "room/editing/touch/Sight.h"
#include "room/editing/touch/TouchController.h"
#include "room/editing/undo/UndoController.h"
#include "tests/support/SceneTest.h"

namespace {

using sight::Kind, sight::Tool, sight::View;

// Each row gives a view, a tool and the kind of the chosen product, if there is one, with the
// kinds that then stay solid. In the plan, for example, floor and ceiling products are both solid
// until one is chosen, and then its own kind alone is.
TEST(Sight, IsFreeOnWhatTheViewTheToolAndTheChosenProductAreFor) {
    constexpr std::nullopt_t none = std::nullopt;
    const struct {
        View view;
        Tool tool;
        std::optional<Kind> chosen;
        std::string solid;  ///< the first letters of the kinds
    } cases[] = {
        {View::Room, Tool::Furniture, none, "FWC"},
        {View::Room, Tool::Furniture, Kind::Wall, "FWC"},
        {View::Room, Tool::Paint, none, ""},
        {View::Plan, Tool::Furniture, none, "FC"},
        {View::Plan, Tool::Furniture, Kind::Floor, "F"},
        {View::Plan, Tool::Furniture, Kind::Ceiling, "C"},
        {View::Plan, Tool::Lamps, none, "C"},
        {View::Plan, Tool::Paint, none, ""},
        {View::Wall, Tool::Furniture, none, "W"},
        {View::Wall, Tool::Furniture, Kind::Wall, "W"},
        {View::Wall, Tool::Paint, none, ""},
    };
    for (const auto& [view, tool, chosen, expected] : cases) {
        std::string solid;
        // Letters are added in the order F, W, C, so the expected strings must keep to that order
        // too.
        for (const auto& [kind, letter] : {std::pair(Kind::Floor, 'F'), {Kind::Wall, 'W'}, {Kind::Ceiling, 'C'}})
            if (!sight::IsSeeThrough(kind, view, tool, chosen)) solid += letter;
        // A failure prints the view, the tool and the chosen kind as bare numbers, with -1 for no
        // chosen product.
        EXPECT_EQ(solid, expected) << int(view) << int(tool) << (chosen ? int(*chosen) : -1);
    }
}

class SeenFlat : public test::SceneTest {
protected:
    void SetUp() override { Enter(); }
    static bool CanStay(Product product) { return product->isAvailiable; }
};

TEST_F(SeenFlat, ALampHangsWhereItsKindHasCirclesAndElseOnlyIn3D) {
    // The room with chandelier circles has to come first, since the second pass empties them and
    // nothing puts them back.
    for (const bool hasChandeliers : {true, false}) {
        if (!hasChandeliers) Walls().dicCeilings_chandelier = {};
        const auto* chandeliers = hasChandeliers ? &Walls().dicCeilings_chandelier : nullptr;
        const std::pair<const char*, const DictionaryOfStringAndGameObject*> kinds[]{
            {"Pendant", &Walls().dicCeilings_pendant},
            {"pendant-2", &Walls().dicCeilings_pendant},
            {"Chandelier", chandeliers},
            {"chandelier-1", chandeliers},
            {"Ceiling fan", nullptr},
            {"", nullptr},
        };
        // Pointers are compared, so the answer must be the controller's own dictionary, and null
        // where the kind has no slots. Neither the case of the letters nor a number behind the
        // kind may matter: "pendant-2" finds what "Pendant" finds.
        for (const auto& [kind, slots] : kinds) EXPECT_EQ(Walls().SlotsFor(kind), slots) << kind;
    }
}

TEST_F(SeenFlat, WhatIsSeeThroughIsStillInTheWay) {
    // The picture begins at x 1.9, clear of the sofa, and both are near the back wall, so a drag
    // to x 0 brings it behind the sofa's back.
    const Product sofa = Put("SOFA", {0, 0, 2.24f}), picture = Put("PICTURE", {1.9f, 1.4f, 2.7f}, 180);
    ShowWall(1);
    EXPECT_TRUE(sofa->isTransparent);
    Select(picture);
    Drag(picture, {{0, 0.6f, 2.7f}});
    // Asked while the picture is still held, before Release can settle where it stays.
    EXPECT_FALSE(CanStay(picture)) << "behind the sofa's back";
    Release();
    // Ends the edit of the picture, so that the second half starts with nothing chosen.
    Touch().LetGo();

    // Hung at 0.5 so that it reaches down to where the sofa will be; the plan sees through it, yet
    // it must still block.
    const Product low = Put("PICTURE", {-1.8f, 0.5f, 2.7f}, 180);
    ShowPlan();
    EXPECT_TRUE(low->isTransparent);
    Select(sofa);
    Drag(sofa, {{-1.5f, 0, 2.24f}});
    EXPECT_FALSE(CanStay(sofa)) << "in the picture that hangs low";
    Release();
}

TEST_F(SeenFlat, LampsCanBeTappedInThePlanWhicheverWayLedThere) {
    const Product table = Put("TABLE", {-1.5f, 0, -1}), lamp = Put("LAMP", {1, 2.8f, 1});
    ShowPlan();
    // The first pass comes to the plan straight from 3D; the end of the loop goes by way of a wall
    // for the second.
    for (const char* way : {"from 3D", "from a wall"}) {
        Select(lamp);
        EXPECT_TRUE(lamp->isSelect) << way;
        EXPECT_TRUE(table->isTransparent);
        // A tap on bare floor gives up the lamp, and with that the floor products turn solid and
        // can be chosen again.
        Tap({0, 0, 2});
        EXPECT_FALSE(table->isTransparent) << way;
        Select(table);
        EXPECT_TRUE(table->isSelect) << way;
        Touch().LetGo();
        ShowWall(1), ShowPlan();
    }
}

TEST_F(SeenFlat, ALampThatWasHungIn3DIsOfferedTheCirclesOfThePlan) {
    const Product lamp = Put("LAMP", {1, 2.8f, 1});
    ShowPlan();
    // Choosing the lamps tool opens the catalogue, which is put away again so that the lamp in the
    // room can be selected.
    Use("FeatureBar/Lamps"), Use("CatalogueDrawer/Hide");
    Select(lamp);
    EXPECT_TRUE(engine::hand::Find("ProductTools/Pendants"));
    // Being offered the circles must not move the lamp; it goes to one when that is tapped.
    EXPECT_EQ(lamp->Owner().Position(), Vector3(1, 2.8f, 1));
    Tap(Walls().dicCeilings_pendant["pendant-1"]->Position());
    Touch().LetGo();
    EXPECT_EQ(Stored().products.front().ceiling_key, "pendant-1");

    // A kind without slots can at least be removed.
    Catalogue().jsonControlProduct.dicProduct["LAMP"].category.categoryNameEN = "Ceiling fan";
    // The category was changed in the catalogue after the first lamp had its slot, so this second
    // lamp is of a kind that SlotsFor answers with null.
    Select(Put("LAMP", {-1, 2.8f, -1}));
    EXPECT_FALSE(Walls().IsOfferingSlots());
    Use("Remove");
    // The lamp on pendant-1 is what remains.
    EXPECT_EQ(Products().size(), 1u);
}

TEST_F(SeenFlat, APictureBelongsToTheLevelThatItHangsAt) {
    Enter("foyer");
    ShowWall(2);
    const Product picture = Place("PICTURE");
    Pass(0.3);
    // The stored level follows the height: 4.4 belongs to level 1, and 1.5 further down to level
    // 0.
    Drag(picture, {{2.2f, 4.4f, 1.9f}});
    Release();
    EXPECT_EQ(Stored().products.front().floorIndex, 1);
    for (const int level : {0, 1}) {
        Room().OffTranparentFloor(level);
        EXPECT_FALSE(picture->isTransparent) << "a wall is seen whole, whichever level is chosen: " << level;
    }
    Select(picture);
    Drag(picture, {{2.2f, 1.5f, -2.2f}});
    Release();
    EXPECT_EQ(Stored().products.front().floorIndex, 0);
    // A height of 9 is beyond the wall; the picture stops at the wall's top, which still counts as
    // level 1.
    Drag(picture, {{2.2f, 9, -2.2f}});
    Release();
    EXPECT_EQ(Stored().products.front().floorIndex, 1) << "as high as the wall goes";
}

TEST_F(SeenFlat, APictureFindsItsPlaceOnTheWallWhicheverLevelIsChosen) {
    for (const int level : {0, 1}) {
        // The room is entered anew for each level, so the count of undo steps below is that of one
        // placement.
        Enter("foyer");
        Room().OffTranparentFloor(level);
        ShowWall(1);
        Place("PICTURE");
        Pass(0.3);
        EXPECT_EQ(History().undoRunner(), 1) << level;
    }
}

}  // namespace
