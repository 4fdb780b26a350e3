#include "engine/pictures/gpu/Marks.h"

#include "engine/pictures/Display.h"
#include "engine/pictures/Highlight.h"
#include "engine/pictures/LineRenderer.h"
#include "engine/pictures/gpu/Fingerprint.h"

#include <filament/Scene.h>

namespace engine {
namespace {

/// A draft has fewer pixels than the window.
float PixelsPerUnit(const Target& target) { return float(target.height) / display.Size().y; }

}  // namespace

Marks::Marks(Device& device)
    : device(device),
      white(device.InstanceOf("silhouette")),
      edge(device.InstanceOf("outline")),
      line(device.InstanceOf("line")) {}

std::vector<Marks::Outline> Marks::Outlines() {
    std::vector<Outline> outlines;
    for (const HighlightEffect* effect : HighlightEffect::Active())
        if (effect->highlighted)
            outlines.push_back({&effect->Owner(), effect->outlineColor, effect->outlineWidth, effect->overlay});
    for (const MeshOutline* outline : MeshOutline::Active())
        if (outline->width > 0) outlines.push_back({&outline->Owner(), outline->color, outline->width, 0});
    return outlines;
}

std::vector<const GameObject*> Marks::Outlined() {
    std::vector<const GameObject*> objects;
    for (const Outline& outline : Outlines()) objects.push_back(outline.object);
    return objects;
}

std::uint64_t Marks::Print() {
    std::uint64_t print = 0;
    for (const Outline& outline : Outlines())
        print = Fingerprint(print, outline.object, outline.color, outline.width, outline.overlay);
    for (const LineRenderer* drawn : LineRenderer::Active()) {
        print = Fingerprint(print, drawn->width, drawn->color, drawn->Owner().layer);
        for (const Vector3& position : drawn->positions) print = Fingerprint(print, position);
    }
    return print;
}

Area Marks::Draw(const Stage& stage, const Shot& shot, const Target& target) {
    Area marked;
    for (const Outline& outline : Outlines()) marked = marked.Joined(DrawOutline(outline, stage, shot, target));
    for (const LineRenderer* drawn : LineRenderer::Active()) {
        if (!shot.Sees(drawn->Owner().layer)) continue;
        for (std::size_t i = 1; i < drawn->positions.size(); ++i) {
            const glm::dvec3 from = drawn->positions[i - 1], to = drawn->positions[i];
            marked = marked.Joined(DrawLine(shot.lens.Own(from), shot.lens.Own(to),
                                            drawn->width * PixelsPerUnit(target), drawn->color, shot.lens, target));
        }
    }
    return marked;
}

Area Marks::DrawOutline(const Outline& outline, const Stage& stage, const Shot& shot, const Target& target) {
    std::vector<HeldEntity> silhouettes;
    const auto scene = device.Hold(device.Engine().createScene());
    Extent box;
    for (const MeshRenderer* renderer : ShownRenderersBelow(*outline.object)) {
        const Prop* prop = stage.PropOf(*renderer);
        if (!prop || !shot.Sees(prop->Layer())) continue;
        scene->addEntity(silhouettes.emplace_back(prop->Silhouette(*white)).Get());
        box.Include(prop->AsBody().Bounds());
    }
    if (silhouettes.empty()) return {};

    const glm::vec2 size = target.Size();
    const float width = std::max(outline.width * PixelsPerUnit(target), 1.5f);
    const Area area = shot.lens.AreaOf(box.Corners(), width + 1, size);
    if (area.IsEmpty()) return {};

    device.Fit(mask, target.width, target.height, Target::OnlyColor);
    device.Draw(*scene, shot.lens, mask, mask.Whole(), Color{0, 0, 0, 0});
    edge->setParameter("mask", mask.color.get(), smoothSampler);
    edge->setParameter("area",
                       ToGpu(glm::vec4(area.left, area.bottom, area.width, area.height) / glm::vec4(size, size)));
    edge->setParameter("reach", ToGpu(width / size));
    edge->setParameter("color", ToGpu(outline.color));
    edge->setParameter("overlay", outline.overlay);
    device.Cover(target, area, *edge);
    return area;
}

/// The ends are in the lens's own axes.
Area Marks::DrawLine(glm::vec3 from, glm::vec3 to, float width, const Color& color, const Lens& lens,
                     const Target& target) {
    if (!lens.isOrthographic) {
        if (from.z > to.z) std::swap(from, to);
        if (to.z <= lens.near) return {};
        if (from.z < lens.near) from = glm::mix(from, to, (lens.near - from.z) / (to.z - from.z));
    }
    const glm::vec2 size(target.width, target.height), start = lens.PlaceOf(from) * size,
                                                       way = lens.PlaceOf(to) * size - start;
    const float length = glm::length(way), across = width + 2;
    if (!(length > 0.01f)) return {};
    const glm::vec2 along = way / length, side(-along.y, along.x);
    line->setParameter("size", ToGpu(glm::vec2(length + across, across)));
    line->setParameter("width", width);
    line->setParameter("color", ToGpu(color));
    device.Cover(target, start - (along + side) * across / 2.0f, along * (length + across), side * across, *line);
    return Area::Between(glm::min(start, start + way) - across, glm::max(start, start + way) + across, size);
}

}  // namespace engine
