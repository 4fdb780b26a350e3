#pragma once
#include "engine/pictures/gpu/Gpu.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/drawing/QuadMesh.h"

namespace engine {

/// Draws a canvas that stands in the world, for the cameras that see its layer.
class SceneCanvas final : public SceneDrawing {
public:
    SceneCanvas(Gpu& gpu, AtlasTexture& atlas, Canvas& canvas);
    ~SceneCanvas() override;

    const Ref<Canvas> canvas;

    int Layer() const override { return canvas ? canvas->Owner().layer : 0; }
    std::uint64_t Version() override;
    utils::Entity Prepare() override;

private:
    bool IsShown() const { return canvas && canvas->IsActive(); }
    float WantedScale() const;
    void Repaint();

    Gpu& gpu;
    AtlasTexture& atlas;
    QuadMesh mesh;
    DrawList list;
    float scale = 1;                                ///< pixels a unit that it is painted with
    std::tuple<uint32_t, int, float> paintedFor{};  ///< looks of the elements, generation of the atlas, scale
    std::uint64_t lastMove = 0, version = 1;
    bool isUploaded = false;
};

}  // namespace engine
