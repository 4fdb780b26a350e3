/*
 * Reads, changes, compares and writes trees of JSON. A node holds either the JSON text of a plain
 * value or a list of children, or neither and is then none; none children are dropped, so an empty
 * object is none as well. NodeBuilder builds the tree from the leaves up while Parse runs, and Set
 * and Merge go down by path. Lists may be shared between trees, so a change copies those on its
 * way first. Lookup, merging and the choice between list and object all rely on children being
 * sorted by Node::Order, without duplicates. PushKeys makes keys whose bytes sort in the order
 * they were made.
 */
#include "engine/net/Node.h"

#include <algorithm>
#include <boost/json/basic_parser_impl.hpp>
#include <boost/json/parse.hpp>
#include <boost/json/serialize.hpp>
#include <charconv>
#include <chrono>
#include <cmath>
#include <optional>
#include <random>
#include <stdexcept>

namespace engine {

constexpr std::size_t longestName = 768;  ///< bytes

static void CheckName(std::string_view name) {
    static constexpr std::string_view forbidden = ".$#[]/";
    // Taken as unsigned, the bytes of UTF-8 letters lie above 127 and pass. As signed ones they
    // would be negative and look like control characters.
    const auto isForbidden = [](unsigned char c) {
        return c < 32 || c == 127 || forbidden.find(char(c)) != forbidden.npos;
    };
    if (name.empty() || name.size() > longestName || std::ranges::any_of(name, isForbidden))
        throw std::invalid_argument("a name is empty, too long or holds one of . $ # [ ] /");
}

NodePath PathOf(std::string_view text) {
    NodePath path;
    // "a/b" gives two names and an empty text the empty path. "/a" and "a//b" fail in CheckName by
    // an empty name.
    while (!text.empty()) {
        const auto end = text.find('/');
        path.emplace_back(text.substr(0, end));
        CheckName(path.back());
        // After "a/" nothing would be left and the loop would end as if the path were "a", so the
        // ending is caught here. The text is not empty at this point, so the subtraction cannot
        // wrap.
        if (end == text.size() - 1) throw std::invalid_argument("a path ends with /");
        text.remove_prefix(end == text.npos ? text.size() : end + 1);
    }
    if (path.size() > Node::deepest) throw std::invalid_argument("a path is too deep");
    return path;
}

NodePath PathBelow(NodePath start, std::string_view text) {
    for (std::string& name : PathOf(text)) start.push_back(std::move(name));
    return start;
}

bool IsWithin(NodeNames path, NodeNames start) {
    // The sizes are compared first, since std::equal would otherwise read beyond a shorter `path`.
    return path.size() >= start.size() && std::equal(start.begin(), start.end(), path.begin());
}

/// "7" and "-7", but not "07" or "+7".
static std::optional<int> WholeNumber(std::string_view name) {
    const auto digits = name.substr(name.starts_with('-'));
    if (digits.empty() || digits[0] < '0' || digits[0] > '9') return {};
    int number = 0;
    const auto [end, error] = std::from_chars(name.data(), name.data() + name.size(), number);
    // Refuses what is no int in its plain form: "12a" has a rest, "99999999999" does not fit, "07"
    // and "-0" begin with a zero. So two names with the same number are the same text, which Order
    // relies on.
    if (error != std::errc() || end != name.data() + name.size() || (digits[0] == '0' && name != "0")) return {};
    return number;
}

// Whole numbers come first and by value, then all other names by their bytes: "-1", "2", "10",
// "a". IsList depends on the numbers standing in front.
bool Node::Order::operator()(std::string_view a, std::string_view b) const {
    const auto first = WholeNumber(a), second = WholeNumber(b);
    if (first && second) return *first < *second;
    return first || second ? first.has_value() : a < b;
}

/// What boost::json::basic_parser calls. Texts with escapes come in parts.
class NodeBuilder {
public:
    explicit NodeBuilder(std::size_t nulls) : nulls(nulls) {}
    Node root;
    std::string reason;

