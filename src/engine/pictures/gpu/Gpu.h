/// The renderer as the rest of the engine sees it. Product code has no need of this header.
///
/// The canvas makes each frame, in the loop's drawing step:
///
///     Gpu* gpu = Gpu::Get();                           // none without a display
///     const RenderTexture* room = gpu->Screen();       // first in its list, where there is one
///     for (each render texture that is shown) gpu->Refresh(texture);
///     if (its elements, a texture's Version() or display.Exposures() changed) gpu->Present(view);
#pragma once
#include "engine/pictures/RenderTexture.h"
#include "engine/pictures/gpu/Shot.h"

namespace filament {
class Engine;
class Material;
class Texture;
class View;
}  // namespace filament
namespace utils {
class Entity;
}

namespace engine {

/// Something flat that stands in the scene and draws itself: a canvas. Its entity is placed in the engine's own world
/// coordinates and needs `culling : none`. It is drawn after the meshes, with their depths, and its colours stay as
/// they are.
class SceneDrawing {
public:
    virtual ~SceneDrawing() = default;
    virtual int Layer() const = 0;
    virtual std::uint64_t Version() = 0;  ///< another number whenever it looks different or has moved
    virtual utils::Entity Prepare() = 0;  ///< its renderable, up to date; a null entity draws nothing
};

/// There from the opening of the display to its closing.
class Gpu {
public:
    static Gpu* Get();
    /// Destroy here what you made with Engine().
    Event<> closing;

    filament::Engine& Engine();
    /// A compiled .mat file by its name without folder and ending. It is made once, and destroyed after `closing`.
    filament::Material& MaterialNamed(std::string_view name);

    /// The picture of the screen cameras, brought up to date; none while no such camera is on. It fills the window, in
    /// a size of its own. Ask once a frame: nothing is drawn while nothing changes.
    const RenderTexture* Screen();
    /// The pixels of the window in which that picture differs from an earlier version of it; none where it may be all.
    std::optional<Area> ScreenChangeSince(std::uint64_t version) const;
    /// Lets the camera that is aimed at a shown texture draw, if its view has changed. Does nothing for a plain
    /// texture.
    void Refresh(const Texture& texture);
    /// For a canvas: RGBA8 with alpha multiplied in and the sRGB numbers as they are. Sample it with
    /// LINEAR_MIPMAP_LINEAR or LINEAR. A plain texture has its top row at v = 0, a RenderTexture at v = 1. It lasts
    /// while the texture does and keeps its Version(), and one more Present.
    filament::Texture& TextureOf(const Shared<Texture>& texture);
    filament::Texture& TextureOf(const RenderTexture& texture);
    /// False while TextureOf would have to decode and upload first: a canvas takes on only a few of those a frame.
    bool IsUploaded(const Texture& texture) const;

    /// Whether the screen's picture is the good one, in light that has settled.
    bool IsAtRest();
    /// Waits for that, however long it takes: for whoever wants to keep the next frame.
    void ComeToRest();

    /// Clears the window to `ground`, draws the view on it and shows it. All is done when it returns.
    /// Without a ground it draws over the last picture, which only works where KeepsPicture.
    void Present(filament::View& view, const std::optional<Color>& ground);
    /// Presents, and hands back what the window then shows.
    Picture PresentAndRead(filament::View& view, const std::optional<Color>& ground);
    /// The software driver draws into one buffer; a graphics card takes turns among several.
    static bool KeepsPicture();

    /// Drawings are known here while they are shown. Also without a display.
    static void Add(SceneDrawing& drawing);
    static void Remove(SceneDrawing& drawing);

    class Workshop& Inside() { return *workshop; }  ///< for the classes of this folder

private:
    friend class Display;
    static void Open(void* nativeWindow);
    static void Close();

    std::shared_ptr<Workshop> workshop;
};

}  // namespace engine
