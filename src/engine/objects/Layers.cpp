/*
 * Keeps one table of 32 names, indexed by layer number, and answers lookups in both directions
 * from it.
 */
#include "engine/objects/Layers.h"

#include <array>

namespace engine {

static constinit std::array<std::string_view, 32> layerNames{"Default", "", "", "", "", "UI"};

KnownLayers::KnownLayers(std::initializer_list<std::pair<int, std::string_view>> names) {
    // Only the view is stored, so the characters must outlive the table, as a literal's do.
    for (const auto& [layer, name] : names) layerNames.at(layer) = name;
}

int LayerNamed(std::string_view name) {
    const auto found = std::ranges::find(layerNames, name);
    // Unnamed layers hold an empty string, so without the first test an empty name would find
    // layer 1.
    return name.empty() || found == layerNames.end() ? -1 : int(found - layerNames.begin());
}

std::string LayerName(int layer) {
    return layer >= 0 && layer < std::ssize(layerNames) ? std::string(layerNames[layer]) : "";
}

LayerMask LayerMask::Of(std::initializer_list<std::string_view> names) {
    LayerMask mask;
    for (const std::string_view name : names) {
        if (LayerNamed(name) < 0) throw std::invalid_argument("no layer is called '" + std::string(name) + "'");
        mask = mask | Only(LayerNamed(name));
    }
    return mask;
}

}  // namespace engine
