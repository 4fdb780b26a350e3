#pragma once
#include "engine/pictures/Texture.h"

namespace engine {

/// A texture that a camera draws into. It takes no memory until something is drawn.
///
///     camera->targetTexture = thumbnail;
///     files::Write(path, thumbnail->Pixels().ToJpeg());
class RenderTexture : public Texture {
public:
    static constexpr bool isImmutable = false;
    static constexpr int longestSide = 8192;

    int width = 256, height = 256;

    RenderTexture() = default;
    RenderTexture(int width, int height) : width(width), height(height) {}
    RenderTexture(const RenderTexture& other) : Texture(other), width(other.width), height(other.height) {}
    RenderTexture& operator=(const RenderTexture&) = delete;
    ~RenderTexture() override;

    int Width() const override { return width; }
    int Height() const override { return height; }
    /// What was drawn last; a camera that is on and aimed at it draws first, if its view has changed.
    /// Where nothing was ever drawn, as without a display, the picture is black.
    Picture Pixels(int longest = Picture::longestSide) const override;
    std::uint64_t Version() const override;  ///< another number after each drawing
    /// Gives its memory back, and with it the picture.
    void Release();

    Bytes SavePayload() const override { return {}; }
    void LoadPayload(ByteView) override {}

    MORE_FIELDS(Texture, width, height)

private:
    friend class Workshop;
    mutable std::weak_ptr<struct Surface> surface;  ///< the renderer's side of it
};

}  // namespace engine
