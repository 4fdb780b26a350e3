/// The objects of all buckets. Their keys stand in SQLite and their bytes in files with random names, so no key ever
/// becomes a path, and "a/b" lives beside "a/b/c". Safe on any thread.
#pragma once
#include "services/base/Message.h"
#include "services/base/Sqlite.h"

#include <mutex>

namespace services {

struct ObjectFacts {
    std::string key;
    std::string contentType = {};
    std::string tag = {};   ///< changes with the bytes: the MD5 of an upload
    std::string seed = {};  ///< the size and time of the sample file that it came from; empty for an upload
    std::int64_t size = 0;
    std::time_t modified = 0;
};

struct StoredObject {
    ObjectFacts facts;
    std::shared_ptr<FilePart> file;
};

class ObjectStore {
public:
    /// With `isLasting` off, the keys are kept in memory and nothing waits for the disk.
    ObjectStore(const std::filesystem::path& folder, bool isLasting);

    /// A place for bytes that are to become an object. What is left there goes at the next start.
    std::filesystem::path NewFile() const;
    /// Moves a file from NewFile away, so its maker may always remove that. The object is on the disk when this
    /// returns.
    void Put(const std::string& bucket, const ObjectFacts& facts, const std::filesystem::path& file);
    /// Puts many sample files at once. They replace only other samples, and take the place of those in `gone`.
    void PutSamples(const std::string& bucket, const std::vector<std::pair<ObjectFacts, std::filesystem::path>>& files,
                    const std::vector<std::string>& gone);
    void Delete(const std::string& bucket, const std::string& key);
    std::optional<StoredObject> Open(const std::string& bucket, const std::string& key);
    /// Bytes of all whose keys begin with that.
    std::uint64_t SizeBelow(const std::string& bucket, const std::string& prefix);
    /// In the order of their keys, beginning with `from`.
    std::vector<ObjectFacts> List(const std::string& bucket, const std::string& from, std::int64_t most);

private:
    void Sweep(const std::filesystem::path& unnamed);
    void Change(const auto& work);
    void Insert(const std::string& bucket, const ObjectFacts& facts, const std::filesystem::path& file);
    /// Removes the key, and notes its file in `unused`.
    void Erase(const std::string& bucket, const std::string& key, std::vector<std::string>& unused);
    bool IsUpload(const std::string& bucket, const std::string& key);
    void Remove(const std::vector<std::string>& unused) const;

    const std::filesystem::path files;
    const bool isLasting;
    std::mutex lock;
    Sqlite index;
};

}  // namespace services
