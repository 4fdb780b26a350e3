#include "services/api/Accounts.h"

#include "engine/net/Node.h"
#include "services/base/Secrets.h"

namespace services {

namespace {

// AUTOINCREMENT: an id names a user's designs and files, so that of a deleted account is never given again.
// The visits are the events' number, kept up to date: every Home asks for them, and to count a million takes too long.
constexpr const char* schema = R"(
    PRAGMA foreign_keys = ON;
    PRAGMA secure_delete = ON;
    CREATE TABLE IF NOT EXISTS users (id INTEGER PRIMARY KEY AUTOINCREMENT, email TEXT UNIQUE COLLATE NOCASE,
                                      identity TEXT UNIQUE, password TEXT, record TEXT);
    CREATE TABLE IF NOT EXISTS tokens (hash TEXT PRIMARY KEY, user REFERENCES users ON DELETE CASCADE, use INTEGER,
                                       expiry INTEGER) WITHOUT ROWID;
    CREATE INDEX IF NOT EXISTS tokens_by_user ON tokens (user);
    CREATE TABLE IF NOT EXISTS passes (hash TEXT PRIMARY KEY, user TEXT, facebook TEXT, expiry INTEGER) WITHOUT ROWID;
    CREATE TABLE IF NOT EXISTS ended (hash TEXT PRIMARY KEY, user INTEGER, expiry INTEGER) WITHOUT ROWID;
    CREATE TABLE IF NOT EXISTS leavers (name TEXT PRIMARY KEY, since INTEGER) WITHOUT ROWID;
    CREATE TABLE IF NOT EXISTS events (user REFERENCES users ON DELETE CASCADE, name TEXT, house TEXT, day TEXT, json TEXT);
    CREATE INDEX IF NOT EXISTS events_by_user ON events (user);
    CREATE TABLE IF NOT EXISTS visits (name TEXT, day TEXT, house TEXT, count INTEGER, PRIMARY KEY (name, day, house))
        WITHOUT ROWID;
    INSERT INTO visits SELECT name, day, house, count(*)
        FROM (SELECT 1 WHERE NOT EXISTS (SELECT 1 FROM visits)) CROSS JOIN events GROUP BY 1, 2, 3;
    DROP INDEX IF EXISTS events_by_name;
    CREATE TRIGGER IF NOT EXISTS event_came AFTER INSERT ON events BEGIN
        INSERT INTO visits VALUES (new.name, new.day, new.house, 1) ON CONFLICT DO UPDATE SET count = count + 1;
    END;
    CREATE TRIGGER IF NOT EXISTS event_went AFTER DELETE ON events BEGIN
        UPDATE visits SET count = count - 1 WHERE name = old.name AND day = old.day AND house = old.house;
        DELETE FROM visits WHERE name = old.name AND day = old.day AND house = old.house AND count = 0;
    END;
)";

/// What stands in columns of its own, with an empty profile. `identity` is "facebook:ID", or empty.
User UserWithoutRecord(const std::string& email, const std::string& identity) {
    const std::size_t colon = identity.find(':');
    engine::Node user;
    user.Set("email", engine::Node::Of(email));
    user.Set("type", engine::Node::Of("user"));
    user.Set("created_by_channel", engine::Node::Of(identity.empty() ? "email" : identity.substr(0, colon)));
    if (!identity.empty()) user.Set(identity.substr(0, colon), engine::Node::Of(identity.substr(colon + 1)));
    return engine::Read<User>(user.Json());
}

std::string RecordOf(User user) {
    user.password = user.password_confirmation = "";
    return engine::Write(user);
}

}  // namespace

Accounts::Accounts(const std::filesystem::path& path, int lastId)
    : file(path, schema, Sqlite::Safe::OnceSettled), isQuick(path.empty()) {
    file.Run(
        "INSERT INTO sqlite_sequence SELECT 'users', 0 WHERE NOT EXISTS"
        " (SELECT 1 FROM sqlite_sequence WHERE name = 'users')");
    // An older file than the data's: its leavers' numbers may be others' there.
    file.Run("DELETE FROM leavers WHERE (SELECT seq FROM sqlite_sequence WHERE name = 'users') < ?",
             std::int64_t(lastId));
    file.Run("UPDATE sqlite_sequence SET seq = ?1 WHERE name = 'users' AND seq < ?1", std::int64_t(lastId));
}

