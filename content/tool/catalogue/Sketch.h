#pragma once

#include "engine/pictures/Picture.h"

struct _cairo;

namespace content {

/// A flat picture put together from texts, icons and other pictures. Places are pixels from the top left.
/// Fonts are looked up on a thread of their own, so it belongs in makers.
class Sketch {
public:
    Sketch(int width, int height, const engine::Color& ground = {0, 0, 0, 0});

    struct Type {
        float size = 16;
        int weight = 400;
        engine::Color colour = {};
        bool isCentred = true;
        float spacing = 0;  ///< between letters
    };
    /// Breaks its lines to fit the width.
    void Write(const std::string& text, float left, float top, float width, const Type& type);
    /// One of the Material Design icons, by its name.
    void Icon(const std::string& name, float left, float top, float size, const engine::Color& colour);
    void Paste(const engine::Picture& picture, float left, float top, float cornerRadius = 0);
    /// Joins the points. The line is left open unless the last point is the first; a clear colour leaves its part out.
    void Draw(std::span<const engine::Vector2> points, const engine::Color& fill, const engine::Color& line,
              float lineWidth);

    engine::Picture Pixels() const;

private:
    void Show(const std::string& text, const char* family, float left, float top, float width, const Type& type);

    std::shared_ptr<_cairo> cairo;
};

}  // namespace content
