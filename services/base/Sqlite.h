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

        static std::string TextOf(sqlite3_stmt* statement, int column);

    private:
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
    /// Where a page of the table cannot be read, makes the table anew from the rows before and behind it, and returns
    /// the names of the last one and the first one. Else returns none. `name` is what names a row, in SQL.
    ///
    /// What is left of the damaged table stays in the file. Who throws in `mayLose` keeps all as it is.
    struct Gap {
        std::string last, first;
        std::string what;  ///< for the log
    };
    std::optional<Gap> Mend(const std::string& table, const std::string& name, const char* schema,
                            const std::function<void(const Gap&)>& mayLose);
    std::int64_t LastId() const;
    /// Waits until all commits so far are on the disk. Safe on any thread, beside any other call.
    void Settle() const;

private:
    sqlite3_stmt* Prepare(const char* sql);
    void RollBack();
    void Execute(const std::string& sql);
    bool CopyRows(sqlite3* damaged, const std::string& table, const std::string& name, std::string& last);
    static void Bind(sqlite3_stmt* statement, int place, std::string_view text);
    static void Bind(sqlite3_stmt* statement, int place, std::int64_t number);

    const std::filesystem::path path;
    sqlite3* file = nullptr;
    std::unordered_map<const char*, sqlite3_stmt*> statements;
};

}  // namespace services
