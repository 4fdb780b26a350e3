/*
 * Keeps pictures as rows of RGBA bytes and turns them from and into files, with gdk-pixbuf for
 * reading, PNG and scaling, and libjpeg for writing JPEG. Decode tells the form by the first
 * bytes, turns away files that are cut short, lets ChooseSize settle the size while the loader
 * runs, and copies the upright result into a Picture. The way back lends the bytes to the library
 * through Lend. Access to single pixels goes through Offset, which checks the bounds.
 */
#include "engine/pictures/Picture.h"

#include <gdk-pixbuf/gdk-pixbuf.h>
#include <jpeglib.h>

namespace engine {
namespace {

// The limit on the sides alone would let 16384 * 16384, about 268 million pixels, through.
constexpr std::int64_t mostDecodedPixels = 150'000'000;
constexpr std::size_t sizeOfWebpStart = 30;  ///< bytes, which tell width and height

// Takes any GObject, so it serves the loader in Decode as well as pixbufs.
struct Unref {
    void operator()(void* object) const { g_object_unref(object); }
};
using Pixbuf = std::unique_ptr<GdkPixbuf, Unref>;

/// Lends the picture's pixels; nothing is copied.
Pixbuf Lend(const Picture& picture) {
    if (picture.IsEmpty()) throw std::invalid_argument("the picture is empty");
    // No function to free the pixels is given, so the picture must outlive the pixbuf and keep its
    // buffer. Scaled also draws into its result this way.
    return Pixbuf(gdk_pixbuf_new_from_data(picture.Rgba().data(), GDK_COLORSPACE_RGB, true, 8, picture.Width(),
                                           picture.Height(), picture.Width() * 4, nullptr, nullptr));
}

Picture PictureOf(GdkPixbuf& pixbuf) {
    Picture picture(gdk_pixbuf_get_width(&pixbuf), gdk_pixbuf_get_height(&pixbuf));
    const int channels = gdk_pixbuf_get_n_channels(&pixbuf);
    std::uint8_t* to = picture.Rgba().data();
    for (int y = 0; y < picture.Height(); ++y) {
        // Rows may be padded at their end, so each start is reckoned from the stride and not from
        // the width.
        const std::uint8_t* from =
            gdk_pixbuf_read_pixels(&pixbuf) + std::ptrdiff_t(y) * gdk_pixbuf_get_rowstride(&pixbuf);
        for (int x = 0; x < picture.Width(); ++x, from += channels, to += 4) {
            std::copy_n(from, 3, to);
            to[3] = channels == 4 ? from[3] : 255;
        }
    }
    return picture;
}

/// The name of its form; none of one that is not read. The system has more decoders, but some never end.
const char* FormOf(std::string_view file) {
    if (file.starts_with("\xff\xd8\xff")) return "image/jpeg";
    if (file.starts_with("\x89PNG")) return "image/png";
    // Looks at bytes 8 to 11, after the four that hold the length.
    if (file.starts_with("RIFF") && file.substr(0, 12).ends_with("WEBP")) return "image/webp";
    if (file.substr(0, 8).ends_with("ftyp")) return "image/heif";
    return nullptr;
}

/// The decoder hands out what it has of a file that was cut short, and says nothing.
bool IsCutShort(ByteView file) {
    const std::string_view bytes = AsText(file);
    if (bytes.starts_with("\x89PNG")) return bytes.rfind("IEND") == bytes.npos;
    // The length is stored lowest byte first: 0x24, 0x01, 0, 0 is 292, so the file needs 300
    // bytes. FormOf must have accepted the file before, which makes sure that the first eight
    // bytes are there.
    if (bytes.starts_with("RIFF"))  // it says how much follows the first eight
        return file.size() - 8 < (file[4] | file[5] << 8 | file[6] << 16 | std::size_t(file[7]) << 24);
    if (!bytes.starts_with("\xff\xd8")) return false;
    // The first scan that the file's own segments lead to; a preview inside a segment has marks of its own.
    std::size_t at = 2;
    // A segment's length includes its own two bytes but not the marker: one of 16 moves on by 18.
    // A repeated 0xff is filler and is stepped over singly. A length that points past the end
    // makes the search below fail, so the file counts as cut short.
    while (at + 4 <= file.size() && file[at] == 0xff && file[at + 1] != 0xda)
        at += file[at + 1] == 0xff ? 1 : 2 + (file[at + 2] << 8 | file[at + 3]);
    return bytes.find("\xff\xd9", at) == bytes.npos;
}

// The loader calls this once it knows the size. `longest` points at Decode's parameter, and
// setting it to 0 makes the next read there fail.
void ChooseSize(GdkPixbufLoader* loader, int width, int height, int* longest) {
    if (std::max(width, height) > Picture::longestSide || std::int64_t(width) * height > mostDecodedPixels) {
        *longest = 0;
        return gdk_pixbuf_loader_set_size(loader, 0, 0);  // refuses it; a WebP is only not read on
    }
    // For 5000 by 3000 and a longest of 1200, `parts` goes 1, 2, 4, 8, as 5000 / 4 = 1250 is still
    // too long; the result is 625 by 375. The lower bound of 1 keeps a very narrow side from
    // vanishing.
    int parts = 1;
    while (std::max(width, height) / parts > *longest) parts *= 2;
    if (parts > 1) gdk_pixbuf_loader_set_size(loader, std::max(width / parts, 1), std::max(height / parts, 1));
}

// The comparison also sends NaN to 0. A part of 0.5 gives 127.5, which rounds to 128.
std::uint8_t ToByte(float part) { return std::uint8_t(std::lround(part > 0 ? std::min(part, 1.0f) * 255 : 0)); }

}  // namespace

Picture::Picture(int width, int height, const Color& fill) : width(width), height(height) {
    if (std::min(width, height) < 0 || std::max(width, height) > longestSide)
        throw std::invalid_argument(fmt::format("a picture cannot be {} by {} pixels", width, height));
    rgba.resize(std::size_t(width) * std::size_t(height) * 4);
    const std::array pixel{ToByte(fill.r), ToByte(fill.g), ToByte(fill.b), ToByte(fill.a)};
    // The resize has already filled the buffer with zeros, which is this very pixel.
    if (pixel == decltype(pixel){}) return;
    for (std::size_t i = 0; i < rgba.size(); i += 4) std::ranges::copy(pixel, &rgba[i]);
}

std::optional<Picture> Picture::Decode(ByteView file, int longest) {
    const char* form = FormOf(AsText(file));
    if (!form || IsCutShort(file)) return {};
    const std::unique_ptr<GdkPixbufLoader, Unref> loader(gdk_pixbuf_loader_new_with_mime_type(form, nullptr));
    if (!loader) return {};  // it is not installed
    g_signal_connect(loader.get(), "size-prepared", G_CALLBACK(ChooseSize), &longest);
    // Checks `longest` before each write: it stops a file that ChooseSize refused, and a caller's
    // longest of 0 or less reads nothing.
    const auto read = [&](ByteView part) {
        return longest > 0 && gdk_pixbuf_loader_write(loader.get(), part.data(), part.size(), nullptr);
    };
    // The start goes in by itself, so that a WebP's size can be refused before the rest is handed
    // over.
    const std::size_t start = std::min(file.size(), sizeOfWebpStart);
    const bool isRead = read(file.first(start)) && read(file.subspan(start));
    // Closing comes first in the condition because a loader must be closed before it is let go,
    // even when reading failed.
    if (!gdk_pixbuf_loader_close(loader.get(), nullptr) || !isRead) return {};
    // This one belongs to the loader. Applying the orientation returns a reference of our own,
    // which `upright` releases.
    GdkPixbuf* decoded = gdk_pixbuf_loader_get_pixbuf(loader.get());
    const Pixbuf upright(decoded ? gdk_pixbuf_apply_embedded_orientation(decoded) : nullptr);
    if (!upright) return {};
    return PictureOf(*upright);
}

Bytes Picture::ToPng() const {
    Bytes file;
    // Called once for each piece of the file, in order.
    const auto append = [](const char* part, gsize size, GError**, void* to) -> gboolean {
        Bytes& bytes = *static_cast<Bytes*>(to);
        bytes.insert(bytes.end(), part, part + size);
        return true;
    };
    if (!gdk_pixbuf_save_to_callback(Lend(*this).get(), append, &file, "png", nullptr, "compression", "4", nullptr))
        throw std::runtime_error("the picture could not be made a PNG");
    return file;
}

Bytes Picture::ToJpeg(int quality) const {
    if (IsEmpty()) throw std::invalid_argument("the picture is empty");
    jpeg_compress_struct jpeg{};
    jpeg_error_mgr errors{};
    jpeg.err = jpeg_std_error(&errors);
    // libjpeg's standard handler ends the process, and a handler must not return. Throwing leaves
    // through `end`, which frees the compressor and the buffer.
    errors.error_exit = [](j_common_ptr) { throw std::runtime_error("the picture could not be made a JPEG"); };
    jpeg_create_compress(&jpeg);
    unsigned char* file = nullptr;
    unsigned long size = 0;
    // Captures by reference, since libjpeg allocates the buffer later and may replace it as the
    // file grows.
    const Finally end{[&] {
        jpeg_destroy_compress(&jpeg);
        std::free(file);
    }};
    jpeg_mem_dest(&jpeg, &file, &size);
    jpeg.image_width = JDIMENSION(width);
    jpeg.image_height = JDIMENSION(height);
    jpeg.input_components = 3;
    jpeg.in_color_space = JCS_RGB;
    // The defaults depend on the colour space set above and overwrite other settings, so quality
    // and sampling must follow.
    jpeg_set_defaults(&jpeg);
    jpeg_set_quality(&jpeg, quality, true);
    if (quality >= 90)
        jpeg.comp_info[0].h_samp_factor = jpeg.comp_info[0].v_samp_factor = 1;  // colour as fine as brightness
    jpeg_start_compress(&jpeg, true);

    std::vector<std::uint8_t> row(std::size_t(width) * 3);
    for (int y = 0; y < height; ++y) {
        const std::uint8_t* from = &rgba[Offset(0, y)];
        // Lays the pixel on white, with 127 added to round. Black at alpha 128 gives (255 * 128 +
        // 127) / 255 = 128, so 127 is written; alpha 255 keeps the colour exactly and alpha 0
        // gives 255.
        for (std::size_t i = 0; i < row.size(); i += 3, from += 4)
            for (std::size_t channel = 0; channel < 3; ++channel)
                row[i + channel] = std::uint8_t(255 - ((255 - from[channel]) * from[3] + 127) / 255);
        JSAMPROW rows[] = {row.data()};
        jpeg_write_scanlines(&jpeg, rows, 1);
    }
    // Writes out what is left and sets `file` and `size` to their final values, so the bytes can
    // be copied only after it.
    jpeg_finish_compress(&jpeg);
    return Bytes(file, file + size);
}

// In a picture 10 wide, pixel 3, 2 starts at byte (2 * 10 + 3) * 4 = 92.
std::size_t Picture::Offset(int x, int y) const {
    if (x < 0 || y < 0 || x >= width || y >= height)
        throw std::out_of_range(fmt::format("a picture of {} by {} has no pixel {}, {}", width, height, x, y));
    return (std::size_t(y) * std::size_t(width) + std::size_t(x)) * 4;
}

Color Picture::At(int x, int y) const {
    const std::uint8_t* pixel = &rgba[Offset(x, y)];
    return {float(pixel[0]) / 255, float(pixel[1]) / 255, float(pixel[2]) / 255, float(pixel[3]) / 255};
}

void Picture::Set(int x, int y, const Color& to) {
    std::ranges::copy(std::array{ToByte(to.r), ToByte(to.g), ToByte(to.b), ToByte(to.a)}, &rgba[Offset(x, y)]);
}

Picture Picture::Scaled(int toWidth, int toHeight) const {
    Picture scaled(toWidth, toHeight);
    // Scaling an empty picture gives a transparent one of the wanted size.
    if (scaled.IsEmpty() || IsEmpty()) return scaled;
    // The library's filter grows with the square of the ratio.
    constexpr int steepest = 16;
    // From 8000 wide to 100, the first step goes to 8000 / 16 = 500 and the second to 100. The
    // inner call asks for no less than a sixteenth, so it does not split again.
    if (width / steepest > toWidth || height / steepest > toHeight)
        return Scaled(std::max(toWidth, width / steepest), std::max(toHeight, height / steepest))
            .Scaled(toWidth, toHeight);
    gdk_pixbuf_scale(Lend(*this).get(), Lend(scaled).get(), 0, 0, toWidth, toHeight, 0, 0, double(toWidth) / width,
                     double(toHeight) / height, GDK_INTERP_BILINEAR);
    return scaled;
}

Picture Picture::Fitted(int longest) const {
    // The 1 keeps an empty picture from dividing by zero.
    const double share = double(longest) / std::max({width, height, 1});
    if (share >= 1) return *this;
    // At a longest of 100, a picture of 3000 by 10 becomes 100 by 1, as 0.33 would round to
    // nothing.
    return Scaled(std::max(1, RoundToInt(width * share)), std::max(1, RoundToInt(height * share)));
}

Picture Picture::Cut(int left, int top, int wide, int high) const {
    Picture part(wide, high);
    if (part.IsEmpty()) return part;
    // Called only for their exceptions: if two opposite corners are inside, so is all between
    // them. An empty part has returned before, wherever it was placed.
    Offset(left, top);
    Offset(left + wide - 1, top + high - 1);
    for (int y = 0; y < high; ++y) std::copy_n(&rgba[Offset(left, top + y)], wide * 4, &part.rgba[part.Offset(0, y)]);
    return part;
}

void Picture::Paste(const Picture& other, int left, int top) {
    // The loops cover only the overlap: with `left` at -10, x starts at 0 and reads the other
    // picture from its column 10.
    for (int y = std::max(top, 0); y < std::min(top + other.height, height); ++y)
        for (int x = std::max(left, 0); x < std::min(left + other.width, width); ++x) {
            const Color above = other.At(x - left, y - top), below = At(x, y);
            const float alpha = above.a + below.a * (1 - above.a);
            // Colours are not multiplied by alpha, so the upper one weighs by its share of the
            // result: 0.5 over 0.5 gives alpha 0.75 and a weight of 0.67. Where both are fully
            // transparent, the test avoids dividing by zero.
            if (alpha > 0) Set(x, y, Lerp(below, above, above.a / alpha).WithAlpha(alpha));
        }
}

}  // namespace engine
