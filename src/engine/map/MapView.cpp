#include "engine/map/MapView.h"

#include "engine/desktop/DesktopServices.h"
#include "engine/input/Input.h"
#include "engine/map/TileStore.h"
#include "engine/net/Node.h"
#include "engine/net/Services.h"
#include "engine/ui/Motion.h"
#include "engine/ui/Text.h"
#include "engine/ui/drawing/Painter.h"

#include <numbers>

namespace engine {

static const Known<MapView> known;
static const Known<MapMarker> knownMarker;

namespace {

using std::numbers::pi;

constexpr double tilePoints = 256, steepestTilt = 60, farthestLatitude = 85.0511;
constexpr int finestLevel = 19;   ///< few servers have more
constexpr int previewLevels = 3;  ///< tiles so much coarser come first: one of them fills the screen

constexpr double travelTime = .5, stepTime = .2, doubleTapTime = .3;  ///< seconds
constexpr double markerLiftTime = .5;  ///< seconds that a finger rests on a marker before it can be dragged
constexpr double stepsPerNotch = .5;
constexpr float slowing = 4, restingSpeed = 30;  ///< by e in a quarter of a second; units a second
constexpr double degreesPerUnit = .15;           ///< of turning and tilting with the mouse's right button

double WorldWidth(double zoom) { return tilePoints * MapView::unitsPerPoint * std::exp2(zoom); }

glm::dvec2 Turned(glm::dvec2 way, double degrees) {
    const double sine = std::sin(glm::radians(degrees)), cosine = std::cos(glm::radians(degrees));
    return {way.x * cosine - way.y * sine, way.x * sine + way.y * cosine};
}

}  // namespace

// ---- Markers ----

void MapMarker::SetIcon(const std::string& name) {
    const Ref<GameObject> look = map->icons->FindChild(name);
    if (!look) throw std::invalid_argument("the map has no icon " + name);
    icon = name;
    Owner().DestroyChildren();
    On().SetSizeDelta(ElementOf(*look->Copy(Owner())).Size());
    Owner().SetSiblingIndex(Owner().Parent()->ChildCount());
}

void MapMarker::OnPointerDown(const PointerEvent&) {
    pressedAt = RealTime();
    isDragged = false;
}

void MapMarker::OnTap(const PointerEvent&) {
    if (!isDragged) map->markerTapped(this);
}

bool MapMarker::TakesDrag(Vector2) const { return isDraggable && RealTime() - pressedAt >= markerLiftTime; }

void MapMarker::OnDragBegin(const PointerEvent& event) {
    isDragged = true;
    OnDrag({.delta = event.position - event.delta - event.pressPosition});
}

void MapMarker::OnDrag(const PointerEvent& event) {
    const Vector2 at = map->NearestOffsetOf(position) + event.delta;
    position = MapView::PlaceOf(MapView::WorldAt(at, map->camera));
}

Ref<MapMarker> MapView::AddMarker(const MarkerOptions& wanted) {
    Element& element = *markers->AddElement(fmt::format("m{}", markersMade++));
    element.SetPivot({wanted.anchor.x, 1 - wanted.anchor.y});
    element.SetAlpha(wanted.alpha);
    element.SetAnchoredPosition(NearestOffsetOf(wanted.position));
    const Ref<MapMarker> marker = element.Add<MapMarker>();
    marker->map = this;
    marker->position = wanted.position;
    marker->isDraggable = wanted.isDraggable;
    marker->SetIcon(wanted.icon);
    return marker;
}

void MapView::Clear() {
    for (const Ref<GameObject>& marker : markers->ChildList()) marker->DestroyNow();
}

// ---- Coming and going ----

void MapView::Show(const MapOptions& wanted, std::function<void()> ready) {
    Dismiss();
    options = wanted;
    camera = Limited(wanted.camera);
    UseStyle(options.type == MapType::Terrain ? "terrain" : "normal");
    credit->SetText(Literal(Services().tiles_credit));
    Arrange();
    if (ready) Start(TellWhenReady(std::move(ready)));
}

Task<> MapView::TellWhenReady(std::function<void()> ready) {
    const Ref<MapView> self = this;
    const int showing = showings;
    co_await NextFrame();
    if (self && showing == showings) ready();
}

void MapView::Dismiss() {
    ++showings;
    Stop();
    Clear();
    tiles = nullptr;
    myLocation.reset();
    isMyLocationEnabled = hasLocationButton = isLocating = false;
    Arrange();
    Element::LooksChanged();
}

bool MapView::SetStyle(std::string_view json) {
    std::string name;
    try {
        name = Node::Parse(json).At("name").Text();
    } catch (const std::invalid_argument&) {
        return false;
    }
    const auto isPlain = [](unsigned char letter) { return std::isalnum(letter) || letter == '-' || letter == '_'; };
    if (!IsShown() || name.empty() || !std::ranges::all_of(name, isPlain)) return false;
    UseStyle(name);
    return true;
}

void MapView::ResetStyle() {
    if (IsShown()) UseStyle(options.type == MapType::Terrain ? "terrain" : "normal");
}

void MapView::UseStyle(const std::string& name) {
    tiles = std::make_shared<TileStore>(Replace(Services().tiles, "{style}", name));
    Element::LooksChanged();
}

// ---- Where the device is ----

void MapView::SetMyLocationEnabled(bool value) {
    isMyLocationEnabled = value;
    if (!value) myLocation.reset();
    else if (!myLocation && !isLocating) Start(Locate());
}

void MapView::SetMyLocationButtonEnabled(bool value) { hasLocationButton = value; }

Task<> MapView::Locate() {
    const Ref<MapView> self = this;
    const int showing = showings;
    isLocating = true;
    const std::optional<LatLng> place = co_await Desktop().Locate();
    if (!self || showing != showings) co_return;
    isLocating = false;
    if (isMyLocationEnabled) myLocation = place;
}

void MapView::GoToMyLocation() {
    if (myLocation) AnimateCamera(*myLocation);
}

// ---- Places and points ----

MapView::World MapView::WorldOf(LatLng place) {
    const double latitude = glm::radians(std::clamp(place.lat, -farthestLatitude, farthestLatitude));
    return {place.lng / 360 + .5, .5 - std::asinh(std::tan(latitude)) / (2 * pi)};
}

LatLng MapView::PlaceOf(World world) {
    return {glm::degrees(std::atan(std::sinh((.5 - world.y) * 2 * pi))), (world.x - .5) * 360};
}

Vector2 MapView::OffsetOf(World world, const MapCamera& from) {
    const World way = (world - WorldOf(from.target)) * WorldWidth(from.zoom);
    const glm::dvec2 turned = Turned({way.x, -way.y}, from.bearing);
    return {float(turned.x), float(turned.y * std::cos(glm::radians(from.tilt)))};
}

MapView::World MapView::WorldAt(Vector2 offset, const MapCamera& from) {
    const glm::dvec2 way = Turned({offset.x, offset.y / std::cos(glm::radians(from.tilt))}, -from.bearing);
    return WorldOf(from.target) + World(way.x, -way.y) / WorldWidth(from.zoom);
}

MapCamera MapView::Holding(MapCamera camera, World world, Vector2 offset) {
    camera.target = PlaceOf(WorldOf(camera.target) + world - WorldAt(offset, camera));
    return camera;
}

Vector2 MapView::NearestOffsetOf(LatLng place) const {
    place.lng = camera.target.lng + std::remainder(place.lng - camera.target.lng, 360);
    return OffsetOf(WorldOf(place), camera);
}

Vector2 MapView::PointOf(LatLng place) const { return MiddleOf(On()) + NearestOffsetOf(place); }

// ---- The camera ----

MapCamera MapView::Limited(MapCamera wanted) const {
    if (!std::isfinite(wanted.target.lat + wanted.target.lng + wanted.zoom + wanted.tilt + wanted.bearing))
        return camera;
    return {
        {std::clamp(wanted.target.lat, -farthestLatitude, farthestLatitude), std::remainder(wanted.target.lng, 360)},
        std::clamp(wanted.zoom, options.minZoom, options.maxZoom),
        std::clamp(wanted.tilt, 0., steepestTilt),
        std::remainder(wanted.bearing, 360)};
}

void MapView::SetCamera(MapCamera to) {
    camera = Limited(to);
    Element::LooksChanged();
}

void MapView::Stop() {
    StopAnimation(this, "camera");
    goal.reset();
    speed = {};
}

void MapView::MoveCamera(LatLng target, std::optional<double> zoom) {
    Stop();
    SetCamera({target, zoom.value_or(camera.zoom), camera.tilt, camera.bearing});
}

void MapView::AnimateCamera(LatLng target, std::optional<double> zoom) {
    Glide({target, zoom.value_or(camera.zoom), camera.tilt, camera.bearing}, travelTime);
}

/// Most of the way is made while the camera is far out. So the point that both views share never moves.
void MapView::Glide(MapCamera to, double seconds) {
    Stop();
    goal = to = Limited(to);
    const MapCamera from = camera;
    World way = WorldOf(to.target) - WorldOf(from.target);
    way.x = std::remainder(way.x, 1);
    Start(Animate(this, "camera", AreTransitionsSkipped() ? 0 : seconds, [=, this](float part) {
        if (part >= 1) {
            goal.reset();
            return SetCamera(to);
        }
        const double steps = to.zoom - from.zoom;
        const double made = std::abs(steps) < .01 ? part : (1 - std::exp2(-steps * part)) / (1 - std::exp2(-steps));
        SetCamera({PlaceOf(WorldOf(from.target) + way * made), from.zoom + steps * part,
                   std::lerp(from.tilt, to.tilt, double(part)), std::lerp(from.bearing, to.bearing, double(part))});
    }));
}

void MapView::ZoomAbout(Vector2 offset, double steps) {
    steered();
    MapCamera to = goal.value_or(camera);
    const World held = WorldAt(offset, to);
    to.zoom += steps;
    Glide(Holding(Limited(to), held, offset), stepTime);
}

void MapView::ZoomIn() { ZoomAbout({}, 1); }
void MapView::ZoomOut() { ZoomAbout({}, -1); }
void MapView::FaceNorth() { Glide({camera.target, camera.zoom}, travelTime); }
void MapView::Slide(Vector2 by) { SetCamera(Holding(camera, WorldOf(camera.target), by)); }

// ---- The user's hand ----

bool MapView::OnTouched() {
    speed = {};
    // A second finger counts here, whatever holds for the other screens.
    lendsMultiTouch |= !input.IsMultiTouch();
    input.SetMultiTouch(true);
    return false;
}

void MapView::LetFingersGo() {
    if (std::exchange(lendsMultiTouch, false)) input.SetMultiTouch(false);
}

void MapView::OnDragBegin(const PointerEvent& event) {
    Stop();
    steered();
    isDragged = true;
    if (!hasTwoFingers) Slide(event.position - event.delta - event.pressPosition);
}

void MapView::OnDrag(const PointerEvent& event) {
    if (hasTwoFingers) return;
    Slide(event.delta);
    dragged += event.delta;
}

void MapView::OnDragEnd(const PointerEvent&) {
    isDragged = false;
    lastTap = -1;
}

bool MapView::OnWheel(Vector2 notches) {
    ZoomAbout(input.PointerPosition() - MiddleOf(On()), notches.y * stepsPerNotch);
    return true;
}

void MapView::OnTap(const PointerEvent& event) {
    if (isDragged) return;
    const bool isSecond = lastTap >= 0 && RealTime() - lastTap < doubleTapTime;
    lastTap = isSecond ? -1 : RealTime();
    if (isSecond) ZoomAbout(event.position - MiddleOf(On()), 1);
}

/// Two fingers pinch and turn. The mouse's right button turns and tilts.
void MapView::FollowFingers() {
    const List<Touch>& touches = input.Touches();
    if (touches.size() != 2) {
        hasTwoFingers = false;
        return;
    }
    const Touch &first = touches[0], &second = touches[1];
    const Vector2 middle = (first.position + second.position) / 2, moved = (first.delta + second.delta) / 2;
    if (second.phase == TouchPhase::Began) {
        const Element* below = ElementAt(middle);
        const bool isPointer = first.phase != TouchPhase::Began && input.PointerWentDown();  // the first gave way to it
        hasTwoFingers = !isPointer && below && below->IsIn(Owner());
        if (hasTwoFingers) steered();
    }
    if (!hasTwoFingers) return;
    Stop();
    MapCamera to = camera;
    if (first.IsMadeUp()) {
        to.bearing += moved.x * degreesPerUnit;
        to.tilt += moved.y * degreesPerUnit;
        return SetCamera(to);
    }
    const Vector2 apart = first.position - second.position, before = apart - (first.delta - second.delta);
    if (Length(apart) < 1 || Length(before) < 1) return;
    to.zoom += std::log2(Length(apart) / Length(before));
    to.bearing += glm::degrees(std::atan2(apart.y, apart.x) - std::atan2(before.y, before.x));
    const Vector2 offset = middle - MiddleOf(On());
    SetCamera(Holding(Limited(to), WorldAt(offset - moved, camera), offset));
}

void MapView::Coast() {
    const float seconds = RealDeltaTime();
    const Vector2 way = std::exchange(dragged, {});
    if (seconds <= 0) return;
    if (isDragged) {
        constexpr float memory = .05f;  // seconds
        speed += (way / seconds - speed) * std::min(1.f, seconds / memory);
    } else if (Length(speed) > restingSpeed) {
        const float left = std::exp(-slowing * seconds);
        Slide(speed * ((1 - left) / slowing));
        speed = speed * left;
    }
}

// ---- Each frame ----

void MapView::OnLateUpdate() {
    if (!input.IsPointerHeld() && input.Touches().empty()) LetFingersGo();
    if (IsShown()) {
        FollowFingers();
        Coast();
        std::vector<TileId> wanted = TilesInSight(), previews;
        for (const TileId tile : wanted)
            if (!tiles->Find(tile)) previews.push_back(tile.Coarser(std::min(tile.level, previewLevels)));
        wanted.insert(wanted.begin(), previews.begin(), previews.end());
        tiles->Want(wanted);
    }
    Arrange();
}

void MapView::OnDisable() {
    Graphic::OnDisable();
    LetFingersGo();
    isDragged = false;
    speed = {};
}

void MapView::Arrange() {
    for (const auto& child : markers->Children())
        ElementOf(*child).SetAnchoredPosition(NearestOffsetOf(child->Find<MapMarker>()->position));
    me->SetActive(myLocation.has_value());
    if (myLocation) me->SetAnchoredPosition(NearestOffsetOf(*myLocation));
    locationButton->SetActive(hasLocationButton && myLocation);
    zoomControls->SetActive(IsShown() && options.hasZoomControls);
    credit->Owner().Parent()->SetActive(IsShown() && !credit->GetText().empty());
    compass->SetActive(IsShown() && options.hasCompass && (camera.bearing != 0 || camera.tilt != 0));
    const Quaternion turn = glm::angleAxis(glm::radians(camera.bearing), glm::dvec3(0, 0, 1));
    if (needle->LocalRotation() != turn) needle->SetLocalRotation(turn);
}

std::vector<TileId> MapView::TilesInSight() const {
    const int level = std::clamp(RoundToInt(camera.zoom), 0, finestLevel), across = 1 << level;
    const Vector2 half = On().Size() / 2;
    const World middle = WorldOf(camera.target) * double(across);
    World low = middle, high = middle;
    for (const Vector2 corner : {half, -half, Vector2{half.x, -half.y}, Vector2{-half.x, half.y}}) {
        low = glm::min(low, WorldAt(corner, camera) * double(across));
        high = glm::max(high, WorldAt(corner, camera) * double(across));
    }
    std::vector<TileId> seen;
    for (int y = std::max(0, int(low.y)); y < std::min<double>(high.y, across); ++y)
        for (int x = int(std::floor(low.x)); x < high.x; ++x) seen.push_back({level, x, y});
    std::ranges::sort(seen, {}, [&](TileId tile) { return glm::distance(World(tile.x + .5, tile.y + .5), middle); });
    return seen;
}

void MapView::Draw(Painter& painter, const Rectangle& at) const {
    painter.Fill(at, GetColor(), {});
    if (!IsShown()) return;
    painter.Limit(at);
    for (const TileId tile : TilesInSight()) DrawTile(painter, tile);
}

/// In the place of a missing one: a part of a coarser one, and on that the finer ones.
void MapView::DrawTile(Painter& painter, TileId tile) const {
    const auto draw = [&](TileId place, int coarser) {
        const TileId source = place.Coarser(coarser);
        const Shared<Texture> texture = tiles->Find(source);
        if (!texture) return false;
        const auto corner = [&](int right, int down) {
            return On().Size() / 2 + OffsetOf(World(place.x + right, place.y + down) / std::exp2(place.level), camera);
        };
        const float side = std::exp2(float(-coarser));
        const float left = float(place.x - (source.x << coarser)) * side;
        const float top = float(place.y - (source.y << coarser)) * side;
        painter.Picture({corner(0, 0), corner(1, 0), corner(1, 1), corner(0, 1)}, texture,
                        {left, top, left + side, top + side});
        return true;
    };
    if (draw(tile, 0)) return;
    for (int coarser = 1; coarser <= tile.level && !draw(tile, coarser);) ++coarser;
    for (const int quarter : {0, 1, 2, 3})
        draw({tile.level + 1, tile.x * 2 + quarter % 2, tile.y * 2 + quarter / 2}, 0);
}

}  // namespace engine
