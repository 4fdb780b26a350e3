/*
 * Draws one line of text on a rounded ground with Cairo, then copies the pixels into a `Picture`.
 * The text is measured first, since its size with the padding decides both the picture's size and
 * the rounding of the ends.
 */
#include "engine/print/Label.h"

#include "engine/print/Press.h"

#include <cairo.h>

#include <numbers>

namespace engine::print {

/// Cairo keeps colours multiplied by their alpha.
static void CopyPixels(cairo_surface_t& surface, Picture& picture) {
    // Cairo may hold back drawing until the flush, so the pixels are read only after it.
    cairo_surface_flush(&surface);
    const unsigned char* row = cairo_image_surface_get_data(&surface);
    for (int y = 0; y < picture.Height(); ++y, row += cairo_image_surface_get_stride(&surface))
        for (int x = 0; x < picture.Width(); ++x) {
            // ARGB32 is one whole number in the machine's own byte order with alpha on top, so
            // shifts work where reading single bytes would not.
            const std::uint32_t pixel = reinterpret_cast<const std::uint32_t*>(row)[x];
            const auto part = [pixel](int shift) { return float(pixel >> shift & 0xff); };
            // Dividing undoes the multiplication: red 64 at alpha 128 gives 0.5. Pixels without
            // alpha are skipped, as they would divide by zero.
            if (const float alpha = part(24); alpha > 0)
                picture.Set(x, y, {part(16) / alpha, part(8) / alpha, part(0) / alpha, alpha / 255});
        }
}

Picture Label(Fonts fonts, const std::vector<Run>& line, const Color& ground, Vector2 padding) {
    const Press press(std::move(fonts));
    const Vector2 size = press.SizeOf(line) + padding * 2;
    Picture picture(int(std::ceil(size.x)), int(std::ceil(size.y)));
    const std::shared_ptr<cairo_surface_t> surface(
        cairo_image_surface_create(CAIRO_FORMAT_ARGB32, picture.Width(), picture.Height()), cairo_surface_destroy);
    const std::shared_ptr<cairo_t> cairo(cairo_create(surface.get()), cairo_destroy);

    constexpr double quarter = std::numbers::pi / 2;
    const double radius = size.y / 2;
    // The left half runs from bottom to top and the right one from top to bottom. Cairo joins them
    // with a straight line, and filling closes the outline.
    cairo_arc(cairo.get(), radius, radius, radius, quarter, 3 * quarter);
    cairo_arc(cairo.get(), size.x - radius, radius, radius, -quarter, quarter);
    cairo_set_source_rgba(cairo.get(), ground.r, ground.g, ground.b, ground.a);
    cairo_fill(cairo.get());
    press.Draw(cairo.get(), line, padding);
    // A Cairo context keeps its first error, so one check after all the drawing is enough.
    if (cairo_status(cairo.get()) != CAIRO_STATUS_SUCCESS) throw std::runtime_error("a label cannot be drawn");
    CopyPixels(*surface, picture);
    return picture;
}

}  // namespace engine::print
