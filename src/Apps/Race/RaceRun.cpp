/*
 * Makes a moving race out of a result that is already decided. The constructor derives for each
 * racer a finish time on the screen and three small waves seeded by the room. Dist, Ranking and
 * Over then depend only on these and on t, so a viewer may join at any moment and sees the same
 * race.
 */
#include "Apps/Race/RaceRun.h"

#include <algorithm>
#include <cmath>
#include <numbers>
#include <numeric>

#include "Engine/Random.h"
#include "Engine/Types.h"
#include "Game/Race/Tracks.h"

bool RaceRun::Decided(const NRaceRoom& room) {
    return std::ranges::any_of(room.racers, [](auto& racer) { return racer.time > 0; });
}

RaceRun::RaceRun(const NRaceRoom& room)
    : show(Race::TrackOf(room.track).show), laps(Race::TrackOf(room.track).laps) {
    float best = 0;
    for (auto& racer : room.racers)
        if (racer.time > 0 && (best == 0 || racer.time < best)) best = racer.time;
    for (auto& racer : room.racers) {
        // The gaps are widened by 1.6 and capped at 0.3 of the show. With a best time of 60, a
        // racer with 63 is 0.05 slower and finishes at 1.08 times the show; one without a time
        // finishes at 1.3 times.
        const float behind = racer.time > 0 ? std::min(0.3f, (racer.time / best - 1) * 1.6f) : 0.3f;
        runners.push_back({.z = racer, .fin = show * (1 + behind)});
    }
    // Must come before the waves are drawn: they are dealt out in this order, so the order of the
    // server's list has no influence.
    std::ranges::sort(runners, {}, [](auto& runner) { return runner.z.id; });
    Engine::Random random(int32_t(room.seed & 0x7FFFFFFF) ^ 0x5BD1E995);
    const auto wave = [&](float most) { return float(random.Sample() * 2 - 1) * most; };
    for (Runner& runner : runners) {
        runner.a1 = wave(0.11f);
        runner.a2 = wave(0.05f);
        runner.a3 = wave(0.014f);
    }
}

float RaceRun::Dist(const Runner& runner, float t) const {
    constexpr float pi = std::numbers::pi_v<float>, launch = 0.05f;
    const float u = Engine::Clamp01(t / runner.fin);
    // All three sines are zero at the start and at the finish, so the waves shift a car only on
    // the way. Halfway, with a1 = 0.11 and the others 0, it is at 0.61 instead of 0.5.
    float s = u + runner.a1 * std::sin(pi * u) + runner.a2 * std::sin(2 * pi * u) +
              runner.a3 * std::sin(3 * pi * u);
    // A softer start: at u = 0.025 the distance is halved, and at 0.05 the factor reaches 1
    // without a jump.
    if (u < launch) s *= u / launch;
    return u >= 1 ? 1 : Engine::Clamp01(s);
}

std::vector<size_t> RaceRun::Ranking(float t) const {
    std::vector<size_t> order(runners.size());
    std::iota(order.begin(), order.end(), size_t{0});
    // A racer without a place goes behind those who have one.
    const auto place = [](const Runner& runner) { return runner.z.place > 0 ? runner.z.place : INT32_MAX; };
    std::ranges::stable_sort(order, [&](size_t i, size_t k) {
        // Those who have finished stand before those still driving. Equal finish times do occur,
        // as the cap gives several racers the same one; then the server's place decides.
        const Runner &a = runners[i], &b = runners[k];
        const bool there = a.fin <= t, alsoThere = b.fin <= t;
        if (there != alsoThere) return there;
        if (!there) return Dist(a, t) > Dist(b, t);
        return a.fin != b.fin ? a.fin < b.fin : place(a) < place(b);
    });
    return order;
}

bool RaceRun::Over(float t) const {
    return std::ranges::all_of(runners, [t](auto& runner) { return runner.fin <= t; });
}
