// Battles: when one begins, who fights, and what the end brings. All of it follows from the times in the
// tables, so that a server that was off goes on where it would be.
#include <algorithm>

#include "Engine/Strings.h"
#include "server/Features.h"
#include "server/War/Fighting.h"
#include "server/War/War.h"

namespace Server {
namespace {

constexpr int64_t LeastMembers = 2;  // of a club that can fight
constexpr int64_t LastTaps = 5;      // seconds after the end, in which they arrive
constexpr int64_t TestBegins = 60;   // seconds after the order

int64_t Chance(Call& call, int64_t below) {
    return call.db.Find("SELECT abs(random()) % ?", std::max<int64_t>(1, below)).Number(0);
}

// Who fights ------------------------------------------------------------------------------------------------

std::vector<int64_t> ClubsThatCanFight(Call& call, int64_t but = 0) {
    std::vector<int64_t> clubs;
    for (auto row =
             call.db.Find("SELECT club FROM club_members WHERE club != ? GROUP BY club HAVING count(*) >= ? "
                          "ORDER BY club",
                          but, LeastMembers);
         row; row.Next())
        clubs.push_back(row.Number(0));
    return clubs;
}

struct Fight {
    int64_t attacker = 0, defender = 0;  // clubs; the second one need not hold the city
    int32_t city = 0;
    int64_t declared = 0;
};

int64_t DrawOpponent(Call& call, int64_t club) {
    const auto others = ClubsThatCanFight(call, club);
    return others.empty() ? 0 : others[static_cast<size_t>(Chance(call, std::ssize(others)))];
}

// The first declared war that can be fought now
std::optional<Fight> DeclaredFight(Call& call) {
    for (auto& war : WaitingWars(call)) {
        const int64_t holder = HolderOf(call, war.city);
        if (holder == war.club) continue;  // it has taken the city meanwhile
        const int64_t opponent = holder ? holder : DrawOpponent(call, war.club);
        if (!opponent) continue;
        Fought(call, war);
        return Fight{war.club, opponent, war.city, war.at};
    }
    return {};
}

// Two clubs by lot, and a city that one of them holds, or a free one
std::optional<Fight> DrawnFight(Call& call) {
    const auto clubs = ClubsThatCanFight(call);
    if (clubs.size() < 2) return {};
    const auto first = clubs[static_cast<size_t>(Chance(call, std::ssize(clubs)))];
    const auto second = DrawOpponent(call, first);
    std::vector<int32_t> cities;
    for (int32_t city = 0; city < War::Cities; city++)
        if (const auto holder = HolderOf(call, city); !holder || holder == first || holder == second)
            cities.push_back(city);
    if (cities.empty()) return {};
    const auto city = cities[static_cast<size_t>(Chance(call, std::ssize(cities)))];
    const bool held = HolderOf(call, city) == first;  // who holds it defends it
    return Fight{held ? second : first, held ? first : second, city, call.now};
}

void Announce(Call& call, const Fight& fight, int64_t start, int64_t end) {
    const auto a = SideOf(FindClub(call, fight.attacker));
    auto b = SideOf(FindClub(call, fight.defender));
    b.defender = HolderOf(call, fight.city) == fight.defender;
    call.db.Run("INSERT INTO wars(city, declared, start, ends, a, b) VALUES(?, ?, ?, ?, ?, ?)", fight.city,
                fight.declared, start, end, Engine::Json::Write(a), Engine::Json::Write(b));
    const auto city = CityName(fight.city),
               text = "Начало через " + std::to_string((start - call.now + 59) / 60) + " мин";
    TellOfWar(call, 0, a, b, "Битва за город " + city, text);
    for (const int64_t club : {fight.attacker, fight.defender})
        NoteToRanks(call, club, ClubRank::Newcomer, "Война клубов: " + city, "Ваш клуб в битве. " + text);
}

void AnnounceNext(Call& call) {
    const int64_t window = War::NextWindow(call.now);
    if (call.now < window - War::Announced || call.db.Find("SELECT 1 FROM wars WHERE start = ?", window))
        return;
    auto fight = DeclaredFight(call);
    if (!fight) fight = DrawnFight(call);
    if (fight) Announce(call, *fight, window, window + War::Length);
}

// The end ---------------------------------------------------------------------------------------------------

int32_t WinnerOf(Call& call, const Battle& battle) {
    auto gone = [&](const NWarSide& side) {
        return !call.db.Find("SELECT 1 FROM clubs WHERE id = ?", Id(side));
    };
    if (gone(battle.a) || gone(battle.b))
        return gone(battle.a) == gone(battle.b) ? 0 : gone(battle.a) ? 2 : 1;
    return battle.a.score == battle.b.score ? 0 : battle.a.score > battle.b.score ? 1 : 2;
}

// The best of them gets a fifth more.
int32_t PayFighters(Call& call, const Battle& battle, int32_t side, int64_t each) {
    int32_t paid = 0;
    for (auto row = call.db.Find("SELECT player FROM war_fighters WHERE war = ? AND side = ? AND pts > 0 "
                                 "ORDER BY pts DESC, player",
                                 battle.id, side);
         row; row.Next())
        Deliver(call, row.Number(0), "money", "Война клубов: победа за город " + CityName(battle.city),
                paid++ ? each : each * 12 / 10);
    return paid;
}

void Reward(Call& call, const Battle& battle, NWarEnd& end) {
    const auto& winner = battle.winner == 1 ? battle.a : battle.b;
    const auto& loser = battle.winner == 1 ? battle.b : battle.a;
    const auto& tier = War::TierOf(battle.city);
    const int64_t club = Id(winner), part = winner.defender ? 2 : 1;  // who keeps what he had gets half
    winner.defender ? HoldCity(call, battle.city) : TakeCity(call, battle.city, club);
    end.kept = winner.defender;
    end.clubPrize = tier.clubPrize / part;
    end.clubXp = tier.clubXp / part;
    end.eachPrize = tier.each / part;
    end.fighters = PayFighters(call, battle, battle.winner, end.eachPrize);
    ChangeTreasury(call, club, std::min(end.clubPrize, MostMoney - FindClub(call, club).treasury));
    AddClubXp(call, club, end.clubXp);
    const auto city = CityName(battle.city);
    LogOfClub(call, club, "event", "Победа в битве за город " + city);
    TellOfWar(call, 3, winner, loser,
              "[" + winner.tag + "] " + winner.name + (end.kept ? " удержал " : " захватил ") + city,
              Engine::Strings::Format("{0} : {1}",
                                      {std::to_string(battle.a.score), std::to_string(battle.b.score)}));
}

void End(Call& call, Battle battle) {
    battle.winner = WinnerOf(call, battle);
    call.db.Run("UPDATE wars SET over = 1, winner = ? WHERE id = ?", battle.winner, battle.id);
    const auto& tier = War::TierOf(battle.city);
    NWarEnd end{.id = battle.id,
                .city = CityName(battle.city),
                .winner = battle.winner,
                .a = battle.a,
                .b = battle.b,
                .tier = std::string(tier.name),
                .bonus = tier.bonus};
    if (battle.winner) Reward(call, battle, end);
    NEvt event;  // for everybody: the victory is shown on all phones
    event.type = "warend";
    event.refId = battle.id;
    event.text = Engine::Json::Write(end);
    call.Push(call.server.OnlineAccounts(), event);
}

void Step(Call& call) {
    const auto battle = LastBattle(call);
    if (!battle || battle->over) return AnnounceNext(call);
    if (call.now >= battle->end + LastTaps) return End(call, *battle);
    if (call.now >= battle->start) Comment(call, *battle);
}

std::string Begin(Call& call, const Words& words) {
    StartTestBattle(call, Number(words, 1));
    return "Two clubs fight in a minute";
}

}  // namespace

void StartTestBattle(Call& call, int64_t minutes) {
    if (minutes < 1 || minutes > 60) throw Refuse("Битва длится от 1 до 60 минут");
    if (const auto battle = LastBattle(call); battle && !battle->over)
        throw Refuse("Одна битва уже назначена или идёт");
    const auto fight = DrawnFight(call);
    if (!fight) throw Refuse("Нужны два клуба, в которых не меньше двух игроков");
    Announce(call, *fight, call.now + TestBegins, call.now + TestBegins + minutes * 60);
}

Feature BattlesFeature() {
    return {.routes = {AddFightRoutes},
            .eachSecond = {Step},
            .orders = {{"war", "MINUTES (a battle of two clubs by lot, in a minute)", 1, Begin}}};
}

}  // namespace Server
