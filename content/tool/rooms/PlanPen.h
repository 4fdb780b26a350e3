#pragma once
#include "engine/Engine.h"

#include <glm/glm.hpp>

namespace content {

struct Article;
class Sketch;

/// Draws on a house's plan, in metres of its own: x to the right, y down the sheet.
struct PlanPen {
    static constexpr float pixelsAMetre = 100;

    Sketch* sketch = nullptr;
    glm::mat3 toPixels{1};
    engine::Color fill = {0, 0, 0, 0}, line = {0, 0, 0, 0};
    float width = 0.02f;  ///< of its lines

    /// One whose origin lies there, turned clockwise.
    PlanPen At(glm::vec2 origin, float degrees = 0) const;
    PlanPen With(const engine::Color& toFill, const engine::Color& toLine = {0, 0, 0, 0}) const;
    glm::vec2 PixelOf(glm::vec2 point) const { return toPixels * glm::vec3(point, 1); }

    void Line(const std::vector<glm::vec2>& points) const;
    /// Between two opposite corners.
    void Box(glm::vec2 one, glm::vec2 other, float rounding = 0) const;
    /// From the x axis clockwise.
    void Arc(glm::vec2 middle, float radius, float degrees = 360) const;

    /// The usual signs, round the origin, with their front up the sheet.
    void Product(const Article& product) const;
    void Car() const;
    /// Steps that rise up the sheet.
    void Stairs(glm::vec2 low, glm::vec2 high) const;
};

inline constexpr glm::vec2 carSize{1.8f, 4.5f};

}  // namespace content
