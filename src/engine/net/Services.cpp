#include "engine/net/Services.h"

#include "engine/net/DatabaseClient.h"
#include "engine/net/LocalServices.h"

namespace engine {

namespace {

constexpr double longestStart = 120;       ///< seconds without a sign of life; a slow disk takes all of it in at once
constexpr double longestGoodbye = 4;       ///< seconds for the writes that are unsent at the end
constexpr double longestLastRestart = 10;  ///< seconds for a server that has died just before
constexpr double restartPause = 3;         ///< seconds between two attempts to bring the local server back

/// What the program holds while it is connected.
struct Connection {
    ServiceSettings settings;
    std::shared_ptr<DatabaseClient> database;
    std::unique_ptr<LocalServices> local;
    std::string userToken;
    Subscription eachFrame;
    double nextRestart = 0;
};
[[clang::no_destroy]] Connection connection;

void TakeOver(const ServiceSettings& restarted) {
    if (restarted.database != connection.settings.database)
        throw std::runtime_error("the local services have moved to another port: start the program again");
    connection.settings = connection.settings.key_file.empty() ? restarted.ForCustomers() : restarted;
}

/// A step of it each frame: the server may hang at its start, and the window must not.
void BringLocalServerBack() {
    if (RealTime() < connection.nextRestart) return;
    connection.nextRestart = RealTime() + restartPause;
    if (const auto restarted = connection.local->Restart()) TakeOver(*restarted);
    else connection.nextRestart = 0;
}

void Step() {
    // A stall of this program is not the server's silence.
    connection.database->Step(std::min<double>(RealDeltaTime(), Loop::longestFrame));
    if (connection.local && (!IsDatabaseReachable() || connection.local->IsStarting())) BringLocalServerBack();
}

ServiceSettings SettingsIn(const Path& file) {
    try {
        auto settings = Read<ServiceSettings>(files::ReadText(file));
        if (settings.database.empty()) throw std::runtime_error("it names no database");
        for (std::string* address :
             {&settings.database, &settings.storage, &settings.files, &settings.panoramas, &settings.api,
              &settings.identity, &settings.mail, &settings.functions, &settings.places})
            while (address->ends_with('/')) address->pop_back();
        // Objects are addressed as storage/bucket/key: there the bucket's name would become a part of every key.
        for (const std::string& bucket : {settings.bucket, settings.panorama_bucket})
            if (Contains(settings.storage, "://" + bucket + ".s3") || settings.storage.ends_with('/' + bucket))
                throw std::runtime_error("\"storage\" must be the service's address, not that of the bucket " + bucket);
        // Copied to another machine, the settings still name the folder of the first.
        for (std::string* beside : {&settings.key_file, &settings.pool_file, &settings.mail_key_file,
                                    &settings.smtp_key_file, &settings.places_key_file, &settings.smtp_certificate})
            if (!beside->empty() && !files::Exists(*beside)) *beside = file.parent_path() / Path(*beside).filename();
        return settings;
    } catch (const std::exception& error) {
        throw std::runtime_error("the services' settings in " + file.string() + " are of no use: " + error.what());
    }
}

}  // namespace

ServiceSettings ServiceSettings::ForCustomers() const {
    ServiceSettings open = *this;
    open.key_file = open.pool_file = open.mail_key_file = open.smtp_key_file = "";
    return open;
}

void ConnectServices(const ServiceStart& start) {
    const char* named = std::getenv("ZIMBREL_SERVICES");
    if (named && *named) return ConnectServices(SettingsIn(named));
    if (const Path file = start.dataFolder / "services.json"; files::Exists(file))
        return ConnectServices(SettingsIn(file));
    auto local = std::make_unique<LocalServices>(start);
    const ServiceSettings settings = local->Start(longestStart);
    ConnectServices(start.isCustomer ? settings.ForCustomers() : settings);
    connection.local = std::move(local);
}

void ConnectServices(ServiceSettings settings) {
    DisconnectServices();
    connection.database = std::make_shared<DatabaseClient>(Network::Current(), settings.database,
                                                           [file = settings.key_file] { return SecretIn(file); });
    connection.settings = std::move(settings);
    connection.eachFrame = loop.On(Phase::Arrivals, Step);
}

void DisconnectServices() {
    connection.eachFrame = {};
    CancelTransfers();
    // The server may just have died, and no later frame would bring it back for the last writes.
    if (connection.local && connection.database->IsBusy())
        Guarded([] { TakeOver(connection.local->Start(longestLastRestart)); });
    const std::size_t lost = connection.database ? connection.database->Close(longestGoodbye) : 0;
    if (lost) LogError("{} writes could not be sent to the database before the end", lost);
    connection = {};
}

const ServiceSettings& Services() { return connection.settings; }

bool AreServicesLocal() { return bool(connection.local); }
bool DoMailsStayHere() { return connection.local && connection.settings.smtp_account.ends_with("@localhost"); }

std::string SecretIn(const std::string& file) { return files::Exists(file) ? Trim(files::ReadText(file)) : ""; }

void SetUserToken(std::string token) {
    if (connection.database && connection.settings.key_file.empty()) connection.database->user = token;
    connection.userToken = std::move(token);
}

const std::string& UserToken() { return connection.userToken; }

std::string Credential(const std::string& file) { return file.empty() ? UserToken() : SecretIn(file); }

DatabaseReference DatabaseRoot() {
    if (!connection.database) throw DatabaseError("no database here: the program has not connected to the services");
    return connection.database->Root();
}

double DatabaseClockError() { return connection.database ? connection.database->ClockError() : 0; }
bool HasDatabaseAnswered() { return connection.database && connection.database->HasAnswered(); }
bool IsDatabaseReachable() { return connection.database && connection.database->IsReachable(); }
Trouble DatabaseTrouble() {
    const bool isLost = connection.database && !connection.database->IsReachable();
    return isLost ? connection.database->LastTrouble() : TroubleOf(0);
}

}  // namespace engine
