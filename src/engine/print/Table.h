/// What a printed page is made of: tables, whose cells hold a text, a picture or more tables. Measures are points.
#pragma once
#include "engine/Engine.h"

namespace engine::print {

/// The faces of one document. Only the fonts in these folders are used, so it looks the same on every machine.
struct Fonts {
    std::vector<Path> folders;
    std::string families;      ///< "Noto Sans,Noto Sans Thai": a letter comes from the first that has it
    bool isCondensed = false;  ///< where a family has such faces
};

struct Type {
    int weight = 400;
    float size = 12;
    Color color{0, 0, 0, 1};
};

/// Plain text: nothing in it is markup.
struct Run {
    std::string text;
    Type type;
};

struct Cell;

struct Table {
    std::vector<float> columns;  ///< their widths
    std::vector<Cell> cells;     ///< row by row

    float Width() const;
};

struct Cell {
    enum Side { None = 0, Left = 1, Top = 2, Right = 4, Bottom = 8, All = 15 };

    std::vector<Run> text = {};      ///< breaks into lines where it must
    Bytes picture = {};              ///< a picture file, shown as large as fits into a square
    float pictureSide = 0;           ///< of that square
    std::vector<Table> tables = {};  ///< one under another

    int borders = All;
    Color borderColor{0, 0, 0, 1};
    Color fill{0, 0, 0, 0};
    float padding = 2;
    float align = 0;      ///< 0 left, 0.5 in the middle, 1 right
    float alignDown = 0;  ///< 0 at the top
    float height = 0;     ///< 0: what its content needs
};

}  // namespace engine::print
