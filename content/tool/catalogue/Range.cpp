#include "content/tool/catalogue/Range.h"

#include "content/tool/scenes/ValueReader.h"
#include "engine/Engine.h"

#include <algorithm>
#include <map>
#include <set>

namespace content {

namespace {

using Labels = std::map<std::string, Label>;

/// `entry` is the Thai name, or holds it with more.
Label LabelOf(std::size_t before, const std::string& key, const Entry& entry) {
    if (!entry.Has("th")) return {int(before) + 1, {key, entry.Text()}};
    if (entry.Has("icon")) CheckIcon(entry["icon"]);
    return {int(before) + 1, {entry.Text("en", key), entry["th"].Text()}, entry.Text("icon", "")};
}

Labels ReadLabels(const Entry& list) {
    Labels labels;
    for (const auto& [key, entry] : list.Pairs()) labels.emplace(key, LabelOf(labels.size(), key, entry));
    return labels;
}

std::vector<Kind> ReadKinds(const Entry& views) {
    std::vector<Kind> kinds;
    std::set<std::string> categoryNames, kindNames;
    std::size_t viewCount = 0;
    for (const auto& [viewName, view] : views.Pairs()) {
        const Label viewLabel = LabelOf(viewCount++, viewName, view);
        for (const auto& [categoryName, category] : view["categories"].Pairs()) {
            const Label categoryLabel = LabelOf(categoryNames.size(), categoryName, category);
            if (categoryLabel.icon.empty()) category.Fail("a category needs an icon");
            if (!categoryNames.insert(categoryName).second) category.Fail("a second category " + categoryName);
            for (const auto& [name, kind] : category["kinds"].Pairs()) {
                if (!kindNames.insert(name).second) kind.Fail("a second sub-category " + name);
                kinds.push_back(
                    {viewLabel, categoryLabel, LabelOf(kinds.size(), name, kind), float(kind.Whole("estimate", 0))});
            }
        }
    }
    return kinds;
}

const Label& Known(const Labels& labels, const std::string& key, const Entry& where, std::string_view what) {
    const auto found = labels.find(key);
    if (found == labels.end()) where.Fail(fmt::format("categories.yaml has no {} \"{}\"", what, key));
    return found->second;
}

void ReadProduct(Article& product) {
    const Entry& entry = product.entry;
    entry.Allow({"sku",     "model", "at",     "size",  "turn", "high",  "price",  "style",
                 "colours", "en",    "th",     "parts", "with", "thin",  "inlays", "triangles",
                 "pitch",   "blank", "shapes", "sides", "yaw",  "backed"});
    if (const std::string sides = entry.Text("sides", ""); !sides.empty() && sides != "own" && sides != "either")
        entry["sides"].Fail("say own or either");
    const std::vector<float> size = entry["size"].Numbers(3);
    if (std::ranges::min(size) <= 0) entry["size"].Fail("every side has to be longer than nothing");
    if (std::ranges::max(size) < 20) entry["size"].Fail("it is written in millimetres");
    product.size = glm::vec3(size[0], size[2], size[1]) / 1000.f;
    if (entry.Has("model") == entry.Has("shapes")) entry.Fail("a product has either a model or shapes");

    const std::map<std::string, std::string> views{{"floor", "Furniture-Floor"},
                                                   {"top", "Furniture-Floor"},
                                                   {"wall", "Furniture-Wall"},
                                                   {"ceiling", "Furniture-Ceiling"}};
    const auto view = views.find(entry["at"].Text());
    if (view == views.end() || view->second != product.kind.view.name.en)
        entry["at"].Fail(
            fmt::format("\"{}\" does not go with the view {}", entry["at"].Text(), product.kind.view.name.en));
}

struct ArticleReader {
    Labels brands, styles, colours;

    Article Read(const Entry& entry, const Kind& kind) const {
        const std::string sku = entry["sku"].Text();
        if (sku.empty() || sku.find_first_not_of("ABCDEFGHIJKLMNOPQRSTUVWXYZ0123456789-") != std::string::npos)
            entry.Fail("an SKU has only capitals, digits and \"-\"");
        Article article{entry,
                        sku,
                        entry.InWords(),
                        kind,
                        Known(brands, entry.Text("brand", sku.substr(0, 2)), entry, "brand"),
                        Known(styles, entry["style"].Text(), entry, "style"),
                        {},
                        float(entry.Whole("price", 0))};
        for (const Entry& colour : entry["colours"].Items())
            article.colours.push_back(Known(colours, colour.Text(), colour, "colour"));
        if (article.colours.empty()) entry.Fail("it needs a colour");
        if (article.IsFinish())
            entry.Allow({"sku", "brand", "price", "style", "colours", "en", "th", "stuff", "rough", "pattern", "inks",
                         "tile", "gone"});
        else ReadProduct(article);
        return article;
    }
};

}  // namespace

Range Range::Read(const std::filesystem::path& folder) {
    const Entry filing = Entry::Load(folder / "categories.yaml");
    const ArticleReader reader{ReadLabels(filing["brands"]), ReadLabels(filing["styles"]),
                               ReadLabels(filing["colours"])};
    Range range;
    range.kinds = ReadKinds(filing["views"]);
    std::set<std::string> skus;
    for (const char* file : {"products.yaml", "finishes.yaml"})
        for (const auto& [heading, list] : Entry::Load(folder / file).Pairs()) {
            const auto kind = std::ranges::find(range.kinds, heading, [](const Kind& kind) {
                return kind.category.name.en + " / " + kind.label.name.en;
            });
            if (kind == range.kinds.end()) list.Fail("categories.yaml has no \"" + heading + "\"");
            for (const Entry& entry : list.Items()) {
                try {
                    Article article = reader.Read(entry, *kind);
                    if (!skus.insert(article.sku).second) entry.Fail("a second " + article.sku);
                    range.articles.push_back(std::move(article));
                } catch (const std::exception& mistake) {
                    range.problems.emplace_back(mistake.what());
                }
            }
        }
    std::ranges::stable_sort(range.articles, {}, [](const Article& article) { return article.kind.label.number; });
    return range;
}

const Article& Range::Find(std::string_view skuOrName) const {
    const std::string sku = engine::Upper(skuOrName);
    for (const Article& article : articles)
        if (article.sku == sku || article.name.en == skuOrName) return article;
    throw std::runtime_error(fmt::format("the catalogue has no \"{}\"", skuOrName));
}

}  // namespace content
