#pragma once
#include "engine/pictures/gpu/Stage.h"

namespace engine {

/// Makes pictures of a stage. Smooth edges come from drawing larger and averaging, and that is done tile by tile: a
/// picture of any size needs little memory beside its own.
class StagePainter {
public:
    StagePainter(Device& device, TextureStore& textures);

    /// The shots are drawn one over the other; glow and dark corners are as the last one says.
    void Paint(Stage& stage, std::span<const Shot> shots, Effort effort, const Target& target);
    /// Only these rows of it.
    void PaintRows(Stage& stage, std::span<const Shot> shots, Effort effort, const Target& target, int bottom,
                   int height);
    /// Straight into a target that has depths, with no finish: the quickest way.
    static void Sketch(Stage& stage, std::span<const Shot> shots, const Target& target);
    Picture Photograph(Stage& stage, std::span<const Shot> shots, Effort effort, int width, int height);

private:
    void PaintTraced(Stage& stage, const Shot& shot, const Target& target);
    void SetUpFinish(const Shot& shot);
    void MakeGlow(Stage& stage, std::span<const Shot> shots, float aspect);

    Device& device;
    TextureStore& textures;
    Target tile;
    Uploaded glow;
    Held<filament::MaterialInstance> finish;
};

}  // namespace engine
