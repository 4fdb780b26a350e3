#pragma once
#include "engine/pictures/gpu/Stage.h"

namespace engine {

/// Draws the outlines and measuring lines of the world over the screen's picture.
class Marks {
public:
    explicit Marks(Device& device);

    /// Equal while the same marks are shown.
    static std::uint64_t Print();
    /// Whatever has an outline.
    static std::vector<const GameObject*> Outlined();
    /// Says where it has drawn.
    Area Draw(const Stage& stage, const Shot& shot, const Target& target);

private:
    struct Outline {
        const GameObject* object;
        Color color;
        float width, overlay;
    };
    static std::vector<Outline> Outlines();

    Area DrawOutline(const Outline& outline, const Stage& stage, const Shot& shot, const Target& target);
    Area DrawLine(glm::vec3 from, glm::vec3 to, float width, const Color& color, const Lens& lens,
                  const Target& target);

    Device& device;
    Target mask;
    Held<filament::MaterialInstance> white, edge, line;
};

}  // namespace engine
