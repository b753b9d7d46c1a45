// When clubs fight, and what comes of it. Each window of the day has one battle: the first declared war that
// can be fought, else one between two clubs drawn by lot.
#include <algorithm>
#include <map>

#include "Engine/Random.h"
#include "Engine/Strings.h"
#include "Game/Fmt.h"
#include "server/War/War.h"

namespace Server {
namespace {

constexpr int32_t LeastMembers = 2;        // of a club that is drawn by lot
constexpr int64_t Soon = 60;               // seconds until a battle that begins out of time
constexpr int64_t LongestTest = 120;       // minutes
constexpr int64_t Follows = 60;            // seconds that a phone hears of the battle after each look at it
constexpr auto LastWindow = "war_window";  // the last one that is settled: it has its battle, or none

enum Card : int32_t { Announcement = 1, Victory = 3, Draw = 5 };  // as the messenger knows them

int64_t IdOf(const NWarSide& side) { return Engine::Strings::ToInt(side.club).value_or(0); }

bool Exists(Call& call, const NWarSide& side) {
    return bool(call.db.Find("SELECT 1 FROM clubs WHERE id = ?", IdOf(side)));
}

std::string NameOf(const NWarSide& side) { return "[" + side.tag + "] " + side.name; }

// Who fights whom -----------------------------------------------------------------------------------------

struct Match {
    NWarSide a, b;  // b holds the city, if anybody does
    int32_t city = 0;
    int64_t declared = 0;
};

Match Between(Call& call, int64_t attacker, int64_t other, int32_t city, int64_t declared) {
    Match match{SideOf(FindClub(call, attacker)), SideOf(FindClub(call, other)), city, declared};
    match.b.defender = HolderOf(call, city) == other;
    return match;
}

// Clubs that had enough members then: all, or so many at most
std::vector<int64_t> Fit(Call& call, int64_t then, int64_t most = -1) {
    return call.db.Numbers(
        "SELECT club FROM club_members WHERE joined <= ? GROUP BY club HAVING count(*) >= ? LIMIT ?", then,
        LeastMembers, most);
}

std::vector<int32_t> FreeCities(Call& call) {
    std::vector<int32_t> cities;
    for (int32_t city = 0; city < War::Cities; city++)
        if (!HolderOf(call, city)) cities.push_back(city);
    return cities;
}

// For a city that one of the two holds, else a free one.
std::optional<Match> DrawMatch(Call& call) {
    auto clubs = Engine::Random().Shuffled(Fit(call, call.now));
    if (clubs.size() < 2) return {};
    if (CitiesOf(call, clubs[1]).empty()) std::swap(clubs[0], clubs[1]);
    auto cities = CitiesOf(call, clubs[1]);
    if (cities.empty()) cities = FreeCities(call);
    if (cities.empty()) return {};
    return Between(call, clubs[0], clubs[1], Engine::Random().Pick(cities), call.now);
}

// Those who were told of this window: whoever declares a war later was told of the next one.
std::optional<Match> FirstDeclared(Call& call, int64_t window) {
    for (auto& war : WaitingWars(call)) {
        if (war.at >= window - War::Announced) continue;
        const auto opponents = OpponentsIn(call, war);
        if (opponents.empty()) continue;
        Fought(call, war);
        return Between(call, war.club, Engine::Random().Pick(opponents), war.city, war.at);
    }
    return {};
}

// Its beginning -------------------------------------------------------------------------------------------

void Announce(Call& call, const Match& match, int64_t start, int64_t length) {
    call.db.Run("INSERT INTO wars(city, declared, start, ends, a, b) VALUES(?, ?, ?, ?, ?, ?)", match.city,
                match.declared, start, start + length, Engine::Json::Write(match.a),
                Engine::Json::Write(match.b));
    TellOfWar(call, Announcement, match.a, match.b, "Битва за город " + CityName(match.city),
              "Начало в " + Game::InMoscow(start, "HH:mm") + " по Москве · " + std::to_string(length / 60) +
                  " мин");
}

int64_t Settled(Call& call) { return Engine::Strings::ToInt(call.server.Setting(LastWindow)).value_or(0); }

// A server that was off meanwhile, or had another battle until now, begins in a minute.
void BeginNext(Call& call) {
    const int64_t window = War::NextWindow(call.now - War::Length);
    if (call.now < window - War::Announced) return;
    if (Settled(call) >= window) return;
    auto match = FirstDeclared(call, window);
    if (!match) match = DrawMatch(call);
    if (match) Announce(call, *match, call.now > window ? call.now + Soon : window, War::Length);
    if (match || call.now >= window) call.server.SetSetting(LastWindow, std::to_string(window));
}

// Who hears of it -----------------------------------------------------------------------------------------

struct Audience {
    std::map<int64_t, int64_t> looked;        // when each phone did last
    int64_t war = 0, a = 0, b = 0, line = 0;  // what they have heard
};

// Members of both clubs, and whoever looks on
std::vector<int64_t> Listeners(Call& call, const Battle& battle) {
    std::vector<int64_t> all;
    auto& looked = call.server.Kept<Audience>().looked;
    std::erase_if(looked, [&](auto& one) { return one.second < call.now - Follows; });
    for (auto& [player, at] : looked) all.push_back(player);
    for (auto row = call.db.Find("SELECT player FROM club_members WHERE club IN (?, ?)", IdOf(battle.a),
                                 IdOf(battle.b));
         row; row.Next())
        if (!looked.contains(row.Number(0))) all.push_back(row.Number(0));
    return all;
}

// Once a second, when there is something new
void TellPhones(Call& call, const Battle& battle) {
    constexpr int most = 60;
    auto& heard = call.server.Kept<Audience>();
    if (heard.war != battle.id) heard = {.looked = heard.looked, .war = battle.id};
    NWarLive news{.id = battle.id, .a = battle.a.score, .b = battle.b.score, .end = battle.end};
    int64_t line = heard.line;
    for (auto row = call.db.Find("SELECT id, time, player, pts, nick, text, side, kind FROM war_feed WHERE "
                                 "war = ? AND id > ? ORDER BY id DESC LIMIT ?",
                                 battle.id, heard.line, most);
         row; row.Next()) {
        line = std::max(line, row.Number(0));
        news.feed.push_back({row.Number(1), row.Number(2), row.Number(3), row.Text(4), row.Text(5),
                             static_cast<int32_t>(row.Number(6)), static_cast<int32_t>(row.Number(7))});
    }
    std::ranges::reverse(news.feed);
    if (news.feed.empty() && heard.a == news.a && heard.b == news.b) return;
    heard.a = news.a, heard.b = news.b, heard.line = line;
    call.Push(Listeners(call, battle),
              {.type = "war", .text = Engine::Json::Write(news), .refId = battle.id});
}

// Its end -------------------------------------------------------------------------------------------------

// A club that has been dissolved meanwhile has lost.
int32_t WinnerOf(Call& call, const Battle& battle) {
    const bool a = Exists(call, battle.a), b = Exists(call, battle.b);
    if (a != b) return a ? 1 : 2;
    if (!a || battle.a.score == battle.b.score) return 0;
    return battle.a.score > battle.b.score ? 1 : 2;
}

// Whoever of the winners has made a point; the best one gets a fifth more. Returns how many there are.
int32_t PayFighters(Call& call, const Battle& battle, int64_t each) {
    const auto title = "Война клубов: награда за " + War::Accusative(CityName(battle.city));
    int32_t paid = 0;
    for (auto row = call.db.Find("SELECT player FROM war_fighters JOIN accounts ON accounts.id = player "
                                 "WHERE war = ? AND side = ? "
                                 "AND pts > 0 ORDER BY pts DESC, player",
                                 battle.id, battle.winner);
         row; row.Next())
        Deliver(call, row.Number(0), "money", title, paid++ ? each : each * 6 / 5, "", battle.id);
    return paid;
}

// The city, and what it brings. Who has only kept it gets half of the money and experience.
void Reward(Call& call, const Battle& battle, const NWarSide& winner, NWarEnd& end) {
    const auto& tier = War::TierOf(battle.city);
    const int64_t club = IdOf(winner);
    const auto prize = [&](int64_t whole) { return War::PrizeFor(whole, winner.defender); };
    winner.defender ? HoldCity(call, battle.city) : TakeCity(call, battle.city, club);
    ChangeTreasury(call, club,
                   std::min(prize(tier.clubPrize), MostMoney - FindClub(call, club).treasury));  // what fits
    AddClubXp(call, club, prize(tier.clubXp));
    end.fighters = PayFighters(call, battle, prize(tier.each));
    end.kept = winner.defender;
    end.clubPrize = tier.clubPrize, end.clubXp = tier.clubXp, end.eachPrize = tier.each;
}

void TellOfEnd(Call& call, const Battle& battle, const NWarSide* winner) {
    const auto city = CityName(battle.city);
    // The card shows the winner first, and its score as well.
    const auto &first = winner ? *winner : battle.a, &other = winner == &battle.b ? battle.a : battle.b;
    const auto score = Fmt::Num(first.score) + " : " + Fmt::Num(other.score);
    const bool held = battle.a.defender || battle.b.defender;
    const auto outcome =
        winner ? NameOf(*winner) + (winner->defender ? " удержал " : " захватил ") + War::Accusative(city)
               : "Ничья: " + city + (held ? " остаётся у хозяина" : " остаётся свободным");
    TellOfWar(call, winner ? Victory : Draw, first, other, outcome, "Счёт " + score);
    for (auto* side : {&battle.a, &battle.b})
        if (Exists(call, *side)) LogOfClub(call, IdOf(*side), "event", outcome + " · " + score);
}

void Settle(Call& call, Battle battle) {
    battle.winner = WinnerOf(call, battle);
    call.db.Run("UPDATE wars SET over = 1, winner = ?, ends = min(ends, ?) WHERE id = ?", battle.winner,
                call.now, battle.id);
    const auto* winner = battle.winner == 1 ? &battle.a : battle.winner == 2 ? &battle.b : nullptr;
    const auto& tier = War::TierOf(battle.city);
    NWarEnd end{.id = battle.id,
                .city = CityName(battle.city),
                .winner = battle.winner,
                .a = battle.a,
                .b = battle.b,
                .tier = std::string(tier.name),
                .bonus = tier.bonus};
    if (winner) Reward(call, battle, *winner, end);
    TellOfEnd(call, battle, winner);
    call.Push(Listeners(call, battle),
              {.type = "warend", .text = Engine::Json::Write(end), .refId = battle.id});
}

}  // namespace

std::vector<int64_t> OpponentsIn(Call& call, const DeclaredWar& war) {
    const int64_t holder = HolderOf(call, war.city);
    auto clubs = holder ? std::vector{holder} : Fit(call, war.at);
    std::erase(clubs, war.club);  // it may have won the city meanwhile
    return clubs;
}

std::string WhyNoBattle(Call& call) {
    const auto canBeFought = [&](auto& war) { return !OpponentsIn(call, war).empty(); };
    const bool any = Fit(call, call.now, 2).size() > 1 || std::ranges::any_of(WaitingWars(call), canBeFought);
    return any ? "" : "Для битвы нужны два клуба хотя бы по 2 игрока.";
}

void Looks(Call& call) { call.server.Kept<Audience>().looked[call.me] = call.now; }

std::string BattleNow(Call& call, int64_t minutes) {
    if (minutes < 1 || minutes > LongestTest) throw Refuse("Битва длится от 1 до 120 минут");
    if (const auto last = LastBattle(call); last && !last->over) throw Refuse("Битва уже объявлена или идёт");
    const auto match = DrawMatch(call);
    if (!match) throw Refuse("Нужны два клуба, в каждом хотя бы по два игрока");
    Announce(call, *match, call.now + Soon, minutes * 60);
    return NameOf(match->a) + " — " + NameOf(match->b) + ": " + CityName(match->city) + ", " +
           Game::InMoscow(call.now + Soon, "HH:mm");
}

// After a clock that was ahead: a battle that waits takes the next window, and those that were settled then are free.
void MendWarTimes(Call& call) {
    call.db.Run("UPDATE war_declared SET at = ?1 WHERE at > ?1", call.now);
    call.db.Run("UPDATE wars SET start = min(start, ?1), ends = ?1 WHERE over = 1 AND ends > ?1", call.now);
    call.db.Run("UPDATE wars SET ends = ends - start + ?1, start = ?1 WHERE over = 0 AND start > ?1",
                War::NextWindow(call.now + Soon));
    // The next window is settled when its battle is announced.
    if (Settled(call) > call.now + War::Announced)
        call.server.SetSetting(LastWindow, std::to_string(call.now));
}

// Each second. The last taps are still on their way when a battle ends.
void RunBattles(Call& call) {
    const auto battle = LastBattle(call);
    if (!battle || battle->over) return BeginNext(call);
    if (call.now < battle->start) return;
    TellTheTime(call, *battle);
    const bool both = Exists(call, battle->a) && Exists(call, battle->b);
    if (!both || call.now >= battle->end + War::LastTaps) return Settle(call, *battle);
    TellPhones(call, *battle);
}

}  // namespace Server
