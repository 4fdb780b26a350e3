#include "engine/ui/Canvas.h"

#include "engine/pictures/Camera.h"

namespace engine {
namespace {

const Known<Canvas> knownCanvas;
const Known<CanvasGroup> knownCanvasGroup;

std::vector<Ref<Canvas>> shownCanvases;

/// Its place among its siblings, and that of each parent, from the root down: compares as the tree is ordered.
std::vector<int> PlaceInTree(const GameObject& object) {
    std::vector<int> places;
    for (const GameObject* each = &object; each->Parent(); each = each->Parent())
        places.push_back(each->SiblingIndex());
    std::ranges::reverse(places);
    return places;
}

}  // namespace

void Canvas::SetSortingOrder(int value) {
    if (Differs(order, value)) Element::LooksChanged();
}

void Canvas::SetOverridesSorting(bool value) {
    if (Differs(overridesSorting, value)) Element::LooksChanged();
}

void Canvas::SetInWorld(bool value) {
    if (Differs(isInWorld, value)) OnSet();
}

const Camera* Canvas::SeenThrough() const {
    const Camera* topmost = nullptr;
    for (const Camera* camera : Camera::Active()) {
        const bool sees = isInWorld && !camera->targetTexture && camera->cullingMask.Has(Owner().layer);
        if (sees && (!topmost || camera->depth >= topmost->depth)) topmost = camera;
    }
    return topmost;
}

bool Canvas::IsLayer() const { return overridesSorting || isInWorld || !On().In(); }

void Canvas::OnEnable() {
    shownCanvases.emplace_back(this);
    Element::LooksChanged();
}

void Canvas::OnDisable() {
    std::erase_if(shownCanvases, [this](const Ref<Canvas>& each) { return !each || each.Get() == this; });
    Element::LooksChanged();
}

std::vector<Canvas*> Canvas::Layers() {
    std::vector<Canvas*> layers;
    for (const Ref<Canvas>& canvas : shownCanvases)
        if (canvas && canvas->IsLayer()) layers.push_back(canvas.Get());
    std::ranges::sort(layers, {}, [](const Canvas* canvas) {
        return std::tuple(!canvas->isInWorld, canvas->order, PlaceInTree(canvas->Owner()));
    });
    return layers;
}

void CanvasGroup::SetAlpha(float value) {
    if (Differs(alpha, std::clamp(value, 0.f, 1.f))) Element::LooksChanged();
}

}  // namespace engine
