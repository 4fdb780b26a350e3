/// One data folder has one server. This is how programs agree on which, by locks that end with their process.
#pragma once
#include <filesystem>
#include <optional>
#include <string>

namespace services {

class DataFolder {
public:
    explicit DataFolder(const std::filesystem::path& path);
    ~DataFolder();
    DataFolder(const DataFolder&) = delete;

    /// Makes this process the folder's server and returns none, or returns the line of the one that serves it already.
    std::optional<std::string> Claim();
    void Announce(const std::string& line) const;
    /// Whether a program has a hold on the services (engine::LocalServices).
    bool IsUsed() const;
    /// Where none has, lets no new one in until this server has gone, and returns true.
    bool Retire() const;

    const std::filesystem::path path;

private:
    int lock = -1, users = -1;
    bool isClaimed = false;
};

}  // namespace services
