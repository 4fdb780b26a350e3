#include "engine/map/MapView.h"
#include "engine/pictures/Texture.h"
#include "engine/ui/drawing/Painter.h"
#include "tests/ui/WidgetTest.h"

namespace {

using namespace engine;
using testing::ElementsAre, testing::EndsWith, testing::HasSubstr, testing::Pair;

constexpr LatLng town{13.75, 100.5}, house{13.76, 100.51}, gulf{13.1, 100.5};

/// A map of 1000 x 1000 units in the middle of a phone. A tile of its server is as many pixels wide as its level.
class MapTest : public WidgetTest {
protected:
    MapTest() {
        services.intercept = [](const HttpRequest& request) -> std::optional<TransferEnd> {
            if (!engine::Contains(request.url, "/tiles/")) return {};
            const int level = std::stoi(Split(request.url, "/").end()[-3]);
            return TransferEnd{{200, Picture(level, level, {1, 1, 1, 1}).ToPng()}};
        };
        map->Show({.camera = {town, 13}});
        Step();
    }

    /// How much of the map is drawn with tiles of each level.
    std::map<int, int> PercentByLevel() const {
        DrawList list;
        GlyphAtlas atlas;
        Painter(list, atlas, {0, 0, 1080, 2160}, 1).PaintLayer(ElementOf(*page));
        std::map<int, double> areas;
        for (const DrawList::Run& run : list.runs) {
            if (!run.texture || run.texture->Width() > 20) continue;
            for (const auto& quad : run.quads) {
                const Vector2 a = quad[2].at - quad[0].at, b = quad[3].at - quad[1].at;
                areas[run.texture->Width()] += std::abs(a.x * b.y - a.y * b.x) / 2;
            }
        }
        std::map<int, int> percent;
        for (const auto& [level, area] : areas) percent[level] = RoundToInt(area / 1e4);
        return percent;
    }
    void ExpectAt(LatLng place, Vector2 point) const { EXPECT_LT(Distance(map->PointOf(place), point), 2); }

