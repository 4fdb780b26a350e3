/*
 * Computes pictures from formulas: grains (surface slopes and brightness), prints and rugs, and
 * finishes such as boards, bricks or wallpaper in given inks. The three Draw functions at the end
 * look a name up in a table and let Draw call the entry's function once per pixel. These functions
 * keep no state, and their randomness is a hash of whole numbers, so the same input gives the same
 * picture. Grains and finishes repeat at their edges: they use whole numbers of periods and wrap
 * the numbers of cells and pieces. A change to a count has to keep that.
 */
#include "content/tool/catalogue/Patterns.h"

#include <algorithm>
#include <array>
#include <glm/gtc/constants.hpp>

namespace content {

using engine::Picture;
using glm::fract;
using glm::mix;
using glm::vec2;
using glm::vec3;

namespace {

constexpr float pi = glm::pi<float>();

// ---- Tools. A place in a picture runs from 0, 0 at the top left to 1, 1. ----

vec3 Ink(std::uint32_t rgb) { return vec3(rgb >> 16 & 255, rgb >> 8 & 255, rgb & 255) / 255.f; }
// Rounds down for negative values too, where a plain cast would round towards zero: -0.3 gives -1,
// not 0.
int Floor(float value) { return int(std::floor(value)); }
// Gives 0 to period - 1 for negative values as well: Wrap(-1, 4) is 3. The period must be
// positive.
int Wrap(int value, int period) { return (value % period + period) % period; }

/// From 0 at `from` to 1 at `to`, whichever is the greater.
float Ramp(float from, float to, float value) {
    // With `from` above `to`, both differences change sign and the ramp falls: Ramp(0.157, 0.153,
    // d) is 1 inside a radius of 0.153 and 0 beyond 0.157. The two must differ, or this divides by
    // zero.
    const float part = std::clamp((value - from) / (to - from), 0.f, 1.f);
    return part * part * (3 - 2 * part);
}

/// 0 to 1, always the same for the same numbers.
float Random(int a, int b = 0, int c = 0) {
    // The arithmetic is unsigned, so it may overflow and wrap without harm, and negative numbers
    // are welcome.
    std::uint32_t bits = 13;
    for (const int number : {a, b, c}) {
        bits += std::uint32_t(number) * 104729u;
        bits = (bits ^ bits >> 16) * 0x7feb352du;
        bits = (bits ^ bits >> 15) * 0x846ca68bu;
        bits ^= bits >> 16;
    }
    // Only 24 bits are used, as many as a float holds exactly. So the result stays below 1, and
    // code that multiplies it by a count gets a valid index.
    return float(bits & 0xffffff) / float(0x1000000);
}

/// Soft noise about 0.5 with so many clouds across and down, and finer ones on top. It repeats with the picture.
float Clouds(vec2 at, int across, int down, int seed, int octaves = 4) {
    float sum = 0, total = 0, weight = 1;
    // Each octave has twice the cells and half the weight. Four of them weigh 1, 0.5, 0.25 and
    // 0.125, and dividing by their sum of 1.875 brings the result back to the range 0 to 1.
    for (int octave = 0; octave < octaves; ++octave, across *= 2, down *= 2, weight /= 2) {
        const vec2 place = at * vec2(across, down), part = glm::smoothstep(0.f, 1.f, fract(place));
        // The cell numbers wrap at the octave's own count, so the last cell blends into the first
        // one. This is what makes the noise repeat, also for places outside 0 to 1.
        const auto corner = [&](int right, int below) {
            return Random(Wrap(Floor(place.x) + right, across), Wrap(Floor(place.y) + below, down), seed + octave);
        };
        sum += weight * mix(mix(corner(0, 0), corner(1, 0), part.x), mix(corner(0, 1), corner(1, 1), part.x), part.y);
        total += weight;
    }
    return sum / total;
}

// `colourAt` gets the middle of each pixel, row by row from the top. It may return values outside
// 0 to 1, which are clamped here.
template <class ColourAt> Picture Draw(int width, int height, const ColourAt& colourAt) {
    Picture picture(width, height);
    auto byte = picture.Rgba().begin();
    for (int y = 0; y < height; ++y)
        for (int x = 0; x < width; ++x) {
            const vec3 colour = glm::clamp(vec3(colourAt((vec2(x, y) + 0.5f) / vec2(width, height))), 0.f, 1.f);
            // Adding 0.5 rounds to the nearest byte instead of down. The fourth value makes each
            // pixel opaque.
            for (const float part : {colour.r, colour.g, colour.b, 1.f}) *byte++ = std::uint8_t(part * 255 + 0.5f);
        }
    return picture;
}

template <class Entry, std::size_t count>
const Entry& Named(const std::array<Entry, count>& entries, std::string_view name, std::string_view kind) {
    // The result refers into the table itself, so the table must outlive its use; those here last
    // as long as the program.
    const auto found = std::ranges::find(entries, name, &Entry::name);
    if (found == entries.end()) throw std::runtime_error(fmt::format("there is no {} \"{}\"", kind, name));
    return *found;
}

/// How much of a leaf covers a place, counted from the leaf's stalk.
float Leaf(vec2 from, float angle, float length, float width) {
    // Turns the place into the leaf's own axes: how far along its middle line, and how far to
    // either side of it.
    const float along = from.x * std::cos(angle) + from.y * std::sin(angle);
    const float aside = std::abs(from.y * std::cos(angle) - from.x * std::sin(angle));
    // Leaving here also keeps a negative base away from pow, which would give no number.
    if (along < 0 || along > length) return 0;
    // The power moves the widest part towards the stalk, to about 0.42 of the length. The width is
    // 0 at both ends.
    const float edge = width * std::sin(pi * std::pow(along / length, 0.8f));
    // The strip along the middle covers only half, so the ground shows through it as a rib.
    return Ramp(edge, edge - width / 7, aside) * (aside > width / 14 ? 1.f : 0.5f);
}

// ---- Grains ----

float LinenHeight(vec2 at) {
    // 110 whole waves fit across the picture, so the threads meet at its edges. The noise shifts
    // their phase, which makes them waver.
    const float warp = std::sin(at.x * 2 * pi * 110 + 3 * Clouds(at, 8, 60, 1, 2));
    const float weft = std::sin(at.y * 2 * pi * 110 + 3 * Clouds(at, 60, 8, 2, 2));
    // The higher of the two threads wins at each place, and this makes them seem to pass over and
    // under each other. The stretched noise varies the height along each thread.
    return 0.25f * (std::max(warp * Clouds(at, 110, 6, 4, 2), weft * Clouds(at, 6, 110, 5, 2)) + Clouds(at, 12, 12, 8));
}

float WoolHeight(vec2 at) {
    constexpr int loops = 128;
    const int row = Floor(at.y * loops);
    // Every second row is moved by half a loop. The number of rows is even, so the alternation
    // carries on across the picture's edge.
    const vec2 place(at.x * loops + float(row & 1) / 2, at.y * loops), off = fract(place) - 0.5f;
    // Each loop is a dome. In the corners of a cell the term under the root would be negative,
    // down to 0.3 - 0.5, hence the max.
    return 1.4f * std::sqrt(std::max(0.f, 0.3f - glm::dot(off, off))) +
           0.3f * Random(Wrap(Floor(place.x), loops), Wrap(row, loops)) + 0.5f * Clouds(at, 256, 256, 6, 2);
}

/// Year rings cut lengthwise, fine fibres, and the hair-thin dark pores between them.
float WoodBrightness(vec2 at) {
    const vec2 bent = at + vec2(0, 0.05f * Clouds(at, 2, 5, 2, 3));
    // 14 whole rings fit down the picture, and the noise that bends them repeats as well.
    const float ring = fract(14 * bent.y + 2 * Clouds(bent, 2, 8, 11, 2));  // pale, then darker up to the next winter
    // The ring's darkening grows with `ring` and is faded out between 0.9 and 1, so that the jump
    // back to 0 leaves no hard line. Pores appear only where the fine noise exceeds 0.55.
    return 0.27f + 0.2f * Clouds(bent, 3, 60, 7, 3) + 0.5f * Clouds(bent, 12, 512, 5, 1) -
           0.16f * ring * Ramp(1, 0.9f, ring) - 0.22f * Ramp(0.55f, 0.9f, Clouds(bent, 30, 512, 9, 1));
}

// A grain is a surface given by its height, whose slope DrawGrain takes, and a brightness of its
// own. `steepness` scales the slope across and down separately. DrawGrain reads `height` slightly
// outside 0 to 1, so it has to repeat there.
struct Grain {
    std::string_view name;
    int size;
    vec2 steepness;
    float (*height)(vec2);
    float (*brightness)(vec2);
};

// Wool takes part of its brightness from its height, so the tops of the loops are lighter than the
// gaps.
const std::array<Grain, 4> grains{{
    {"plaster",
     256,
     {0.6f, 0.6f},
     [](vec2 at) { return Clouds(at, 64, 64, 3, 2); },
     [](vec2 at) { return 0.35f + 0.3f * Clouds(at, 4, 4, 9); }},
    {"linen",
     512,
     {0.8f, 0.8f},
     LinenHeight,
     [](vec2 at) { return 0.9f * (Clouds(at, 160, 8, 4, 2) + Clouds(at, 8, 160, 5, 2)) - 0.4f; }},
    {"wool",
     1024,
     {0.9f, 0.9f},
     WoolHeight,
     [](vec2 at) { return 0.2f * Clouds(at, 48, 48, 6, 2) + 0.42f * WoolHeight(at); }},
    {"wood", 1024, {0.6f, 0.2f}, [](vec2 at) { return Clouds(at, 4, 90, 7, 3) / 2; }, WoodBrightness},
}};

// ---- Prints and rugs ----

vec3 Paper(vec2 at) { return mix(Ink(0xEFE7DA), Ink(0xE9DCCB), at.y); }
// A factor around 1, from 0.94 to 1.06, that varies the brightness without shifting it on the
// whole.
float Fibres(vec2 at) { return 0.94f + 0.12f * Clouds(at, 60, 80, 3); }
float Pile(vec2 at) { return 0.95f + 0.1f * Clouds(at, 290, 200, 4, 2); }
/// The way from a point of an upright print, in parts of its height.
vec2 From(vec2 point, vec2 at) { return (at - point) * vec2(0.75f, 1); }
// y grows downwards, so this is 1 for places under the line, with a soft edge 0.004 high.
float Below(float line, vec2 at) { return Ramp(line - 0.002f, line + 0.002f, at.y); }

vec3 Hills(vec2 at) {
    vec3 colour = mix(Paper(at), Ink(0xC8743F), Ramp(0.157f, 0.153f, glm::length(From({0.62f, 0.34f}, at))));
    // Each hill covers everything below its outline, so the calls must run from the farthest to
    // the nearest.
    const auto hill = [&](float level, float height, float waves, float shift, std::uint32_t ink) {
        colour = mix(colour, Ink(ink), Below(level + height * std::sin(at.x * waves + shift), at));
    };
    hill(0.52f, 0.06f, 4.2f, 0.4f, 0xA9B4A2);
    hill(0.64f, 0.07f, 3.4f, 2.6f, 0x5F7A78);
    hill(0.79f, 0.05f, 5.1f, 1.0f, 0xD9B48A);
    hill(0.88f, 0.04f, 3.1f, 4.0f, 0x2F4A52);
    return colour * Fibres(at);
}

vec3 Branch(vec2 at) {
    // The stem sways with the height. The leaves ask for the same curve, so they stay attached to
    // it if it is changed.
    const auto stemAt = [](float y) { return vec2(0.5f + 0.05f * std::sin(y * 4), y); };
    vec3 colour = Paper(at);
    if (at.y > 0.2f) colour = mix(colour, Ink(0x5F7A68), Ramp(0.006f, 0.003f, std::abs(at.x - stemAt(at.y).x)));
    for (int pair = 0; pair < 9; ++pair) {
        // The pairs start between 0.26 and 0.79 of the height, and the leaves grow longer
        // downwards, from 0.16 to about 0.26.
        const vec2 from = From(stemAt(0.26f + float(pair) * 0.066f), at);
        const float length = 0.16f + 0.012f * float(pair);
        colour = mix(colour, Ink(pair % 3 == 1 ? 0xC98A5E : 0x6F8B78), Leaf(from, -0.55f, length, 0.03f));
        // The angle pi + 0.55 mirrors -0.55: one leaf points up to the right, the other up to the
        // left, starting 0.03 lower.
        colour = mix(colour, Ink(pair % 3 == 2 ? 0xB9C0A8 : 0x4F6F63),
                     Leaf(from - vec2(0, 0.03f), pi + 0.55f, length, 0.03f));
    }
    return colour * Fibres(at);
}

vec3 Arches(vec2 at) {
    vec3 colour = Paper(at);
    const auto arch = [&](vec2 middle, float radius, float band, std::initializer_list<vec3> inks) {
        const vec2 from = From(middle, at);
        if (from.y > 0.3f) return;
        // Above `middle` the distance is that from a point, which gives a half circle; below it
        // only the sideways distance counts, which gives straight legs. They end 0.3 further down.
        const float distance = from.y < 0 ? glm::length(from) : std::abs(from.x);
        // Each ink fills the whole arch within its radius and the next one covers its inside, so
        // the bands must be drawn from the outside in. The first arch has the radii 0.26, 0.208,
        // 0.156, 0.104 and 0.052.
        for (const vec3& ink : inks) {
            colour = mix(colour, ink, Ramp(radius + 0.002f, radius - 0.002f, distance));
            radius -= band;
        }
    };
    arch({0.42f, 0.42f}, 0.26f, 0.052f, {Ink(0xB9684A), Paper(at), Ink(0xD9A679), Paper(at), Ink(0x4E6A72)});
    arch({0.70f, 0.60f}, 0.15f, 0.045f, {Ink(0x7F927F), Paper(at), Ink(0x2F4A52)});
    return colour * Fibres(at);
}

vec3 Sea(vec2 at) {
    vec3 colour = mix(Ink(0xF0E2CF), Ink(0xE6C3A0), Ramp(0, 0.45f, at.y));
    // The factor 1.5 is the width of this print over its height, 900 to 600, and keeps the disc
    // round.
    colour = mix(colour, Ink(0xF7EFDD), Ramp(0.092f, 0.088f, glm::length((at - vec2(0.7f, 0.36f)) * vec2(1.5f, 1))));
    // Seven waves, each drawn over the one before. Dividing by 6 takes their ink from the pale end
    // at 0 to the dark end at 6.
    for (const float wave : {0.f, 1.f, 2.f, 3.f, 4.f, 5.f, 6.f}) {
        const float crest = 0.012f * std::sin(at.x * (5 + wave) + wave * 1.7f) + 0.008f * std::sin(at.x * 17 + wave);
        colour = mix(colour, mix(Ink(0x9DB4B2), Ink(0x25434D), wave / 6), Below(0.46f + wave * 0.078f + crest, at));
    }
    return colour * Fibres(at);
}

vec3 LozengeRug(vec2 at) {
    const vec2 wobble(Clouds(at, 20, 20, 3, 2), Clouds(at, 20, 20, 8, 2));
    // Folding each cell about its middle lets one straight line, off.x + off.y = 0.5, draw all
    // four sides of a lozenge.
    const vec2 off = glm::abs(fract(at * vec2(7, 4.8f) + 0.05f * wobble) - 0.5f);
    // The distance from the nearer end in halves of the rug's height. The lattice stops at 0.09,
    // and a line runs across at 0.06.
    const float fromEnd = std::min(at.x, 1 - at.x) * 2.9f;
    const float lattice = fromEnd < 0.09f ? 0 : 0.8f * Ramp(0.032f, 0.026f, std::abs(off.x + off.y - 0.5f));
    const vec3 colour = mix(Ink(0xE6DDCE), Ink(0xA98C6C), lattice);
    return mix(colour, Ink(0xA9825F), Ramp(0.008f, 0.004f, std::abs(fromEnd - 0.06f))) * Pile(at);
}

vec3 StripedRug(vec2 at) {
    // Five repeats across. The tests below run from the greatest value down, so a place of 0.9
    // takes the first stripe and never reaches the second.
    const float place = fract(at.x * 5 + 0.006f * Clouds(at, 200, 200, 3, 2));
    if (place > 0.88f) return Ink(0xD9B48A) * Pile(at);
    if (place > 0.72f) return Ink(0x5F7A78) * Pile(at);
    return Ink(place > 0.42f && place < 0.56f ? 0xB9704F : 0xE4DACA) * Pile(at);
}

vec3 RingedRug(vec2 at) {
    // 1 at the middle of each side and about 1.41 in the corners, so the rings continue beyond the
    // largest full circle.
    const float radius = glm::length(at - 0.5f) * 2;
    const vec3 coil = mix(Ink(0xD8C19C), Ink(0xC2A478), 0.5f + 0.5f * std::sin(radius * 110));
    const float band = Ramp(0.012f, 0.006f, std::min(std::abs(radius - 0.86f), std::abs(radius - 0.5f)));
    return mix(coil, Ink(0x8C7350), band) * Pile(at);
}

vec3 Gleam(vec2 at) {
    const float slant = at.x * 0.6f + at.y * 0.55f;
    const auto streak = [&](float middle, float width) { return Ramp(width + 0.02f, width, std::abs(slant - middle)); };
    // The two streaks do not overlap: the broad one ends at a slant of 0.5, the narrow one starts
    // at about 0.54. So the share of white stays at 0.6 or below.
    return mix(mix(Ink(0xE4EEF4), Ink(0x93A9B8), Ramp(0.1f, 1.1f, slant)), vec3(1),
               0.6f * streak(0.42f, 0.06f) + 0.45f * streak(0.57f, 0.008f));
}

// The size belongs to the formula: functions that draw circles assume its proportions, so changing
// one side alone would flatten them.
struct Print {
    std::string_view name;
    int width, height;
    vec3 (*colourAt)(vec2);
};

const std::array<Print, 8> prints{{
    {"hills", 600, 800, Hills},
    {"branch", 600, 800, Branch},
    {"arches", 600, 800, Arches},
    {"sea", 900, 600, Sea},
    {"gleam", 400, 400, Gleam},
    {"lozenge", 1536, 1060, LozengeRug},
    {"stripes", 1024, 700, StripedRug},
    {"rings", 800, 800, RingedRug},
}};

// ---- Finishes ----

struct Design {
    // Only a reference: the caller's inks must outlive the design.
    const std::vector<vec3>& inks;
    vec2 tile;  ///< metres
};

/// A board, brick or tile, and a place on it.
struct Piece {
    int number;  ///< the same wherever the piece repeats
    vec2 place;  ///< 0 to 1
    vec2 size;   ///< metres

