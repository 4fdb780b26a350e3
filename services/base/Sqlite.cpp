#include "services/base/Sqlite.h"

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
    const int result = sqlite3_step(statement);
    if (result != SQLITE_ROW && result != SQLITE_DONE) throw ErrorOf(sqlite3_db_handle(statement));
    return result == SQLITE_ROW;
}

std::string Sqlite::Rows::Text(int column) const {
    const auto* start = reinterpret_cast<const char*>(sqlite3_column_text(statement, column));
    return start ? std::string(start, std::size_t(sqlite3_column_bytes(statement, column))) : "";
}

std::int64_t Sqlite::Rows::Number(int column) const { return sqlite3_column_int64(statement, column); }

}  // namespace services
