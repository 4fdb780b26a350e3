#include "services/Seed.h"

#include "services/base/Secrets.h"
#include "services/storage/StorageService.h"

#include <map>
#include <set>

namespace services {

namespace fs = std::filesystem;
using engine::Node;

/// A record with lists, such as a design, is one thing: half of a new one does not fit half of another.
static bool IsOneThing(const engine::NodePath& path, const Node& node) {
    if (node.All().empty()) return !node.IsNone();
    const auto isList = [](const auto& child) { return child.second.IsList(); };
    return path.size() > 2 && std::ranges::any_of(node.All(), isList);
}

/// The sample packs serve beta builds too, unless the seed has others for them.
static std::vector<std::string> NamesOf(const std::string& key, const fs::path& bucket) {
    constexpr std::string_view released = "Asset/Production/";
    if (!key.starts_with(released) || fs::exists(bucket / "Asset/Beta")) return {key};
    return {key, "Asset/Beta/" + key.substr(released.size())};
}

SeedService::SeedService(Tree& tree, ObjectStore& objects, const fs::path& former, std::string key)
    : tree(tree), objects(objects), key(std::move(key)) {
    if (!fs::exists(former)) return;
    if (!tree.At({}).IsNone()) tree.KeepSeed(engine::files::ReadText(former));
    tree.Commit();
    fs::remove(former);
}

std::function<void()> SeedService::TakeFiles(const fs::path& folder) {
    const std::lock_guard guard(oneByOne);
    if (!fs::is_regular_file(folder / "database.json"))
        throw std::invalid_argument("no sample content: " + (folder / "database.json").string() + " is missing");
    const std::string json = engine::files::ReadText(folder / "database.json");
    const Node now = Node::Parse(json);
    for (const char* bucket : StorageService::buckets) SeedBucket(bucket, folder / bucket);
    return [this, json, now] {
        const std::string before = tree.LastSeed();
        Merge({}, Node::Parse(before), now);
        if (json != before) tree.KeepSeed(json);
    };
}

void SeedService::Merge(const engine::NodePath& path, const Node& before, const Node& now) {
    const Node& present = tree.At(path);
    if (present == now) return;
    const bool isOneThing = IsOneThing(path, before) || IsOneThing(path, now);
    const bool isDesign = isOneThing && !now.All().empty();
    // Who deletes a design gets ours back. A single value is an operator's switch, and stays away.
    if (present == before || (present.IsNone() && isDesign)) return tree.Write(path, now);
    if (isDesign && before != now) engine::Log("{} stays as others have saved it", engine::Join(path, "/"));
    if (isOneThing || (present.All().empty() && !present.IsNone())) return;
    std::set<std::string> names;
    for (const Node* node : {&before, &now})
        for (const auto& [name, child] : node->All()) names.insert(name);
    engine::NodePath below = path;
    below.emplace_back();
    for (const std::string& name : names) {
        below.back() = name;
        Merge(below, before.At(name), now.At(name));
    }
}

void SeedService::SeedBucket(const std::string& bucket, const fs::path& folder) {
    std::map<std::string, std::string> present;  // the stamp of each key; empty for an upload
    for (const ObjectFacts& facts : objects.List(bucket, "", -1)) present[facts.key] = facts.seed;

    std::vector<std::pair<ObjectFacts, fs::path>> changed;
    const engine::Finally dropCopies{[&] {  // of a full disk the next write needs their room
        std::error_code leftForTheNextStart;
        for (const auto& [facts, file] : changed) fs::remove(file, leftForTheNextStart);
    }};
    for (const std::string& key : engine::files::ListBelow(folder)) {
        if (eachFile) eachFile();
        const fs::path file = engine::files::OnDisk(folder / key);
        const std::string stamp =
            fmt::format("{}-{}", fs::file_size(file), fs::last_write_time(file).time_since_epoch().count());
        fs::path copy;
        for (const std::string& name : NamesOf(key, folder)) {
            if (const auto known = present.extract(name); known && (known.mapped() == stamp || known.mapped().empty()))
                continue;
            const fs::path fresh = objects.NewFile();
            changed.push_back({{name, engine::http::ContentTypeOf(name), stamp, stamp}, fresh});
            std::error_code noLink;
            if (!copy.empty()) fs::create_hard_link(copy, fresh, noLink);  // stored files never change
            if (copy.empty() || noLink) engine::files::Write(fresh, engine::files::Read(file));
            copy = fresh;
        }
    }
    std::vector<std::string> gone;
    for (const auto& [key, stamp] : present)
        if (!stamp.empty()) gone.push_back(key);
    objects.PutSamples(bucket, changed, gone);
    changed.clear();  // they are objects now
}

Intake SeedService::Admit(const Request& request) {
    if (!IsSameSecret(request.Header("Authorization"), key)) throw Refusal(401, "Permission denied");
    if (request.method != "POST") throw Refusal(405, "only POST");
    return {4096};
}

Response SeedService::Answer(const Request& request) {
    try {
        return {.status = 204, .rest = TakeFiles(request.body)};
    } catch (const std::system_error& unreadable) {
        throw Refusal(400, unreadable.what());
    }
}

}  // namespace services
