/*
 * Holds a player in a talk by writing who called him and why into his row in accounts, and frees
 * him by clearing both; either way an event is pushed to him. The shell's orders act under the
 * number Shell, other callers pass their own. Once a second ReleaseForgotten looks for players
 * whose summoner can no longer free them and releases them in his name.
 */
#include "server/Shows/AdminRoom.h"

#include "Engine/Strings.h"
#include "server/Features.h"
#include "server/Players/Players.h"

namespace Server {
namespace {

constexpr size_t LongestTopic = 200;
constexpr int64_t Shell = INT64_MAX;  // no player: whoever runs the server

// NeedPlayer goes first: Summon itself doesn't look whether the player exists.
std::string SummonOrder(Call& call, const Words& words) {
    NeedPlayer(call, Number(words, 1));
    Summon(call, Shell, Number(words, 1), Text(words, 2));
    return "The player is in the room";
}

std::string ReleaseOrder(Call& call, const Words& words) {
    NeedPlayer(call, Number(words, 1));
    Release(call, Shell, Number(words, 1), Text(words, 2));
    return "The player is free";
}

void Tables(Database& db) {
    // Partial, so that the search of each second walks the few who are held and not all accounts.
    db.Script("CREATE INDEX IF NOT EXISTS accounts_summoned ON accounts(summonedBy) WHERE summonedBy > 0");
}

// Whoever called them in has deleted his account, or is dismissed or banned: nobody else would let them go.
void ReleaseForgotten(Call& call) {
    struct Held {
        int64_t player, by;
    };
    // Collected first, so that Release doesn't change accounts while the query still reads from
    // it.
    std::vector<Held> forgotten;
    // Shell has no account and would look like a deleted summoner, so it is left out, else its
    // talks would end within a second. A bannedUntil of 0 counts as banned here, as does a time
    // still ahead.
    for (auto row = call.db.Find(
             "SELECT id, summonedBy FROM accounts AS held WHERE summonedBy > 0 AND summonedBy != ? AND NOT "
             "EXISTS(SELECT 1 FROM accounts WHERE id = held.summonedBy AND rank > 0 AND bannedUntil != 0 AND "
             "bannedUntil <= ?)",
             Shell, call.now);
         row; row.Next())
        forgotten.push_back({row.Number(0), row.Number(1)});
    for (auto& [player, by] : forgotten) Release(call, by, player);
}

}  // namespace

// A second call replaces the summoner and the topic of the first.
void Summon(Call& call, int64_t by, int64_t player, const std::string& topic) {
    const auto why = Engine::Strings::Cut(OneLine(topic), LongestTopic);
    call.db.Run("UPDATE accounts SET summonedBy = ?, summonWhy = ? WHERE id = ?", by, why, player);
    call.Push(player, NEvt{.type = "summon", .title = NickIfAny(call, by), .text = why});
}

// Doesn't compare `by` with whoever summoned: it just names the sender in the event.
void Release(Call& call, int64_t by, int64_t player, const std::string& text) {
    call.db.Run("UPDATE accounts SET summonedBy = 0, summonWhy = '' WHERE id = ?", player);
    call.Push(player, NEvt{.type = "release", .title = NickIfAny(call, by), .text = text});
}

Feature AdminRoomFeature() {
    return {.tables = Tables,
            .eachSecond = {ReleaseForgotten},
            .orders = {{"summon", "PLAYER TOPIC          calls him into a talk that he cannot leave", 2,
                        SummonOrder},
                       {"release", "PLAYER [TEXT]         ends it", 1, ReleaseOrder}}};
}

}  // namespace Server
