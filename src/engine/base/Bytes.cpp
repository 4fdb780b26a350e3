/*
 * Hashes bytes with the 128-bit XXH3, at once or piece by piece, and holds the appending and
 * checked taking on which ByteWriter and ByteReader rest.
 */
#include "engine/base/Bytes.h"

#define XXH_INLINE_ALL
#include <fmt/format.h>
#include <xxhash.h>

#include <stdexcept>

namespace engine {

// Padded with zeros, so the text is always 32 digits; pack files count on that fixed length.
static std::string Digits(XXH128_hash_t hash) { return fmt::format("{:016x}{:016x}", hash.high64, hash.low64); }

std::string ContentHash(ByteView bytes) { return Digits(XXH3_128bits(bytes.data(), bytes.size())); }

struct ContentHasher::State : XXH3_state_t {};

ContentHasher::ContentHasher() : state(std::make_shared<State>()) { XXH3_128bits_reset(state.get()); }
void ContentHasher::Add(ByteView bytes) { XXH3_128bits_update(state.get(), bytes.data(), bytes.size()); }
std::string ContentHasher::Text() const { return Digits(XXH3_128bits_digest(state.get())); }

void ByteWriter::Append(const void* data, std::size_t size) {
    const auto* first = static_cast<const std::uint8_t*>(data);
    bytes.insert(bytes.end(), first, first + size);
}

ByteView ByteReader::Take(std::uint64_t count, std::size_t each) {
    // Dividing avoids the overflow that count * each could have. With 10 bytes left and 4 each, a
    // count of 3 exceeds 2 and throws.
    if (count > rest.size() / each) throw std::runtime_error("the data ends too early");
    const ByteView taken = rest.first(count * each);
    rest = rest.subspan(taken.size());
    return taken;
}

}  // namespace engine
