#include "services/database/Tree.h"

#include "services/base/Rights.h"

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

/// Takes a node's JSON from what is `left`, or returns false as soon as that is too little.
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

/// For the log, also of a damaged key.
std::string PlaceOfKey(std::string key) {
    if (key.starts_with("\1Push\1")) return "Push";  // the names below are devices' secrets
    std::ranges::replace(key, '\1', '/');
    return key.empty() ? "" : key.substr(1);
}

}  // namespace

static constexpr const char* schema =
    "CREATE TABLE IF NOT EXISTS writes (path TEXT PRIMARY KEY, number INTEGER, json TEXT) WITHOUT ROWID;"
    "CREATE TABLE IF NOT EXISTS seed (json TEXT);"
    "CREATE TABLE IF NOT EXISTS damaged (path TEXT, json TEXT)";

Tree::Tree(const std::filesystem::path& path) : file(path, schema) {
    Mend();
    Load();
}

void Tree::Write(const Path& path, const Node& value) {
    const std::string json = value.Json();
    Set({{path, value}});
    ForEachWatcher(path, 0, [&](Watcher& watcher) { TellOf(watcher, path, json); });
}

void Tree::Patch(const Path& path, const Node& changes) {
    Places places;
    for (const auto& [below, value] : changes.All()) places.emplace_back(engine::PathBelow(path, below), value);
    Set(places);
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

static std::size_t PlaceSize(std::string_view name) { return sizeof(engine::Node::Children::value_type) + name.size(); }

std::size_t Tree::SizeOf(const Node& node) {
    std::size_t size = node.All().empty() ? node.Json().size() : 0;
    for (const auto& [name, child] : node.All()) size += PlaceSize(name) + SizeOf(child);
    return size;
}

bool Tree::IsLonger(const Node& node, std::size_t bytes) { return !Fits(node, bytes); }

static bool IsRemoval(const engine::Node& value) {
    return value.All().empty() && (value.IsNone() || value.Json() == "null");
}

/// All changes pass here. No place lies within another.
void Tree::Set(const Places& places) {
    std::vector<NodeNames> removed;
    for (const auto& [path, value] : places) {
        if (!IsRemoval(value)) Store(path, value);
        else if (!root.At(path).IsNone()) removed.push_back(path);
    }
    Count(places, false);
    root.Set(places);
    Count(places, true);
    for (const NodeNames path : removed) StoreRemoval(path);
}

/// What a place takes without what lies in it.
static std::size_t PlaceSize(NodeNames path) {
    return PlaceSize(path.back()) + (path.size() == entryDepth ? entryCost : 0);
}

/// Adds up what customers have at those places and on the way to them, or takes it off.
void Tree::Count(const Places& places, bool isThere) {
    std::set<Path> above;
    for (const auto& [place, value] : places) {
        CountBelow(place, isThere);
        for (std::size_t depth = entryDepth; depth < place.size(); ++depth)
            above.emplace(place.begin(), place.begin() + std::ptrdiff_t(depth));
    }
    for (const Path& path : above)
        if (!root.At(path).IsNone()) CountFor(path, isThere, PlaceSize(path));
}

void Tree::CountBelow(const Path& path, bool isThere) {
    const Node& node = root.At(path);
    if (path.size() >= entryDepth) return CountFor(path, isThere, node.IsNone() ? 0 : PlaceSize(path) + SizeOf(node));
    Path below = path;
    below.emplace_back();
    for (const auto& [name, child] : node.All()) {
        below.back() = name;
        CountBelow(below, isThere);
    }
}

void Tree::CountFor(NodeNames path, bool isThere, std::size_t size) {
    const NodeNames entry = path.first(entryDepth);
    const std::string owner = size ? OwnerOf(entry, root.At(entry)) : "";
    if (owner.empty()) return;
    std::size_t& theirs = held[owner];
    theirs = isThere ? theirs + size : theirs - std::min(theirs, size);
    if (!theirs) held.erase(owner);
}

std::size_t Tree::HeldBy(const std::string& owner) const {
    const auto found = held.find(owner);
    return found == held.end() ? 0 : found->second;
}

int Tree::LastId() const {
    int last = 0;
    const auto note = [&](const std::string& name) { last = std::max(last, engine::ParseInt(name).value_or(0)); };
    for (const auto& [owner, size] : held) note(owner);
    for (const auto& [id, isStaff] : root.At("staff").All()) note(id);
    return last;
}

std::string Tree::LastSeed() {
    auto row = file.Ask("SELECT json FROM seed");
    return row.Next() ? row.Text(0) : "null";
}

/// A damaged page may cost customers some of their designs, or the catalogue what the next seed brings back. What else
/// it may have held stops the start.
void Tree::Mend() {
    constexpr const char* name = "CASE WHEN path LIKE '_Push_%' THEN 'Push' ELSE replace(path, char(1), '/') END";
    const auto gaps = file.Mend("writes", "path, ''", name, schema, [](const Sqlite::Gap& gap) {
        const auto last = engine::Split(gap.last, "/"), first = engine::Split(gap.first, "/");
        const bool isInOnePlace = last.size() > entryDepth && first.size() > entryDepth &&
                                  std::equal(last.begin(), last.begin() + entryDepth, first.begin());
        if (!isInOnePlace) throw std::runtime_error(gap.what);
    });
    for (const auto& gap : gaps)
        engine::LogError("{}. It is missing now: publish the same catalogue once more", gap.what);
    try {
        Node::Parse(LastSeed());
    } catch (const std::exception& error) {
        file.Replace("seed", schema);
        KeepSeed("null");
        Commit();
        engine::LogError(
            "database.sqlite: the copy of the catalogue that was published last cannot be read: {}. Publish the same"
            " catalogue once more before a new one, or the new one does not arrive",
            error.what());
    }
}

void Tree::KeepSeed(const std::string& json) {
    Begin();
    file.Run("DELETE FROM seed");
    file.Run("INSERT INTO seed VALUES (?)", json);
}

void Tree::Begin() {
    if (!std::exchange(isOpen, true)) file.Run("BEGIN");
}

void Tree::Store(const Path& path, const Node& value) {
    Begin();
    const std::string key = KeyOf(path);
    file.Run("DELETE FROM writes WHERE path > ?1 || char(1) AND path < ?1 || char(2)", key);
    if (!AddRow(key, value)) {
        AddRow(key, {});  // takes away what the rows above have here
        AddRowsBelow(key, value);
    }
}

/// What has become empty on the way to the place has gone with it. It leaves a row only where one above still has it.
void Tree::StoreRemoval(NodeNames path) {
    while (!path.empty() && root.At(path.first(path.size() - 1)).IsNone()) path = path.first(path.size() - 1);
    Begin();
    const std::string key = KeyOf(path);
    file.Run("DELETE FROM writes WHERE path >= ?1 AND path < ?1 || char(2)", key);
    for (std::size_t depth = path.size(); depth-- > 0;) {
        auto above = file.Ask("SELECT json FROM writes WHERE path = ?", KeyOf(path.first(depth)));
        if (!above.Next()) continue;
        if (!Node::Parse(above.Text(0)).At(path.subspan(depth)).IsNone()) AddRow(key, {});
        return;
    }
}

/// False for a node that is too large for a row and can be divided.
bool Tree::AddRow(const std::string& key, const Node& value) {
    if (std::size_t left = longestRow; !value.All().empty() && !Fits(value, left)) return false;
    file.Run("INSERT OR REPLACE INTO writes VALUES (?, ?, ?)", key, ++writesSoFar, value.Json());
    return true;
}

/// Never two people's in one row: if it is damaged, only one misses it.
void Tree::AddRowsBelow(const std::string& key, const Node& value) {
    for (const auto& [name, child] : value.All()) {
        const std::string below = key + '\1' + name;
        const bool mayHoldEntries = std::size_t(std::ranges::count(below, '\1')) < entryDepth && !child.All().empty();
        if (mayHoldEntries || !AddRow(below, child)) AddRowsBelow(below, child);
    }
}

void Tree::Commit() {
    if (std::exchange(isOpen, false)) file.Run("COMMIT");
}

/// In the place of a damaged row comes what was published last, or nothing where it is an entry or lies in one, such as
/// a design or an order. Any other stops the start.
void Tree::DoWithout(const std::string& key, const std::exception& error) {
    const auto names = engine::Split(key, "\1");
    const Path path(names.begin() + !names.empty(), names.end());
    const std::string what = fmt::format("database.sqlite: {} cannot be read: {}", PlaceOfKey(key), error.what());
    const Node published = path.size() > 1 ? Node::Parse(LastSeed()).At(path) : Node();
    if (published.IsNone() && path.size() < entryDepth) throw std::runtime_error(what);
    root.Set(path, published);
    engine::LogError("{}. It is now {}, and kept in the table \"damaged\"", what,
                     published.IsNone() ? "missing" : "as it was published");
}

/// Rows that only change or remove others.
std::size_t Tree::CountReplaced() {
    std::size_t replaced = 0;
    std::optional<std::string> above;
    for (auto row = file.Ask("SELECT path FROM writes ORDER BY path"); row.Next();) {
        const std::string key = row.Text(0);
        const bool isBelow = above && key.starts_with(*above + '\1');
        if (!isBelow) above = key;
        replaced += isBelow || root.At(PathOfKey(key)).IsNone();
    }
    return replaced;
}

/// Plays the rows in their order, and writes the file anew when many of them only change or remove others, or when one
/// is too long or damaged.
void Tree::Load() {
    bool isUntidy = false;
    std::vector<std::string> damaged;
    for (auto row = file.Ask("SELECT path, json, number FROM writes ORDER BY number"); row.Next();) {
        const std::string key = row.Text(0), json = row.Text(1);
        try {
            Node::Parse(Node::Of(key).Json());  // as long as it is UTF-8
            root.Set(PathOfKey(key), Node::Parse(json));
        } catch (const std::invalid_argument& error) {
            DoWithout(key, error);
            damaged.push_back(key);
        }
        writesSoFar = row.Number(2);
        isUntidy |= json.size() > 2 * longestRow && !json.starts_with('"');
    }
    CountBelow({}, true);
    if (!isUntidy && damaged.empty() && CountReplaced() < mostReplaced) return;
    try {
        file.AsOne([&] {
            for (const std::string& key : damaged)  // for whoever can mend them
                file.Run("INSERT INTO damaged SELECT path, json FROM writes WHERE path = ?", key);
            file.Run("DELETE FROM writes");
            if (root.All().empty()) AddRow("", root);
            AddRowsBelow("", root);
        });
    } catch (const std::runtime_error& error) {  // it needs as much room again; the rows from before say the same
        engine::LogError("The database's file is not tidied: {}", error.what());
        engine::Guarded([&] { file.Run("PRAGMA wal_checkpoint(TRUNCATE)"); });  // what it has tried takes room, too
    }
}

}  // namespace services
