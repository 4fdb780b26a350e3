/// S3 requests in path style: "/", "/bucket", "/bucket/key". Anyone may read an object; all else needs a signature.
#pragma once
#include "services/storage/IdentityService.h"
#include "services/storage/ObjectStore.h"

#include <array>
#include <set>

namespace services {

class StorageService : public Service {
public:
    static constexpr std::array buckets = {"zimbrel", "zimbrel-360"};

    /// `address` is "http://host:port", by which others reach the server.
    StorageService(ObjectStore& store, const IdentityService& identity, const std::string& address)
        : store(store), identity(identity), host(address.substr(address.rfind('/') + 1)) {}

    Intake Admit(const Request& request) override;
    Response Answer(const Request& request) override;
    Response Word(const Refusal& refusal) const override;

private:
    void CheckSigner(const Request& request);
    Response Get(const Request& request, const std::string& bucket, const std::string& key);
    Response Put(const Request& request, const std::string& bucket, const std::string& key);
    Response ListBuckets() const;
    Response ListObjects(const Request& request, const std::string& bucket);

    ObjectStore& store;
    std::map<std::string, std::uint64_t> underWay;  ///< bytes of customers' uploads; Admit is called on one thread
    const IdentityService& identity;
    const std::string host;
    std::set<std::string> strangeHosts;  ///< that the log has named
    const std::time_t started = std::time(nullptr);
};

}  // namespace services
