// The hall of fame: whose ideas became part of the game. The staff write them down.
#include <algorithm>

#include "Engine/Strings.h"
#include "Net/Wire/WireFame.h"
#include "server/Features.h"
#include "server/Season/Season.h"

namespace Server {
namespace {

constexpr int32_t LongestTitle = 120, MostRows = 100;

void Tables(Database& db) {
    db.Script(R"(
        -- honours stay when their author leaves
        CREATE TABLE IF NOT EXISTS ideas(
            id INTEGER PRIMARY KEY AUTOINCREMENT, author INTEGER NOT NULL, at INTEGER NOT NULL, title TEXT NOT NULL);
        CREATE INDEX IF NOT EXISTS ideas_author ON ideas(author, at);
    )");
}

const char* TitleFor(int64_t ideas) {
    return ideas >= 10  ? "соавтор игры"
           : ideas >= 5 ? "архитектор"
           : ideas >= 2 ? "изобретатель"
                        : "автор идеи";
}

void Show(Call& call, NFameRes& reply) {
    for (auto row = call.db.Find("SELECT author, count(*) AS n, at, title, max(id) FROM ideas GROUP BY author "
                                 "ORDER BY n DESC, at LIMIT ?",
                                 MostRows);
         row; row.Next())  // with max() SQLite takes the other columns from the newest row
        reply.rows.push_back({.player = row.Number(0),
                              .at = row.Number(2),
                              .nick = CardOrGone(call, row.Number(0)).nick,
                              .title = TitleFor(row.Number(1)),
                              .last = row.Text(3),
                              .count = static_cast<int32_t>(row.Number(1))});
    for (auto row =
             call.db.Find("SELECT id, author, at, title FROM ideas ORDER BY id DESC LIMIT ?", MostRows);
         row; row.Next())
        reply.ideas.push_back({.id = row.Number(0),
                               .author = row.Number(1),
                               .at = row.Number(2),
                               .nick = CardOrGone(call, row.Number(1)).nick,
                               .title = row.Text(3)});
}

std::string Idea(Call& call, const Words& words) {
    NeedPlayer(call, Number(words, 1));
    const auto title = Engine::Strings::Cut(OneLine(Text(words, 2)), LongestTitle);
    if (title.empty()) throw Refuse("The idea needs a title");
    call.db.Run("INSERT INTO ideas(author, at, title) VALUES(?, ?, ?)", Number(words, 1), call.now, title);
    return "The idea stands in the hall of fame";
}

}  // namespace

Feature HallOfFameFeature() {
    return {.tables = Tables,
            .routes = {[](Routes& routes) { routes.Get<NFameRes>("/api/halloffame", Show); }},
            .orders = {{"idea", "PLAYER TITLE", 2, Idea}}};
}

}  // namespace Server
