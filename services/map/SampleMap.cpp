#include "services/map/SampleMap.h"

#include "engine/device/Device.h"
#include "engine/ui/drawing/Fonts.h"

#include <pango/pangocairo.h>
#include <complex>
#include <fstream>
#include <mutex>
#include <numbers>

namespace services {

namespace {

using std::numbers::pi;
using Place = std::complex<double>;  ///< longitude and latitude; also a pixel
using Line = std::vector<Place>;

constexpr int tileSide = 256;  ///< pixels

struct Palette {
    int water, land, border, town, park, house, street, streetRim, highway, highwayRim, name;
};
constexpr Palette usual{0xAAD3E8, 0xEEF0E4, 0xCFCBC2, 0xF1EFE8, 0xCBE5C0, 0xE3DFD6,
                        0xFFFFFF, 0xDAD5CB, 0xFBDD94, 0xE6BF66, 0x4A5561};
constexpr Palette terrain{0x9CC7E0, 0xD9E6C8, 0xB3BFA3, 0xE9E8DA, 0xB9D9A9, 0xD9D6C5,
                          0xFAFAF5, 0xCFCDBD, 0xF3E2B3, 0xD2BC7E, 0x44503F};
constexpr Palette quiet{0xBFD3EA, 0xE9EEF0, 0xC5CCDA, 0xEEF1F7, 0xD5E8D8, 0xE0E5EE,
                        0xFFFFFF, 0xD9DFEA, 0xFFFFFF, 0xAAB3CC, 0x4A5878};

// ---- What there is ----

const Place centre{100.54, 13.74};
constexpr double townRadius = .3;  ///< degrees
const Line river{{100.14, 15.7},  {100.25, 15.1},  {100.45, 14.7},  {100.58, 14.35}, {100.52, 14.1},  {100.54, 13.98},
                 {100.47, 13.9},  {100.52, 13.81}, {100.48, 13.75}, {100.52, 13.72}, {100.48, 13.69}, {100.55, 13.67},
                 {100.59, 13.71}, {100.59, 13.65}, {100.53, 13.64}, {100.60, 13.59}, {100.58, 13.5},  {100.58, 13.4}};
/// The head of the gulf from east to west, where the world's outlines have only four corners.
const Line coast{{100.96, 12.59}, {100.85, 12.68}, {100.91, 12.80}, {100.86, 12.92}, {100.93, 13.00},
                 {100.87, 13.08}, {100.94, 13.20}, {100.90, 13.31}, {100.99, 13.37}, {100.98, 13.46},
                 {100.85, 13.48}, {100.70, 13.50}, {100.61, 13.54}, {100.55, 13.50}, {100.42, 13.48},
                 {100.27, 13.50}, {100.12, 13.42}, {100.02, 13.36}, {99.95, 13.27},  {100.06, 13.17},
                 {100.11, 13.04}, {100.03, 12.88}, {99.96, 12.70},  {99.96, 12.55},  {100.02, 12.31}};

struct Label {
    const char* text;  ///< in Thai, and below that in English
    Place at;
    int fromLevel;
};
const Label labels[]{{"กรุงเทพฯ\nBangkok", centre, 4},
                     {"เชียงใหม่\nChiang Mai", {98.98, 18.79}, 5},
                     {"ภูเก็ต\nPhuket", {98.39, 7.88}, 5},
                     {"ขอนแก่น\nKhon Kaen", {102.83, 16.43}, 6},
                     {"อยุธยา\nAyutthaya", {100.57, 14.35}, 8},
                     {"ชลบุรี\nChon Buri", {101.08, 13.36}, 8},
                     {"นครปฐม\nNakhon Pathom", {100.06, 13.82}, 9},
                     {"สมุทรสาคร\nSamut Sakhon", {100.27, 13.56}, 9},
                     {"นนทบุรี\nNonthaburi", {100.55, 13.87}, 10},
                     {"สมุทรปราการ\nSamut Prakan", {100.66, 13.57}, 10},
                     {"มีนบุรี\nMin Buri", {100.73, 13.81}, 10},
                     {"บางกรวย\nBang Kruai", {100.43, 13.795}, 11},
                     {"บางแค\nBang Khae", {100.40, 13.71}, 11},
                     {"บางกะปิ\nBang Kapi", {100.64, 13.77}, 11},
                     {"บางนา\nBang Na", {100.62, 13.67}, 11},
                     {"บางพลี\nBang Phli", {100.72, 13.62}, 11},
                     {"บางขุนเทียน\nBang Khun Thian", {100.43, 13.64}, 11}};

/// Cuts its corners, again and again.
Line Rounded(Line line) {
    for (int round = 0; round < 4; ++round) {
        Line finer{line.front()};
        for (std::size_t i = 1; i < line.size(); ++i)
            for (const double part : {.25, .75}) finer.push_back(line[i - 1] + (line[i] - line[i - 1]) * part);
        finer.push_back(line.back());
        line = std::move(finer);
    }
    return line;
}

void AddCoast(Line& ring) {
    const auto isAtGulf = [](Place at) { return std::abs(at - Place(100.5, 12.9)) < .85; };
    const auto first = std::ranges::find_if(ring, isAtGulf);
    if (first == ring.end()) return;
    const Line finer = Rounded(coast);
    ring.insert(ring.erase(first, std::find_if_not(first, ring.end(), isAtGulf)), finer.begin(), finer.end());
}

/// The rings of a shapefile of polygons.
std::vector<Line> ReadOutlines() {
    std::ifstream file(engine::device::ShareFolder() / "world.shp", std::ios::binary);
    if (!file) throw std::runtime_error("the map's outlines are missing; ./run fetches them");
    const auto read = [&](auto& list) {
        return bool(file.read(reinterpret_cast<char*>(list.data()), std::streamsize(list.size() * sizeof list[0])));
    };
    constexpr int fileHead = 100, ringCount = 11, pointCount = 12;
    std::vector<Line> rings;
    file.seekg(fileHead);
    for (std::array<std::uint32_t, 13> head{}; read(head);) {
        std::vector<std::uint32_t> starts(head[ringCount]);
        Line points(head[pointCount]);
        if (!read(starts) || !read(points)) break;
        for (std::uint32_t i = 0; i < points.size(); ++i) {
            if (i == 0 || std::ranges::count(starts, i)) rings.emplace_back();
            rings.back().push_back(points[i]);
        }
    }
    std::ranges::for_each(rings, AddCoast);
    return rings;
}

/// From 0 to 1, and always the same for a cell of a grid.
double Chance(long x, long y, unsigned long salt) {
    unsigned long bits = x * 0x9E3779B97F4A7C15UL + y * 0xC2B2AE3D27D4EB4FUL + salt * 0x165667B19E3779F9UL;
    bits = (bits ^ bits >> 31) * 0xBF58476D1CE4E5B9UL;
    return double((bits ^ bits >> 29) >> 40) / (1 << 24);
}

/// Bends the grid of streets. It depends on the place alone, so neighbouring tiles fit.
Place Bent(Place at) {
    const double x = at.real(), y = at.imag();
    return at + Place(.006 * std::sin(y * 47 + x * 19) + .001 * std::sin(y * 170),
                      .006 * std::sin(x * 41 - y * 23) + .001 * std::sin(x * 150));
}

// ---- How it is painted ----

class TilePainter {
public:
    TilePainter(const Palette& colors, int level, int x, int y)
        : colors(colors),
          level(level),
          worldSide(std::ldexp(tileSide, level)),
          corner(Place(x, y) * double(tileSide)) {}
    TilePainter(const TilePainter&) = delete;
    ~TilePainter() {
        cairo_destroy(pen);
        cairo_surface_destroy(picture);
    }

