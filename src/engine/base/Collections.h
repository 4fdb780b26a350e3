/// Lists, dictionaries and shared records that check their use: a wrong index, a missing key and a record that was
/// never set throw, so that the task ends there and all else goes on. Records may hold them.
#pragma once
#include <algorithm>
#include <bit>
#include <cstdint>
#include <functional>
#include <memory>
#include <stdexcept>
#include <string>
#include <string_view>
#include <typeinfo>
#include <utility>
#include <vector>

namespace engine {

/// The name of a class as it is written, with its namespace.
std::string NameOf(const std::type_info& type);

/// For who uses a reference that leads nowhere. `pointer` is the type of a pointer to what was expected, since that
/// class itself may only be declared.
[[noreturn, gnu::cold]] void ThrowNone(const std::type_info& pointer);

/// A record or an asset that several holders see and change. Using none throws.
template <class T> class Shared : public std::shared_ptr<T> {
public:
    Shared(std::nullptr_t = nullptr) {}
    template <class U>
        requires std::is_convertible_v<U*, T*>
    Shared(std::shared_ptr<U> record) : std::shared_ptr<T>(std::move(record)) {}

    T* operator->() const { return &**this; }
    T& operator*() const {
        if (!*this) ThrowNone(typeid(T*));
        return *this->get();
    }
    /// This one seen as another class; none if it is not one.
    template <class U> Shared<U> As() const { return std::dynamic_pointer_cast<U>(*this); }
};

template <class T, class... Arguments> Shared<T> MakeShared(Arguments&&... arguments) {
    return std::make_shared<T>(std::forward<Arguments>(arguments)...);
}

/// A yes or no in a list: std::vector<bool> holds bits, and nothing can refer to a bit.
struct Flag {
    bool value;
    Flag(bool value = false) : value(value) {}
    operator bool&() { return value; }
    operator const bool&() const { return value; }
};

/// A vector whose indexes are checked.
template <class T> class List : public std::vector<std::conditional_t<std::is_same_v<T, bool>, Flag, T>> {
    using Vector = std::vector<std::conditional_t<std::is_same_v<T, bool>, Flag, T>>;

public:
    using Vector::Vector;
    List() = default;
    List(Vector items) : Vector(std::move(items)) {}

    int Count() const { return int(this->size()); }
    auto& operator[](std::size_t index) { return this->at(index); }
    auto& operator[](std::size_t index) const { return this->at(index); }
    auto& front() { return this->at(0); }
    auto& front() const { return this->at(0); }
    auto& back() { return this->at(this->size() - 1); }
    auto& back() const { return this->at(this->size() - 1); }
    void pop_back() { RemoveAt(this->size() - 1); }
    void RemoveAt(std::size_t index) { this->erase(this->begin() + (&this->at(index) - this->data())); }
    /// `index` may be Count().
    void Insert(std::size_t index, T item) {
        if (index > this->size()) throw std::out_of_range("a list has no such place to insert at");
        this->insert(this->begin() + index, std::move(item));
    }
    /// -1 where it is not there.
    int IndexOf(const auto& item) const {
        const auto found = std::find(this->begin(), this->end(), item);
        return found == this->end() ? -1 : int(found - this->begin());
    }
    bool Contains(const auto& item) const { return IndexOf(item) >= 0; }
    /// The first that equals it; false where none does.
    bool Remove(const auto& item) {
        const int index = IndexOf(item);
        if (index >= 0) RemoveAt(index);
        return index >= 0;
    }
};

[[noreturn, gnu::cold]] void ThrowKeyTwice();
[[noreturn, gnu::cold]] void ThrowKeyMissing();

/// The keys of a dictionary, each in a slot of its own. Apart from the values, so that it is compiled once a key type.
template <class K> class KeySlots {
public:
    using View = std::conditional_t<std::is_same_v<K, std::string>, std::string_view, K>;
    static constexpr std::uint32_t none = 0x7fffffff;

    std::vector<K> keys;  ///< by slot; a freed slot holds a fresh key

    std::size_t Count() const { return keys.size() - freedCount; }
    bool IsUsed(std::size_t slot) const { return !(next[slot] & freed); }
    std::uint32_t Find(View key) const {
        auto slot = heads.empty() ? none : heads[Chain(key)];
        while (slot != none && keys[slot] != key) slot = next[slot];
        return slot;
    }
    std::uint32_t Add(K key) {
        if (Find(key) != none) ThrowKeyTwice();
        auto slot = lastFreed;
        if (slot != none) {
            lastFreed = next[slot] & ~freed;
            freedCount--;
            keys[slot] = std::move(key);
        } else {
            slot = std::uint32_t(keys.size());
            keys.push_back(std::move(key));
            next.push_back(none);
        }
        if (keys.size() > heads.size()) BuildIndex();
        else Link(slot);
        return slot;
    }
    void Remove(std::uint32_t slot) {
        auto* link = &heads[Chain(keys[slot])];
        while (*link != slot) link = &next[*link];
        *link = next[slot];
        next[slot] = std::exchange(lastFreed, slot) | freed;
        freedCount++;
        keys[slot] = K{};
    }
    /// Takes over `keys` that were filled from outside.
    void Adopt() {
        next.assign(keys.size(), none);
        BuildIndex();
        for (std::uint32_t slot = 0; slot < keys.size(); slot++)
            if (Find(keys[slot]) != slot) ThrowKeyTwice();
    }

    void BuildIndex() {
        heads.assign(std::bit_ceil(keys.size() * 2 + 8), none);
        for (std::uint32_t slot = 0; slot < keys.size(); slot++)
            if (IsUsed(slot)) Link(slot);
    }

private:
    static constexpr std::uint32_t freed = 0x80000000;  ///< marks a freed slot in `next`
    std::vector<std::uint32_t> heads;                   ///< the first slot of each chain of keys with like hashes
    std::vector<std::uint32_t> next;                    ///< by slot: the next in its chain, or the one freed before it
    std::uint32_t lastFreed = none, freedCount = 0;

    std::size_t Chain(View key) const { return std::hash<View>{}(key) & (heads.size() - 1); }
    void Link(std::uint32_t slot) { next[slot] = std::exchange(heads[Chain(keys[slot])], slot); }
};

/// Keeps the order in which keys were added; an added key takes the slot freed last.
/// A reference to a value holds until the next Add.
template <class K, class V> class Dictionary {
public:
    using View = typename KeySlots<K>::View;
    template <class Owner, class Value> struct Iterator {
        struct Entry {
            const K& key;
            Value& value;
        };
        Owner* owner;
        std::size_t slot;
        Entry operator*() const { return {owner->slots.keys[slot], owner->values[slot]}; }
        /// Asks each time: a loop that clears the dictionary just ends.
        bool operator==(std::default_sentinel_t) const { return slot >= owner->values.size(); }
        Iterator& operator++() { return slot++, SkipFreed(); }
        Iterator& SkipFreed() {
            while (slot < owner->values.size() && !owner->slots.IsUsed(slot)) slot++;
            return *this;
        }
    };

    Dictionary() = default;
    Dictionary(std::initializer_list<std::pair<K, V>> entries) {
        for (const auto& [key, value] : entries) Add(key, value);
    }

    int Count() const { return int(slots.Count()); }
    bool IsEmpty() const { return Count() == 0; }
    void Clear() { *this = {}; }
    bool ContainsKey(View key) const { return slots.Find(key) != slots.none; }
    /// Its value, or null.
    V* Find(View key) {
        const auto slot = slots.Find(key);
        return slot == slots.none ? nullptr : &static_cast<V&>(values[slot]);
    }
    const V* Find(View key) const { return const_cast<Dictionary&>(*this).Find(key); }
    V& operator[](View key) {
        if (V* value = Find(key)) return *value;
        ThrowKeyMissing();
    }
    const V& operator[](View key) const { return const_cast<Dictionary&>(*this)[key]; }
    V& Add(K key, V value = {}) {
        const auto slot = slots.Add(std::move(key));
        if (slot == values.size()) values.emplace_back();
        V& place = values[slot];
        return place = std::move(value);
    }
    /// Adds it, or replaces the value that is there.
    V& Set(K key, V value) {
        V* present = Find(key);
        return present ? *present = std::move(value) : Add(std::move(key), std::move(value));
    }
    bool Remove(View key) {
        const auto slot = slots.Find(key);
        if (slot == slots.none) return false;
        slots.Remove(slot);
        values[slot] = V{};
        return true;
    }
    auto begin() { return Iterator<Dictionary, V>{this, 0}.SkipFreed(); }
    auto begin() const { return Iterator<const Dictionary, const V>{this, 0}.SkipFreed(); }
    std::default_sentinel_t end() const { return {}; }
    /// Copies, in their order: for a loop that changes the dictionary or waits.
    List<K> Keys() const {
        List<K> all;
        for (const auto& entry : *this) all.push_back(entry.key);
        return all;
    }
    List<V> Values() const {
        List<V> all;
        for (const auto& entry : *this) all.push_back(entry.value);
        return all;
    }
    void ListFields(auto& list) const { list.Add("keys, values", slots.keys, values); }

private:
    template <class> friend struct Describe;
    KeySlots<K> slots;
    std::vector<std::conditional_t<std::is_same_v<V, bool>, Flag, V>> values;
};

}  // namespace engine
