/*
 * Stacks tables down the pages of a PDF that Cairo writes into memory piece by piece through
 * `Append`. `Add` moves `reached` down and ends a page that is full, while `Place` leaves it
 * alone. `Finish` comes last and only once, as it closes the surface and moves the bytes out.
 */
#include "engine/print/Pdf.h"

#include <cairo-pdf.h>

namespace engine::print {

static cairo_status_t Append(void* file, const unsigned char* bytes, unsigned length) {
    Bytes& whole = *static_cast<Bytes*>(file);
    whole.insert(whole.end(), bytes, bytes + length);
    return CAIRO_STATUS_SUCCESS;
}

// Cairo keeps the address of `file`, which must therefore outlive the surface and stay where it
// is.
Pdf::Pdf(Fonts fonts, Pages given)
    : press(std::move(fonts)),
      pages(std::move(given)),
      surface(cairo_pdf_surface_create_for_stream(Append, &file, pages.size.x, pages.size.y), cairo_surface_destroy),
      cairo(cairo_create(surface.get()), cairo_destroy),
      reached(pages.top) {
    cairo_pdf_surface_set_metadata(surface.get(), CAIRO_PDF_METADATA_TITLE, pages.title.c_str());
}

void Pdf::Add(const Table& table) {
    const float height = press.HeightOf(table);
    // With the defaults the limit is 806: at 700, a table 120 high starts a new page. One taller
    // than a page stays on a fresh page, where another break would not help.
    if (reached > pages.top && reached + height > pages.size.y - pages.bottom) EndPage();
    Place(table, {(pages.size.x - table.Width()) / 2, reached});
    reached += height;
}

void Pdf::Place(const Table& table, Vector2 corner) { press.Draw(cairo.get(), table, corner); }

void Pdf::EndPage() {
    // Before the page is shown, so that what it places still lands on this page.
    if (pages.ending) pages.ending(*this);
    cairo_show_page(cairo.get());
    reached = pages.top;
}

Bytes Pdf::Finish() {
    EndPage();
    // Finishing writes out the rest of the file, so errors are looked for only afterwards.
    cairo_surface_finish(surface.get());
    for (const cairo_status_t status : {cairo_status(cairo.get()), cairo_surface_status(surface.get())})
        if (status != CAIRO_STATUS_SUCCESS)
            throw std::runtime_error(fmt::format("the document cannot be made: {}", cairo_status_to_string(status)));
    return std::move(file);
}

}  // namespace engine::print