    std::string Paint() const {
        cairo_set_line_cap(pen, CAIRO_LINE_CAP_ROUND);
        cairo_set_line_join(pen, CAIRO_LINE_JOIN_ROUND);
        Ink(colors.water);
        cairo_paint(pen);
        PaintLand();
        for (const Label& label : labels)
            if (level >= label.fromLevel) Write(label);

        std::string png;
        const auto append = [](void* to, const unsigned char* bytes, unsigned size) {
            static_cast<std::string*>(to)->append(reinterpret_cast<const char*>(bytes), size);
            return CAIRO_STATUS_SUCCESS;
        };
        cairo_surface_write_to_png_stream(picture, append, &png);
        return png;
    }

private:
    void PaintLand() const {
        static const std::vector<Line> outlines = ReadOutlines();
        for (const Line& ring : outlines) Trace(ring);
        Ink(colors.land);
        cairo_fill_preserve(pen);
        cairo_save(pen);
        cairo_clip_preserve(pen);
        Stroke(colors.border, 0, 1.2);
        if (level >= 7 && std::abs(Middle() - centre) < 2.2 + TileDegrees()) PaintTown();
        cairo_restore(pen);
    }

    /// Sizes are degrees: a thousandth is about 110 metres.
    void PaintTown() const {
        if (level >= 10) {
            Areas(.008, .95, colors.town, 0);
            Areas(.008, .05, colors.park);
            Areas(.004, .012, colors.water);
        }
        if (level >= 15) Areas(.0005, .55, colors.house, .14);
        if (level >= 13) Streets(.002, .62, 9, 1.2, level >= 15);
        if (level >= 11) Streets(.008, .8, 18, 1.3, level >= 13);
        static const Line bends = Rounded(river);
        Trace(bends);
        Stroke(colors.water, 380, 2);
        if (level >= 9) Streets(.032, .9, 30, level * .5 - 3.4, true);

        for (const double turn : {.1, .9, 1.45, 2.3, 2.9, 3.55, 5.75})
            Street(centre + std::polar(.07, turn), centre + std::polar(turn > 5 ? .8 : 1.6, turn), 600);
        for (const double radius : {.07, .17}) {
            cairo_new_sub_path(pen);
            for (int degrees = 0; degrees <= 360; ++degrees) To(Bent(centre + std::polar(radius, degrees * pi / 180)));
        }
        Stroke(colors.highway, 40, level * .5 - 2.8, colors.highwayRim);
    }

