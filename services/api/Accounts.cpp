#include "services/api/Accounts.h"

#include "services/base/Secrets.h"

namespace services {

namespace {

// AUTOINCREMENT: an id names a user's designs and files, so that of a deleted account is never given again.
constexpr const char* schema = R"(
    PRAGMA foreign_keys = ON;
    PRAGMA secure_delete = ON;
    CREATE TABLE IF NOT EXISTS users (id INTEGER PRIMARY KEY AUTOINCREMENT, email TEXT UNIQUE COLLATE NOCASE,
                                      identity TEXT UNIQUE, password TEXT, record TEXT);
    CREATE TABLE IF NOT EXISTS tokens (hash TEXT PRIMARY KEY, user REFERENCES users ON DELETE CASCADE, use INTEGER,
                                       expiry INTEGER) WITHOUT ROWID;
    CREATE INDEX IF NOT EXISTS tokens_by_user ON tokens (user);
    CREATE TABLE IF NOT EXISTS events (user REFERENCES users ON DELETE CASCADE, name TEXT, house TEXT, day TEXT, json TEXT);
    CREATE INDEX IF NOT EXISTS events_by_name ON events (name, day, house);
)";

std::optional<User> UserOf(Sqlite::Rows row) {
    if (!row.Next()) return {};
    auto user = engine::Read<User>(row.Text(1));
    user.userId = int(row.Number(0));
    return user;
}

std::string RecordOf(User user) {
    user.password = user.password_confirmation = "";
    return engine::Write(user);
}

}  // namespace

Accounts::Accounts(const std::filesystem::path& path) : file(path, schema), isQuick(path.empty()) {}

int Accounts::Add(User user, const std::string& identity) {
    const std::string hash = identity.empty() ? HashPassword(user.password, isQuick) : "";
    file.Run("INSERT INTO users (email, identity, password, record) VALUES (?, nullif(?, ''), ?, ?)", user.email,
             identity, hash, RecordOf(user));
    return int(file.LastId());
}

void Accounts::Save(User user) { file.Run("UPDATE users SET record = ? WHERE id = ?", RecordOf(user), user.userId); }

void Accounts::Remove(int id) { file.Run("DELETE FROM users WHERE id = ?", id); }

std::optional<User> Accounts::WithEmail(const std::string& email) {
    return UserOf(file.Ask("SELECT id, record FROM users WHERE email = ?", email));
}

std::optional<User> Accounts::WithIdentity(const std::string& identity) {
    return UserOf(file.Ask("SELECT id, record FROM users WHERE identity = ?", identity));
}

bool Accounts::HasPassword(int id, const std::string& password) {
    auto row = file.Ask("SELECT password FROM users WHERE id = ? AND password != ''", id);
    return row.Next() && IsPasswordOf(row.Text(0), password);
}

void Accounts::SetPassword(int id, const std::string& password, const std::string& keptToken) {
    file.AsOne([&] {
        file.Run("UPDATE users SET password = ? WHERE id = ?", HashPassword(password, isQuick), id);
        file.Run("DELETE FROM tokens WHERE user = ? AND hash != ?", id, Sha256Hex(keptToken));
    });
}

std::time_t Accounts::LifetimeOf(Use use) {
    constexpr std::time_t hour = 3600, day = 24 * hour;
    return use == Use::SignIn ? 365 * day : use == Use::Confirm ? 30 * day : hour;
}

std::string Accounts::IssueToken(int id, Use use, std::time_t now) {
    std::string token = RandomHex(32);
    file.AsOne([&] {
        file.Run("DELETE FROM tokens WHERE user = ? AND expiry < ?", id, now);
        file.Run("INSERT INTO tokens VALUES (?, ?, ?, ?)", Sha256Hex(token), id, int(use), now + LifetimeOf(use));
    });
    return token;
}

std::optional<User> Accounts::WithToken(const std::string& token, Use use, std::time_t now) {
    return UserOf(
        file.Ask("SELECT id, record FROM tokens JOIN users ON id = user WHERE hash = ? AND use = ? AND expiry >= ?",
                 Sha256Hex(token), int(use), now));
}

void Accounts::AddEvent(int id, const std::string& name, const std::string& house, const std::string& json,
                        std::time_t now) {
    file.Run("INSERT INTO events VALUES (?, ?, ?, date(?, 'unixepoch', 'localtime'), ?)", id, name, house, now, json);
}

std::vector<EventCount> Accounts::CountEvents(const std::string& name, const std::string& firstDay,
                                              const std::string& lastDay) {
    std::vector<EventCount> counts;
    auto row = file.Ask(
        "SELECT house, count(*) FROM events WHERE name = ? AND day BETWEEN ? AND ? AND house != ''"
        " GROUP BY house ORDER BY 2 DESC, house",
        name, firstDay, lastDay);
    while (row.Next()) counts.push_back({row.Text(0), int(row.Number(1))});
    return counts;
}

}  // namespace services
