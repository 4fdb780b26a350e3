/// Fills the database and the buckets from the sample content: a folder with database.json and one folder a bucket.
///
/// Only what the samples changed since the last time is taken, and only where nobody else has written meanwhile. So
/// users' data, uploads and an operator's switches stay as they are.
#pragma once
#include "services/database/Tree.h"
#include "services/storage/ObjectStore.h"

#include <mutex>

namespace services {

class SeedService : public Service {
public:
    /// `former` is where the version before kept what the last seed has brought.
    SeedService(Tree& tree, ObjectStore& objects, const std::filesystem::path& former, std::string key);

    /// Throws std::invalid_argument for a folder that holds no sample content.
    void Seed(const std::filesystem::path& folder) {
        TakeFiles(folder)();
        tree.Commit();
    }

    std::function<void()> eachFile;  ///< is called on the way, for whoever waits: a slow disk takes minutes

    /// POST /seed with the folder's path as its body: how a second start reaches the server that runs.
    Intake Admit(const Request& request) override;
    Response Answer(const Request& request) override;

private:
    /// On any thread, and slowly. What it returns is left for the database's.
    std::function<void()> TakeFiles(const std::filesystem::path& folder);
    void Merge(const engine::NodePath& path, const engine::Node& before, const engine::Node& now);
    void SeedBucket(const std::string& bucket, const std::filesystem::path& folder);

    Tree& tree;
    ObjectStore& objects;
    const std::string key;
    std::mutex oneByOne;  ///< so that the later of two catalogues stays
};

}  // namespace services
