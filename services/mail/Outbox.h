/// The mails: one folder a message, named by its time. There they stay, unless a Relay sends them on.
#pragma once
#include <filesystem>
#include <string>
#include <vector>

namespace services {

class Outbox {
public:
    struct File {
        std::string name;  ///< from outside: only its harmless letters are kept
        std::string content;
    };

    /// The recipients of a "mail.eml", one a line. A mail without that file has its own in "mail.txt".
    static constexpr const char* envelope = "recipients.txt";

    explicit Outbox(std::filesystem::path folder) : folder(std::move(folder)) {}

    /// The folder appears with all its files at once. Safe on any thread.
    void Add(const std::string& kind, const std::vector<File>& files) const;

private:
    const std::filesystem::path folder;
};

}  // namespace services