/// A damaged record costs its customer the profile, until she saves it again, and nobody else anything.
std::optional<User> Accounts::UserOf(Sqlite::Rows row) {
    if (!row.Next()) return {};
    const int id = int(row.Number(0));
    User user;
    try {
        user = engine::Read<User>(row.Text(1));
    } catch (const std::exception& error) {
        if (damaged.insert(id).second)
            engine::LogError("accounts.sqlite: the profile of customer {} cannot be read: {}", id, error.what());
        user = UserWithoutRecord(row.Text(2), row.Text(3));
    }
    user.userId = id;
    return user;
}

int Accounts::Add(User user, const std::string& identity, const std::string& confirmation) {
    const std::string hash = identity.empty() ? Hash(user.password) : "";
    const std::lock_guard guard(lock);
    int id = 0;
    file.AsOne([&] {
        for (auto row = file.Ask("INSERT INTO users (email, identity, password, record) VALUES (?, nullif(?, ''), ?, ?)"
                                 " ON CONFLICT DO NOTHING RETURNING id",
                                 user.email, identity, hash, RecordOf(user));
             row.Next();)
            id = int(row.Number(0));
        if (id && !confirmation.empty()) IssueToken(id, Use::Confirm, std::time(nullptr), confirmation);
    });
    return id;
}

void Accounts::Save(User user) {
    const std::lock_guard guard(lock);
    file.Run("UPDATE users SET record = ? WHERE id = ?", RecordOf(user), user.userId);
}

void Accounts::Remove(int id) {
    const std::time_t now = std::time(nullptr);
    const std::lock_guard guard(lock);
    file.AsOne([&] {
        file.Run("DELETE FROM ended WHERE expiry < ?", now);
        file.Run("INSERT INTO ended SELECT hash, user, expiry FROM tokens WHERE user = ? AND use = ?", id,
                 int(Use::SignIn));
        file.Run(
            "INSERT OR REPLACE INTO leavers SELECT id, ?2 FROM users WHERE id = ?1"
            " UNION ALL SELECT identity, ?2 FROM users WHERE id = ?1 AND identity LIKE 'facebook:_%'",
            id, now);
        file.Run("DELETE FROM users WHERE id = ?", id);
    });
}

std::optional<int> Accounts::DeletedWith(const std::string& token, std::time_t now) {
    const std::lock_guard guard(lock);
    auto row = file.Ask("SELECT user FROM ended WHERE hash = ? AND expiry >= ? AND user NOT IN (SELECT id FROM users)",
                        Sha256Hex(token), now);
    return row.Next() ? std::optional(int(row.Number(0))) : std::nullopt;
}

std::vector<Accounts::Leaver> Accounts::Leavers() {
    const std::lock_guard guard(lock);
    std::vector<Leaver> leavers;
    auto row = file.Ask(
        "SELECT name, since FROM leavers WHERE NOT EXISTS (SELECT 1 FROM users WHERE id = name OR identity = name)");
    while (row.Next()) leavers.push_back({row.Text(0), row.Number(1)});
    return leavers;
}

void Accounts::Forget(const Leaver& leaver) {
    const std::lock_guard guard(lock);
    file.Run("DELETE FROM leavers WHERE name = ?", leaver.name);
}

std::optional<User> Accounts::WithEmail(const std::string& email) {
    const std::lock_guard guard(lock);
    return UserOf(file.Ask("SELECT id, record, email, identity FROM users WHERE email = ?", email));
}

std::optional<User> Accounts::WithIdentity(const std::string& identity) {
    const std::lock_guard guard(lock);
    return UserOf(file.Ask("SELECT id, record, email, identity FROM users WHERE identity = ?", identity));
}

bool Accounts::HasPassword(int id, const std::string& password) { return IsPasswordOf(PasswordHash(id), password); }

std::string Accounts::PasswordHash(int id) {
    const std::lock_guard guard(lock);
    auto row = file.Ask("SELECT password FROM users WHERE id = ?", id);
    return row.Next() ? row.Text(0) : "";
}

std::string Accounts::Hash(const std::string& password) const { return HashPassword(password, isQuick); }

void Accounts::SetPasswordHash(int id, const std::string& hash, const std::string& keptToken) {
    const std::lock_guard guard(lock);
    file.AsOne([&] {
        file.Run("UPDATE users SET password = ? WHERE id = ?", hash, id);
        file.Run("DELETE FROM tokens WHERE user = ? AND hash != ?", id, Sha256Hex(keptToken));
        file.Run("UPDATE tokens SET use = ? WHERE user = ? AND use = ?", int(Use::Served), id, int(Use::Reset));
    });
}

