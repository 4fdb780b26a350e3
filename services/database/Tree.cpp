#include "services/database/Tree.h"

#include <algorithm>

namespace services {

using engine::IsWithin, engine::NodeNames;

namespace {

constexpr std::size_t mostReplaced = 1000;  ///< so many rows that say nothing any more may stay in the file
/// Bytes of JSON in one row, unless it is a single value. SQLite reads whole neighbours to find a row's place, so a
/// large row makes each small write beside it slow.
constexpr std::size_t longestRow = 64 << 10;

std::string Event(const char* kind, NodeNames below, std::string_view json) {
    std::string path;
    for (const std::string& name : below) path += '/' + name;
    std::string event =
        std::string("event: ") + kind + "\ndata: {\"path\":" + engine::Node::Of(path.empty() ? "/" : path).Json();
    return event.append(",\"data\":").append(json).append("}\n\n");
}

/// Takes a node's JSON from what is `left` of a row, or returns false as soon as that is too little.
bool Fits(const engine::Node& node, std::size_t& left) {
    const std::size_t size = node.All().empty() ? node.Json().size() + 1 : 2;
    if (size > left) return false;
    left -= size;
    return std::ranges::all_of(node.All(), [&](const auto& child) {
        const std::size_t name = child.first.size() + 3;
        return name <= left && Fits(child.second, left -= name);
    });
}

/// Names hold no \1, so in the order of these keys all that lies below a path stands side by side.
std::string KeyOf(NodeNames path) {
    std::string key;
    for (const std::string& name : path) key += '\1' + name;
    return key;
}

Tree::Path PathOfKey(std::string key) {
    std::ranges::replace(key, '\1', '/');
    return engine::PathOf(key.empty() ? "" : key.substr(1));
}

}  // namespace

Tree::Tree(const std::filesystem::path& path)
    : file(path, "CREATE TABLE IF NOT EXISTS writes (path TEXT PRIMARY KEY, number INTEGER, json TEXT) WITHOUT ROWID") {
    Load();
}

void Tree::Write(const Path& path, const Node& value) {
    const std::string json = value.Json();
    Store(path, value);
    root.Set(path, value);
    ForEachWatcher(path, 0, [&](Watcher& watcher) { TellOf(watcher, path, json); });
}

void Tree::Patch(const Path& path, const Node& changes) {
    std::vector<std::pair<Path, Node>> places;
    for (const auto& [below, value] : changes.All()) places.emplace_back(engine::PathBelow(path, below), value);
    for (const auto& [place, value] : places) Store(place, value);
    root.Set(places);
    ForEachWatcherOnTheWay(path, 0, [&](Watcher& watcher) {
        if (watcher.query.IsAll())
            return watcher.tell(Event("patch", NodeNames(path).subspan(watcher.path.size()), changes.Json()));
        for (const auto& [below, value] : changes.All()) TellOf(watcher, engine::PathBelow(path, below), value.Json());
    });
    for (const auto& [place, value] : places)
        ForEachWatcher(place, path.size() + 1, [&](Watcher& watcher) { TellOf(watcher, place, value.Json()); });
}

std::shared_ptr<void> Tree::Watch(Path path, engine::NodeQuery query, Tell tell) {
    const std::string key = KeyOf(path);
    const auto watcher = watchers.emplace(key, Watcher{std::move(path), std::move(query), std::move(tell)});
    TellAll(watcher->second);
    return {&*watcher, [this, watcher](void*) { watchers.erase(watcher); }};
}

/// Those at the first `start` names of the path, at one more, and so on to the whole path.
void Tree::ForEachWatcherOnTheWay(const Path& path, std::size_t start, const auto& tell) {
    for (std::size_t depth = start; depth <= path.size(); ++depth) {
        const auto [first, end] = watchers.equal_range(KeyOf(NodeNames(path).first(depth)));
        for (auto watcher = first; watcher != end; ++watcher) tell(watcher->second);
    }
}

/// The same, and all below the path.
void Tree::ForEachWatcher(const Path& path, std::size_t start, const auto& tell) {
    ForEachWatcherOnTheWay(path, start, tell);
    const std::string key = KeyOf(path);
    const auto end = watchers.lower_bound(key + '\2');
    for (auto watcher = watchers.lower_bound(key + '\1'); watcher != end; ++watcher) tell(watcher->second);
}

void Tree::TellAll(Watcher& watcher) const {
    const Node all = watcher.query.Filter(root.At(watcher.path));
    watcher.shown.clear();
    if (!watcher.query.IsAll())
        for (const auto& [name, child] : all.All()) watcher.shown.insert(name);
    const std::string event = Event("put", {}, all.Json());  // by itself: a large JSON is gone when the event is told
    watcher.tell(event);
}

void Tree::TellOf(Watcher& watcher, const Path& path, const std::string& json) const {
    auto& [here, query, tell, shown] = watcher;
    if (IsWithin(here, path)) return TellAll(watcher);
    if (!IsWithin(path, here)) return;
    const NodeNames below = NodeNames(path).subspan(here.size());
    if (query.IsAll()) return tell(Event("put", below, json));
    const Node& child = root.At(here).At(below[0]);
    const bool isHeld = query.Holds(child), wasHeld = shown.erase(below[0]);
    if (isHeld) shown.insert(below[0]);
    if (isHeld || wasHeld) tell(Event("put", below.first(1), isHeld ? child.Json() : "null"));
}

void Tree::Store(const Path& path, const Node& value) {
    const bool isRemoval = value.All().empty() && (value.IsNone() || value.Json() == "null");
    if (isRemoval && root.At(path).IsNone()) return;
    if (!std::exchange(isOpen, true)) file.Run("BEGIN");
    const std::string key = KeyOf(path);
    file.Run("DELETE FROM writes WHERE path > ?1 || char(1) AND path < ?1 || char(2)", key);
    if (!AddRow(key, value)) {
        AddRow(key, {});  // takes away what the rows above have here
        AddRowsBelow(key, value);
    }
}

/// False for a node that is too large for a row and can be divided.
bool Tree::AddRow(const std::string& key, const Node& value) {
    if (std::size_t left = longestRow; !value.All().empty() && !Fits(value, left)) return false;
    file.Run("INSERT OR REPLACE INTO writes VALUES (?, ?, ?)", key, ++writesSoFar, value.Json());
    return true;
}

void Tree::AddRowsBelow(const std::string& key, const Node& value) {
    for (const auto& [name, child] : value.All())
        if (const std::string below = key + '\1' + name; !AddRow(below, child)) AddRowsBelow(below, child);
}

void Tree::Commit() {
    if (std::exchange(isOpen, false)) file.Run("COMMIT");
}

/// Plays the rows in their order, and writes the file anew when many of them only change or remove others, or when one
/// is too long.
void Tree::Load() {
    std::set<std::string> keys;
    bool isAnyTooLong = false;
    for (auto row = file.Ask("SELECT path, json, number FROM writes ORDER BY number"); row.Next();) {
        const std::string json = row.Text(1);
        root.Set(PathOfKey(row.Text(0)), Node::Parse(json));
        writesSoFar = row.Number(2);
        keys.insert(row.Text(0));
        isAnyTooLong |= json.size() > 2 * longestRow && !json.starts_with('"');
    }
    std::size_t replaced = 0;
    const std::string* above = nullptr;
    for (const std::string& key : keys) {
        const bool isBelow = above && key.starts_with(*above + '\1');
        if (!isBelow) above = &key;
        replaced += isBelow || root.At(PathOfKey(key)).IsNone();
    }
    if (replaced < mostReplaced && !isAnyTooLong) return;
    file.AsOne([this] {
        file.Run("DELETE FROM writes");
        if (!AddRow("", root)) AddRowsBelow("", root);
    });
}

}  // namespace services
