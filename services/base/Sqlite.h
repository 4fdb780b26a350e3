/// One SQLite file. Errors throw std::runtime_error.
///
///     file.Run("INSERT INTO tokens VALUES (?, ?)", hash, user);
///     for (auto row = file.Ask("SELECT name FROM users WHERE id > ?", 7); row.Next();) names.push_back(row.Text(0));
#pragma once
#include <cstdint>
#include <filesystem>
#include <functional>
#include <optional>
#include <string>
#include <string_view>
#include <unordered_map>
#include <vector>

struct sqlite3;
struct sqlite3_stmt;

namespace services {

class Sqlite {
public:
    class Rows {
    public:
        explicit Rows(sqlite3_stmt* statement) : statement(statement) {}
        ~Rows();
        Rows(const Rows&) = delete;

        bool Next();
        std::string Text(int column) const;
        std::int64_t Number(int column) const;

    private:
        friend Sqlite;
        std::optional<bool> TryNext();  ///< nothing where a page is damaged

        sqlite3_stmt* statement;
    };

    /// From when on a commit outlasts a power cut. Who holds a lock for others does not wait for the disk meanwhile.
    enum class Safe { AtOnce, OnceSettled };

    /// An empty path keeps all in memory. `schema` may hold several statements.
    Sqlite(const std::filesystem::path& path, const char* schema, Safe safe = Safe::AtOnce);
    ~Sqlite();
    Sqlite(const Sqlite&) = delete;

    /// `sql` is a literal: it is prepared once, and known again by its address.
    template <class... Values> Rows Ask(const char* sql, const Values&... values) {
        sqlite3_stmt* statement = Prepare(sql);
        [[maybe_unused]] int place = 0;
        (Bind(statement, ++place, values), ...);
        return Rows(statement);
    }
    template <class... Values> void Run(const char* sql, const Values&... values) { Ask(sql, values...).Next(); }

    /// All that `work` writes, or nothing where it throws.
    template <class F> void AsOne(F work) {
        Run("BEGIN");
        try {
            work();
            Run("COMMIT");
        } catch (...) {
            RollBack();
            throw;
        }
    }
    /// Begins a table anew, with all of the `schema` that is missing then. What it was stays in the file.
    void Replace(const std::string& table, const std::string& schema);
    /// Where pages of the table cannot be read, replaces it by one from the rows before and behind them. `key` is the
    /// two columns by which it is ordered, and `name` what names a row, in SQL.
    ///
    /// Who throws in `mayLose` keeps all as it is.
    struct Gap {
        std::string last, first;  ///< names of the rows before and behind it
        std::string what;         ///< for the log
    };
    std::vector<Gap> Mend(const std::string& table, const std::string& key, const std::string& name, const char* schema,
                          const std::function<void(const Gap&)>& mayLose);
    std::int64_t LastId() const;
    /// Waits until all commits so far are on the disk. Safe on any thread, beside any other call.
    void Settle() const;

private:
    sqlite3_stmt* Prepare(const char* sql);
    void RollBack();
    using Place = std::pair<std::string, std::string>;  ///< in the order of a table
    bool Take(Rows from, const std::string& insert, Place& farthest, std::string& last);
    static void Bind(sqlite3_stmt* statement, int place, std::string_view text);
    static void Bind(sqlite3_stmt* statement, int place, std::int64_t number);

    const std::filesystem::path path;
    sqlite3* file = nullptr;
    std::unordered_map<const char*, sqlite3_stmt*> statements;
};

}  // namespace services
