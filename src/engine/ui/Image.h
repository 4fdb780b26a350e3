#pragma once
#include "engine/ui/Graphic.h"

namespace engine {

class Sprite;
class Texture;

/// How a picture meets a box of another shape.
enum class Fit {
    Stretch,
    Within,  ///< all of it is seen
    Cover    ///< it fills the box and is cut
};
constexpr std::string_view WordsFor(Fit) { return "stretch, within, cover"; }

/// A sprite tinted by the colour or, without one, a box filled with it. Either may have round corners, a line and a
/// shadow.
class Image : public Graphic {
public:
    enum Rounding {
        Free,     ///< each corner by its own radius
        OneEdge,  ///< the two corners of one edge
        Round,    ///< as round as it can be
        Uniform
    };
    enum FillWay { Rightwards, Upwards, Clockwise };
    friend constexpr std::string_view WordsFor(Rounding) { return "free, one edge, round, uniform"; }
    friend constexpr std::string_view WordsFor(FillWay) { return "rightwards, upwards, clockwise"; }

    const Shared<Sprite>& GetSprite() const { return sprite; }
    void SetSprite(Shared<Sprite> value);
    void SetFit(Fit value) { SetLook(fit, value); }

    Rounding GetRounding() const { return rounding; }
    void SetRounding(Rounding value) { SetLook(rounding, value); }
    const Corners& GetCorners() const { return corners; }
    void SetCorners(const Corners& value) { SetLook(corners, value); }
    float Radius() const { return corners.topLeft; }  ///< for Uniform and OneEdge
    void SetRadius(float value) { SetCorners(Corners::All(value)); }
    Edge RoundedEdge() const { return roundedEdge; }
    void SetRoundedEdge(Edge value) { SetLook(roundedEdge, value); }
    Corners Radii() const;  ///< as the rounding makes them

    /// A line round it. Without a colour of its own the line is all that is drawn of the box.
    float BorderWidth() const { return border; }
    void SetBorderWidth(float value) { SetLook(border, value); }
    float Falloff() const { return falloff; }  ///< over how many units its edge fades
    void SetFalloff(float value) { SetLook(falloff, value); }
    float FillAmount() const { return fillAmount; }  ///< how much of it is drawn, 0 to 1
    void SetFillAmount(float value) { SetLook(fillAmount, std::clamp(value, 0.f, 1.f)); }

    void Draw(Painter& painter, const Rectangle& at) const override;
    float Content(Axis axis, float width) const override;  ///< the sprite's size
    MORE_FIELDS(Graphic, sprite, fit, fills, ground, rounding, corners, roundedEdge, border, borderColor, falloff,
                shadow, fillAmount, fillWay)

private:
    Shared<Sprite> sprite;
    Fit fit = Fit::Stretch;
    bool fills = true;         ///< false: without a sprite nothing is drawn, and it still takes taps
    Color ground{0, 0, 0, 0};  ///< behind the sprite
    Rounding rounding = Free;
    Corners corners;
    Edge roundedEdge = Edge::Top;
    float border = 0;
    std::optional<Color> borderColor;
    float falloff = 1;
    float shadow = 0;  ///< how far it reaches
    float fillAmount = 1;
    FillWay fillWay = Rightwards;
};

/// A whole texture; one that a camera draws into is shown live.
class RawImage : public Graphic {
public:
    const Shared<Texture>& GetTexture() const { return texture; }
    void SetTexture(Shared<Texture> value) { SetLook(texture, value); }
    void SetFit(Fit value) { SetLook(fit, value); }

    void Draw(Painter& painter, const Rectangle& at) const override;
    MORE_FIELDS(Graphic, texture, fit, corners)

private:
    Shared<Texture> texture;
    Fit fit = Fit::Stretch;
    Corners corners;
};

/// A line in its colour round the element, with the corners of the element's image: marks a field as wrong.
class Outline : public Graphic {
public:
    Outline() { takesTaps = false; }
    void Draw(Painter& painter, const Rectangle& at) const override;
    MORE_FIELDS(Graphic, thickness)

private:
    float thickness = 4;
};

}  // namespace engine
