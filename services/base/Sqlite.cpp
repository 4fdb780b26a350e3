#include "services/base/Sqlite.h"

#include "services/base/Message.h"
#include "services/base/Secrets.h"

#include <fmt/format.h>
#include <sqlite3.h>
#include <stdexcept>

namespace services {

Sqlite::Sqlite(const std::filesystem::path& path, const char* schema, Safe safe) : path(path) {
    const auto run = [this](const char* sql) {
        return sqlite3_exec(file, sql, nullptr, nullptr, nullptr) == SQLITE_OK;
    };
    if (sqlite3_open(path.empty() ? ":memory:" : path.c_str(), &file) == SQLITE_OK &&
        run("PRAGMA journal_mode = WAL; PRAGMA synchronous = FULL") && run(schema) &&
        (safe == Safe::AtOnce || run("PRAGMA synchronous = NORMAL")))
        return;
    const std::string reason = sqlite3_errmsg(file);
    sqlite3_close(file);
    throw std::runtime_error(path.string() + ": " + reason);
}

Sqlite::~Sqlite() {
    for (const auto& [sql, statement] : statements) sqlite3_finalize(statement);
    sqlite3_close(file);
}

/// With the file's name: who reads the log may have to bring it back.
static std::runtime_error ErrorOf(sqlite3* file) {
    return std::runtime_error(fmt::format("{}: {}", sqlite3_db_filename(file, "main"), sqlite3_errmsg(file)));
}

sqlite3_stmt* Sqlite::Prepare(const char* sql) {
    sqlite3_stmt*& statement = statements[sql];
    if (!statement && sqlite3_prepare_v2(file, sql, -1, &statement, nullptr) != SQLITE_OK) throw ErrorOf(file);
    return statement;
}

void Sqlite::RollBack() { sqlite3_exec(file, "ROLLBACK", nullptr, nullptr, nullptr); }

void Sqlite::Replace(const std::string& table, const std::string& schema) {
    const std::string kept = table + UtcText(std::time(nullptr), "_until_%Y%m%d%H%M%S");
    const std::string sql = "ALTER TABLE " + table + " RENAME TO " + kept + ';' + schema;
    if (sqlite3_exec(file, sql.c_str(), nullptr, nullptr, nullptr) != SQLITE_OK) throw ErrorOf(file);
}

/// Adds the rows to a table, until one cannot be read: then it returns false.
bool Sqlite::Take(Rows from, const std::string& insert, Place& farthest, std::string& last) {
    const int columns = sqlite3_column_count(from.statement) - 3;
    for (;;) {
        const auto isThere = from.TryNext();
        if (!isThere || !*isThere) return isThere.has_value();
        Rows copy = Ask(insert.c_str());
        for (int column = 0; column < columns; ++column)
            sqlite3_bind_value(copy.statement, column + 1, sqlite3_column_value(from.statement, column));
        copy.Next();
        farthest = std::max(farthest, {from.Text(columns), from.Text(columns + 1)});
        last = from.Text(columns + 2);
    }
}

std::vector<Sqlite::Gap> Sqlite::Mend(const std::string& table, const std::string& key, const std::string& name,
                                      const char* schema, const std::function<void(const Gap&)>& mayLose) {
    bool isSound = false;
    const auto hear = [](void* sound, int, char** texts, char**) {
        *static_cast<bool*>(sound) = texts[0] && std::string_view(texts[0]) == "ok";
        return 0;
    };
    sqlite3_exec(file, ("PRAGMA quick_check(" + table + ")").c_str(), hear, &isSound, nullptr);
    if (isSound) return {};
    const std::string rows = "SELECT *, " + key + ", " + name + " FROM " + table + " WHERE (" + key + ") ";
    const std::string onwards = rows + ">= (?, ?)", backwards = rows + "< (?, ?) ORDER BY 1 DESC, 2 DESC";
    std::string insert = "INSERT OR IGNORE INTO " + table + " VALUES (?";
    // Whoever reads a damaged page cannot commit any more. The one who does sees the table as it was before.
    Sqlite damaged(path, ""), mended(path, "");
    const int columns = sqlite3_column_count(damaged.Ask(onwards.c_str()).statement) - 3;
    for (int column = 1; column < columns; ++column) insert += ", ?";
    insert += ')';

    Place place;
    std::vector<Gap> gaps;
    // To the next place from which rows can be read: the last byte of the key counts up, then the one before it, so it
    // ends after 255 steps a byte.
    const auto skip = [&] {
        for (std::string* part : {&place.second, &place.first})
            for (*part += '\0'; !part->empty(); part->pop_back())
                while (part->back() != '\xff') {
                    ++part->back();
                    Rows row = damaged.Ask(onwards.c_str(), place.first, place.second);
                    const auto isThere = row.TryNext();
                    if (isThere && *isThere) gaps.back().first = row.Text(columns + 2);
                    if (isThere) return true;
                }
        return false;
    };
    mended.AsOne([&] {
        mended.Replace(table, schema);
        std::string last;
        for (bool isMore = true;
             isMore && !mended.Take(damaged.Ask(onwards.c_str(), place.first, place.second), insert, place, last);) {
            Gap& gap = gaps.emplace_back(last);
            isMore = skip();
            if (isMore)
                mended.Take(damaged.Ask(backwards.c_str(), place.first, place.second), insert, place, gap.first);
            const bool isAll = gap.last.empty() && gap.first.empty();
            gap.what = path.string() +
                       (isAll ? ": the table " + table
                              : fmt::format(": what stands between {:?} and {:?}", gap.last, gap.first)) +
                       " cannot be read";
            mayLose(gap);
        }
    });
    return gaps;
}

std::int64_t Sqlite::LastId() const { return sqlite3_last_insert_rowid(file); }

void Sqlite::Settle() const {
    if (!path.empty()) services::Settle(path.string() + "-wal");
}

void Sqlite::Bind(sqlite3_stmt* statement, int place, std::string_view text) {
    if (sqlite3_bind_text64(statement, place, text.empty() ? "" : text.data(), text.size(), SQLITE_TRANSIENT,
                            SQLITE_UTF8))
        throw ErrorOf(sqlite3_db_handle(statement));
}

void Sqlite::Bind(sqlite3_stmt* statement, int place, std::int64_t number) {
    sqlite3_bind_int64(statement, place, number);
}

Sqlite::Rows::~Rows() {
    sqlite3_reset(statement);
    sqlite3_clear_bindings(statement);
}

bool Sqlite::Rows::Next() {
    if (const auto isThere = TryNext()) return *isThere;
    throw ErrorOf(sqlite3_db_handle(statement));
}

std::optional<bool> Sqlite::Rows::TryNext() {
    const int result = sqlite3_step(statement);
    if (result == SQLITE_CORRUPT) return {};
    if (result != SQLITE_ROW && result != SQLITE_DONE) throw ErrorOf(sqlite3_db_handle(statement));
    return result == SQLITE_ROW;
}

std::string Sqlite::Rows::Text(int column) const {
    const auto* start = reinterpret_cast<const char*>(sqlite3_column_text(statement, column));
    return start ? std::string(start, std::size_t(sqlite3_column_bytes(statement, column))) : "";
}

std::int64_t Sqlite::Rows::Number(int column) const { return sqlite3_column_int64(statement, column); }

}  // namespace services
