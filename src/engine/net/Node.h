/// A JSON tree as the realtime database sees it: names with values below them, and nothing empty is kept.
///
///     Node rooms = Node::Parse(R"({"kitchen": {"status": "new"}, "hall": {}})");
///     rooms.Set(PathOf("kitchen/status"), Node::Of("Done"));
///     rooms.Json();  // {"kitchen":{"status":"Done"}}
#pragma once
#include <cstdint>
#include <memory>
#include <span>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

namespace engine {

using NodePath = std::vector<std::string>;
using NodeNames = std::span<const std::string>;

/// "task/-Nx1/status" in its names; "" is the root. Throws std::invalid_argument for an empty or forbidden name.
NodePath PathOf(std::string_view text);
/// The path of a text that counts from `start`.
NodePath PathBelow(NodePath start, std::string_view text);
/// Whether `path` is `start` or lies below it.
bool IsWithin(NodeNames path, NodeNames start);

/// A value. Copies are cheap: they share what stands below them until one of them changes.
class Node {
public:
    /// Whole-number names first, by value, then the others by their text.
    struct Order {
        bool operator()(std::string_view a, std::string_view b) const;
    };
    using Children = std::vector<std::pair<std::string, Node>>;  ///< in that order

    static constexpr std::size_t deepest = 32;  ///< levels from the root of a database to a value

    Node() = default;  ///< none: nothing is there
    /// Throws std::invalid_argument. Level `nulls` holds changes: its names may be paths, and null is kept. Set
    /// somewhere, that removes what is there.
    static Node Parse(std::string_view json, std::size_t nulls = 0, std::size_t levels = deepest);
    static Node Of(std::string_view text);
    static Node Of(const char* text) { return Of(std::string_view(text)); }
    static Node Of(double number);
    static Node Of(std::int64_t number);
    static Node Of(int number) { return Of(std::int64_t(number)); }
    static Node Of(bool value);

    bool IsNone() const { return value.empty() && !children; }
    bool IsText() const { return value.starts_with('"'); }
    /// Lists are stored as names 0, 1, ...; a node counts as one when more than half of its places are filled.
    bool IsList() const;
    const Children& All() const;           ///< empty for a single value
    const Node& At(NodeNames path) const;  ///< none where nothing is there
    const Node& At(const std::string& name) const { return At(NodeNames(&name, 1)); }
    void Set(NodeNames path, Node to);  ///< setting none removes, with all that is empty then
    void Set(const std::string& name, Node to) { Set(NodeNames(&name, 1), std::move(to)); }
    /// Sets many places at once, none of which lies within another. Children that stay are moved once, not each time.
    void Set(std::vector<std::pair<NodePath, Node>> changes);
    std::string Json() const;  ///< "null" for none
    std::string Text() const;  ///< a text as it is, any other value as its JSON, none as ""
    bool operator==(const Node& other) const;

private:
    friend class NodeBuilder;
    void Write(std::string& json) const;
    void ChangeChild(const std::string& name, const auto& change);
    void Merge(std::span<const std::pair<NodePath, Node>> sorted, std::size_t depth);

    std::string value;                   ///< a single value as JSON spells it, always in the same way
    std::shared_ptr<Children> children;  ///< never an empty list
};

/// The children whose own child `name` equals a value; without a name, all of them.
struct NodeQuery {
    std::string name = {};
    Node value = {};

    bool IsAll() const { return name.empty(); }
    bool Holds(const Node& child) const { return IsAll() || child.At(name) == value; }
    Node Filter(const Node& node) const;
    bool operator==(const NodeQuery&) const = default;
};

/// Keys for new children: 20 characters that sort by time.
class PushKeys {
public:
    std::string Next();
    std::string Next(std::uint64_t milliseconds);

private:
    std::uint64_t last = 0;
    std::string random;
};

}  // namespace engine