    const Ref<MapView> map = Show<MapView>(
        "Trial: { is: canvas, Map: { is: map, place: middle, width: 1000, height: 1000 }, "
        "Card: { is: button, place: bottom, height: 500 } }");
};

TEST_F(MapTest, NeverWaitsForATileAndFillsItsBoxHoweverItIsTurned) {
    Pass(1);
    EXPECT_THAT(PercentByLevel(), ElementsAre(Pair(13, 100)));
    EXPECT_THAT(services.requests,
                testing::Contains(testing::Field(&HttpRequest::url, EndsWith("/normal/13/6382/3780.png"))));

    services.hold = [](const HttpRequest&) { return true; };
    map->MoveCamera(town, 15);
    Step();
    EXPECT_THAT(PercentByLevel(), ElementsAre(Pair(13, 100))) << "enlarged";
    services.hold = {};
    services.isDown = true;
    Pass(1);
    const std::size_t asked = services.requests.size();
    Pass(1);
    EXPECT_EQ(services.requests.size(), asked) << "what has failed rests for a while";
    services.isDown = false;
    Pass(6);
    EXPECT_THAT(PercentByLevel(), ElementsAre(Pair(15, 100)));

    input.PressSecondButton({540, 1080});
    Step(2);
    input.Move({740, 1280});
    Step(2);
    input.ReleaseSecondButton();
    Pass(1);
    EXPECT_NEAR(map->Camera().bearing, 30, .1);
    EXPECT_NEAR(map->Camera().tilt, 30, .1);
    EXPECT_THAT(PercentByLevel(), ElementsAre(Pair(15, 100)));
    hand::Tap("Compass");
    Pass(1);
    EXPECT_EQ(map->Camera().bearing, 0);
    EXPECT_FALSE(hand::Find("Compass"));
}

TEST_F(MapTest, ATileThatTheServerLacksIsAskedForOnce) {
    services.intercept = [](const HttpRequest&) { return test::MemoryServices::Reply(404); };
    services.requests.clear();
    map->MoveCamera(town, 15);
    Pass(1);
    const std::size_t asked = services.requests.size();
    EXPECT_GT(asked, 0u);
    map->MoveCamera(gulf, 15);
    Pass(6);
    map->MoveCamera(town, 15);
    Pass(6);
    std::set<std::string> addresses;
    for (const HttpRequest& request : services.requests)
        EXPECT_TRUE(addresses.insert(request.url).second) << request.url;
}

TEST_F(MapTest, TheGroundStaysUnderTheHand) {
    map->Show({.camera = {town, 13, 40, 70}});
    const Vector2 dropped = map->PointOf(house) + Vector2{-150, 90};
    Drag(map->PointOf(house), {-150, 90});
    Pass(1);
    ExpectAt(house, dropped);

    input.Move(dropped);
    for (int notch = 0; notch < 4; ++notch) {
        input.TurnWheel(1);
        Step(3);
        ExpectAt(house, dropped);
    }
    Pass(1);
    EXPECT_DOUBLE_EQ(map->Camera().zoom, 15) << "quick notches add up";

    input.SetMultiTouch(false);
    input.PressFinger(1, dropped - Vector2{50, 0});
    Step();
    input.PressFinger(2, dropped + Vector2{50, 0});
    Step();
    input.MoveFinger(1, dropped - Vector2{0, 100});
    input.MoveFinger(2, dropped + Vector2{0, 100});
    Step();
    input.ReleaseFinger(1);
    input.ReleaseFinger(2);
    Pass(1);
    EXPECT_NEAR(map->Camera().zoom, 16, .01);
    EXPECT_NEAR(map->Camera().bearing, 160, .1);
    ExpectAt(house, dropped);
    EXPECT_FALSE(input.IsMultiTouch());
}

TEST_F(MapTest, AThumbThatRestsDoesNotPinchWithTheOtherHand) {
    const Vector2 onMap{540, 1300}, onCard{540, 400}, way{200, -100};
    input.SetMultiTouch(false);
    for (const bool movesMap : {true, false}) {
        input.PressFinger(1, movesMap ? onCard : onMap);
        Pass(1);
        for (int time = 0; time < 2; ++time) {
            const Vector2 from = movesMap ? onMap : onCard, goal = map->PointOf(house) + (movesMap ? way : Vector2{});
            input.PressFinger(2, from);
            for (const float part : {.25f, .5f, .75f, 1.f}) input.MoveFinger(2, from + way * part), Step();
            Pass(.5);
            input.ReleaseFinger(2);
            Pass(.5);
            ExpectAt(house, goal);
        }
        input.ReleaseFinger(1);
        Step(2);
    }
    EXPECT_EQ(map->Camera().zoom, 13);
}

TEST_F(MapTest, AGlideEndsAtItsGoalWhenTwoFramesFallOnItsEnd) {
    map->AnimateCamera(gulf, 15);
    for (int i = 0; i < 10; ++i) loop.Step(.0499);
    ExpectAt(gulf, {540, 1080});
    Step(2);
    ExpectAt(gulf, {540, 1080});
    EXPECT_EQ(map->Camera().zoom, 15);
}

TEST_F(MapTest, AMarkerKeepsToItsPlaceAndTellsOfATapButNotOfADrag) {
    std::vector<std::string> tapped;
    map->markerTapped.Add([&](Ref<MapMarker> marker) { tapped.push_back(marker->Id()); });
    map->AddMarker({gulf, "map-marker-icon.png"});
    const Ref<MapMarker> marker = map->AddMarker({house, "KX-location-marker.png"});
    Drag(hand::Reach(marker->Id()), {100, -100});
    marker->SetIcon("KX-location-marker-select.png");
    hand::Tap(marker->Id());
    Step();
    EXPECT_THAT(tapped, ElementsAre("m1"));
    const Rectangle box = marker->On().OnScreen();
    ExpectAt(house, {box.Middle().x, box.corner.y});
    EXPECT_THROW(hand::Reach("m0"), std::exception) << "it lies outside of the map";
    map->Clear();
    EXPECT_FALSE(marker);
}

TEST_F(MapTest, AFingerThatRestsOnAMarkerDragsItAndNotTheMap) {
    int taps = 0;
    map->markerTapped.Add([&](Ref<MapMarker>) { ++taps; });
    const Ref<MapMarker> marker =
        map->AddMarker({.position = house, .icon = "KX-location-marker.png", .isDraggable = true});
    const auto drag = [&](double rest) {
        const Vector2 from = hand::Reach(marker->Id()), way{100, -80};
        input.Press(from);
        Pass(rest);
        for (const float part : {.5f, 1.f}) {
            input.Move(from + way * part);
            Step();
        }
        input.Release();
        Pass(1);
    };
    const Vector2 goal = map->PointOf(house) + Vector2{100, -80};
    drag(.6);
    ExpectAt(marker->Position(), goal);
    ExpectAt(town, {540, 1080});

    const LatLng dropped = marker->Position();
    drag(0);
    EXPECT_EQ(marker->Position().lat, dropped.lat);
    EXPECT_GT(Distance(map->PointOf(town), {540, 1080}), 100);
    EXPECT_EQ(taps, 0);
}

TEST_F(MapTest, TheLocationComesWhenTheDesktopTellsItAndNotToALaterMap) {
    desktop.location = house;
    desktop.isUserSlow = true;
    map->SetMyLocationEnabled(true);
    map->SetMyLocationButtonEnabled(true);
    Pass(1);
    EXPECT_FALSE(hand::Find("Locate"));
    desktop.isUserSlow = false;
    Step(3);
    hand::Tap("Locate");
    Pass(1);
    ExpectAt(house, {540, 1080});

    bool wasReady = false;
    map->Show({}, [&] { wasReady = true; });
    map->SetMyLocationEnabled(true);
    map->Dismiss();
    Pass(1);
    EXPECT_FALSE(wasReady);
    EXPECT_FALSE(map->MyLocation());
}

TEST_F(MapTest, AStyleIsAPlainName) {
    for (const char* odd : {"", "[]", "{", R"({"name":"../../database"})"}) EXPECT_FALSE(map->SetStyle(odd)) << odd;
    EXPECT_TRUE(map->SetStyle(R"({"name":"quiet"})"));
    Pass(1);
    EXPECT_THAT(services.requests.back().url, HasSubstr("/tiles/quiet/13/"));
}

TEST_F(MapTest, TheLocalServicesPaintTheSampleAndKnowItsPlaces) {
    services.intercept = {};
    const auto get = [&](const std::string& address) { return Finish(http::Get(address)); };
    const auto isWater = [&](const std::string& tile, int x, int y) {
        const auto address = Replace(Services().tiles, "{style}/{z}/{x}/{y}", "normal/" + tile);
        const Color color = Picture::Decode(get(address).body).value().At(x, y);
        return color.b > color.r + .1f;
    };
    EXPECT_TRUE(isWater("0/0/0", 100, 150));      // the Atlantic
    EXPECT_FALSE(isWater("0/0/0", 140, 112));     // the Sahara
    EXPECT_TRUE(isWater("10/797/474", 200, 60));  // the head of the gulf
    EXPECT_FALSE(isWater("19/408395/241848", 128, 128));
    for (const char* odd : {"1/2/0", "-1/0/0", "40/0/0", "1/0"}) EXPECT_THROW(isWater(odd, 0, 0), HttpError) << odd;
    EXPECT_THAT(hand::Read("Credit"), HasSubstr("Sample map"));

    services.PutObject("Places/p1", R"({"status":"OK"})");
    EXPECT_EQ(get(Services().places + "/place/details/json?place_id=p1&key=").Text(), R"({"status":"OK"})");
    EXPECT_THROW(get(Services().places + "/place/details/json?place_id=p2&key="), HttpError);
}

}  // namespace
