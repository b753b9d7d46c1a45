#include "server/Database.h"

#include <fcntl.h>
#include <sqlite3.h>
#include <unistd.h>

#include <algorithm>
#include <memory>
#include <utility>

#include "Engine/Clock.h"
#include "Game/SearchFor.h"

namespace Server {

Row::Row(sqlite3_stmt* statement) : statement_(statement) { Next(); }
Row::Row(Row&& other) noexcept
    : statement_(std::exchange(other.statement_, nullptr)), found_(std::exchange(other.found_, false)) {}
Row::~Row() {
    if (statement_) sqlite3_reset(statement_);
}

void Row::Next() {
    int result = statement_ ? sqlite3_step(statement_) : SQLITE_DONE;
    found_ = result == SQLITE_ROW;
    if (found_ || !statement_) return;
    auto* finished = std::exchange(statement_, nullptr);
    std::string why = sqlite3_errmsg(sqlite3_db_handle(finished));
    sqlite3_reset(finished);
    if (result != SQLITE_DONE) throw DatabaseError(why);
}

int64_t Row::Number(int column) const { return found_ ? sqlite3_column_int64(statement_, column) : 0; }
double Row::Real(int column) const { return found_ ? sqlite3_column_double(statement_, column) : 0; }
std::string Row::Text(int column) const {
    if (!found_) return "";
    auto* text = static_cast<const char*>(sqlite3_column_blob(statement_, column));
    return text ? std::string(text, static_cast<size_t>(sqlite3_column_bytes(statement_, column))) : "";
}

// Of SQLite's own, one forged line too many makes everybody's query fail.
static void AddSum(sqlite3* db) {
    struct Sums {
        int64_t total;
        bool any;
    };
    auto add = [](sqlite3_context* context, int, sqlite3_value** values) {
        auto* sums = static_cast<Sums*>(sqlite3_aggregate_context(context, sizeof(Sums)));
        if (!sums || sqlite3_value_type(*values) == SQLITE_NULL) return;
        sums->total = Sum(sums->total, sqlite3_value_int64(*values));
        sums->any = true;
    };
    auto end = [](sqlite3_context* context) {
        const auto* sums = static_cast<Sums*>(sqlite3_aggregate_context(context, 0));
        sums && sums->any ? sqlite3_result_int64(context, sums->total) : sqlite3_result_null(context);
    };
    sqlite3_create_function(db, "sum", 1, SQLITE_UTF8 | SQLITE_DETERMINISTIC | SQLITE_INNOCUOUS, nullptr,
                            nullptr, add, end);
}

// found(typed, text): as the phones search their lists, but who types nothing finds nobody
static void AddFound(sqlite3* db) {
    auto found = [](sqlite3_context* context, int, sqlite3_value** values) {
        auto text = [=](int i) {
            const auto* bytes = static_cast<const char*>(sqlite3_value_blob(values[i]));
            return std::string(bytes ? bytes : "", static_cast<size_t>(sqlite3_value_bytes(values[i])));
        };
        std::unique_ptr<SearchFor> fresh;  // SQLite keeps it for the query's other rows
        const auto* wanted = static_cast<SearchFor*>(sqlite3_get_auxdata(context, 0));
        if (!wanted) wanted = (fresh = std::make_unique<SearchFor>(text(0))).get();
        sqlite3_result_int(context, *wanted && wanted->In(text(1)));
        if (fresh)
            sqlite3_set_auxdata(context, 0, fresh.release(),
                                [](void* kept) { delete static_cast<SearchFor*>(kept); });
    };
    sqlite3_create_function(db, "found", 2, SQLITE_UTF8 | SQLITE_DETERMINISTIC | SQLITE_INNOCUOUS, nullptr,
                            found, nullptr, nullptr);
}

Database::Database(const std::string& path) {
    constexpr int alone = SQLITE_OPEN_READWRITE | SQLITE_OPEN_CREATE | SQLITE_OPEN_NOMUTEX;  // one thread
    if (sqlite3_open_v2(path.c_str(), &db_, alone, nullptr) != SQLITE_OK) {
        const std::string why = sqlite3_errmsg(db_);
        sqlite3_close(db_);
        throw DatabaseError(why);
    }
    sqlite3_busy_timeout(db_, 5000);
    AddSum(db_);
    AddFound(db_);
    // A killed server loses nothing that it has answered: the log is written before every reply. Whoever must
    // not lose it in a power cut either waits for Flush.
    Script("PRAGMA journal_mode = WAL; PRAGMA synchronous = NORMAL; PRAGMA foreign_keys = ON;");
    // KB. With the usual 2 MB most looks at a large table would read it anew.
    Script("PRAGMA cache_size = -65536");
    Find("SELECT 1 FROM sqlite_schema");  // opens the log
    log_ = open((path + "-wal").c_str(), O_RDONLY | O_CLOEXEC);
}

Database::~Database() {
    for (auto& [sql, all] : statements_)
        for (auto* statement : all) sqlite3_finalize(statement);
    sqlite3_close(db_);
    if (log_ >= 0) close(log_);
}

sqlite3_stmt* Database::Prepare(std::string_view sql) {
    auto& all = statements_[std::string(sql)];
    auto free = std::ranges::find_if(all, [](auto* s) { return !sqlite3_stmt_busy(s); });
    if (free != all.end()) {
        sqlite3_reset(*free);
        sqlite3_clear_bindings(*free);
        return *free;
    }
    sqlite3_stmt* statement = nullptr;
    if (sqlite3_prepare_v3(db_, sql.data(), static_cast<int>(sql.size()), SQLITE_PREPARE_PERSISTENT,
                           &statement, nullptr) != SQLITE_OK)
        throw DatabaseError(sqlite3_errmsg(db_));
    return all.emplace_back(statement);
}

void Database::BindNumber(sqlite3_stmt* s, int index, int64_t value) { sqlite3_bind_int64(s, index, value); }
void Database::BindReal(sqlite3_stmt* s, int index, double value) { sqlite3_bind_double(s, index, value); }
void Database::BindText(sqlite3_stmt* s, int index, std::string_view value) {
    sqlite3_bind_text64(s, index, value.data() ? value.data() : "", value.size(), SQLITE_TRANSIENT,
                        SQLITE_UTF8);
}

// Where no such log can be kept each transaction waits for the disk by itself.
bool Database::Flush() const { return log_ < 0 || fdatasync(log_) == 0; }

int64_t Database::Steps() const {
    int64_t steps = 0;
    for (auto& [sql, all] : statements_)
        for (auto* statement : all) steps += sqlite3_stmt_status(statement, SQLITE_STMTSTATUS_VM_STEP, false);
    return steps;
}
std::vector<std::string> Database::Texts() const {
    std::vector<std::string> texts;
    for (auto& entry : statements_) texts.push_back(entry.first);
    return texts;
}
bool Database::InTransaction() const { return !sqlite3_get_autocommit(db_); }
int64_t Database::Changes() const { return sqlite3_changes64(db_); }
int64_t Database::LastId() const { return sqlite3_last_insert_rowid(db_); }

void Database::Script(const char* sql) {
    char* error = nullptr;
    if (sqlite3_exec(db_, sql, nullptr, nullptr, &error) == SQLITE_OK) return;
    std::string why = error ? error : "unknown";
    sqlite3_free(error);
    throw DatabaseError(why);
}

Transaction::Transaction(Database& db) : db_(db) { db_.Run("BEGIN IMMEDIATE"); }

Transaction::~Transaction() {
    if (!db_.InTransaction()) return;
    try {
        db_.Run("ROLLBACK");
    } catch (const DatabaseError&) {
        // The database has taken everything back by itself.
    }
}

void AddColumn(Database& db, const std::string& table, const std::string& name, const std::string& kind) {
    if (db.Find("SELECT 1 FROM pragma_table_info(?) WHERE name = ?", table, name)) return;
    db.Script(("ALTER TABLE " + table + " ADD COLUMN " + name + " " + kind).c_str());
}

void GoOnAbove(Database& db, const std::string& table, int64_t pace) {
    // The clock alone tells how much a backup may have forgotten. Beyond 2057 none is right: lots' numbers have 32 bits
    // on the phones.
    constexpr int64_t begin = 1'767'225'600'000, longest = 1'000'000'000'000;  // 2026, and ms from then on
    const int64_t next = std::clamp<int64_t>(Engine::Clock::UtcMs() - begin, 0, longest) / pace;
    // A clock that was ahead once tells nothing: then chance leads past what was given out.
    const int64_t room = 100'000'000 / pace;
    if (db.Run(
            "UPDATE sqlite_sequence SET seq = iif(seq > ?1, seq + 1 + abs(random() % ?2), ?1) WHERE name = ?3",
            next, room, table))
        return;
    // It has had no row yet; nor has a new server, which nobody knows.
    db.Run("INSERT INTO sqlite_sequence(name, seq) SELECT ?, ? WHERE EXISTS(SELECT 1 FROM accounts)", table,
           next);
}

}  // namespace Server
