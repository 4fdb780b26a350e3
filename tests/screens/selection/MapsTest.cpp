// The project map, and the staff's two screens.
#include "content/tool/scenes/SceneReader.h"
#include "engine/assets/PackWriter.h"
#include "engine/input/Input.h"
#include "engine/pictures/Picture.h"
#include "engine/scenes/Scenes.h"
#include "engine/ui/Navigation.h"
#include "screens/selection/map/MapController.h"
#include "screens/selection/map/MapInfo.h"
#include "screens/selection/tools/MapManagement.h"
#include "tests/screens/selection/SelectionTest.h"
#include "ui/widgets/DropdownMenuController.h"

namespace {

namespace hand = engine::hand;
using test::MemoryServices;
using testing::AllOf, testing::Contains, testing::ElementsAre, testing::HasSubstr, testing::IsEmpty, testing::Not;
using Zimbrel_Zaduv::MapController, Zimbrel_Zaduv::MapInfo, Zimbrel_Zaduv::MapManagement;

class ProjectMap : public test::SelectionTest {
public:
    /// Painting real tiles would take most of a test's time.
    ProjectMap() {
        answer = [tile = engine::Picture(1, 1).ToPng()](const engine::HttpRequest& request) {
            const auto reply = MemoryServices::Reply(200, std::string(tile.begin(), tile.end()));
            return request.url.ends_with(".png") ? std::optional(reply) : std::nullopt;
        };
    }

