/// What the program `zimbrel-services` does.
#pragma once
#include <filesystem>
#include <string>

namespace services {

struct ServerOptions {
    std::filesystem::path data;
    std::filesystem::path seed = {};  ///< sample content to take first
    std::string host = "127.0.0.1";   ///< the IP address to listen on, and the one that clients are told
    std::string address = {};         ///< what clients are told instead, where a proxy stands in front
    unsigned short port = 0;  ///< 0: the one of the last run, so that stored links stay good, or else a free one
    bool whileUsed = false;   ///< end when no program has had a hold on the services for some seconds
};

/// Prints the services' addresses as one line of JSON, with a blank before it for each sample file as a sign of life,
/// then serves until SIGTERM or SIGINT. Where another server has the data folder, it hands that the seed, prints its
/// line and returns. Throws what keeps it from serving.
void Serve(const ServerOptions& options);

/// Takes the seed without staying to serve.
void Seed(const ServerOptions& options);

}  // namespace services