    /// 0 in a joint of this width, 1 on the piece.
    float Inside(float joint) const {
        // The distance to the nearest edge in metres, so joints are equally wide on long and short
        // sides. With a joint of 0.002 the result is 0 up to 0.0004 and 1 from 0.002 on.
        const vec2 margin = glm::min(place, 1.f - place) * size;
        return Ramp(joint * 0.2f, joint, std::min(margin.x, margin.y));
    }
    /// A place of the picture that is another for each piece, so that no two look alike.
    vec2 Shifted(vec2 at) const { return at + vec2(Random(number, 3), Random(number, 4)); }
};

/// Pieces in rows, each row moved by `shift(row)` pieces.
template <class Shift> Piece InRows(vec2 at, const Design& design, int columns, int rows, const Shift& shift) {
    // The row is wrapped before `shift` sees it, so the row past the lower edge is moved exactly
    // as the first one and gets the same piece numbers.
    const int row = Wrap(Floor(at.y * float(rows)), rows);
    const vec2 place(at.x * float(columns) + shift(row), at.y * float(rows));
    return {row * columns + Wrap(Floor(place.x), columns), fract(place), design.tile / vec2(columns, rows)};
}
Piece InGrid(vec2 at, const Design& design, int columns, int rows) {
    return InRows(at, design, columns, rows, [](int) { return 0.f; });
}

/// Wood that runs along x; `place` is in metres.
vec3 Wood(int board, vec2 place, const Design& design) {
    // Each board looks at another part of the noise, chosen by its number. The noise needs no
    // match at the picture's edge, since a board that continues there has the same number and the
    // same place.
    const vec2 at = place / 4.f + vec2(Random(board, 3), Random(board, 4));
    const float fibres = Clouds(at + vec2(0, 0.01f * Clouds(at, 6, 50, 3, 2)), 5, 370, 7, 3);
    // Rings about 4 cm apart across the board, bent by noise that is stretched along it.
    const float rings = std::sin(place.y * 155 + 28 * Clouds(at, 7, 40, 11, 2));
    const float pores = Ramp(0.62f, 0.85f, Clouds(at, 130, 1500, 9, 1));
    return mix(design.inks[0], design.inks[1], Random(board, 2)) *
           (0.9f + 0.22f * fibres + 0.022f * rings - 0.08f * pores);
}

vec3 Plank(const Piece& board, const Design& design) {
    // The joint is the board's own colour darkened to 0.55, so wooden floors need no ink for it.
    return Wood(board.number, board.place * board.size, design) * mix(0.55f, 1.f, board.Inside(0.002f));
}

vec3 Boards(vec2 at, const Design& design) {
    // Steps of 5 in 12 keep the ends of neighbouring rows apart: rows 0 to 3 are moved by 0, 5/12,
    // 10/12 and 3/12 of a board, plus up to 1/8 at random.
    return Plank(InRows(at, design, 2, 12, [](int row) { return float(row * 5 % 12) / 12 + Random(row) / 8; }), design);
}

vec3 Herringbone(vec2 at, const Design& design) {
    constexpr int length = 5, cells = 20;  // in widths of a board
    // Turns the picture by 45 degrees into square cells as wide as a board. A step of one whole
    // picture moves x and y by 20 cells each, so the pattern repeats.
    const vec2 place = vec2(at.x + at.y, at.y - at.x) * float(cells), inCell = fract(place);
    // Along a row of cells, five belong to a lying board and the next five to standing ones. For x
    // = 7 and y = 0 the step is 7: a standing board, of which this is cell 2, so it starts at y =
    // -2.
    const int x = Floor(place.x), y = Floor(place.y), step = Wrap(x - y, 2 * length);
    const bool lies = step < length;
    const int along = lies ? step : 2 * length - 1 - step;
    const int firstX = lies ? x - along : x, firstY = lies ? y : y - along;
    // Standing boards swap their axes, because Wood has its fibres along x.
    const vec2 own = lies ? inCell : vec2(inCell.y, inCell.x);
    // A cell measures 1 / (20 * root 2) of the tile. Only the tile's width counts, so the tile is
    // taken to be square.
    const float width = design.tile.x / (cells * glm::root_two<float>());
    // The first cell identifies the board. Its sum and difference are wrapped at 40, by which they
    // change from one repeat of the picture to the next, so both ends of a board cut by the edge
    // get one number.
    return Plank({Wrap(firstX + firstY, 2 * cells) * 2 * cells + Wrap(firstX - firstY, 2 * cells),
                  {(float(along) + own.x) / length, own.y},
                  {width * length, width}},
                 design);
}

vec3 Slats(vec2 at, const Design& design) {
    const Piece slat = InGrid(at, design, 16, 1);
    const float fibres = Clouds(slat.Shifted(at), 190, 4, 7, 3);
    const vec3 wood = mix(design.inks[0], design.inks[1], Random(slat.number)) * (0.88f + 0.24f * fibres);
    // The slat darkens to 0.85 towards its sides, which makes it look rounded, and gives way to
    // the third ink in the gap from about 0.4 on.
    const float fromMiddle = std::abs(slat.place.x - 0.5f);
    return mix(wood * mix(1.f, 0.85f, Ramp(0.28f, 0.38f, fromMiddle)), design.inks[2], Ramp(0.36f, 0.41f, fromMiddle));
}

vec3 Bricks(vec2 at, const Design& design) {
    // Moves places by up to 0.005 of the picture, so the edges of the bricks are not quite
    // straight.
    const vec2 rough = vec2(Clouds(at, 40, 40, 1, 2), Clouds(at, 40, 40, 5, 2)) * 0.005f;
    const Piece brick = InRows(at + rough, design, 4, 12, [](int row) { return float(row & 1) / 2; });
    const vec3 face =
        mix(design.inks[0], design.inks[1], Random(brick.number)) * (0.95f + 0.1f * Clouds(at, 50, 70, 2));
    const float shadow = brick.place.y > 0.5f ? 0.9f : 1;  // the joint below a brick lies in its shade
    return mix(design.inks[2] * shadow, face, brick.Inside(0.007f));
}

vec3 Concrete(vec2 at, const Design& design) {
    // The noise is read at places that are themselves moved by noise, which draws its clouds out
    // into swirls.
    const vec2 swirl = vec2(Clouds(at, 5, 5, 20, 3), Clouds(at, 5, 5, 30, 3)) * 0.12f;
    return mix(design.inks[0], design.inks[1], Ramp(0.2f, 0.9f, Clouds(at + swirl, 6, 6, 1, 7))) *
           (0.97f + 0.06f * Clouds(at, 400, 400, 9, 1));
}

vec3 Tiles(vec2 at, const Design& design) {
    const Piece tile = InGrid(at, design, 4, 4);
    // Each tile shows another part of the concrete and a slightly different brightness, so the
    // surface breaks at the joints.
    const vec3 stone = Concrete(tile.Shifted(at), design) * (0.98f + 0.04f * Random(tile.number));
    return mix(design.inks[2], stone, tile.Inside(0.003f));
}

vec3 Marble(vec2 at, const Design& design) {
    const Piece slab = InGrid(at, design, 2, 4);
    const vec2 own = slab.Shifted(at);
    const auto vein = [&](int seed, float count, float width) {
        // A vein runs where the sine crosses 0, and the exponential makes it thin. `count` must be
        // whole: a step of one picture then changes at most the sine's sign, which the absolute
        // value removes.
        const float course = std::sin(pi * (count * (own.x + own.y) + 2.4f * Clouds(own, 3, 3, seed, 7)));
        return std::exp(-std::abs(course) / width) * Ramp(0.3f, 0.75f, Clouds(own, 4, 4, seed + 9, 2));
    };
    // The third vein has the seed and count of the first, so it follows the same course, but it is
    // far wider and lays a faint shade around it. The sum can reach 1.3 and is therefore capped
    // below.
    const float dark = 0.7f * vein(1, 3, 0.06f) + 0.35f * vein(21, 7, 0.07f) + 0.25f * vein(1, 3, 0.7f);
    return mix(design.inks[2], mix(design.inks[0], design.inks[1], std::min(dark, 1.f)), slab.Inside(0.002f));
}

vec3 Terrazzo(vec2 at, const Design& design) {
    vec3 colour = design.inks[0] * (0.97f + 0.06f * Clouds(at, 200, 200, 1, 2));
    // The numbers are cells per side, so the chips are drawn from the smallest to the largest and
    // larger ones cover smaller ones. About 40 in 100 cells stay empty.
    for (const int chips : {110, 47, 23}) {
        const vec2 place = at * float(chips);
        const int chip = Wrap(Floor(place.x), chips) * chips + Wrap(Floor(place.y), chips);
        if (Random(chip, chips) < 0.4f) continue;
        const vec2 from = fract(place) - 0.35f - 0.3f * vec2(Random(chip, 1), Random(chip, 2));
        float outside = -1;  // a chip is what five straight cuts leave
        for (int cut = 0; cut < 5; ++cut) {
            // The cuts are spread round the full circle and each moves by less than its share of
            // it, so they close into a shape with five sides at most.
            const float angle = 2 * pi * (Random(chip, 3) + (float(cut) + 0.6f * Random(chip, 4, cut)) / 5);
            const float reach = 0.08f + 0.18f * Random(chip, 5, cut);
            outside = std::max(outside, glm::dot(from, {std::cos(angle), std::sin(angle)}) - reach);
        }
        // Chips take any ink but the first, which is the ground. With four inks the random part
        // gives 0 to 2, hence inks 1 to 3.
        const vec3 ink = design.inks[1 + std::size_t(Random(chip, 6, chips) * float(design.inks.size() - 1))];
        // `outside` is measured in cells, so multiplying by `chips` gives chips of each size an
        // equally soft edge.
        colour = mix(colour, ink, 0.85f * Ramp(0.0012f * float(chips), 0, outside));
    }
    return colour;
}

vec3 Stripes(vec2 at, const Design& design) {
    const float fromMiddle = std::abs(fract(at.x * 4) - 0.5f);
    // The second ink fills a band around the middle of each of the four repeats, and the third
    // draws a thin line on both sides of it.
    const vec3 colour = mix(design.inks[0], design.inks[1], Ramp(0.17f, 0.16f, fromMiddle));
    return mix(colour, design.inks[2], Ramp(0.016f, 0.006f, std::abs(fromMiddle - 0.225f))) * Fibres(at);
}

vec3 Leaves(vec2 at, const Design& design) {
    constexpr int sprays = 4;
    const vec2 place = at * float(sprays);
    vec3 colour = design.inks[0];
    // Leaves reach up to 0.76 of a cell from their stalk, so those of the eight neighbours may
    // cover this place. The fixed order of the loops makes overlaps come out alike whichever cell
    // is being drawn.
    for (int y = Floor(place.y) - 1; y <= Floor(place.y) + 1; ++y)
        for (int x = Floor(place.x) - 1; x <= Floor(place.x) + 1; ++x) {
            // Wrapped, so a spray that crosses the picture's edge has the same shape on both
            // sides.
            const int spray = Wrap(y, sprays) * sprays + Wrap(x, sprays);
            const vec2 stalk = vec2(x, y) + vec2(0.2f + 0.5f * float(y & 1) + 0.1f * Random(spray), 0.25f);
            // An angle of pi / 2 points down the picture; each spray leans from there by up to 0.9
            // to either side.
            const float lean = pi / 2 + (Random(spray, 1) - 0.5f) * 1.8f;
            for (int leaf = -2; leaf <= 2; ++leaf) {
                const float length = 0.68f - 0.1f * float(std::abs(leaf)) + 0.08f * Random(spray, 2, leaf);
                colour = mix(colour, design.inks[1 + std::size_t((spray + leaf) & 1)],
                             Leaf(place - stalk, lean + 0.5f * float(leaf), length, 0.058f));
            }
        }
    return colour * Fibres(at);
}

vec3 Fans(vec2 at, const Design& design) {
    // Rows of circles, each covering the lower half of the row above.
    const vec2 place = at * vec2(4, 8);
    // The place relative to the middle of a circle at the top of that row, in widths of a circle.
    // Odd rows are moved by half a circle, and y is halved because there are twice as many rows as
    // columns.
    const auto fromFoot = [&](int row) {
        return vec2(fract(place.x + float(row & 1) / 2) - 0.5f, (place.y - float(row)) / 2);
    };
    const int row = Floor(place.y);
    // The circle of the next row lies on top, so it is tried first.
    const vec2 from = glm::length(fromFoot(row + 1)) < 0.5f ? fromFoot(row + 1) : fromFoot(row);
    const float rim = Ramp(0.016f, 0.006f, std::abs(glm::length(from) - 0.485f));
    const vec2 fromTip = vec2(0, 0.5f) - from;
    // The ribs spread from the lowest point of the circle. The sine measures the angle to the
    // nearest rib, and the distance from that point turns it into a length, so a rib is equally
    // thick all the way.
    const float offRib = std::abs(std::sin(std::atan2(fromTip.x, fromTip.y) * 14)) / 14 * glm::length(fromTip);
    return mix(design.inks[0], design.inks[1], std::max(rim, 0.6f * Ramp(0.008f, 0.002f, offRib))) * Fibres(at);
}

vec3 Trellis(vec2 at, const Design& design) {
    const vec2 off = glm::abs(fract(at * 3.f) - 0.5f);
    const float fromLine = std::abs(off.x + off.y - 0.5f);
    // The inner difference makes two thin lines, 0.04 to either side of the lozenge lattice,
    // instead of one.
    return mix(design.inks[0], design.inks[1], Ramp(0.022f, 0.012f, std::abs(fromLine - 0.04f))) * Fibres(at);
}

vec3 Grasscloth(vec2 at, const Design& design) {
    const float threads = 0.97f + 0.03f * std::sin(at.x * 2 * pi * 90);
    return mix(design.inks[0], design.inks[1], Ramp(0.25f, 0.8f, Clouds(at, 5, 130, 1, 2))) * threads;
}

// `inks` is the least number that the function needs. The functions take inks by index without a
// check of their own, so this must cover the highest index they use.
struct Pattern {
    std::string_view name;
    std::size_t inks;
    vec3 (*colourAt)(vec2, const Design&);
};

const std::array<Pattern, 13> patterns{{
    {"boards", 2, Boards},
    {"herringbone", 2, Herringbone},
    {"slats", 3, Slats},
    {"bricks", 3, Bricks},
    {"concrete", 2, Concrete},
    {"tiles", 3, Tiles},
    {"marble", 3, Marble},
    {"terrazzo", 2, Terrazzo},
    {"stripes", 3, Stripes},
    {"leaves", 3, Leaves},
    {"fans", 2, Fans},
    {"trellis", 2, Trellis},
    {"grasscloth", 2, Grasscloth},
}};

}  // namespace

Picture DrawGrain(std::string_view name) {
    const Grain& grain = Named(grains, name, "grain");
    // One pixel to the right and one down; the picture is square, so both steps are equal.
    const vec2 right(1.f / float(grain.size), 0), down(0, right.x);
    return Draw(grain.size, grain.size, [&](vec2 at) {
        // Compares the heights on both sides of the pixel. Level ground gives 0.5, and a rise of
        // 0.2 at a steepness of 0.8 gives 0.66. Red holds the slope across, green the slope down,
        // and blue the brightness.
        const vec2 slope(grain.height(at + right) - grain.height(at - right),
                         grain.height(at + down) - grain.height(at - down));
        return vec3(0.5f + slope * grain.steepness, grain.brightness(at));
    });
}

Picture DrawPrint(std::string_view name) {
    const Print& print = Named(prints, name, "picture");
    return Draw(print.width, print.height, print.colourAt);
}

Picture DrawPattern(std::string_view name, const std::vector<vec3>& inks, const vec2& tile) {
    const Pattern& pattern = Named(patterns, name, "pattern");
    // More inks than needed are accepted; terrazzo uses them all.
    if (inks.size() < pattern.inks)
        throw std::runtime_error(fmt::format("the pattern \"{}\" needs {} inks", name, pattern.inks));
    // Each side is sized by itself from its length: 3 m gives 2048 pixels, 2.5 m gives 1024 and
    // 0.8 m gives 512.
    const auto pixels = [](float metres) { return metres > 2.5f ? 2048 : metres > 0.8f ? 1024 : 512; };
    const Design design{inks, tile};
    const bool isWood = name == "boards" || name == "herringbone";  // a camera comes close to the floor
    return Draw(isWood ? 2048 : pixels(tile.x), isWood ? 2048 : pixels(tile.y),
                [&](vec2 at) { return pattern.colourAt(at, design); });
}

}  // namespace content