    static MapController& Map() { return *Hub().mapController; }
    void Open() {
        Hub().SearchProjectByLocation();
        Pass(1);
    }
    static std::string Cards() {
        List<std::string> skus;
        for (const JsonProject& project : Map().mapGridAdapter->Data.Items()) skus.push_back(project.projectSku);
        return engine::Join(skus, " ");
    }
    static std::string Markers() { return engine::Join(Map().dic_marker.Keys(), " "); }
    static void ExpectCamera(engine::LatLng target, double zoom) {
        const engine::MapCamera& camera = Map().map->Camera();
        EXPECT_NEAR(camera.target.lat, target.lat, 1e-4);
        EXPECT_NEAR(camera.target.lng, target.lng, 1e-4);
        EXPECT_NEAR(camera.zoom, zoom, 1e-3);
    }
    static engine::TransferEnd Place(const std::string& id, double lat) {
        JsonPlaceDetails place{.status = "OK"};
        place.result.place_id = id;
        place.result.geometry.location = {lat, 100.5};
        return MemoryServices::Reply(200, engine::Write(place));
    }
    void LoadTool(const std::string& name) {
        content::SceneReader reader(test::ProjectFolder() / "content");
        const auto scene =
            reader.ReadScene("scenes/Test.yaml", "Tools: { is: canvas, holds: [views/tools/" + name + ".yaml] }");
        ASSERT_THAT(reader.problems, IsEmpty());
        engine::scenes::Load(*scene);
        engine::Navigation::instance->GoTo({name});
        Pass(0.5);
    }
};

TEST_F(ProjectMap, MarkerChoosesItsCardAlsoBehindAProjectWithoutAPlace) {
    Finish(Map().SetUp());
    Map().mapSO->dicJsonPlaceDetails.Remove("P1");
    Open();
    EXPECT_EQ(Cards(), "P1 P2 P3");
    EXPECT_EQ(Markers(), "P2 P3");

    Tap("Map/" + Map().dic_marker["P2"]->Id());
    Pass(1);
    ExpectCamera({13.6487, 100.6952}, 13);
    EXPECT_EQ(Map().dic_marker["P2"]->Icon(), "KX-location-marker-select.png");
    const auto card = hand::Find("Cards/More")->FindInParents<MapInfo>();
    EXPECT_EQ(card->jsonProject.projectSku, "P2");
    EXPECT_NEAR(engine::ElementOf(*card).OnScreen().Middle().x, 540, 1);
    Tap("Cards/Navigate");
    EXPECT_THAT(opened, ElementsAre(HasSubstr("13.6487")));

    Map().mapGridAdapter->ScrollToStart();
    Step(2);
    Tap("Cards/\"Sirinvale Ratchaphruek\"");
    EXPECT_EQ(Map().dic_marker["P2"]->Icon(), "KX-location-marker.png");
    EXPECT_THAT(hand::Read("Cards"), AllOf(HasSubstr("Not on the map yet"), Not(HasSubstr("Navigate"))));
    EXPECT_EQ(Cards(), "P1 P2 P3") << "though the hub has opened one brand";
    Tap("Cards/More");
    EXPECT_TRUE(IsShown("Houses"));
    EXPECT_EQ(data->appDataKey.project_key, "p1");
}

TEST_F(ProjectMap, OpensWhereTheBuilderHasZones) {
    for (auto&& [key, zone] : Catalogue().jsonControlProject.dicJsonZone) zone.location_phone = {50.1, 14.4};
    Open();
    ExpectCamera({50.1, 14.4}, Map().camPosZoom);
}

TEST_F(ProjectMap, ZoneNarrowsItAndIsStillThereOnTheWayBack) {
    Open();
    Tap("ProjectMap/Zones");
    Tap("DropdownMenu/Z1");
    Pass(1);
    EXPECT_EQ(Markers(), "P1 P3");
    ExpectCamera({13.745, 100.44}, 11);

    Tap("Cards/\"Sirinvale Ratchaphruek\"");
    Tap("Cards/More");
    Tap("Houses/Bar/Back");
    EXPECT_EQ(Cards(), "P1 P3");
    EXPECT_EQ(Map().dic_marker["P1"]->Icon(), "KX-location-marker-select.png");
    EXPECT_EQ(hand::Read("Zones/Caption"), "Bangkok West");
}

TEST_F(ProjectMap, SearchListsAllWhoeverHasUsedTheMenuAndAProjectListOnlyItsOwn) {
    Hub().SelectProjectByZimbrel();
    Pass(0.8);
    Tap("Projects/Bar/Map");
    EXPECT_EQ(Cards(), "P1 P2");
    EXPECT_FALSE(hand::Find("Zones"));
    Tap("ProjectMap/Back");
    EXPECT_TRUE(IsShown("Projects"));

    DropdownMenuController::instance->SetupMenu(&Map(), {{"en", "English"}}, "language");
    Open();
    EXPECT_EQ(Markers(), "P1 P2 P3");
    EXPECT_EQ(hand::Read("Zones/Caption"), "All Location");
}

TEST_F(ProjectMap, AListOfOneHouseTypeStaysThatOnTheWayBack) {
    Hub().SearchProjectByType();
    Pass(0.3);
    Tap("HouseTypes/\"Single Home\"");
    Tap("Projects/Bar/Map");
    Tap("Cards/\"Sirinvale Ratchaphruek\"");
    Tap("ProjectMap/Back");
    EXPECT_THAT(hand::Read("Projects/Grid"), AllOf(HasSubstr("Ratchaphruek"), Not(HasSubstr("Bangna"))));

    Tap("Projects/Bar/Map");
    Tap("Cards/More");
    EXPECT_TRUE(IsShown("Houses"));
    Tap("Houses/Bar/Back");
    Tap("ProjectMap/Back");
    EXPECT_THAT(hand::Read("Projects/Grid"), Not(HasSubstr("Bangna")));
}

TEST_F(ProjectMap, CameraGoesToTheDeviceUnlessTheUserHasMovedItMeanwhile) {
    desktop.location = {18.79, 98.98};
    Open();
    Pass(1);
    ExpectCamera(*desktop.location, 8.78);

    Hub().SearchProject();
    Pass(0.3);
    desktop.isUserSlow = true;
    Open();
    Tap("Cards/\"Sirinvale Ratchaphruek\"");
    desktop.isUserSlow = false;
    Pass(2);
    ExpectCamera({13.8142, 100.4418}, 13);

    Hub().SearchProject();
    Pass(0.3);
    desktop.isUserSlow = true;
    Open();
    const Vector2 middle = hand::Reach("ProjectMap/Map");
    engine::input.Press(middle);
    for (const int step : {1, 2, 3}) engine::input.Move(middle + Vector2{0, 50.f * float(step)}), Step();
    engine::input.Release();
    desktop.isUserSlow = false;
    Pass(2);
    EXPECT_LT(Map().map->Camera().target.lat, 15);
}

TEST_F(ProjectMap, PlacesThatComeLateFindTheSameCards) {
    held = "map/mapso";
    Open();
    Tap("Cards/\"Sirinvale Ratchaphruek\"");
    EXPECT_EQ(Markers(), "");
    held.clear();
    Pass(1);
    EXPECT_EQ(Cards(), "P1 P2 P3") << "though the hub has opened one brand";
    EXPECT_EQ(Markers(), "P1 P2 P3");
    Tap("Cards/Navigate");
    EXPECT_EQ(opened.size(), 1u);
}

TEST_F(ProjectMap, CardOfAProjectThatIsGoneSaysSoAndKeepsTheMap) {
    Open();
    Tap("Cards/\"Sirinvale Ratchaphruek\"");
    Projects().jsonProjectStructure.dicHouseStructure.Remove("B-1-P1");
    Tap("Cards/More");
    EXPECT_THAT(TakeErrors(), ElementsAre(HasSubstr("P1")));
    EXPECT_THAT(ResultPopups(), ElementsAre(HasSubstr("This project is no longer offered")));
    EXPECT_TRUE(IsShown("ProjectMap") && Map().isMapShowing);
}

TEST_F(ProjectMap, CardsLeadOnWithoutTheMapPack) {
    Withdraw("map/mapso");
    Open();
    EXPECT_THAT(TakeErrors(), Contains(HasSubstr("map/mapso")));
    EXPECT_EQ(Markers(), "");
    Tap("Cards/\"Sirinvale Ratchaphruek\"");
    Tap("Cards/More");
    EXPECT_TRUE(IsShown("Houses"));
}

TEST_F(ProjectMap, RefreshKeepsTheOldPlaceWhereTheServiceGivesNone) {
    Finish(Map().SetUp());
    Map().googleMaps_api = "https://places.example/maps/api";
    Map().api_key = "the-key";
    Projects().dicJsonProject["P1"].projectPlaceID = "a&b";
    Projects().dicJsonProject["P2"].projectPlaceID = "refused";
    answer = [](const engine::HttpRequest& request) {
        if (request.url.ends_with("/place/details/json?place_id=a%26b&key=the-key")) return Place("a&b", 14);
        if (engine::Contains(request.url, "refused"))
            return MemoryServices::Reply(200, R"({"status":"REQUEST_DENIED"})");
        return MemoryServices::Reply(500);
    };
    Map().GetAllPlaceDetails();
    Map().GetAllPlaceDetails();  // a second tap
    Pass(1);
    for (const auto& [sku, lat] : {std::pair{"P1", 14.}, {"P2", 13.6487}, {"P3", 13.6661}})
        EXPECT_NEAR(Map().PlaceOf(sku)->result.geometry.location.lat, lat, 1e-4) << sku;
    EXPECT_THAT(TakeErrors(), AllOf(Contains("2 will use old data."), Contains("3 will use old data.")));
    EXPECT_THAT(Lines(), Not(Contains(HasSubstr("the-key"))));
}

TEST_F(ProjectMap, StaffMapFilesItsOwnPlacesByTheirIds) {
    Finish(Map().SetUp());
    LoadTool("PlaceCheck");
    MapManagement& check = *engine::world.Find<MapManagement>();
    check.dicMarker[check.dicMarker.Keys()[1]].result.place_id = "second";
    Tap("PlaceCheck/" + check.dicMarker.Keys()[1]);
    EXPECT_THAT(hand::Read("PlaceCheck/Report"), testing::EndsWith(" => second"));

    check.googleMaps_api = "https://places.example";
    answer = [](const auto&) { return Place("same", 14); };
    Tap("PlaceCheck/Refresh");
    EXPECT_THAT(check.mapSO->dicJsonPlaceDetails.Keys(), ElementsAre("same"));
    EXPECT_TRUE(Map().PlaceOf("P1"));
}

TEST_F(ProjectMap, PlainListsLeadToTheHousesAndLeaveTheSelectionAlone) {
    const AppDataKey before = data->appDataKey;
    LoadTool("BrandProjectList");
    Tap("BrandPage/\"Sirinvale\"");
    Tap("ProjectPage/\"Sirinvale Bangna\"");
    EXPECT_THAT(hand::Read("HousePage/List"), AllOf(HasSubstr("Chantra"), Not(HasSubstr("Napha"))));
    Tap("HousePage/Logos/b-2-See");
    EXPECT_THAT(hand::Read("HousePage/List"), AllOf(HasSubstr("Dara"), Not(HasSubstr("Chantra"))));
    EXPECT_THAT(hand::Read("ProjectPage/List"), AllOf(HasSubstr("Rama 2"), Not(HasSubstr("Bangna"))));
    EXPECT_EQ(data->appDataKey, before);
}

}  // namespace
