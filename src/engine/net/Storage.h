/// Writes to object storage by S3 requests. Readers need no client: they GET `Services().files + "/" + key`.
///
///     Storage storage;
///     co_await storage.Put(Services().bucket, "Upload/Beta/user/7/profile/pickedImage.png", file);
///
/// A wait throws HttpError (Http.h) when the service refuses or cannot be reached. Nothing is tried again, but
/// credentials are renewed before they expire.
#pragma once
#include "engine/net/Http.h"

#include <filesystem>
#include <memory>
#include <string>
#include <vector>

namespace engine {

/// What is left empty comes from the settings of the services (Services.h) when a request is made.
struct StorageSettings {
    std::string identityPool = {};  ///< issues the credentials
    std::string identityRegion = "ap-southeast-1";
    std::string region = "ap-southeast-1";
};

struct Bucket {
    std::string name;
    std::string created;  ///< "2024-03-05T14:07:00.000Z"
};

/// Copies share their credentials, and a request outlives the client that began it. Without an identity pool's id it
/// acts for the user who was signed in when it was made.
class Storage {
public:
    explicit Storage(StorageSettings settings = {});

    /// Streams the file from the disk. Throws std::runtime_error where it cannot be opened.
    Task<> Put(std::string bucket, std::string key, std::filesystem::path file) const;
    Task<> Delete(std::string bucket, std::string key) const;  ///< a missing object is no error
    Task<std::vector<Bucket>> ListBuckets() const;
    bool IsOfPresentUser() const;

private:
    class Account;
    std::shared_ptr<Account> account;
};

}  // namespace engine