std::time_t Accounts::LifetimeOf(Use use) {
    constexpr std::time_t hour = 3600, day = 24 * hour;
    return use == Use::SignIn ? 365 * day : use == Use::Confirm ? 30 * day : hour;
}

std::string Accounts::IssueToken(int id, Use use, std::time_t now, std::string token) {
    const std::lock_guard guard(lock);
    file.Run("DELETE FROM tokens WHERE user = ? AND expiry < ?", id, now);
    file.Run("INSERT INTO tokens VALUES (?, ?, ?, ?)", Sha256Hex(token), id, int(use), now + LifetimeOf(use));
    return token;
}

void Accounts::RenewSignIn(const std::string& token, std::time_t now) {
    constexpr std::time_t day = 24 * 3600;  // most calls write nothing
    const std::time_t expiry = now + LifetimeOf(Use::SignIn);
    const std::lock_guard guard(lock);
    file.Run("UPDATE tokens SET expiry = ? WHERE hash = ? AND use = ? AND expiry < ?", expiry, Sha256Hex(token),
             int(Use::SignIn), expiry - day);
}

std::time_t Accounts::LastIssued(int id, Use use) {
    const std::lock_guard guard(lock);
    auto row = file.Ask("SELECT max(expiry) FROM tokens WHERE user = ? AND use = ?", id, int(use));
    row.Next();
    return row.Number(0) ? row.Number(0) - LifetimeOf(use) : 0;
}

std::optional<User> Accounts::WithToken(const std::string& token, Use use, std::time_t now) {
    const std::lock_guard guard(lock);
    return UserOf(
        file.Ask("SELECT id, record, email, identity FROM tokens JOIN users ON id = user"
                 " WHERE hash = ? AND use = ? AND expiry >= ?",
                 Sha256Hex(token), int(use), now));
}

void Accounts::AddPass(const std::string& token, const Caller& holder, std::time_t now) {
    const std::lock_guard guard(lock);
    file.AsOne([&] {
        file.Run("DELETE FROM passes WHERE expiry < ?", now);
        file.Run("INSERT OR REPLACE INTO passes VALUES (?, ?, ?, ?)", Sha256Hex(token), holder.id, holder.facebook,
                 now + (holder.id.empty() ? passLifetime : removalLifetime));
    });
}

Caller Accounts::HolderOf(const std::string& token, std::time_t now) {
    const std::lock_guard guard(lock);
    if (const auto user = WithToken(token, Use::SignIn, now))
        return {.id = std::to_string(user->userId), .facebook = user->facebook};
    auto pass = file.Ask("SELECT user, facebook FROM passes WHERE hash = ? AND expiry >= ?", Sha256Hex(token), now);
    if (!pass.Next()) return {};
    return {.id = pass.Text(0), .facebook = pass.Text(1), .isDeleted = !pass.Text(0).empty()};
}

void Accounts::AddEvent(int id, const std::string& name, const std::string& house, const std::string& json,
                        std::time_t now) {
    constexpr int atOnce = 100;  // where there are far too many from before, nobody waits for all of them
    const std::lock_guard guard(lock);
    file.AsOne([&] {
        file.Run("INSERT INTO events VALUES (?, ?, ?, date(?, 'unixepoch', 'localtime'), ?)", id, name, house, now,
                 json);
        file.Run(
            "DELETE FROM events WHERE rowid IN"
            " (SELECT rowid FROM events WHERE user = ? ORDER BY rowid DESC LIMIT ? OFFSET ?)",
            id, atOnce, mostEvents);
    });
}

std::vector<EventCount> Accounts::CountEvents(const std::string& name, const std::string& firstDay,
                                              const std::string& lastDay) {
    const std::lock_guard guard(lock);
    std::vector<EventCount> counts;
    auto row = file.Ask(
        "SELECT house, sum(count) FROM visits WHERE name = ? AND day BETWEEN ? AND ? AND length(house) BETWEEN 1 AND ?"
        " GROUP BY house ORDER BY 2 DESC, house LIMIT ?",
        name, firstDay, lastDay, longestHouse, mostCounted);
    while (row.Next()) counts.push_back({row.Text(0), int(row.Number(1))});
    return counts;
}

}  // namespace services
