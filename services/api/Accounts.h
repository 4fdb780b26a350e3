/// The users of the web API, their tokens and their analytics events. Passwords and tokens are kept only as hashes.
/// Each call is safe on any thread, and none waits for another's password hash, nor for the disk.
#pragma once
#include "engine/Engine.h"
#include "services/base/Rights.h"
#include "services/base/Secrets.h"
#include "services/base/Sqlite.h"

#include <mutex>
#include <optional>
#include <set>

namespace services {

/// The user record as it travels. The two passwords only ever come in.
struct User {
    std::string email, password, password_confirmation, type, created_by_channel;
    bool verify = false;
    std::string firstnameTH, firstnameEN, lastnameTH, lastnameEN, mobile, birthday, gender, revenue, location,
        userProfileUrl;
    int vendorId = 1;
    bool isLive = false;
    std::string houseProject, houseNumber;
    int houseYear = 0, userId = 0;
    std::string apple, facebook, gmail;
    FIELDS(email, password, password_confirmation, type, created_by_channel, verify, firstnameTH, firstnameEN,
           lastnameTH, lastnameEN, mobile, birthday, gender, revenue, location, userProfileUrl, vendorId, isLive,
           houseProject, houseNumber, houseYear, userId, apple, facebook, gmail)
};

struct EventCount {
    std::string _id;  ///< the house's key
    int count = 0;
    FIELDS(_id, count)
};

class Accounts {
public:
    /// What a token allows, and so how long it lasts. A link that has set a password is `Served`.
    enum class Use { SignIn, Confirm, Reset, Served };

    /// An empty path keeps all in memory, and hashes passwords with the least effort: for tests. New ids lie above
    /// `lastId`, also where the file is new and the rest of the data is not.
    explicit Accounts(const std::filesystem::path& file, int lastId = 0);

    void Settle() const { file.Settle(); }  ///< waits until all changes so far are on the disk

    /// `identity` is a provider's name with its id for the user; empty for an account with a password. Returns the
    /// user's id, or 0 where somebody has that address or identity. `confirmation` is the token of its first mail.
    int Add(User user, const std::string& identity, const std::string& confirmation = {});
    void Save(User user);
    void Remove(int id);
    /// The number of the account that was deleted while this token was good, for as long as it would have been.
    std::optional<int> DeletedWith(const std::string& token, std::time_t now);
    /// A deleted account of which something may be left elsewhere. Never a name that somebody has (again).
    struct Leaver {
        std::string name;  ///< its id in decimal, or its identity "facebook:ID"
        std::time_t since;
    };
    std::vector<Leaver> Leavers();
    void Forget(const Leaver& leaver);
    std::optional<User> WithEmail(const std::string& email);  ///< in any letter case
    std::optional<User> WithIdentity(const std::string& identity);

    bool HasPassword(int id, const std::string& password);
    std::string PasswordHash(int id);  ///< empty for an account without a password
    std::string Hash(const std::string& password) const;
    /// All the user's tokens end with the old password, but for the one that is named. A link for a new password has
    /// served then.
    void SetPasswordHash(int id, const std::string& hash, const std::string& keptToken = {});
    void SetPassword(int id, const std::string& password, const std::string& keptToken = {}) {
        SetPasswordHash(id, Hash(password), keptToken);
    }

    static std::time_t LifetimeOf(Use use);  ///< seconds
    std::string IssueToken(int id, Use use, std::time_t now, std::string token = RandomHex(32));
    void RenewSignIn(const std::string& token, std::time_t now);  ///< it holds as long as a new one, but for a day
    std::time_t LastIssued(int id, Use use);                      ///< 0: none that is still valid
    std::optional<User> WithToken(const std::string& token, Use use, std::time_t now);

    /// A pass is a token without an account, which the web API does not know. With one a provider's user finds their
    /// address before signing up, and a deleted user's device clears up: maybe only at its next start.
    static constexpr std::time_t passLifetime = 600, removalLifetime = 7 * 24 * 3600;  ///< seconds
    void AddPass(const std::string& token, const Caller& holder, std::time_t now);
    Caller HolderOf(const std::string& token, std::time_t now);  ///< of a sign-in's token, or of a pass

    static constexpr int mostEvents = 5000;   ///< of each user: the oldest give way
    static constexpr int longestHouse = 100;  ///< bytes of a house's key
    static constexpr int mostCounted = 100;   ///< houses in an answer
    void AddEvent(int id, const std::string& name, const std::string& house, const std::string& json, std::time_t now);
    /// By house, most first. Days are "yyyy-MM-dd" on the server's clock, both included.
    std::vector<EventCount> CountEvents(const std::string& name, const std::string& firstDay,
                                        const std::string& lastDay);

private:
    std::optional<User> UserOf(Sqlite::Rows row);

    Sqlite file;
    std::recursive_mutex lock;  ///< of the file
    std::set<int> damaged;      ///< customers of whom the log tells already
    const bool isQuick;
};

}  // namespace services
