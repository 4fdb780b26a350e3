#include "content/tool/catalogue/ProductTables.h"

#include "content/tool/catalogue/Range.h"
#include "core/helpers/Prices.h"

#include <fmt/ranges.h>
#include <algorithm>
#include <map>
#include <set>

namespace content {

namespace {

using Tables = JsonControlProduct;

// ---- The records ----

JsonProductSize SizeOf(const Article& article) {
    JsonProductSize size;
    if (article.IsFinish()) {
        size.sizeText = "per square metre", size.sizeTextTH = "ต่อตารางเมตร";
        size.sizeWidth = size.sizeLength = 1000;
        return size;
    }
    const glm::vec3 millimetres = glm::round(article.size * 1000.f);
    size.sizeWidth = millimetres.x, size.sizeHeight = millimetres.y, size.sizeLength = millimetres.z;
    const glm::vec3 cm = millimetres / 10.f;
    size.sizeText = fmt::format("W {:g} x D {:g} x H {:g} cm", cm.x, cm.z, cm.y);
    size.sizeTextTH = fmt::format("กว้าง {:g} × ลึก {:g} × สูง {:g} ซม.", cm.x, cm.z, cm.y);
    return size;
}

Words ColoursOf(const Article& article) {
    Words colours;
    for (const Label& colour : article.colours) {
        colours.en += (colours.en.empty() ? "" : ", ") + colour.name.en;
        colours.th += (colours.th.empty() ? "" : ", ") + colour.name.th;
    }
    colours.en[0] = char(std::toupper(colours.en[0]));
    return colours;
}

Words DescriptionOf(const Article& article) {
    const Words colours = ColoursOf(article);
    // The screens turn the two characters \n into a new line.
    Words text{fmt::format("Style: {}\\nColour: {}", article.style.name.en, colours.en),
               fmt::format("สไตล์: {}\\nสี: {}", article.style.name.th, colours.th)};
    if (article.entry.Has("high")) {
        const float high = article.entry.Number("high", 0) / 10;
        text.en += fmt::format("\\nBest hung {:g} cm above the floor", high);
        text.th += fmt::format("\\nแนะนำให้ติดตั้งสูงจากพื้น {:g} ซม.", high);
    }
    if (article.entry.Text("sides", "") == "either") {
        text.en += "\\nYou can have its long end on either side";
        text.th += "\\nเลือกให้ด้านยาวอยู่ทางซ้ายหรือขวาได้";
    }
    return text;
}

JsonProduct RecordOf(const Article& article, int number) {
    const Words colours = ColoursOf(article), description = DescriptionOf(article);
    const Kind& kind = article.kind;

    JsonProductDetail variant;
    variant.productDetailId = std::to_string(number);
    variant.productNameEN = article.name.en, variant.productNameTH = article.name.th;
    variant.productSkuOriginal = article.sku;
    variant.productSkuZimbrel = "ZB-" + article.sku;
    variant.productDetailEN = description.en, variant.productDetailTH = description.th;
    variant.productPrice = article.price;
    variant.productDetailPhotos.emplace_back().photoAmount = 1;
    variant.productDetailStyles.push_back({number, article.style.number, article.style.name.th, article.style.name.en});
    variant.masterColor = {article.colours.front().number, colours.th, colours.en};

    JsonProduct product;
    product.productId = number;
    product.productNameEN = article.name.en, product.productNameTH = article.name.th;
    product.productSku = article.sku;
    product.productPrice = article.price;
    product.productDetails.push_back(std::move(variant));
    product.vendor = {article.brand.number, article.brand.name.th, article.brand.name.en};
    product.view = {kind.view.number, kind.view.name.th, kind.view.name.en};
    product.category = {kind.category.number,
                        kind.category.name.th,
                        kind.category.name.en,
                        kind.label.number,
                        kind.label.name.th,
                        kind.label.name.en,
                        1};
    product.masterSize = SizeOf(article);
    return product;
}

// ---- The indexes ----

/// What the keys of the indexes are put together from.
enum class Part { View, Category, SubCategory, Sub, Brand, Style };
using enum Part;

std::string PartOf(const JsonProduct& product, Part part) {
    switch (part) {
        case View: return product.view.viewNameEN;
        case Category: return product.category.categoryNameEN;
        case SubCategory: return product.category.subCategoryNameEN;
        case Sub: return std::to_string(product.category.subCategory_sub);
        case Brand: return product.vendor.vendorNameEN;
        case Style: break;
    }
    return product.productDetails.front().productDetailStyles.front().styleNameEN;
}

std::string KeyOf(const JsonProduct& product, const std::vector<Part>& parts) {
    std::vector<std::string> names;
    for (const Part part : parts) names.push_back(PartOf(product, part));
    return fmt::to_string(fmt::join(names, "-"));
}

struct ProductIndex {
    const char* name;
    DictionaryOfStringAndJsonDicListString Tables::* table;
    std::vector<Part> key;
};

const std::vector<ProductIndex> productIndexes{
    {"dicProductCategory", &Tables::dicProductCategory, {View, Category}},
    {"dicProductBrand", &Tables::dicProductBrand, {View, Brand}},
    {"dicProductCategoryBrand", &Tables::dicProductCategoryBrand, {View, Category, Brand}},
    {"dicViewCategorySubCategory_product", &Tables::dicViewCategorySubCategory_product, {View, Category, SubCategory}},
    {"dicViewCategorySubCategorySubBrand_product",
     &Tables::dicViewCategorySubCategorySubBrand_product,
     {View, Category, SubCategory, Sub, Brand}},
    {"dicBrandViewCategorySubCategory_product",
     &Tables::dicBrandViewCategorySubCategory_product,
     {Brand, View, Category, SubCategory}},
    {"dicViewCategoryBrandSubCategory_product",
     &Tables::dicViewCategoryBrandSubCategory_product,
     {View, Category, Brand, SubCategory}},
    {"dicProductStyle", &Tables::dicProductStyle, {View, Style}},
    {"dicProductCategoryStyle", &Tables::dicProductCategoryStyle, {View, Category, Style}},
};

struct NameIndex {
    const char* name;
    DictionaryOfStringAndListString Tables::* table;
    std::vector<Part> key;
    Part item;
};

const std::vector<NameIndex> nameIndexes{
    {"dicPiorityView_category", &Tables::dicPiorityView_category, {View}, Category},
    {"dicPiorityViewCategory_subCategory", &Tables::dicPiorityViewCategory_subCategory, {View, Category}, SubCategory},
    {"dicViewCategory", &Tables::dicViewCategory, {View}, Category},
    {"dicViewCategory_subCategory", &Tables::dicViewCategory_subCategory, {View, Category}, SubCategory},
    {"dicViewCategorySubCategorySub_brand",
     &Tables::dicViewCategorySubCategorySub_brand,
     {View, Category, SubCategory, Sub},
     Brand},
    {"dicBrandView", &Tables::dicBrandView, {Brand}, View},
    {"dicBrandView_category", &Tables::dicBrandView_category, {Brand, View}, Category},
    {"dicBrandViewCategory_subCategory",
     &Tables::dicBrandViewCategory_subCategory,
     {Brand, View, Category},
     SubCategory},
    {"dicViewCategory_brand", &Tables::dicViewCategory_brand, {View, Category}, Brand},
    {"dicViewStyle", &Tables::dicViewStyle, {View}, Style},
};

void Index(Tables& tables, const std::string& sku, const JsonProduct& product) {
    const float price = PriceOf(tables, product).value();
    for (const ProductIndex& index : productIndexes) {
        auto& table = tables.*index.table;
        const std::string key = KeyOf(product, index.key);
        if (!table.ContainsKey(key)) table.Add(key, {price, price, {}});
        JsonDicListString& products = table[key];
        products.listData.list.push_back(sku);
        products.minPrice = std::min(products.minPrice, price);
        products.maxPrice = std::max(products.maxPrice, price);
    }
    for (const NameIndex& index : nameIndexes)
        File(tables.*index.table, KeyOf(product, index.key), PartOf(product, index.item));
}

// ---- The check ----

/// Key and item: all that an index holds.
using Filed = std::multiset<std::pair<std::string, std::string>>;

void Compare(const char* index, const Filed& found, const Filed& due, std::vector<std::string>& problems) {
    Filed surplus, missing;
    std::ranges::set_difference(found, due, std::inserter(surplus, surplus.end()));
    std::ranges::set_difference(due, found, std::inserter(missing, missing.end()));
    for (const auto& [key, item] : surplus)
        problems.push_back(fmt::format("{}: \"{}\" under \"{}\" has no product behind it", index, item, key));
    for (const auto& [key, item] : missing)
        problems.push_back(fmt::format("{}: \"{}\" is missing under \"{}\"", index, item, key));
}

void CheckRecords(const Tables& tables, std::vector<std::string>& problems) {
    std::map<std::string, std::string> viewOfCategory;
    for (const auto& [sku, product] : tables.dicProduct) {
        const auto report = [&](std::string_view what) {
            problems.push_back(fmt::format("product {}: {}", sku, what));
        };
        const std::string view = PartOf(product, View), category = PartOf(product, Category);
        const std::string kind = PartOf(product, SubCategory);
        if (product.productDetails.empty() || product.productDetails.front().productSkuOriginal != sku)
            report("its first variant has not its SKU");
        if (!tables.dicSubCategory.ContainsKey(kind) || tables.dicSubCategory[kind].categoryName != category)
            report(fmt::format("dicSubCategory has no \"{}\" in \"{}\"", kind, category));
        if (viewOfCategory.try_emplace(category, view).first->second != view)
            report(fmt::format("its category \"{}\" stands in two views", category));
    }
}

void CheckIndex(const Tables& tables, const ProductIndex& index, std::vector<std::string>& problems) {
    Filed found, due;
    for (const auto& [sku, product] : tables.dicProduct) due.emplace(KeyOf(product, index.key), sku);
    for (const auto& [key, products] : tables.*index.table) {
        std::vector<float> prices;
        for (const std::string& sku : products.listData.list) {
            found.emplace(key, sku);
            if (tables.dicProduct.ContainsKey(sku)) prices.push_back(PriceOf(tables, tables.dicProduct[sku]).value());
        }
        if (prices.empty() || products.minPrice != std::ranges::min(prices) ||
            products.maxPrice != std::ranges::max(prices))
            problems.push_back(
                fmt::format("{}: the prices under \"{}\" are not those of its products", index.name, key));
    }
    Compare(index.name, found, due, problems);
}

void CheckIndex(const Tables& tables, const NameIndex& index, std::vector<std::string>& problems) {
    Filed found, due;
    for (const auto& [sku, product] : tables.dicProduct)
        if (const std::pair filed{KeyOf(product, index.key), PartOf(product, index.item)}; !due.contains(filed))
            due.insert(filed);
    for (const auto& [key, names] : tables.*index.table)
        for (const std::string& name : names.list) found.emplace(key, name);
    Compare(index.name, found, due, problems);
}

}  // namespace

void File(DictionaryOfStringAndListString& index, const std::string& key, const std::string& item) {
    if (!index.ContainsKey(key)) index.Add(key, {});
    auto& items = index[key].list;
    if (std::ranges::find(items, item) == items.end()) items.push_back(item);
}

JsonControlProduct MakeProductTables(const Range& range) {
    Tables tables;
    for (const Kind& kind : range.kinds)
        if (std::ranges::any_of(range.articles, [&](const Article& article) {
                return article.kind.label.number == kind.label.number && article.IsOffered();
            }))
            tables.dicSubCategory.Add(kind.label.name.en,
                                      {kind.label.number, kind.view.name.en, kind.category.name.en, kind.label.name.en,
                                       kind.estimate, kind.estimate > 0, kind.label.number});
    for (const Article& article : range.articles) {
        if (!article.IsOffered()) continue;
        const JsonProduct product = RecordOf(article, int(tables.dicProduct.Count()) + 1);
        tables.dicProduct.Add(article.sku, product);
        Index(tables, article.sku, product);
    }
    return tables;
}

std::vector<std::string> CheckProductTables(const JsonControlProduct& tables) {
    std::vector<std::string> problems;
    CheckRecords(tables, problems);
    if (!problems.empty()) return problems;  // the keys are made from the records
    for (const ProductIndex& index : productIndexes) CheckIndex(tables, index, problems);
    for (const NameIndex& index : nameIndexes) CheckIndex(tables, index, problems);
    return problems;
}

}  // namespace content
