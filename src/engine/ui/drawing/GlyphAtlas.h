#pragma once
#include "engine/ui/drawing/Typesetter.h"

namespace engine {

/// One grey picture that holds every glyph in every size that is drawn, packed on shelves. Plain fills use its white
/// corner.
class GlyphAtlas {
public:
    static constexpr int side = 2048;
    static constexpr int phases = 4;  ///< places between two pixels at which a glyph may begin

    struct Cell {
        int x = 0, y = 0, width = 0, height = 0;  ///< in the atlas; no width for a blank
        int left = 0, top = 0;                    ///< of its upper left corner from the glyph's origin, y down
    };

    GlyphAtlas();
    /// Draws it at its first use. When there is no room left the atlas is emptied, and Generation counts up.
    Cell CellOf(const TextBlock::Glyph& glyph, float pixelSize, int phase);
    /// Cells of an earlier generation are wrong now.
    int Generation() const { return generation; }

    std::span<const uint8_t> Rows(int from, int to) const {
        return {&pixels[size_t(from) * side], size_t(to - from) * side};
    }
    /// From and to which row it has changed since the last call.
    std::pair<int, int> TakeChangedRows() { return std::exchange(changed, {side, 0}); }

private:
    struct Key {
        const void* face;
        uint32_t index;
        uint16_t quarterPixels;
        uint16_t phase;
        bool operator==(const Key&) const = default;
    };
    struct Hash {
        size_t operator()(const Key& key) const;
    };
    void Clear();
    Cell Draw(const TextBlock::Glyph& glyph, double size, double shift);
    bool FindRoom(Cell& cell);

    std::vector<uint8_t> pixels;
    std::unordered_map<Key, Cell, Hash> cells;
    int shelfTop = 0, shelfHeight = 0, shelfUsed = 0;
    std::pair<int, int> changed;
    int generation = 0;
};

}  // namespace engine
