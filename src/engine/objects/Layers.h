/// The 32 layers that objects lie on, by number and by name.
#pragma once
#include "engine/records/Record.h"

namespace engine {

/// Gives layers their names, by one line in a source file: `static const engine::KnownLayers known{{8, "Wall"}};`
/// Layer 0 is "Default", 5 is "UI".
struct KnownLayers {
    KnownLayers(std::initializer_list<std::pair<int, std::string_view>> names);
};

/// -1 where no layer has that name.
int LayerNamed(std::string_view name);
/// Empty where it has none.
std::string LayerName(int layer);

/// A set of layers. Scene files write it as a list of names, or `all`.
struct LayerMask {
    int bits = 0;
    FIELDS(bits)

    static constexpr LayerMask All() { return {-1}; }
    static constexpr LayerMask Only(int layer) { return {layer >= 0 && layer < 32 ? int(1u << layer) : 0}; }
    /// Throws for a name that no layer has.
    static LayerMask Of(std::initializer_list<std::string_view> names);

    constexpr bool Has(int layer) const { return (bits & Only(layer).bits) != 0; }
    constexpr LayerMask operator|(LayerMask other) const { return {bits | other.bits}; }
    constexpr LayerMask operator&(LayerMask other) const { return {bits & other.bits}; }
    constexpr LayerMask operator~() const { return {~bits}; }
    bool operator==(const LayerMask&) const = default;
};

}  // namespace engine