    /// The cells of a grid that may reach into this tile: that share of them, and fewer towards the edge of the town.
    void Cells(double size, double share, int salt, auto visit) const {
        const Place middle = Middle() * 2. - Bent(Middle());
        const double reach = TileDegrees() + size * 2;
        for (auto i = long(std::floor((middle.real() - reach) / size)); double(i) * size < middle.real() + reach; ++i)
            for (auto j = long(std::floor((middle.imag() - reach) / size)); double(j) * size < middle.imag() + reach;
                 ++j) {
                const Place at = Place(double(i), double(j)) * size;
                if (Chance(i, j, salt) < share * std::min(1., 3 - 2.4 * std::abs(at - centre) / townRadius)) visit(at);
            }
    }

    void Streets(double size, double share, double metres, double leastPixels, bool hasRim) const {
        Cells(size, share, 1, [&](Place at) { Street(at, at + size); });
        Cells(size, share, 2, [&](Place at) { Street(at, at + Place(0, size)); });
        Stroke(colors.street, metres, leastPixels, hasRim ? std::optional(colors.streetRim) : std::nullopt);
    }

    void Areas(double size, double share, int color, double inset = .1) const {
        const double low = inset, high = 1 - inset;
        Cells(size, share, int(share * 1000), [&](Place at) {
            cairo_new_sub_path(pen);
            for (const Place part : Line{{low, low}, {high, low}, {high, high}, {low, high}})
                To(Bent(at + part * size));
        });
        Ink(color);
        cairo_fill(pen);
    }

