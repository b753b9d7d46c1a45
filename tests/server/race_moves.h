// What a player may do about races, by chance: for tests in which phones and the server die at any moment.
#pragma once
#include "Game/Cars/Performance.h"
#include "Game/Money/Payments.h"
#include "Net/Link/Session.h"
#include "Net/Wire/WireRace.h"

namespace RaceMoves {

// Enters a race with a car picked at random, opening a new one or joining one according to route.
// The stake is paid first and the request goes out only if that succeeds; the last title is for
// the money if it comes back. A player without cars does nothing.
inline void Stake(const std::string& route, int64_t bet, const std::string& title) {
    if (Game::S->cars.empty()) return;
    const Car& car = *Game::R.Pick(Game::S->cars);
    const Perf perf = Game::RacePerf(car);
    NRaceReq request{.track = Game::R.Next(6), .max = Game::R.Next(2) ? 2 : 3, .bet = bet};
    request.car = std::make_shared<NRacer>();
    request.car->model = car.model;
    request.car->hp = perf.hp, request.car->accel = perf.accel;
    request.car->top = perf.top, request.car->handling = perf.handling;
    if (Game::Pay(bet, title)) Net::PostPaid<NRes>(route, request, bet, "Возврат: ставка на заезд");
}

// Makes one random move. With no open lobby, or one time in three, it opens a race; otherwise it
// picks a lobby and joins it, or if already in, starts or leaves it. The server may refuse, as
// when a guest tries to start.
inline void Race() {
    Net::Get<NRaceRes>("/api/races", [](auto reply) {
        if (!reply->ok || !Net::Me) return;
        std::erase_if(reply->rooms, [](auto& room) { return room.status != NRaceRoom::Lobby; });
        if (reply->rooms.empty() || Game::R.Next(3) == 0)
            return Stake("/api/races", Game::R.Range(10'000, 50'000), "Заезд: ставка организатора");
        const auto& room = Game::R.Pick(reply->rooms);
        const auto route = "/api/races/" + std::to_string(room.id);
        if (!std::ranges::count(room.racers, Net::Me->id, &NRacer::id))
            return Stake(route + "/join", room.bet, "Заезд: ставка");
        Net::Post<NRes>(route + (Game::R.Next(2) ? "/start" : "/leave"), NEmpty());
    });
}

// Lines of a player's ledger, and what the server's books say of them
inline constexpr auto Staked = "title LIKE 'Заезд: ставка%' OR title = 'Возврат: ставка на заезд'";
// A returned stake cancels its payment, so the lines of Staked should add up to minus the bets in
// races whose status is below 3.
inline constexpr auto Stakes =
    "SELECT -sum(bet) FROM racers JOIN races ON races.id = race WHERE status < 3 AND player = ?";
inline constexpr auto Won = "title = 'Заезд: выигрыш'";
// The winner gets 85 % of the bank, with halves rounded to the even number. A bank of 10 gives
// 850: (850 + 50) / 100 = 9, less 1 because 850 % 200 = 50, so 8. A bank of 30 gives 2550 and
// stays at 26.
inline constexpr auto Prizes =
    "SELECT sum((SELECT (bet * count(*) * 85 + 50) / 100 - ((bet * count(*) * 85) % 200 = 50) FROM racers AS "
    "all_ WHERE all_.race = races.id)) FROM racers JOIN races ON races.id = race WHERE status = 2 "
    "AND place = 1 AND player = ?";

// Ends of queries, one for each way a race can be over.
inline constexpr const char* Happens[] = {"races WHERE status = 2", "races WHERE status = 3"};

}  // namespace RaceMoves
