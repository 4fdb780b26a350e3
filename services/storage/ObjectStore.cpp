/*
 * Keeps objects as files with random names in one folder, while a table in SQLite maps bucket and
 * key to the file. A file is in place before its row is written, and a replaced one goes only
 * after the change of rows is settled, so a crash in between leaves a file without a row rather
 * than a row without a file. The constructor mends the table and sweeps the folder against it.
 * Changes pass through Change, which locks for the rows alone; Open, List and SizeBelow take the
 * same lock.
 */
#include "services/storage/ObjectStore.h"

#include "services/base/Secrets.h"

#include <map>

namespace services {

namespace fs = std::filesystem;

static constexpr const char* schema =
    "CREATE TABLE IF NOT EXISTS objects (bucket TEXT, key TEXT, type TEXT, tag TEXT, seed TEXT, size INTEGER,"
    " modified INTEGER, file TEXT, PRIMARY KEY (bucket, key)) WITHOUT ROWID";

// The columns must be asked for in this order; Open adds the file as a seventh.
static ObjectFacts FactsOf(const Sqlite::Rows& row) {
    return {row.Text(0), row.Text(1), row.Text(2), row.Text(3), row.Number(4), row.Number(5)};
}

/// A place for files that have lost their names.
static fs::path KeptIn(const fs::path& folder) {
    return folder / UtcText(std::time(nullptr), "objects-until-%Y-%m-%d-%H%M%S");
}

/// Files without any index have lost their names: whoever brings that back from a backup needs them again.
static fs::path IndexIn(const fs::path& folder) {
    const fs::path index = folder / "objects.sqlite", files = folder / "objects";
    const auto holdsAny = [](const fs::path& path) { return fs::exists(path) && !fs::is_empty(path); };
    // An index of zero bytes counts as missing too. Without the move below, Sweep would find no
    // row for these files and remove them.
    if (holdsAny(index) || !holdsAny(files)) return index;
    const fs::path kept = KeptIn(folder);
    fs::rename(files, kept);
    std::fprintf(
        stderr,
        "objects.sqlite is missing, which names the pictures. They are kept in %s for whoever has a backup of it\n",
        kept.c_str());
    return index;
}

// IndexIn may have moved the folder of files away before the body runs, so the folder is made only
// here. Sweep comes last, as it needs both the folder and a mended table.
ObjectStore::ObjectStore(const fs::path& folder, bool isLasting)
    : files(folder / "objects"),
      isLasting(isLasting),
      index(isLasting ? IndexIn(folder) : "", schema, Sqlite::Safe::OnceSettled) {
    fs::create_directories(files);
    const fs::path unnamed = folder / "objects-unnamed";
    // The folder made here is also a mark: while it exists, Sweep keeps files without a row
    // instead of removing them, even at a later start.
    const auto gaps = index.Mend("objects", "bucket, key", "bucket || '/' || key", schema, [&](const Sqlite::Gap& gap) {
        if (gap.last.empty() && gap.first.empty()) throw std::runtime_error(gap.what);
        fs::create_directory(unnamed);
    });
    for (const auto& gap : gaps) engine::LogError("{}. Publish the same catalogue once more", gap.what);
    Sweep(unnamed);
}

/// `work` notes the files of the keys that it erases. They go when the change is safe, for which no reader waits.
void ObjectStore::Change(const auto& work) {
    std::vector<std::string> unused;
    {
        // The mutex is not recursive, so `work` must not call Open, List or SizeBelow. Insert,
        // Erase and IsUpload rely on this guard.
        const std::lock_guard guard(lock);
        index.AsOne([&] { work(unused); });
    }
    // Were the files removed before this, a crash could bring back a row whose file is gone. If
    // `work` throws, neither step runs.
    index.Settle();
    Remove(unused);
}

/// After a crash there may be files without a key, and samples whose files are damaged: only a seed brings those back.
/// The former go to the folder `unnamed`, if there is one: it stays until all are there, however often that is cut off.
void ObjectStore::Sweep(const fs::path& unnamed) {
    std::map<std::string, std::int64_t> sizes;
    for (const auto& entry : fs::directory_iterator(files))
        sizes[entry.path().filename()] = std::int64_t(entry.file_size());
    std::vector<std::string> broken;
    for (auto row = index.Ask("SELECT file, size, seed FROM objects"); row.Next();) {
        const auto file = sizes.find(row.Text(0));
        const bool isWhole = file != sizes.end() && file->second == row.Number(1);
        // An upload keeps its row and file even when the size is wrong. A damaged sample stays in
        // `sizes`, so its row and what is left of its file both go.
        if (isWhole || row.Text(2).empty()) sizes.erase(row.Text(0));
        else broken.push_back(row.Text(0));
    }
    if (fs::exists(unnamed)) {
        for (const auto& [file, size] : sizes) fs::rename(files / file, unnamed / file);
        const fs::path kept = KeptIn(unnamed.parent_path());
        fs::rename(unnamed, kept);
        engine::LogError("Customers' pictures that have lost their names are kept in {}", kept.string());
    }
    Change([&](std::vector<std::string>& unused) {
        for (const std::string& file : broken) index.Run("DELETE FROM objects WHERE file = ?", file);
        for (const auto& [file, size] : sizes) unused.push_back(file);
    });
    if (!broken.empty())
        std::fprintf(stderr, "%zu files of the catalogue are missing or damaged: publish it again\n", broken.size());
}

fs::path ObjectStore::NewFile() const { return files / RandomHex(16); }

void ObjectStore::Put(const std::string& bucket, const ObjectFacts& facts, const fs::path& given) {
    const fs::path file = NewFile();
    fs::rename(given, file);
    if (isLasting) {
        // The bytes first, then the folder that holds the new name, and both before the row.
        Settle(file);
        Settle(files);
    }
    Change([&](std::vector<std::string>& unused) {
        Erase(bucket, facts.key, unused);
        Insert(bucket, facts, file);
    });
}

void ObjectStore::PutSamples(const std::string& bucket, const std::vector<std::pair<ObjectFacts, fs::path>>& samples,
                             const std::vector<std::string>& gone) {
    // The files must already lie in this folder, since Insert stores just their names.
    if (isLasting && !samples.empty()) SettleAll(files);
    Change([&](std::vector<std::string>& unused) {
        // These go first, so a key that is in both lists ends with its new sample.
        for (const std::string& key : gone)
            if (!IsUpload(bucket, key)) Erase(bucket, key, unused);
        for (const auto& [facts, file] : samples) {
            if (IsUpload(bucket, facts.key)) {
                unused.push_back(file.filename());
                continue;
            }
            Erase(bucket, facts.key, unused);
            Insert(bucket, facts, file);
        }
    });
}

void ObjectStore::Delete(const std::string& bucket, const std::string& key) {
    Change([&](std::vector<std::string>& unused) { Erase(bucket, key, unused); });
}

std::optional<StoredObject> ObjectStore::Open(const std::string& bucket, const std::string& key) {
    // The lock covers the opening of the file too, or a Change could drop the row and remove the
    // file between the two.
    const std::lock_guard guard(lock);
    auto row = index.Ask("SELECT key, type, tag, seed, size, modified, file FROM objects WHERE bucket = ? AND key = ?",
                         bucket, key);
    if (!row.Next()) return {};
    try {
        return StoredObject{FactsOf(row), std::make_shared<FilePart>(files / row.Text(6))};
    } catch (const std::system_error& error) {
        if (error.code() != std::errc::no_such_file_or_directory) throw;
        return {};  // the index comes from a backup, and the object was replaced or removed since
    }
}

std::vector<ObjectFacts> ObjectStore::List(const std::string& bucket, const std::string& from, std::int64_t most) {
    const std::lock_guard guard(lock);
    std::vector<ObjectFacts> objects;
    auto row = index.Ask(
        "SELECT key, type, tag, seed, size, modified FROM objects WHERE bucket = ? AND key >= ? ORDER BY key LIMIT ?",
        bucket, from, most);
    while (row.Next()) objects.push_back(FactsOf(row));
    return objects;
}

std::uint64_t ObjectStore::SizeBelow(const std::string& bucket, const std::string& prefix) {
    const std::lock_guard guard(lock);
    // total gives 0 where sum would give null, so a prefix without objects is no special case. For
    // "a/" the range takes in "a/b/c" but not "a0".
    auto row = index.Ask("SELECT total(size) FROM objects WHERE bucket = ? AND key >= ? AND key < ?", bucket, prefix,
                         prefix + '\xff');  // which no UTF-8 holds
    row.Next();
    return std::uint64_t(row.Number(0));
}

// Size and time come from the file and the clock; those in `facts` are ignored. An existing key
// must be erased first, or the primary key refuses the row.
void ObjectStore::Insert(const std::string& bucket, const ObjectFacts& facts, const fs::path& file) {
    index.Run("INSERT INTO objects VALUES (?, ?, ?, ?, ?, ?, ?, ?)", bucket, facts.key, facts.contentType, facts.tag,
              facts.seed, std::int64_t(fs::file_size(file)), std::time(nullptr), file.filename().string());
}

void ObjectStore::Erase(const std::string& bucket, const std::string& key, std::vector<std::string>& unused) {
    for (auto row = index.Ask("DELETE FROM objects WHERE bucket = ? AND key = ? RETURNING file", bucket, key);
         row.Next();)
        unused.push_back(row.Text(0));
}

bool ObjectStore::IsUpload(const std::string& bucket, const std::string& key) {
    return index.Ask("SELECT 1 FROM objects WHERE bucket = ? AND key = ? AND seed = ''", bucket, key).Next();
}

void ObjectStore::Remove(const std::vector<std::string>& unused) const {
    std::error_code leftForTheNextStart;
    // With an error code this does not throw. A file that stays has no row, so the next Sweep
    // finds it.
    for (const std::string& file : unused) fs::remove(files / file, leftForTheNextStart);
}

}  // namespace services
