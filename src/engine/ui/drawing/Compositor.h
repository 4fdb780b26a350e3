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
    bool Update();  ///< false where the window shows it already
    void FollowSceneCanvases();
    void Repaint();
    std::vector<std::uint64_t> RefreshTextures(const RenderTexture* room);
    DrawList Over(const RenderTexture* room);
    Color Ground() const;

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
    bool isUploaded = false;
    int framesDrawn = 0;
};

}  // namespace engine
