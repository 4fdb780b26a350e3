#pragma once
#include "engine/pictures/Picture.h"

namespace engine {

/// A picture as an asset: for materials and for the user interface.
///
/// It is held as its file and decoded when it is needed, so a pack of pictures opens quickly and costs little memory.
/// Textures with the same file share one picture in the renderer, whichever packs they came from.
class Texture : public Asset {
public:
    static constexpr bool isImmutable = true;  ///< only its maker sets it

    /// Takes a picture file (PNG, JPEG), which a pack then stores as it is. False, and no change, where it is no
    /// picture.
    bool SetFile(Bytes bytes);
    /// Takes pixels, which a pack then stores as PNG.
    void SetPixels(Picture picture);

    virtual int Width() const { return size.width; }
    virtual int Height() const { return size.height; }
    float Aspect() const { return Height() > 0 ? float(Width()) / float(Height()) : 1; }  ///< width to height
    /// A file that turns out to be damaged is logged and reads as plain grey. One with a side longer than `longest`
    /// comes smaller.
    virtual Picture Pixels(int longest = Picture::longestSide) const;
    /// Equal for textures that show the same; another number after each change.
    virtual std::uint64_t Version() const { return version; }

    Bytes SavePayload() const override;
    void LoadPayload(ByteView payload) override;

private:
    struct {
        int width = 0, height = 0;
    } size;
    Bytes file;
    Picture pixels;  ///< only where there is no file
    std::uint64_t version = 0;
};

/// A picture for an image of the user interface.
class Sprite : public Texture {
public:
    static Shared<Sprite> FromFile(Bytes bytes);  ///< none where it is no picture
    static Shared<Sprite> FromPixels(Picture picture);
};

}  // namespace engine
