#include "server/War/Fighting.h"

#include <algorithm>
#include <map>
#include <set>

#include "Engine/Strings.h"
#include "Game/Chance/Wheel.h"
#include "Game/Fmt.h"
#include "Game/Plates/Plates.h"
#include "Game/Tables/Data.h"
#include "server/Deals/CarNumbers.h"

namespace Server {
namespace {

constexpr int64_t Late = 60;           // seconds by which taps may come later than they were made
constexpr int64_t LargeBoost = 3'000;  // points: the host speaks of it
constexpr auto NoBattle = "Сейчас битвы нет";

struct BoostKind {
    const char *name, *about, *icon;
    int64_t price, points;
};
constexpr BoostKind boosts[] = {
    {"Кричалка", "Весь клуб скандирует ваше имя", "hand", 1'000'000, 120},
    {"Подмога", "Свои подтянулись из соседнего города", "users", 5'000'000, 700},
    {"Салют", "Небо над городом в цветах клуба", "gun", 20'000'000, 3'200},
    {"Автоколонна", "Сто машин клуба перекрывают проспект", "car", 50'000'000, 9'000},
    {"Гроза", "Город замирает: такого он ещё не видел", "bolt", 200'000'000, 40'000},
};

Battle NeedBattle(Call& call) {
    const auto battle = LastBattle(call);
    if (!battle || battle->over || call.now < battle->start) throw Refuse(NoBattle);
    return *battle;
}
int32_t NeedSide(Call& call, const Battle& battle) {
    const int32_t side = SideIn(call, battle, call.me);
    if (side < 0) throw Refuse("Вы вступили в клуб после объявления — в этой битве только смотрите");
    if (side == 0) throw Refuse("Бьются только члены двух клубов");
    return side;
}

void Log(Call& call, int64_t war, int32_t kind, const std::string& text, int32_t side = 0,
         int64_t points = 0) {
    const bool host = kind == NWarFeed::Host;
    call.db.Run(
        "INSERT INTO war_feed(war, time, player, side, kind, pts, nick, text) VALUES(?, ?, ?, ?, ?, ?, ?, ?)",
        war, call.now, host ? 0 : call.me, side, kind, points, host ? "" : Card(call, call.me).nick, text);
}

// Every point of a side is one of its fighters'.
void Score(Call& call, const Battle& battle, int32_t side, int64_t points, NWarRes& reply) {
    call.db.Run(
        "INSERT INTO war_fighters(war, player, side, pts) VALUES(?1, ?2, ?3, ?4) ON CONFLICT DO UPDATE SET "
        "pts = pts + ?4",
        battle.id, call.me, side, points);
    call.db.Run(side == 1 ? "UPDATE wars SET scoreA = scoreA + ? WHERE id = ?"
                          : "UPDATE wars SET scoreB = scoreB + ? WHERE id = ?",
                points, battle.id);
    reply.pts = points;
    reply.a = battle.a.score + (side == 1 ? points : 0);
    reply.b = battle.b.score + (side == 2 ? points : 0);
}

// Taps ------------------------------------------------------------------------------------------------------

// One a second: what has gathered since the last batch, but no more than a minute's worth. What does not fit
// is not counted.
int64_t Counted(Call& call, const Battle& battle, int64_t taps) {
    const auto own = call.db.Find(
        "SELECT taps, tapsLeft, tappedAt FROM war_fighters WHERE war = ? AND player = ?", battle.id, call.me);
    const int64_t now = std::min(call.now, battle.end),
                  since = own.Number(2) ? own.Number(2) : battle.start - 1;
    const int64_t may = std::min(Late, own.Number(1) + now - since);
    const int64_t counted = std::clamp<int64_t>(taps, 0, std::min(may, War::MostTaps - own.Number(0)));
    call.db.Run("INSERT INTO war_fighters(war, player, side) VALUES(?, ?, ?) ON CONFLICT DO NOTHING",
                battle.id, call.me, SideIn(call, battle, call.me));
    call.db.Run(
        "UPDATE war_fighters SET taps = taps + ?, tapsLeft = ?, tappedAt = ? WHERE war = ? AND player = ?",
        counted, may - counted, now, battle.id, call.me);
    return counted;
}

void Tap(Call& call, const NWarTapReq& request, NWarRes& reply) {
    if (request.n < 1 || request.n > War::MostTaps) throw Refuse("Неверное число нажатий");
    const auto battle = NeedBattle(call);
    const int32_t side = NeedSide(call, battle);
    Score(call, battle, side, Counted(call, battle, request.n), reply);
}

// What burns ------------------------------------------------------------------------------------------------

Battle NeedRunning(Call& call) {
    const auto battle = NeedBattle(call);
    if (call.now >= battle.end) throw Refuse(NoBattle);  // only taps may be late
    return battle;
}

std::string Told(int64_t points) { return "+" + Fmt::Num(points) + " очков"; }

void HostSpeaks(Call& call, const Battle& battle, const std::string& text) {
    Log(call, battle.id, NWarFeed::Host, text);
}

void Buy(Call& call, const NWarBoostReq& request, NWarRes& reply) {
    if (request.kind < 1 || request.kind > std::ssize(boosts)) throw Refuse("Такого буста нет");
    const auto& boost = boosts[request.kind - 1];
    const auto battle = NeedRunning(call);
    const int32_t side = NeedSide(call, battle);
    if (call.paid != boost.price) throw Refuse("Цена изменилась — откройте ещё раз");
    Score(call, battle, side, boost.points, reply);
    call.db.Run("UPDATE wars SET moneyBurnt = moneyBurnt + ? WHERE id = ?", boost.price, battle.id);
    Log(call, battle.id, NWarFeed::Boost, "«" + std::string(boost.name) + "» · " + Told(boost.points), side,
        boost.points);
    if (boost.points >= LargeBoost)
        HostSpeaks(
            call, battle,
            Card(call, call.me).nick + " не жалеет денег: " + Fmt::Short(boost.price) + " сгорели за клуб!");
    reply.note = "«" + std::string(boost.name) + "»: клуб получил " + Told(boost.points);
}

// Only of a plate that the registry knows as his
int32_t TierOfPlate(Call& call, const NWarCarReq& request) {
    if (request.plate.empty() || !call.db.Find("SELECT 1 FROM plates WHERE key = ? AND owner = ?",
                                               Plates::Key(request.plate, request.reg), call.me))
        return 0;
    return Plates::Tier(Plates::Score(request.plate, request.reg));
}

void Burn(Call& call, const NWarCarReq& request, NWarRes& reply) {
    const auto battle = NeedRunning(call);
    const int32_t side = NeedSide(call, battle);
    const auto car = OwnCar(call, request.car);
    if (car.g) throw Refuse("Машины Gold Edition в бой не идут");
    const int64_t value = car.sn ? Game::UpgMarket(car.m, car.y, car.c, car.p) : 0;
    if (value < 1) throw Refuse("Машина не найдена");
    const int64_t points = War::CarPts(value, TierOfPlate(call, request));
    HandOverNumber(call, car.sn, call.me, 0);
    if (!request.plate.empty())
        call.db.Run("DELETE FROM plates WHERE key = ? AND owner = ?", Plates::Key(request.plate, request.reg),
                    call.me);
    Score(call, battle, side, points, reply);
    call.db.Run("UPDATE wars SET carsBurnt = carsBurnt + 1 WHERE id = ?", battle.id);
    const std::string name = Data::At(Data::Cars(), car.m).name;
    Log(call, battle.id, NWarFeed::CarBurnt, name + " сгорела в бою · " + Told(points), side, points);
    HostSpeaks(call, battle, name + " в огне! Вот это преданность клубу.");
    reply.note = name + " сгорела: клуб получил " + Told(points);
}

// The host --------------------------------------------------------------------------------------------------

std::string OnTheClock(int64_t mark) {
    if (mark == 0) return "Битва началась! Каждое нажатие — очко клубу.";
    if (mark == 1) return "Последняя минута! Всё решается сейчас.";
    return "До конца битвы " + std::to_string(mark) + " минут.";
}

// What is said at its time is said once, however late the server comes to it.
void SpeakOfTime(Call& call, const Battle& battle) {
    const int64_t left = battle.end - call.now;
    int64_t mark = 0;  // the newest one that has come; 0: it has begun
    for (const int64_t minutes : {10, 5, 1})
        if (left <= minutes * 60 && minutes * 60 < battle.end - battle.start) mark = minutes;
    if (call.db.Run("UPDATE wars SET told = ?1 WHERE id = ?2 AND told != ?1", mark, battle.id))
        HostSpeaks(call, battle, OnTheClock(mark));
}

void SpeakOfLead(Call& call, const Battle& battle) {
    const int32_t leads = battle.a.score == battle.b.score ? 0 : battle.a.score > battle.b.score ? 1 : 2;
    if (leads && call.db.Run("UPDATE wars SET leads = ?1 WHERE id = ?2 AND leads != ?1", leads, battle.id))
        HostSpeaks(call, battle, "[" + (leads == 1 ? battle.a : battle.b).tag + "] выходит вперёд!");
}

// Who has asked for the war lately. Requests and steps run on one thread.
thread_local std::map<int64_t, int64_t> lookedAt;

// Members of both clubs, and whoever has the war open
std::vector<int64_t> Onlookers(Call& call, const Battle& battle) {
    constexpr int64_t minute = 60;
    std::erase_if(lookedAt, [&](auto& one) { return one.second < call.now - minute; });
    std::set<int64_t> all;
    for (auto& [player, at] : lookedAt) all.insert(player);
    for (auto row =
             call.db.Find("SELECT player FROM club_members WHERE club IN (?, ?)", Id(battle.a), Id(battle.b));
         row; row.Next())
        all.insert(row.Number(0));
    return {all.begin(), all.end()};
}

// The scores and what is new in the log, when there is anything new
void PushNews(Call& call, const Battle& battle) {
    NWarLive live{.id = battle.id, .a = battle.a.score, .b = battle.b.score, .end = battle.end};
    int64_t last = 0;
    for (auto row = call.db.Find("SELECT time, player, pts, nick, text, side, kind, war_feed.id FROM "
                                 "war_feed JOIN wars ON wars.id = war "
                                 "WHERE war = ? AND war_feed.id > pushed ORDER BY war_feed.id",
                                 battle.id);
         row; row.Next()) {
        live.feed.push_back({row.Number(0), row.Number(1), row.Number(2), row.Text(3), row.Text(4),
                             static_cast<int32_t>(row.Number(5)), static_cast<int32_t>(row.Number(6))});
        last = row.Number(7);
    }
    const int64_t sum = live.a + live.b;
    if (!call.db.Run("UPDATE wars SET pushed = max(pushed, ?1), pushedSum = ?2 WHERE id = ?3 AND (pushed < "
                     "?1 OR pushedSum != ?2)",
                     last, sum, battle.id))
        return;
    NEvt event;
    event.type = "war";
    event.refId = battle.id;
    event.text = Engine::Json::Write(live);
    call.Push(Onlookers(call, battle), event);
}

}  // namespace

int64_t Id(const NWarSide& side) { return Engine::Strings::ToInt(side.club).value_or(0); }

std::vector<NWarBoost> Boosts() {
    std::vector<NWarBoost> shown;
    for (auto& boost : boosts)
        shown.push_back({.kind = static_cast<int32_t>(shown.size()) + 1,
                         .name = boost.name,
                         .desc = boost.about,
                         .icon = boost.icon,
                         .price = boost.price,
                         .pts = boost.points});
    return shown;
}

void Comment(Call& call, const Battle& battle) {
    SpeakOfTime(call, battle);
    SpeakOfLead(call, battle);
    PushNews(call, battle);
}

void LooksOn(Call& call) { lookedAt[call.me] = call.now; }

void AddFightRoutes(Routes& routes) {
    routes.Post<NWarTapReq, NWarRes>("/api/war/tap", Tap);
    routes.Post<NWarBoostReq, NWarRes>("/api/war/boost", Buy);
    routes.Post<NWarCarReq, NWarRes>("/api/war/car", Burn, Routes::Access::Session, Transaction::Safe);
}

}  // namespace Server
