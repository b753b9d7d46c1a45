// Database: SQLite with nothing but prepared statements.
//
//     db.Run("UPDATE accounts SET first = ? WHERE id = ?", name, id);
//     for (auto row = db.Find("SELECT id, first FROM accounts WHERE region = ?", region); row; row.Next())
//         use(row.Number(0), row.Text(1));
//
// sum() of whatever phones have told ends at MostSum: it fails never.
//
// SQLite doesn't know how many rows have the same value, and may take an index that leads through all that a town has
// ever gathered. A plus keeps it from that: WHERE +kind = 0 AND seller = ?. An index of some rows only is taken where
// the query says which: WHERE sn = ? AND sn > 0.
//
// Rows may be read inside one another, those of the same query too. One thread at a time.
#pragma once
#include <algorithm>
#include <cstdint>
#include <memory>
#include <stdexcept>
#include <string>
#include <string_view>
#include <type_traits>
#include <unordered_map>
#include <vector>

struct sqlite3;
struct sqlite3_stmt;

namespace Server {

constexpr int64_t MostSum = 1'000'000'000'000'000'000;
constexpr int64_t Sum(int64_t a, int64_t b) {
    auto bounded = [](int64_t value) { return std::clamp(value, -MostSum, MostSum); };
    return bounded(bounded(a) + bounded(b));
}

struct DatabaseError : std::runtime_error {
    using std::runtime_error::runtime_error;
};

class Row {
  public:
    explicit Row(sqlite3_stmt* statement);
    Row(Row&& other) noexcept;
    ~Row();  // the statement is free for its next use

    explicit operator bool() const { return found_; }
    void Next();  // behind the last row there are only zeros and empty texts
    int64_t Number(int column) const;
    double Real(int column) const;
    std::string Text(int column) const;

  private:
    sqlite3_stmt* statement_;
    bool found_ = false;
};

class Database {
  public:
    explicit Database(const std::string& path);
    ~Database();
    Database(const Database&) = delete;

    template <class... Args>
    Row Find(std::string_view sql, const Args&... args) {
        sqlite3_stmt* statement = Prepare(sql);
        int index = 0;
        (Bind(statement, ++index, args), ...);
        return Row(statement);
    }
    template <class... Args>
    std::vector<int64_t> Numbers(std::string_view sql, const Args&... args) {  // the first column of all rows
        std::vector<int64_t> numbers;
        for (auto row = Find(sql, args...); row; row.Next()) numbers.push_back(row.Number(0));
        return numbers;
    }
    template <class... Args>
    int64_t Run(std::string_view sql, const Args&... args) {  // rows changed
        Find(sql, args...);
        return Changes();
    }
    int64_t LastId() const;
    void Script(const char* sql);  // several statements of our own, without values
    bool InTransaction() const;
    // Steps of all statements until now. What a request costs can be told by them on the busiest machine.
    int64_t Steps() const;
    // Each text is kept ready for its next use, for ever: what a phone has told may be bound to one, but never
    // stand in it.
    std::vector<std::string> Texts() const;
    // True when all that has been written until now is on the disk. Takes its time, so any thread may call
    // it.
    bool Flush() const;

  private:
    sqlite3_stmt* Prepare(std::string_view sql);
    int64_t Changes() const;
    static void BindNumber(sqlite3_stmt* statement, int index, int64_t value);
    static void BindReal(sqlite3_stmt* statement, int index, double value);
    static void BindText(sqlite3_stmt* statement, int index, std::string_view value);
    template <class T>
    static void Bind(sqlite3_stmt* statement, int index, const T& value) {
        if constexpr (std::is_floating_point_v<T>)
            BindReal(statement, index, value);
        else if constexpr (std::is_integral_v<T> || std::is_enum_v<T>)
            BindNumber(statement, index, static_cast<int64_t>(value));
        else
            BindText(statement, index, value);
    }

    sqlite3* db_ = nullptr;
    int log_ = -1;  // the file that all changes go to first
    std::unordered_map<std::string, std::vector<sqlite3_stmt*>>
        statements_;  // one more for each row still read
};

// All or nothing: without Commit the changes are taken back. What has been committed survives the death of
// the program; a power cut only when the disk has it, see Flush.
class Transaction {
  public:
    enum Durability { Fast, Safe };  // of a route: whether its answer waits for the disk
    explicit Transaction(Database& db);
    ~Transaction();
    void Commit() { db_.Run("COMMIT"); }

  private:
    Database& db_;
};

// For tables that an older server made without it
void AddColumn(Database& db, const std::string& table, const std::string& name, const std::string& kind);
// Phones know the last rows of this table by their numbers, and keep what came with them. A server that was set
// back to a backup doesn't: from each start on, new rows have numbers that it can't have given out before, as long as
// there is no more than one in `pace` ms.
void GoOnAbove(Database& db, const std::string& table, int64_t pace = 1000);

}  // namespace Server
