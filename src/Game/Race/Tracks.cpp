/*
 * Reckons prizes and track times from its arguments and the tables alone, without the player's
 * record.
 */
#include "Game/Race/Tracks.h"

#include <cmath>

#include "Engine/Strings.h"
#include "Game/Tables/RuleTables.h"

namespace Race {

int64_t Prize(int64_t bet, size_t racers) {
    // Whole numbers keep the rounding exact. Two stakes of 10,000 give 17,000; 850 hundredths
    // become 8, and 2550 become 26.
    const int64_t hundredths = bet * int64_t(racers) * 85, whole = hundredths / 100, rest = hundredths % 100;
    return whole + (rest > 50 || (rest == 50 && whole % 2 != 0));
}

std::string Seconds(float time, int decimals) {
    return Engine::Strings::Replace(Engine::Strings::Fixed(double(time), decimals), ".", ",") + "\u00A0с";
}

// A car twice as good in what counts takes about three quarters of the time.
float TimeOf(const Perf& car, int32_t track, float fortune) {
    constexpr Perf usual{.accel = 9, .top = 190, .handling = 50};
    // The names are bound by position and must follow the order of the fields in Track.
    const auto& [name, about, laps, show, record, counts, luck] = TrackOf(track);
    // A usual car scores 0 and takes the record time. Acceleration is divided the other way round
    // because fewer seconds are better. The lower limits keep zeros out of the logarithm and the
    // division.
    const float better = counts.accel * std::log(usual.accel / std::max(car.accel, 0.1f)) +
                         counts.top * std::log(std::max(car.top, 1.0f) / usual.top) +
                         counts.handling * std::log(std::max(car.handling, 1.0f) / usual.handling);
    // A higher fortune means a slower run: 1 on the ice track turns 300 seconds into 318.
    return record * std::exp(-0.4f * better) * (1 + luck * fortune);
}

Perf BestOf(int32_t model) {
    Car car;
    car.model = model;
    car.cond = 100;
    car.stage = 3;
    car.tEng = car.tTurbo = car.tTrans = car.tSusp = car.tTires = car.tLight = 5;
    return Game::RacePerf(car);
}

}  // namespace Race
