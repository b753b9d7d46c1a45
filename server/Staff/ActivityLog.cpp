// The log of all that players did (Money/Activity.h), for the staff to search. A million lines are read in no time:
// an index knows in which of them each three letters stand.
#include <algorithm>
#include <set>

#include "Engine/Strings.h"
#include "Game/Money/Titles.h"
#include "Net/Wire/WireOversight.h"
#include "server/Staff/Nicks.h"
#include "server/Staff/StaffFeature.h"

namespace Server::Staff {
namespace {

namespace Strings = Engine::Strings;

constexpr size_t PageLength = 500;
constexpr int64_t MostRead = 20'000;  // lines that are looked through one by one: all others wait meanwhile
constexpr int64_t MostNamesakes = 20;
constexpr int32_t ShortestIndexed = 3, LongestAsked = 40;  // letters; phones send no more

constexpr std::string_view kinds[] = {"game", "other",  "money",  "market",  "account", "vip",
                                      "club", "notary", "plates", "auction", "war",     "wallet"};

struct Asked {
    int64_t before = INT64_MAX, player = 0;
    std::string kind, words;
};

// Neither what comes by itself nor what only moved between his own accounts
bool IsOther(const std::string& text) {
    constexpr std::string_view own[] = {
        "Снятие",           "Внесение",        "Копилка",        "Перевод с накоп",
        "Перевод на накоп", "Открытие вклада", "Возврат вклада", "Досрочное закрытие вклада",
        "ZuzovIZ",          "Онлайн-дивиденды"};
    constexpr std::string_view cash = "[нал] ";
    const auto line = std::string_view(text).substr(text.starts_with(cash) ? cash.size() : 0);
    return !Game::TitleIs(Game::Title::Routine, line) &&
           std::ranges::none_of(own, [&](auto begins) { return line.starts_with(begins); });
}

// What the index is asked for: lines that have all these three letters, anywhere. The more of them, the longer it takes,
// and lines often differ in nothing but a number: then those around it are enough, with the first and the last. Other
// words are covered by every third. So a few lines too many are found, and each is read before it counts.
std::string InThrees(const std::string& words) {
    const auto letters = Strings::CodePoints(words);
    const bool anyNumber = std::ranges::any_of(letters, Strings::IsDigit);
    std::string threes;
    for (size_t i = 0; i + 3 <= letters.size(); i++) {
        const bool end = i == 0 || i + 3 == letters.size();
        const bool wanted =
            anyNumber ? std::any_of(&letters[i], &letters[i] + 3, Strings::IsDigit) : i % 3 == 0;
        if (!wanted && !end) continue;
        std::string three;
        for (size_t k = i; k < i + 3; k++) three += Strings::FromCodePoint(letters[k]);
        threes += "\"" + Strings::Replace(three, "\"", "\"\"") + "\" ";
    }
    return threes;
}

// Lines in the order of `from`, the newest first, until a page is full or it has taken long enough. Returns
// the id down to which it has read, 0 = all.
int64_t Read(Call& call, const Asked& asked, const std::string& from, std::vector<NActivityRow>& rows,
             const std::string& id = "j.id") {
    // Each of these texts uses some of the values; the first words name them all.
    const std::string sql =
        "WITH asked AS (SELECT ?1, ?2, ?3, ?4) SELECT j.id, j.time, j.account, j.amount, "
        "j.kind, j.text FROM " +
        from + " ORDER BY " + id + " DESC";
    const bool other = asked.kind == "other";
    const auto words = asked.player ? "" : Strings::Lower(asked.words);
    int64_t read = 0, last = 0;
    size_t found = 0;
    for (auto row =
             call.db.Find(sql, asked.before, asked.player, other ? "game" : asked.kind, InThrees(words));
         row; row.Next()) {
        if (found > PageLength || ++read > MostRead) return last;
        last = row.Number(0);
        auto text = row.Text(5);
        if (other && !IsOther(text)) continue;
        if (!words.empty() && !Strings::Contains(Strings::Lower(text), words)) continue;
        found++;
        rows.push_back({.id = row.Number(0),
                        .time = row.Number(1),
                        .player = row.Number(2),
                        .amount = row.Number(3),
                        .kind = row.Text(4),
                        .text = std::move(text)});
    }
    return 0;
}

// "+" keeps the index of kinds out where another one finds less.
std::string OfKind(const Asked& asked, bool indexed) {
    return asked.kind.empty() ? "" : indexed ? " AND j.kind = ?3" : " AND +j.kind = ?3";
}

int64_t ReadPlayer(Call& call, Asked asked, int64_t player, std::vector<NActivityRow>& rows) {
    asked.player = player;
    return Read(call, asked, "journal j WHERE j.account = ?2 AND j.id < ?1" + OfKind(asked, false), rows);
}

int64_t ReadAll(Call& call, const Asked& asked, std::vector<NActivityRow>& rows) {
    if (Strings::Length(asked.words) < ShortestIndexed)
        return Read(call, asked, "journal j WHERE j.id < ?1" + OfKind(asked, true), rows);
    return Read(call, asked,
                "journal_words w CROSS JOIN journal j ON j.id = w.rowid WHERE journal_words MATCH ?4 AND "
                "w.rowid < ?1" +
                    OfKind(asked, false),
                rows, "w.rowid");
}

std::vector<int64_t> Called(Call& call, const std::string& words) {
    if (words.empty()) return {};
    return call.db.Numbers("SELECT id FROM accounts WHERE found(?, search) ORDER BY seen DESC LIMIT ?", words,
                           MostNamesakes);
}

// A line may be found by its text and by its player. What is older than where one of the searches has stopped
// comes with the next page: something may be missing between.
void KeepNewest(NActivityRes& reply) {
    auto& rows = reply.rows;
    std::ranges::sort(rows, std::greater(), &NActivityRow::id);
    const auto twice = std::ranges::unique(rows, {}, &NActivityRow::id);
    rows.erase(twice.begin(), twice.end());
    std::erase_if(rows, [&](auto& row) { return row.id < reply.next; });
    if (rows.size() <= PageLength) return;
    rows.resize(PageLength);
    reply.next = rows.back().id;
}

void Show(Call& call, const Member&, NActivityRes& reply) {
    Asked asked{.player = call.QueryNumber("player"),
                .kind = call.Query("kind"),
                .words = Strings::Cut(Strings::Trim(call.Query("q")), LongestAsked)};
    if (!asked.kind.empty() && std::ranges::find(kinds, asked.kind) == std::end(kinds))
        throw Refuse("Таких действий нет");
    if (const int64_t before = call.QueryNumber("before"); before > 0) asked.before = before;
    if (asked.player) {
        reply.next = ReadPlayer(call, asked, asked.player, reply.rows);
    } else {
        reply.next = ReadAll(call, asked, reply.rows);
        for (const int64_t player : Called(call, asked.words))
            reply.next = std::max(reply.next, ReadPlayer(call, asked, player, reply.rows));
    }
    KeepNewest(reply);
    reply.more = reply.next > 0;
    reply.nextAt = call.db.Find("SELECT time FROM journal WHERE id = ?", reply.next).Number(0);
    Nicks nicks(call);
    for (auto& row : reply.rows) row.nick = nicks.Of(row.player);
    // They have numbers without gaps: counting a million takes longer.
    reply.total =
        call.db.Find("SELECT ifnull((SELECT max(id) FROM journal) - (SELECT min(id) FROM journal) + 1, 0)")
            .Number(0);
    reply.since = call.db.Find("SELECT time FROM journal ORDER BY id LIMIT 1").Number(0);
}

}  // namespace

void AddActivityTables(Database& db) {
    db.Script(R"(
        CREATE INDEX IF NOT EXISTS journal_of ON journal(account);
        CREATE INDEX IF NOT EXISTS journal_kind ON journal(kind);
        CREATE VIRTUAL TABLE IF NOT EXISTS journal_words
            USING fts5(text, content = 'journal', content_rowid = 'id', tokenize = 'trigram');
        CREATE TRIGGER IF NOT EXISTS journal_written AFTER INSERT ON journal BEGIN
            INSERT INTO journal_words(rowid, text) VALUES(new.id, new.text);
        END;
        CREATE TRIGGER IF NOT EXISTS journal_forgotten AFTER DELETE ON journal BEGIN
            INSERT INTO journal_words(journal_words, rowid, text) VALUES('delete', old.id, old.text);
        END;
    )");
    // Lines that the index lacks can never be forgotten. They are older than it, and somebody may have ended the server
    // while they were put in.
    if (db.Find(
            "SELECT 1 FROM journal WHERE id = (SELECT min(id) FROM journal) AND id NOT IN (SELECT id FROM "
            "journal_words_docsize)"))
        db.Run("INSERT INTO journal_words(journal_words) VALUES('rebuild')");
}

void AddActivityLog(Desk& desk) { desk.Get<NActivityRes>("/api/qel/admin/activity", "logs", Show); }

}  // namespace Server::Staff
