// The local stand-ins for the hosted services: services/README.md.
#include "services/server/Server.h"

#include <CLI/CLI.hpp>
#include <cstdio>

int main(int count, char** arguments) {
    services::ServerOptions options;
    CLI::App program("Zimbrel's database, object storage, web API and mail on this machine.");
    program.fallthrough();
    program.add_option("--data", options.data, "The folder that keeps everything")->required();
    program.add_option("--port", options.port, "By default that of the last run, or a free one");
    program.add_option("--host", options.host, "The IP address to listen on")
        ->check(CLI::ValidIPV4)
        ->check([](const std::string& ip) {
            return ip == "0.0.0.0" ? "this is told to others: name the address by which they reach this machine" : "";
        })
        ->capture_default_str();
    program.add_option("--address", options.address, "By which others reach it where a proxy stands in front")
        ->check([](const std::string& address) {
            const bool isAddress = address.starts_with("http") && !address.ends_with('/');
            return isAddress ? "" : "an address is expected, such as https://homes.example";
        });
    program.add_option("--seed", options.seed, "A folder with sample content to take before serving");
    program.add_flag("--while-used", options.whileUsed, "End soon after the last program that uses the services");
    CLI::App* seed = program.add_subcommand("seed", "Take sample content where it has changed, and end");
    seed->add_option("folder", options.seed, "database.json, and a folder for each bucket")->required();
    CLI11_PARSE(program, count, arguments);
    try {
        if (*seed) services::Seed(options);
        else services::Serve(options);
        return 0;
    } catch (const std::exception& error) {
        std::fprintf(stderr, "%s\n", error.what());
        return 1;
    }
}
