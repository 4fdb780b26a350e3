/*
 * Reads designs and compares, joins and fingerprints them piece by piece. `NameOf` says which
 * piece it is and `LookOf` what is seen of it; `PiecesOf` pairs the two, and both `Differences`
 * and `Fingerprint` work on those pairs. `JoinDesigns` uses the same two functions on the lists
 * themselves. Products therefore need their names from `NameProducts` before designs are compared
 * or joined.
 */
#include "core/records/Designs.h"

using engine::Form, engine::Read;

const std::string& NameOf(const JsonMaterialValue& surface) { return surface.object_key; }

const std::string& NameOf(const JsonProductValue& product) {
    return product.ceiling_key.empty() ? product.name : product.ceiling_key;
}

namespace {

/// What a surface wears; none for what its scene gave it. A design lists such a one or not.
std::string LookOf(const JsonMaterialValue& surface) {
    // "oak" with any index gives "oak"; "default" with index 2 gives "2"; "default" with index 0
    // gives the empty look.
    if (!surface.material_key.empty() && surface.material_key != "default") return surface.material_key;
    return surface.index ? std::to_string(surface.index) : "";
}

// Works on its own copy, because it blanks what must not count before writing the rest as text.
// Adding zero turns -0 into 0, which would otherwise be equal in number but different in text.
std::string LookOf(JsonProductValue product) {
    product.name.clear();
    product.zimbrel_sku.clear();  // default designs may have one, and no snapshot has
    for (Vector3* numbers : {&product.position, &product.eulerAngles}) *numbers += Vector3();  // no "-0"
    return engine::Write(product);
}

/// The name of each piece, and what is seen of it.
using Pieces = std::multiset<std::pair<std::string, std::string>>;

Pieces PiecesOf(const JsonDefaultValue& design) {
    Pieces pieces;
    // A surface without a look is skipped, so that listing it or not makes no difference. The key
    // is put into the look as well, because `Fingerprint` drops the name and must still tell oak
    // on one wall from oak on another.
    for (const JsonMaterialValue& surface : design.materials)
        if (const std::string look = LookOf(surface); !look.empty())
            pieces.emplace(NameOf(surface), surface.object_key + ":" + look);
    for (const JsonProductValue& product : design.products) pieces.emplace(NameOf(product), LookOf(product));
    return pieces;
}

}  // namespace

JsonDefaultValue JsonDefaultValue::CreateFromJSON(std::string_view text) {
    auto design = Read<JsonDefaultValue>(text, Form::Database);
    NameProducts(design);
    // The fingerprint serves as the edit's key, so devices that read the same old design arrive at
    // the same one.
    if (design.edits.empty()) design.edits = {Fingerprint(design)};
    return design;
}

void NameProducts(JsonDefaultValue& design) {
    std::set<std::string> taken;
    // All existing names are collected first, so that a new one cannot clash with a piece further
    // down. With "A1/0" taken, two unnamed products of SKU "A1" become "A1/1" and "A1/2". The
    // result depends on the order of the list.
    for (const JsonProductValue& product : design.products) taken.insert(product.name);
    for (JsonProductValue& product : design.products)
        for (int number = 0; product.name.empty(); ++number)
            if (const auto [name, isFree] = taken.insert(fmt::format("{}/{}", product.original_sku, number)); isFree)
                product.name = *name;
}

std::set<std::string> Differences(const JsonDefaultValue& a, const JsonDefaultValue& b) {
    std::vector<Pieces::value_type> pieces;
    // Both inputs must be sorted, which a multiset is. A piece that has moved turns up twice, with
    // its old and its new look, and the set below makes one name of it.
    std::ranges::set_symmetric_difference(PiecesOf(a), PiecesOf(b), std::back_inserter(pieces));
    std::set<std::string> names;
    for (const auto& [name, look] : pieces) names.insert(name);
    return names;
}

JsonDefaultValue JoinDesigns(const JsonDefaultValue& stored, const JsonDefaultValue& ours,
                             const std::function<bool(const std::string&)>& isOurs) {
    const auto join = [&](auto theirs, const auto& own) {
        // Takes all our pieces out of the stored list first. One that `ours` no longer has is not
        // added again below, which is how a deletion gets through.
        std::erase_if(theirs, [&](const auto& piece) { return isOurs(NameOf(piece)); });
        const auto placeIn = [](const auto& pieces, const auto& piece) {
            const auto isIt = [&](const auto& other) { return NameOf(other) == NameOf(piece); };
            return std::ranges::find_if(pieces, isIt) - pieces.begin();
        };
        // Besides our pieces, a surface with an empty look is added if the stored list lacks it. A
        // product's look is never empty, so that case concerns surfaces only.
        for (const auto& piece : own)
            if (isOurs(NameOf(piece)) || (LookOf(piece).empty() && placeIn(theirs, piece) == theirs.Count()))
                theirs.push_back(piece);
        // Follows the order of `ours`; pieces that it lacks share the place past its end and keep
        // their stored order. Stored A, B, C and ours C, A, D, with A and D being ours, give C, A,
        // D, B.
        std::ranges::stable_sort(theirs, {}, [&](const auto& piece) { return placeIn(own, piece); });
        return theirs;
    };
    // Date, user and data key come from `ours`, but the edits stay those of `stored`.
    JsonDefaultValue joined = ours;
    joined.materials = join(stored.materials, ours.materials);
    joined.products = join(stored.products, ours.products);
    joined.edits = stored.edits;
    return joined;
}

std::string Fingerprint(const JsonDefaultValue& design) {
    std::vector<std::string> looks;
    for (const auto& [name, look] : PiecesOf(design)) looks.push_back(look);
    // The pieces come sorted by name, and names must not count, so the looks are put into an order
    // of their own before hashing.
    std::ranges::sort(looks);
    return engine::ContentHash(engine::AsBytes(engine::Join(looks, "\n")));
}

JsonSaveValue JsonSaveValue::CreateFromJSON(std::string_view text) { return Read<JsonSaveValue>(text, Form::Database); }

JsonSaveAs JsonSaveAs::CreateFromJSON(std::string_view text) { return Read<JsonSaveAs>(text, Form::Database); }

JsonTaskSaveAs JsonTaskSaveAs::CreateFromJSON(std::string_view text) {
    return Read<JsonTaskSaveAs>(text, Form::Database);
}

JsonDicTaskSaveAs JsonDicTaskSaveAs::CreateFromJSON(std::string_view text) {
    return Read<JsonDicTaskSaveAs>(text, Form::Database);
}

JsonCardInfo JsonCardInfo::CreateFromJSON(std::string_view text) { return Read<JsonCardInfo>(text, Form::Database); }

JsonUserValue JsonUserValue::CreateFromJSON(std::string_view text) { return Read<JsonUserValue>(text, Form::Database); }
