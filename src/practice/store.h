#pragma once
#include <filesystem>

struct sqlite3;
struct sqlite3_stmt;

namespace practice {

using engine::Json;

/// The server's database: one SQLite file, which survives a kill at any moment. Each player has records by key;
/// player 0 holds those of the server itself.
class Store {
public:
    /// Without a folder it is kept in memory.
    explicit Store(const std::filesystem::path& folder = {});
    ~Store();
    Store(const Store&) = delete;

    Json Get(std::int64_t player, const std::string& key);
    void Set(std::int64_t player, const std::string& key, const Json& value);  // null removes it
    /// All players that have such a record.
    std::map<std::int64_t, Json> All(const std::string& key);

    /// Rolls back when `run` throws. Transactions may be nested.
    template <class F> auto InTransaction(F run) {
        Transaction transaction(*this);
        if constexpr (std::is_void_v<decltype(run())>) {
            run();
            transaction.Commit();
        } else {
            auto result = run();
            transaction.Commit();
            return result;
        }
    }

    /// For tables of a feature's own. The values are bound to the question marks; returns the rows.
    std::vector<Json::List> Run(const std::string& sql, const Json::List& values = {});

private:
    struct Transaction {
        Store& store;
        bool open = true;
        explicit Transaction(Store& store) : store(store) { store.Run("SAVEPOINT step"); }
        ~Transaction() {
            if (open) {
                store.Run("ROLLBACK TO step");
                store.Run("RELEASE step");
            }
        }
        void Commit() {
            store.Run("RELEASE step");
            open = false;
        }
    };
    sqlite3* database_ = nullptr;
    std::map<std::string, sqlite3_stmt*> statements_;
};

}  // namespace practice
