#pragma once
#include "engine/ui/drawing/SceneCanvas.h"

#include <list>

namespace filament {
class Camera;
class Scene;
}  // namespace filament

namespace engine {

/// Makes the window's picture: the room, where no page hides it, and the canvases over it. It draws only what has
/// changed.
class Compositor {
public:
    explicit Compositor(Gpu& gpu);
    ~Compositor();
    Compositor(const Compositor&) = delete;

    void DrawFrame();
    Picture Read();  ///< with every picture in it, and the room at rest
    int FramesDrawn() const { return framesDrawn; }

private:
    void FollowSceneCanvases();
    void Repaint();
    void FollowRoom(const RenderTexture& room);
    void Outdate(const PixelBox& changed);
    std::vector<std::uint64_t> RefreshTextures(const RenderTexture* room);
    DrawList ListFor(const PixelBox& box, const RenderTexture* room);
    Color Ground() const;
    std::optional<Color> Clearing() const;

    Gpu& gpu;
    AtlasTexture atlas;
    QuadMesh mesh;
    std::list<SceneCanvas> sceneCanvases;
    filament::Scene* scene;
    filament::View* view;
    utils::Entity cameraEntity;
    filament::Camera* camera;

    DrawList list;
    std::tuple<uint32_t, int, int, int>
        paintedFor{};                     ///< looks of the elements, generation of the atlas, width, height
    std::vector<std::uint64_t> versions;  ///< of the window and the textures, when it was last drawn
    std::uint64_t roomVersion = 0;        ///< likewise
    PixelBox outdated;                    ///< what of the window is still to be drawn
    const bool keepsPicture = Gpu::KeepsPicture();
    bool isPartial = false;  ///< the view covers only a part of the window
    int framesDrawn = 0;
};

}  // namespace engine
