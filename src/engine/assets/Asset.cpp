/*
 * Keeps one table for the whole program that tells, for a C++ class, how packs name, create and
 * fill its assets. KnownAsset objects fill it through Register; reading a pack asks by name,
 * writing one asks by type.
 */
#include "engine/assets/Asset.h"

#include <fmt/format.h>

#include <typeindex>
#include <unordered_map>

namespace engine {

static std::unordered_map<std::type_index, AssetClass>& AllClasses() {
    // Made on first use, so a KnownAsset in another source file may register before this file's
    // own statics exist.
    [[clang::no_destroy]] static std::unordered_map<std::type_index, AssetClass> all;
    return all;
}

static const KnownAsset<TextAsset> knownText;

void AssetClass::Register(const std::type_info& type, AssetClass known) {
    const std::string name = NameOf(type);
    // `game::PromoteSO` becomes `PromoteSO`. Without a colon, rfind gives npos, and npos + 1 is 0,
    // which keeps the whole name.
    known.name = name.substr(name.rfind(':') + 1);
    AllClasses().try_emplace(type, std::move(known));
}

const AssetClass& AssetClass::Named(std::string_view name) {
    for (const auto& [type, known] : AllClasses())
        if (known.name == name) return known;
    throw std::invalid_argument(fmt::format("the program has no kind of asset '{}'", name));
}

const AssetClass& AssetClass::Of(const std::type_info& type) {
    const auto known = AllClasses().find(type);
    if (known != AllClasses().end()) return known->second;
    throw std::invalid_argument(
        fmt::format("packs do not know {0}: its source file lacks engine::KnownAsset<{0}>", NameOf(type)));
}

}  // namespace engine
