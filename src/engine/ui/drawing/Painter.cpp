#include "engine/ui/drawing/Painter.h"

#include <numbers>

#include "engine/ui/Canvas.h"
#include "engine/ui/Graphic.h"

namespace engine {
namespace {

const Shared<Texture> ofAtlas;
constexpr float white = 2.f / GlyphAtlas::side;
constexpr PixelBox whitePart{white, white, white, white};
constexpr Color shadowColor{.114f, .153f, .2f, .12f};
constexpr float noEdge = 0;  ///< the shader cuts nothing then

uint8_t Byte(float part) { return uint8_t(std::clamp(part, 0.f, 1.f) * 255 + .5f); }

/// What is left of a convex outline where `inside` is not negative.
std::vector<DrawList::Vertex> Clipped(const std::vector<DrawList::Vertex>& outline, auto inside) {
    std::vector<DrawList::Vertex> left;
    for (size_t i = 0; i < outline.size(); ++i) {
        const DrawList::Vertex &from = outline[i], &to = outline[(i + 1) % outline.size()];
        const float a = inside(from.at), b = inside(to.at);
        if (a >= 0) left.push_back(from);
        if (a * b >= 0) continue;
        DrawList::Vertex& crossing = left.emplace_back(from);
        crossing.at += (to.at - from.at) * (a / (a - b));
        crossing.inTexture += (to.inTexture - from.inTexture) * (a / (a - b));
        crossing.inShape += (to.inShape - from.inShape) * (a / (a - b));
    }
    return left;
}

std::vector<DrawList::Vertex> Within(std::vector<DrawList::Vertex> outline, const PixelBox& box) {
    outline = Clipped(outline, [&](Vector2 at) { return at.x - box.left; });
    outline = Clipped(outline, [&](Vector2 at) { return box.right - at.x; });
    outline = Clipped(outline, [&](Vector2 at) { return at.y - box.top; });
    return Clipped(outline, [&](Vector2 at) { return box.bottom - at.y; });
}

void AddOutline(DrawList& list, const std::vector<DrawList::Vertex>& outline, const Shared<Texture>& texture) {
    for (size_t i = 1; i + 1 < outline.size(); i += 2)
        list.Add({outline[0], outline[i], outline[i + 1], outline[std::min(i + 2, outline.size() - 1)]}, texture);
}

}  // namespace

Vector2 Painter::Affine::Of(Vector2 point) const { return x * point.x + y * point.y + origin; }

PixelBox Painter::Affine::Of(const PixelBox& box) const {
    const auto point = [&](float px, float py) {
        const Vector2 at = Of(Vector2{px, py});
        return PixelBox{at.x, at.y, at.x, at.y};
    };
    return point(box.left, box.top)
        .Joined(point(box.right, box.top))
        .Joined(point(box.left, box.bottom))
        .Joined(point(box.right, box.bottom));
}

Painter::Affine Painter::Affine::After(const Affine& inner) const {
    return {x * inner.x.x + y * inner.x.y, x * inner.y.x + y * inner.y.y, Of(inner.origin)};
}

Painter::Affine Painter::Affine::Inverse() const {
    const float area = x.x * y.y - x.y * y.x;
    Affine back{{y.y / area, -x.y / area}, {-y.x / area, x.x / area}, {}};
    back.origin = back.Of(origin) * -1.f;
    return back;
}

Painter::Painter(DrawList& list, GlyphAtlas& atlas, PixelBox window, float pixelsPerUnit)
    : list(list), atlas(atlas), window(window), level{{window.left, window.bottom}, pixelsPerUnit, window} {}

// ---- The tree ----

void Painter::PaintLayer(const Element& canvas) {
    const Level outside = level;
    EnterAll(canvas.In());
    if (!level.turn) level.clip = window;  // lifted out of the lists around it
    Paint(canvas);
    level = outside;
}

void Painter::PaintAboutPivot(const Element& canvas) {
    const Vector2 corner = canvas.Rect().corner * level.scale;
    level.corner = {corner.x, -corner.y};
    level.alpha = canvas.Alpha() * (canvas.OwnCanvasGroup() ? canvas.OwnCanvasGroup()->Alpha() : 1);
    PaintContent(canvas);
}

void Painter::EnterAll(const Element* element) {
    if (!element) return;
    EnterAll(element->In());
    if (!Enter(*element)) level.alpha = 0;
}

void Painter::Paint(const Element& element) {
    const Level outside = level;
    if (element.IsActive() && Enter(element)) PaintContent(element);
    level = outside;
}

void Painter::PaintContent(const Element& element) {
    const Rectangle whole{{}, element.Size()};
    const Level own = level;
    for (const Graphic* graphic : element.Graphics()) {
        if (graphic->IsActive()) graphic->Draw(*this, whole);
        level = own;
    }
    if (element.Place().clips) {
        Limit(whole);
        if (level.clip.IsEmpty()) return;
    }
    for (const auto& child : element.Children()) {
        const Element* below = child->AsElement();
        if (below && !(below->OwnCanvas() && below->OwnCanvas()->IsLayer())) Paint(*below);
    }
}

bool Painter::Enter(const Element& element) {
    level.alpha *= element.Alpha() * (element.OwnCanvasGroup() ? element.OwnCanvasGroup()->Alpha() : 1);
    if (level.alpha <= 0) return false;
    const Vector2 corner = element.InParent().corner;
    level.corner = level.corner + Vector2{corner.x, -corner.y} * level.scale;

    const Vector3 scale = element.LocalScale();
    const Quaternion rotation = element.LocalRotation();
    if (scale.x == 1 && scale.y == 1 && rotation == Quaternion(1, 0, 0, 0)) return true;
    const glm::dmat3 axes = glm::mat3_cast(rotation);
    const Vector2 right = Vector2{float(axes[0].x), float(axes[0].y)} * scale.x;
    const Vector2 up = Vector2{float(axes[1].x), float(axes[1].y)} * scale.y;
    if (std::abs(right.x * up.y - right.y * up.x) < 1e-8f) return false;
    Turn(element.Rect().corner * -1.f, right, up);
    return true;
}

/// Growing and shrinking go into the scale, so that letters and edges stay sharp; only the rest needs a matrix.
void Painter::Turn(Vector2 pivot, Vector2 right, Vector2 up) {
    const float growth = std::max(std::hypot(right.x, right.y), std::hypot(up.x, up.y));
    const Vector2 toPivot = Vector2{pivot.x, -pivot.y} * level.scale, about = level.corner + toPivot;
    level.corner = about - toPivot * growth;
    level.scale *= growth;

    Affine turn{Vector2{right.x, -right.y} * (1 / growth), Vector2{-up.x, up.y} * (1 / growth), {}};
    if (turn.x == Vector2{1, 0} && turn.y == Vector2{0, 1}) return;
    turn.origin = about - turn.Of(about);
    if (!level.turn) level.outerClip = level.clip;
    level.clip = turn.Inverse().Of(level.clip);
    level.turn = level.turn ? level.turn->After(turn) : turn;
}

// ---- What graphics draw ----

PixelBox Painter::InPixels(const Rectangle& at) const {
    const Vector2 low = at.corner * level.scale, high = at.Far() * level.scale, from = level.corner;
    PixelBox box{std::round(from.x + low.x), std::round(from.y - high.y), std::round(from.x + high.x),
                 std::round(from.y - low.y)};
    // A hairline stays a pixel wide in a small window.
    if (at.size.x >= 1) box.right = std::max(box.right, box.left + 1);
    if (at.size.y >= 1) box.bottom = std::max(box.bottom, box.top + 1);
    return box;
}

bool Painter::IsSeen(const Rectangle& at) const { return !InPixels(at).Cut(level.clip).IsEmpty(); }

void Painter::Limit(const Rectangle& part) { level.clip = level.clip.Cut(InPixels(part)); }

void Painter::Fill(const Rectangle& at, Color color, const Shape& shape) {
    const PixelBox box = InPixels(at);
    const bool isPlain =
        shape.corners == Corners{} && shape.line == 0 && shape.softness <= 1 && !level.turn && level.turnDrawn >= 1;
    if (isPlain && box.Cut(level.clip) == window) {
        const float cover = color.a * level.alpha;
        list.margin = Lerp(list.margin, color.WithAlpha(1), cover);
        if (cover >= 1) {
            // It hides all below, and clearing is cheaper than a quad.
            list.runs.clear();
            list.ground = color;
            list.margin = DrawList::plainMargin;
            return;
        }
    }
    AddRounded({ofAtlas, whitePart, box, color}, shape);
}

void Painter::Picture(const Rectangle& at, const Shared<Texture>& texture, const PixelBox& part, Color tint,
                      const Shape& shape) {
    AddRounded({texture, part, InPixels(at), tint}, shape);
}

void Painter::Picture(const std::array<Vector2, 4>& corners, const Shared<Texture>& texture, const PixelBox& part) {
    const Vector2 inTexture[]{
        {part.left, part.top}, {part.right, part.top}, {part.right, part.bottom}, {part.left, part.bottom}};
    std::vector<DrawList::Vertex> outline;
    for (size_t i = 0; i < corners.size(); ++i) {
        const Vector2 at = level.corner + Vector2{corners[i].x, -corners[i].y} * level.scale;
        outline.push_back({{std::round(at.x), std::round(at.y)},
                           inTexture[i],
                           {},
                           {1, 1, 0, noEdge},
                           {255, 255, 255, Byte(level.alpha)}});
    }
    outline = Within(std::move(outline), level.clip);
    if (level.turn)
        for (DrawList::Vertex& vertex : outline) vertex.at = level.turn->Of(vertex.at);
    AddOutline(list, outline, texture);
}

void Painter::Shadow(const Rectangle& at, float radius, float blur) {
    const PixelBox box = InPixels(at);
    radius = std::min(radius * level.scale, std::min(box.Width(), box.Height()) / 2);
    blur *= level.scale;
    const float drop = std::round(blur / 4);
    const Ink ink{ofAtlas,     whitePart, {box.left, box.top + drop, box.right, box.bottom + drop},
                  shadowColor, radius,    std::max(blur, 1.f)};
    // Four strips: what the box hides anyway is left out.
    const PixelBox outer = ink.box.Widened(std::ceil(blur / 2)), inner = box.Widened(-std::ceil(radius * .3f));
    AddQuad({outer.left, outer.top, outer.right, inner.top}, ink);
    AddQuad({outer.left, inner.bottom, outer.right, outer.bottom}, ink);
    AddQuad({outer.left, inner.top, inner.left, inner.bottom}, ink);
    AddQuad({inner.right, inner.top, outer.right, inner.bottom}, ink);
}

void Painter::Text(Vector2 upperLeft, const TextBlock& block, Color color) {
    const Vector2 start{std::round(level.corner.x + upperLeft.x * level.scale),
                        std::round(level.corner.y - upperLeft.y * level.scale)};
    const auto tint = [&](const std::optional<Color>& own) {
        return own ? Color{own->r, own->g, own->b, color.a} : color;
    };
    for (const TextBlock::Glyph& glyph : block.glyphs) {
        const float size = glyph.size * level.scale, y = start.y + std::round(glyph.at.y * level.scale);
        if (y + size < level.clip.top || y - 2 * size > level.clip.bottom) continue;
        // Small letters begin between pixels, or their spacing would be uneven.
        constexpr float phases = GlyphAtlas::phases, smallLetters = 40;
        const float steps = size < smallLetters ? phases : 1;
        const float x = start.x + std::round(glyph.at.x * level.scale * steps) / steps;
        const GlyphAtlas::Cell cell = atlas.CellOf(glyph, size, int((x - std::floor(x)) * phases));

        const float left = std::floor(x) + float(cell.left), top = y + float(cell.top);
        const PixelBox box{left, top, left + float(cell.width), top + float(cell.height)};
        constexpr float texel = 1.f / GlyphAtlas::side;
        const PixelBox part{float(cell.x) * texel, float(cell.y) * texel, float(cell.x + cell.width) * texel,
                            float(cell.y + cell.height) * texel};
        AddQuad(box, {ofAtlas, part, box, tint(glyph.color), 0, noEdge});
    }
    for (const auto& [at, size, own] : block.underlines)
        Fill({{upperLeft.x + at.x, upperLeft.y - at.y - size.y}, size}, tint(own), {});
}

// ---- Quads ----

/// One quad, or one for each quarter where the corners differ.
void Painter::AddRounded(Ink ink, const Shape& shape) {
    const PixelBox& box = ink.box;
    if (box.IsEmpty() || ink.tint.a <= 0) return;
    ink.edge = shape.line > 0 ? -std::max(1.f, std::round(shape.line * level.scale))
                              : std::max(1.f, shape.softness * level.scale);
    const auto round = [&](float radius) {
        ink.radius = std::clamp(radius * level.scale, 0.f, std::min(box.Width(), box.Height()) / 2);
    };
    const auto& [topLeft, topRight, bottomRight, bottomLeft] = shape.corners;
    round(topLeft);
    if (level.turnDrawn < 1) return AddSectors(ink);
    if (shape.corners == Corners::All(topLeft)) return AddQuad(box, ink);

    const float x = std::floor(box.Middle().x), y = std::floor(box.Middle().y);
    const std::pair<PixelBox, float> quarters[]{{{box.left, box.top, x, y}, topLeft},
                                                {{x, box.top, box.right, y}, topRight},
                                                {{x, y, box.right, box.bottom}, bottomRight},
                                                {{box.left, y, x, box.bottom}, bottomLeft}};
    for (const auto& [quarter, radius] : quarters) {
        round(radius);
        AddQuad(quarter, ink);
    }
}

void Painter::AddQuad(const PixelBox& at, const Ink& ink) {
    const auto [left, top, right, bottom] = at.Cut(level.clip);
    if (right > left && bottom > top) Add({{{left, top}, {right, top}, {right, bottom}, {left, bottom}}}, ink);
}

/// A triangle for each eighth of the turn, from the middle to the box's edge.
void Painter::AddSectors(const Ink& ink) {
    if (ink.box.Cut(level.clip).IsEmpty()) return;
    const Vector2 middle = ink.box.Middle();
    const auto onEdge = [&](float turn) {
        const float angle = turn * 2 * std::numbers::pi_v<float>, x = std::sin(angle), y = -std::cos(angle);
        const float reach = 2 * std::max(std::abs(x), std::abs(y));
        return middle + Vector2{x * ink.box.Width() / reach, y * ink.box.Height() / reach};
    };
    for (int eighth = 0; float(eighth) < level.turnDrawn * 8; ++eighth)
        Add({middle, onEdge(float(eighth) / 8), onEdge(std::min(float(eighth + 1) / 8, level.turnDrawn)), middle}, ink);
}

void Painter::Add(const std::array<Vector2, 4>& points, const Ink& ink) {
    const auto& [texture, part, box, tint, radius, edge] = ink;
    DrawList::Quad quad;
    for (size_t i = 0; i < quad.size(); ++i) {
        const Vector2 at = points[i];
        quad[i] = {level.turn ? level.turn->Of(at) : at,
                   {part.left + part.Width() * (at.x - box.left) / box.Width(),
                    part.top + part.Height() * (at.y - box.top) / box.Height()},
                   edge == noEdge ? Vector2() : at - box.Middle(),
                   {box.Width() / 2, box.Height() / 2, radius, edge},
                   {Byte(tint.r), Byte(tint.g), Byte(tint.b), Byte(tint.a * level.alpha)}};
    }
    if (level.turn) AddOutline(list, Within({quad.begin(), quad.end()}, level.outerClip), texture);
    else list.Add(quad, texture);
}

}  // namespace engine
