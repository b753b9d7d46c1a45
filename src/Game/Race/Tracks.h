// Tracks: the six roads that players race on, and what both the server and the phones reckon about a race.
#pragma once
#include <algorithm>
#include <array>
#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

#include "Game/Cars/Performance.h"

namespace Race {

struct Track {
    std::string_view name, about;
    int32_t laps = 1;
    float show = 28;   // seconds from the start until the first car is at the finish, as phones show it
    float record = 0;  // of a usual car, in seconds
    struct Weights {   // what decides here; together 1
        float accel = 0, top = 0, handling = 0;
    } counts;
    float luck = 0.015f;
};

inline constexpr std::array<Track, 6> Tracks{{
    {"Драг 402 м",
     "Прямая четверть мили: решают разгон и мощность · 1\u00A0заход",
     1,
     28,
     16,
     {0.8f, 0.2f, 0}},
    {"Кольцо «Moscow Raceway»",
     "Скоростной трек: важна максималка · 3\u00A0круга",
     3,
     75,
     330,
     {0.2f, 0.65f, 0.15f}},
    {"Горный серпантин",
     "Связка поворотов: побеждает управляемость · 2\u00A0круга",
     2,
     65,
     250,
     {0.1f, 0.05f, 0.85f}},
    {"Ночной город",
     "Светофоры, прямые и повороты — всё понемногу · 2\u00A0круга",
     2,
     55,
     210,
     {0.4f, 0.25f, 0.35f}},
    {"Сочи Автодром",
     "Длинные прямые и тягучие виражи: максималка и баланс · 3\u00A0круга",
     3,
     80,
     400,
     {0.15f, 0.5f, 0.35f}},
    {"Ледовая трасса",
     "Скользко и непредсказуемо: управляемость и удача · 4\u00A0круга",
     4,
     65,
     300,
     {0.1f, 0, 0.9f},
     0.06f},
}};
inline const Track& TrackOf(int32_t track) {  // an unknown one: the nearest
    return Tracks[size_t(std::clamp(track, 0, int32_t(Tracks.size()) - 1))];
}

inline constexpr int64_t LeastBet = 10'000;
inline constexpr std::array<int32_t, 5> Seats{2, 3, 4, 6, 8};
inline constexpr float Countdown = 6;        // seconds
inline constexpr float LatestFinish = 1.3f;  // of a track's `show`: then the last car is there
inline constexpr float LeastCond = 30;       // of a car that may race

// The winner's share of all stakes: without the organisers' 15 %, to the nearest rouble, halves to the even
// one.
int64_t Prize(int64_t bet, size_t racers);

std::string Seconds(float time, int decimals);  // "5,4 с"

// Seconds that a car takes. `fortune` is the luck of the day, -1 to 1.
float TimeOf(const Perf& car, int32_t track, float fortune);

// The best that a car of this model can be, fully tuned and in perfect condition.
Perf BestOf(int32_t model);

}  // namespace Race
