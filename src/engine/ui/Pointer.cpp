#include "engine/ui/Pointer.h"

#include "engine/input/Input.h"
#include "engine/input/Screen.h"
#include "engine/pictures/Camera.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/Drawer.h"
#include "engine/ui/Graphic.h"

namespace engine {
namespace {

using Found = std::function<bool(Element&)>;  ///< true ends the search

bool LetsTapsThrough(const Element& element) {
    return element.OwnCanvasGroup() && !element.OwnCanvasGroup()->blocksTaps;
}

bool IsSlidingOver(const Element& element, const Vector3& point) {
    const Ref<Drawer> drawer = element.Children().empty() ? nullptr : element.Find<Drawer>();
    return drawer && drawer->IsActive() && drawer->Swallows(point);
}

/// Without a point it finds all that take taps anywhere.
bool Search(Element& element, const std::optional<Vector3>& point, const Found& found) {
    if (!element.IsActive() || LetsTapsThrough(element)) return false;
    const auto isHit = [&] { return !point || element.Contains(*point); };
    if (element.Place().clips && !isHit()) return false;
    if (point && IsSlidingOver(element, *point)) return found(element);
    for (size_t i = element.Children().size(); i-- > 0;) {
        Element* child = element.Children()[i]->AsElement();
        if (child && !(child->OwnCanvas() && child->OwnCanvas()->IsLayer()) && Search(*child, point, found))
            return true;
    }
    const auto takesTaps = [](const Graphic* graphic) { return graphic->takesTaps && graphic->IsActive(); };
    return std::ranges::any_of(element.Graphics(), takesTaps) && isHit() && found(element);
}

/// Where the ray through a point of the screen meets the plane of a canvas in the world.
std::optional<Vector3> PointOn(const Element& canvas, Vector2 onScreen) {
    const Camera* camera = canvas.OwnCanvas()->SeenThrough();
    if (!camera) return std::nullopt;
    const Ray ray = camera->ScreenPointToRay(onScreen);
    const float towards = Dot(ray.direction, canvas.Forward());
    if (std::abs(towards) < 1e-6f) return std::nullopt;
    const float distance = Dot(canvas.Position() - ray.origin, canvas.Forward()) / towards;
    if (distance < 0) return std::nullopt;
    return ray.origin + ray.direction * distance;
}

void SearchLayers(Vector2 point, const Found& found) {
    const std::vector<Canvas*> layers = Canvas::Layers();
    for (auto layer = layers.rbegin(); layer != layers.rend(); ++layer) {
        Element& root = (*layer)->On();
        const std::optional<Vector3> at = (*layer)->IsInWorld() ? PointOn(root, point) : Vector3{point.x, point.y, 0};
        if (at && Search(root, *at, found)) return;
    }
}

}  // namespace

Element* ElementAt(Vector2 point) {
    Element* topmost = nullptr;
    SearchLayers(point, [&](Element& element) {
        topmost = &element;
        return true;
    });
    return topmost;
}

List<Ref<Element>> ElementsAt(Vector2 point) {
    List<Ref<Element>> all;
    SearchLayers(point, [&](Element& element) {
        all.emplace_back(&element);
        return false;
    });
    return all;
}

List<Ref<Element>> ElementsOverScreen() {
    List<Ref<Element>> all;
    const std::vector<Canvas*> layers = Canvas::Layers();
    for (auto layer = layers.rbegin(); layer != layers.rend(); ++layer)
        if (!(*layer)->IsInWorld())
            Search((*layer)->On(), std::nullopt, [&](Element& element) {
                all.emplace_back(&element);
                return false;
            });
    return all;
}

Vector2 MiddleOf(const Element& element) {
    const Vector2 inside = element.Rect().Middle();
    Vector3 middle = element.ToWorld({inside.x, inside.y, 0});
    for (const Element* around = &element; around; around = around->In())
        if (const Camera* camera = around->OwnCanvas() ? around->OwnCanvas()->SeenThrough() : nullptr)
            middle = camera->WorldToScreenPoint(middle);
    return {middle.x, middle.y};
}

bool IsInSight(const Element& element, Vector2 at) {
    for (const Element* around = element.In(); around; around = around->In())
        if (around->Place().clips && !around->Contains({at.x, at.y, 0})) return false;
    return Rectangle{{}, screen.Size()}.Contains(at);
}

bool IsReached(const Element& element) {
    const Vector2 middle = MiddleOf(element);
    const Element* top = ElementAt(middle);
    if (!top || IsSlidingOver(*top, {middle.x, middle.y, 0})) return false;
    return IsInSight(element, middle) && (top->IsIn(element) || element.IsIn(*top));
}

}  // namespace engine