    using Error = boost::json::error_code;
    using View = boost::json::string_view;
    // The greatest size there is, which switches Boost's own limits off.
    static constexpr std::size_t max_object_size = -1, max_array_size = -1, max_key_size = -1, max_string_size = -1;
    bool on_document_begin(Error&) { return true; }
    bool on_document_end(Error&) { return true; }
    bool on_object_begin(Error&) { return Begin(false); }
    bool on_object_end(std::size_t, Error&) { return End(); }
    bool on_array_begin(Error&) { return Begin(true); }
    bool on_array_end(std::size_t, Error&) { return End(); }
    bool on_key_part(View part, std::size_t, Error&) { return Keep(part); }
    bool on_key(View last, std::size_t, Error& error) {
        // The name waits in its level until the value is complete and Add takes it.
        open.back().name = std::exchange(parts, {}).append(last.data(), last.size());
        try {
            // Keys at the depth `nulls` may be whole paths such as "a/b"; elsewhere a key is a
            // single name. PathOf checks each part and lets only the empty text through, which
            // CheckName then refuses.
            if (open.size() != nulls || PathOf(open.back().name).empty()) CheckName(open.back().name);
        } catch (const std::exception& e) {
            // The parser passes on an error code only. The words are kept here, and Parse prefers
            // them to Boost's.
            reason = e.what();
            error = boost::json::error::exception;
        }
        return !error;
    }
    bool on_string_part(View part, std::size_t, Error&) { return Keep(part); }
    bool on_string(View last, std::size_t, Error&) {
        return Add(Node::Of(std::string_view(std::exchange(parts, {}).append(last.data(), last.size()))));
    }
    bool on_number_part(View, Error&) { return true; }
    bool on_int64(std::int64_t number, View, Error&) { return Add(Node::Of(number)); }
    // Boost calls this for whole numbers too great for a signed 64-bit integer. As a double such a
    // number can lose its last digits.
    bool on_uint64(std::uint64_t number, View, Error&) { return Add(Node::Of(double(number))); }
    bool on_double(double number, View text, Error& error) {
        std::from_chars(text.data(), text.data() + text.size(), number);  // Boost's own can be off by its last bit
        if (!std::isfinite(number)) error = boost::json::error::exponent_overflow;
        return !error && Add(Node::Of(number));
    }
    bool on_bool(bool value, Error&) { return Add(Node::Of(value)); }
    bool on_null(Error&) { return Add({}); }
    bool on_comment_part(View, Error&) { return true; }
    bool on_comment(View, Error&) { return true; }

private:
    struct Level {
        bool isList;
        std::size_t count = 0;
        std::string name = {};
        Node::Children children = {};
    };
    bool Keep(View part) {
        parts.append(part.data(), part.size());
        return true;
    }
    bool Begin(bool isList) {
        open.push_back({isList});
        return true;
    }
    bool End() {
        Node::Children children = std::move(open.back().children);
        open.pop_back();
        const auto isBefore = [](const auto& a, const auto& b) { return Node::Order()(a.first, b.first); };
        // Sorted input costs one pass and no sort. The sort must be stable, because the next step
        // goes by which duplicate came last in the text.
        if (!std::ranges::is_sorted(children, isBefore)) std::ranges::stable_sort(children, isBefore);
        const auto isSame = [](const auto& a, const auto& b) { return a.first == b.first; };
        // Run from the back, std::unique keeps the last of equal names and gathers what it keeps
        // at the end. From a=1, a=2, b=3 remain a=2 and b=3, and the leftover in front is erased.
        children.erase(children.begin(),
                       std::unique(children.rbegin(), children.rend(), isSame).base());  // the last one holds
        Node done;
        // An empty list or object gets no children, so it is none and vanishes from its parent.
        if (!children.empty()) done.children = std::make_shared<Node::Children>(std::move(children));
        return Add(std::move(done));
    }
    bool Add(Node node) {
        if (open.empty()) {
            root = std::move(node);
            return true;
        }
        Level& level = open.back();
        // Nulls are counted too, so the places stay right: [5,null,7] gives children "0" and "2".
        if (level.isList) level.name = std::to_string(level.count++);
        // At this one depth a null must survive, because there it stands for a removal, which Set
        // later carries out. With `nulls` 1, {"a":null} keeps a child "a"; with 0 no null is kept.
        if (node.IsNone() && open.size() == nulls) node.value = "null";
        if (!node.IsNone()) level.children.emplace_back(std::move(level.name), std::move(node));
        return true;
    }
    const std::size_t nulls;
    std::vector<Level> open;
    std::string parts;
};

Node Node::Parse(std::string_view json, std::size_t nulls, std::size_t levels) {
    boost::json::parse_options options;
    options.max_depth = levels;
    boost::json::basic_parser<NodeBuilder> parser(options, nulls);
    NodeBuilder::Error error;
    // `false` says that no more text follows, so an unfinished document is an error. The parser
    // stops after the first value, and the rest may only be blanks.
    const auto end = parser.write_some(false, json.data(), json.size(), error);
    const std::string& reason = parser.handler().reason;
    if (error) throw std::invalid_argument(reason.empty() ? "no JSON: " + error.message() : reason);
    if (json.find_first_not_of(" \t\r\n", end) != json.npos) throw std::invalid_argument("more text after the JSON");
    return std::move(parser.handler().root);
}

Node Node::Of(std::string_view text) {
    Node node;
    // The value is kept as finished JSON, quotes and escapes included, so Write can append it as
    // it is.
    node.value = boost::json::serialize(boost::json::string_view(text.data(), text.size()));
    return node;
}
Node Node::Of(std::int64_t number) {
    Node node;
    node.value = std::to_string(number);
    return node;
}
Node Node::Of(double number) {
    if (!std::isfinite(number)) throw std::invalid_argument("JSON has no such number");
    char text[32];
    Node node;
    // Writes the shortest text that reads back as the same number; 32 characters hold the longest.
    // Minus zero becomes 0, and 1.0 becomes "1" as for an integer, since nodes are compared by
    // these texts.
    node.value.assign(text, std::to_chars(text, std::end(text), number == 0 ? 0 : number).ptr);
    return node;
}
Node Node::Of(bool value) {
    Node node;
    node.value = value ? "true" : "false";
    return node;
}

const Node::Children& Node::All() const {
    static const Children none;
    return children ? *children : none;
}

// Finds the child of that name or, where there is none, the place at which it must be inserted to
// keep the order. Callers have to compare the name themselves.
static auto Place(auto& children, const std::string& name) {
    return std::ranges::lower_bound(children, name, Node::Order(),
                                    [](const auto& child) -> auto& { return child.first; });
}

// The result refers into this tree, or to a shared none where the path leads nowhere. It is good
// only until the tree changes.
const Node& Node::At(NodeNames path) const {
    static const Node none;
    const Node* node = this;
    for (const auto& name : path) {
        const auto& children = node->All();
        const auto child = Place(children, name);
        if (child == children.end() || child->first != name) return none;
        node = &child->second;
    }
    return *node;
}

void Node::Set(NodeNames path, Node to) {
    if (to.value == "null") to = {};
    if (path.empty()) return void(*this = std::move(to));
    // Without this, a removal of something absent would do harm on its way: where "a" is 5,
    // removing "a/b" would make ChangeChild clear the 5.
    if (to.IsNone() && At(path).IsNone()) return;
    ChangeChild(path[0], [&](Node& child) { child.Set(path.subspan(1), std::move(to)); });
}

void Node::ChangeChild(const std::string& name, const auto& change) {
    // A node cannot have both a value and children, so a plain value gives way.
    value.clear();
    if (!children) children = std::make_shared<Children>();
    else if (children.use_count() > 1) children = std::make_shared<Children>(*children);
    auto child = Place(*children, name);
    if (child == children->end() || child->first != name) child = children->emplace(child, name, Node());
    change(child->second);
    // An emptied child goes, and a list without children goes too. As each level does this on the
    // way back up, a removal leaves no empty branches.
    if (child->second.IsNone()) children->erase(child);
    if (children->empty()) children = nullptr;
}

// Takes a set of changes as one. Merge reads a name at each depth from all paths that are still
// together, so no path may appear twice or lie within another.
void Node::Set(std::vector<std::pair<NodePath, Node>> changes) {
    // Removals of what is not there are dropped for the same reason as in the single Set: they
    // would wipe plain values above them.
    std::erase_if(changes, [&](auto& change) {
        if (change.second.value == "null") change.second = {};
        return change.second.IsNone() && At(change.first).IsNone();
    });
    // In this order the changes below one child stand side by side, which Merge needs to cut them
    // into groups.
    std::ranges::sort(changes, [](const auto& a, const auto& b) {
        return std::ranges::lexicographical_compare(a.first, b.first, Order());
    });
    if (!changes.empty()) Merge(changes, 0);
}

void Node::Merge(std::span<const std::pair<NodePath, Node>> sorted, std::size_t depth) {
    if (sorted.size() == 1) return Set(NodeNames(sorted[0].first).subspan(depth), sorted[0].second);
    // The changes are sorted, so if the first and the last agree on this name, all do. Then one
    // child changes and the list need not be built anew.
    if (const std::string& name = sorted.front().first[depth]; name == sorted.back().first[depth])
        return ChangeChild(name, [&](Node& child) { child.Merge(sorted, depth + 1); });
    // Keeps the old list alive while `before` and `kept` point into it.
    const auto held = children;
    const Children& before = All();
    Children after;
    after.reserve(before.size() + sorted.size());
    auto kept = before.begin();
    // Walks the old children and the groups of changes side by side, so many changes cost one pass
    // instead of an insertion each. Children a, c, d with changes at b and c give a, b, the
    // changed c, and d.
    while (!sorted.empty()) {
        const std::string& name = sorted[0].first[depth];
        const auto isElsewhere = [&](const auto& change) { return change.first[depth] != name; };
        const auto here = sorted.first(std::size_t(std::ranges::find_if(sorted, isElsewhere) - sorted.begin()));
        for (; kept != before.end() && Order()(kept->first, name); ++kept) after.push_back(*kept);
        // The copy shares its list with the old child until Merge changes it. A name that is new
        // starts from an empty node.
        Node child = kept != before.end() && kept->first == name ? kept++->second : Node();
        child.Merge(here, depth + 1);
        if (!child.IsNone()) after.emplace_back(name, std::move(child));
        sorted = sorted.subspan(here.size());
    }
    after.insert(after.end(), kept, before.end());
    value.clear();
    children = after.empty() ? nullptr : std::make_shared<Children>(std::move(after));
}

bool Node::IsList() const {
    if (!children) return false;
    // Numbers sort before other names, so if the last name is a number, all are. More than half of
    // the places up to the last must be taken: 0, 2, 3 make a list as 3 < 6, but 0 and 9 an object
    // as 9 >= 4.
    const auto first = WholeNumber(children->front().first), last = WholeNumber(children->back().first);
    return first && last && *first >= 0 && std::size_t(*last) < 2 * children->size();
}

void Node::Write(std::string& json) const {
    if (!children) return void(json += IsNone() ? "null" : value);
    const bool isList = IsList();
    int place = 0;
    json += isList ? '[' : '{';
    for (const auto& [name, child] : *children) {
        if (!isList) json.append(Of(name).value) += ':';
        else
            for (const int number = *WholeNumber(name); place < number; ++place) json += "null,";
        child.Write(json);
        json += ',';
        ++place;
    }
    // Each child has left a comma behind it, and the last one becomes the closing bracket. This
    // works because a list of children is not kept when empty.
    json.back() = isList ? ']' : '}';
}

std::string Node::Json() const {
    std::string json;
    Write(json);
    return json;
}

std::string Node::Text() const {
    // Numbers, truth values and whole trees come back as JSON, and only a text is freed of its
    // quotes and escapes.
    if (!IsText()) return IsNone() ? "" : Json();
    const auto text = boost::json::parse(value);
    return std::string(text.get_string());
}

bool Node::operator==(const Node& other) const {
    // Trees that share one list are equal without a walk through it. Two plain nodes come here as
    // well, as both have no list, and their values decide.
    if (children == other.children) return value == other.value;
    return children && other.children && *children == *other.children;
}

Node NodeQuery::Filter(const Node& node) const {
    if (IsAll()) return node;
    Node found;
    // Only the direct children are tested. A plain value has none, so a query that restricts
    // anything yields none for it.
    for (const auto& [key, child] : node.All())
        if (Holds(child)) found.Set(key, child);
    return found;
}

std::string PushKeys::Next() {
    const auto now = std::chrono::system_clock::now().time_since_epoch();
    return Next(std::uint64_t(std::chrono::duration_cast<std::chrono::milliseconds>(now).count()));
}

// A key has 8 letters of time and then 12 random ones. The letters stand in the order of their
// bytes, so comparing keys as texts compares their times first.
std::string PushKeys::Next(std::uint64_t milliseconds) {
    static constexpr std::string_view letters = "-0123456789ABCDEFGHIJKLMNOPQRSTUVWXYZ_abcdefghijklmnopqrstuvwxyz";
    if (milliseconds > last || random.empty()) {
        last = milliseconds;
        std::random_device source;
        random.resize(12);
        for (char& letter : random) letter = letters[source() % 64];
    } else {  // the same moment, or the clock went back: one more than the last key
        // Counts up as with digits: a "z" at the end turns into "-" and carries to the letter
        // before it. So "az" is followed by "b-".
        std::size_t place = random.size();
        while (place && random[place - 1] == letters.back()) random[--place] = letters[0];
        // Where all twelve were "z", nothing is left to raise, and the time itself moves on by a
        // millisecond. The keys still rise.
        if (place) random[place - 1] = letters[letters.find(random[place - 1]) + 1];
        else ++last;
    }
    std::string key(8, ' ');
    auto time = last;
    // Writes the time in base 64 from the back, filled up with "-", the lowest letter. 65 gives
    // "------00", as both 65 % 64 and 65 / 64 are 1.
    for (int i = 7; i >= 0; --i, time /= 64) key[i] = letters[time % 64];
    return key + random;
}

}  // namespace engine
