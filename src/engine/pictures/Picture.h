#pragma once
#include "engine/Engine.h"

#include <optional>
#include <span>

namespace engine {

/// Pixels in memory, and their way from and to picture files. A plain value: any thread may work on its own.
class Picture {
public:
    static constexpr int longestSide = 16384;  ///< larger ones are refused
    static constexpr int printQuality = 92;    ///< of a JPEG that somebody may have printed

    Picture() = default;
    /// Throws for a size below 0 or above the longest.
    Picture(int width, int height, const Color& fill = {0, 0, 0, 0});

    /// A PNG, JPEG, WebP or HEIC file, told by its first bytes and turned upright as a camera noted it.
    /// None where the bytes are no whole picture.
    /// One with a side longer than `longest` is halved until it fits, which costs a JPEG nothing.
    static std::optional<Picture> Decode(ByteView file, int longest = longestSide);
    Bytes ToPng() const;
    Bytes ToJpeg(int quality = 75) const;  ///< what is see-through is laid on white

    int Width() const { return width; }
    int Height() const { return height; }
    bool IsEmpty() const { return rgba.empty(); }
    /// Counted from the top left. Throws outside the picture.
    Color At(int x, int y) const;
    void Set(int x, int y, const Color& to);
    /// Four bytes a pixel: red, green, blue (sRGB, not multiplied by alpha) and alpha. The top row comes first.
    std::span<std::uint8_t> Rgba() { return rgba; }
    std::span<const std::uint8_t> Rgba() const { return rgba; }

    Picture Scaled(int toWidth, int toHeight) const;
    Picture Fitted(int longest) const;                         ///< made smaller where a side is longer than this
    Picture Cut(int left, int top, int wide, int high) const;  ///< throws where that reaches outside
    void Paste(const Picture& other, int left, int top);  ///< lays it over this one; what reaches outside is left out

private:
    std::size_t Offset(int x, int y) const;

    int width = 0, height = 0;
    std::vector<std::uint8_t> rgba;
};

}  // namespace engine
