/// Raw data, its hash, and plain values laid into it one after the other.
#pragma once
#include <cstdint>
#include <cstring>
#include <memory>
#include <span>
#include <string>
#include <string_view>
#include <type_traits>
#include <vector>

namespace engine {

using Bytes = std::vector<std::uint8_t>;
using ByteView = std::span<const std::uint8_t>;

inline ByteView AsBytes(std::string_view text) {
    return {reinterpret_cast<const std::uint8_t*>(text.data()), text.size()};
}
inline std::string_view AsText(ByteView bytes) { return {reinterpret_cast<const char*>(bytes.data()), bytes.size()}; }
inline Bytes ToBytes(std::string_view text) { return {text.begin(), text.end()}; }

/// 32 hexadecimal digits that tell contents apart. It shows damage, and is no defence against forgery.
std::string ContentHash(ByteView bytes);

/// The ContentHash of data that comes bit by bit.
class ContentHasher {
public:
    ContentHasher();
    void Add(ByteView bytes);
    std::string Text() const;

private:
    struct State;
    std::shared_ptr<State> state;
};

template <class T>
concept Plain = std::is_trivially_copyable_v<T>;

/// Values must have no padding, or the same data gives other bytes each time.
class ByteWriter {
public:
    Bytes bytes;

    template <Plain T> void Write(const T& value) { Append(&value, sizeof value); }
    /// With its length before it.
    template <Plain T> void WriteList(const std::vector<T>& list) {
        Write(std::uint64_t(list.size()));
        Append(list.data(), list.size() * sizeof(T));
    }
    void Append(const void* data, std::size_t size);
};

/// Reads what a ByteWriter wrote. Reading past the end throws.
class ByteReader {
public:
    explicit ByteReader(ByteView bytes) : rest(bytes) {}

    template <Plain T> T Read() {
        T value;
        std::memcpy(static_cast<void*>(&value), Take(1, sizeof value).data(), sizeof value);
        return value;
    }
    template <Plain T> std::vector<T> ReadList() {
        const ByteView items = Take(Read<std::uint64_t>(), sizeof(T));
        std::vector<T> list(items.size() / sizeof(T));
        if (!list.empty()) std::memcpy(static_cast<void*>(list.data()), items.data(), items.size());
        return list;
    }
    ByteView Take(std::uint64_t count, std::size_t each = 1);
    ByteView Rest() const { return rest; }

private:
    ByteView rest;
};

}  // namespace engine
