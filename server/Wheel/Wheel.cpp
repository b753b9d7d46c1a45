// Wheel: spins of the wheel of chance. The chance is the one that the phone shows, worked out by the same
// functions from what the server itself remembers of the cars.
#include "Game/Chance/Wheel.h"

#include <cmath>
#include <set>

#include "Engine/Strings.h"
#include "Game/Tables/Data.h"
#include "Net/Wire/WireWheel.h"
#include "server/Chance.h"
#include "server/Deals/CarNumbers.h"
#include "server/Features.h"
#include "server/Players/Players.h"
#include "server/Season/Count.h"
#include "server/Shows/Celebrate.h"

namespace Server {
namespace {

constexpr float SameChance = 0.0001f;
constexpr double Tolerance = 0.05;  // both sides may value the cars differently until there is a quote
constexpr int64_t UntilNews = 10;   // seconds: the winner sees his own wheel first
constexpr double NewsEvery = 60;    // seconds, of one player; others are left out

void Tables(Database& db) {
    db.Script(R"(
        -- wins that the chat is still to hear of
        CREATE TABLE IF NOT EXISTS wheel_news(
            id INTEGER PRIMARY KEY AUTOINCREMENT, player INTEGER NOT NULL REFERENCES accounts ON DELETE CASCADE,
            time INTEGER NOT NULL, model INTEGER NOT NULL, value INTEGER NOT NULL);
        -- of the one who runs the server: the player's next spin wins, or is quoted at a chance
        CREATE TABLE IF NOT EXISTS wheel_luck(
            player INTEGER PRIMARY KEY REFERENCES accounts ON DELETE CASCADE, luck TEXT NOT NULL);
    )");
    AddColumn(db, "accounts", "boostedSpin", "INTEGER NOT NULL DEFAULT 0");  // the last one with an advert
}

// "win", "lose", a chance in percent, or "" for nothing
std::string TakeLuck(Call& call) {
    const auto row = call.db.Find("SELECT luck FROM wheel_luck WHERE player = ?", call.me);
    const auto luck = row ? row.Text(0) : "";
    if (!luck.empty()) call.db.Run("DELETE FROM wheel_luck WHERE player = ?", call.me);
    return luck;
}

// Spins with that chance, which an advert raises once in a while, unless the player saw another one: then he
// is told, and nothing has happened.
void Decide(Call& call, const NUpgReq& request, int64_t staked, float chance, NUpgRes& reply) {
    // 0 also for one that lies ahead: the clock was wrong then.
    const int64_t last =
        call.db.Find("SELECT boostedSpin FROM accounts WHERE id = ? AND boostedSpin <= ?", call.me, call.now)
            .Number(0);
    const bool raised = request.ad && Game::AdvertCounts(staked) && last + Game::AdPause <= call.now;
    if (raised) chance = Game::WithAdvert(chance);
    reply.adAt = last + Game::AdPause;
    const auto luck = TakeLuck(call);
    if (const auto quote = Engine::Strings::ToDouble(luck)) chance = static_cast<float>(*quote / 100);
    reply.chance = chance;
    if (!(std::abs(chance - request.seen) <= SameChance)) {  // nor is it when that is no number
        reply.ok = false;
        reply.changed = true;
        reply.error = "Шанс изменился";
        throw Refuse("Шанс изменился", Engine::Json::Write(reply));
    }
    if (raised) {
        call.db.Run("UPDATE accounts SET boostedSpin = ? WHERE id = ?", call.now, call.me);
        reply.adAt = call.now + Game::AdPause;
    }
    reply.win = luck == "win" || (luck != "lose" && Draw() < chance);
    Count(call, call.me, "spin");
}

// The answer hands the prize over. Should the player's record lose it, it comes by the inbox.
int64_t KeepPrize(Call& call, int64_t prize, int32_t model, int64_t staked) {
    return Handed(call, "spin", "Divazida: выигрыш", prize,
                  Engine::Json::Write(NWonSpin{call.http.Header("x-op"), model, staked}));
}

void SpinMoney(Call& call, const NUpgReq& request, NUpgRes& reply) {
    if (request.stake < Game::LeastSpin || request.stake > Game::MostSpin) throw Refuse("Неверная ставка");
    call.Costs(request.stake);
    if (std::ranges::find(Game::Mults, request.mult) == Game::Mults.end())
        throw Refuse("Такого множителя нет");
    Decide(call, request, request.stake, Game::MoneyChance(request.mult, false), reply);
    if (!reply.win) return;
    reply.prize = Game::SpinPrize(request.stake, request.mult);
    reply.item = KeepPrize(call, reply.prize, -1, request.stake);
}

// What the staked cars are worth, by what their player's phone told of them last. Their numbers go into
// `serials`.
int64_t ValueOfCars(Call& call, const NUpgReq& request, std::vector<int64_t>& serials) {
    const auto& cars = request.cars;
    if (cars.empty() || cars.size() > Game::MostSpinCars ||
        std::set(cars.begin(), cars.end()).size() != cars.size())
        throw Refuse("Неверная ставка");
    int64_t value = 0;
    for (size_t i = 0; i < cars.size(); i++) {
        const auto known = OwnCar(call, cars[i]);
        value += WorthOfOwn(call, known, i < request.designs.size() ? request.designs[i] : "");
        serials.push_back(known.sn);
    }
    return value;
}

void SpinCars(Call& call, const NUpgReq& request, NUpgRes& reply) {
    if (request.top < 0) throw Refuse("Неверная доплата");
    call.Costs(request.top);
    std::vector<int64_t> serials;
    const int64_t value = ValueOfCars(call, request, serials), target = Game::TargetValue(request.target);
    if (!Game::CanBeWon(request.target) || !Game::InReach(value + request.top, target, Tolerance))
        throw Refuse("Эту машину нельзя выбрать целью");
    reply.have = value + request.top;
    reply.tv = target;
    Decide(call, request, reply.have, Game::CarChance(value, request.top, target, false), reply);
    for (const int64_t serial : serials) HandOverNumber(call, serial, call.me, 0);
    if (!reply.win) return;
    reply.prize = target;
    reply.item = KeepPrize(call, target, request.target, value + request.top);
    call.db.Run("INSERT INTO wheel_news(player, time, model, value) VALUES(?, ?, ?, ?)", call.me,
                call.now + UntilNews, request.target, target);
}

void TellNews(Call& call) {
    struct News {
        int64_t id, player, value;
        int32_t model;
    };
    std::vector<News> due;
    for (auto row = call.db.Find("SELECT id, player, value, model FROM wheel_news WHERE time <= ?", call.now);
         row; row.Next())
        due.push_back({row.Number(0), row.Number(1), row.Number(2), static_cast<int32_t>(row.Number(3))});
    for (auto& news : due) {
        call.db.Run("DELETE FROM wheel_news WHERE id = ?", news.id);
        if (!call.server.limits.Take("wheel news " + std::to_string(news.player), 1, NewsEvery,
                                     static_cast<double>(call.now)))
            continue;
        Celebrate(call, news.player, "upg", "Новая машина с колеса шанса", news.model);
    }
}

std::string SetLuck(Call& call, const Words& words) {
    NeedPlayer(call, Number(words, 1));
    const auto luck = Text(words, 2);
    const auto percent = Engine::Strings::ToDouble(luck);
    const bool isChance = percent && *percent >= 0 && *percent <= 100;
    if (luck != "win" && luck != "lose" && !isChance) throw Refuse("win, lose or a number from 0 to 100");
    call.db.Run("INSERT OR REPLACE INTO wheel_luck VALUES(?, ?)", Number(words, 1), luck);
    return "So will the player's next spin be";
}

void AddRoutes(Routes& routes) {
    routes.Post<NUpgReq, NUpgRes>("/api/upg/spin", SpinMoney);
    routes.Post<NUpgReq, NUpgRes>("/api/upg/car", SpinCars);
}

}  // namespace

Feature WheelFeature() {
    return {.tables = Tables,
            .routes = {AddRoutes},
            .eachSecond = {TellNews},
            .orders = {{"luck", "PLAYER win | lose | PERCENT (of the wheel of chance)", 2, SetLuck}}};
}

}  // namespace Server
