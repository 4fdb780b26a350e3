/*
 * Sorts a station's result files into kinds by name, and turns JSON text in the database form into
 * order and station records, with a way back to text for transactions.
 */
#include "core/records/Orders.h"

using engine::Form, engine::Read;

std::string_view JsonRenderAsset::GroupOf(std::string_view fileName) {
    // The panorama's name ends like a picture's, so it is asked for first.
    constexpr std::pair<std::string_view, std::string_view> marks[] = {
        {"Zimbrel-360", "360"}, {"Zimbrel-PDF", "PDF"}, {"HQ.jpg", "HQ"}, {"SQ.jpg", "SQ"}};
    // The first match wins, so "Zimbrel-360_HQ.jpg" gives "360", not "HQ". Case counts, and a mark
    // may stand anywhere in the name.
    for (const auto& [mark, group] : marks)
        if (fileName.find(mark) != std::string_view::npos) return group;
    // Catches every other name, even an empty one.
    return "LQ";
}

JsonRender JsonRender::CreateFromJSON(std::string_view text) { return Read<JsonRender>(text, Form::Database); }

JsonPdfExport JsonPdfExport::CreateFromJSON(std::string_view text) { return Read<JsonPdfExport>(text, Form::Database); }

JsonTransaction JsonTransaction::CreateFromJSON(std::string_view text) {
    return Read<JsonTransaction>(text, Form::Database);
}

ProductTransaction ProductTransaction::CreateFromJSON(std::string_view text) {
    return Read<ProductTransaction>(text, Form::Database);
}

JsonServerProcessInfo JsonServerProcessInfo::CreateFromJSON(std::string_view text) {
    return Read<JsonServerProcessInfo>(text, Form::Database);
}

std::string JsonTransaction::ToString() const { return engine::Write(*this); }
