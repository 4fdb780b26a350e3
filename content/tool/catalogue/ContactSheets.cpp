#include "content/tool/catalogue/ContactSheets.h"

#include "content/tool/Build.h"
#include "content/tool/catalogue/Sketch.h"
#include "core/records/Catalogue.h"
#include "engine/assets/Pack.h"
#include "engine/pictures/Texture.h"

namespace content {

namespace {

using engine::Color;

constexpr Color navy = Color::Hex(0x003768), ink = Color::Hex(0x1D2733), grey = Color::Hex(0x6B7480);
constexpr int margin = 64, gap = 16, titleHeight = 110, headingHeight = 64, captionHeight = 76;

struct Section {
    std::string heading;
    std::vector<const JsonProduct*> products;
};

template <class T> Shared<T> Published(const engine::Path& share, const std::string& key) {
    const auto pack = engine::Pack::Open(share / Build::NameOfPack(key));
    if (!pack) throw std::runtime_error("the pack " + key + " is missing: build the content first");
    return pack->First<T>();
}

std::string PriceOf(const JsonControlProduct& tables, const JsonProduct& product) {
    const float estimate = tables.dicSubCategory[product.category.subCategoryNameEN].estimatePrice;
    if (product.productPrice == 0) return estimate > 0 ? "about " + engine::Grouped(estimate) + " ฿" : "no price";
    return engine::Grouped(product.productPrice) + (product.view.viewNameEN.starts_with("Material") ? " ฿/m²" : " ฿");
}

engine::Bytes DrawSheet(const engine::Path& share, const JsonControlProduct& tables, const std::string& what,
                        const std::vector<Section>& sections, int columns, int cell) {
    const auto heightOf = [&](const Section& section) {
        return headingHeight + (int(section.products.size()) + columns - 1) / columns * (cell + captionHeight);
    };
    int height = 2 * margin + titleHeight, count = 0;
    for (const Section& section : sections) height += heightOf(section), count += int(section.products.size());
    const int width = 2 * margin + columns * (cell + gap) - gap;

    Sketch sheet(width, height, {1, 1, 1, 1});
    sheet.Write(fmt::format("Zimbrel's sample catalogue: {} {}", count, what), margin, margin, float(width),
                {.size = 52, .weight = 600, .colour = navy, .isCentred = false});
    int top = margin + titleHeight;
    for (const Section& section : sections) {
        sheet.Write(section.heading, margin, float(top), float(width),
                    {.size = 32, .weight = 600, .colour = navy, .isCentred = false});
        for (int index = 0; const JsonProduct* product : section.products) {
            const auto x = float(margin + index % columns * (cell + gap));
            const auto y = float(top + headingHeight + index / columns * (cell + captionHeight)),
                       below = y + float(cell);
            const auto picture = Published<engine::Sprite>(share, product->ImageKeys().front());
            sheet.Paste(picture->Pixels().Scaled(cell, cell), x, y, 12);
            sheet.Write(product->productSku + " · " + PriceOf(tables, *product), x - gap / 2.f, below + 4,
                        float(cell + gap), {.size = 13, .colour = grey});
            sheet.Write(product->productNameEN, x, below + 22, float(cell), {.size = 15, .weight = 500, .colour = ink});
            ++index;
        }
        top += heightOf(section);
    }
    return sheet.Pixels().ToJpeg(82);
}

}  // namespace

void DrawContactSheets(const engine::Path& share, const engine::Path& docs) {
    const Shared<PatchSO> patch = Published<PatchSO>(share, "patch");
    const JsonControlProduct& tables = patch->jsonZimbrel.jsonControlProduct;
    const auto section = [&](const char* heading, std::string_view view) {
        Section all{heading, {}};
        for (const auto& [sku, product] : tables.dicProduct)
            if (product.view.viewNameEN == view) all.products.push_back(&product);
        return all;
    };
    const std::vector products{section("On the floor", "Furniture-Floor"), section("On the wall", "Furniture-Wall"),
                               section("From the ceiling", "Furniture-Ceiling")};
    const std::vector finishes{section("Walls", "Material-Wallpaper"), section("Floors", "Material-Floor"),
                               section("Curtains", "Material-Curtain")};
    engine::files::Write(docs / "products.jpg", DrawSheet(share, tables, "products", products, 14, 176));
    engine::files::Write(docs / "materials.jpg", DrawSheet(share, tables, "materials", finishes, 10, 220));
}

}  // namespace content
