// A catalogue of 10,000 products, into records and out of them, against the JSON library alone.
#include "bench/Ratio.h"
#include "engine/Engine.h"

#include <boost/json.hpp>

using namespace engine;

struct Label {
    int id = 0;
    std::string nameEN, nameTH;
    FIELDS(id, nameEN, nameTH)
};
struct Detail {
    std::string sku, colour;
    double price = 0;
    Vector3 size;
    bool isInStock = false;
    FIELDS(sku, colour, price, size, isInStock)
};
// Each product carries four labels and three details, so the catalogue comes to 40,000 labels and
// 30,000 details.
struct Product {
    std::string sku, descriptionEN, descriptionTH, updated;
    Label name, brand, category, style;
    List<Detail> details;
    List<std::string> tags;
    FIELDS(sku, descriptionEN, descriptionTH, updated, name, brand, category, style, details, tags)
};
struct Catalogue {
    Dictionary<std::string, Product> products;
    FIELDS(products)
};

static Catalogue MakeCatalogue() {
    Catalogue catalogue;
    for (int i = 0; i < 10'000; ++i) {
        const std::string sku = fmt::format("SF{:05}", i);
        // Five digits keep the keys distinct and equally long: 42 becomes SF00042.
        Product& product = catalogue.products.Add(sku);
        product = {
            sku,
            fmt::format("A sofa of {} seats in washed linen, on legs of solid walnut. The covers come off.", i % 5),
            "โซฟาผ้าลินินซักนุ่ม ขาไม้วอลนัทแท้ ถอดปลอกซักได้ เหมาะสำหรับห้องนั่งเล่น",
            "2026-03-14 09:26:53",
            {i, fmt::format("Mali sofa {}", i), "โซฟาผ้า รุ่นมะลิ"},
            {i % 12, "Siam Form", "สยามฟอร์ม"},
            {i % 40, "Sofa", "โซฟา"},
            {i % 3, "Natural", "ธรรมชาติ"},
            {},
            {"living room", "linen", "walnut"}};
        // The details were left empty above and are added here, one for each colour. Their sku is
        // the product's with the colour behind it, such as SF00042cream.
        for (const char* colour : {"cream", "sage", "indigo"})
            product.details.push_back({sku + colour, colour, 12'900.5 + i, {1.99f, 0.8f, 0.84f}, i % 2 == 0});
    }
    return catalogue;
}

int main() {
    constexpr int runs = 15;
    const Catalogue catalogue = MakeCatalogue();
    // Both sides read this one text, which the engine's own writer has made.
    const std::string json = Write(catalogue);

    // What was read is kept: neither side is timed while it lets go.
    std::vector<Catalogue> records;
    std::vector<boost::json::value> trees;
    // Room is set aside beforehand, so that no run is charged for moving the earlier results to a
    // larger block.
    records.reserve(runs), trees.reserve(runs);
    const auto parse = [&] {
        // The monotonic resource hands out memory without freeing single pieces, which gives the
        // library a fast way to build its tree. The tree shares ownership of it, so it lives as
        // long as the tree does.
        trees.push_back(boost::json::parse(json, boost::json::make_shared_resource<boost::json::monotonic_resource>()));
    };
    bench::Report("reading 10,000 products / the library's parser",
                  bench::Ratio(runs, [&] { records.push_back(Read<Catalogue>(json)); }, parse), 1.2);
    // This must follow the reading, which leaves trees[0] behind for the library to write. A bound
    // of 1 asks the engine to be as fast as the library.
    bench::Report("writing 10,000 products / the library's serializer",
                  bench::Ratio(runs, [&] { Write(catalogue); }, [&] { boost::json::serialize(trees[0]); }), 1);
}
