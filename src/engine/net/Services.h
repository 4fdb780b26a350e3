/// Where the services are, and how a program comes to have them.
///
///     ConnectServices({.dataFolder = folder, .seed = sampleContent});  // before the first scene is loaded
///     loop.Run();
///     DisconnectServices();                                            // sends what is still unsent
///
/// The file that the environment variable ZIMBREL_SERVICES names, or else `services.json` in the data folder, holds the
/// ServiceSettings of hosted services. Without one the program starts `zimbrel-services` or joins the one that runs,
/// and starts it again should it die. That server ends by itself soon after the last of its programs; an older one does
/// so after the last of the older programs, and gives way to a newer one.
#pragma once
#include "engine/Engine.h"

#include <filesystem>
#include <string>

namespace engine {

/// How a sign-in provider is reached, by OAuth 2. Without a client id it is not available.
struct ProviderSettings {
    std::string authorize;  ///< the page that the user signs in on
    std::string token;      ///< trades a code for a token
    std::string user;       ///< tells whose a token is
    std::string audience;   ///< tells which client a token was issued to; the web API asks it
    std::string client_id;
    std::string secret_file;  ///< holds the client's secret, for a provider that wants one
    std::string scopes;       ///< with blanks between them
    FIELDS(authorize, token, user, audience, client_id, secret_file, scopes)
};

/// The line that `zimbrel-services` prints when it is ready. No address ends with `/`, and secrets stay in their files.
struct ServiceSettings {
    std::string database;
    std::string storage;    ///< takes S3 requests
    std::string files;      ///< plain GET: the root of the main bucket, with "Asset" and "Upload" below it
    std::string panoramas;  ///< plain GET: the folder "images" of the panoramas' bucket
    std::string api;        ///< the builder's web API; ends in "/api"
    std::string identity;   ///< issues credentials for the storage; "{region}" in it is filled in
    std::string mail;       ///< the e-mail web service
    std::string smtp;       ///< "smtp://host:port", or "smtp://name@host:port" where the account's name is another
    std::string functions;  ///< callable functions
    std::string bucket = "zimbrel";
    std::string panorama_bucket = "zimbrel-360";
    std::string smtp_account;      ///< the sender's address
    std::string smtp_certificate;  ///< a file; empty where the system's authorities know the mail server
    std::string key_file;          ///< holds the database's token; read again when that has expired
    std::string pool_file;         ///< holds the id of the identity pool
    std::string mail_key_file;     ///< holds the token of the e-mail web service
    std::string smtp_key_file;     ///< holds the password of the sender's account
    std::string tiles;             ///< of the map, with "{z}", "{x}", "{y}" and perhaps "{style}" in it
    std::string tiles_credit;      ///< stands in the map's corner
    std::string places;            ///< place details; ends in "/maps/api"
    std::string places_key_file;   ///< holds the key of those requests
    std::string map_search = "https://www.google.com/maps/search/";  ///< shows a place in the user's browser
    std::string ping;  ///< the IP address of a public name server: its answer shows that the internet is there
    ProviderSettings google, facebook;
    /// Gets what customers write on the contact page, and word of deleted accounts. A beta build sends no copies.
    std::string contact_mailbox = "hello@zimbrel.example";
    List<std::string> contact_copies;
    std::string version;  ///< of the local services

    /// Without the four files that hold the builder's secrets. The user's token then stands in for each.
    ServiceSettings ForCustomers() const;
    FIELDS(database, storage, files, panoramas, api, identity, mail, smtp, functions, bucket, panorama_bucket,
           smtp_account, smtp_certificate, key_file, pool_file, mail_key_file, smtp_key_file, tiles, tiles_credit,
           places, places_key_file, map_search, ping, google, facebook, contact_mailbox, contact_copies, version)
};

struct ServiceStart {
    std::filesystem::path dataFolder;    ///< the user's; the local services keep their data in "services" below it
    std::filesystem::path seed = {};     ///< sample content for the local services, taken where it has changed
    std::filesystem::path program = {};  ///< by default `zimbrel-services` beside the running program
    bool isCustomer = false;             ///< the program takes none of the local services' secrets
};

/// Returns when the services can be used. Throws std::runtime_error that says what is the matter.
void ConnectServices(const ServiceStart& start);
/// Connects to services whose place is known.
void ConnectServices(ServiceSettings settings);
/// Cancels what is waited for and sends the database writes that are still unsent, for a few seconds at most.
void DisconnectServices();

/// All addresses are empty before ConnectServices.
const ServiceSettings& Services();
/// They are the stand-ins on this machine.
bool AreServicesLocal();
/// Their mails stay in an outbox folder here: nobody has named a mail server that sends them on.
bool DoMailsStayHere();
/// The text of one of the key files: `SecretIn(Services().mail_key_file)`. Empty where there is none.
std::string SecretIn(const std::string& file);

/// Who has signed in, by the web API's token; empty for nobody. A request that has been begun keeps the token of its
/// beginning, however long it waits. Listeners go on with the new one.
void SetUserToken(std::string token);
const std::string& UserToken();
/// A server has refused that user something: its rules forbid it, or the token has ended.
inline Event<> userRefused;
/// What a request shows: the secret in that file, or the user's token where the settings name none.
std::string Credential(const std::string& file);

}  // namespace engine
