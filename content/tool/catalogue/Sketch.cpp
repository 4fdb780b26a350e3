#include "content/tool/catalogue/Sketch.h"

#include "engine/device/Device.h"

#include <fontconfig/fontconfig.h>
#include <pango/pangocairo.h>

#include <mutex>
#include <numbers>

namespace content {

using engine::Picture;

namespace {

template <class T> using Owned = std::unique_ptr<T, void (*)(T*)>;

cairo_t* NewCairo(int width, int height) {
    const Owned<cairo_surface_t> surface(cairo_image_surface_create(CAIRO_FORMAT_ARGB32, width, height),
                                         cairo_surface_destroy);
    return cairo_create(surface.get());
}

/// Alpha, red, green and blue in one number each, the colours multiplied by alpha.
std::span<std::uint32_t> PixelsOf(cairo_surface_t* surface) {
    cairo_surface_flush(surface);
    return {reinterpret_cast<std::uint32_t*>(cairo_image_surface_get_data(surface)),
            std::size_t(cairo_image_surface_get_width(surface)) * cairo_image_surface_get_height(surface)};
}

void AddOwnFonts() {
    const std::string folder = engine::device::ShareFolder() / "fonts";
    FcConfigAppFontAddDir(nullptr, reinterpret_cast<const FcChar8*>(folder.c_str()));
}

}  // namespace

Sketch::Sketch(int width, int height, const engine::Color& ground) : cairo(NewCairo(width, height), cairo_destroy) {
    static std::once_flag fonts;
    std::call_once(fonts, AddOwnFonts);
    const Owned<cairo_font_options_t> options(cairo_font_options_create(), cairo_font_options_destroy);
    cairo_font_options_set_antialias(options.get(), CAIRO_ANTIALIAS_GRAY);  // whatever this machine's screen likes
    cairo_font_options_set_hint_style(options.get(), CAIRO_HINT_STYLE_NONE);
    cairo_set_font_options(cairo.get(), options.get());
    cairo_set_source_rgba(cairo.get(), ground.r, ground.g, ground.b, ground.a);
    cairo_paint(cairo.get());
}

void Sketch::Show(const std::string& text, const char* family, float left, float top, float width, const Type& type) {
    const Owned<PangoFontDescription> font(pango_font_description_new(), pango_font_description_free);
    pango_font_description_set_family(font.get(), family);
    pango_font_description_set_absolute_size(font.get(), type.size * PANGO_SCALE);
    pango_font_description_set_weight(font.get(), PangoWeight(type.weight));
    const Owned<PangoAttrList> spacing(pango_attr_list_new(), pango_attr_list_unref);
    if (type.spacing != 0)
        pango_attr_list_insert(spacing.get(), pango_attr_letter_spacing_new(int(type.spacing * PANGO_SCALE)));

    const Owned<PangoLayout> layout(pango_cairo_create_layout(cairo.get()),
                                    [](PangoLayout* it) { g_object_unref(it); });
    pango_layout_set_font_description(layout.get(), font.get());
    pango_layout_set_attributes(layout.get(), spacing.get());
    pango_layout_set_width(layout.get(), int(width * PANGO_SCALE));
    pango_layout_set_alignment(layout.get(), type.isCentred ? PANGO_ALIGN_CENTER : PANGO_ALIGN_LEFT);
    pango_layout_set_text(layout.get(), text.c_str(), -1);
    cairo_set_source_rgba(cairo.get(), type.colour.r, type.colour.g, type.colour.b, type.colour.a);
    cairo_move_to(cairo.get(), left, top);
    pango_cairo_show_layout(cairo.get(), layout.get());
}

void Sketch::Write(const std::string& text, float left, float top, float width, const Type& type) {
    Show(text, "Noto Sans,Noto Sans Thai", left, top, width, type);
}

void Sketch::Icon(const std::string& name, float left, float top, float size, const engine::Color& colour) {
    Show(name, "Material Icons", left, top, -1, {.size = size, .colour = colour, .isCentred = false});
}

void Sketch::Paste(const Picture& picture, float left, float top, float cornerRadius) {
    const Owned<cairo_t> other(NewCairo(picture.Width(), picture.Height()), cairo_destroy);
    cairo_surface_t* source = cairo_get_target(other.get());
    const std::uint8_t* rgba = picture.Rgba().data();
    for (std::uint32_t& pixel : PixelsOf(source)) {
        const std::uint32_t alpha = rgba[3];
        pixel = alpha << 24 | rgba[0] * alpha / 255 << 16 | rgba[1] * alpha / 255 << 8 | rgba[2] * alpha / 255;
        rgba += 4;
    }
    cairo_surface_mark_dirty(source);

    constexpr double quarter = std::numbers::pi / 2;
    const double right = left + float(picture.Width()), bottom = top + float(picture.Height()), r = cornerRadius;
    cairo_new_path(cairo.get());
    cairo_arc(cairo.get(), right - r, bottom - r, r, 0, quarter);
    cairo_arc(cairo.get(), left + r, bottom - r, r, quarter, 2 * quarter);
    cairo_arc(cairo.get(), left + r, top + r, r, 2 * quarter, 3 * quarter);
    cairo_arc(cairo.get(), right - r, top + r, r, 3 * quarter, 4 * quarter);
    cairo_set_source_surface(cairo.get(), source, left, top);
    cairo_fill(cairo.get());
}

void Sketch::Draw(std::span<const engine::Vector2> points, const engine::Color& fill, const engine::Color& line,
                  float lineWidth) {
    cairo_new_path(cairo.get());
    for (const engine::Vector2& point : points) cairo_line_to(cairo.get(), point.x, point.y);
    if (points.front() == points.back()) cairo_close_path(cairo.get());
    cairo_set_source_rgba(cairo.get(), fill.r, fill.g, fill.b, fill.a);
    cairo_fill_preserve(cairo.get());
    cairo_set_source_rgba(cairo.get(), line.r, line.g, line.b, line.a);
    cairo_set_line_width(cairo.get(), lineWidth);
    cairo_stroke(cairo.get());
}

Picture Sketch::Pixels() const {
    cairo_surface_t* surface = cairo_get_target(cairo.get());
    Picture picture(cairo_image_surface_get_width(surface), cairo_image_surface_get_height(surface));
    auto byte = picture.Rgba().begin();
    for (const std::uint32_t pixel : PixelsOf(surface)) {
        const std::uint32_t alpha = pixel >> 24;
        // What is clear is white, so that a white icon gets no dark rim when it is made smaller.
        for (const int shift : {16, 8, 0}) *byte++ = alpha == 0 ? 255 : (pixel >> shift & 255) * 255 / alpha;
        *byte++ = alpha;
    }
    return picture;
}

}  // namespace content
