/*
 * Keeps JSON values by player and key in SQLite, next to a table of accounts. All SQL goes through
 * Run, which prepares each text once, keeps the statement for the next call and turns errors into
 * exceptions. An empty folder gives a database in memory that ends with the object.
 */
#include "practice/store.h"

#include <sqlite3.h>

namespace practice {

Store::Store(const std::filesystem::path& folder) {
    if (!folder.empty()) std::filesystem::create_directories(folder);
    std::string file = folder.empty() ? ":memory:" : (folder / "practice.db").string();
    if (sqlite3_open(file.c_str(), &database_) != SQLITE_OK)
        throw std::runtime_error("can't open " + file + ": " + sqlite3_errmsg(database_));
    using enum std::filesystem::perms;
    // This comes before the switch to WAL because SQLite gives the files beside the database the
    // same permissions.
    if (!folder.empty()) std::filesystem::permissions(file, owner_read | owner_write);  // it holds the signing key
    // Waits up to two seconds for another connection's lock before failing.
    sqlite3_busy_timeout(database_, 2000);
    Run("PRAGMA journal_mode = WAL");
    // With WAL, a power cut may lose the last commits but doesn't corrupt the database.
    Run("PRAGMA synchronous = NORMAL");
    Run("CREATE TABLE IF NOT EXISTS records (player INTEGER, key TEXT, value TEXT NOT NULL, PRIMARY KEY (player, key)) WITHOUT ROWID");
    // AUTOINCREMENT is what creates sqlite_sequence, which the last statement seeds so that the
    // first account gets 1001. UNIQUE still lets many accounts have a null mobile or email.
    Run("CREATE TABLE IF NOT EXISTS accounts (id INTEGER PRIMARY KEY AUTOINCREMENT, username TEXT UNIQUE, device TEXT,"
        " mobile TEXT UNIQUE, email TEXT UNIQUE)");
    // Lower ids belong to the people of the practice world.
    Run("INSERT INTO sqlite_sequence SELECT 'accounts', 1000 WHERE NOT EXISTS (SELECT * FROM sqlite_sequence WHERE name = 'accounts')");
}

// Statements go first, since sqlite3_close refuses while one remains.
Store::~Store() {
    for (auto& [sql, statement] : statements_)
        sqlite3_finalize(statement);
    sqlite3_close(database_);
}

std::vector<Json::List> Store::Run(const std::string& sql, const Json::List& values) {
    auto check = [&](int code) {
        if (code == SQLITE_OK || code == SQLITE_ROW || code == SQLITE_DONE) return code;
        throw std::runtime_error(std::string(sqlite3_errmsg(database_)) + " in: " + sql);
    };
    // A reference into the map, so preparing fills the cache. After a failed prepare it stays null
    // and the next call tries again.
    auto*& statement = statements_[sql];
    if (!statement) check(sqlite3_prepare_v2(database_, sql.c_str(), -1, &statement, nullptr));
    // Resets on every way out, exceptions included; otherwise the cached statement could hold its
    // lock and refuse new bindings.
    struct Reset {
        sqlite3_stmt* statement;
        ~Reset() {
            sqlite3_reset(statement);
            sqlite3_clear_bindings(statement);
        }
    } reset{statement};
    for (int i = 0; const Json& value : values) {
        // SQLite counts parameters from 1.
        ++i;
        if (value.IsNull())
            check(sqlite3_bind_null(statement, i));
        else if (value.IsInt())
            check(sqlite3_bind_int64(statement, i, value.Int()));
        else if (value.IsNumber())
            check(sqlite3_bind_double(statement, i, value.Number()));
        else {
            // Lists and objects are stored as their JSON text. SQLite must copy it, as the string
            // ends with this block.
            std::string text = value.IsString() ? value.String() : value.Text();
            check(sqlite3_bind_text(statement, i, text.data(), int(text.size()), SQLITE_TRANSIENT));
        }
    }
    std::vector<Json::List> rows;
    // A statement without results is done at the first step and returns no rows.
    while (check(sqlite3_step(statement)) == SQLITE_ROW) {
        auto& row = rows.emplace_back();
        for (int i = 0; i < sqlite3_column_count(statement); ++i) {
            switch (sqlite3_column_type(statement, i)) {
            case SQLITE_INTEGER: row.push_back(sqlite3_column_int64(statement, i)); break;
            case SQLITE_FLOAT: row.push_back(sqlite3_column_double(statement, i)); break;
            case SQLITE_NULL: row.push_back(nullptr); break;
            default: row.push_back(reinterpret_cast<const char*>(sqlite3_column_text(statement, i)));
            }
        }
    }
    return rows;
}

// A missing record reads as null, which matches Set, where null deletes the record.
Json Store::Get(std::int64_t player, const std::string& key) {
    auto rows = Run("SELECT value FROM records WHERE player = ? AND key = ?", {player, key});
    return rows.empty() ? Json() : Json::Parse(rows[0][0].String());
}

void Store::Set(std::int64_t player, const std::string& key, const Json& value) {
    if (value.IsNull())
        Run("DELETE FROM records WHERE player = ? AND key = ?", {player, key});
    else
        Run("INSERT OR REPLACE INTO records VALUES (?, ?, ?)", {player, key, value.Text()});
}

std::map<std::int64_t, Json> Store::All(const std::string& key) {
    std::map<std::int64_t, Json> all;
    for (auto& row : Run("SELECT player, value FROM records WHERE key = ?", {key}))
        all[row[0].Int()] = Json::Parse(row[1].String());
    return all;
}

}  // namespace practice
