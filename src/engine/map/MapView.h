/// A map that the user drags, pinches and turns. A screen has one by the template `map` of content/look.yaml.
///
///     map->Show({.camera = {.target = {13.75, 100.5}, .zoom = 9}}, [this] { AddMarkers(); });
///     const Ref<MapMarker> marker = map->AddMarker({.position = place, .icon = "map-marker-icon.png"});
///     map->markerTapped.Add(this, [this](Ref<MapMarker> tapped) { Select(tapped->Id()); });
#pragma once
#include "engine/map/LatLng.h"
#include "engine/ui/Graphic.h"
#include "engine/ui/Pointer.h"

namespace engine {

class MapView;
class Text;
class TileStore;
struct TileId;

struct MapCamera {
    LatLng target = {};  ///< lies in the middle
    double zoom = 1;     ///< at 0 the world is 256 points wide, and each step doubles that
    double tilt = 0;     ///< degrees from looking straight down, 60 at most
    double bearing = 0;  ///< the direction that points up, in degrees clockwise from north
};

enum class MapType { Normal, Terrain };

struct MapOptions {
    MapType type = MapType::Normal;
    MapCamera camera = {};
    double minZoom = 1, maxZoom = 20;
    bool hasCompass = true, hasZoomControls = true;
};

struct MarkerOptions {
    LatLng position = {};
    std::string icon = {};  ///< the name of an element in the map's Icons
    float alpha = 1;
    Vector2 anchor{.5f, 1};    ///< the part of the icon that stands on the place, from its upper left corner
    bool isDraggable = false;  ///< by a finger that has rested on it
};

/// An element that keeps to a place on a map. Its name is its id.
class MapMarker : public Widget, public IPressHandler, public ITapHandler, public IDragHandler {
public:
    const std::string& Id() const { return Owner().name; }  ///< "m0", "m1", ...
    LatLng Position() const { return position; }
    const std::string& Icon() const { return icon; }
    void SetIcon(const std::string& name);  ///< which also brings it before the others. Throws for an unknown one

    void OnPointerDown(const PointerEvent& event) override;
    void OnTap(const PointerEvent& event) override;
    bool TakesDrag(Vector2 way) const override;
    void OnDragBegin(const PointerEvent& event) override;
    void OnDrag(const PointerEvent& event) override;

private:
    friend class MapView;
    Ref<MapView> map;
    LatLng position;
    std::string icon;
    double pressedAt = 0;
    bool isDraggable = false, isDragged = false;
};

/// It follows its element's rectangle by itself, and never waits for a tile: one that is missing shows a coarser one.
class MapView : public Graphic, public IDragHandler, public IWheelHandler, public ITapHandler {
public:
    static constexpr double unitsPerPoint = 2;  ///< so a tile is 512 layout units wide

    Event<Ref<MapMarker>> markerTapped;  ///< the camera stays
    Event<> steered;                     ///< the user has begun to move the camera

    /// Begins anew, without markers and in the default style. `ready` is called in the next frame, unless the map is
    /// dismissed before.
    void Show(const MapOptions& options, std::function<void()> ready = {});
    /// Drops markers and tiles.
    void Dismiss();
    bool IsShown() const { return bool(tiles); }

    Ref<MapMarker> AddMarker(const MarkerOptions& options);
    void Clear();  ///< of markers: references to them read none

    const MapCamera& Camera() const { return camera; }
    /// Without a zoom it stays as it is.
    void MoveCamera(LatLng target, std::optional<double> zoom = {});
    void AnimateCamera(LatLng target, std::optional<double> zoom = {});
    Vector2 PointOf(LatLng place) const;  ///< on the screen

    /// `{"name": "quiet"}` chooses the tiles of that name. False, and no change, for any other text.
    bool SetStyle(std::string_view json);
    void ResetStyle();

    /// Asks the desktop where the device is, which may ask the user, and marks that place.
    void SetMyLocationEnabled(bool value);
    bool IsMyLocationEnabled() const { return isMyLocationEnabled; }
    void SetMyLocationButtonEnabled(bool value);  ///< it shows once the place is known
    std::optional<LatLng> MyLocation() const { return myLocation; }
    bool IsLocating() const { return isLocating; }  ///< the desktop has not answered yet

    // What its own buttons start.
    void ZoomIn();
    void ZoomOut();
    void FaceNorth();
    void GoToMyLocation();

    void Draw(Painter& painter, const Rectangle& at) const override;
    bool OnTouched() override;
    void OnDragBegin(const PointerEvent& event) override;
    void OnDrag(const PointerEvent& event) override;
    void OnDragEnd(const PointerEvent& event) override;
    bool OnWheel(Vector2 notches) override;
    void OnTap(const PointerEvent& event) override;
    void OnLateUpdate() override;
    void OnDisable() override;

    MORE_FIELDS(Graphic, icons, markers, me, compass, needle, zoomControls, locationButton, credit)
    OPERATIONS(Graphic, ZoomIn, ZoomOut, FaceNorth, GoToMyLocation)

private:
    friend class MapMarker;
    using World = glm::dvec2;  ///< a place in parts of the world's width, from its north-west corner

    static World WorldOf(LatLng place);
    static LatLng PlaceOf(World world);
    /// Offsets count from the middle of the map, in layout units.
    static Vector2 OffsetOf(World world, const MapCamera& from);
    static World WorldAt(Vector2 offset, const MapCamera& from);
    /// That camera, moved so that this place lies at this offset.
    static MapCamera Holding(MapCamera camera, World world, Vector2 offset);
    Vector2 NearestOffsetOf(LatLng place) const;  ///< the world repeats to the east and west
    std::vector<TileId> TilesInSight() const;     ///< the middle ones first
    void DrawTile(Painter& painter, TileId tile) const;

    void SetCamera(MapCamera to);
    MapCamera Limited(MapCamera wanted) const;
    void Glide(MapCamera to, double seconds);
    void Slide(Vector2 by);  ///< the ground
    void ZoomAbout(Vector2 offset, double steps);
    void Stop();
    void FollowFingers();
    void LetFingersGo();
    void Coast();
    void Arrange();
    void UseStyle(const std::string& name);
    Task<> TellWhenReady(std::function<void()> ready);
    Task<> Locate();

    Ref<Element> icons, markers, me, compass, needle, zoomControls, locationButton;
    Ref<Text> credit;

    MapOptions options;
    MapCamera camera;
    std::optional<MapCamera> goal;  ///< where a glide will end: quick steps add up
    std::shared_ptr<TileStore> tiles;
    std::optional<LatLng> myLocation;
    Vector2 speed;    ///< of the ground, in units a second
    Vector2 dragged;  ///< in this frame
    double lastTap = -1;
    int markersMade = 0, showings = 0;
    bool isDragged = false, hasTwoFingers = false, lendsMultiTouch = false;
    bool isMyLocationEnabled = false, hasLocationButton = false, isLocating = false;
};

}  // namespace engine
