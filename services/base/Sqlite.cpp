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

void Sqlite::Execute(const std::string& sql) {
    if (sqlite3_exec(file, sql.c_str(), nullptr, nullptr, nullptr) != SQLITE_OK) throw ErrorOf(file);
}

/// Copies a table row by row, until one cannot be read: then it returns false.
bool Sqlite::CopyRows(sqlite3* damaged, const std::string& table, const std::string& name, std::string& last) {
    const auto prepare = [](sqlite3* in, const std::string& sql) {
        sqlite3_stmt* statement = nullptr;
        if (sqlite3_prepare_v2(in, sql.c_str(), -1, &statement, nullptr) != SQLITE_OK) throw ErrorOf(in);
        return std::unique_ptr<sqlite3_stmt, decltype(&sqlite3_finalize)>(statement, sqlite3_finalize);
    };
    const auto source = prepare(damaged, "SELECT *, " + name + " FROM " + table);
    const int columns = sqlite3_column_count(source.get()) - 1;
    std::string insert = "INSERT OR IGNORE INTO " + table + " VALUES (?";
    for (int column = 1; column < columns; ++column) insert += ", ?";
    const auto target = prepare(file, insert + ')');
    int result = 0;
    while ((result = sqlite3_step(source.get())) == SQLITE_ROW) {
        for (int column = 0; column < columns; ++column)
            sqlite3_bind_value(target.get(), column + 1, sqlite3_column_value(source.get(), column));
        if (sqlite3_step(target.get()) != SQLITE_DONE) throw ErrorOf(file);
        sqlite3_reset(target.get());
        last = Rows::TextOf(source.get(), columns);
    }
    if (result != SQLITE_DONE && result != SQLITE_CORRUPT) throw ErrorOf(damaged);
    return result == SQLITE_DONE;
}

std::optional<Sqlite::Gap> Sqlite::Mend(const std::string& table, const std::string& name, const char* schema,
                                        const std::function<void(const Gap&)>& mayLose) {
    bool isSound = false;
    const auto hear = [](void* sound, int, char** texts, char**) {
        *static_cast<bool*>(sound) = texts[0] && std::string_view(texts[0]) == "ok";
        return 0;
    };
    sqlite3_exec(file, ("PRAGMA quick_check(" + table + ")").c_str(), hear, &isSound, nullptr);
    if (isSound) return {};
    // Whoever reads a damaged page cannot commit any more. This one sees the table as it was before.
    Sqlite damaged(path, "");
    Gap gap;
    bool isWhole = false;
    AsOne([&] {
        Execute("ALTER TABLE " + table + " RENAME TO " + table + UtcText(std::time(nullptr), "_until_%Y%m%d%H%M%S"));
        Execute(schema);
        isWhole = CopyRows(damaged.file, table, name, gap.last);
        if (isWhole) return;
        damaged.Execute("PRAGMA reverse_unordered_selects = 1");
        CopyRows(damaged.file, table, name, gap.first);
        const bool isAll = gap.last.empty() && gap.first.empty();
        gap.what =
            path.string() +
            (isAll ? ": the table " + table : fmt::format(": what stands between {:?} and {:?}", gap.last, gap.first)) +
            " cannot be read";
        mayLose(gap);
    });
    return isWhole ? std::nullopt : std::optional(gap);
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
    const int result = sqlite3_step(statement);
    if (result != SQLITE_ROW && result != SQLITE_DONE) throw ErrorOf(sqlite3_db_handle(statement));
    return result == SQLITE_ROW;
}

std::string Sqlite::Rows::Text(int column) const { return TextOf(statement, column); }

std::string Sqlite::Rows::TextOf(sqlite3_stmt* statement, int column) {
    const auto* start = reinterpret_cast<const char*>(sqlite3_column_text(statement, column));
    return start ? std::string(start, std::size_t(sqlite3_column_bytes(statement, column))) : "";
}

std::int64_t Sqlite::Rows::Number(int column) const { return sqlite3_column_int64(statement, column); }

}  // namespace services
