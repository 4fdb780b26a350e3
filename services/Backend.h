/// All services over one data folder, without a network: the server feeds it from sockets, tests feed it directly.
#pragma once
#include "engine/net/Services.h"
#include "services/Leavings.h"
#include "services/Seed.h"
#include "services/api/WebApi.h"
#include "services/database/DatabaseService.h"
#include "services/mail/MailService.h"
#include "services/map/MapService.h"
#include "services/storage/StorageService.h"
#include "services/web/ViewerService.h"

namespace services {

class Backend : public Site {
public:
    /// `address` is "http://host:port". With `isLasting` off nothing waits for the disk, and only files outlive the
    /// backend.
    Backend(const std::filesystem::path& folder, std::string address, bool isLasting = true);

    Service& ServiceFor(const Request& request) override;
    Queue QueueOf(const Request& request) override;
    engine::ServiceSettings Settings() const;  ///< all but the mail server's place and certificate

    const std::filesystem::path folder;
    const std::string address;
    const std::string key;  ///< the master key, to database, storage, push and seed; made at the first start
    /// What the file "settings.json" says of services that others run: a map, sign-in providers, an SMTP server.
    const engine::ServiceSettings outside;
    Tree tree;
    ObjectStore objects;
    Accounts accounts;
    Outbox outbox;
    Leavings leavings{accounts, tree, objects};

    const Gate gate{key, accounts};
    DatabaseService database{tree, gate};
    IdentityService identity{key, gate};
    StorageService storage{objects, identity, address};
    ProviderCheck providers{outside.google, outside.facebook};
    WebApi api{accounts, leavings, outbox, providers, address};
    MailService mail;
    const MailRights smtp;
    FunctionService functions{tree, gate};
    MapService map{objects};
    ViewerService viewer;
    SeedService seed{tree, objects, folder / "seeded.json", key};
};

}  // namespace services
