#include "services/Backend.h"

#include "engine/device/Device.h"
#include "engine/net/Mail.h"
#include "engine/records/Settings.h"
#include "services/base/Secrets.h"
#include "services/mail/SmtpDialogue.h"

namespace services {

namespace fs = std::filesystem;

/// The folder holds password hashes and mails beside the key, so all of it is its owner's alone.
static std::string KeyIn(const fs::path& folder, const char* name, bool isLasting) {
    fs::create_directories(folder);
    fs::permissions(folder, fs::perms::owner_all);
    std::string key = engine::SecretIn(folder / name);
    if (!key.empty()) return key;
    key = RandomHex(20);
    engine::files::Write(folder / name, key, {.ownerOnly = true, .durable = isLasting});
    return key;
}

static engine::List<std::string> BuildersIn(const engine::ServiceSettings& settings) {
    engine::List<std::string> addresses = settings.contact_copies;
    addresses.push_back(settings.contact_mailbox);
    return addresses;
}

static engine::ServiceSettings OutsideSettingsIn(const fs::path& file) {
    engine::ServiceSettings settings;
    try {
        if (fs::exists(file)) settings = engine::ReadSettings<engine::ServiceSettings>(file);
    } catch (const std::exception& error) {
        throw std::runtime_error(file.string() + " is of no use: " + error.what());
    }
    for (const std::string& address : BuildersIn(settings))
        if (!engine::IsMailAddress(address))
            engine::LogError("No customer's message reaches '{}', for it is no mail address: {}", address,
                             file.string());
    // Each message names them all, so a wrong one would keep it from the others.
    std::erase_if(settings.contact_copies, std::not_fn(engine::IsMailAddress));
    return settings;
}

Backend::Backend(const fs::path& folder, std::string address, bool isLasting)
    : folder(folder),
      address(std::move(address)),
      key(KeyIn(folder, "key", isLasting)),
      outside(OutsideSettingsIn(folder / "settings.json")),
      tree(isLasting ? folder / "database.sqlite" : ""),
      objects(folder, isLasting),
      accounts(isLasting ? folder / "accounts.sqlite" : "", tree.LastId()),
      outbox(folder / "outbox", isLasting),
      mail(outbox, {KeyIn(folder, "mail-key", isLasting), gate, BuildersIn(outside)}),
      smtp(KeyIn(folder, "smtp-key", isLasting), gate, BuildersIn(outside)) {}

Service& Backend::ServiceFor(const Request& request) {
    const std::string& path = request.path;
    if (path.empty() || path.starts_with("/database/")) return database;
    if (path.starts_with("/api/")) return api;
    if (path.starts_with("/functions/")) return functions;
    if (path == "/identity" || path == "/identity/") return identity;
    if (path == "/mail" || path == "/mail/") return mail;
    if (path == "/seed") return seed;
    if (path.starts_with("/maps/")) return map;
    if (ViewerService::IsAskedFor(request)) return viewer;
    return storage;
}

Queue Backend::QueueOf(const Request& request) {
    const Service& service = ServiceFor(request);
    if (&service == &api) return WebApi::QueueOf(request);
    if (&service == &map) return Queue::Paintings;
    if (&service == &database || &service == &functions) return Queue::Tree;
    const bool isRead = request.method == "GET" || request.method == "HEAD";
    return !isRead && (&service == &storage || &service == &mail) ? Queue::Writes : Queue::Files;
}

engine::ServiceSettings Backend::Settings() const {
    engine::ServiceSettings settings = outside;
    settings.version = engine::device::Version();
    if (settings.tiles.empty()) {
        settings.tiles = address + "/maps/tiles/{style}/{z}/{x}/{y}.png";
        settings.tiles_credit = "แผนที่ตัวอย่าง · Sample map";
    }
    if (settings.places.empty()) settings.places = address + "/maps/api";
    settings.bucket = StorageService::buckets[0];
    settings.panorama_bucket = StorageService::buckets[1];
    settings.database = address + std::string(DatabaseService::prefix);
    settings.storage = address;
    settings.files = address + '/' + settings.bucket;
    settings.panoramas = address + '/' + settings.panorama_bucket + "/images";
    settings.api = address + "/api";
    settings.identity = address + "/identity";
    settings.mail = address + "/mail";
    settings.functions = address + "/functions";
    if (settings.smtp_account.empty()) settings.smtp_account = SmtpDialogue::account;
    settings.key_file = settings.pool_file = folder / "key";
    settings.mail_key_file = folder / "mail-key";
    settings.smtp_key_file = folder / "smtp-key";
    return settings;
}

}  // namespace services
