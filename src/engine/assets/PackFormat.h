/// A pack's file, as its writer and its reader know it:
///
///     "Zimbrel1"                   8 bytes
///     length of the index          8 bytes, little end first
///     ContentHash of the index     32 bytes
///     the index                    a PackIndex as JSON
///     the assets                   each compressed by itself, in the order of the index
///
/// An asset is the length of its fields, these as JSON, and its payload. Fields name other assets by their place in
/// the index, which is always before their own.
#pragma once
#include "engine/records/Record.h"

namespace engine {

inline constexpr std::string_view packMark = "Zimbrel1";
inline constexpr std::int64_t largestAsset = 1 << 30;  ///< bytes

struct PackEntry {
    std::string name, type;
    std::string hash;  ///< of its compressed bytes
    std::int64_t packedLength = 0, length = 0;
    FIELDS(name, type, hash, packedLength, length)
};

struct PackIndex {
    List<PackEntry> entries;
    List<int> listed;  ///< those that can be asked for, in their order; the others are parts of these
    FIELDS(entries, listed)
};

}  // namespace engine
