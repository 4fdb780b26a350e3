/// What is on offer, as content/catalogue describes it: products and finishes, and how they are filed.
#pragma once

#include "content/tool/Entry.h"

namespace content {

/// A brand, style, colour, view, category or sub-category. Numbers count from 1, in the order of the file.
struct Label {
    int number = 0;
    Words name;
    std::string icon = {};  ///< a name of the Material Design icons, where it has one
};

/// A sub-category and what stands above it.
struct Kind {
    Label view, category, label;
    float estimate = 0;  ///< baht; 0 where there is none
};

/// Something with a price: a product or a finish.
struct Article {
    Entry entry;  ///< its lines in the file; the workshop reads from them how it is made
    std::string sku;
    Words name;
    Kind kind;
    Label brand, style;
    std::vector<Label> colours;
    float price = 0;   ///< baht; 0 where it has none
    glm::vec3 size{};  ///< of a product: metres across, up and from back to front

    bool IsFinish() const { return kind.view.name.en.starts_with("Material"); }
    /// It only comes on top of other products, and is not offered alone: a room has no place where it could be put.
    bool IsAccessory() const { return entry.Text("at", "") == "top"; }
    /// A finish that has gone is still in rooms, which know it by its number.
    bool IsOffered() const { return !IsAccessory() && !entry.IsSet("gone"); }
    /// It has letters, hands or keys, and is never mirrored.
    bool HasOwnSides() const { return entry.Text("sides", "") == "own"; }
    /// Only of products.
    bool IsOnWall() const { return entry["at"].Text() == "wall"; }
    bool IsOnCeiling() const { return entry["at"].Text() == "ceiling"; }
};

struct Range {
    std::vector<Kind> kinds;
    std::vector<Article> articles;      ///< in the order of their kinds
    std::vector<std::string> problems;  ///< one for each article that was left out for a mistake

    /// Reads categories.yaml, products.yaml and finishes.yaml. Throws for a mistake that concerns more than one
    /// article.
    static Range Read(const std::filesystem::path& folder);
    /// By SKU in either case, or by English name. Throws where there is none.
    const Article& Find(std::string_view skuOrName) const;
};

}  // namespace content
