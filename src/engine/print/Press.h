#pragma once
#include "engine/print/Table.h"

struct _cairo;
struct _PangoContext;
struct _PangoLayout;

namespace engine::print {

/// Measures tables, and draws them with Cairo. For the other classes of this folder.
class Press {
public:
    /// Throws std::runtime_error where the folders hold no font.
    explicit Press(Fonts fonts);

    float HeightOf(const Table& table) const;
    /// With its upper left corner there. Throws std::runtime_error for a picture that cannot be read.
    void Draw(_cairo* cairo, const Table& table, Vector2 corner) const;

    Vector2 SizeOf(const std::vector<Run>& line) const;
    void Draw(_cairo* cairo, const std::vector<Run>& line, Vector2 corner) const;

private:
    std::shared_ptr<_PangoLayout> Set(const std::vector<Run>& text, float width, float align) const;
    float ContentHeight(const Cell& cell, float width) const;
    float RowHeight(const Table& table, std::size_t firstCell) const;
    void DrawContent(_cairo* cairo, const Cell& cell, Vector2 corner, float width) const;

    Fonts fonts;
    std::shared_ptr<_PangoContext> context;
};

}  // namespace engine::print