    void Street(Place from, Place to, int steps = 8) const {
        cairo_new_sub_path(pen);
        for (int i = 0; i <= steps; ++i) To(Bent(from + (to - from) * (double(i) / steps)));
    }

    /// Every tile that is near draws it, so one across an edge is whole.
    void Write(const Label& label) const {
        const Place at = Pixel(label.at);
        if (std::abs(at) > 2 * tileSide) return;
        static std::mutex lock;
        const std::scoped_lock held(lock);
        static PangoContext* const context = pango_font_map_create_context(engine::MakeFontMap());
        g_autoptr(PangoLayout) layout = pango_layout_new(context);
        const std::string markup = fmt::format("<span font='Noto Sans,Noto Sans Thai Medium {}px'>{}</span>",
                                               label.at == centre ? 17 : 14, label.text);
        pango_layout_set_markup(layout, markup.c_str(), -1);
        pango_layout_set_alignment(layout, PANGO_ALIGN_CENTER);
        int width = 0, height = 0;
        pango_layout_get_pixel_size(layout, &width, &height);
        cairo_move_to(pen, std::round(at.real() - width / 2.), std::round(at.imag() - height / 2.));
        pango_cairo_layout_path(pen, layout);
        Ink(0xFFFFFF);
        cairo_set_line_width(pen, 3);
        cairo_stroke_preserve(pen);
        Ink(colors.name);
        cairo_fill(pen);
    }

    Place Pixel(Place at) const {
        const double north = std::asinh(std::tan(std::clamp(at.imag(), -85.1, 85.1) * pi / 180)) / pi;
        return Place((at.real() + 180) / 360, (1 - north) / 2) * worldSide - corner;
    }
    Place Middle() const {
        const Place part = (corner + Place(.5, .5) * double(tileSide)) / worldSide;
        return {part.real() * 360 - 180, std::atan(std::sinh(pi * (1 - 2 * part.imag()))) * 180 / pi};
    }
    double TileDegrees() const { return 360 * tileSide / worldSide; }

    void To(Place at) const {
        constexpr double farthest = 2e6;  // Cairo's numbers end at 8 million pixels
        const Place pixel = Pixel(at);
        cairo_line_to(pen, std::clamp(pixel.real(), -farthest, farthest),
                      std::clamp(pixel.imag(), -farthest, farthest));
    }
    void Trace(const Line& line) const {
        cairo_new_sub_path(pen);
        for (const Place at : line) To(at);
    }
    void Ink(int rgb) const {
        cairo_set_source_rgb(pen, (rgb >> 16) / 255., (rgb >> 8 & 255) / 255., (rgb & 255) / 255.);
    }
    void Stroke(int rgb, double metres, double leastPixels, std::optional<int> rim = {}) const {
        constexpr double aroundTheEarth = 39e6;  // metres, at the town's latitude
        const double width = std::max(leastPixels, metres * worldSide / aroundTheEarth);
        if (rim) {
            Ink(*rim);
            cairo_set_line_width(pen, width + 1.4);
            cairo_stroke_preserve(pen);
        }
        Ink(rgb);
        cairo_set_line_width(pen, width);
        cairo_stroke(pen);
    }

    const Palette& colors;
    const int level;
    const double worldSide;  ///< pixels
    const Place corner;      ///< of this tile, in the world's pixels
    cairo_surface_t* const picture = cairo_image_surface_create(CAIRO_FORMAT_RGB24, tileSide, tileSide);
    cairo_t* const pen = cairo_create(picture);
};

}  // namespace

std::string PaintSampleTile(const std::string& style, int level, int x, int y) {
    return TilePainter(style == "terrain" ? terrain : style == "quiet" ? quiet : usual, level, x, y).Paint();
}

}  // namespace services
