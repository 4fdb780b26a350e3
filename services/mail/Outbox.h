/// The mails: one folder a message, named by its time. There they stay, unless a Relay sends them on.
#pragma once
#include <ctime>
#include <filesystem>
#include <functional>
#include <map>
#include <mutex>
#include <string>
#include <vector>

namespace services {

class Outbox {
public:
    struct File {
        std::string name;
        std::string content;
    };

    // Our own names. What comes with a mail lies in a folder of its own, so that it never passes for one of these.
    static constexpr const char* text = "mail.txt";            ///< its fields, an empty line and the message
    static constexpr const char* written = "mail.eml";         ///< in its place: the whole mail, as it came by SMTP
    static constexpr const char* envelope = "recipients.txt";  ///< who gets a whole mail, one a line
    static constexpr const char* left = "left.txt";            ///< who still has to get it, of several
    static constexpr const char* attachments = "attachments";

    /// With `isLasting` off nothing waits for the disk. What was being written when the last server ended goes.
    explicit Outbox(std::filesystem::path folder, bool isLasting = true);

    /// The folder appears with all its files at once, and is on the disk when this returns. Of an attachment's name
    /// only the harmless letters are kept. Safe on any thread.
    /// `before` runs once there is room for all of it; where that throws, there is no mail.
    void Add(const std::vector<File>& files, const std::vector<File>& attached = {},
             const std::function<void()>& before = {}) const;
    /// Counts one more mail from a customer. False where there are too many for one day. Safe on any thread.
    bool Allow(const std::string& customer);

private:
    const std::filesystem::path folder;
    const bool isLasting;
    std::mutex lock;
    std::map<std::string, int> counts;  ///< of today's
    std::time_t today = 0;              ///< days since 1970
};

}  // namespace services
