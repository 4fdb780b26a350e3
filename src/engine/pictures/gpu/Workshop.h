#pragma once
#include "engine/pictures/RenderTexture.h"
#include "engine/pictures/gpu/ScreenPicture.h"

namespace engine {

class RoomLight;

/// The renderer's side of a render texture.
struct Surface {
    Target target;
    std::uint64_t version = 0;
    std::uint64_t print = 0;  ///< of the view and the state of the world that it shows
};

/// Where the world's cameras have their pictures made.
class Workshop {
public:
    Device device;
    TextureStore textures{device};
    StagePainter painter{device, textures};

    /// None while the display is not open.
    static Workshop* Get();
    explicit Workshop(void* nativeWindow) : device(nativeWindow) {}

    /// The drawings that stand in the world. They outlast any display.
    static std::vector<SceneDrawing*>& Drawings();

    const RenderTexture* Screen();
    std::optional<Area> ScreenChangeSince(std::uint64_t version) const;
    bool IsAtRest();
    void ComeToRest();
    /// One frame's work on the screen's picture while nothing shows it. True when it is fit to be seen.
    bool PrepareUnseen();
    void ClearStage();

    void DrawIntoTarget(const Camera& camera, Effort effort);
    void DrawIfChanged(const Camera& camera);
    /// Lets the camera draw that is on and aimed at it.
    void Refresh(const RenderTexture& texture);
    /// None where nothing was drawn.
    std::optional<Picture> Read(const RenderTexture& texture);
    /// Made, and black, where there was none of its size.
    Surface& SurfaceOf(const RenderTexture& texture);
    void Release(const std::shared_ptr<Surface>& surface);
    Picture Photograph(const Shot& shot, int width, int height, Effort effort);
    Picture Panorama(Shot shot, int width, Effort effort);

private:
    Stage::Cast WorldCast();
    Stage::Cast CastFor(std::span<const Shot> shots);
    std::shared_ptr<const StoredLight> LightInPlaceOfStored(const RoomLight& light);
    void Prepare(Effort effort, const Shot& shot = {});
    Surface& ScreenSurface();
    const RenderTexture* LastScreen();

    std::set<std::shared_ptr<Surface>> surfaces;
    std::uint64_t versions = 0;
    Stage stage{device, textures};
    std::shared_ptr<const StoredLight> madeLight;
    std::uint64_t madeLightPrint = 0;
    std::shared_ptr<Surface> draftSurface = std::make_shared<Surface>();
    ScreenPicture screenPicture{device, painter, draftSurface->target};
    RenderTexture screen, draftScreen;
    std::uint64_t draftBefore = 0;  ///< the version that the last draft was drawn over
};

}  // namespace engine
