/// A PDF document in memory. Its fonts are embedded, and its texts can be copied out of it. Any thread may make its
/// own.
///
///     Pdf document(fonts, {.title = "Prices"});
///     document.Add({{120, 400}, {{.text = {{"Sofa", bold}}}, {.picture = jpeg, .pictureSide = 90}}});
///     files::Write(path, document.Finish());
#pragma once
#include "engine/print/Press.h"

struct _cairo_surface;

namespace engine::print {

class Pdf {
public:
    struct Pages {
        std::string title = {};
        Vector2 size{595, 842};  ///< A4
        float top = 36;          ///< what tables leave free above them
        float bottom = 36;       ///< what they leave free below them
        /// Called as each page ends, the last one too.
        std::function<void(Pdf&)> ending = {};
    };

    Pdf(Fonts fonts, Pages pages);
    Pdf(const Pdf&) = delete;

    /// Under the last one, in the middle of the page; on the next page where it does not fit whole.
    void Add(const Table& table);
    /// Anywhere on the present page, by its upper left corner from the page's.
    void Place(const Table& table, Vector2 corner);
    /// The file. Throws std::runtime_error where something could not be drawn.
    Bytes Finish();

private:
    void EndPage();

    Press press;
    Pages pages;
    Bytes file;
    std::shared_ptr<_cairo_surface> surface;
    std::shared_ptr<_cairo> cairo;
    float reached;  ///< where the next table begins
};

}  // namespace engine::print
