// The hall of fame: whose ideas became part of the game. The staff says so of their tickets.
#include "Engine/Strings.h"
#include "Net/Wire/WireFame.h"
#include "server/Features.h"
#include "server/Season/Season.h"
#include "server/Staff/Tickets.h"

namespace Server {
namespace {

constexpr int32_t MostRows = 100;

// Checked from the top, so 5 to 9 ideas give the second title and a single one falls through to
// the last.
const char* TitleFor(int64_t ideas) {
    return ideas >= 10  ? "соавтор игры"
           : ideas >= 5 ? "архитектор"
           : ideas >= 2 ? "изобретатель"
                        : "автор идеи";
}

void Show(Call& call, NFameRes& reply) {
    // One row per player with at least one implemented ticket. On equal counts the smaller
    // max(implemented) goes first, so whoever got there earlier stands higher.
    for (auto row =
             call.db.Find("SELECT player, count(*) AS n, max(implemented), title FROM tickets "
                          "WHERE implemented > 0 GROUP BY player ORDER BY n DESC, max(implemented) LIMIT ?",
                          MostRows);
         row; row.Next())  // with max() SQLite takes the other columns from the newest row
        reply.rows.push_back({.player = row.Number(0),
                              .at = row.Number(2),
                              .nick = CardOrGone(call, row.Number(0)).nick,
                              .title = TitleFor(row.Number(1)),
                              .last = row.Text(3),
                              .count = static_cast<int32_t>(row.Number(1))});
    // The ideas themselves, newest first. The limit applies to each list on its own, so a player
    // may appear in one and not in the other.
    for (auto row = call.db.Find("SELECT id, player, implemented, title, replies FROM tickets "
                                 "WHERE implemented > 0 ORDER BY implemented DESC, id DESC LIMIT ?",
                                 MostRows);
         row; row.Next())
        reply.ideas.push_back({.id = row.Number(0),
                               .author = row.Number(1),
                               .at = row.Number(2),
                               .nick = CardOrGone(call, row.Number(1)).nick,
                               .title = row.Text(3),
                               .talk = static_cast<int32_t>(row.Number(4))});
}

std::string Idea(Call& call, const Words& words) {
    NeedPlayer(call, Number(words, 1));
    // The test for emptiness comes after tidying and cutting, on the very text that is stored.
    const auto title = Engine::Strings::Cut(OneLine(Text(words, 2)), Tickets::LongestTitle);
    if (title.empty()) throw Refuse("The idea needs a title");
    Staff::NewTicket idea;
    idea.category = Tickets::Idea;
    idea.title = idea.text = title;
    idea.isPublic = true;
    // Read from the inside out: the ticket is opened, found again by its id and passed to
    // PutIntoGame. Opening it is not enough for the hall, as Show takes only tickets with
    // implemented above 0.
    Staff::PutIntoGame(call, Staff::FindTicket(call, Staff::OpenTicket(call, Number(words, 1), idea)));
    return "The idea stands in the hall of fame";
}

}  // namespace

Feature HallOfFameFeature() {
    return {.routes = {[](Routes& routes) { routes.Get<NFameRes>("/api/halloffame", Show); }},
            .orders = {{"idea", "PLAYER TITLE", 2, Idea}}};
}

}  // namespace Server
