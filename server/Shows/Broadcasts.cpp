/*
 * Keeps each broadcast as a JSON record in a table, pushes news of it to those who are online, and
 * lets the others fetch it within a week, until their phones report it as seen. Plain broadcasts
 * and festive greetings share the table and the marks; the column fest, taken from fx when
 * storing, tells them apart. Announce and Greet are the ways in, and both store before they push,
 * since the event carries the new id. A greeting also delivers its gift in between.
 */
#include "server/Shows/Broadcasts.h"

#include "Engine/Strings.h"
#include "Game/Tables/Data.h"
#include "Net/Wire/WireInbox.h"
#include "server/Features.h"
#include "server/Players/DeliverToMany.h"
#include "server/Players/Players.h"

namespace Server {
namespace {

constexpr int64_t Kept = 7 * SecondsOfDay;  // whoever comes later does not read it any more

// AUTOINCREMENT never gives a number twice, so a mark in broadcasts_seen can't hide a later
// broadcast. The key of that table holds one mark for a player and a broadcast.
void Tables(Database& db) {
    db.Script(R"(
        CREATE TABLE IF NOT EXISTS broadcasts(
            id INTEGER PRIMARY KEY AUTOINCREMENT, time INTEGER NOT NULL, by INTEGER NOT NULL,
            target INTEGER NOT NULL, fest INTEGER NOT NULL, record TEXT NOT NULL);
        CREATE INDEX IF NOT EXISTS broadcasts_time ON broadcasts(time);
        CREATE TABLE IF NOT EXISTS broadcasts_seen(
            player INTEGER NOT NULL, broadcast INTEGER NOT NULL, PRIMARY KEY(player, broadcast)) WITHOUT ROWID;
    )");
    GoOnAbove(db, "broadcasts");
}

// The id comes from the row, as the record was written before it had one. Nicks are looked up at
// each reading, so a renamed player appears under his present name. A record that can't be read
// gives an empty broadcast with its id.
NBroadcast Read(Call& call, const Row& row) {  // id, record
    auto broadcast = Engine::Json::Read<NBroadcast>(row.Text(1)).value_or(NBroadcast());
    broadcast.id = row.Number(0);
    broadcast.nick = NickIfAny(call, broadcast.by);
    broadcast.targetNick = NickIfAny(call, broadcast.target);
    return broadcast;
}

// The time must be set before the record is written, to be part of it; the id is known only after
// the insert.
int64_t Store(Call& call, NBroadcast& broadcast) {
    broadcast.time = call.now;
    call.db.Run("INSERT INTO broadcasts(time, by, target, fest, record) VALUES(?, ?, ?, ?, ?)", call.now,
                broadcast.by, broadcast.target, broadcast.fx == "fest", Engine::Json::Write(broadcast));
    return broadcast.id = call.db.LastId();
}

// Not seen, not too old, and not from before he played
void Pending(Call& call, bool fest, NBroadcastRes& reply) {
    // The two plain marks are 1 and 2, so ?3 is the player in all three places. A target of 0
    // means everybody. One from eight days ago is left out even if unseen, and one from before the
    // account was created too.
    for (auto row = call.db.Find(
             "SELECT id, record FROM broadcasts WHERE fest = ? AND time > ? AND target IN (0, ?3) AND "
             "time >= (SELECT created FROM accounts WHERE id = ?3) AND "
             "id NOT IN (SELECT broadcast FROM broadcasts_seen WHERE player = ?3) ORDER BY id",
             fest, call.now - Kept, call.me);
         row; row.Next())
        reply.items.push_back(Read(call, row));
}

void Seen(Call& call, const NSeenReq& request, NRes&) {
    // Selecting from broadcasts makes sure that it exists and is meant for this player: any other
    // id marks nothing, and a repeated report changes nothing.
    call.db.Run(
        "INSERT OR IGNORE INTO broadcasts_seen SELECT ?, id FROM broadcasts WHERE id = ? AND "
        "target IN (0, ?1)",
        call.me, request.id);
}

void AddRoutes(Routes& routes) {
    routes.Get<NBroadcastRes>("/api/broadcasts",
                              [](Call& call, NBroadcastRes& reply) { Pending(call, false, reply); });
    routes.Get<NBroadcastRes>("/api/fest",
                              [](Call& call, NBroadcastRes& reply) { Pending(call, true, reply); });
    routes.Post<NSeenReq, NRes>("/api/broadcasts/seen", Seen);
    // The same handler serves both, as greetings and broadcasts are numbered together.
    routes.Post<NSeenReq, NRes>("/api/fest/seen", Seen);
}

// Whose ban ends finds it when he comes back.
void GiveToAll(Call& call, const NBroadcast& greeting, int32_t model) {
    const auto title = greeting.lead.empty() ? greeting.title : greeting.lead;
    // A model that isn't in the table, such as -1, leaves this empty, and then no car is
    // delivered.
    const auto car = Data::Has(Data::Cars(), model)
                         ? Engine::Json::Write(
                               NBpPay{.model = model, .year = Data::Cars()[size_t(model)].y1, .text = title})
                         : "";
    auto give = [&](const ItemForMany& item) { DeliverToMany(call, "bannedUntil != 0", item); };
    if (greeting.amount > 0) give({"money", "Подарок: " + title, greeting.amount});
    if (!car.empty()) give({"festcar", "Подарок: " + title, 0, car});
}

// ---- Orders of the shell

std::string BroadcastOrder(Call& call, const Words& words) {
    // 0 is everybody, so just another number has to belong to a player.
    const int64_t player = Number(words, 3);
    if (player) NeedPlayer(call, player);
    Announce(call, {.target = player, .title = Text(words, 1), .text = Text(words, 2)});
    return player ? "The player reads it" : "Everybody reads it";
}

std::string FestOrder(Call& call, const Words& words) {
    const auto greeting = Engine::Json::Read<NBroadcast>(Text(words, 1));
    if (!greeting) throw Refuse("That is no greeting");
    // The first word is the order itself, so a model is the third. Without one it must be -1,
    // because 0 is a model too.
    Greet(call, *greeting, words.size() > 2 ? static_cast<int32_t>(Number(words, 2)) : -1);
    return "Everybody celebrates";
}

// Marks can go once Pending no longer looks at their broadcast: it stops after 7 days, and they
// are deleted after 14. The broadcasts themselves stay, for RecentBroadcasts.
void ForgetOld(Database& db, int64_t now) {
    db.Run("DELETE FROM broadcasts_seen WHERE broadcast IN (SELECT id FROM broadcasts WHERE time < ?)",
           now - 2 * Kept);
}

// No marks of others are left behind: Seen lets nobody but the target mark a personal broadcast.
void Leave(Call& call, int64_t player) {
    call.db.Run("DELETE FROM broadcasts_seen WHERE player = ?", player);
    call.db.Run("DELETE FROM broadcasts WHERE target = ?", player);
}

}  // namespace

// Clearing fx keeps it from being stored as a greeting, whatever the caller has filled in. The
// texts are cut before Store, so that the record and the event say the same. Whoever is away finds
// it through Pending.
int64_t Announce(Call& call, NBroadcast broadcast) {
    using namespace Engine;
    broadcast.fx.clear();
    broadcast.title = Strings::Cut(OneLine(broadcast.title), NBroadcastReq::LongestTitle);
    broadcast.text = Strings::Cut(Strings::Trim(broadcast.text), NBroadcastReq::LongestText);
    Store(call, broadcast);
    const NEvt news{.type = "broadcast",
                    .title = broadcast.title,
                    .text = broadcast.text,
                    .app = broadcast.target ? "personal" : "",
                    .channel = NickIfAny(call, broadcast.by),
                    .refId = broadcast.id};
    call.Push(broadcast.target ? std::vector{broadcast.target} : call.server.OnlineAccounts(), news);
    return broadcast.id;
}

// The amount is clamped before Store, so the record names what is really given: -5 becomes 0, and
// no money is delivered. The gift goes out before the push, so it is already there when the phones
// hear of the greeting.
int64_t Greet(Call& call, NBroadcast greeting, int32_t model) {
    greeting.fx = "fest";
    greeting.target = 0;
    greeting.amount = std::clamp<int64_t>(greeting.amount, 0, MostMoney);
    Store(call, greeting);
    GiveToAll(call, greeting, model);
    call.Push(call.server.OnlineAccounts(),
              NEvt{.type = "broadcast", .channel = "fest", .refId = greeting.id});
    return greeting.id;
}

// Personal ones are among them, and age doesn't matter. To SQLite a negative limit means no limit.
std::vector<NBroadcast> RecentBroadcasts(Call& call, int64_t most) {
    std::vector<NBroadcast> recent;
    for (auto row =
             call.db.Find("SELECT id, record FROM broadcasts WHERE fest = 0 ORDER BY id DESC LIMIT ?", most);
         row; row.Next())
        recent.push_back(Read(call, row));
    return recent;
}

Feature BroadcastsFeature() {
    return {.tables = Tables,
            .routes = {AddRoutes},
            .cleanUp = {ForgetOld},
            .leaves = {Leave},
            .orders = {
                {"broadcast", "TITLE TEXT [PLAYER]   everybody, or one player, reads it", 2, BroadcastOrder},
                {"fest", "JSON [MODEL]          a festive greeting; its gift is for all", 1, FestOrder}}};
}

}  // namespace Server
