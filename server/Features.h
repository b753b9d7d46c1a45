// Features: what the server can do, a folder each.
//
// A small one is a single file (Charity/Charity.cpp). A larger one has a file that says what belongs to it:
// its tables, its routes, what it does by itself, and what becomes of its things when a player goes. Its
// function stands in the list of Features.cpp:
//
//     Feature ClubsFeature() {
//         return {
//             .tables = Tables,  // a table that has been released only ever grows
//             .routes = {AddClubRoutes},
//             .eachSecond = {EndClubDays},
//             .leaves = {LeaveClub},  // a player whose account is deleted
//             .losesAll = {},         // one who begins anew: he keeps his club, but none of his listings
//         };
//     }
//
// Static objects that register themselves would be dropped by the linker.
#pragma once
#include <string>
#include <string_view>
#include <vector>

#include "server/GameServer.h"

namespace Server {

using Words = std::vector<std::string>;

// What a shell on this machine may tell the running server; gives the answer, or throws Refuse.
struct Order {
    std::string_view name, help;
    size_t least;  // words after the name
    std::string (*run)(Call& call, const Words& words);
};
// 0 or "" where there is none. A word that is no such number is refused: 0 often means for ever, or everybody.
int64_t Number(const Words& words, size_t i, int64_t most = INT32_MAX);
std::string Text(const Words& words, size_t i);

// What players do fills long lists, of which the oldest lines are forgotten: so many of each list in a second, for
// everybody waits meanwhile. That makes 8 million a day.
constexpr int64_t ForgottenAtOnce = 100;

struct Feature {
    void (*tables)(Database& db) = nullptr;
    std::vector<void (*)(Routes& routes)> routes;
    // Each in a transaction of its own: one that fails keeps none of the others from its work.
    std::vector<void (*)(Call& call)> eachSecond, eachMinute;
    std::vector<void (*)(Call& call)> clockSetBack;  // after it was ahead: what began then begins now
    std::vector<void (*)(Database& db, int64_t now)> cleanUp;  // each hour: what nobody can need any more
    std::vector<void (*)(Call& call, int64_t player)> leaves, losesAll;
    std::vector<void (*)(Call& call, int64_t player)> frozen;       // see TakeBackOffers
    std::vector<void (*)(Call& call, int64_t player)> comes, goes;  // his phone is connected, or no longer
    std::vector<void (*)(Call& call, int64_t player)> sentAway;     // see SendAway
    // May throw Refuse before the route of a player's POST is run
    std::vector<void (*)(Call& call, const std::string& path)> allows;
    std::vector<Order> orders;

    // What a phone says over its line for voices
    void (*hears)(GameServer& server, int64_t player, std::string_view message, bool binary) = nullptr;
};

const std::vector<Feature>& Features();

// In one transaction with the caller's own work
void TakeLeave(Call& call, int64_t player);  // of a player whose account goes
void TakeAll(Call& call, int64_t player);    // from one who begins anew
// His deals are frozen: what he offers others, and what he has staked against them, is his again. Else a friend
// could still take it.
void TakeBackOffers(Call& call, int64_t player);
// The phone that he is on may not go on in his name. It logs in again, and hears why.
void SendAway(Call& call, int64_t player);

void CleanAll(Database& db, int64_t now);

}  // namespace Server
