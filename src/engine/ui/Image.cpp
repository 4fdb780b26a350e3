/*
 * Draws a tinted sprite or filled box, a whole texture, or a line round an element. Image and
 * RawImage share one helper that fits a texture to its box, and the shapes all go to the Painter.
 * Outline takes its corners from the Image on its own element, so it follows that image's
 * rounding.
 */
#include "engine/ui/Image.h"

#include "engine/pictures/RenderTexture.h"
#include "engine/ui/drawing/Painter.h"

namespace engine {
namespace {

const Known<Image> knownImage;
const Known<RawImage> knownRawImage;
const Known<Outline> knownOutline;

// A texture of aspect 2 in a square box gives `wider` = 2 and `share` = (1, .5). Cover then shows
// it from .25 to .75 across at full height, so the shares trade places in `part`. Within keeps all
// of it and halves the box's height about its middle.
void DrawFitted(Painter& painter, Rectangle at, const Shared<Texture>& texture, Fit fit, Color tint,
                const Painter::Shape& shape) {
    if (at.size.x <= 0 || at.size.y <= 0) return;
    const float wider = texture->Aspect() / (at.size.x / at.size.y);  // than the box
    const Vector2 share{std::min(1.f, wider), std::min(1.f, 1 / wider)};
    PixelBox part{0, 0, 1, 1};
    if (fit == Fit::Cover) part = {.5f - share.y / 2, .5f - share.x / 2, .5f + share.y / 2, .5f + share.x / 2};
    if (fit == Fit::Within) {
        const Vector2 size{at.size.x * share.x, at.size.y * share.y};
        at = {at.Middle() - size * .5f, size};
    }
    painter.Picture(at, texture, part, tint, shape);
}

}  // namespace

void Image::SetSprite(Shared<Sprite> value) {
    if (sprite.get() == value.get()) return;
    sprite = std::move(value);
    On().Changed();
}

Corners Image::Radii() const {
    if (rounding == Free) return corners;
    if (rounding == Round) return Corners::All(std::min(On().Size().x, On().Size().y) / 2);
    if (rounding == Uniform) return Corners::All(Radius());
    // A corner is round if either edge that meets there is the chosen one.
    const auto at = [&](Edge one, Edge other) { return roundedEdge == one || roundedEdge == other ? Radius() : 0; };
    return {at(Edge::Top, Edge::Left), at(Edge::Top, Edge::Right), at(Edge::Bottom, Edge::Right),
            at(Edge::Bottom, Edge::Left)};
}

float Image::Content(Axis axis, float width) const {
    if (!sprite) return 0;
    return axis == X ? float(sprite->Width()) : width / sprite->Aspect();
}

void Image::Draw(Painter& painter, const Rectangle& at) const {
    // Widened, because a box just out of sight may still cast its shadow into view.
    if (fillAmount <= 0 || !painter.IsSeen(at.Widened(shadow))) return;
    if (fillAmount < 1) {
        if (fillWay == Rightwards) painter.Limit({at.corner, {at.size.x * fillAmount, at.size.y}});
        if (fillWay == Upwards) painter.Limit({at.corner, {at.size.x, at.size.y * fillAmount}});
        if (fillWay == Clockwise) painter.LimitToTurn(fillAmount);
    }
    const Painter::Shape whole{Radii(), 0, falloff};
    const Painter::Shape body{whole.corners, borderColor ? 0 : border, falloff};
    // Each single edge owns exactly one of these two corners, so the larger radius is right for
    // OneEdge too.
    if (shadow > 0) painter.Shadow(at, std::max(whole.corners.topLeft, whole.corners.bottomRight), shadow);
    painter.Fill(at, ground, whole);
    if (sprite) DrawFitted(painter, at, Shared<Texture>(sprite), fit, GetColor(), body);
    else if (fills) painter.Fill(at, GetColor(), body);
    if (border > 0 && borderColor) painter.Fill(at, *borderColor, {whole.corners, border});
}

void RawImage::Draw(Painter& painter, const Rectangle& at) const {
    if (texture) DrawFitted(painter, at, texture, fit, GetColor(), {corners});
    else painter.Fill(at, GetColor(), {corners});
}

void Outline::Draw(Painter& painter, const Rectangle& at) const {
    const Ref<Image> image = Owner().Find<Image>();
    painter.Fill(at, GetColor(), {image ? image->Radii() : Corners{}, thickness});
}

}  // namespace engine
